// What a game's reels and wins tell each other. On that game's own hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Slot {

class AnimatingSymbols : public Signal<std::vector<Ref<SceneObject>>> {};
class ZOrderReel : public Signal<> {};
class AllReelsStoppedSignal : public Signal<std::string> {};                      // spinMode
class EnableIndividualReelsSignal : public Signal<std::string, bool> {};          // spinMode, individualReelsEnabled
class PrepareReelsForSpinningSignal : public Signal<std::string, int, bool> {};   // gameMode, reelStripSet, isRespins
class GetGridManagerSignal : public Signal<std::function<void(GridManager&)>> {}; // answer
class SpinAllReelsSignal : public Signal<> {};
class StopAllReelsSignal : public Signal<> {};                                 // the player pressed stop
class TerminateAllReelsSignal : public Signal<> {};                            // there is no result to stop them on
class GetReelsSignal : public Signal<std::string, std::vector<Ref<Reel>>&> {}; // mode, list to add them to
// mode, list to add to: for each reel, its symbols by row
class GetStickySymbolsSignal : public Signal<std::string, std::vector<std::map<int, Ref<StuckSymbol>>>&> {};
class LoadStickySymbolsSignal : public Signal<std::string, std::vector<std::string>> {}; // spinMode, one text a reel
class StuckSymbolsSignal : public Signal<> {}; // never dispatched: the type of a task that the spin waits for
class GameResultSignal : public Signal<GameResultPtr> {};
class DisplayMainGameNextWinsSignal : public Signal<GameResultPtr, bool> {}; // gameResult, displayWinResultText
class ReelStoppedSignal : public Signal<int> {};                             // reelId
// symbolObjects, symbolAnimations, spinMode
class BigSymbolAnimationSignal : public Signal<SymbolGrid, std::vector<Client::SDF::SymbolAnimation>, std::string> {};
class GridWinAnimationSignal : public Signal<Params::GridWinAnimationParams> {};
class WinningAnimationSignal : public Signal<Params::WinningAnimationParams> {};
class WinningPaylineAnimationSignal : public Signal<Params::WinningPaylineAnimationParams> {};
// symbolObjects, winningSymbolGroups, spinMode
class WinningScatterAnimationSignal : public Signal<SymbolGrid, std::vector<std::vector<std::string>>, std::string> {};
// symbolObjects, possibleTrackNames, waitForCompletion, disableMask
class PlayAnimationOneShotSignal : public Signal<std::vector<Ref<SceneObject>>, std::vector<std::string>, bool, bool> {
};
class StartSyncingAnimationsSignal : public Signal<int> {}; // reelIndex
class StopSyncingAnimationsSignal : public Signal<int> {};  // reelIndex
// reelIndex, symbol, possibleTrackNames, loop, disableMask
class AddSyncAnimationSignal : public Signal<int, SceneObject&, std::vector<std::string>, bool, bool> {};
class RemoveSyncAnimationSignal : public Signal<int, SceneObject&> {}; // reelIndex, symbol
class SetSyncAnimationSpeedSignal : public Signal<int, float> {};      // reelIndex, speed
// symbolObjects, winningSymbolLists, scatterSymbolGroups, gridPatternSymbolGroups, reelsFilledSymbolGroups,
// playSymbolSounds, spinMode
class WaysAnimationSignal
    : public Signal<SymbolGrid, std::vector<std::string>, std::vector<std::vector<std::string>>,
                    std::vector<std::vector<std::string>>, std::vector<std::vector<std::string>>, bool, std::string> {};
// symbolObjects, winningSymbolLists, list to add the winning paths to, spinMode
class CalculateWaysSerialLineWinsSignal
    : public Signal<SymbolGrid, std::vector<std::string>, std::vector<std::string>&, std::string> {};
// animationEvent (may be none), callback, spinMode
class BigWinAnimationSignal : public Signal<const Client::SDF::BigWinAnimation*, std::function<void()>, std::string> {};
class StopBigWinAnimationSignal : public Signal<> {};
// displayType, spinMode
class SetSymbolAnimationStyleSignal : public Signal<SymbolAnimationDisplayStyle, std::string> {};
class StopAnimationSignal : public Signal<> {};
class AnimateSymbolCompleteSignal : public Signal<> {};
// symbolPositions, payLines (loses those that do not exist), paylineWinningSymbols, spinMode
class PaylinesSignal : public Signal<SymbolGrid, std::vector<int>&, OrderedMap<int, std::string>, std::string> {};
// symbolPositions, winningSymbols, spinMode
class ReelsFilledSignal : public Signal<SymbolGrid, std::vector<std::vector<std::string>>, std::string> {};
class StopPaylinesSignal : public Signal<> {};
class SetLineStyleSignal : public Signal<LineDisplayStyle, std::string> {}; // lineDisplayType, spinMode
class PaylinesCompleteSignal : public Signal<> {};
class DisplayWinsSignal : public Signal<> {};
class DisplayWinsCompleteSignal : public Signal<> {};
class StopDisplayingWinsSignal : public Signal<> {};
class PrepareForNextGameSignal : public Signal<> {};
class StopDisplayingPreWinsSignal : public Signal<> {};
class StopDisplayingPreWins2Signal : public Signal<> {};
class StopDisplayingPreWins3Signal : public Signal<> {};
class SetReelDataSignal : public Signal<std::vector<Ref<Reel>>> {}; // those that stopped
// reel, anticipationEffect
class StartReelAnticipationAnimationSignal : public Signal<Reel&, Client::SDF::AnticipationEffect> {};
class StopReelAnticipationAnimationSignal : public Signal<Reel&> {};
class DisplayPreWinsStage1Signal : public Signal<> {}; // mystery symbols, roaming wilds
class DisplayPreWinsStage2Signal : public Signal<> {}; // expanding and exploding wilds
class DisplayPreWinsStage3Signal : public Signal<> {}; // stuck symbols
// spinMode, highlightOptions (none: the mode's own)
class SetHighlightOptionsSignal : public Signal<std::string, const Client::SDF::HighlightOptions*> {};
class ResetAnimationManagerSignal : public Signal<> {};

}
