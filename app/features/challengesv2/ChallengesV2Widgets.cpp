// What a challenge looks like in its slot: an icon with a bar, one of three tooltips, and a panel that says more.
#include "app/core/shortcuts/Saturating.h"
#include "app/core/shortcuts/Views.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/challengesv2/ChallengesV2Widget.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/Turns.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/animation/Animator.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

using NumberExtensions::FormatWithThousandsSuffix;

// The branches run from the shortest time to the longest, and each relies on the ones before it.
// 12.7 gives "12s", 90 gives "1m", and 1500 is 25 minutes, which rounds to "20m". The upper bounds
// belong to the branch, so 3600 is still "60m", but a full day is already "1 Day".
std::string ChallengesV2Helpers::FormatTimeLeft(double seconds) {
    constexpr int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
    // 45 becomes 4.5 and then 40, whereas 55 becomes 5.5 and then 60, so the last seconds of a
    // minute can read "60s".
    auto tens = [](double value) { return int(std::nearbyint(float(value) / 10)) * 10; }; // halves go to the even one
    const auto whole = int64_t(seconds);
    if (seconds <= 0) return "0s";
    if (seconds <= 15) return fmt::format("{}s", whole);
    if (seconds <= Minute) return fmt::format("{}s", tens(seconds));
    if (seconds <= 10 * Minute) return fmt::format("{}m", whole / Minute);
    if (seconds <= Hour) return fmt::format("{}m", tens(seconds / Minute));
    if (seconds < Day) return Utils_TimeFormatting::ToHours(whole);
    // Two days to the second still read "1 Day"; beyond that the days are cut and not rounded, so
    // 2.9 days are "2 Days".
    return seconds <= 2 * Day ? "1 Day" : fmt::format("{} Days", whole / Day);
}

EXPOSE(ChallengesV2Widget, Component)

// The icon, above a bar that takes turns with the countdown.
class ChallengesV2MainWidget : public ChallengesV2Widget {
    enum class Display { Progress, Timer };
    static constexpr double ToggleInterval = 5, PlainProgressBelow = 10'000;
    static constexpr float DisabledAlpha = 0.4f, FadeSeconds = 0.4f, FillSeconds = 1, SparksASecond = 100;

    // The bar is filled without a tween before the subscriptions, so that DisplayProgress finds it
    // in place and does not animate the progress the challenge came with.
    void Start() override {
        LoadIcon(_challengeState->ChallengeIconUrl, _icon);
        _stateBar->SetFillAmount(_challengeState->ProgressRatio());
        _challengeState->IsEnabled.Subscribe(*this, &ChallengesV2MainWidget::AnimateEnabled);
        _challengeState->CurrentProgress.Subscribe(*this, [this] { ForceDisplayState(Display::Progress); });
        _challengeManager->FocusedChallengeState.Subscribe(*this, [this](const ChallengesV2StatePtr& focused) {
            _vfx->SetActive(focused.get() == _challengeState.Get());
        });
    }

    // Runs each frame but writes the text when the whole second changes. SecondsLeft can be read
    // without a test because the flag is set in DisplayTimer, which is reached for challenges with
    // an end date.
    void Update() override {
        if (!_realtimeTimerUpdate) return;
        const double left = *_challengeState->SecondsLeft();
        if (std::exchange(_shownSecond, int64_t(left)) != int64_t(left))
            _stateText->SetText(ChallengesV2Helpers::FormatTimeLeft(left));
    }

    // Jumps to the opposite look first, so the fade has its full way to go: enabling runs from 0.4
    // to 1. The previous fade is stopped, or both would write the same alpha.
    void AnimateEnabled(bool enabling) {
        _fade.Stop();
        _icon->SetColor({1, 1, 1, enabling ? DisabledAlpha : 1});
        _fade = Tween::Fade(*_icon, enabling ? 1 : DisabledAlpha, FadeSeconds);
    }

    // On the wrong machine the request is turned into the countdown before the toggler is armed.
    // The next turn asks for progress and is turned again, so the countdown stays. Without an end
    // date the progress is shown in either case.
    void ForceDisplayState(Display display) {
        if (!_challengeState->IsMachineCorrect.Value()) display = Display::Timer;
        RefreshToggleInterval(display);
        display == Display::Timer && _challengeState->EndDate ? DisplayTimer() : DisplayProgress();
    }

    // One timer at a time: each display arms the next one. A change of progress comes through here
    // too, so the new progress gets its full five seconds.
    void RefreshToggleInterval(Display display) {
        _stateDisplayToggler.Stop();
        _stateDisplayToggler = After(*this, ToggleInterval, [this, display] {
            ForceDisplayState(display == Display::Progress ? Display::Timer : Display::Progress);
        });
    }

    void DisplayTimer() {
        _stateBar->SetEnabled(false);
        _realtimeTimerUpdate = true;
        // Forgetting the second forces a write. Otherwise, if the countdown came back within the
        // same second, Update would leave the progress text standing.
        _shownSecond.reset();
        Update();
    }

    void DisplayProgress() {
        _realtimeTimerUpdate = false;
        _stateBar->SetEnabled(true);
        // Progress beyond the target is cut, so 12 of 10 reads as "10/10".
        const double target = _challengeState->TargetProgress,
                     current = std::min(_challengeState->CurrentProgress.Value(), target);
        // 1 of 4 gives "25%". The comparison also spares the division where progress and target
        // are both 0, which reads "100%".
        _stateText->SetText(
            _challengeState->ShowPercentage
                ? fmt::format("{}%", current < target ? Saturating::Whole<int>(current * 100 / target) : 100)
                : FormatWithThousandsSuffix(current, PlainProgressBelow) + "/" +
                      FormatWithThousandsSuffix(target, PlainProgressBelow));
        const float ratio = _challengeState->ProgressRatio();
        // The toggler comes by here without any new progress. The bar then stands where it should,
        // and no tween or sparks are started.
        if (std::abs(_stateBar->FillAmount() - ratio) < 1e-5f) return;
        _fill.Stop();
        _fill = Tween::Fill(*_stateBar, ratio, FillSeconds).OnUpdate([this] { SparkAtTheEdge(); });
    }

    // Takes the bar's position as its middle. A bar 200 wide at scale 1 that is three quarters
    // full has its edge 200 * 0.25 = 50 to the right of it.
    void SparkAtTheEdge() {
        const SceneObject& bar = _stateBar->Object();
        const float fromTheMiddle = bar.Size().x * bar.LossyScale().x * (_stateBar->FillAmount() - 0.5f);
        _stateBarAnimation->Object().SetPosition(bar.Position() + Vec3{fromTheMiddle, 0, 0});
        // Fractions are carried over, as a frame rarely owes a whole number of sparks. At 60
        // frames a second 1.67 are due: the first frame emits 1 and keeps 0.67, the next has 2.33
        // and emits 2.
        _owedSparks += SparksASecond * Time::Delta();
        _stateBarAnimation->Emit(int(_owedSparks));
        _owedSparks -= std::floor(_owedSparks);
    }

    Ref<Text> _stateText;
    Ref<Image> _stateBar, _icon;
    Ref<ParticleSystem> _stateBarAnimation;
    Ref<SceneObject> _vfx;
    TimerHandle _stateDisplayToggler;
    TweenHandle _fade, _fill;
    bool _realtimeTimerUpdate = false;
    // Empty when the countdown has just been switched on; an empty value differs from any second.
    std::optional<int64_t> _shownSecond;
    float _owedSparks = 0;
};
EXPOSE(ChallengesV2MainWidget, ChallengesV2Widget, _stateText, _stateBar, _stateBarAnimation, _icon, _vfx)

class ChallengesV2InformationWidget : public ChallengesV2Widget {
public:
    void ToggleActive() { SetShown(!Object().IsActive()); }
    // The sound belongs to a real change. The container hides this panel on many occasions when it
    // is hidden already, and those stay silent.
    void SetShown(bool shown) {
        if (shown != Object().IsActive() && _audioManager) _audioManager->PlayOneShot(_openCloseSound);
        Object().SetActive(shown);
    }

private:
    void Start() override {
        LoadIcon(_challengeState->TooltipIconUrl, _icon);
        _titleText->SetText(_challengeState->Title);
        _descriptionText->SetText(_challengeState->Description);
    }

    Asset<SoundClip> _openCloseSound;
    Ref<Text> _titleText, _descriptionText;
    Ref<Image> _icon;
    Injected<IAudioManager> _audioManager;
};
EXPOSE(ChallengesV2InformationWidget, ChallengesV2Widget, _openCloseSound, _titleText, _descriptionText, _icon,
       ToggleActive)

// It leads to the first machine that counts. Where the lobby has none such, it has no button.
class ChallengesV2TooltipChangeMachine : public ChallengesV2Widget {
    void Start() override {
        if (auto& ids = _challengeState->RequiredMachineIds; ids && !ids->empty())
            _machine = _machineDataManager->GetMachineData(ids->front());
        // A hidden button is what keeps OnClickChangeMachine from running without a machine, for
        // it reads _machine untested.
        _goPlayButton->SetActive(_machine != nullptr);
        if (_machine) FetchImage(*_machine);
    }

    void FetchImage(const MachineData& machine) {
        ImageExtensions::SetImageFromAddressables(*_machineIcon, machine.SmallIconAddressablesPath());
    }

    void OnClickChangeMachine() {
        // There is no download manager in the testing panel, and a click does nothing there.
        if (!_machineDownloadManager) return;
        const std::string& name = _machine->ClientName;
        if (_machineDownloadManager->IsDownloadComplete(name)) return StartMachine();
        ShowDownloading(true);
        // Drops the listeners of an earlier attempt, so that one finished download does not start
        // the machine twice.
        _whileDownloading.EndOwned();
        // Both outcomes are listened for before the download is started, so one that is reported
        // at once is not missed.
        _machineDownloadManager->OnMachineDownloaded.FirstEquals(name).Subscribe(_whileDownloading,
                                                                                 [this] { StartMachine(); });
        // Failure ends both listeners and brings the button back, so the player can try again.
        // After success the downloading button stays while the start waits.
        _machineDownloadManager->OnMachineDownloadFailed.FirstEquals(name).Subscribe(_whileDownloading, [this] {
            _whileDownloading.EndOwned();
            ShowDownloading(false);
        });
        _machineDownloadManager->StartDownloading(name);
    }

    void ShowDownloading(bool downloading) {
        _goPlayButton->SetActive(!downloading);
        _downloadingButton->SetActive(downloading);
    }

    // As the way home does, it waits for the reels and for coins in flight.
    void StartMachine() {
        // Kept in a field of its own, so that a newer wait takes the place of the older one.
        _start = _preventMachineExitService->CanExitMachine.FirstEquals(true).DelayFrames().Subscribe(
            *this, [this] { _slotMachineManager->StartMachine(_machine); });
    }

    Ref<Image> _machineIcon;
    Ref<SceneObject> _goPlayButton, _downloadingButton;
    Injected<IMachineDownloadManager> _machineDownloadManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<PreventMachineExitService> _preventMachineExitService;
    MachinePtr _machine;
    Owner _whileDownloading;
    SerialSubscription _start;
};
EXPOSE(ChallengesV2TooltipChangeMachine, ChallengesV2Widget, _machineIcon, _goPlayButton, _downloadingButton,
       OnClickChangeMachine)

class ChallengesV2TooltipRaiseBet : public ChallengesV2Widget {
    void Start() override {
        LoadIcon(_challengeState->TooltipIconUrl, _icon);
        // A challenge without a minimum bet shows 0.
        _betAmountText->SetText(FormatWithThousandsSuffix(_challengeState->RequiredMinBet.value_or(0)));
    }

    Ref<Text> _betAmountText;
    Ref<Image> _icon;
};
EXPOSE(ChallengesV2TooltipRaiseBet, ChallengesV2Widget, _betAmountText, _icon)

class ChallengesV2TooltipReward : public ChallengesV2Widget {
    static constexpr float HeightWithoutReward = 65;

    void Start() override {
        const ChallengesV2State& state = *_challengeState;
        _infoButton->SetActive(!state.Description.empty());
        LoadIcon(state.TooltipIconUrl, _icon);
        _titleText->SetText(state.Title);
        _coinAmountText->SetText(state.CoinReward ? FormatWithThousandsSuffix(*state.CoinReward) : "");
        // An absent reward compares as less than 0, so the row needs no separate test for it.
        _rewardRow->SetActive(state.CoinReward > 0 && state.ShowRewards);
        if (!_rewardRow->IsActive()) _infoRowText->SetSize({_infoRowText->Size().x, HeightWithoutReward});
        // The minigame's icon is the fallback. If both addresses are empty, LoadIcon leaves the
        // template's picture.
        LoadIcon(state.DiroIconUrl.empty() ? state.MinigameIconUrl : state.DiroIconUrl, _coinIcon);
        HandleSymbolImage(state.SymbolName);
    }

    // A machine without that symbol leaves the icon.
    void HandleSymbolImage(const std::string& symbolName) {
        // The engine is asked for a sprite after its machine has loaded, and there may be no
        // engine at all. In each such case the symbol stays null and the icon is shown instead.
        const bool canAsk =
            !symbolName.empty() && _slotEngineController && _slotEngineController->IsMachineLoaded.Value();
        const Asset<Sprite> symbol =
            canAsk ? _slotEngineController->SlotEngineAPI().GetSymbolSprite(symbolName, "main") : nullptr;
        _icon->Object().SetActive(!symbol);
        _symbol->Object().SetActive(symbol != nullptr);
        _symbol->SetSprite(symbol);
    }

    Ref<Text> _titleText, _coinAmountText;
    Ref<Image> _coinIcon, _icon, _symbol;
    Ref<SceneObject> _infoButton, _rewardRow, _infoRowText;
    Injected<SlotEngineController> _slotEngineController;
};
EXPOSE(ChallengesV2TooltipReward, ChallengesV2Widget, _titleText, _coinAmountText, _coinIcon, _icon, _symbol,
       _infoButton, _rewardRow, _infoRowText)

// Opens and closes the tooltip that fits. While that is open the carousel stands still.
class ChallengesV2WidgetsContainer : public ChallengesV2Widget {
    static constexpr std::string_view OpenTrigger = "Open";
    static constexpr float InfoDistance = 245;
    static constexpr double AutoHideSeconds = 3;

    // The flow comes last: it may open the tooltip, and by then the listeners that pick the
    // fitting one and close it on completion are in place.
    void Start() override {
        PositionInfoPopup();
        _challengeState->IsMachineCorrect.Merge(_challengeState->IsMinBetCorrect).Subscribe(*this, [this] {
            RefreshWidgetsVisibility();
        });
        _challengeState->IsCompleted.FirstEquals(true).Subscribe(*this, [this] { CloseTooltip(); });
        _challengeState->OnPressed.Subscribe(*this, &ChallengesV2WidgetsContainer::OnMainWidgetClick);
        _challengeState->IsIndividual ? IndividualIndicatorFlow() : MultiIndicatorFlow();
    }

    // A slot that is switched off with its tooltip open would leave the carousel locked for good.
    // The exchange makes sure that a closed one does not release a lock it does not hold. The
    // manager may already be gone on teardown.
    void OnDisable() override {
        if (_challengeManager && std::exchange(_isOpen, false)) RotationLock(false);
    }

    // The panel opens toward the middle: below a slot that stands above the origin, and above any
    // other.
    void PositionInfoPopup() {
        _informationWidget->Object().SetAnchoredPosition({0, Object().Position().y > 0 ? -InfoDistance : InfoDistance});
    }

    // Exactly one tooltip is left active. The machine goes before the bet: if both are wrong, the
    // player is told to change the machine, and the bet comes up once that is right.
    void RefreshWidgetsVisibility() {
        const bool machine = _challengeState->IsMachineCorrect.Value(), bet = _challengeState->IsMinBetCorrect.Value();
        _tooltipChangeMachineWidget->SetActive(!machine);
        _tooltipRaiseBetWidget->SetActive(machine && !bet);
        _tooltipCoinsWidget->SetActive(machine && bet);
        _informationWidget->SetShown(false);
    }

    // With a popup of its own the challenge has no tooltip. The inactive group is also what makes
    // OpenTooltip refuse.
    void IndividualIndicatorFlow() {
        _tooltipGroup->SetActive(!_challengeState->CRMPopupID);
        AutoOpenTooltip();
    }

    void MultiIndicatorFlow() {
        _tooltipGroup->SetActive(false);
        if (_challengeState->CRMPopupID) return;
        const auto focused = _challengeManager->FocusedChallengeState.WhereNotNull();
        // Opens by itself for the slot that is in front first, and not at later turns. The delay
        // lets the subscription below activate the group for the same value; OpenTooltip would
        // refuse while it is inactive.
        focused.First().Subscribe(*this, [this](const ChallengesV2StatePtr& state) {
            if (state.get() == _challengeState.Get()) After(*this, 0, [this] { AutoOpenTooltip(); });
        });
        focused.Subscribe(*this, [this](const ChallengesV2StatePtr& state) {
            if (state.get() != _challengeState.Get()) CloseTooltip();
            _tooltipGroup->SetActive(state.get() == _challengeState.Get());
        });
    }

    void OnMainWidgetClick() {
        if (!_challengeState->CRMPopupID) {
            // A tooltip the player has touched no longer closes by itself after three seconds.
            _autoHide.Stop();
            ToggleTooltip();
            _informationWidget->SetShown(false);
        } else if (_requestService) {
            _loadingManager->DisplayCrownLoading("ChallengesV2WidgetsContainer OnMainWidgetClick");
            _requestService->SendGetPopupsRequest(*_challengeState->CRMPopupID);
        }
    }

    void OnInformationToggle() {
        _informationWidget->ToggleActive();
        _autoHide.Stop();
    }

    void ToggleTooltip() {
        _isOpen ? CloseTooltip() : OpenTooltip();
        if (_audioManager) _audioManager->PlayOneShot(_openCloseSound);
    }

    // The card waits for its turn, so the carousel may have moved on before the callback runs.
    // That is why the front is checked inside it and not before. A single slot has no front to
    // lose.
    void AutoOpenTooltip() {
        _turns->ShowCard(*this, "the event " + _challengeState->EventId, _challengeState->ChallengeId, [this] {
            if (!_challengeState->IsIndividual && !IsInFront()) return AutoOpenTooltipInFront();
            OpenTooltip();
            _autoHide = After(*this, AutoHideSeconds, [this] { CloseTooltip(); });
        });
    }

    // The carousel has turned while the card waited.
    void AutoOpenTooltipInFront() {
        // Goes back to AutoOpenTooltip instead of opening directly, so the card queues for its
        // turn again once the slot is in front.
        _challengeManager->FocusedChallengeState.First([this](auto&) { return IsInFront(); }).Subscribe(*this, [this] {
            AutoOpenTooltip();
        });
    }
    bool IsInFront() const { return _challengeManager->FocusedChallengeState.Value().get() == _challengeState.Get(); }

    // Refuses for a completed challenge, which would otherwise open again after the completion had
    // closed it.
    void OpenTooltip() {
        if (_tooltipGroup->IsActive() && !_challengeState->IsCompleted.Value()) SetOpen(true);
    }

    void CloseTooltip() {
        _informationWidget->SetShown(false);
        SetOpen(false);
    }

    // Acts on changes alone. The lock is one flag for the whole carousel, and slots that lose the
    // focus call CloseTooltip even when closed; without this test they would undo the lock of the
    // slot whose tooltip is open.
    void SetOpen(bool open) {
        if (std::exchange(_isOpen, open) == open) return;
        _tooltipsAnimator->SetBool(OpenTrigger, open);
        RotationLock(open);
    }

    // A single slot is not part of the carousel and must leave its lock alone.
    void RotationLock(bool locked) {
        if (!_challengeState->IsIndividual) _challengeManager->IsRotationLocked = locked;
    }

    Asset<SoundClip> _openCloseSound;
    Ref<ChallengesV2InformationWidget> _informationWidget;
    Ref<Animator> _tooltipsAnimator;
    Ref<SceneObject> _tooltipGroup, _tooltipCoinsWidget, _tooltipChangeMachineWidget, _tooltipRaiseBetWidget;
    Injected<IAudioManager> _audioManager;
    Injected<IRequestService> _requestService;
    Injected<ILoadingManager> _loadingManager;
    Injected<Turns> _turns;
    TimerHandle _autoHide;
    bool _isOpen = false;
};
EXPOSE(ChallengesV2WidgetsContainer, ChallengesV2Widget, _openCloseSound, _informationWidget, _tooltipsAnimator,
       _tooltipGroup, _tooltipCoinsWidget, _tooltipChangeMachineWidget, _tooltipRaiseBetWidget, OnInformationToggle)

}
