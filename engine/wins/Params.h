// Which symbols of a win are to be animated.
//
// Marks are texts, one a reel with a character a cell from the top: "." for a cell that is not part of it, "S" for one
// of a scatter group, "G" of a pattern, "P" of filled reels, "L" for one that a pay line wins. A pay line's own mask
// has a character a node, "*" for one that wins.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Params {

using SymbolGroups = std::vector<std::vector<std::string>>;

struct WinningAnimationParams {
    SymbolGrid SymbolObjects;
    std::vector<std::string> WinningSymbolLists;
    std::vector<int> WinningLines; // from 1
    SymbolGroups ScatterSymbolGroups, GridPatternSymbolGroups, ReelsFilledSymbolGroups;
    std::vector<std::string> GridWinAnimations; // of the patterns; "" for one without
    OrderedMap<int, std::string> PaylineWinningSymbols;
    bool PlaySymbolSounds = false;
    std::string SpinMode;
    bool IsMultiWin = false; // the game as a whole
};

struct WinningPaylineAnimationParams {
    SymbolGrid SymbolObjects;
    std::vector<std::string> WinningSymbolLists;
    std::vector<int> WinningLines;
    OrderedMap<int, std::string> PaylineWinningSymbols;
    std::string SpinMode;
};

struct GridWinAnimationParams {
    std::string SpinMode;
    std::vector<std::string> GridWinAnimations;
};

}
