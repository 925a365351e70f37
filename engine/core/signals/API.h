// What crosses between the slot engine and the app. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::API {

class ConfigureMachineSignal : public Signal<std::function<void()>> {}; // the load goes on when the app calls it back
class MachineLoadedSignal : public Signal<SlotDefinitionFile&> {};
class LoadMachineFailedSignal : public Signal<> {};
class UnloadAllMachinesSignal : public Signal<> {};
class UnloadAllMachinesAsyncSignal : public Signal<> {};
class AllMachinesUnloadedSignal : public Signal<> {};
// The machine is torn down: everybody stops and clears what they show. UI::LevelExitedSignal: the player left it.
class LevelExitedSignal : public Signal<> {};
class ChangeGameModeSignal : public Signal<int, std::string> {}; // gameId, gameMode
class ChangeAllGameModesSignal : public Signal<std::string> {};
class SetSpinModeSignal : public Signal<std::string> {};

// Spin flow
class UseAPIVerificationSignal : public Signal<bool> {}; // whether the app verifies every bet
class VerifyBetSignal : public Signal<int64_t> {};       // bet; answered by BetVerifiedSignal or UI::SpinCanceledSignal
class BetVerifiedSignal : public Signal<> {};
class BetPlacedSignal : public Signal<> {};
class PressSpinButtonSignal : public Signal<std::function<void(bool)>> {}; // answers whether a spin started
class GetSpinResultSignal : public Signal<int> {};                         // gameId
class SetSpinResultSignal : public Signal<int, SpinResultPtr> {};          // gameId, spinResult
class SpinTimedOutSignal : public Signal<> {};
class ReelsSpinningSignal : public Signal<bool> {};                   // true: they started; false: all have stopped
class OnGameWillStart : public Signal<int, std::string> {};           // gameId, gameType
class GameCompleteSignal : public Signal<int, int, GameResultPtr> {}; // gameId, gameResultIndex, gameResult
class AllGamesCompleteSignal : public Signal<SpinResultPtr> {};
class PauseSlotSignal : public Signal<bool> {};
// whenDone, gameId, recoveryData, additionalData
class OnRecoverSpinSignal
    : public Signal<std::function<void()>, int, RecoveryData, OrderedMap<std::string, std::string>> {};
class EventSignal : public Signal<std::string> {}; // eventName
// For those outside the engine: one task of this type is done.
class UnRegisterWaitEventSignal : public Signal<SignalType> {};
class GetSpinResultAPI : public Signal<int, int> {}; // gameId, gameResultIndex

// Bonus games, collections and features
class RequestBonusChoiceSignal : public Signal<int, std::vector<Client::SDF::SubGameChoice>> {}; // gameId, choices
class SelectBonusChoiceSignal : public Signal<int, int> {};                                      // gameId, index
class OnEnterFreeSpinsSignal : public Signal<int, std::string, int> {};   // gameId, gameMode, freeSpins
class FreeSpinsRetriggerSignal : public Signal<int, std::string, int> {}; // gameId, gameMode, additionalFreeSpins
class OnExitFreeSpinsSignal : public Signal<int, std::string, SpinResultPtr> {}; // gameId, gameMode, spinResult
class OnEnterWheelSignal : public Signal<int, std::string, int> {};              // gameId, gameMode, wheelSpins
class OnExitWheelSignal : public Signal<int, std::string> {};                    // gameId, gameMode
class OnEnterPickemSignal : public Signal<int, std::string, int> {};             // gameId, gameMode, numPicks
class OnExitPickemSignal : public Signal<int, std::string, PickemExitData> {};   // gameId, gameMode, exitData
class RespinsAwardedSignal : public Signal<int> {};                              // amount
class ExtraRespinsAwardedSignal : public Signal<int> {};                         // amount
class RespinStartSignal : public Signal<int, int> {};                            // index, count
class StuckSymbolsSignal : public Signal<std::vector<Box>> {};                   // where they are on the screen
// gameId, collections, and what lets the HUD update its texts
class CollectionDataSignal : public Signal<int, OrderedMap<TextLocationId, CollectionData>, std::function<void()>> {};
class CollectionWonSignal : public Signal<std::string, int> {};  // collection, amount
class JackpotWonSignal : public Signal<std::string, int64_t> {}; // jackpot, amount
// amounts, and the cells of each pattern
class GridPatternWonSignal : public Signal<std::vector<int64_t>, std::vector<std::vector<Vec3>>> {};
class OnXofAKindSignal : public Signal<std::vector<int>> {};                // such as 5 and 6
class QualifyingBetSignal : public Signal<Client::SDF::PrizeData, bool> {}; // prize, enabled
class ExpandingWildSignal : public Signal<Box, Box> {};                     // reelBounds, triggeringSymbolBounds
// groupIndex, area, triggeringSymbol, affectedSymbols, animationStyle (may be none), fastForward
class RandomWildGroupSignal
    : public Signal<int, Box, Box, std::vector<Box>, const Client::SDF::RandomWildsAnimationStyle*, bool> {};
// groupIndex, symbol, timeUntilReveal, fastForward
class RandomWildSymbolSignal : public Signal<int, Box, float, bool> {};
class RandomWildDisplayedSignal : public Signal<Vec3> {};     // position
class AnticipationSignal : public Signal<int, Box> {};        // reelId, reelBounds
class AnticipationCompleteSignal : public Signal<int> {};     // reelId
class LineDisplaySignal : public Signal<std::vector<Box>> {}; // where the line's symbols are on the screen
class FlagEnabledSignal : public Signal<std::string, int, std::optional<int>> {}; // flagName, newValue, oldValue
class FlagDisabledSignal : public Signal<std::string> {};                         // flagName
class FlagsDecrementedSignal : public Signal<OrderedMap<std::string, int>> {};    // flags with their new values

// Bets, balance and HUD
class UpdateCoinBalanceSignal : public Signal<int64_t, bool> {}; // coinBalance, updateDisplay
class BetChangedSignal : public Signal<int64_t, int> {};         // bet, betIndex
class ShowTooltipOnMaxBet : public Signal<bool> {};
class EnableButtonsSignal : public Signal<> {};
class DisableButtonsSignal : public Signal<> {};
class EnableButtonColliderSignal : public Signal<> {};
class DisableButtonColliderSignal : public Signal<> {};
class AutoSpinSignal : public Signal<int> {};          // spinCount
class AutoSpinSetSignal : public Signal<bool, int> {}; // enabled, count
class SetFastAutoSpinEnabled : public Signal<bool> {};
// answers whether it runs, and the spins left
class GetAutoSpinState : public Signal<std::function<void(bool, int)>> {};
class PaytablePopupModelSignal : public Signal<Client::PaytablePopupModel*> {}; // none when the machine has none
class GetPaytablePopupModelSignal : public Signal<> {};                         // answered by PaytablePopupModelSignal
// gameId, modelName, onFail; answered by PopupModelSignal
class GetPopupModelSignal : public Signal<int, std::string, std::function<void()>> {};
// gameId, modelName, fallback, onFail
class GetPopupModelWithFallbackSignal : public Signal<int, std::string, std::string, std::function<void()>> {};
// gameId, modeName, modelName, onFail
class GetPopupModelByModeSignal : public Signal<int, std::string, std::string, std::function<void()>> {};
class PopupModelSignal : public Signal<Client::PopupModel*> {}; // none when it was not found
// mode, symbol, answer
class GetSymbolSprite : public Signal<std::string, std::string, std::function<void(Asset<Sprite>)>> {};
// mode, a win's cells, answer
class GetWinningSymbolSprite
    : public Signal<std::string, std::vector<std::string>, std::function<void(Asset<Sprite>)>> {};
class GetReelsCount : public Signal<std::string, std::function<void(int)>> {}; // mode, answer

// Audio
class PlaySound : public Signal<std::string, std::string, std::function<void(SoundHandle)>> {}; // mode, sound, answer
class StopSound : public Signal<SoundHandle> {};
class FadeOutSound : public Signal<SoundHandle> {};
class EnableSoundFXSignal : public Signal<bool> {};
class EnableMusicSignal : public Signal<bool> {};
class OverrideMusicVolumeWhenNotSpinningSignal : public Signal<bool> {};
class PauseAudioManagerSignal : public Signal<bool> {};
class SetSoundFXVolumeSignal : public Signal<float> {};
class SetMusicVolumeSignal : public Signal<float> {};
class TempMuteAllAudio : public Signal<bool> {}; // while a celebration's or a popup's own sound plays

}
