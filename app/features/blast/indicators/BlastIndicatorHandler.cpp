/*
 * Shows the event on the side indicator and decides what a click on it does. Changes in the
 * manager's data lead to UpdateState, which hides the indicator, locks it below the needed level,
 * or fills in picks, timer and progress. Entry tooltips run separately as a timed routine, started
 * when the indicator is enabled or unlocked. A click with picks opens the board, one without them
 * goes to buying, and further clicks are held off until that is over or a time limit passes.
 */
#include "app/core/log/InnerLog.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/blast/IBlastManager.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/indicators/BaseIndicatorHandler.h"
#include "app/features/indicators/IndicatorsInstaller.h"
#include "app/lobby/ILobbyManager.h"
#include "app/ui/ViewSample.h"
#include "app/ui/screens/IScreenManager.h"

namespace App {

// The event as one of the usual indicators: locked below its level, else its energy, picks and time.
class BlastIndicatorHandler : public BaseIndicatorHandlerImplementation {
public:
    BlastIndicatorHandler() { ButtonText = "Play"; }

    void Initialize() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    double MinBet() const override { return _blastManager->MinBet.Value(); }
    std::string MinBetText() const override { return NumberExtensions::FormatWithThousandsSuffix(MinBet()); }
    void ProcessClickIdle() override;
    void OnTimeUpFinished() override { HideIndicator(); }
    void HideIndicator() override;

    bool HasMaxPicks() const;
    bool IsBelowMinLevel() const;
    void UpdateState();
    void ShowPicks();
    void ShowMaxPicksTooltip();
    void StartEntryTooltips();
    Routine ShowEntryTooltips();

    Injected<IBlastManager> _blastManager;
    Injected<ICrmManager> _crmManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IScreenManager> _screenManager;

    // Keeps the tooltip from coming back with each UpdateState; OnDisable clears it for the next
    // showing.
    bool _isMaxPicksShown = false;
    RoutineHandle _entryTooltips;
    Owner _untilClickable;
};

class BlastSideIndicatorInstaller : public IndicatorsInstaller {
    void InstallBindings(Container& container) override { BindHandler<BlastIndicatorHandler>(container); }
};

EXPOSE(BlastSideIndicatorInstaller, IndicatorsInstaller)

namespace {

constexpr char MaxPicksTooltipText[] = "Enough picks to play";
constexpr float MaxPicksTooltipDurationSeconds = 3, PauseBeforeTooltip = 1;
constexpr double LongestWaitAfterClick = 10; // for what may never come

const ViewSample sample("blast/SideIndicator", [](Container& services) {
    auto& blast = services.Resolve<IBlastManager>();
    blast.BlastData.Set(std::make_shared<BlastData>());
    blast.Timer.Set(5400);
    blast.EnergyProgress.Set(0.6f);
    blast.ExtraTurns.Set(3);
    blast.IsActive.Set(true);
    ViewSample::PlaceAlone("blast/SideIndicator");
});

}

void BlastIndicatorHandler::Initialize() {
    BaseIndicatorHandlerImplementation::Initialize();
    IBlastManager& blast = *_blastManager;
    blast.BlastData.Subscribe(*this, &BlastIndicatorHandler::UpdateState);
    blast.IsActive.Subscribe(*this, &BlastIndicatorHandler::UpdateState);
    blast.EnergyProgress.Subscribe(*this, &BlastIndicatorHandler::UpdateState);
    blast.IsEnergyProgressBlocked.Subscribe(*this, &BlastIndicatorHandler::UpdateState);
    blast.ExtraTurns.Subscribe(*this, &BlastIndicatorHandler::UpdateState);
    // A changed minimum bet is worth a new tooltip only after the entry one has been shown; before
    // that, ShowEntryTooltips reads the current value itself.
    blast.MinBet.Subscribe(*this, [this] {
        if (_showedMinBetOnEnterThisMachine) ShowMinBetTooltipIfBetLow();
    });
    // A level-up matters only while the indicator is Disabled. With a MinLevel of 20, reaching 20
    // brings it through UpdateState to Idle and, if it is enabled, starts the tooltips.
    _playerProfileManager->Level.Subscribe(*this, [this] {
        if (State == IndicatorState::Disabled) UpdateState();
    });
}

void BlastIndicatorHandler::OnEnable() {
    if (IsBelowMinLevel())
        UpdateState();
    else if (!_showedMinBetOnEnterThisMachine)
        StartEntryTooltips();
}

void BlastIndicatorHandler::OnDisable() {
    BaseIndicatorHandlerImplementation::OnDisable();
    _entryTooltips.Stop();
    _isMaxPicksShown = false;
}

void BlastIndicatorHandler::HideIndicator() {
    InnerLog(*this, "BlastIndicatorHandler: HideIndicator");
    BaseIndicatorHandlerImplementation::HideIndicator();
}

// Both must hold: 3 picks with progress blocked count as the maximum, but blocked progress with 0
// picks does not, and the indicator keeps its timer.
bool BlastIndicatorHandler::HasMaxPicks() const {
    return _blastManager->ExtraTurns.Value() > 0 && _blastManager->IsEnergyProgressBlocked.Value();
}

// Without data the answer is false, so a caller that needs the data must test it first, as
// UpdateState does.
bool BlastIndicatorHandler::IsBelowMinLevel() const {
    const auto& data = _blastManager->BlastData.Value();
    return data && _playerProfileManager->Level.Value() < data->MinLevel;
}

void BlastIndicatorHandler::UpdateState() {
    const auto& data = _blastManager->BlastData.Value();
    if (!data || !_blastManager->IsActive.Value()) return HideIndicator();
    IsActive = true;
    if (IsBelowMinLevel()) {
        BottomText = fmt::format("lv. {}", data->MinLevel);
        return SetLockedState();
    }
    if (State == IndicatorState::Disabled) {
        if (IsEnabled) StartEntryTooltips(); // else when it is shown
        State = IndicatorState::Idle;
    }
    ShowPicks();
    Update.Execute();
}

void BlastIndicatorHandler::ShowPicks() {
    const int64_t picks = _blastManager->ExtraTurns.Value();
    BottomText.clear();
    CounterText = picks > 0 ? std::to_string(picks) : "";
    IsCounterBackgroundDisabled = picks <= 0;
    IsButtonActive = IsNotificationBadgeActive = HasMaxPicks();
    if (HasMaxPicks()) {
        IsTimerActive = false;
        if (!_isMaxPicksShown) ShowMaxPicksTooltip();
        return;
    }
    SetTimer(double(_blastManager->Timer.Value()));
    Progress = _blastManager->EnergyProgress.Value();
}

void BlastIndicatorHandler::ShowMaxPicksTooltip() {
    _isMaxPicksShown = true;
    ShowTooltip(MaxPicksTooltipDurationSeconds, MaxPicksTooltipText);
}

void BlastIndicatorHandler::StartEntryTooltips() {
    // Two routines at once would show their tooltips over each other.
    _entryTooltips.Stop();
    _entryTooltips = StartRoutine(*this, ShowEntryTooltips());
}

// With the maximum of picks, its tooltip comes after 1 second and the minimum bet's at 1 + 3 + 1 =
// 5 seconds; otherwise the latter comes after 1. _showedMinBetOnEnterThisMachine is set only when
// that tooltip has had its full time, so a routine stopped by OnDisable starts over at the next
// OnEnable.
Routine BlastIndicatorHandler::ShowEntryTooltips() {
    _isShowingIntro = true;
    co_await Seconds(PauseBeforeTooltip);
    if (HasMaxPicks()) {
        ShowMaxPicksTooltip();
        co_await Seconds(MaxPicksTooltipDurationSeconds + PauseBeforeTooltip);
    }
    if (MinBet() <= 0) co_return;
    ShowTooltip(MinBetTooltipDurationSeconds, MinBetTooltip());
    co_await Seconds(MinBetTooltipDurationSeconds);
    _showedMinBetOnEnterThisMachine = true;
    _isShowingIntro = false;
}

void BlastIndicatorHandler::ProcessClickIdle() {
    _isClickable = false;
    // Whichever event comes first frees the click and, through EndOwned, drops the others, so a
    // leftover timer cannot cut short the block of a later click.
    auto release = [this] {
        _isClickable = true;
        _untilClickable.EndOwned();
    };
    // The waits are set up before Buy or Play is called, so that an event raised during the call
    // is not missed.
    After(_untilClickable, LongestWaitAfterClick, release);
    if (_blastManager->ExtraTurns.Value() <= 0) {
        _crmManager->OnPopupHide.Subscribe(_untilClickable, release);
        if (const auto& lobby = _lobbyManager->StateController) lobby->OpenStore.Subscribe(_untilClickable, release);
        return _blastManager->Buy();
    }
    _screenManager->ScreenClosed.Subscribe(_untilClickable, release);
    _blastManager->LogPlayButtonBi(IBlastManager::PlayBITriggerTooltip);
    _blastManager->Play();
}

}
