/*
 * Builds the JSON that turns a plain HudMachine into one with bonus games or jackpots. BonusGames
 * and Jackpots give the modes and templates that a machine is constructed with; the other
 * functions write server answers that lead into those modes. Such an answer begins with a main
 * game whose bonus_prizes name the mode, followed by the games of that mode. Mode names must
 * therefore agree between the definitions, the template paths and the answers.
 */
#include "tests/engine/hud/BonusMachine.h"

#include "runtime/data/Json.h"

#include <numeric>

namespace Tests {

namespace {

// A round names its wedges by their place in this pool, counted from 1, so moving a prize changes
// what existing rounds land on.
constexpr auto Wheel = R"({"spin_speed": 400, "spin_start_delay": 1000, "spin_min_duration": 3000,
    "spin_max_duration": 4000, "duration_after_coin_count": 1000, "prize_pool": [
    {"coin_pay": 500}, {"coin_pay": 10}, {"coin_pay": 25}, {"coin_pay": 50}, {"coin_pay": 15}, {"coin_pay": 75},
    {"coin_pay": 200}, {"coin_pay": 20}, {"coin_pay": 40}, {"coin_pay": 100}, {"coin_pay": 30}, {"coin_pay": 60}]})";

// The pool stands in the order of PickPrize, which starts at 1: Coins is the first entry, Thrice
// the fifth and Chest the eleventh. Change the two together, or the rounds will name other prizes.
constexpr auto Picks = R"({"reveal_fade_duration": 150, "win_all_reveal_start": 300, "win_all_reveal_spacing": 200,
    "losing_reveal_start": 500, "losing_reveal_fade_duration": 200, "losing_reveal_end": 2000,
    "set_prize_table": {"ruby": {"count": 3}, "emerald": {"count": 3}, "sapphire": {"count": 3}, "topaz": {"count": 3}},
    "prize_pool": [{"winning_image": "coins"}, {"winning_image": "Bag"},
    {"winning_image": "picks", "bonus_prize": {"game_type": "picks", "rounds": 2}},
    {"winning_image": "multiplier", "bonus_prize": {"game_type": "multiplier", "rounds": 2}},
    {"winning_image": "multiplier", "bonus_prize": {"game_type": "multiplier", "rounds": 3}},
    {"winning_image": "win_all", "bonus_prize": {"game_type": "win_all"}},
    {"winning_image": "ruby", "sets": ["ruby"]}, {"winning_image": "emerald", "sets": ["emerald"]},
    {"winning_image": "sapphire", "sets": ["sapphire"]}, {"winning_image": "topaz", "sets": ["topaz"]},
    {"winning_image": "chest"}]})";

// Merges two JSON objects so that `changes` wins: it is parsed first and `usual` only fills in
// what is missing. With `{"initial_picks": 3}` over a usual 5, the result keeps 3.
std::string With(std::string_view changes, std::string_view usual) {
    Json all = Json::Parse(changes);
    all.MergeMissing(Json::Parse(usual));
    return all.View().Write();
}

}

HudMachine::Extras BonusGames(std::string_view wheel, std::string_view picks) {
    HudMachine::Extras extras;
    // The four pick'em modes share one definition, {1}, so a change passed as `picks` reaches all
    // of them. They differ in their names, in `popup` and in the Feature template that each gets
    // below.
    extras.modes = fmt::format(R"({{"wheel": {{"type": "wheel", "popup": true, "game_definition": {0}}},
        "picks": {{"type": "pickem", "popup": true, "game_definition": {1}}},
        "sets": {{"type": "pickem", "game_definition": {1}}},
        "over": {{"type": "pickem", "popup": true, "game_definition": {1}}},
        "over2": {{"type": "pickem", "popup": true, "game_definition": {1}}}}})",
                               With(wheel, Wheel), With(picks, Picks));
    // The paths begin with the mode they belong to, or with Prefabs for those shared by the whole
    // machine. BareHUD has the same path as HudMachine's own, which is added first, and here it
    // also lists the popup models by the names of their templates.
    extras.templates = {
        {"wheel/Prefabs/Feature", R"({"use": "Bonus/Wheel"})"},
        {"picks/Prefabs/Feature", R"({"use": "Bonus/Pickem"})"},
        {"sets/Prefabs/Feature", R"({"use": "Bonus/PickemSets"})"},
        {"over/Prefabs/Feature", R"({"use": "Bonus/PickemOverReels"})"},
        {"over2/Prefabs/Feature",
         R"({"use": "Bonus/PickemOverSymbols", "at": {"Board": {"PickemOverlayMidgroundElements":
            {"overlapyRowColPickemDimensions": [2, 3], "reelRowColStartingPos": [1, 1]}}}})"},
        {"Prefabs/BareHUD", R"({"use": "Bare/Hud", "PopupModelManager": {"popupModelPathName": ["WheelEnterPopupModel",
            "WheelExitPopupModel", "PickemEnterPopupModel", "PickemExitPopupModel", "ChoicesPopupModel",
            "RespinEnterPopupModel", "RespinExitPopupModel"]}})"},
        {"Prefabs/WheelEnterPopupModel", R"({"WheelIntroPopupModel": {}})"},
        {"Prefabs/WheelExitPopupModel", R"({"WheelExitPopupModel": {}})"},
        {"Prefabs/PickemEnterPopupModel", R"({"PickemPopupModel": {}})"},
        {"Prefabs/PickemExitPopupModel", R"({"PickemCompletePopupModel": {}})"},
        {"Prefabs/RespinEnterPopupModel", R"({"RespinPopupModel": {}})"},
        {"Prefabs/RespinExitPopupModel", R"({"RespinPopupModel": {}})"},
        {"free/Popups/FreeSpinExtraPopupModel", R"({"FreeSpinAmountPopupModel": {}})"},
        {"Prefabs/ChoicesPopupModel", R"({"ChoicesPopupModel": {
            "CoicesImages": ["symbol/octopus", "symbol/dolphin", "chest/gold"],
            "Captions": ["8 SPINS WITH STICKY WILDS", "12 SPINS WITH ROAMING WILDS", "MATCH THREE"]}})"}};
    return extras;
}

// `hudManager` is put into the template as it is, so it must be a complete JSON object; the
// default `{}` sets nothing.
HudMachine::Extras Jackpots(std::string_view hudManager) {
    HudMachine::Extras extras;
    // The names in this list, major and minor, are those that the rounds' jackpot and collection
    // events carry in capitals.
    extras.globals = R"({"jackpot_list": {"major": {"win_bonus_percentage": 2.5}, "minor": {}}})";
    // Like BonusGames, this brings its own BareHUD with its own list of popup models, so the
    // templates of the two can't simply be joined.
    extras.templates = {{"Prefabs/BareHUD", fmt::format(R"({{"use": "Bare/Hud", "HudManager": {}, "PopupModelManager":
            {{"popupModelPathName": ["GenericJackpotPopupModel", "Jackpot2PopupModel"]}}}})",
                                                        hudManager)},
                        {"Prefabs/GenericJackpotPopupModel", R"({"JackpotPopupModel": {}})"},
                        {"Prefabs/Jackpot2PopupModel", R"({"JackpotPopupModel": {"OverrideTemplate": true}})"},
                        {"main/Prefabs/Controls", R"({"use": "Bare/Controls", "children": [
            {"name": "Two", "use": "Hud/TwoJackpots", "position": [0, 3.2]},
            {"name": "Four", "use": "Hud/FourJackpots", "position": [0, -3.3]}]})"}};
    return extras;
}

std::string Wins(std::string_view type, std::string_view mode, int rounds) {
    // The result is a bare member without braces around it. Game takes it as it is, while
    // PickemGame needs an object and so wants it wrapped in braces.
    return fmt::format(R"("bonus_prizes": [{{"game_type": "{}", "game_name": "{}", "rounds": {}}}])", type, mode,
                       rounds);
}

// `wedges` and `coins` belong together by position and should be equally long. The round's total
// is their sum: 10,000 and 25,000 give 35,000, which stands both in the round and in the wheel's
// game.
std::string WheelRound(const std::vector<int>& wedges, const std::vector<int64_t>& coins) {
    // The sum starts from an int64_t because std::accumulate adds in the type of its start value;
    // a plain 0 would cut large wins down to int.
    return fmt::format(R"({{"total_coins_won": {0}, "line_bet": 50, "game_results": [{1}, {{"type": "wheel",
        "game_mode_name": "wheel", "coins_won": {0}, "total_picks": {2}, "prizes": [{3}], "coin_prizes": [{4}]}}]}})",
                       std::accumulate(coins.begin(), coins.end(), int64_t()),
                       Game(0, "main", Wins("wheel", "wheel", int(wedges.size()))), wedges.size(),
                       fmt::join(wedges, ","), fmt::join(coins, ","));
}

// `won` is written as given and not added up from `coins`, so the caller keeps the two in step and
// leaves out the coins of prizes that aren't picked.
std::string PickemGame(std::string_view mode, int picks, int64_t won, const std::vector<int>& prizes,
                       const std::vector<int64_t>& coins, std::string_view more) {
    // initial_picks equals the total unless `more` says otherwise, as it must when some picks are
    // won during the game: 3 at first and 5 in total with one TwoPicks.
    return With(more, fmt::format(R"({{"type": "pickem", "game_mode_name": "{0}", "total_picks": {1},
        "initial_picks": {1}, "coins_won": {2}, "prizes": [{3}], "coin_prizes": [{4}]}})",
                                  mode, picks, won, fmt::join(prizes, ","), fmt::join(coins, ",")));
}

// `games` may hold several games joined by commas. `mode` is the one that the main game leads to,
// and a further mode has to be named by the game before it. `won` must cover them all.
std::string PickemRound(std::string_view mode, int64_t won, std::string_view games) {
    return Round(won, fmt::format("{},{}", Game(0, "main", Wins("pickem", mode)), games));
}

}
