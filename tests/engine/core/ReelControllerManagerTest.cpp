#include "engine/core/ReelControllerManager.h"

#include "engine/core/AddressablesManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

std::string* calls; // of the stand-ins below, "mode.call"

void Note(const std::string& mode, const std::string& call) {
    *calls += (calls->empty() ? "" : ", ") + mode + "." + call;
}

class FakeReel : public Reel {
public:
    std::vector<Ref<SceneObject>> GetVisibleSymbols() const override { return {&Object()}; }
    void ChangeDisplayedSymbols(const std::string&) override {}
    int ReelHeight() const override { return 1; }
};

class FakeReels : public ReelController {
public:
    void Initialize(const std::string& name, const KVR::SlotEngine::Client::SDF::GameMode&, SignalManager&) override {
        mode = name;
    }
    void CleanUp() override {}
    void SetReelsActive(bool active) override { Note(mode, active ? "show" : "hide"); }
    SymbolGrid GetVisibleSymbols() const override { return {}; }
    Cell GetVisibleSymbolAndIndex(int reelId) const override { return {reelId / 2, &reels[0]->Object(), reelId % 2}; }
    void SetAutoSpinning(bool) override {}
    void SetDisplayReelStrips(const std::vector<std::string>&, int, bool) override {}
    void SpinAllReels(ReelControllerManager&) override { spinning = int(reels.size()); }
    void OnGameResult(const KVR::SlotEngine::Client::SDF::GameResult&) override { Note(mode, "land"); }
    bool ReelStopped() override { return --spinning == 0; }
    bool CanReelBeStopped() const override { return spinning > 0; }
    void StopAllReels(std::function<void()> whenStopped) override { whenDown = std::move(whenStopped); }
    void TerminateAllReels(std::function<void()> whenStopped) override { whenDown = std::move(whenStopped); }
    float Speed() const { return turboSpeed; }

    std::string mode;
    int spinning = 0;
    std::function<void()> whenDown;
};

class FakeSticky : public StickySymbolController {
public:
    explicit FakeSticky(const Parts&) {}
    void InitializeStickySymbolController(const std::string&, bool) override {}
    void UpdateStickySymbolController(const std::string&, const Positions&) override {}
    const std::vector<std::map<int, Ref<StuckSymbol>>>& GetStickySymbols() const override { return symbols; }
    void SpinBeginning(const SymbolGrid&) override {}
    void LoadRoamingWilds(const Positions&) override {}
    void OnGameResult(const KVR::SlotEngine::Client::SDF::GameResult&) override {}
    void SetDelayedStuckSymbols(const std::vector<std::string>&) override { Note("sticky", "delayed"); }
    void StickNewSymbols(int reel, const std::vector<Ref<SceneObject>>&) override {
        Note("sticky", fmt::format("reel {}", reel));
    }
    void StickNewSymbol(int column, SceneObject&, int row) override {
        Note("sticky", fmt::format("cell {} {}", column, row));
    }
    void EndRoamingWilds(float, int) override {}
    void RespinAwarded(const SymbolGrid&) override { Note("sticky", "respins"); }
    void MoveRoamingWildsToFinalLocation() override {}
    void OnDisplayingWins(bool) override {}
    void ReplayStuckSymbolAnimations(const std::vector<Ref<SceneObject>>&) override {}
    void LoadPreviouslyStuckSymbols(const std::vector<std::string>&, const SymbolGrid&) override {}
    void SetStuckSymbolsActive(bool) override {}
    void ClearStuckSymbols() override {}

    std::vector<std::map<int, Ref<StuckSymbol>>> symbols;
};

class ReelControllerManagerTest : public WorldTest {
protected:
    using GameType = KVR::SlotEngine::Client::SDF::GameType;
    using GameResult = KVR::SlotEngine::Client::SDF::GameResult;

    ReelControllerManagerTest() {
        calls = &heard;
        ReelController::Make = [this](auto&) {
            auto made = std::make_unique<FakeReels>();
            controllers.push_back(made.get());
            return made;
        };
        StickySymbolController::Make = [](auto& parts) { return std::make_unique<FakeSticky>(parts); };
        SceneObject::Create("engine").Add<AddressablesManager>();
        definition->game_modes["wheel"] = {.type = GameType::WHEEL};
    }
    ~ReelControllerManagerTest() override {
        ReelController::Make = nullptr;
        StickySymbolController::Make = nullptr;
        Scene::Clear();
    }

    void Initialize(const std::vector<std::string>& modes) {
        for (auto& mode : modes)
            definition->game_modes[mode] = {.type = GameType::SLOT,
                                            .game_definition =
                                                std::make_shared<KVR::SlotEngine::Client::SDF::SlotGameDefinition>()};
        manager.StartRoutine(manager.Initialize(definition, {}, {}));
        Frames(2);
        for (int i = 0; i < 2; ++i)
            for (auto& mode : modes)
                manager.AddReel(mode, SceneObject::Create("reel").Add<FakeReel>());
    }
    // As the spin mode manager announces it.
    void ShowMode(const std::string& mode, GameType type, bool isPopup = false) {
        heard.clear();
        hub.Dispatch<SpinModeManager::SetPopupModeSignal>(isPopup);
        hub.Dispatch<SpinModeManager::SetGameTypeSignal>(type);
        hub.Dispatch<SpinModeManager::SetSpinModeSignal>(mode);
    }
    std::string Heard() { return std::exchange(heard, {}); }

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
    std::string heard;
};

}

TEST_F(ReelControllerManagerTest, HoldsTheSpinUntilTheLastReelIsDown) {
    Initialize({"main", "free"});
    hub.Dispatch<Slot::StopAllReelsSignal>();
    EXPECT_TRUE(signals.IsNotWaiting()) << "nothing spins";

    hub.Dispatch<Slot::SpinAllReelsSignal>();
    auto result = std::make_shared<GameResult>();
    result->delayed_stuck_symbols = {"A"};
    hub.Dispatch<Slot::GameResultSignal>(result);
    hub.Dispatch<Slot::StopAllReelsSignal>();
    EXPECT_EQ(signals.Barrier().Outstanding().size(), 2u);
    controllers[0]->whenDown();
    hub.Dispatch<Slot::ReelStoppedSignal>(0);
    EXPECT_FALSE(signals.IsNotWaiting());
    hub.Dispatch<Slot::ReelStoppedSignal>(1);
    EXPECT_TRUE(signals.IsNotWaiting());
    EXPECT_EQ(signals.GetSymbolPositions(0).size(), 2u);
    EXPECT_EQ(Heard(), "main.land, sticky.delayed, sticky.reel 0, sticky.reel 1");

    hub.Dispatch<Slot::EnableIndividualReelsSignal>("main", true);
    hub.Dispatch<Slot::SpinAllReelsSignal>();
    hub.Dispatch<Slot::ReelStoppedSignal>(3);
    EXPECT_EQ(Heard(), "sticky.cell 1 1");
}

TEST_F(ReelControllerManagerTest, AResultWithoutReelsHoldsNothing) {
    Log::Capture log;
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
    ShowMode("wheel", GameType::WHEEL);
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(manager.Object().IsActive());
    hub.Dispatch<Slot::GameResultSignal>(std::make_shared<GameResult>());
    EXPECT_EQ(Heard(), "free.land") << "the last slot mode";
    ShowMode("main", GameType::SLOT);
    EXPECT_EQ(Heard(), "free.hide, main.show");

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
    for (auto& [awarded, index, expected] :
         {Case{0, 0, ""}, Case{2, 0, "button.off, sticky.respins, won.5"}, Case{2, 1, "more.2"}}) {
        auto result = std::make_shared<GameResult>();
        result->respins_awarded = awarded;
        result->respin_index = index;
        result->respin_count = 5;
        hub.Dispatch<Slot::GameResultSignal>(result);
        Heard();
        hub.Dispatch<Slot::DisplayPreWinsStage3Signal>();
        EXPECT_EQ(Heard(), expected);
    }
}
