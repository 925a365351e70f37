/*
 * Stands between the app and the slot engine. Calls from the app become signals on the global hub
 * or go straight to Engine, the camera and the loaders; signals from the engine become calls of
 * the app's callbacks, which Awake sets up along with the relayed event streams. A callback that
 * is not set is skipped, but where a signal brings a continuation, that is then run here instead.
 * Sound settings and the use of bet verification are also stored, so that a machine that loads
 * later can be told of them.
 */
#include "engine/core/api/SlotEngineAPI.h"

#include "engine/core/api/Engine.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/BetTip.h"
#include "engine/core/signals/Paytable.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/SlotMenu.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/PopupModel.h"
#include "engine/reels/stage/GameCamera.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SlotEngineAPI, Component)

namespace {

// Only the signal's type has to be named by the caller; the argument types are deduced and
// forwarded as they come.
template <class S, class... A>
void Dispatch(A&&... args) {
    SignalHub::Global().Dispatch<S>(std::forward<A>(args)...);
}

// An empty callback is skipped, so callers need no test of their own. Whatever the callback
// returns is dropped, which is why OnVerifyBet, which needs the answer, calls its callback
// directly.
template <class F, class... A>
void Call(F callback, A&&... args) { // a copy: it may set another one
    if (callback) callback(std::forward<A>(args)...);
}

std::string Describe(Vec2 place) {
    return fmt::format("({:.2f}, {:.2f})", place.x, place.y);
}
// Gives the lower corner and the size, not two corners: a box from (1, 2) to (4, 6) reads
// "(x:1.00, y:2.00, width:3.00, height:4.00)".
std::string Describe(const Box& box) {
    return fmt::format("(x:{:.2f}, y:{:.2f}, width:{:.2f}, height:{:.2f})", box.min.x, box.min.y, box.Width(),
                       box.Height());
}
// Two boxes give text such as "(1.00, 2.00), (3.50, 4.00)". The separator is added only once there
// is text before it, and an empty list gives an empty string.
std::string Centers(const std::vector<Box>& boxes) {
    std::string text;
    for (auto& box : boxes)
        text += (text.empty() ? "" : ", ") + Describe(box.Center());
    return text;
}

}

// --- loading

void SlotEngineAPI::InitSdf(SpinRequestAction spinRequestAction, std::shared_ptr<SDF::SpinRequestData> data) {
    // Set before the signal goes out, so that a listener reading the flag while it handles the
    // signal already finds it true.
    useAPISpinRequest = true;
    Dispatch<Project::SDF::InitializeSignal>(spinRequestAction, data);
}

void SlotEngineAPI::SetLocalizationData(const Culture& culture, const std::string& languageName,
                                        const std::string& json) {
    // Goes to the manager directly and not over the hub, so it does not depend on a listener being
    // subscribed by now.
    LocalizationManager::SetLocalizationData(culture, languageName, json);
}

void SlotEngineAPI::SetGameState(const std::string& gameState) {
    Dispatch<Project::SDF::SetGameStateSignal>(gameState);
}

void SlotEngineAPI::LoadMachine(const std::string& sdfFileName) {
    // Nothing is returned about the outcome. Success comes back as MachineLoadedSignal and failure
    // as LoadMachineFailedSignal, both of which Awake ties to the app's callbacks.
    Dispatch<Project::SDF::LoadLevelSignal>(sdfFileName);
}

void SlotEngineAPI::LoadMachine(const std::string& sdfFileName, const std::string& sdfText,
                                const std::vector<std::string>& settingsText) {
    // Unlike the overload above, this one hands over the definition and settings as text, along
    // with the name.
    Dispatch<Project::SDF::SetLevelDataSignal>(sdfFileName, sdfText, settingsText);
}

void SlotEngineAPI::PreloadMachine(const std::string& assetAddr, CallbackOf<float> onProgress) {
    // The preload runs as a routine of this component. The call does not wait for its end;
    // progress is reported through onProgress, which is moved into the routine.
    StartRoutine(AddressablesManager::Instance().PreloadAsset(assetAddr, std::move(onProgress)));
}

bool SlotEngineAPI::IsMachineCached(const std::string& assetAddr) const {
    return AddressablesManager::IsAssetCached(assetAddr);
}

void SlotEngineAPI::UnloadAllMachines() {
    Dispatch<Project::API::UnloadAllMachinesSignal>();
}

void SlotEngineAPI::UnloadAllMachinesAsync() {
    Dispatch<Project::API::UnloadAllMachinesAsyncSignal>();
}

void SlotEngineAPI::HideAllMachines() {
    // Awake listens to this same signal, so exitedSlotCallback is called even when it was the app
    // that asked for the machines to be hidden.
    Dispatch<Project::UI::LevelExitedSignal>();
}

void SlotEngineAPI::ChangeGameMode(int gameId, const std::string& gameMode) {
    Dispatch<Project::API::ChangeGameModeSignal>(gameId, gameMode);
}

void SlotEngineAPI::ChangeAllGameModes(const std::string& gameMode) {
    Dispatch<Project::API::ChangeAllGameModesSignal>(gameMode);
}

// The reference is to the engine's own string, which changes with the mode. Copy it to compare the
// mode before and after a change.
const std::string& SlotEngineAPI::GetCurrentSpinMode() const {
    return ShownMode();
}

void SlotEngineAPI::SetCamera(Camera* camera, bool autoActivate) {
    GameCamera::SetCamera(camera);
    GameCamera::SetAutomaticActivation(autoActivate);
}

Camera* SlotEngineAPI::GetCamera() const {
    return GameCamera::GetCamera();
}

void SlotEngineAPI::SetCameraAutomaticActivation(bool autoActivate) {
    GameCamera::SetAutomaticActivation(autoActivate);
}

void SlotEngineAPI::SetPopupCamera(Camera* popupCamera) {
    // The popup manager exists only if there was a way to make one when Engine was built. Without
    // it the camera is not kept for later; the call ends with the error in the log.
    if (auto& popups = Engine::Get().PopupManager)
        popups->SetPopupCamera(popupCamera);
    else
        Log::Error("Couldn't set slot popup camera because PopupManager is null");
}

void SlotEngineAPI::OnConfigureMachine(const Callback& whenConfigured) {
    // This is the signal from Project::SDF, another type than the Project::API one that brought us
    // here, so dispatching it does not call this method again.
    Dispatch<Project::SDF::ConfigureMachineSignal>();
    // These tests ask whether the app has ever chosen a value, not what the value is. Music
    // switched off before loading is stored as false and is still sent; a setting never touched
    // sends nothing. The setters store the same value again, which changes nothing.
    if (enableSoundFX) EnableSoundFX(*enableSoundFX);
    if (enableMusic) EnableMusic(*enableMusic);
    if (soundFXVolume) SetSoundFXVolume(*soundFXVolume);
    if (musicVolume) SetMusicVolume(*musicVolume);
    if (overrideMusic) OverrideMusicVolumeWhenNotSpinning(*overrideMusic);
    // With a callback set, the app receives whenConfigured and takes over the duty to run it.
    // Otherwise it is run here at once, so that what depends on it can go on.
    if (configureMachineCallback)
        configureMachineCallback(whenConfigured);
    else
        whenConfigured();
}

void SlotEngineAPI::OnMachineLoaded(SlotDefinitionFile& definition) {
    // The list is emptied and filled before the callback, so that the app can read the new
    // machine's modes from inside it and sees none of the previous machine's. The definition must
    // have a root, as it is used untested.
    gameModes.clear();
    for (auto& [name, mode] : definition.root->game_modes)
        gameModes.push_back(name);
    Call(machineLoadedCallback);
    // Sent after the callback, so a choice that the app makes inside it through
    // SetUseAPIVerification is the one that goes out last.
    Dispatch<Project::API::UseAPIVerificationSignal>(useAPIBetVerification);
}

void SlotEngineAPI::OnAllMachinesUnloaded() {
    // Dispatched first, so the app hears that the slot was left, through exitedSlotCallback,
    // before it hears that all machines are unloaded.
    Dispatch<Project::UI::LevelExitedSignal>();
    Call(allMachinesUnloadedCallback);
}

// --- a spin

void SlotEngineAPI::SetUseAPIVerification(bool useAPIVerification) {
    // Stored for OnMachineLoaded, which sends it to each machine that loads, and dispatched now
    // for one that is already there.
    useAPIBetVerification = useAPIVerification;
    Dispatch<Project::API::UseAPIVerificationSignal>(useAPIVerification);
}

// Answers VerifyBetSignal with either BetVerifiedSignal or SpinCanceledSignal. Without a
// betVerificationCallback the bet counts as refused, so an app that turns verification on has to
// set one.
void SlotEngineAPI::OnVerifyBet(int64_t bet) {
    bool isAccepted = false;
    try {
        isAccepted = betVerificationCallback && betVerificationCallback(bet);
    } catch (const std::exception& error) {
        Log::Error("The bet cannot be verified: {}", error.what());
        // A check that throws has given no verdict on the balance. The spin is cancelled, but
        // insufficientFundsCallback is not called.
        Dispatch<Project::UI::SpinCanceledSignal>();
        return;
    }
    if (isAccepted) {
        Dispatch<Project::API::BetVerifiedSignal>();
        return;
    }
    // The cancel comes before the app is told, so the callback runs when the spin has already been
    // given up. A refused bet of 500 leads to SpinCanceledSignal and then
    // insufficientFundsCallback(500).
    Dispatch<Project::UI::SpinCanceledSignal>();
    Call(insufficientFundsCallback, bet);
}

void SlotEngineAPI::GetSpinResult(int gameId) {
    Dispatch<Project::API::GetSpinResultSignal>(gameId);
}

void SlotEngineAPI::SetSpinResult(int gameId, const SpinResultPtr& spinResult,
                                  OrderedMap<std::string, std::string> additionalData) {
    // A null result is replaced by an empty one, so the signal carries an object in either case
    // and the additional data has a place to go.
    auto result = spinResult ? spinResult : std::make_shared<SDF::SpinResult>();
    // When the caller passed a result, this changes the caller's own shared object: its former
    // additional data is replaced, even by an empty map.
    result->additionalData = std::move(additionalData);
    Dispatch<Project::API::SetSpinResultSignal>(gameId, result);
}

void SlotEngineAPI::RecoverMachine(Callback whenDone, const RecoveryData& recoveryData,
                                   const OrderedMap<std::string, std::string>& additionalData, int gameId) {
    Dispatch<Project::API::OnRecoverSpinSignal>(whenDone, gameId, recoveryData, additionalData);
}

bool SlotEngineAPI::HasRecovered() const {
    return SignalManager::Get().HasRecoveredSpin();
}

bool SlotEngineAPI::HasRecoveryFailed() const {
    return SignalManager::Get().HasRecoveryFailed();
}

void SlotEngineAPI::PressSpinButton(CallbackOf<bool> onSpinning) {
    Dispatch<Project::API::PressSpinButtonSignal>(onSpinning);
}

void SlotEngineAPI::SelectBonusChoice(int gameId, int index) {
    Dispatch<Project::API::SelectBonusChoiceSignal>(gameId, index);
}

void SlotEngineAPI::PauseSlot(bool pauseSlot) {
    // Sets only the app's share of the pause. After PauseSlot(false) the slot stays paused for as
    // long as a popup still holds it.
    Engine::Get().PauseSlotForApp(pauseSlot);
}

bool SlotEngineAPI::IsIdle() const {
    // Both conditions count: a paused slot is not idle even when the signal manager stands at
    // IDLE.
    return !Engine::Get().IsPaused() && SignalManager::Get().State() == SignalManagerState::IDLE;
}

void SlotEngineAPI::OnSpinEnd(int64_t totalWinAmount, WinTypes winType, int64_t totalBet) {
    // Whoever waits for OnFinishedAnimating must hear it in both cases. With a controller, its own
    // event is passed on by RelayEvents; without one there is nothing to play, so the event is
    // sent here at once.
    if (auto& wins = Engine::Get().WinAnimationsController)
        wins->OnSpinEnd(totalWinAmount, winType, totalBet);
    else
        OnFinishedAnimating.OnNext();
}

void SlotEngineAPI::SetIsAutoSpin(bool isAutoSpin) {
    // Tells the win animations only. It starts no spins, and the engine's own IsAutoSpin, which
    // follows the count of spins left, is not touched.
    if (auto& wins = Engine::Get().WinAnimationsController) wins->IsAutoSpin = isAutoSpin;
}

void SlotEngineAPI::BlockWinAnimations(bool block) {
    if (auto& wins = Engine::Get().WinAnimationsController) wins->BlockAnimations(block);
    Log::Info("Win animations (SlotEngineAPI) blocked: {}", block);
}

bool SlotEngineAPI::IsWinAnimating() const {
    auto& wins = Engine::Get().WinAnimationsController;
    // No controller means that nothing is animating, so the answer is false.
    return wins && wins->IsAnimating();
}

void SlotEngineAPI::OnReelsSpinningChanged(bool spinning) {
    // The stream gets both the start and the stop of the reels, while reelsStoppedCallback is for
    // the stop alone and is called after the stream's subscribers.
    OnReelsSpinning.OnNext(spinning);
    if (spinning) return;
    Log::Info("Reels have stopped");
    Call(reelsStoppedCallback);
}

bool SlotEngineAPI::IsCelebrationDue() const {
    auto& wins = Engine::Get().WinAnimationsController;
    return wins && wins->IsDue();
}

// --- balance and bets

void SlotEngineAPI::UpdateCoinBalance(int64_t coinBalance, bool updateDisplay) {
    Dispatch<Project::API::UpdateCoinBalanceSignal>(coinBalance, updateDisplay);
}

void SlotEngineAPI::UpdateNewMaxBet(const std::vector<int64_t>& betSteps, bool showNewMaxBetPopup) {
    // The steps are sent whether or not the popup is wanted, and ahead of the panel's signals, so
    // that whatever reacts to those already works with the new steps.
    Dispatch<Project::Bet::SetBetStepsSignal>(betSteps);
    if (!showNewMaxBetPopup) return;
    Dispatch<Project::BetTip::ActivatePanelSignal>();
    Dispatch<Project::BetTip::ActivateUpArrowsSignal>(true);
    Dispatch<Project::Bet::NewMaxBetSignal>();
}

void SlotEngineAPI::UpdateNewBetSteps(const std::vector<int64_t>& betSteps, bool showNewBetStepsPopup) {
    Dispatch<Project::Bet::SetBetStepsSignal>(betSteps);
    if (!showNewBetStepsPopup) return;
    Dispatch<Project::BetTip::ActivatePanelSignal>();
    // The same sequence as in UpdateNewMaxBet, but with the up arrows off and another closing
    // signal. Keep the two in step when changing the order.
    Dispatch<Project::BetTip::ActivateUpArrowsSignal>(false);
    Dispatch<Project::Bet::NewBetStepsSignal>();
}

void SlotEngineAPI::HideNewBetSteps() {
    // Closes the panel that both UpdateNewMaxBet and UpdateNewBetSteps open.
    Dispatch<Project::BetTip::DeactivatePanelSignal>();
}

void SlotEngineAPI::SetBetIndex(int betIndex) {
    Dispatch<Project::Bet::SetBetIndexSignal>(betIndex);
}

void SlotEngineAPI::SetBetIndexAndBetSteps(int betIndex, const std::vector<int64_t>& betSteps) {
    // The steps go first because the index is meant for the new list. With five old steps and
    // eight new ones, index 6 sent first would meet a list that has no such place.
    Dispatch<Project::Bet::SetBetStepsSignal>(betSteps);
    Dispatch<Project::Bet::SetBetIndexSignal>(betIndex);
}

void SlotEngineAPI::ShowTooltipOnMaxBet(bool show) {
    Dispatch<Project::API::ShowTooltipOnMaxBet>(show);
}

// --- questions, answered inside the dispatch

SlotEngineAPI::SelectedBet SlotEngineAPI::GetSelectedBet() const {
    // The listener answers by calling the lambda, which writes into this local variable by
    // reference. That works only because the answer comes before Dispatch returns; a listener must
    // not keep the lambda. If nobody answers, the default value is returned, and if several do,
    // the last one counts.
    SelectedBet selected;
    Dispatch<Project::Bet::GetSelectedBetSignal>([&](int64_t bet, int index) { selected = {bet, index}; });
    return selected;
}

SlotEngineAPI::AutoSpinState SlotEngineAPI::GetAutoSpinState() const {
    AutoSpinState state;
    Dispatch<Project::API::GetAutoSpinState>([&](bool isEnabled, int count) { state = {isEnabled, count}; });
    return state;
}

// Without an answer the returned asset is empty. The mode is passed on as given, even when empty;
// GetReelsCount is the one that fills it in.
Asset<Sprite> SlotEngineAPI::GetSymbolSprite(const std::string& symbol, const std::string& mode) const {
    Asset<Sprite> sprite;
    Dispatch<Project::API::GetSymbolSprite>(mode, symbol, [&](Asset<Sprite> answer) { sprite = std::move(answer); });
    return sprite;
}

Asset<Sprite> SlotEngineAPI::GetWinningSymbolSprite(const SDF::WinResult& win, const std::string& mode) const {
    Asset<Sprite> sprite;
    // The whole list of winning symbols goes out and one sprite comes back, so the choice among
    // the symbols lies with the listener.
    Dispatch<Project::API::GetWinningSymbolSprite>(mode, win.winning_symbols,
                                                   [&](Asset<Sprite> answer) { sprite = std::move(answer); });
    return sprite;
}

int SlotEngineAPI::GetReelsCount(const std::string& mode) const {
    int count = 0;
    // An empty mode stands for the one shown now: during "main", GetReelsCount("") asks about
    // "main". The count stays 0 when nobody answers.
    Dispatch<Project::API::GetReelsCount>(mode.empty() ? GetCurrentSpinMode() : mode,
                                          [&](int answer) { count = answer; });
    return count;
}

// --- HUD

void SlotEngineAPI::EnableButtons() {
    Dispatch<Project::API::EnableButtonsSignal>();
}

void SlotEngineAPI::DisableButtons() {
    Dispatch<Project::API::DisableButtonsSignal>();
}

void SlotEngineAPI::EnableButtonColliders(bool enable) {
    // On and off are two separate signals without a value here, so a listener has to subscribe to
    // both. SetSpinButtonEnabled works the same way.
    if (enable)
        Dispatch<Project::API::EnableButtonColliderSignal>();
    else
        Dispatch<Project::API::DisableButtonColliderSignal>();
}

void SlotEngineAPI::SetSpinButtonEnabled(bool enable) {
    if (enable)
        Dispatch<Project::UI::EnableSpinButtonSignal>();
    else
        Dispatch<Project::UI::DisableSpinButtonSignal>();
}

void SlotEngineAPI::BlockSpinButton(bool block) {
    // A signal of its own, apart from enabling and disabling. The two states are not merged here,
    // so lifting the block sends no enable signal.
    Dispatch<Project::UI::BlockSpinButton>(block);
}

void SlotEngineAPI::ShowPaytable() {
    Dispatch<Project::Paytable::ActivatePanelSignal>();
}

void SlotEngineAPI::HidePayTable() {
    // Closes more than ShowPaytable opens: the slot menu is put away along with the panel.
    Dispatch<Project::Paytable::DeactivatePanelSignal>();
    Dispatch<Project::SlotMenu::DeactivateMenuSignal>();
}

void SlotEngineAPI::ShowPaytablePopupInEngine() {
    // The model comes back as PaytablePopupModelSignal, whose listener in Awake passes it to
    // paytableOpened.
    Dispatch<Project::API::GetPaytablePopupModelSignal>();
}

void SlotEngineAPI::SetVisibilityIdsActive(const std::string& visibilityId, bool active) {
    Dispatch<Project::UI::VisibilityIdActiveSignal>(visibilityId, active);
}

void SlotEngineAPI::SetVisibilityIdsRendererEnabled(const std::string& visibilityId, bool rendererEnabled) {
    Dispatch<Project::UI::VisibilityIdRendererEnabledSignal>(visibilityId, rendererEnabled);
}

// --- automatic spins and speed

void SlotEngineAPI::SetAutoSpinCount(int spinCount) {
    Dispatch<Project::API::AutoSpinSignal>(spinCount);
}

void SlotEngineAPI::HoldAutoSpins(bool hold) {
    // Only a flag that CanAutoSpin reads. No signal is sent and the number of spins left is
    // unchanged, so they can go on once the hold is lifted.
    Engine::Get().HoldsAutoSpins = hold;
}

void SlotEngineAPI::SetFastAutoSpinEnabled(bool enable) {
    IsFastAutoSpinMode = enable;
    Dispatch<Project::API::SetFastAutoSpinEnabled>(enable);
}

void SlotEngineAPI::SetTurboSpeed(float turboSpeed) {
    // The tolerance is a millionth of the larger speed, so tiny rounding differences send no
    // signal while a step from 2 to 2.5 does. The comparison includes equality because two zero
    // speeds give a tolerance of 0 and must still count as unchanged.
    float tolerance = 1e-6f * std::max(std::abs(turboSpeed), std::abs(_currentTurboSpeed));
    if (std::abs(turboSpeed - _currentTurboSpeed) <= tolerance) return;
    // The exchange stores the new speed and hands back the old one: going from 1 to 3 leaves 1 as
    // the previous speed and 3 as the current one.
    _previousTurboSpeed = std::exchange(_currentTurboSpeed, turboSpeed);
    TellTurboSpeed();
}

void SlotEngineAPI::TellTurboSpeed() {
    // The app's speed and the machine's own are stored apart and multiplied only here: 2 from the
    // app and 1.5 from the machine send 3. Neither setter has to know the other's value.
    Dispatch<Project::UI::SetTurboSpeedSignal>(_currentTurboSpeed * _machineTurboSpeed);
}

// --- sound

void SlotEngineAPI::PlaySound(const std::string& mode, const std::string& sound, CallbackOf<SoundHandle> callback) {
    // The callback is the way to get the sound's handle, which StopSound and FadeOutSound need
    // later.
    Dispatch<Project::API::PlaySound>(mode, sound, callback);
}

void SlotEngineAPI::StopSound(SoundHandle sound) {
    Dispatch<Project::API::StopSound>(sound);
}

void SlotEngineAPI::FadeOutSound(SoundHandle sound) {
    Dispatch<Project::API::FadeOutSound>(sound);
}

void SlotEngineAPI::EnableSoundFX(bool enable) {
    // Stored as well as sent: the signal serves a machine that is already there, and
    // OnConfigureMachine repeats the stored value for the next one. The other music and volume
    // setters below follow the same pattern.
    enableSoundFX = enable;
    Dispatch<Project::API::EnableSoundFXSignal>(enable);
}

void SlotEngineAPI::EnableMusic(bool enable) {
    enableMusic = enable;
    Dispatch<Project::API::EnableMusicSignal>(enable);
}

void SlotEngineAPI::OverrideMusicVolumeWhenNotSpinning(bool overrideMusicVolume) {
    overrideMusic = overrideMusicVolume;
    Dispatch<Project::API::OverrideMusicVolumeWhenNotSpinningSignal>(overrideMusicVolume);
}

void SlotEngineAPI::SetSoundFXVolume(float volume) {
    // The volume is neither limited nor scaled here; listeners receive the number that the app
    // gave.
    soundFXVolume = volume;
    Dispatch<Project::API::SetSoundFXVolumeSignal>(volume);
}

void SlotEngineAPI::SetMusicVolume(float volume) {
    musicVolume = volume;
    Dispatch<Project::API::SetMusicVolumeSignal>(volume);
}

void SlotEngineAPI::PauseAudioManager(bool pause) {
    // Not stored, unlike the settings above, so OnConfigureMachine does not repeat it.
    Dispatch<Project::API::PauseAudioManagerSignal>(pause);
}

// --- popups

void SlotEngineAPI::SetPopupModelCallback(const std::string& modelName, PopupModelCallback callback) {
    // One callback is kept for each model name; setting another replaces it. It stays after use,
    // so later requests for the same model can leave theirs out.
    popupModelCallbackDict[modelName] = std::move(callback);
}

bool SlotEngineAPI::CanAnswerPopupModel(const std::string& modelName, PopupModelCallback callback) {
    // Stored before the lookup, so that a callback passed along with the request counts at once.
    // An empty one leaves an earlier registration in place.
    if (callback) SetPopupModelCallback(modelName, std::move(callback));
    if (popupModelCallbackDict.contains(modelName)) return true;
    Log::Warning("popupModelCallback doesnt exist for {}", modelName);
    return false;
}

void SlotEngineAPI::GetPopupModel(int gameId, const std::string& modelName, PopupModelCallback callback,
                                  Callback onFail) {
    // The model is not delivered through this call. It arrives as PopupModelSignal at
    // OnPopupModel, which finds the callback by name, and for that reason nothing is requested
    // while no callback is registered.
    if (CanAnswerPopupModel(modelName, std::move(callback)))
        Dispatch<Project::API::GetPopupModelSignal>(gameId, modelName, onFail);
}

void SlotEngineAPI::GetPopupModelWithFallback(int gameId, const std::string& modelName, const std::string& fallback,
                                              PopupModelCallback callback, Callback onFail) {
    if (CanAnswerPopupModel(modelName, std::move(callback)))
        Dispatch<Project::API::GetPopupModelWithFallbackSignal>(gameId, modelName, fallback, onFail);
}

void SlotEngineAPI::GetPopupModelByMode(int gameId, const std::string& modelName, const std::string& gameMode,
                                        PopupModelCallback callback, Callback onFail) {
    // Here a model that nobody could receive counts as a failure too, so onFail runs at once and
    // no request is sent.
    if (CanAnswerPopupModel(modelName, std::move(callback)))
        Dispatch<Project::API::GetPopupModelByModeSignal>(gameId, gameMode, modelName, onFail);
    else
        Call(onFail);
}

void SlotEngineAPI::OnPopupModel(PopupModel* model) {
    if (!model) {
        Log::Warning("PopupModel couldnt be found, check addressables");
        return;
    }
    // The name of the model's object is the key, so it has to equal the name under which the
    // callback was registered.
    auto found = popupModelCallbackDict.find(model->Object().Name());
    if (found != popupModelCallbackDict.end() && found->second)
        PopupModelCallback(found->second)(*model); // it may set another one
    else
        Log::Warning("popupModelCallback(popupModel) callback not set ");
}

void SlotEngineAPI::GetPaytablePopupModel(CallbackOf<PaytablePopupModel*> callback) {
    // An empty callback keeps the one set earlier, so that the app can set it once and then only
    // ask.
    if (callback) paytableOpened = std::move(callback);
    ShowPaytablePopupInEngine();
}

void SlotEngineAPI::SetEventCallback(const std::string& eventName, Callback callback) {
    eventCallbackDict[eventName] = std::move(callback);
}

void SlotEngineAPI::OnEvent(const std::string& eventName) {
    // Looked up with find, since the index operator would add an empty entry for each unknown
    // event name.
    auto found = eventCallbackDict.find(eventName);
    if (found != eventCallbackDict.end() && found->second)
        Callback(found->second)();
    else
        Log::Warning("Event callback '{}' not set", eventName);
}

// --- for testers

void SlotEngineAPI::RunFastSpinTester(bool enabled, float speedup) {
    // Goes through the ordinary setters, so the stored choices change as well: after the tester is
    // switched off, music and effects are both on, also for machines configured later.
    EnableMusic(!enabled);
    EnableSoundFX(!enabled);
    if (enabled) UpdateCoinBalance(Random::Shared().Whole(0, std::numeric_limits<int>::max() - 1) * 20, true);
    // Sent directly, past both stored speeds. They keep their values, and the next call of
    // TellTurboSpeed replaces the tester's speed with their product.
    Dispatch<Project::UI::SetTurboSpeedSignal>(enabled ? speedup : 1);
    if (enabled) SetAutoSpinCount(10000);
}

// Sends the signal that the engine uses to ask for a choice, so the app's
// requestBonusChoiceCallback is exercised without a bonus being won. It offers three choices, for
// game 0.
void SlotEngineAPI::TestShowChoicesPopupInEngine() {
    std::vector<SDF::SubGameChoice> choices;
    for (auto [mode, rounds] : {std::pair("freespin_mode1", 10), {"freespin_mode2", 15}, {"freespin_mode3", 20}}) {
        SDF::SubGame freeSpin;
        freeSpin.game_mode = mode;
        freeSpin.is_free_spin = true;
        freeSpin.total_bet = 50000;
        // The parentheses select the constructor that takes a count and a value: the first choice
        // holds 10 equal sub-games, the next ones 15 and 20. A choice's number of rounds is thus
        // the length of its list.
        choices.push_back({std::vector(std::size_t(rounds), freeSpin)});
    }
    Dispatch<Project::API::RequestBonusChoiceSignal>(0, choices);
}

// --- what the engine tells

void SlotEngineAPI::Awake() {
    // This component is passed as the owner of each subscription, which ties the listeners to it;
    // the lambdas use its members through this.
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::LoadMachineFailedSignal>(*this, [this] { Call(loadMachineFailedCallback); });
    hub.AddListener<Project::API::ConfigureMachineSignal>(*this, &SlotEngineAPI::OnConfigureMachine);
    hub.AddListener<Project::API::MachineLoadedSignal>(*this, &SlotEngineAPI::OnMachineLoaded);
    hub.AddListener<Project::API::AllMachinesUnloadedSignal>(*this, &SlotEngineAPI::OnAllMachinesUnloaded);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, [this] { Call(exitedSlotCallback); });
    hub.AddListener<Project::UI::SetMachineTurboSpeedSignal>(*this, [this](float speed) {
        // The machine's factor is stored without the tolerance test of SetTurboSpeed, so the
        // product is sent again for each such signal, even when it has not changed.
        _machineTurboSpeed = speed;
        TellTurboSpeed();
    });
    hub.AddListener<Project::API::PaytablePopupModelSignal>(*this, [this](PaytablePopupModel* model) {
        if (!paytableOpened) Log::Warning("paytableOpened(PaytablePopupModel) callback not set");
        Call(paytableOpened, model);
    });
    hub.AddListener<Project::API::PopupModelSignal>(*this, &SlotEngineAPI::OnPopupModel);
    hub.AddListener<Project::API::EventSignal>(*this, &SlotEngineAPI::OnEvent);
    hub.AddListener<Project::API::BetChangedSignal>(*this, [this](int64_t bet, int index) {
        Log::Info("BetChanged {} betIndex {}", bet, index);
        Call(betChangedCallback, bet, index);
    });
    hub.AddListener<Project::API::AutoSpinSetSignal>(*this, [this](bool enabled, int count) {
        // Logged only when the app has not asked to be told.
        if (!autoSpinSelectedCallback)
            Log::Info("autospin endabled {} with {} spins", enabled ? "True" : "False", count);
        Call(autoSpinSelectedCallback, enabled, count);
    });
    ListenToSpins();
    ListenToFeatures();
    RelayEvents();
}

// Passes the course of a spin on to the app, from the bet check to the end of all games, with the
// bonus modes in between.
void SlotEngineAPI::ListenToSpins() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::SpinTimedOutSignal>(*this, [this] { Call(spinTimedOutCallback); });
    hub.AddListener<Project::API::VerifyBetSignal>(*this, &SlotEngineAPI::OnVerifyBet);
    hub.AddListener<Project::API::ReelsSpinningSignal>(*this, &SlotEngineAPI::OnReelsSpinningChanged);
    hub.AddListener<Project::API::OnGameWillStart>(
        *this, [this](int gameId, const std::string& gameType) { Call(onGameWillStart, gameId, gameType); });
    hub.AddListener<Project::API::GameCompleteSignal>(*this, [this](int gameId, int index, const GameResultPtr& game) {
        Log::Info("Game {} completed game with result index {}", gameId, index);
        Call(gameCompleteCallback, gameId, index, game);
    });
    hub.AddListener<Project::API::AllGamesCompleteSignal>(*this, [this](const SpinResultPtr& result) {
        Log::Info("All Games Complete");
        // The result must not be null, as its additional data is read here to be passed as an
        // argument of its own.
        Call(allGamesCompleteCallback, result, result->additionalData);
    });
    // The app gives its answer through SelectBonusChoice, with the same game id and the index of
    // its choice.
    hub.AddListener<Project::API::RequestBonusChoiceSignal>(
        *this, [this](int gameId, const std::vector<SDF::SubGameChoice>& choices) {
            Log::Info("Asking for a subgame choice");
            Call(requestBonusChoiceCallback, gameId, choices);
        });
    // Entering a mode reports a count of spins or picks. Leaving differs: free spins bring the
    // spin result, a pickem brings its exit data and a wheel brings just its mode.
    hub.AddListener<Project::API::OnEnterFreeSpinsSignal>(*this,
                                                          [this](int gameId, const std::string& mode, int spins) {
                                                              Call(enterFreeSpinsModeCallback, gameId, mode, spins);
                                                          });
    hub.AddListener<Project::API::FreeSpinsRetriggerSignal>(
        *this, [this](int gameId, const std::string& mode, int spins) {
            Log::Info("Won {} more freespins on game mode {}", spins, mode);
            Call(freeSpinsRetriggerCallback, gameId, mode, spins);
        });
    hub.AddListener<Project::API::OnExitFreeSpinsSignal>(
        *this, [this](int gameId, const std::string& mode, const SpinResultPtr& result) {
            Call(exitFreeSpinsModeCallback, gameId, mode, result);
        });
    hub.AddListener<Project::API::OnEnterWheelSignal>(*this, [this](int gameId, const std::string& mode, int spins) {
        Call(enterWheelCallback, gameId, mode, spins);
    });
    hub.AddListener<Project::API::OnExitWheelSignal>(
        *this, [this](int gameId, const std::string& mode) { Call(exitWheelCallback, gameId, mode); });
    hub.AddListener<Project::API::OnEnterPickemSignal>(*this, [this](int gameId, const std::string& mode, int picks) {
        Call(enterPickemCallback, gameId, mode, picks);
    });
    hub.AddListener<Project::API::OnExitPickemSignal>(
        *this, [this](int gameId, const std::string& mode, const PickemExitData& data) {
            Call(exitPickemCallback, gameId, mode, data);
        });
    hub.AddListener<Project::API::RespinsAwardedSignal>(*this, [this](int amount) {
        Log::Info("API Respins Awarded: amount = {}", amount);
        Call(respinsAwardedCallback, amount);
    });
    hub.AddListener<Project::API::RespinStartSignal>(*this, [this](int index, int count) {
        Log::Info("API Respin Start: {}/{}", index, count);
        Call(respinStartCallback, index, count);
    });
    hub.AddListener<Project::API::ExtraRespinsAwardedSignal>(*this, [this](int amount) {
        Log::Info("API Extra Respins Awarded: amount = {}", amount);
        Call(extraRespinsAwardedCallback, amount);
    });
}

// Passes the machine's features on to the app, many of them with boxes or positions on the stage.
// The rounding to two decimals concerns the log alone; the callbacks receive the full values.
void SlotEngineAPI::ListenToFeatures() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::CollectionDataSignal>(
        *this, [this](int gameId, const OrderedMap<TextLocationId, CollectionData>& data, const Callback& whenShown) {
            Log::Info("Received collection win data");
            // As in OnConfigureMachine, a set callback takes over the duty to run whenShown.
            // Without one there is nothing to show, so it is run here at once.
            if (collectionWonDataCallback)
                collectionWonDataCallback(gameId, data, whenShown);
            else
                whenShown();
        });
    hub.AddListener<Project::API::CollectionWonSignal>(
        *this, [this](const std::string& collection, int amount) { Call(collectionWonCallback, collection, amount); });
    hub.AddListener<Project::API::JackpotWonSignal>(
        *this, [this](const std::string& jackpot, int64_t amount) { Call(jackpotWonCallback, jackpot, amount); });
    hub.AddListener<Project::API::QualifyingBetSignal>(*this, [this](const SDF::PrizeData& prize, bool enabled) {
        // The qualifying bet is optional; when there is none, its place in the log stays empty,
        // while the callback is still given the prize as it is.
        Log::Info("Qualifying Bet of {} for {} enabled = {}",
                  prize.qualifying_bet ? std::to_string(*prize.qualifying_bet) : "", prize.win_type,
                  enabled ? "True" : "False");
        Call(qualifyingBetCallback, prize, enabled);
    });
    hub.AddListener<Project::API::ExpandingWildSignal>(*this, [this](const Box& reel, const Box& symbol) {
        Log::Info("Expanding Wild callback: reel={} triggeringSymbol={}", Describe(reel), Describe(symbol));
        Call(expandingWildCallback, reel, symbol);
    });
    hub.AddListener<Project::API::AnticipationSignal>(*this, [this](int reelId, const Box& reel) {
        Log::Info("Anticipation callback: reelId={} reel={}", reelId, Describe(reel));
        Call(anticipationCallback, reelId, reel);
    });
    hub.AddListener<Project::API::AnticipationCompleteSignal>(*this, [this](int reelId) {
        Log::Info("Anticipation complete callback: reelId={}", reelId);
        Call(anticipationCompleteCallback, reelId);
    });
    hub.AddListener<Project::API::LineDisplaySignal>(*this, [this](const std::vector<Box>& symbols) {
        // The log has room for the centers only, whereas the callback gets the complete boxes.
        Log::Info("lineWinningSymbolRects {}", Centers(symbols));
        Call(lineDisplayCallback, symbols);
    });
    hub.AddListener<Project::API::StuckSymbolsSignal>(*this, [this](const std::vector<Box>& symbols) {
        Log::Info("stuckSymbolRects {}", Centers(symbols));
        Call(stuckSymbolsCallback, symbols);
    });
    hub.AddListener<Project::API::RandomWildDisplayedSignal>(*this, [this](const Vec3& position) {
        Log::Info("Displayed Random Wild");
        Call(randomWildCallback, position);
    });
    // The style is the one argument that comes as a pointer. It is passed on untested and left out
    // of the log.
    hub.AddListener<Project::API::RandomWildGroupSignal>(
        *this, [this](int group, const Box& area, const Box& symbol, const std::vector<Box>& affected,
                      const SDF::RandomWildsAnimationStyle* style, bool fastForward) {
            Log::Info("Random Wild Group {} -> Area {}, Triggering Symbol {}, Affected Symbols {}", group,
                      Describe(area), Describe(symbol), Centers(affected));
            Call(randomWildGroupCallback, group, area, symbol, affected, style, fastForward);
        });
    hub.AddListener<Project::API::RandomWildSymbolSignal>(
        *this, [this](int group, const Box& symbol, float timeUntilReveal, bool fastForward) {
            Log::Info("Random Wild Symbol in Group {} - Rect {}", group, Describe(symbol));
            Call(randomWildSymbolCallback, group, symbol, timeUntilReveal, fastForward);
        });
    hub.AddListener<Project::API::FlagEnabledSignal>(
        *this, [this](const std::string& flag, int newValue, const std::optional<int>& oldValue) {
            // An old value means that the flag was already set: going from 3 to 5 logs
            // "re-enabled: amount 3 -> 5". The callback gets the optional itself and can make the
            // same distinction.
            if (oldValue)
                Log::Info("API Flag {} re-enabled: amount {} -> {}", flag, *oldValue, newValue);
            else
                Log::Info("API Flag {} enabled: amount {}", flag, newValue);
            Call(flagEnabledCallback, flag, newValue, oldValue);
        });
    hub.AddListener<Project::API::FlagDisabledSignal>(*this, [this](const std::string& flag) {
        Log::Info("API Flag {} disabled", flag);
        Call(flagDisabledCallback, flag);
    });
    hub.AddListener<Project::API::FlagsDecrementedSignal>(*this, [this](const OrderedMap<std::string, int>& flags) {
        // Each flag gets its own log line, but the callback is called once with the whole map,
        // even if the map is empty.
        for (auto& [flag, value] : flags)
            Log::Info("API Flag {} decremented to {}", flag, value);
        Call(flagsDecrementedCallback, flags);
    });
    hub.AddListener<Project::API::GridPatternWonSignal>(
        *this, [this](const std::vector<int64_t>& amounts, const std::vector<std::vector<Vec3>>& positions) {
            Log::Info("Grid Patterns won");
            Call(gridPatternWonCallback, amounts, positions);
        });
    hub.AddListener<Project::API::OnXofAKindSignal>(
        *this, [this](const std::vector<int>& kinds) { Call(xOfAKindCallback, kinds); });
}

// Runs once, from Awake, and therefore reaches only the popup manager and win controller that
// exist at that moment. One put in their place later would need subscriptions of its own.
void SlotEngineAPI::RelayEvents() {
    auto relay = [this](auto& from, auto& to) {
        // The stream captured by reference is a member of this component, which also owns the
        // subscription; both are meant to end together.
        from.Subscribe(*this, [&to](const auto& value) { to.OnNext(value); });
    };
    auto& engine = Engine::Get();
    relay(engine.OnCollectBonus, OnCollectBonus);
    relay(engine.OnChoicesSelectedIndex, OnChoicesSelectedIndex);
    if (auto& popups = engine.PopupManager) {
        relay(popups->OnPopupModelStartedLoading, OnPopupModelStartedLoading);
        relay(popups->OnPopupModelFinishedLoading, OnPopupModelFinishedLoading);
        relay(popups->OnPopupShow, OnPopupShow);
        relay(popups->OnPopupHide, OnPopupHide);
        relay(popups->OnPopupNotFound, OnPopupNotFound);
    }
    // The same stream that OnSpinEnd fires itself when there is no controller, so the app needs
    // only one subscription for both cases.
    if (auto& wins = engine.WinAnimationsController) relay(wins->OnFinishedAnimating, OnFinishedAnimating);
}

}
