// The app's side of one game at the duck shooter: its music and sounds, the collect, and the coins.
#pragma once

#include "app/features/duckshooter/TemplateLoader.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/screens/ScreenBase.h"

namespace App {

// ScreenParameter has to be set before InitScreen, which copies it to _miniGameData. The data is
// shared with the manager, so it stays alive here even after the manager has dropped its own entry
// for the game.
class MiniGameScreen : public ScreenWith<std::shared_ptr<MiniGameData>> {
public:
    void InitScreen() override { SetData(ScreenParameter); }
    void ScreenDisplayed() override;
    void UnloadScreen(bool forceClose) override;

    // Null is accepted: it is logged and the screen closes.
    void SetData(std::shared_ptr<MiniGameData> data);
    void CloseMiniGameScreen() { CloseScreen(); }
    // Gives the coins of the whole game, flying from `start`; the callback may be left out.
    void UpdateBalance(Vec3 start, std::function<void()> callback = nullptr);

private:
    void Awake() override;

    void PlayBgMusic(bool play);
    void PlayIntroSound() { _audioManager->PlayOneShot(_intro); }
    void PlayMiniGameCloseSound() { _audioManager->PlayOneShot(_miniGameClose); }
    void PlayCoinsAppearSound() { _audioManager->PlayOneShot(_coinsAppear); }
    void PlayDuckDrawnSound() { _audioManager->PlayOneShot(_duckDrawn); }
    void PlayDuckPickedSound() { _audioManager->PlayOneShot(_duckPicked); }
    void PlayMultiplierToCoinSound() { _audioManager->PlayOneShot(_multiplierToCoin); }
    void PlayWaterGunShootSound() { _audioManager->PlayOneShot(_waterGunShoot); }
    void PlayWaterHitSound() { _audioManager->PlayOneShot(_waterHit); }

    // The crown loading stays up until the theme is there, so the event has to come for the game
    // to be seen.
    void OnThemeLoaded() { _loadingManager->RemoveCrownLoading("MiniGameScreen OnThemeLoaded"); }
    void OnRewardGrant(const Ref<SceneObject>& start);
    // Sends the request and begins the wait anew; called for the grant and again after each login
    // until EndCollecting.
    void Collect();
    void OnCollected(const CollectMiniGameResponse& answer, Vec3 start);
    void EndCollecting();
    void OnGameCompleted();

    Ref<TemplateLoader> _templateLoader;
    Asset<SoundClip> _bgMusic, _intro, _miniGameClose, _coinsAppear, _duckDrawn, _duckPicked, _multiplierToCoin,
        _waterGunShoot, _waterHit;

    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IBalanceManager> _balanceManager;
    Injected<IRequestService> _requestService;
    Injected<IAudioManager> _audioManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<IResponseService<CollectMiniGameResponse>> _collectResponses;
    Injected<SmartfoxConnectionState> _connectionState;

    // Set by InitScreen and needed until the screen is unloaded: the request takes its id, and the
    // coins its prizes and multiplier.
    std::shared_ptr<MiniGameData> _miniGameData;
    // Lives from the reward grant to EndCollecting, so answers outside a collect go unheard.
    Subscription _answer;
    // Begun by Collect and ended by EndCollecting.
    AnswerWait _patience;
    std::shared_ptr<void> _silence; // of the machine below
    // Set by the recovery action and not set back, so an answer that follows is compared with the
    // balance before coins are given.
    bool _hasLoggedInAgain = false; // since the collect was first sent
};

}
