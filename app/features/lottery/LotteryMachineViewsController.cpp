/*
 * Ties the lottery's side canvas to the open machine by listening to the lottery data, the bet and
 * the spins. A change in the data runs through OnLotteryData to ActivateFeature, which shows or
 * hides the canvas and refreshes what stands on it. A new bet updates the indicator and scale bar,
 * then opens a tooltip at once or asks for a turn to do so. A finished spin hands its ticket total
 * to HandleWonTickets. The handlers share _bet, where zero means no bet known, and _tickets, the
 * last total taken in.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/SessionModel.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "app/features/lottery/LotterySideCanvasView.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/IBetService.h"
#include "app/machine/session/SpinEndModel.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Turns.h"

namespace App {

using enum LotteryTooltipType;

// Whether the lottery shows in the open machine, whether the bet earns tickets, and which tooltip opens when.
class LotteryMachineViewsController : public Component {
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

    bool IsMachineParticipateLottery(std::string_view machine) const;
    bool IsFeatureActive() const;
    bool IsIndicatorEnabled() const;
    // May be null. IsMachineParticipateLottery tests it, so a true IsFeatureActive proves it set;
    // check that before following the pointer.
    LotteryData* Lottery() const { return _lotteryDataManager->LotteryData.Value().get(); }

    void OnLotteryData();
    void ActivateFeature(bool active);
    void EnableIndicator(bool enable);
    void UpdateScaleBarFill();
    void OnBetChanged(double bet);
    void TellOfBet();
    void IntroduceBet();
    void ShowTooltip(LotteryTooltipType type);
    void OnIndicatorClicked();
    void OnInfoButtonClicked();
    void OnUserSpinEnded(const SpinEndModel& spin);
    void HandleWonTickets(int64_t total);
    void OnCollectedTicketsIndicatorTextChanged(int64_t tickets);

    Injected<IPopupManager> _popupManager;
    Injected<SlotMachineModel> _slotMachineModel;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IBIManager> _biManager;
    Injected<IBetService> _betService;
    Injected<ILotteryController> _lotteryController;
    Injected<ILotteryDataManager> _lotteryDataManager;
    Injected<Turns> _turns;
    Ref<LotterySideCanvasView> _sideCanvasView;

    static constexpr LotteryTooltipType _tooltipsOpenOrder[] = {PRIZE_POOL, COUNTDOWN_TO_DRAWING};
    // Because it starts at PRIZE_POOL, the first click on an enabled indicator opens
    // COUNTDOWN_TO_DRAWING, and clicks alternate from there.
    LotteryTooltipType _tooltipLastOpened = PRIZE_POOL;
    bool _spinning = false;
    bool _isSpinOutdated = false; // its lottery has been drawn while it was shown
    double _bet = 0;
    // Compared with a spin's total to skip one that has been handled already.
    int64_t _tickets = 0;
    // Owns what OnEnable subscribes and the cards asked of _turns, so that OnDisable can end them
    // together.
    Owner _whileEnabled;
};

EXPOSE(LotteryMachineViewsController, Component, _sideCanvasView)

void LotteryMachineViewsController::Start() {
    // The scale bar's tooltip has no info button, so the cast yields null for it and it is passed
    // over.
    for (auto& tooltip : _sideCanvasView->Tooltips())
        if (auto* withButton = dynamic_cast<LotteryTooltipWithInfoButton*>(tooltip.Get()))
            withButton->SetInfoButtonClickListener(*this, [this] { OnInfoButtonClicked(); });
    _sideCanvasView->Indicator().SetButtonListener(*this, [this] { OnIndicatorClicked(); });
    // Owned by the component and not by _whileEnabled, so OnDisable does not end it. Setting the
    // bet to zero makes the next machine's first bet count as an introduction instead of a choice
    // by the player.
    _slotMachineManager->IsInMachine().WhereEquals(false).Subscribe(*this, [this] {
        _bet = 0;
        _sideCanvasView->CloseAllTooltips(); // they speak of that machine's bet
    });
}

void LotteryMachineViewsController::OnEnable() {
    // A spin's end may have gone unheard while disabled, and a flag left true would block clicks
    // on the indicator.
    _spinning = false;
    _lotteryDataManager->LotteryData.Subscribe(_whileEnabled, [this] { OnLotteryData(); });
    _lotteryController->IsLotteryActive.Subscribe(_whileEnabled, [this] { OnLotteryData(); });
    _betService->CurrentBet().Subscribe(_whileEnabled, [this](double bet) { OnBetChanged(bet); });
    EventsManager& events = EventsManager::Instance();
    // Cleared as a new spin sets out, because its tickets belong to the lottery running now.
    events.Subscribe(NotificationNames::OnUserSpinEnded_BeforeRequest, _whileEnabled,
                     [this](bool) { _isSpinOutdated = false; });
    events.Subscribe(NotificationNames::OnUserSpinEnded, _whileEnabled,
                     [this](const SpinEndModel& spin) { OnUserSpinEnded(spin); });
    events.Subscribe(NotificationNames::LotteryCurrentTicketsChanged, _whileEnabled,
                     [this](int64_t tickets) { OnCollectedTicketsIndicatorTextChanged(tickets); });
}

void LotteryMachineViewsController::OnDisable() {
    _whileEnabled.EndOwned();
}

bool LotteryMachineViewsController::IsMachineParticipateLottery(std::string_view machine) const {
    using Utils_Strings::Trimmed;
    // Names are trimmed on both sides, so surrounding spaces do not matter, but case does. Without
    // lottery data no machine takes part.
    return Lottery() && std::any_of(Lottery()->Machines.begin(), Lottery()->Machines.end(),
                                    [&](auto& one) { return Trimmed(one.Name) == Trimmed(machine); });
}

bool LotteryMachineViewsController::IsFeatureActive() const {
    return _lotteryController->IsLotteryActive.Value() && _slotMachineManager->IsInMachine().Value() &&
           IsMachineParticipateLottery(_slotMachineModel->MachineClientName);
}

bool LotteryMachineViewsController::IsIndicatorEnabled() const {
    // The order matters: the first test guarantees that Lottery() is set. A bet equal to the
    // minimum is enough, so 3000 against a MinBet of 3000 enables the indicator.
    return IsFeatureActive() && _betService->CurrentBet().Value() >= Lottery()->MinBet;
}

void LotteryMachineViewsController::OnLotteryData() {
    // Two flags must agree here, the controller's inside IsFeatureActive and the one in the data
    // itself.
    ActivateFeature(IsFeatureActive() && Lottery()->IsLotteryActive);
}

void LotteryMachineViewsController::ActivateFeature(bool active) {
    _sideCanvasView->ShowFeature(active);
    // Stands before the early return because an ended lottery normally arrives with active false.
    // The |= keeps the mark when a new lottery starts during the same spin, so the old lottery's
    // total is not written over the new count.
    _isSpinOutdated |= !_lotteryController->IsLotteryActive.Value();
    if (!active) return;
    // Becomes the baseline, so a later spin reporting the same total is ignored.
    _tickets = Lottery()->CurrentTickets;
    OnCollectedTicketsIndicatorTextChanged(_tickets);
    _sideCanvasView->SetRaiseYourBetTooltipMinBetText(Lottery()->MinBet);
    if (_bet == 0) return; // the machine has not told its bet yet
    UpdateScaleBarFill();
    EnableIndicator(IsIndicatorEnabled());
}

void LotteryMachineViewsController::EnableIndicator(bool enable) {
    _sideCanvasView->EnableIndicator(enable);
    // OnBetChanged calls the view directly and not this method, or a bet too low would be
    // introduced here and then told of again there.
    if (!enable) IntroduceBet();
}

void LotteryMachineViewsController::UpdateScaleBarFill() {
    const double most = _betService->MaxBet();
    // The test avoids dividing by a zero maximum. A bet of 1500 with a maximum of 5000 fills 0.3
    // of the bar.
    _sideCanvasView->UpdateScaleBarFill(most > 0 ? float(_betService->CurrentBet().Value() / most) : 0);
}

void LotteryMachineViewsController::OnBetChanged(double bet) {
    // Stored even when the feature is inactive, so that ActivateFeature finds a bet if the lottery
    // starts later.
    const double before = std::exchange(_bet, bet);
    if (before == bet || !IsFeatureActive()) return;
    _sideCanvasView->EnableIndicator(IsIndicatorEnabled());
    UpdateScaleBarFill();
    // Going from 0 to 3000 on entering is the machine's own bet and gets introduced; 3000 to 3100
    // after loading is the player's doing and is answered at once.
    const bool isPlayersChoice = before != 0 && _slotMachineManager->HasMachineFullyFinishedLoading().Value();
    isPlayersChoice ? TellOfBet() : IntroduceBet();
}

void LotteryMachineViewsController::TellOfBet() {
    ShowTooltip(IsIndicatorEnabled() ? SCALE_BAR : RAISE_YOUR_BET);
}

void LotteryMachineViewsController::IntroduceBet() {
    const std::string news = IsIndicatorEnabled() ? "tickets" : fmt::format("a bet of {}", Lottery()->MinBet);
    // TellOfBet is passed as a callback and looks at the bet when it runs, so a bet changed in the
    // meantime still gets the right tooltip.
    _turns->ShowCard(_whileEnabled, "the lottery", news, [this] { TellOfBet(); });
}

void LotteryMachineViewsController::ShowTooltip(LotteryTooltipType type) {
    _biManager->SendUserEvent(BiCommands::LotteryIndicatorShown);
    // Hiding the others in the same pass keeps one tooltip out at a time; if the wanted one is out
    // already, Show merely restarts its hiding timer.
    for (auto& tooltip : _sideCanvasView->Tooltips())
        tooltip->Type() == type ? tooltip->Show() : tooltip->Hide();
}

void LotteryMachineViewsController::OnIndicatorClicked() {
    _biManager->SendUserEvent(BiCommands::LotteryIndicatorClicked);
    if (_spinning) return;
    // A click with a tooltip in view closes it and opens nothing.
    for (auto& tooltip : _sideCanvasView->Tooltips())
        if (tooltip->IsVisible()) return tooltip->Hide();
    if (!IsIndicatorEnabled()) return ShowTooltip(RAISE_YOUR_BET);
    // The comparison serves as the index: true gives 1, COUNTDOWN_TO_DRAWING, and false gives 0,
    // PRIZE_POOL.
    _tooltipLastOpened = _tooltipsOpenOrder[_tooltipLastOpened == _tooltipsOpenOrder[0]];
    ShowTooltip(_tooltipLastOpened);
}

void LotteryMachineViewsController::OnInfoButtonClicked() {
    _biManager->SendUserEvent(BiCommands::LotteryIndicatorInfoPopupClicked);
    _popupManager->ShowOnce("LotteryInfoPopup");
}

void LotteryMachineViewsController::OnUserSpinEnded(const SpinEndModel& spin) {
    // The event also comes with IsFinished false; that closes the tooltips and blocks clicks until
    // a finished one follows.
    _spinning = !spin.IsFinished;
    if (_spinning) return _sideCanvasView->CloseAllTooltips();
    HandleWonTickets(spin.LotteryTicketsWon);
}

void LotteryMachineViewsController::HandleWonTickets(int64_t total) {
    if (total == 0 || total == _tickets || _isSpinOutdated || !IsFeatureActive()) return;
    _tickets = total;
    // Takes the gain against the stored count while replacing that count in the shared lottery
    // data: with 40 stored and a total of 55, won is 15.
    const int64_t won = Saturating::Difference(total, std::exchange(Lottery()->CurrentTickets, total));
    _biManager->SendUserEvent(BiCommands::LotteryUserWonTickets);
    auto showTotal = Bound(*this, [this, total] { OnCollectedTicketsIndicatorTextChanged(total); });
    // A total no higher than the stored count has no gain to animate, so the text is set right
    // away; otherwise the animation gets showTotal to call.
    if (won <= 0) return showTotal();
    _sideCanvasView->TicketWinningPanel().RunWinningTicketsAnimation(won, showTotal);
}

void LotteryMachineViewsController::OnCollectedTicketsIndicatorTextChanged(int64_t tickets) {
    // Changes the text alone and leaves _tickets as it was.
    _sideCanvasView->Indicator().SetCollectedTicketsText(tickets);
}

}
