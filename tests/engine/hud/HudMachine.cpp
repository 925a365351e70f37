/*
 * Runs a complete slot machine with a small HUD for tests, which act as both its player and its
 * server. The constructor registers templates, texts and the spin callbacks, then loads the
 * machine. A spin takes the next entry of `answers`, or a round without a win if there is none,
 * and delivers it a little later. The player's methods find objects by name among those shown and
 * send them pointer events. Game and Round write the JSON for `answers`, with a round wrapping one
 * or more games.
 */
#include "tests/engine/hud/HudMachine.h"

#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/requests/SpinClient.h"
#include "runtime/data/Json.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/Collider.h"
#include "runtime/text/Text.h"

namespace Tests {

namespace {

// The smallest definition that the HUD can work with. Tests rely on its values, such as the
// highest bet of 1000 and the automatic spins of 10 and 5.
constexpr auto Definition = R"({
    "bet_options": [100, 500, 1000], "delay_between_autospins": 200, "paytable": {"prize_list": [{"qualifying_bet": 500}]},
    "paylines": [[{"reel_index": 1, "offset": 1}], [{"reel_index": 1, "offset": 2}]], "turbo_options": [1, 2],
    "autospin_quantity_options": [10, 5, -1]
})";
// Free spins are part of every HudMachine; further modes come from the extras through ModesWith.
constexpr auto Modes = R"({"free": {"type": "slot", "game_definition": {}}})";

// Short texts that tests compare with literally. "{0}" stands for the value alone, so an amount
// can be read without words around it.
constexpr auto Texts = R"({
    "SPIN_START_MESSAGE_LINES": "{0} lines", "SPIN_START_MESSAGE_BEST_LUCK": "luck", "TOTAL_BET_AMOUNT": "{0}",
    "TOTAL_BET_LABEL": "bet", "COIN_BALANCE_LABEL": "coins", "COIN_BALANCE_AMOUNT": "{0}", "WIN_AMOUNT": "{0} wins",
    "TOTAL_COINS_WON_LABEL": "won", "TOTAL_WON_AMOUNT": "{0}", "FREESPINS_LABEL": "free spins",
    "COLLECTION_K_OF_X": "{0} of {1}", "FREESPIN_GOOD_LUCK_MESSAGE": "good luck", "FREESPIN_TOTAL_WIN_MESSAGE": "total",
    "FREESPIN_MESSAGE_AMOUNT_WON": "+{0}", "GENERIC_NUMBER": "{0}", "MAX_BET_TIP1": "1", "MAX_BET_TIP2": "{0}",
    "MAX_BET_TIP3": "3", "LINE_X_PAYS_P": "line {0}: {1}", "RESPINS_REMAINING": "{0} respins", "RESPINS_LAST": "last",
    "TOTAL_WHEEL_WON_AMOUNT": "{0}", "ADD_PICKS_AMOUNT": "+{0} PICKS", "MULTIPLIER_TIMES": "x{0}", "WINNER": "WINNER!",
    "JACKPOT_LEFT_TO_WIN": "{0} TO GO", "NEW_MAX_BET_TIP1": "NEW MAX BET", "NEW_MAX_BET_TIP2": "Bigger bets, bigger wins!",
    "NEW_BET_STEP_TIP1": "NEW BETS", "NEW_BET_STEP_TIP2": "You can bet more now!", "SPIN_START_MESSAGE_WAYS": "{0} ways"
})";

// The values with "#" name objects by their path among the children below, so "#Paytable/Page"
// breaks if either child is renamed.
constexpr auto Hud = R"({
    "SpriteManager": {"spriteNameToSprite": [
        {"key": "SpinSpriteUp", "value": "spin-green"}, {"key": "SpinSpriteDown", "value": "spin-green-pressed"},
        {"key": "StopSpinningSpriteUp", "value": "spin-red"}, {"key": "StopSpinningSpriteDown", "value": "spin-red-pressed"},
        {"key": "SpinSpriteDisabled", "value": "spin-off"}, {"key": "StopSpinningSpriteDisabled", "value": "spin-off"},
        {"key": "MaxBetSpriteUp", "value": "ball-gold"}, {"key": "MaxBetSpriteDown", "value": "ball-red"},
        {"key": "MaxBetSpriteDisabled", "value": "ball-blue"}]},
    "PaytableManager": {"payTablePanel": "#Paytable", "pageRenderer": "#Paytable/Page", "dotsRoot": "#Paytable",
                        "dotPrefab": "#Paytable/Dot"},
    "children": [
        {"name": "Feature", "tag": "Elements"}, {"name": "Controls", "tag": "Elements"},
        {"name": "Turbo", "tag": "TurboButton", "position": [8, 3.5], "Text": {}},
        {"name": "Menu", "tag": "SlotMenuPanel", "active": false},
        {"name": "OpenMenu", "tag": "OpenSlotMenuButton", "SpriteRenderer": {}, "BoxCollider": {}, "OpenMenuButton": {}},
        {"name": "Paytable", "active": false, "children": [
            {"name": "Page", "SpriteRenderer": {}}, {"name": "Dot", "active": false, "SpriteRenderer": {}}]}
    ]})";

// Shared by the controls of the main game and of free spins, so a change here shows in both.
constexpr auto Bar = R"({"tag": "AnchorBottomRoot", "position": [0, -4.66], "SortingGroup": {"layer": "front"},
    "SpriteRenderer": {"sprite": "bottom-bar", "size": [28, 1.48]}, "children": [
    {"name": "BBTopText", "position": [2, 0.3], "Text": {}}, {"name": "bbBottomText", "position": [2, -0.2], "Text": {}},
    {"name": "bbLargeText", "position": [2, 0], "Text": {}}, {"name": "bbBetAmountText", "position": [-3, 0], "Text": {}},
    {"name": "extendedBottomText", "position": [-6.5, 0], "Text": {}}]})";

constexpr auto Controls = R"({"OverlayElements": {}, "children": [
    {"name": "Bar", "use": "Bare/Bar"},
    {"name": "Spin", "position": [8.1, -4.2], "SpriteRenderer": {"sortingLayer": "front"}, "CircleCollider": {"radius": 1}, "SpinButton": {}},
    {"name": "Less", "position": [-8.6, 2], "SpriteRenderer": {"sprite": "ball-red"}, "BoxCollider": {}, "BetDecreaseButton": {}},
    {"name": "More", "position": [-8.6, 3], "SpriteRenderer": {"sprite": "ball-red"}, "BoxCollider": {}, "BetIncreaseButton": {}},
    {"name": "Max", "position": [-8.6, 4], "SpriteRenderer": {}, "BoxCollider": {}, "MaxBetButton": {}},
    {"name": "Tips", "use": "Hud/ToolTips", "position": [-3, -4]},
    {"name": "Auto", "use": "Hud/AutoSpin", "position": [8.1, -4.2]}
]})";

// Has "Stop" where the main controls have "Spin", so a test can tell by the button which mode is
// showing.
constexpr auto FreeControls = R"({"OverlayElements": {}, "children": [
    {"name": "Bar", "use": "Bare/Bar"},
    {"name": "Stop", "SpriteRenderer": {}, "CircleCollider": {}, "FreeSpinButton": {}}]})";

// Modes is the base and `more` only fills in what it lacks, so extras can add modes but can't
// change a value that is already set for "free". This is the other way round from
// extras.templates, which are added after the machine's own.
std::string ModesWith(std::string_view more) {
    Json modes = Json::Parse(Modes);
    modes.MergeMissing(Json::Parse(more));
    return modes.View().Write();
}

}

HudMachine::HudMachine(WorldTest& test) : HudMachine(test, Extras()) {}

HudMachine::HudMachine(WorldTest& test, const Extras& extras)
    : ReelMachine(test, Definition, ModesWith(extras.modes), extras.globals), api(*engine.Get<Client::SlotEngineAPI>()),
      _world(test) {
    // The order matters: the machine's own templates, then those of the test, then the texts, and
    // Load at the very end, when all that it may ask for is in place.
    AddTemplates();
    for (auto& [key, json] : extras.templates)
        bundles.Add(fmt::format("bare/templates/Bare/{}.json", key), json);
    Client::LocalizationManager::SetLocalizationData(Culture::Invariant(), "en", Texts);
    // Plays the server. The answer is copied out before it is erased from the queue, so each one
    // serves a single spin, and `spins` counts the requests whether or not an answer was waiting.
    auto answer = [this](Client::SDF::SpinRequestData&) {
        ++spins;
        auto result = answers.empty() ? Round(0, Game(0)) : answers.front();
        if (!answers.empty()) answers.erase(answers.begin());
        // The result arrives 0.2 later, as from a real server, so the reels have begun to turn. By
        // then this function has returned, which is why `result` is captured by value.
        After(owner, 0.2, [this, result] { api.SetSpinResult(0, Client::SDF::SpinResult::Read(result), {}); });
    };
    api.InitSdf(answer, std::make_shared<Client::SDF::SpinRequestData>());
    api.SetUseAPIVerification(true);
    // With verification on, a bet has to be approved first. This approves each at once and asks
    // for the spin's result itself.
    api.betVerificationCallback = [this](int64_t) {
        api.GetSpinResult(0);
        return true;
    };
    Load();
}

void HudMachine::AddTemplates() {
    // Uses the same path pattern as the constructor does for extras, so a key given by a test,
    // such as "Prefabs/RespinsEnterPopup", meets the machine's own template of that name.
    auto add = [this](std::string_view key, std::string_view json) {
        bundles.Add(fmt::format("bare/templates/Bare/{}.json", key), json);
    };
    add("Hud", Hud);
    add("Prefabs/BareHUD", R"({"use": "Bare/Hud"})");
    add("Bar", Bar);
    add("Controls", Controls);
    add("main/Prefabs/Controls", R"({"use": "Bare/Controls"})");
    add("free/Prefabs/Controls", FreeControls);
    add("free/Popups/FreeSpinIntroPopupModel", R"({"FreeSpinAmountPopupModel": {}})");
    add("free/Popups/FreeSpinWinPopupModel", R"({"FreeSpinWinLosePopupModel": {}})");
    add("free/Popups/FreeSpinLosePopupModel", R"({"PopupModel": {}})");
    add("Prefabs/RespinsEnterPopup", R"({"RespinsEnterPopup": {"showAnimation": {"Type": "External", "Duration": 1}},
        "children": [{"name": "Own", "rect": {}}]})");
    // This model for the "free" mode names an animation of its own, the Curtain below, for the
    // popup above, whose showAnimation is External.
    add("free/Popups/RespinEnterPopupModel",
        R"({"RespinPopupModel": {"OverrideTemplate": true, "ExternalAnimation": "Bare/Curtain"}})");
    add("Curtain", R"({"PopupExternalAnimation": {}})");
    add("Prefabs/PaytablePopupModel", R"({"PaytablePopupModel": {
        "pages": ["ball-red", "ball-blue", "ball-green", "ball-gold"], "dot": "star", "dotEmpty": "star-off"}})");
}

// --- the player

SceneObject* HudMachine::FindShown(std::string_view name) const {
    // Splits at the last slash and looks up everything before it first, so "Popup/Content/Amount"
    // finds "Popup/Content" and then "Amount" within it. If a part is missing, the whole path
    // gives null.
    if (auto slash = name.rfind('/'); slash != name.npos) {
        auto* parent = FindShown(name.substr(0, slash));
        return parent ? parent->FindByName(name.substr(slash + 1)) : nullptr;
    }
    // Inactive roots are skipped, and the first root with a match wins. Where a name occurs more
    // than once, a path with its parent says which is meant.
    for (auto* root : Scene::Roots())
        if (root->IsActive())
            if (auto* found = root->FindByName(name)) return found;
    return nullptr;
}

// Looks before each step of 0.1, so an object that already shows costs no time, and with 0 seconds
// this is the same as Shows.
bool HudMachine::Await(std::string_view name, double seconds) {
    for (double waited = 0; waited < seconds && !Shows(name); waited += 0.1)
        _world.Advance(0.1);
    return Shows(name);
}

bool HudMachine::Shows(std::string_view name) const {
    return FindShown(name) != nullptr;
}

// Throws with the name in the message, so a missing object ends the test there and not at a null
// pointer later.
SceneObject& HudMachine::Find(std::string_view name) const {
    auto* found = FindShown(name);
    if (!found) throw std::runtime_error(fmt::format("there is no {}", name));
    return *found;
}

std::string HudMachine::TextOf(std::string_view name) const {
    return Find(name).Get<Text>()->GetText();
}

// An object without a picture gives an empty name, which is how a test sees that a picture isn't
// ready.
std::string HudMachine::PictureOf(std::string_view name) const {
    auto& sprite = Find(name).Get<SpriteRenderer>()->GetSprite();
    return sprite ? sprite->name : "";
}

// A disabled collider is what makes a button untouchable. An object without one counts as
// tappable, since its handlers are called directly.
bool HudMachine::CanTap(std::string_view name) const {
    auto* collider = Find(name).Get<Collider>();
    return !collider || collider->IsEnabled();
}

// Throws for a button that is off, because calling the handlers directly would otherwise reach
// what a real finger can't.
void HudMachine::Press(std::string_view name) {
    if (!CanTap(name)) throw std::runtime_error(fmt::format("{} is off", name));
    for (auto* handler : Find(name).GetAll<PressHandler>())
        handler->OnPointerDown({});
}

// `over` says whether the finger is still on the object: if not, the handlers hear of the release
// but get no click. All of them hear the release before the first click, and the list is taken
// once, before any handler can change the object.
void HudMachine::Release(std::string_view name, bool over) {
    auto handlers = Find(name).GetAll<PressHandler>();
    PointerEvent event;
    event.willClick = over;
    for (auto* handler : handlers)
        handler->OnPointerUp(event);
    for (auto* handler : handlers)
        if (over) handler->OnPointerClick(event);
}

// The frames between let the machine react to the press as it would to a real one. The object must
// still be showing after them, because Release looks it up again by name.
void HudMachine::Tap(std::string_view name) {
    Press(name);
    _world.Frames(2);
    Release(name);
    _world.Frames(2);
}

// --- the server

std::string Game(int64_t coins, std::string_view mode, std::string_view more) {
    // The symbols are the same for each game; tests that care where the reels land need another
    // way to write an answer.
    constexpr auto symbols = R"(["AABC", "ADEF", "AGHA", "ABCD", "AEFG"])";
    // Any mode but "main" counts as a free spin. `more` adds members without braces and gets its
    // comma only if it isn't empty. The win is marked as a bonus prize when `more` contains the
    // word bonus_prizes, so Wins needs no further flag.
    return fmt::format(R"({{"type": "slot", "game_mode_name": "{0}", "is_free_spin": {1}, "coins_won": {2},
        "reel_symbols": {3}, "final_reel_symbols": {3}, "win_results": [{{"coins_won": {2}, "is_bonus_prize": {6}}}]{4}{5}}})",
                       mode, mode != "main", coins, symbols, more.empty() ? "" : ", ", more,
                       more.find("bonus_prizes") != more.npos);
}

std::string Round(int64_t coins, std::string_view games) {
    // `coins` is written as given, so the caller must make it match the games, which are already
    // joined by commas.
    return fmt::format(R"({{"total_coins_won": {}, "game_results": [{}]}})", coins, games);
}

}
