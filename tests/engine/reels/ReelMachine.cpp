/*
 * Sets up a machine with little more than reels, so that tests can land chosen symbols and read
 * back where they are. A test adds its pictures first, then calls Load(), which puts them to use
 * and finds the grid that the reading methods depend on. From there it either sends single steps
 * with Spin() and Answer(), or a whole round through the signal manager with PlayRound(). Finish()
 * lets time pass until nothing is spinning.
 */
#include "tests/engine/reels/ReelMachine.h"

#include "engine/reels/mechanics/StuckSymbol.h"
#include "runtime/data/Json.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Template.h"

#include <sstream>

namespace Tests {

using namespace KVR::SlotEngine::Client::Project;

namespace {

// Fills in whatever a test's own definition leaves out. The symbols point to the paths a to h, for
// which the test has to supply pictures, for example with AddSquares().
constexpr auto Game = R"({
    "number_of_reels": 5, "reel_symbol_heights": [3, 3, 3, 3, 3], "reel_anchors": ["C", "C", "C", "C", "C"],
    "reel_spin_speeds": [44000], "reel_slam_speeds": [60000],
    "reel_start_times": [0, 70, 140, 210, 280], "reel_force_stop_times": [0, 60, 120, 180, 240],
    "reel_start_rollback_info": {"rollup_distance": 0.25, "rollup_duration": 120, "duration_of_acceleration": 200},
    "reel_endbounce_info": {"bounce_distance_below": 0.3, "bounce_distance_above": 0.06, "bounce_duration_below": 65,
                            "bounce_duration_roll_back": 110, "bounce_duration_roll_forward": 90},
    "display_reelstrips": ["ABCDEFGH", "HGFEDCBA", "ACEGBDFH", "BADCFEHG", "ABCDEFGH"], "bet_options": [50, 100],
    "paytable": {"symbol_list": {"A": {"path": "a"}, "B": {"path": "b"}, "C": {"path": "c"}, "D": {"path": "d"},
                                 "E": {"path": "e"}, "F": {"path": "f"}, "G": {"path": "g"}, "H": {"path": "h"}}}
})";

constexpr auto Frame = R"({"children": [
    {"name": "Background", "tag": "Background",
     "SpriteRenderer": {"sprite": "background", "size": [19.2, 10.8], "sortingLayer": "Background"},
     "BoxCollider": {"size": [19.2, 10.8]}},
    {"name": "ReelFrame", "tag": "ReelFrame",
     "SpriteRenderer": {"sprite": "white", "size": [12.5, 7.2], "color": "#160c38d0", "sortingLayer": "Symbol Back"}}
]})";

// What the test gives comes first and the basic values are merged in only where something is
// missing, so {"reel_spin_speeds": [9000]} replaces the speeds and keeps the rest. In the same way
// additional modes are added beside "main" and cannot override the values already set there.
std::string DefinitionWith(std::string_view game, std::string_view modes, std::string_view globals = "{}") {
    Json shared = Json::Parse(R"({"game_name": "Bare"})");
    shared.MergeMissing(Json::Parse(globals));
    Json main = Json::Parse(game);
    main.MergeMissing(Json::Parse(Game));
    Json all =
        Json::Parse(fmt::format(R"({{"main": {{"type": "slot", "game_definition": {}}}}})", main.View().Write()));
    all.MergeMissing(Json::Parse(modes));
    return fmt::format(R"({{"global_definitions": {}, "game_modes": {}}})", shared.View().Write(), all.View().Write());
}

SceneObject& MakeEngine() {
    // The content has to be known before the template "Engine" can be loaded from it.
    Assets::AddBundles(Assets::ContentFolder());
    return Instantiate(*Assets::LoadNow<Template>("Engine"));
}

}

ReelMachine::ReelMachine(WorldTest& test, std::string_view game, std::string_view modes, std::string_view globals)
    : engine(MakeEngine()), manager(Client::SignalManager::Get()), hub(manager.GetSignalHub(0)), _test(test),
      _definition(DefinitionWith(game, modes, globals)) {
    // The bundles are only filled here. Load() puts them to use, which leaves the test time to add
    // its own pictures after construction.
    bundles.Add("bare/templates/Bare/Prefabs/BareHUD.json", "{}");
    bundles.Add("bare/templates/Bare/Prefabs/BareSlot.json",
                R"({"ActivateSlot": {}, "children": [{"name": "Frame", "tag": "Elements"}]})");
    bundles.Add("bare/templates/Bare/main/Prefabs/Frame.json", Frame);
}

void ReelMachine::AddPicture(const std::string& name, std::string_view content) {
    bundles.Add("bare/pictures/Bare/main/Symbols_Sprite/" + name, content);
}

void ReelMachine::AddSquares() {
    for (char name = 'a'; name <= 'h'; ++name)
        AddPicture(std::string(1, name) + ".svg", TestBundles::Square(100));
}

// Writes two files that belong together: a skeleton showing the picture, and a symbol template
// that refers to that skeleton by the same name. The kind selects the template under "Symbols/" on
// which it is based, and the name is what a paytable gives as "path".
void ReelMachine::AddAnimated(const std::string& name, std::string_view picture, std::string_view kind,
                              std::string_view skeleton) {
    bundles.Add("bare/skeletons/Bare/" + name + ".json",
                fmt::format(R"({{"use": "{}", "slots": {{"picture": {{"sprite": "{}"}}}}}})", skeleton, picture));
    bundles.Add("bare/templates/Bare/main/Symbols_Spine/" + name + ".json",
                fmt::format(R"({{"use": "Symbols/{}", "Skeleton": {{"data": "Bare/{}"}}}})", kind, name));
}

void ReelMachine::Load(std::string_view game, std::string_view modes) {
    // Built anew from these arguments and the basic game, so globals passed to the constructor
    // don't carry over.
    _definition = DefinitionWith(game, modes);
    Load();
}

void ReelMachine::Load() {
    // The grid is null until the first load has succeeded, so later loads don't put the bundles to
    // use again.
    if (!grid) bundles.Use();
    bool isLoaded = false;
    auto& api = *engine.Get<Client::SlotEngineAPI>();
    // The callback refers to a local variable and is therefore removed before this method ends,
    // also when the load has failed and an exception follows.
    api.machineLoadedCallback = [&] { isLoaded = true; };
    api.LoadMachine("bare", _definition, {"{}"});
    for (int i = 0; i < 100 && !isLoaded; ++i)
        _test.Frames();
    api.machineLoadedCallback = nullptr;
    if (!isLoaded) throw std::runtime_error("the machine was not loaded");
    // Asked again after each load, since the grid of an earlier machine must not be used for the
    // new one.
    hub.Dispatch<Slot::GetGridManagerSignal>([this](Client::GridManager& found) { grid = &found; });
    _test.Frames(2); // fitted to the screen
}

// Starts the reels directly over the hub, without the signal manager's spin button. They need a
// result from Answer() to land.
void ReelMachine::Spin(const std::string& mode) {
    hub.Dispatch<Slot::PrepareReelsForSpinningSignal>(mode, 0, false);
    hub.Dispatch<Slot::SpinAllReelsSignal>();
}

void ReelMachine::Answer(const std::string& result) {
    hub.Dispatch<Slot::GameResultSignal>(
        std::make_shared<Client::SDF::GameResult>(FromJson<Client::SDF::GameResult>(JsonDocument(result))));
}

// Takes one or more results of LandOn() joined by commas, which become the games of a single spin.
// The button is pressed first, so that there is a spin for the result to belong to.
void ReelMachine::PlayRound(std::string_view games) {
    manager.OnSpinPressedAPI(nullptr);
    manager.SetSpinResultAPI(0, Client::SDF::SpinResult::Read(fmt::format(R"({{"game_results": [{}]}})", games)));
}

// Returns the seconds of game time that passed, or 0 if nothing was spinning. After 20 seconds it
// throws and names what the barrier still waits for, so a stuck spin fails with a reason.
double ReelMachine::Finish() {
    constexpr double Patience = 20;
    double start = Time::Now();
    for (; IsSpinning(); _test.Frames())
        if (Time::Now() - start > Patience)
            throw std::runtime_error("the spin waits for " + manager.Barrier().Describe());
    return Time::Now() - start;
}

// Stuck symbols hang beside the reels, not in them, so they are matched to cells by position. An
// empty cell gives a dot: a W in the middle of a reel reads ".W.". Two symbols in one cell would
// both be written, which makes a duplicate visible.
std::string ReelMachine::Stuck(const std::string& mode) const {
    auto& frame = *grid->GetFrameData(mode);
    auto& beside = *frame.reels[0]->Object().Parent()->Parent();
    std::string shown;
    for (auto& reel : frame.reels) {
        if (!shown.empty()) shown += " ";
        for (int row = 1; row <= reel->ReelHeight(); ++row) {
            // Row 1 lies one symbol height below the parent of the reel, row 2 two heights, and so
            // on.
            Vec3 cell = reel->Object().Parent()->Position() - Vec3{0, frame.fSymHeight * float(row)};
            std::string ids;
            for (auto* symbol : beside.Children()) {
                Vec3 off = symbol->Position() - cell;
                // Symbols that are switched off don't count, and the small tolerance absorbs
                // rounding in the positions.
                if (symbol->IsActive() && symbol->Get<Client::StuckSymbol>() && std::hypot(off.x, off.y) < 0.01f)
                    ids += symbol->Name();
            }
            shown += ids.empty() ? "." : ids;
        }
    }
    return shown;
}

// Counts from 0 and looks only at the mode "main". An index outside the reels throws.
Client::Reel& ReelMachine::ReelAt(int index) const {
    return *grid->GetFrameData("main")->reels.at(std::size_t(index));
}

// Writes the names of the visible symbols reel by reel with a space between reels, the form that
// LandOn() takes, so a test can compare the two directly.
std::string ReelMachine::Shown(const std::string& mode) const {
    std::string shown;
    for (auto& reel : grid->GetFrameData(mode)->reels) {
        if (!shown.empty()) shown += " ";
        for (auto& symbol : reel->GetVisibleSymbols())
            shown += symbol->Name();
    }
    return shown;
}

// Puts an A in front of each window for the symbol above the visible rows: "BCD EFG" becomes
// "ABCD", "AEFG". The additional text is JSON members without a leading comma, which is added here
// when there are any.
std::string LandOn(std::string_view windows, std::string_view more) {
    std::string symbols;
    std::istringstream reels{std::string(windows)};
    for (std::string window; reels >> window;)
        symbols += (symbols.empty() ? "\"A" : ", \"A") + window + "\"";
    return fmt::format(
        R"({{"type": "slot", "game_mode_name": "main", "reel_symbols": [{0}], "final_reel_symbols": [{0}],
                           "reel_stop_times": [900, 1200, 1500, 1800, 2100]{1}{2}}})",
        symbols, more.empty() ? "" : ", ", more);
}

}
