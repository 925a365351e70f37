/*
 * Turns the event's streams, the bet and the opening of a machine into calls on the energy bar.
 * Initialize sets the bar and a first tooltip, then wires the buttons and the streams; from there
 * changes reach the view through their handlers. Energy can arrive with a flying spark, the bet
 * and new picks choose the tooltip, and the timer brings up a countdown now and then. On entering
 * a machine the greeting waits for its turn, so the bet is read again when it is shown. The
 * installer binds the config, the view and this controller.
 */
#include "app/features/blast/BlastConfigs.h"
#include "app/features/blast/BlastUtils.h"
#include "app/features/blast/IBlastManager.h"
#include "app/features/blast/indicators/BlastMachineIndicator.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/IBetService.h"
#include "app/machine/state/IStateManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/core/Clock.h"
#include "runtime/streams/Installer.h"

namespace App {

// Keeps the energy bar in step with the event and the bet, and chooses its tooltips.
class BlastMachineIndicatorController : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void FollowButtons();
    void Play(std::string_view trigger);
    void OnEnergy(float progress);
    void OnPicks(int64_t turns);
    void OnTick(int64_t seconds);
    void OnMachineEntered();
    void Greet(bool tellsWhatToCollect);
    void ShowEnergy() { _view->SetProgress(_blastManager->EnergyProgress.Value()); }
    void ShowCountdown();
    void ShowCurrentTooltip();
    void UpdateBetTooltips();
    bool IsMachineSeen() const { // what comes before waits for its turn
        return _slotMachineManager->HasMachineFullyFinishedLoading().Value() || _providersManager->IsOpen.Value();
    }
    bool IsBetLow() const { return _betService->CurrentBet().Value() < _blastManager->MinBet.Value(); }

    Injected<IBlastManager> _blastManager;
    Injected<BlastMachineIndicator> _view;
    Injected<BlastIndicatorConfig> _config;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IStateManager> _stateManager;
    Injected<IBetService> _betService;
    Injected<IProvidersManager> _providersManager;
    Injected<Turns> _turns;

    // Seconds left on the event's timer when the countdown last came up, not a moment in time, and
    // the picks last heard of.
    int64_t _lastCountdownShown = 0, _picks = 0;
    std::optional<double> _entryTime; // of the machine before
    float _progress = 0;
    SerialSubscription _greeting;
};

class BlastIndicatorInstaller : public Installer {
    void InstallBindings(Container& container) override {
        container.BindInstance(_config);
        container.BindInstance(*_indicator);
        container.Bind<BlastMachineIndicatorController>();
    }

    Asset<BlastIndicatorConfig> _config;
    Ref<BlastMachineIndicator> _indicator;
};

EXPOSE(BlastIndicatorInstaller, Installer, _config, _indicator)

namespace {

constexpr double PauseAfterBuy = 3; // seconds
constexpr float AlmostFull = 0.9999f;

}

void BlastMachineIndicatorController::Initialize() {
    using Controller = BlastMachineIndicatorController;
    IBlastManager& blast = *_blastManager;
    ShowEnergy();
    // Seeded with what the bar shows, so that the first OnEnergy compares with a real value and
    // not with 0.
    _progress = blast.EnergyProgress.Value();
    for (const auto& tooltip : _view->Tooltips())
        tooltip->AutoHideTime = _config->TooltipHideTime;
    // A tap reads CurrentTooltip without a null check, so one is chosen before the buttons are
    // followed.
    _view->SetCurrentTooltip<BlastInfoTooltip>();
    FollowButtons();
    // The first value is skipped: the bar has it already, and no energy was won for it.
    blast.EnergyProgress.Skip(1).Subscribe(*this, &Controller::OnEnergy);
    blast.IsEnergyProgressBlocked.Subscribe(*this, [this](bool blocked) { _view->SetProgressBlocked(blocked); });
    blast.MinBet.Subscribe(*this, &Controller::UpdateBetTooltips);
    blast.ExtraTurns.Subscribe(*this, &Controller::OnPicks);
    blast.Timer.Subscribe(*this, &Controller::OnTick);
    _betService->CurrentBet().Subscribe(*this, &Controller::UpdateBetTooltips);
    _slotMachineManager->MachineOpened().Subscribe(*this, &Controller::OnMachineEntered);
    _providersManager->OnOpen.Subscribe(*this, &Controller::ShowEnergy);
}

void BlastMachineIndicatorController::FollowButtons() {
    _view->OnInfoButtonClick.Subscribe(*this, [this] { Play(IBlastManager::PlayBITriggerSlot); });
    _view->OnClick.Subscribe(
        *this, [this] { _view->CurrentTooltip->IsVisible() ? _view->CurrentTooltip->Hide() : ShowCurrentTooltip(); });
    _view->OnTripleClick.Subscribe(*this, [this] { _blastManager->ToggleTestPanel(); });
    BlastInfoTooltip& info = *_view->GetTooltip<BlastInfoTooltip>();
    info.OnPlayClick.Subscribe(*this, [this] { Play(IBlastManager::PlayBITriggerTooltip); });
    // The first tap buys at once; more taps within the next 3 seconds are dropped, so a double tap
    // does not buy twice.
    info.OnBuyClick.ThrottleFirst(PauseAfterBuy).Subscribe(*this, [this] { _blastManager->Buy(); });
}

void BlastMachineIndicatorController::Play(std::string_view trigger) {
    _blastManager->LogPlayButtonBi(trigger);
    _blastManager->Play();
}

void BlastMachineIndicatorController::OnEnergy(float progress) {
    // The exchange runs as the lambda is made, not when the spark lands: _progress is up to date
    // even if apply comes late or not at all.
    auto apply = [this, progress, before = std::exchange(_progress, progress)] {
        _view->SetProgress(progress);
        // From 0.5 to 0.7 only the bar moves; from 0.9 to 0.1, or from a full bar, the tooltip
        // comes too.
        if (before > AlmostFull || progress < before) ShowCurrentTooltip();
    };
    const GameState state = _stateManager->GameCurrentState().Value();
    if (state == GameState::VelmoraMachine && _slotMachineManager->HasMachineFullyFinishedLoading().Value())
        _view->AnimateGettingEnergy(Bound(*this, apply));
    else if (state == GameState::ProviderMachine)
        apply();
}

void BlastMachineIndicatorController::OnPicks(int64_t turns) {
    _view->UpdateWonPicks(turns);
    // Standing left of &&, the exchange stores the count even while no machine is seen. Going from
    // 3 to 5 picks can show the tooltip, from 5 to 4 cannot.
    if (turns > std::exchange(_picks, turns) && IsMachineSeen()) _view->ShowTooltip<BlastInfoTooltip>();
}

void BlastMachineIndicatorController::OnTick(int64_t seconds) {
    _view->SetTimer(seconds);
    if (seconds > 0 && BlastUtils::IsTimeToShowTimer(seconds, _lastCountdownShown)) ShowCountdown();
}

void BlastMachineIndicatorController::ShowCountdown() {
    // Reads the timer itself, because OnMachineEntered calls this without a number of seconds.
    _lastCountdownShown = _blastManager->Timer.Value();
    _view->ShowTimer();
    _view->SetTimer(_lastCountdownShown);
}

void BlastMachineIndicatorController::ShowCurrentTooltip() {
    if (!_view->CurrentTooltip->IsVisible()) _view->ShowTooltip(_view->CurrentTooltip.Get());
}

void BlastMachineIndicatorController::UpdateBetTooltips() {
    BlastRaiseBetTooltip& raiseBet = *_view->GetTooltip<BlastRaiseBetTooltip>();
    raiseBet.SetMinBet(_blastManager->MinBet.Value());
    _view->UpdateBet(_betService->CurrentBet().Value(), _blastManager->MinBet.Value());
    if (IsBetLow() && IsMachineSeen()) return _view->ShowTooltip<BlastRaiseBetTooltip>();
    // Reached with a sufficient bet, or with no machine in sight: the info tooltip is then what a
    // tap opens.
    raiseBet.Hide();
    _view->SetCurrentTooltip<BlastInfoTooltip>();
}

void BlastMachineIndicatorController::OnMachineEntered() {
    // Empty at the first machine, which makes both cooldowns count as passed.
    const auto before = std::exchange(_entryTime, Time::Now());
    auto hasPassed = [&](float cooldown) { return !before || Time::Now() - *before > cooldown; };
    ShowEnergy(); // as the machine's door has told it
    if (hasPassed(_config->TimerFirstEnterShowCooldown)) ShowCountdown();
    // hasPassed refers to a local, so its result is computed now and stored in the callback, which
    // may run after this method has returned.
    _turns->ShowCard(*this, "the blast",
                     IsBetLow() ? fmt::format("a bet of {}", _blastManager->MinBet.Value()) : "picks",
                     [this, tells = hasPassed(_config->CollectTooltipCooldown)] { Greet(tells); });
}

void BlastMachineIndicatorController::Greet(bool tellsWhatToCollect) {
    if (tellsWhatToCollect) {
        // The next tooltip is chosen only when this one hides, by the bet of that moment.
        _view->ShowTooltip<BlastCollectTooltip>();
        // A frame later: it also hides to make room for another.
        _greeting = _view->CurrentTooltip->OnHide.Take(1).DelayFrames().Subscribe(
            *this, &BlastMachineIndicatorController::UpdateBetTooltips);
        return;
    }
    _view->UpdateBet(_betService->CurrentBet().Value(), _blastManager->MinBet.Value());
    IsBetLow() ? _view->ShowTooltip<BlastRaiseBetTooltip>() : _view->ShowTooltip<BlastInfoTooltip>();
}

}
