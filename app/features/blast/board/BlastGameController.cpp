/*
 * Runs the pick board from opening to close: it draws the board, sends one pick at a time, plays
 * what the answer revealed and shows the popups that follow. A tap goes through OnItemPicked to
 * the server, OnPickResult starts one of three reveal routines, and these end in EndReveal or, for
 * a gem, in the reward popup. IsPickingBlocked is held along that path and released by the step
 * that ends it. Board data can arrive in the middle of this, so OnBoardData puts it off while a
 * reveal or an uncollected prize is on show.
 */
#include "app/features/blast/BlastConfigs.h"
#include "app/features/blast/board/BlastPopups.h"
#include "app/features/blast/board/BlastViews.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/ViewSample.h"
#include "runtime/core/Clock.h"
#include "runtime/streams/Installer.h"

#include <fmt/chrono.h>

namespace App {

// Plays the board for one opening of its screen. What a place hides is known only from the answer to its pick.
class BlastGameController : public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override;

    Property<bool> IsPickingBlocked; // a pick is on its way, or what follows from it is shown

private:
    void Greet();
    void StartMusic();
    void OnBoardData();
    void OnItemPicked(BlastPickItem* item);
    void OnPickResult(const BlastItemCollectResponse& result);
    void AskAgain();
    void GiveUpPick();
    Routine RevealGem(double reward);
    Routine RevealCoins(double coins);
    Routine RevealNothing();
    void EndReveal();
    void CheckFill();
    void CheckOutOfTurns();
    bool IsBusy() const;
    void ShowInfoPopup(bool autoHide, std::function<void()> onHide = nullptr);
    void ShowNoPicksPopup(std::string_view key);
    void ShowRewardPopup(double reward, std::shared_ptr<PendingCoins> coins, bool isLast);
    void OnRewardCollected();

    Injected<BlastGameScreen> _screen;
    Injected<BlastGameView> _gameView;
    Injected<BlastTopHudView> _topHudView;
    Injected<BlastAudioConfig> _audioConfig;
    Injected<IBlastManager> _blastManager;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<BlastItemCollectResponse>> _pickResponses;
    Injected<IResponseService<ZoneLoginResponse>> _logins;
    Injected<IPopupManager> _popupManager;
    Injected<IPopupVisibilityEvents> _popupEvents;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IBalanceManager> _balanceManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IAudioManager> _audioManager;

    Ref<BlastPickItem> _pickedItem;
    AnswerWait _pickWait, _boardWait;
    SerialSubscription _reconnectionWait; // while a prize waits to be collected
    std::shared_ptr<void> _silence;       // of the machine below
    int _rewardShowings = 0;
    // _isAnimating lasts from an accepted answer until its reveal ends; _hasWonGem stays true from
    // the first gem on.
    bool _isAnimating = false, _hasWonGem = false;
    bool _hasNewBoard = false; // it came while something was shown that it must not wipe away
};

// Keeps the player on the board while a pick is played.
class BlastCloseButton : public Component {
    void Start() override {
        _controller->IsPickingBlocked.Subscribe(*this,
                                                [this](bool blocked) { Get<Button>()->SetInteractable(!blocked); });
    }

    Injected<BlastGameController> _controller;
};

class BlastGameInstaller : public Installer {
    void InstallBindings(Container& container) override {
        container.BindInstance(*_screen);
        container.BindInstance(*_gameView);
        container.BindInstance(*_topHudView);
        container.BindInstance(_gameConfig);
        container.BindInstance(_audioConfig);
        container.Bind<BlastGameController>();
    }

    Ref<BlastGameScreen> _screen;
    Ref<BlastGameView> _gameView;
    Ref<BlastTopHudView> _topHudView;
    Asset<BlastGameConfig> _gameConfig;
    Asset<BlastAudioConfig> _audioConfig;
};

EXPOSE(BlastCloseButton, Component)
EXPOSE(BlastGameInstaller, Installer, _screen, _gameView, _topHudView, _gameConfig, _audioConfig)

namespace {

constexpr double GemReveal = 3, CoinsReveal = 1.7, EmptyReveal = 1.3; // seconds
constexpr float MusicVolume = 0.6f;
constexpr char LogTag[] = "BLAST";

// Fills 21 places, with 5, 10, 15 and 20 already picked. A show time is set first so that Greet
// skips the info popup, and IsActive must be true or Initialize would close the screen again.
const ViewSample sample("BlastGameScreen", [](Container& services) {
    auto& manager = services.Resolve<IBlastManager>();
    auto data = std::make_shared<BlastData>(BlastData{.ActiveBoard = 4, .TotalBoards = 5});
    for (int place = 1; place <= 21; ++place)
        data->BoardItems.push_back({place, place % 5 == 0});
    manager.SetInfoPopupShowTime("sample");
    manager.IsActive.Set(true);
    manager.BlastData.Set(data);
    manager.ActiveBoard.Set(data->ActiveBoard);
    manager.BoardPrize.Set(200'000);
    manager.ExtraTurns.Set(7);
    manager.Play();
});

}

void BlastGameController::Initialize() {
    IBlastManager& blast = *_blastManager;
    blast.BlastData.WhereNotNull().Subscribe(*this, &BlastGameController::OnBoardData);
    blast.BoardPrize.Subscribe(*this, [this](double prize) { _topHudView->SetPrize(prize); });
    blast.ExtraTurns.Subscribe(*this, [this](int64_t turns) {
        _topHudView->SetExtraTurns(turns);
        if (turns > 0) _popupManager->HidePopups({BlastFillToPlayPopup::Key, BlastOutOfTurnsPopup::Key});
    });
    // A frame later: a screen cannot close while it is being made.
    blast.IsActive.WhereEquals(false).DelayFrames().Subscribe(*this, [this] {
        _popupManager->ShowNote("GEM BLAST IS OVER", "It will be back soon, and we keep any picks you have left.");
        _topHudView->OnCloseClick.Execute();
    });
    _pickResponses->OnReceived().Subscribe(*this, &BlastGameController::OnPickResult);
    // A new login while a pick still waits counts as the loss of its answer, so the pick is given
    // up at once instead of at the timeout.
    _logins->OnReceived().Subscribe(*this, [this] {
        if (_pickWait.IsRunning()) GiveUpPick();
    });
    _topHudView->OnInfoClick.Subscribe(*this, [this] {
        ShowInfoPopup(false);
        _blastManager->LogBi(IBlastManager::TutorialBiActionName, {}, IBIManager::TriggerType::TRIGGER_TYPE_USER);
    });
    _topHudView->OnCloseClick.Subscribe(*this, [this] { _screen->CloseScreen(true); });
    _gameView->OnItemPick.Subscribe(*this, &BlastGameController::OnItemPicked);
    Greet();
    StartMusic();
}

void BlastGameController::Dispose() {
    EndOwned();
    if (!_popupManager || !_audioManager || !_slotMachineManager || !_lobbyManager) return; // the app ends
    _popupManager->HidePopups(
        {BlastInfoPopup::Key, BlastFillToPlayPopup::Key, BlastOutOfTurnsPopup::Key, BlastRewardPopup::Key});
    _audioManager->StopAllSoundEffects();
    _audioManager->StopMusicSource();
    if (!_slotMachineManager->IsInMachine().Value()) _lobbyManager->PlayMusic.Execute();
    _silence.reset();
}

// The info popup greets only while no show time is stored; the time is tested just for being
// non-empty, so its format does not matter here. CheckFill waits for that popup to hide, so that
// the two do not overlap.
void BlastGameController::Greet() {
    if (!_blastManager->InfoPopupShowTime().empty()) return CheckFill();
    ShowInfoPopup(true, Bound(*this, &BlastGameController::CheckFill));
    const std::time_t now = std::chrono::system_clock::to_time_t(Time::UtcNow());
    _blastManager->SetInfoPopupShowTime(fmt::format("{:%c}", fmt::localtime(now)));
    _blastManager->LogBi(IBlastManager::TutorialBiActionName);
}

void BlastGameController::StartMusic() {
    _audioManager->StopAllSoundEffects();
    _audioManager->StopMusicSource();
    _silence = _slotMachineManager->HoldSilence();
    const Asset<SoundClip>& intro = _audioConfig->MusicIntro;
    _audioManager->PlayOneShot(intro);
    // The loop starts when the intro has played out; with no intro clip the delay is 0.
    After(*this, intro ? intro->Length() : 0,
          [this] { _audioManager->PlayAudioEffectMusic(MusicVolume, _audioConfig->Music, true, false, true); });
}

// Draws the manager's current board, or only notes that there is one while a reveal runs or a
// prize is uncollected. EndReveal comes back for a noted board; after a gem, OnRewardCollected
// asks for a fresh one instead.
void BlastGameController::OnBoardData() {
    _hasNewBoard = _isAnimating || _reconnectionWait.IsActive();
    if (_hasNewBoard) return;
    const BlastData& data = *_blastManager->BlastData.Value();
    _boardWait.End();
    _popupManager->HidePopup(BlastRewardPopup::Key);
    _gameView->Init(data);
    _topHudView->SetBoardNumberText(data.ActiveBoard, data.TotalBoards);
    // After a gem the new board is what frees picking. An unanswered pick keeps its block, which
    // OnPickResult or GiveUpPick resolves.
    if (_hasWonGem && !_pickWait.IsRunning()) IsPickingBlocked.Set(false);
}

// --- a pick

void BlastGameController::OnItemPicked(BlastPickItem* item) {
    if (IsPickingBlocked.Value()) return;
    if (_blastManager->ExtraTurns.Value() == 0) {
        if (_hasWonGem) CheckOutOfTurns();
        return;
    }
    // The block comes before the request so that a tap on a second place is ignored, and the wait
    // starts before it because OnPickResult takes an answer without a running wait for a late one.
    IsPickingBlocked.Set(true);
    _pickedItem = item;
    _pickWait.Begin([this] { GiveUpPick(); });
    _requestService->CollectBlastItem(item->Id);
}

void BlastGameController::OnPickResult(const BlastItemCollectResponse& result) {
    if (!_pickWait.IsRunning()) return AskAgain(); // late, or a second time
    if (result.Error) return GiveUpPick();
    _pickWait.End();
    _pickedItem->SetPicked(true);
    // The manager's own data is marked as well; otherwise drawing the same data again would put
    // the rock back.
    for (BoardItem& place : _blastManager->BlastData.Value()->BoardItems)
        if (place.PlaceId == _pickedItem->Id) place.IsPicked = true;
    _isAnimating = true;
    // A gem goes before coins: Win with a CoinsReward of 500 leads to RevealGem, which pays the
    // 500 through its popup. Without Win, 500 leads to RevealCoins and 0 to RevealNothing.
    StartRoutine(*this, result.Win               ? RevealGem(result.CoinsReward)
                        : result.CoinsReward > 0 ? RevealCoins(result.CoinsReward)
                                                 : RevealNothing());
}

void BlastGameController::AskAgain() {
    _requestService->GetBlastData();
    _balanceManager->CatchUp();
}

// Ends a pick that timed out, failed or was cut off by a login. Whether the server counted it may
// not be known here, so the place is left closed and both board and balance are asked for again.
void BlastGameController::GiveUpPick() {
    _pickWait.End();
    IsPickingBlocked.Set(false);
    AskAgain();
}

Routine BlastGameController::RevealGem(double reward) {
    // Read before the wait, because newer data may reach the manager during the three seconds and
    // the popup must speak of the board just won.
    const bool isLast = _blastManager->IsLastBoard();
    const auto coins =
        std::make_shared<PendingCoins>(reward > 0 ? _floatingBalance->Expect(reward, LogTag) : PendingCoins());
    _pickedItem->ShowGemWin();
    co_await Seconds(GemReveal);
    _hasWonGem = true;
    _isAnimating = false;
    ShowRewardPopup(reward, coins, isLast);
}

Routine BlastGameController::RevealCoins(double coins) {
    PendingCoins found = _floatingBalance->Expect(coins, LogTag);
    _pickedItem->ShowCoinWin(coins);
    co_await Seconds(CoinsReveal);
    found.Fly(_pickedItem->Object().Position()).WithCoinsPanel().WithCallback(*this, [this] { EndReveal(); }).Show();
}

Routine BlastGameController::RevealNothing() {
    _pickedItem->ShowEmpty();
    co_await Seconds(EmptyReveal);
    EndReveal();
}

// _isAnimating is cleared first: while it is true OnBoardData would only put the board off again,
// and IsBusy would keep CheckOutOfTurns from showing its popup.
void BlastGameController::EndReveal() {
    _isAnimating = false;
    if (_hasNewBoard) OnBoardData();
    CheckOutOfTurns();
}

// --- popups

void BlastGameController::CheckFill() {
    if (_blastManager->ExtraTurns.Value() == 0) ShowNoPicksPopup(BlastFillToPlayPopup::Key);
}

// With turns left, picking is freed. With none it stays blocked until the popup shown here hides;
// while the reward or out-of-turns popup is already up nothing is done, as their OnHide frees
// picking too.
void BlastGameController::CheckOutOfTurns() {
    if (_blastManager->ExtraTurns.Value() != 0)
        IsPickingBlocked.Set(false);
    else if (!IsBusy())
        ShowNoPicksPopup(BlastOutOfTurnsPopup::Key);
}

bool BlastGameController::IsBusy() const {
    return _isAnimating || _popupManager->IsProcessingPopup(BlastRewardPopup::Key) ||
           _popupManager->IsProcessingPopup(BlastOutOfTurnsPopup::Key);
}

void BlastGameController::ShowInfoPopup(bool autoHide, std::function<void()> onHide) {
    if (IsBusy() || _popupManager->IsProcessingPopup(BlastInfoPopup::Key)) return;
    auto settings = std::make_shared<BlastInfoPopup::Settings>();
    settings->AutoHide = autoHide;
    settings->OnHide = std::move(onHide);
    _popupManager->ShowPopup(BlastInfoPopup::Key, settings);
}

void BlastGameController::ShowNoPicksPopup(std::string_view key) {
    auto settings = std::make_shared<PopupSettings>();
    settings->OnLoaded = Bound(*this, [this, key](Popup& loaded) {
        auto& popup = dynamic_cast<BlastNoPicksPopup&>(loaded);
        popup.OnBuy.Subscribe(*this, [this] { _blastManager->Buy(); });
        if (key == BlastFillToPlayPopup::Key)
            popup.OnPlay.Subscribe(*this,
                                   [this] { _blastManager->LogPlayButtonBi(IBlastManager::PlayBITriggerMainScreen); });
        popup.OnBuy.Merge(popup.OnPlay).Subscribe(*this, [this, &popup] {
            _topHudView->OnCloseClick.Execute();
            popup.ClosePopup();
        });
    });
    settings->OnHide = Bound(*this, [this] { IsPickingBlocked.Set(false); }); // however it goes, there is a way out
    _popupManager->ShowPopup(key, settings);
}

void BlastGameController::ShowRewardPopup(double reward, std::shared_ptr<PendingCoins> coins, bool isLast) {
    // If a reconnection popup hides while the prize is uncollected, the reward popup is hidden and
    // shown anew. The same PendingCoins goes along, so the prize is not expected twice.
    _reconnectionWait = _popupEvents->OnPopupHide.Where(IsReconnectionPopup).Subscribe(*this, [=, this] {
        _popupManager->HidePopup(BlastRewardPopup::Key);
        ShowRewardPopup(reward, coins, isLast);
    });
    auto settings = std::make_shared<BlastRewardPopup::Settings>();
    settings->Amount = reward;
    settings->Coins = coins;
    settings->UltimateReward = isLast;
    settings->OnCollect = Bound(*this, &BlastGameController::OnRewardCollected);
    // Say the first showing is number 1 and a reconnection makes number 2: if 1 reports its hide
    // after that, it finds 1 != 2 and leaves the coins to 2. When the latest one hides
    // uncollected, the wait is still active, so the next board is asked for from here.
    settings->OnHide = Bound(*this, [this, coins, showing = ++_rewardShowings] {
        if (showing != _rewardShowings) return; // another has taken its place
        coins->Credit();
        if (_reconnectionWait.IsActive()) OnRewardCollected(); // it went without that
        if (!_pickWait.IsRunning() && !_isAnimating) IsPickingBlocked.Set(false);
    });
    _popupManager->ShowPopup(BlastRewardPopup::Key, settings);
}

// The wait is disposed of first, as OnBoardData would otherwise put off the very board asked for
// here; it also keeps OnHide from asking a second time. The popup stays until that board is drawn,
// or until the wait runs out and the data is asked for once more.
void BlastGameController::OnRewardCollected() {
    _reconnectionWait.Dispose();
    _boardWait.Begin([this] {
        _popupManager->HidePopup(BlastRewardPopup::Key);
        AskAgain();
    });
    _requestService->GetBlastData();
}

}
