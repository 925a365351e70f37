// What the HUD shows, and what the player did to it. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::UI {

// mode, backgroundToSafeAreas
class SetBackgroundBoundsSignal : public Signal<std::string, OrderedMap<Ref<SceneObject>, SafeArea>> {};
class RegisterOverlayElementsSignal : public Signal<Client::OverlayElements&, std::string> {}; // overlayElements, mode
class BonusModeSignal : public Signal<bool> {}; // true when a bonus game starts, false when the games end
class DisplayPreWinsSignal : public Signal<> {};
class DisplayWinsSignal : public Signal<> {};
class DisplayTextSignal : public Signal<TextLocationId, std::string> {}; // textLocationId, text
class RefreshTextSignal : public Signal<TextLocationId, std::string> {}; // textLocationId, text
class SpinResultSignal : public Signal<std::map<int, SpinResultPtr>> {}; // by game id
class SpinCanceledSignal : public Signal<> {};                           // the bet was refused
class UpdateCoinAmountTextSignal : public Signal<> {};
class LevelSelect : public Signal<> {};
class ReelCleanUpSignal : public Signal<> {}; // the grid was built anew
class AddCoinsSignal : public Signal<> {};
class WinsCompletedSignal : public Signal<> {};
class AllGamesPlayedSignal : public Signal<> {};
class SetCoinsSignal : public Signal<int64_t> {}; // coinsWon
class SetWinAmountSignal : public Signal<int> {}; // how many lines win
class StopDisplayingAnimationSignal : public Signal<> {};
class LevelLoadedSignal : public Signal<> {};
class VisibilityIdActiveSignal : public Signal<std::string, bool> {};          // visibilityId, active
class VisibilityIdRendererEnabledSignal : public Signal<std::string, bool> {}; // visibilityId, rendererEnabled
class LevelExitedSignal : public Signal<> {};                                  // the player left the machine
class SetGenericTextAmountSignal : public Signal<TextLocationId, int64_t> {};  // location, value
class TurboButtonPressedSignal : public Signal<> {};
class DisplayMainModeSpinMessageSignal : public Signal<> {};
class DisplayFreeSpinModeSpinMessageSignal : public Signal<> {};
class DisplayRespinsAwardedMessageSignal : public Signal<int> {};           // amount
class DisplayRespinMessageSignal : public Signal<int, int> {};              // respinIndex, respinCount
class SetPaylineWinInfoSignal : public Signal<OrderedMap<int, int64_t>> {}; // win amounts by pay line
class DisplayPerPaylineWinInfoSignal : public Signal<int> {};               // paylineIndex
// amount, scatterAmount, bonusAmount, freeSpinAmount
class DisplayWinMessageSignal : public Signal<int64_t, int64_t, int64_t, int64_t> {};
class DisplayWheelWinMessageSignal : public Signal<int64_t, std::function<void()>> {}; // amount, callback
class FreeSpinsRetriggerSignal : public Signal<int> {};                                // amount
class FreeSpinsWonSignal : public Signal<int> {};                                      // amount
class RecoverFreeSpinsSignal : public Signal<std::shared_ptr<Client::SDF::BonusTracker>> {};
class SetTurboSpeedSignal : public Signal<float> {};        // 1 is the normal speed
class SetMachineTurboSpeedSignal : public Signal<float> {}; // the machine's part of it, beside the app's
class SpinAllReelsSignal : public Signal<> {};
class DisplayingFinalWinSignal : public Signal<> {};
class LockBetControls : public Signal<> {};
class UnlockBetControls : public Signal<> {};
class SetSpinModeSignal : public Signal<std::string> {};
class SpinModeChangedSignal : public Signal<> {};
class ResetTotalWinSignal : public Signal<> {};
class SetTotalWinSignal : public Signal<int64_t> {}; // value
class SetReelsFilledInfoSignal : public Signal<std::vector<int>> {};
class EnableButtonColliderSignal : public Signal<> {};
class EnableSpinButtonSignal : public Signal<> {};
class PrewinsCompletedSignal : public Signal<> {};
class DisableSpinButtonSignal : public Signal<> {};
class BlockSpinButton : public Signal<bool> {};
class DisableMainButtonSignal : public Signal<> {};
class EnableStopButtonSignal : public Signal<> {};
class DisableStopButtonSignal : public Signal<> {};
class DisableButtonColliderSignal : public Signal<> {};
class JackpotWonTextSignal : public Signal<std::vector<Client::SDF::JackpotEvent>> {};
class CollectionWonTextSignal : public Signal<std::vector<Client::SDF::CollectionEvent>> {};
// jackpotEvents, collectionEvents
class SetJackpotTextSignal
    : public Signal<std::vector<Client::SDF::JackpotEvent>, std::vector<Client::SDF::CollectionEvent>> {};
class SetCollectionTextSignal : public Signal<std::vector<Client::SDF::CollectionEvent>> {};
class InitializeCollectionTextAndDataSignal : public Signal<std::vector<Client::SDF::CollectionEvent>> {};
class GetCoinsNumberSignal : public Signal<std::function<void(int64_t)>> {}; // answer
class LoadStickySymbolsSignal : public Signal<std::vector<std::string>> {};  // one text a reel
class LoadFlagsSignal : public Signal<OrderedMap<std::string, int>> {};      // flags with their counts
// flagsEnabled, flagsDisabled
class SetUpdatedFlagsSignal : public Signal<std::vector<Client::SDF::EnableFlagInfo>, std::vector<std::string>> {};
class DisplayFlagsOnWinSignal : public Signal<> {};
class DecrementFlagsSignal : public Signal<> {};

// Nothing in the engine sends or hears these.
class GameCompleteSignal : public Signal<> {};
class LevelLoadFailedSignal : public Signal<> {};
class CoinCountUpSignal : public Signal<TextLocationId, int64_t, int64_t, std::function<void()>> {};
class CoinCountingCompleteSignal : public Signal<> {};
class DisplayCoinBalanceSignal : public Signal<int> {};
class SetBottomBarTextSignal : public Signal<SignalType> {};

}
