// Machines come and go through the engine's door, as the app does it.
#include "engine/core/api/Engine.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/loading/SlotManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/PopupModel.h"
#include "runtime/templates/Template.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// Runs the real engine template and writes each callback into `heard` as a comma-separated list,
// so one comparison checks which callbacks came and in which order.
class MachineTest : public WorldTest {
protected:
    MachineTest() {
        for (std::string name : {"Fruits", "Gems"}) {
            auto folder = "machines/templates/" + name + "/Prefabs/" + name;
            bundles.Add(folder + "HUD.json", "{}");
            bundles.Add(folder + "Slot.json", R"({"ActivateSlot": {}, "children": [
                {"name": "Elements", "children": [{"name": "Leaf"}]}, {"name": "Frame"}]})");
        }
        // "Half" has a HUD but no slot prefab, so its load starts with something to find and fails
        // on the rest.
        bundles.Add("machines/templates/Half/Prefabs/HalfHUD.json", "{}");
        bundles.Use();
        api.InitSdf([](auto&) {}, std::make_shared<KVR::SlotEngine::Client::SDF::SpinRequestData>());
        api.machineLoadedCallback = [this] { Note("loaded"); };
        api.loadMachineFailedCallback = [this] { Note("failed"); };
        api.exitedSlotCallback = [this] { Note("exited"); };
        api.allMachinesUnloadedCallback = [this] { Note("unloaded"); };
        // The continuation is stored rather than called, which leaves the machine waiting until
        // the test calls Configure.
        api.configureMachineCallback = [this](const std::function<void()>& whenConfigured) {
            Note("configure");
            goOn = whenConfigured;
        };
    }
    // The callbacks capture this fixture, so the engine has to go while `heard` and `goOn` still
    // exist; members are destroyed only after this body.
    ~MachineTest() override { engine.DestroyNow(); }

    // The name is spliced in as game_name, which selects the prefabs to load. Ten frames are
    // enough to reach the configure callback or the failure.
    void Load(const std::string& name) {
        api.LoadMachine("file", R"({"global_definitions": {"game_name": ")" + name + R"("}, "game_modes": {"main":
                        {"type": "slot", "game_definition": {"number_of_reels": 1, "reel_symbol_heights": [3]}}, "wheel": {"type": "wheel", "game_definition": {}}}})",
                        {"{}"});
        Frames(10);
    }
    void Configure() {
        // Emptying `goOn` before the call means that a continuation runs at most once, and that
        // one stored during the call is not lost.
        if (goOn) std::exchange(goOn, {})();
        Frames(2);
    }
    void Note(const std::string& what) { heard += (heard.empty() ? "" : ", ") + what; }
    std::string Heard() { return std::exchange(heard, {}); }
    std::vector<std::string> Machines() {
        std::vector<std::string> names;
        // Skips the first three children, so at least three must exist. Objects marked for
        // destruction can still be in the list and are left out by the check below.
        for (auto* child : engine.Children().subspan(3)) // after the engine's own
            if (!child->IsDestroying()) names.push_back(child->Name());
        return names;
    }
    using Names = std::vector<std::string>;

    // Static because it runs as a member initializer, before the constructor body. The bundles
    // have to be added first, or the template would not be found.
    static SceneObject& MakeEngine() {
        Assets::AddBundles(Assets::ContentFolder());
        return Instantiate(*Assets::LoadNow<Template>("Engine"));
    }

    TestBundles bundles;
    // Declaration order matters here: `api` is taken from `engine`, and the constructor body then
    // uses both.
    SceneObject& engine = MakeEngine();
    SlotEngineAPI& api = *engine.Get<SlotEngineAPI>();
    std::function<void()> goOn;
    std::string heard;
};

}

TEST_F(MachineTest, IsLoadedOnceTheAppHasConfiguredIt) {
    // Music is switched off before anyone listens. The "silence" heard later therefore comes from
    // the load, which announces the setting again.
    api.EnableMusic(false);
    Owner owner;
    SignalHub::Global().AddListener<API::EnableMusicSignal>(owner, [this](bool on) { Note(on ? "music" : "silence"); });
    Load("Fruits");
    EXPECT_EQ(Heard(), "silence, configure");
    EXPECT_EQ(Machines(), (Names{"AudioManager", "FruitsHUD", "FruitsSlot"}));
    // Waiting for the app has no time limit: after a minute there is neither a failure nor a
    // "loaded".
    Advance(60);
    EXPECT_EQ(Heard(), "") << "as long as it takes";
    Configure();
    EXPECT_EQ(Heard(), "loaded");
    EXPECT_EQ(api.GetGameModes(), (Names{"main", "wheel"}));
    EXPECT_EQ(Engine::Get().GameName, "Fruits");
    auto* slot = engine.Find("FruitsSlot");
    EXPECT_TRUE(slot->Find("Elements/Leaf")->IsActiveInHierarchy());
    EXPECT_TRUE(slot->Find("SlotManagers/ReelControllerManager"));

    // Loading the same game again goes through the whole sequence but keeps the objects, which the
    // pointer comparison below confirms.
    Load("Fruits");
    Configure();
    EXPECT_EQ(Heard(), "silence, configure, loaded");
    EXPECT_EQ(engine.Find("FruitsSlot"), slot) << "the same objects again";

    // A different game replaces the previous machine, so none of the "Fruits" objects may remain.
    Load("Gems");
    Configure();
    EXPECT_EQ(Heard(), "silence, configure, loaded");
    EXPECT_EQ(Machines(), (Names{"AudioManager", "GemsHUD", "GemsSlot"}));
}

TEST_F(MachineTest, GoesAtOnceOrPieceByPiece) {
    Load("Fruits");
    Configure();
    // The direct call needs no frames: the machine is already gone on the next line.
    api.UnloadAllMachines();
    EXPECT_EQ(Machines(), Names());
    Load("Gems");
    Configure();
    // Discards the notes so far, so that what follows belongs to the asynchronous unload alone.
    Heard();
    api.UnloadAllMachinesAsync();
    EXPECT_EQ(Heard(), "");
    Frames(4);
    EXPECT_EQ(Machines(), Names());
    EXPECT_EQ(Heard(), "exited, unloaded");

    // The callbacks arrive even with nothing to unload, so an app waiting for them is not left
    // hanging.
    api.UnloadAllMachinesAsync(); // nothing is left
    Frames();
    EXPECT_EQ(Heard(), "exited, unloaded");
}

TEST_F(MachineTest, ALoadThatFailsOrIsCutOffLeavesNothing) {
    Log::Capture log;
    // Both names end in a single "failed" without ever asking for configuration, and the HUD found
    // for "Half" must not stay behind.
    for (std::string name : {"Half", "None"}) {
        Load(name);
        EXPECT_EQ(Heard(), "failed") << name;
        EXPECT_EQ(Machines(), Names());
    }
    Load("Fruits");
    // The machine is unloaded while it waits for the app. The stored continuation is then called
    // anyway and must neither report "loaded" nor bring objects back.
    api.UnloadAllMachines();
    Configure(); // too late
    EXPECT_EQ(Heard(), "configure");
    EXPECT_EQ(Machines(), Names());

    Load("Fruits");
    // The second load overtakes the first, which is still waiting. `goOn` now belongs to "Gems",
    // so there are two "configure" notes but one "loaded".
    Load("Gems");
    Configure();
    EXPECT_EQ(Heard(), "configure, configure, loaded");
    EXPECT_EQ(Machines(), (Names{"AudioManager", "GemsHUD", "GemsSlot"}));
    api.UnloadAllMachinesAsync();
    Frames(2);
    // The new load follows two frames after the unload was requested. The exit notes still have to
    // come before its "configure".
    Load("Fruits");
    Configure();
    EXPECT_EQ(Heard(), "exited, unloaded, configure, loaded");
    EXPECT_EQ(Machines(), (Names{"AudioManager", "FruitsHUD", "FruitsSlot"}));
}

// The player left in the middle of a feature, which goes on at its bet.
TEST_F(MachineTest, TheAppFindsTheBetThatAFeatureHolds) {
    // Reads the bet inside the callback, because it has to be in place by the time the app learns
    // that the machine is loaded.
    api.machineLoadedCallback = [this] { Note(fmt::format("loaded at {}", api.GetSelectedBet().bet)); };
    // The state is handed over before any machine exists and must be kept until the load applies
    // it.
    api.SetGameState(R"({"game_state": {"locked_bet": 5000, "flags": {"feature": 2}}})");
    Load("Fruits");
    Configure();
    EXPECT_EQ(Heard(), "configure, loaded at 5000");
    EXPECT_TRUE(SignalManager::Get().IsBetLockedBySpecialFeature());
    // The lock belongs to the machine's state and must not carry over to the next machine.
    api.UnloadAllMachines();
    EXPECT_FALSE(SignalManager::Get().IsBetLockedBySpecialFeature());
}

TEST_F(MachineTest, TheAppDecidesAboutBets) {
    Owner owner;
    auto& hub = SignalHub::Global();
    hub.AddListener<API::BetVerifiedSignal>(owner, [this] { Note("verified"); });
    hub.AddListener<UI::SpinCanceledSignal>(owner, [this] { Note("canceled"); });
    api.insufficientFundsCallback = [this](int64_t bet) { Note(std::to_string(bet) + " missing"); };
    // No verification callback is set yet, and a bet that nobody confirms counts as refused.
    hub.Dispatch<API::VerifyBetSignal>(50);
    api.betVerificationCallback = [](int64_t bet) { return bet <= 100; };
    hub.Dispatch<API::VerifyBetSignal>(100);
    hub.Dispatch<API::VerifyBetSignal>(200);
    EXPECT_EQ(Heard(), "canceled, 50 missing, verified, canceled, 200 missing");

    Log::Capture log;
    // An exception from the app must not escape the dispatch. The spin is canceled, but no funds
    // are reported as missing, since the app gave no answer.
    api.betVerificationCallback = [](int64_t) -> bool { throw std::runtime_error("broken"); };
    hub.Dispatch<API::VerifyBetSignal>(100);
    EXPECT_EQ(Heard(), "canceled");
}

TEST_F(MachineTest, RemembersTheSpeedBefore) {
    Owner owner;
    SignalHub::Global().AddListener<UI::SetTurboSpeedSignal>(owner,
                                                             [this](float speed) { Note(fmt::format("{}", speed)); });
    // The speed is already 1, so nothing is sent. After 2, each reset swaps the current and the
    // previous speed: first back to 1, then to 2 again. The default finally gives 1.
    api.SetTurboSpeed(1); // as it is
    api.SetTurboSpeed(2);
    api.ResetPreviousTurboSpeed();
    api.ResetPreviousTurboSpeed();
    api.SetDefaultTurboSpeed();
    EXPECT_EQ(Heard(), "2, 1, 2, 1");
}

TEST_F(MachineTest, AsksForPopupModelsByName) {
    Log::Capture log;
    Owner owner;
    auto& intro = SceneObject::Create("Intro").Add<PopupModel>();
    auto& hub = SignalHub::Global();
    // Answers from within the request and always with "Intro", whichever name was asked for.
    hub.AddListener<API::GetPopupModelWithFallbackSignal>(
        owner, [&](int, const std::string&, const std::string&, const std::function<void()>&) {
            hub.Dispatch<API::PopupModelSignal>(&intro);
        });
    auto note = [this](const char* name) { return [this, name](PopupModel&) { Note(name); }; };
    // The callback passed here is meant for "FreeSpinIntro" only. The answer is called "Intro" and
    // goes to the callback registered under that name, which does not exist until the next step.
    api.GetPopupModelWithFallback(0, "FreeSpinIntro", "Intro", note("special"), nullptr);
    EXPECT_EQ(Heard(), "") << "the model is called otherwise";
    api.SetPopupModelCallback("Intro", note("general"));
    api.GetPopupModelWithFallback(0, "FreeSpinIntro", "Intro", nullptr, nullptr);
    EXPECT_EQ(Heard(), "general");

    auto fail = [this] { Note("no"); };
    // For an unknown name GetPopupModel does not call `fail` itself, whereas GetPopupModelByMode
    // does.
    api.GetPopupModel(0, "Unknown", nullptr, fail);
    EXPECT_EQ(Heard(), "");
    api.GetPopupModelByMode(0, "Unknown", "main", nullptr, fail);
    EXPECT_EQ(Heard(), "no");
}
