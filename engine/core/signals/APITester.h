// Switches for trying things out with the engine's own spin client. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::APITester {

// Each class is an empty type derived from Signal: the type itself is the message, and the
// template arguments are what travels with it. The first five all carry one bool, yet stay
// separate messages because their types differ. The declarations hold no state and set no order of
// calls.
class PlayDefaultFreeSpinsSignal : public Signal<bool> {};
class PlayForceScatterPrizeSignal : public Signal<bool> {};
class PlayDefaultMysterySymbolSpinsSignal : public Signal<bool> {};
class PlayDefaultBigSymbolSpinsSignal : public Signal<bool> {};
class PlayDefaultExpandingWildSpinsSignal : public Signal<bool> {};

// The buttons of a panel for testers, for whoever makes one. Nothing in the engine sends or hears these.
class UnloadAllMachinesSignal : public Signal<> {};
class PreloadMachineSignal : public Signal<> {};
class IsMachineCachedSignal : public Signal<> {};
class LoadStoredMachineSignal : public Signal<bool> {};
// The mode travels as a plain string, so the compiler cannot catch a misspelt one.
class ChangeGameModeSignal : public Signal<std::string> {};
class HandleSpinResultSignal : public Signal<> {};
class PressSpinButtonSignal : public Signal<> {};
class PauseSlotSignal : public Signal<> {};
class SelectChoiceButtonSignal : public Signal<int> {};
class SetBetVerificationCallbackSignal : public Signal<> {};
class UseAPIVerificationSignal : public Signal<> {};
class UpdateCoinBalanceSignal : public Signal<> {};
class ShowNewBetStepsSignal : public Signal<> {};
class HideNewBetStepsSignal : public Signal<> {};
class ShowNewMaxBetSignal : public Signal<> {};
class HideNewMaxBetSignal : public Signal<> {};
class GetPaytablePopupModelSignal : public Signal<> {};
class GetAllPopupModelsSignal : public Signal<> {};
class LoadStickySpinSignal : public Signal<> {};
class VisibilityIdsRendererEnabledSignal : public Signal<> {};
class EnableDisableButtonColliderSignal : public Signal<> {};
// This one carries a bool, unlike the other EnableDisable signals here, whose listeners are not
// told which of the two states is meant.
class EnableDisableFastestSpinSignal : public Signal<bool> {};
class PlayBGMusicSignal : public Signal<> {};
class StopBGMusicSignal : public Signal<> {};
class FadeOutBGMusicSignal : public Signal<> {};
class EnableDisableMusicSignal : public Signal<> {};
class EnableDisableSoundFXSignal : public Signal<> {};
class EnableDisablePauseAudioManagerSignal : public Signal<> {};
class EnableDisableOverrideMusicVolumeSignal : public Signal<> {};
// No level comes with this signal or the next, so a listener has to get the volume from elsewhere.
class SetMusicVolumeSignal : public Signal<> {};
class SetSoundFXVolumeSignal : public Signal<> {};
class TestDefaultFreeSpinsTextSignal : public Signal<> {};
// Carries nothing, while PlayForceScatterPrizeSignal carries a bool, so a handler written for one
// does not fit the other.
class TestForceScatterPrizeSignal : public Signal<> {};
class TestDefaultMysterySymbolSpinsSignal : public Signal<> {};
class TestDefaultBigSymbolSpinsSignal : public Signal<> {};
class TestDefaultExpandingWildSpinsSignal : public Signal<> {};
class TestInsufficientFundsSignal : public Signal<> {};
class ShowHideAPITesterSignal : public Signal<> {};

}
