/*
 * Runs the daily missions popup, with _stage deciding what may happen when. Start asks the server
 * and waits; the data reaches InitDailyRushData, which fills the view and calls CollectNext. A
 * claim goes out in OnMissionClaimClick, its reply is shown by OnMissionCollected, and
 * FinishCollecting opens the popup for the next claim or closes it. Each reply drops _freshData,
 * so the next automatic claim waits for newer data. OnGone gives back what the popup held.
 */
#include "app/features/dailyrush/DailyRushPopup.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberTexts.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/features/dailyrush/MissionGames.h"
#include "app/features/dailyrush/MissionPanels.h"
#include "app/features/goldrush/GoldRushController.h"
#include "app/features/goldrush/GoldRushView.h"
#include "app/features/tutorials/ITutorialsManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/streams/Installer.h"

namespace App {

namespace {

constexpr double TimeWithoutCrown = 1, LongestCloseAnimation = 1; // seconds
constexpr float ClaimVolume = 0.3f;

// An empty result means that no mini game was won. Trimming makes an id of mere blanks count as
// none too.
std::string MiniGameOf(const DailyRushCollectResponse& reply) {
    if (!reply.AdditionalRewards || !reply.AdditionalRewards->MiniGame) return {};
    return std::string(Utils_Strings::Trimmed(reply.AdditionalRewards->MiniGame->Id));
}

const ViewSample sample(DailyRushPopup::Key,
                        [](Container& services) { DailyRushPopup::Open(services.Resolve<IPopupManager>()); },
                        {"dailyrush", "goldrush"});

}

// Until the next missions.
class DailyMissionTimerDisplay : public Component {
public:
    void SetTimerValue(int64_t seconds) { _timerDisplay->SetText(Utils_TimeFormatting::ToDaytime(double(seconds))); }
    // The time left and the text about new missions take turns; one of them is always hidden.
    void OnMissionsCompleted(bool areDone) {
        _timeLeftText->SetActive(!areDone);
        _timeLeftBackground->SetActive(!areDone);
        _newMissionText->SetActive(areDone);
    }

private:
    Ref<SceneObject> _timeLeftText, _newMissionText, _timeLeftBackground;
    Ref<Text> _timerDisplay;
};

class DailyRushAnimEvents : public Component {
    // Called by name from the closing animation. The popup hears the event in OnCloseAnimCompleted
    // and hides.
    void OnCloseAnimEnd() { EventsManager::Instance().Publish(NotificationNames::c_DailyRushCloseAnimEnd, 0); }
};

JSON_FIELDS(DailyRushAudioConfig, JSON_KEYS(DailyRushAudioConfig, ClaimButton, CongratsPopup, NewMissionReveal,
                                            OpenClaimPopup, OpenPopup, VSign))

class DailyRushPopupInstaller : public Installer {
    void InstallBindings(Container& container) override { container.BindInstance(_dailyRushAudioConfig); }

    Asset<DailyRushAudioConfig> _dailyRushAudioConfig;
};

// How it is played. Its frame's close button closes it.
class DailyRushInfoPopup : public Popup {};

EXPOSE(DailyMissionTimerDisplay, Component, _timeLeftText, _newMissionText, _timeLeftBackground, _timerDisplay)
EXPOSE(DailyRushAnimEvents, Component, OnCloseAnimEnd)
EXPOSE(DailyRushPopupInstaller, Installer, _dailyRushAudioConfig)
EXPOSE(DailyRushInfoPopup, Popup)
EXPOSE(DailyRushPopup, Popup, _graphicRaycaster, _timerCounter, _timerDisplay, _animator, _missionsContent,
       _completedOverlay, _goldRushView, _chaserBonusMissionPanel, _goldRushComingSoonImage, _closeButton,
       _newMissionsTimeLabel, _infoButton, ShowInfoPopup)
ANIMATION_NEEDS(DailyRushPopup, "_animator", Trigger("CloseAnim"), Call("OnCloseAnimEnd"))

DailyRushPopup::DailyRushPopup() = default;
DailyRushPopup::~DailyRushPopup() = default;

// --- it comes and goes

void DailyRushPopup::Open(IPopupManager& popups) {
    popups.ShowOnce(Key);
}

RoutineHandle DailyRushPopup::OpenInTurn(Owner& asker, Turns& turns, IPopupManager& popups) {
    return turns.Show(asker, {.name = std::string(Key), .kind = TurnKind::Asked, .isPopup = true},
                      [&popups] { Open(popups); });
}

void DailyRushPopup::Awake() {
    Popup::Awake();
    // The content stays hidden until InitDailyRushData has something to show.
    _canvasGroup->Object().SetActive(false);
    _goldRushView->OnInitialized.Subscribe(*this, [this] { _goldRushComingSoonImage->SetActive(false); });
    _goldRushView->DailyRushPopup = this;
    OnHide.Subscribe(*this, &DailyRushPopup::OnGone);
}

void DailyRushPopup::Show(std::function<void()> onComplete) {
    Popup::Show(std::move(onComplete));
    _audioManager->PlayOneShot(_audioConfig->OpenPopup);
}

void DailyRushPopup::Start() {
    _goldRushController->SetView(*_goldRushView); // not before: a second one may be made that waits for its turn
    _stage = Stage::Loading;
    // Held as long as the handle lives; OnGone resets it.
    _silence = _slotMachineManager->HoldSilence();
    _requestService->GetDailyAndGoldRush();
    _requestService->GetChaserBonus();
    // Without an answer in time the popup goes away again. A claim later uses the same wait with
    // another way out.
    _answer.Begin([this] { Hide(); });
    // The crown's delay and the error subscription below belong to _answer, so ending the wait
    // ends them as well: data that arrives within the first second brings up no crown.
    After(_answer, TimeWithoutCrown, [this] {
        _hasCrown = true;
        _loadingManager->DisplayCrownLoading("DailyRushPopup Start");
    });
    _infoResponses->OnReceived().Subscribe(_answer, [this](const DailyAndGoldRushResponse& answer) {
        if (answer.Error) ShowWhatIsKnown();
    });
    // Skips the value the property already holds, so that the popup opens on the new answer. The
    // older data is used only by ShowWhatIsKnown.
    _dailyRushDataManager->DailyRushData.Skip(1).WhereNotNull().Subscribe(*this, &DailyRushPopup::InitDailyRushData);
    // Both kinds of reply share one handler, since one claim at most is awaited, whichever request
    // it went out with.
    _collectResponses->OnReceived().Subscribe(*this, &DailyRushPopup::OnMissionCollected);
    _chaserCollectResponses->OnReceived().Subscribe(*this, &DailyRushPopup::OnMissionCollected);
    EventsManager::Instance().Subscribe(NotificationNames::c_DailyRushCloseAnimEnd, *this,
                                        &DailyRushPopup::OnCloseAnimCompleted);
}

void DailyRushPopup::ClosePopup() {
    // During a collect the wish to close is only noted in the stage; FinishCollecting carries it
    // out.
    if (IsCollecting()) return void(_stage = Stage::CollectingTheLast);
    // Sets the stage and tests the old one in a single step, so a second call neither triggers the
    // animation again nor starts another timer.
    if (std::exchange(_stage, Stage::Closing) == Stage::Closing) return;
    EnableRaycaster(false);
    _animator->SetTrigger("CloseAnim");
    // Normally the animation's end event hides the popup. This timer does it if the event has not
    // come after one second.
    After(*this, LongestCloseAnimation, [this] { Hide(); });
}

void DailyRushPopup::OnGone() {
    // First of all, so that late replies and timers no longer reach a popup that is gone.
    EndOwned();
    _answer.End();
    if (_hasCrown) _loadingManager->RemoveCrownLoading("DailyRushPopup OnGone");
    _silence.reset();
    // A claim is still open, and its coins will not be shown from here any more, so the balance
    // has to catch up by itself.
    if (_isUnanswered) _balanceManager->CatchUp();
    if (!_wonMiniGame.empty()) _missionGames->PlayAndReturn(_wonMiniGame);
}

void DailyRushPopup::ShowInfoPopup() {
    SetInfoButtonInteractable(false);
    auto settings = std::make_shared<PopupSettings>();
    // Bound to this popup, as the info popup may be closed after this one has gone.
    settings->OnHide = Bound(*this, [this] { SetInfoButtonInteractable(true); });
    _popupManager->ShowPopup("DailyRushInfoPopup", settings);
}

// --- what it shows

void DailyRushPopup::ShowWhatIsKnown() {
    const Data& known = _dailyRushDataManager->DailyRushData.Value();
    // With no earlier data there is nothing to show, so the popup hides.
    known ? InitDailyRushData(known) : Hide();
}

void DailyRushPopup::InitDailyRushData(const Data& data) {
    if (data->IsEmpty()) {
        Log::Info("DONT Play Close Anim (Daily Rush)");
        return Hide();
    }
    // Only while loading is the wait one for data. Later it may be waiting for a claim, which a
    // refresh must not cut short.
    if (_stage == Stage::Loading) _answer.End();
    // Cleared along with the crown, so that OnGone does not remove it a second time.
    _hasCrown = false;
    _loadingManager->RemoveCrownLoading("DailyRushPopup InitDailyRushData");
    _timerDisplay->SetTimerValue(data->Timer);
    _timerCounter->RestartTimer(data->Timer, [this](int64_t left) { _timerDisplay->SetTimerValue(left); });
    // Kept as a point in time, from which Update works out the seconds left. The addition
    // saturates, so a huge timer cannot overflow.
    _newMissionsTime = Saturating::FromNow<std::chrono::seconds>(data->Timer);
    _canvasGroup->Object().SetActive(true);
    OnMissionsCompleted(data->IsAllMissionsCompleted());
    // The shared pointer is captured by value: the claim callback keeps its mission alive after
    // newer data has replaced this one.
    _missionsContent->SetupContent(*data, [this, bonus = data->BonusMission](DailyRushBonusMissionPanel& panel) {
        panel.Init(
            bonus.get(), [this] { ClosePopup(); }, [this, bonus] { OnMissionClaimClick(bonus); });
    });
    // Not before the calls above: OnMissionsCompleted still has to see Loading, or it would play
    // the congratulation on opening. It has to precede CollectNext, which does nothing in any
    // stage before Open.
    if (_stage == Stage::Loading) _stage = Stage::Open;
    _freshData = data;
    CollectNext();
}

void DailyRushPopup::OnMissionsCompleted(bool areDone) {
    _missionsContent->Activate(!areDone);
    _timerDisplay->OnMissionsCompleted(areDone);
    // The sound marks the change to completed while the popup is open. The overlay tells whether
    // that was already shown, so it is switched only after this test.
    if (areDone && _stage != Stage::Loading && !_completedOverlay->IsActive())
        _audioManager->PlayOneShot(_audioConfig->CongratsPopup);
    _completedOverlay->SetActive(areDone);
}

void DailyRushPopup::Update() {
    const int64_t left = std::chrono::ceil<std::chrono::seconds>(_newMissionsTime - Time::UtcNow()).count();
    // The time is rounded up, so 59.3 seconds left read as 60, and the text is built again only
    // when the whole second changes. Below zero the last text stays.
    if (left < 0 || std::exchange(_shownSeconds, left) == left) return;
    _newMissionsTimeLabel->SetText(
        fmt::format("COME BACK IN {} FOR MORE EXCITEMENT!", Utils_TimeFormatting::ToDaytime(double(left))));
}

// --- collecting

void DailyRushPopup::CollectNext() {
    // Data that arrives during a collect is kept but starts no claim; OnFinishCollectingGoldRush
    // calls again once the stage is Open.
    if (!_freshData || _stage != Stage::Open) return;
    // The order of preference: what the player tapped while loading, then the bonus mission, then
    // the daily ones as listed. Empty pointers are passed over in the loop.
    std::vector<MissionPtr> missions{_firstClaim, _freshData->BonusMission};
    missions.insert(missions.end(), _freshData->DailyRushMissions.begin(), _freshData->DailyRushMissions.end());
    // Ids claimed before are left out, or a mission that the server keeps reporting as ready would
    // be claimed again with each refresh. The player's own first tap is exempt.
    for (const MissionPtr& mission : missions)
        if (mission && mission->IsReadyToCollect() &&
            (mission == _firstClaim || !_claimedMissionIds.contains(mission->Id)))
            return OnMissionClaimClick(mission);
}

void DailyRushPopup::OnMissionClaimClick(MissionPtr mission) {
    // Relies on the order of the enum, where Waiting and Loading come before Open. A later tap
    // replaces an earlier one.
    if (_stage < Stage::Open) return void(_firstClaim = std::move(mission));
    // During a tutorial the claim is put off, and the whole method runs again when it ends, so
    // stage and mission are checked afresh.
    if (const Property<bool>& isTutorial = _tutorialsManager->IsActiveTutorial(); isTutorial.Value())
        return void(_afterTutorial = isTutorial.WhereEquals(false).Take(1).Subscribe(
                        *this, [this, mission] { OnMissionClaimClick(mission); }));
    // A tap on the mission whose reply is still missing may send the request once more. Other
    // missions have to wait until the stage is Open.
    const bool isSecondTap = mission && _isUnanswered && mission->Id == _lastClaimedMissionId;
    if (!mission || !mission->IsReadyToCollect()) return;
    if (_stage != Stage::Open && !(IsCollecting() && isSecondTap)) return;

    // On a repeated tap the stage stays as it is, so that CollectingTheLast and the wish to close
    // are not lost.
    if (_stage == Stage::Open) _stage = Stage::Collecting;
    // All state is in place before a request goes out, as the reply's handler depends on the flag
    // and on the id.
    _isUnanswered = true;
    _lastClaimedMissionId = mission->Id;
    _firstClaim = nullptr;
    _answer.Begin([this] { GiveUpCollecting(); });
    _audioManager->PlayOneShot(_audioConfig->ClaimButton, ClaimVolume);
    const auto* chaser = dynamic_cast<const ChaserBonusMissionData*>(mission.get());
    // A chaser mission is collected by its own bonus id and through its own request; it is not
    // entered among the claimed ids.
    if (chaser && ChaserBonusProgressType::IsProgressChaserBonus(chaser->Type))
        return _requestService->CollectChaserBonusMissionReward(chaser->ChaserBonusId);
    _claimedMissionIds.insert(mission->Id);
    _requestService->CollectDailyRushMissionReward(mission->Id, mission->Type);
}

void DailyRushPopup::OnMissionCollected(const DailyRushCollectResponse& reply) {
    // Takes one reply for each open claim. If a second tap sent the request twice, the first reply
    // clears the flag and the other one is ignored.
    if (!std::exchange(_isUnanswered, false)) return;
    _answer.End();
    if (reply.Error) return GiveUpCollecting();
    if (_stage == Stage::Open) _stage = Stage::Collecting; // it had been given up
    // This data still lists the mission as ready. Without it CollectNext rests until newer data
    // arrives.
    _freshData = nullptr;
    _wonMiniGame = MiniGameOf(reply);
    if (reply.AdditionalRewards && reply.AdditionalRewards->LotteryTickets > 0) _requestService->GetLotteryInfo();
    // The card stays pressed until it is filled again, which resets the button.
    _missionsContent->SetMissionClaimButtonPressed(_lastClaimedMissionId, true);
    _floatingBalance->GiveCoins(_missionsContent->GetCoinsRewardPosition(_lastClaimedMissionId), reply.CoinReward)
        .WithCoinsPanel()
        .WithLogTag("DAILY RUSH")
        .Show();
    if (!_goldRushController->IsCollecting()) OnFinishCollectingGoldRush(); // it has heard the reply first
}

Vec3 DailyRushPopup::DynamiteRewardsPosition() const {
    return _missionsContent->GetDynamiteRewardPosition(_lastClaimedMissionId);
}

// Reached by an error or when the wait runs out. In the second case _isUnanswered stays set, so a
// late reply is still accepted and its coins are shown. The new data asked for here lets
// CollectNext go on with the other missions.
void DailyRushPopup::GiveUpCollecting() {
    _freshData = nullptr;
    _balanceManager->CatchUp();
    _requestService->GetDailyAndGoldRush();
    FinishCollecting();
}

void DailyRushPopup::OnFinishCollectingGoldRush() {
    FinishCollecting();
    // Takes up data that came while the rewards were being shown. If FinishCollecting has just
    // closed the popup, the stage is Closing and nothing is claimed.
    CollectNext();
}

void DailyRushPopup::FinishCollecting() {
    // Read before the next line overwrites the stage. A won mini game closes the popup as well,
    // since OnGone is what starts it.
    const bool closes = _stage == Stage::CollectingTheLast || !_wonMiniGame.empty();
    // A popup that is already closing keeps its stage.
    if (IsCollecting()) _stage = Stage::Open;
    SetCloseButtonInteractable(true);
    SetInfoButtonInteractable(true);
    EnableRaycaster(true);
    _requestService->GetChaserBonus();
    // Last, as ClosePopup would only note the wish again while the stage still meant collecting.
    if (closes) ClosePopup();
}

}
