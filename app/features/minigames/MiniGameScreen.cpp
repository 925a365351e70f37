/*
 * Shows one mini game and settles its reward. InitScreen stores the game's data, ScreenDisplayed
 * silences other sound and loads the template, and from then on events drive the screen. A reward
 * grant sends the collect request, whose answer shows the coins and tells the manager that the
 * game is complete; a completion event closes the screen after a short outro. UnloadScreen takes
 * it all down again, even in the middle of a collect.
 */
#include "app/features/minigames/MiniGameScreen.h"

#include "app/features/duckshooter/DuckShooterEvents.h"
#include "app/net/recovery/IRecoveryManager.h"
#include "app/ui/ViewSample.h"
#include "runtime/templates/Expose.h"

#include <numeric>

namespace App {

EXPOSE(MiniGameScreen, ScreenBase, _templateLoader, _bgMusic, _intro, _miniGameClose, _coinsAppear, _duckDrawn,
       _duckPicked, _multiplierToCoin, _waterGunShoot, _waterHit)

namespace {

constexpr float MusicVolume = 0.5f;
constexpr double OutroTime = 0.7; // seconds

// Returns a reference, so that callers set the manager's own action and not a copy. The cast
// throws std::bad_cast if the manager is not an IRecovery as well.
std::function<void()>& RecoveryActionOf(IMiniGamesManager& manager) {
    return dynamic_cast<IRecovery&>(manager).RecoveryAction;
}

// The multiplier applies to the sum of the prizes: the sample below gives (25,000 + 10,000) * 3 =
// 105,000. Without prizes it is 0.
double CoinsOf(const MiniGameData& game) {
    return std::accumulate(game.Prizes.begin(), game.Prizes.end(), 0.0) * game.Multiplier;
}

const ViewSample sample("MiniGameScreen", [](Container& services) {
    const auto game = std::make_shared<MiniGameData>(MiniGameData{.Multiplier = 3,
                                                                  .Prizes = {25'000, 10'000},
                                                                  .Picks = 2,
                                                                  .FakePrizes = {5'000, 8'000, 12'000, 15'000, 50'000},
                                                                  .TemplateId = "funfair",
                                                                  .MiniGameId = "sample",
                                                                  .RevealMissedRewards = true});
    services.Resolve<IScreenManager>().DisplayScreen("MiniGameScreen", {}, [game](ScreenBase& screen) {
        dynamic_cast<MiniGameScreen&>(screen).ScreenParameter = game;
    });
});

}

// These subscriptions hold until UnloadScreen drops them together. The reward and the completion
// are listened for only from ScreenDisplayed on.
void MiniGameScreen::Awake() {
    using namespace GlobalSoundEvents;
    auto& bus = EventsManager::Instance();
    bus.Subscribe(CommonGameEvents::OnThemeLoaded, *this, &MiniGameScreen::OnThemeLoaded);
    bus.Subscribe(OnRewardAppearedSound, *this, &MiniGameScreen::PlayCoinsAppearSound);
    bus.Subscribe(OnStartDrownSound, *this, &MiniGameScreen::PlayDuckDrawnSound);
    bus.Subscribe(OnSelectTargetSound, *this, &MiniGameScreen::PlayDuckPickedSound);
    bus.Subscribe(GlobalMultiplierEvens::OnMultiplierCounter, *this, &MiniGameScreen::PlayMultiplierToCoinSound);
    bus.Subscribe(OnShootSound, *this, &MiniGameScreen::PlayWaterGunShootSound);
    bus.Subscribe(OnWaterHitTargetSound, *this, &MiniGameScreen::PlayWaterHitSound);
}

void MiniGameScreen::SetData(std::shared_ptr<MiniGameData> data) {
    _miniGameData = std::move(data);
    if (_miniGameData) return;
    Log::Error("No MiniGameData received or invalid data");
    CloseMiniGameScreen();
}

void MiniGameScreen::ScreenDisplayed() {
    ScreenBase::ScreenDisplayed();
    auto& bus = EventsManager::Instance();
    // Both handlers unsubscribe themselves when first called, so a repeated event starts neither a
    // second collect nor a second closing.
    bus.Subscribe(CommonGameEvents::OnRewardGrant, *this, &MiniGameScreen::OnRewardGrant);
    bus.Subscribe(CommonGameEvents::OnComplete, *this, &MiniGameScreen::OnGameCompleted);
    _audioManager->StopAllSoundEffects();
    _audioManager->StopMusicSource();
    // Kept until the last step of UnloadScreen, after the lobby's music has been asked for.
    _silence = _slotMachineManager->HoldSilence();
    PlayBgMusic(true);
    PlayIntroSound();
    try {
        // The loader gets a bare pointer; _miniGameData goes on owning the game.
        _templateLoader->LoadMiniGame(_miniGameData.get());
    } catch (const std::invalid_argument& error) {
        Log::Error("{}", error.what());
        After(*this, 0, [this] { CloseMiniGameScreen(); }); // everybody hears first that it has opened
    }
}

// However it closes, the sound is given back.
void MiniGameScreen::UnloadScreen(bool forceClose) {
    ScreenBase::UnloadScreen(forceClose);
    EventsManager::Instance().UnsubscribeAll(*this);
    // Matters when the screen closes before the answer: the subscription, the wait and the
    // manager's recovery action must not outlast it. After an answer this is the second call, so
    // EndCollecting has to bear being repeated.
    EndCollecting();
    PlayBgMusic(false);
    PlayMiniGameCloseSound();
    if (!_slotMachineManager->IsInMachine().Value()) _lobbyManager->PlayMusic.Execute();
    _silence.reset();
}

void MiniGameScreen::PlayBgMusic(bool play) {
    if (play)
        _audioManager->PlayAudioEffectMusic(MusicVolume, _bgMusic, true);
    else
        _audioManager->StopMusicSource();
}

// --- the collect

void MiniGameScreen::OnRewardGrant(const Ref<SceneObject>& start) {
    EventsManager::Instance().Unsubscribe(CommonGameEvents::OnRewardGrant, *this, &MiniGameScreen::OnRewardGrant);
    // The object is captured, not its place: the coins start from where it is when the answer
    // arrives.
    _answer = _collectResponses->OnReceived().Subscribe(
        *this, [this, start](const CollectMiniGameResponse& answer) { OnCollected(answer, start->Position()); });
    // Set before the first request, so that a login at any time during the collect sends the same
    // id again.
    RecoveryActionOf(*_miniGamesManager) = Bound(*this, [this] {
        _hasLoggedInAgain = true;
        Collect();
    });
    Collect();
}

// Without a connection it waits for the next login, which asks again.
void MiniGameScreen::Collect() {
    _requestService->CollectMiniGame(_miniGameData->MiniGameId);
    // If the wait runs out while logged in, the collect is given up and the balance brought up to
    // date instead. If logged out, the answer's subscription and the recovery action stay in place
    // for the login.
    _patience.Begin([this] {
        if (!_connectionState->IsLoggedIn()) return;
        _balanceManager->CatchUp();
        EndCollecting();
    });
}

// After a new login the balance may already hold the prize. With a prize of 105,000 and a told
// balance of 500,000, a current balance of 500,000 means that the coins are just shown; at 395,000
// they are still to be given. Without a new login they are given whatever the balance is, and on
// an error none appear.
void MiniGameScreen::OnCollected(const CollectMiniGameResponse& answer, Vec3 start) {
    const bool hasComeWithTheLogin =
        _hasLoggedInAgain && _balanceManager->CurrentBalance().Value() >= double(answer.NewBalanceAfterGame);
    if (answer.Error)
        _balanceManager->CatchUp();
    else if (hasComeWithTheLogin)
        _floatingBalance->ShowCoins(start, CoinsOf(*_miniGameData)).WithCoinsPanel().WithTint().Show();
    else
        UpdateBalance(start);
    // Told after an error too. The manager waits until no screen is open before it counts the game
    // as completed.
    _miniGamesManager->CompleteGame(_miniGameData->MiniGameId);
    EndCollecting();
}

// Shared end of a collect, whether answered, given up or cut off by the closing screen. The pause
// is lifted last, when nothing can call back into the collect.
void MiniGameScreen::EndCollecting() {
    _answer.Dispose();
    _patience.End();
    RecoveryActionOf(*_miniGamesManager) = nullptr;
    EventsManager::Instance().Publish(CommonGameEvents::OnPauseCompletion, false);
}

// An empty callback is replaced by one that does nothing, so the coins get something callable
// either way.
void MiniGameScreen::UpdateBalance(Vec3 start, std::function<void()> callback) {
    _floatingBalance->GiveCoins(start, CoinsOf(*_miniGameData))
        .WithCallback(
            *this, callback ? std::move(callback) : [] {})
        .WithCoinsPanel()
        .WithTint()
        .WithLogTag("MINIGAME")
        .Show();
}

void MiniGameScreen::OnGameCompleted() {
    EventsManager::Instance().Unsubscribe(CommonGameEvents::OnComplete, *this, &MiniGameScreen::OnGameCompleted);
    After(*this, OutroTime, [this] { CloseMiniGameScreen(); });
}

}
