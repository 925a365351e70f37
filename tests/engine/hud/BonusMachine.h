// What a HudMachine needs for a wheel, pick'em games, jackpots and a choice, all from the shared templates.
#pragma once

#include "tests/engine/hud/HudMachine.h"

namespace Tests {

// `wheel` and `picks`: members of those modes' definitions that are added or changed.
HudMachine::Extras BonusGames(std::string_view wheel = "{}", std::string_view picks = "{}");
HudMachine::Extras Jackpots(std::string_view hudManager = "{}");

// The prizes of the pick'em modes "picks", "sets", "over" and "over2".
enum PickPrize { Coins = 1, Bag, TwoPicks, Twice, Thrice, WinAll, Ruby, Emerald, Sapphire, Topaz, Chest };

std::string Wins(std::string_view type, std::string_view mode, int rounds = 1); // a member of a game
std::string WheelRound(const std::vector<int>& wedges, const std::vector<int64_t>& coins);
// `prizes`: those that are picked, then the others.
std::string PickemGame(std::string_view mode, int picks, int64_t won, const std::vector<int>& prizes,
                       const std::vector<int64_t>& coins, std::string_view more = "{}");
std::string PickemRound(std::string_view mode, int64_t won, std::string_view games);

}
