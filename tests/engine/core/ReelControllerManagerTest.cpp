/*
 * Checks how the manager routes signals to one reel controller per slot mode and when a spin stops
 * holding the barrier. A replaced factory supplies fake controllers that note their calls, so the
 * tests compare text. Per-machine signals travel through the hub of a SignalManager, turbo speed
 * and button signals through the global one. Initialize has to run before a test sends any of
 * them.
 */
#include "engine/core/spin/ReelControllerManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// The fakes are created by a factory and do not know the fixture, so they reach its `heard`
// through this pointer. It has to be set before the first controller is made.
std::string* calls; // of the stand-ins below, "mode.call"

void Note(const std::string& mode, const std::string& call) {
    *calls += (calls->empty() ? "" : ", ") + mode + "." + call;
}

class FakeReel : public Reel {
public:
    HiddenRows Hidden() const override { return {}; }
};

// Notes visibility changes and landings under its mode's name. Its stopping routine waits for
// `areDown`, which lets a test decide when the reels have come to rest.
class FakeReels : public ReelController {
public:
    // The stopping routine reads `areDown` through this object, so owned routines must end before
    // the derived part is destroyed.
    ~FakeReels() override { work.EndOwned(); }
    void SetReelsActive(bool active) override { Note(spinMode, active ? "show" : "hide"); }
    void OnGameResult(const KVR::SlotEngine::Client::SDF::GameResult&) override { Note(spinMode, "land"); }
    // Scaling 1 by the turbo speed yields the factor itself, which makes it visible to the tests.
    float Speed() const { return turboSpeed.Of(1); }

    bool areDown = false;

protected:
    Routine SpinReel(int, int) override { co_return; }
    Routine StoppingAllReels() override {
        co_await Until([this] { return areDown; });
    }
    Routine TerminatingAllReels() override { return StoppingAllReels(); }
};

class ReelControllerManagerTest : public WorldTest {
protected:
    using GameType = KVR::SlotEngine::Client::SDF::GameType;
    using GameResult = KVR::SlotEngine::Client::SDF::GameResult;

    ReelControllerManagerTest() {
        calls = &heard;
        // Ownership passes to the caller. The raw pointers in `controllers` only observe and are
        // valid as long as the manager keeps its controllers.
        ReelController::Make = [this](auto&) {
            auto made = std::make_unique<FakeReels>();
            controllers.push_back(made.get());
            return made;
        };
        SceneObject::Create("engine").Add<AddressablesManager>();
        // The wheel mode has no definition of its own, as only slot modes get reels in these
        // tests.
        definition->game_modes["wheel"] = {.type = GameType::WHEEL};
    }
    // The factory is static and captures this fixture, so it has to be restored for later tests.
    // The scene is cleared here because the fakes may still write to `heard`, which is destroyed
    // after this body.
    ~ReelControllerManagerTest() override {
        ReelController::Make = makeReels;
        Scene::Clear();
    }

    void Initialize(const std::vector<std::string>& modes) {
        for (auto& mode : modes) {
            auto game = std::make_shared<KVR::SlotEngine::Client::SDF::SlotGameDefinition>();
            game->reel_symbol_heights = {2};
            definition->game_modes[mode] = {.type = GameType::SLOT, .game_definition = game};
        }
        // Initialize is a routine, so two frames pass before reels are added to the controllers it
        // sets up. Each mode then gets two reels.
        manager.StartRoutine(manager.Initialize(definition, {}, {}));
        Frames(2);
        for (int i = 0; i < 2; ++i)
            for (auto& mode : modes)
                manager.AddReel(mode, SceneObject::Create("reel").Add<FakeReel>());
    }
    // As the spin mode manager announces it.
    void ShowMode(const std::string& mode, GameType type, bool isPopup = false) {
        // Drops notes left over from setup. The popup flag and the game type go out before the
        // mode name, so both are known when the mode changes.
        heard.clear();
        hub.Dispatch<SpinModeManager::SetPopupModeSignal>(isPopup);
        hub.Dispatch<SpinModeManager::SetGameTypeSignal>(type);
        hub.Dispatch<SpinModeManager::SetSpinModeSignal>(mode);
    }
    std::string Heard() { return std::exchange(heard, {}); }

    // The tag is set before the component is added, so the object can already be found by it when
    // the SignalManager starts its work.
    static SceneObject& Tagged() {
        auto& object = SceneObject::Create("SignalManager");
        object.SetTag("SignalManager");
        return object;
    }

    SignalManager& signals = Tagged().Add<SignalManager>();
    SignalHub& hub = signals.GetSignalHub(0);
    ReelControllerManager& manager = SceneObject::Create("reels").Add<ReelControllerManager>();
    std::shared_ptr<KVR::SlotEngine::Client::SDF::Root> definition =
        std::make_shared<KVR::SlotEngine::Client::SDF::Root>();
    std::vector<FakeReels*> controllers;
    // This initializer runs before the constructor body, so it saves the original factory before
    // the body replaces it.
    decltype(ReelController::Make) makeReels = ReelController::Make;
    std::string heard;
};

}

TEST_F(ReelControllerManagerTest, HoldsTheSpinUntilTheLastReelIsDown) {
    Initialize({"main", "free"});
    // Stopping without a spin must not register anything, or the barrier would wait for reels that
    // never report.
    hub.Dispatch<Slot::StopAllReelsSignal>();
    EXPECT_TRUE(signals.IsNotWaiting()) << "nothing spins";

    hub.Dispatch<Slot::SpinAllReelsSignal>();
    hub.Dispatch<Slot::GameResultSignal>(std::make_shared<GameResult>());
    hub.Dispatch<Slot::StopAllReelsSignal>();
    // Two things are now outstanding. Setting `areDown` lets the stopping routine finish, but the
    // spin is still held after reel 0 has reported; only the report of reel 1 releases it.
    EXPECT_EQ(signals.Barrier().Outstanding().size(), 2u);
    controllers[0]->areDown = true;
    Frames();
    hub.Dispatch<Slot::ReelStoppedSignal>(0);
    EXPECT_FALSE(signals.IsNotWaiting());
    hub.Dispatch<Slot::ReelStoppedSignal>(1);
    EXPECT_TRUE(signals.IsNotWaiting());
    EXPECT_EQ(signals.GetSymbolPositions(0).size(), 2u);
    // No mode was announced, so the result went to "main" alone and "free" heard nothing.
    EXPECT_EQ(Heard(), "main.land");
}

TEST_F(ReelControllerManagerTest, AResultWithoutReelsHoldsNothing) {
    Log::Capture log;
    // Only "free" exists and no mode has been announced, so the result finds no reels to land on.
    // That is logged once as an error and must leave nothing at the barrier, or the game would
    // wait forever.
    Initialize({"free"});
    hub.Dispatch<Slot::GameResultSignal>(std::make_shared<GameResult>());
    EXPECT_TRUE(signals.IsNotWaiting());
    EXPECT_EQ(log.Count(Log::Level::Error), 1);
}

TEST_F(ReelControllerManagerTest, ShowsTheReelsOfTheMode) {
    Initialize({"main", "free"});
    ShowMode("free", GameType::SLOT);
    EXPECT_EQ(Heard(), "free.show, main.hide");
    ShowMode("wheel", GameType::WHEEL, true);
    EXPECT_EQ(Heard(), "") << "a popup covers the reels, which stay";
    EXPECT_TRUE(manager.Object().IsActive());
    // The same mode without the popup flag deactivates the manager's whole object. The controllers
    // get no "hide", so their own visibility is unchanged.
    ShowMode("wheel", GameType::WHEEL);
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(manager.Object().IsActive());
    // Results still reach "free" although the object is inactive, because a mode without reels
    // does not replace the last slot mode.
    hub.Dispatch<Slot::GameResultSignal>(std::make_shared<GameResult>());
    EXPECT_EQ(Heard(), "free.land") << "the last slot mode";
    ShowMode("main", GameType::SLOT);
    EXPECT_EQ(Heard(), "free.hide, main.show");

    // The speed has to reach the hidden controllers as well, so that they are right when their
    // mode is shown.
    SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(2);
    for (auto* reels : controllers)
        EXPECT_EQ(reels->Speed(), 2);
}

TEST_F(ReelControllerManagerTest, AnnouncesRespins) {
    Initialize({"main"});
    auto& global = SignalHub::Global();
    Owner owner;
    global.AddListener<UI::DisableSpinButtonSignal>(owner, [] { Note("button", "off"); });
    global.AddListener<API::RespinsAwardedSignal>(owner, [](int n) { Note("won", std::to_string(n)); });
    global.AddListener<API::ExtraRespinsAwardedSignal>(owner, [](int n) { Note("more", std::to_string(n)); });
    struct Case {
        int awarded, index;
        std::string_view heard;
    };
    // Nothing awarded announces nothing. At index 0 the feature begins, so the button is disabled
    // and the total of 5 is announced. At index 1 it is already running, and only the 2 added
    // respins are.
    for (auto& [awarded, index, expected] : {Case{0, 0, ""}, Case{2, 0, "button.off, won.5"}, Case{2, 1, "more.2"}}) {
        auto result = std::make_shared<GameResult>();
        result->respins_awarded = awarded;
        result->respin_index = index;
        result->respin_count = 5;
        hub.Dispatch<Slot::GameResultSignal>(result);
        // Discards the "land" note. The announcement is not due until the pre-win stage dispatched
        // next, which works from the result received before.
        Heard();
        hub.Dispatch<Slot::DisplayPreWinsStage3Signal>();
        EXPECT_EQ(Heard(), expected);
    }
}
