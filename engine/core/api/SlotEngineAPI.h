// The door between the app and the slot engine. The app calls it, sets its callbacks and asks it; the engine never
// calls the app in another way. It has no game logic of its own.
//
// The order of a visit: InitSdf; SetGameState and the callbacks that a load needs; LoadMachine. The engine builds the
// machine and calls configureMachineCallback: balance, bets, recovery, then its continuation. machineLoadedCallback:
// the other callbacks, SetUseAPIVerification, the recommended bet. For each spin betVerificationCallback takes the bet
// and calls GetSpinResult, which leads to the app's spin request; the server's answer goes to SetSpinResult.
// UnloadAllMachines in the end.
//
// Callbacks are called on the main thread, inside the engine's own steps. They stay set over machines.
#pragma once

#include "engine/core/requests/SpinRequest.h"
#include "engine/core/result/SpinResult.h"
#include "engine/core/signals/Types.h"
#include "engine/hud/IPopupManager.h"
#include "runtime/core/Component.h"
#include "runtime/data/Format.h"

namespace Runtime {
class Camera;
}

namespace KVR::SlotEngine::Client {

class SlotEngineAPI : public Component {
public:
    using Callback = std::function<void()>;
    template <class... A>
    using CallbackOf = std::function<void(A...)>;

    // --- loading
    // How the engine asks for spin results; with data it never asks a server itself.
    void InitSdf(SpinRequestAction spinRequestAction, std::shared_ptr<SDF::SpinRequestData> spinRequestData);
    void SetLocalizationData(const Culture& culture, const std::string& languageName, const std::string& json);
    void SetGameState(const std::string& gameState);  // JSON, of the machine that is loaded next
    void LoadMachine(const std::string& sdfFileName); // downloads the definition
    void LoadMachine(const std::string& sdfFileName, const std::string& sdfText,
                     const std::vector<std::string>& settingsText);
    void PreloadMachine(const std::string& assetAddr, CallbackOf<float> onProgress); // 0 to 100
    bool IsMachineCached(const std::string& assetAddr) const;
    void UnloadAllMachines();
    void UnloadAllMachinesAsync(); // over several frames; then allMachinesUnloadedCallback
    void HideAllMachines();
    Callback machineLoadedCallback;
    Callback loadMachineFailedCallback;
    Callback allMachinesUnloadedCallback;
    Callback exitedSlotCallback;
    CallbackOf<Callback> configureMachineCallback; // the load waits until what it gets is called

    void ChangeGameMode(int gameId, const std::string& gameMode);
    void ChangeAllGameModes(const std::string& gameMode);
    const std::vector<std::string>& GetGameModes() const { return gameModes; } // empty before a machine is loaded
    const std::string& GetCurrentSpinMode() const;
    void SetCamera(Camera* camera, bool autoActivate);
    Camera* GetCamera() const;
    void SetCameraAutomaticActivation(bool autoActivate);
    void SetPopupCamera(Camera* popupCamera);

    // --- a spin
    void SetUseAPIVerification(bool useAPIVerification); // betVerificationCallback decides about bets
    bool UseAPIBetVerification() const { return useAPIBetVerification; }
    bool UseAPISpinRequest() const { return useAPISpinRequest; }
    void GetSpinResult(int gameId);
    // Without a result, as when it cannot be read, the spin ends too. The additional data comes back with
    // allGamesCompleteCallback.
    void SetSpinResult(int gameId, const SpinResultPtr& spinResult,
                       OrderedMap<std::string, std::string> additionalData);
    // Rebuilds a round that was interrupted; it goes on when the machine is loaded. HasRecovered tells whether it does.
    void RecoverMachine(Callback whenDone, const RecoveryData& recoveryData,
                        const OrderedMap<std::string, std::string>& additionalData, int gameId);
    bool HasRecovered() const;
    bool HasRecoveryFailed() const; // the round could not be read; neither holds for one that was only to be collected
    void PressSpinButton(CallbackOf<bool> onSpinning);
    void SelectBonusChoice(int gameId, int index); // from 0
    void PauseSlot(bool pauseSlot);
    bool IsIdle() const; // no spin runs, and nothing holds the machine
    void OnSpinEnd(int64_t totalWinAmount, WinTypes winType, int64_t totalBet); // celebrates
    void SetIsAutoSpin(bool isAutoSpin);
    void BlockWinAnimations(bool block); // counted
    bool IsWinAnimating() const;
    bool IsCelebrationDue() const;                        // it waits for what blocks it
    std::function<bool(int64_t)> betVerificationCallback; // bet
    CallbackOf<int64_t> insufficientFundsCallback;        // bet
    Callback spinTimedOutCallback;
    Callback reelsStoppedCallback;
    CallbackOf<int, std::string> onGameWillStart;             // gameId, gameType
    CallbackOf<int, int, GameResultPtr> gameCompleteCallback; // gameId, gameResultIndex, gameResult
    CallbackOf<SpinResultPtr, OrderedMap<std::string, std::string>> allGamesCompleteCallback;
    CallbackOf<int, std::vector<SDF::SubGameChoice>> requestBonusChoiceCallback; // gameId; answer: SelectBonusChoice

    // --- what a spin brings
    CallbackOf<int, std::string, int> enterFreeSpinsModeCallback;          // gameId, gameMode, freeSpins
    CallbackOf<int, std::string, int> freeSpinsRetriggerCallback;          // gameId, gameMode, additionalFreeSpins
    CallbackOf<int, std::string, SpinResultPtr> exitFreeSpinsModeCallback; // gameId, gameMode, spinResult
    CallbackOf<int, std::string, int> enterWheelCallback;                  // gameId, gameMode, wheelSpins
    CallbackOf<int, std::string> exitWheelCallback;                        // gameId, gameMode
    CallbackOf<int, std::string, int> enterPickemCallback;                 // gameId, gameMode, numPicks
    CallbackOf<int, std::string, PickemExitData> exitPickemCallback;       // gameId, gameMode
    CallbackOf<int> respinsAwardedCallback;                                // amount
    CallbackOf<int, int> respinStartCallback;                              // index, count
    CallbackOf<int> extraRespinsAwardedCallback;                           // amount
    CallbackOf<std::string, int> collectionWonCallback;                    // collection, amount
    CallbackOf<std::string, int64_t> jackpotWonCallback;                   // jackpot, amount
    // gameId, collections, and what must be called when the app has shown them
    CallbackOf<int, OrderedMap<TextLocationId, CollectionData>, Callback> collectionWonDataCallback;
    CallbackOf<SDF::PrizeData, bool> qualifyingBetCallback; // prize, enabled
    CallbackOf<Box, Box> expandingWildCallback;             // reelBounds, triggeringSymbolBounds
    CallbackOf<int, Box> anticipationCallback;              // reelId, reelBounds
    CallbackOf<int> anticipationCompleteCallback;           // reelId
    CallbackOf<std::vector<Box>> lineDisplayCallback;
    CallbackOf<std::vector<Box>> stuckSymbolsCallback;
    CallbackOf<Vec3> randomWildCallback;
    // groupIndex, area, triggeringSymbol, affectedSymbols, animationStyle (may be none), fastForward
    CallbackOf<int, Box, Box, std::vector<Box>, const SDF::RandomWildsAnimationStyle*, bool> randomWildGroupCallback;
    CallbackOf<int, Box, float, bool> randomWildSymbolCallback; // groupIndex, symbol, timeUntilReveal, fastForward
    CallbackOf<std::string, int, std::optional<int>> flagEnabledCallback; // flagName, newValue, oldValue
    CallbackOf<std::string> flagDisabledCallback;
    CallbackOf<OrderedMap<std::string, int>> flagsDecrementedCallback;
    CallbackOf<std::vector<int64_t>, std::vector<std::vector<Vec3>>> gridPatternWonCallback; // amounts, positions
    CallbackOf<std::vector<int>> xOfAKindCallback;

    // --- balance and bets
    void UpdateCoinBalance(int64_t coinBalance, bool updateDisplay);
    void UpdateNewMaxBet(const std::vector<int64_t>& betSteps, bool showNewMaxBetPopup);
    void UpdateNewBetSteps(const std::vector<int64_t>& betSteps, bool showNewBetStepsPopup);
    void HideNewBetSteps();
    void HideNewMaxBet() { HideNewBetSteps(); } // both are one tip
    void SetBetIndex(int betIndex);
    void SetBetIndexAndBetSteps(int betIndex, const std::vector<int64_t>& betSteps);
    void ShowTooltipOnMaxBet(bool show);
    CallbackOf<int64_t, int> betChangedCallback; // bet, betIndex

    // --- questions; defaults when no machine is loaded
    struct SelectedBet {
        int64_t bet = 0;
        int index = 0;
    };
    SelectedBet GetSelectedBet() const;
    struct AutoSpinState {
        bool isEnabled = false;
        int count = 0;
    };
    AutoSpinState GetAutoSpinState() const;
    Asset<Sprite> GetSymbolSprite(const std::string& symbol, const std::string& mode) const;
    Asset<Sprite> GetWinningSymbolSprite(const SDF::WinResult& win, const std::string& mode) const;
    int GetReelsCount(const std::string& mode = {}) const; // of the current mode

    // --- HUD
    void EnableButtons();
    void DisableButtons();
    void EnableButtonColliders(bool enable);
    void SetSpinButtonEnabled(bool enable);
    void BlockSpinButton(bool block);
    void ShowPaytable();
    void HidePayTable();
    void ShowPaytablePopupInEngine();
    void SetVisibilityIdsActive(const std::string& visibilityId, bool active);
    void SetVisibilityIdsRendererEnabled(const std::string& visibilityId, bool rendererEnabled);

    // --- automatic spins and speed
    void SetAutoSpinCount(int spinCount);
    void HoldAutoSpins(bool hold); // the next one of a run waits; what the player presses does not
    void StopAutoSpinning() { SetAutoSpinCount(0); }
    void SetFastAutoSpinEnabled(bool enable);
    void SetTurboSpeed(float turboSpeed);
    void SetDefaultTurboSpeed() { SetTurboSpeed(_defaultTurboSpeed); }
    void ResetPreviousTurboSpeed() { SetTurboSpeed(_previousTurboSpeed); }
    bool IsFastAutoSpinMode = false;
    CallbackOf<bool, int> autoSpinSelectedCallback; // autoSpinEnabled, autoSpinCount

    // --- sound. Machines that are loaded later get the same settings.
    void PlaySound(const std::string& mode, const std::string& sound, CallbackOf<SoundHandle> callback);
    void StopSound(SoundHandle sound);
    void FadeOutSound(SoundHandle sound);
    void EnableSoundFX(bool enable);
    void EnableMusic(bool enable);
    void OverrideMusicVolumeWhenNotSpinning(bool overrideMusicVolume);
    void SetSoundFXVolume(float volume);
    void SetMusicVolume(float volume);
    void PauseAudioManager(bool pause); // not kept

    // --- a machine's popups, shown by the app in its own way. `onFail`: there is no such model.
    using PopupModelCallback = CallbackOf<PopupModel&>;
    void SetPopupModelCallback(const std::string& modelName, PopupModelCallback callback);
    // Without a callback the one that was set before is called.
    void GetPopupModel(int gameId, const std::string& modelName, PopupModelCallback callback, Callback onFail);
    // A fallback model goes to the callback of its own name.
    void GetPopupModelWithFallback(int gameId, const std::string& modelName, const std::string& fallback,
                                   PopupModelCallback callback, Callback onFail);
    void GetPopupModelByMode(int gameId, const std::string& modelName, const std::string& gameMode,
                             PopupModelCallback callback, Callback onFail);
    void GetPaytablePopupModel(CallbackOf<PaytablePopupModel*> callback = nullptr);
    CallbackOf<PaytablePopupModel*> paytableOpened;
    // For a game that carries this event's name. PauseSlot holds the spin meanwhile.
    void SetEventCallback(const std::string& eventName, Callback callback);

    // --- events, for any number of listeners
    Subject<> OnCollectBonus;
    Subject<int> OnChoicesSelectedIndex;
    Subject<Popups::PopupType> OnPopupModelStartedLoading;
    Subject<Popups::IPopupManager::Loaded> OnPopupModelFinishedLoading;
    Subject<Ref<Popups::Popup>> OnPopupShow;
    Subject<Ref<Popups::Popup>> OnPopupHide;
    Subject<Popups::PopupType> OnPopupNotFound;
    Subject<> OnFinishedAnimating; // the celebration of a win
    Subject<bool> OnReelsSpinning; // false: all have stopped

    // --- for testers
    void RunFastSpinTester(bool enabled, float speedup);
    void TestShowChoicesPopupInEngine();

protected:
    void Awake() override;

private:
    void ListenToSpins();
    void ListenToFeatures();
    void RelayEvents();
    void OnConfigureMachine(const Callback& whenConfigured);
    void OnMachineLoaded(SlotDefinitionFile& definition);
    void OnAllMachinesUnloaded();
    void OnVerifyBet(int64_t bet);
    void OnReelsSpinningChanged(bool spinning);
    void TellTurboSpeed();
    void OnPopupModel(PopupModel* model);
    void OnEvent(const std::string& eventName);
    bool CanAnswerPopupModel(const std::string& modelName, PopupModelCallback callback);

    bool useAPISpinRequest = false;
    bool useAPIBetVerification = false;
    std::vector<std::string> gameModes;
    std::optional<bool> enableSoundFX, enableMusic, overrideMusic;
    std::optional<float> soundFXVolume, musicVolume;
    float _defaultTurboSpeed = 1, _currentTurboSpeed = 1, _previousTurboSpeed = 0;
    float _machineTurboSpeed = 1; // times the current one
    std::map<std::string, PopupModelCallback> popupModelCallbackDict;
    std::map<std::string, Callback> eventCallbackDict;
};

}
