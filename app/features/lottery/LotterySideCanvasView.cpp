/*
 * Switches the lottery's part of the machine screen on and off and passes values to its tooltips,
 * finding each by type and leaving out quietly any that the scene does not have.
 */
#include "app/features/lottery/LotterySideCanvasView.h"

#include "app/core/texts/NumberExtensions.h"

namespace App {

EXPOSE(LotterySideCanvasView, Component, _indicatorPanel, _indicator, _tooltips, _ticketWinningPanel)

LotteryTooltip* LotterySideCanvasView::Tooltip(LotteryTooltipType type) const {
    for (auto& tooltip : _tooltips)
        if (tooltip->Type() == type) return tooltip.Get();
    return nullptr;
}

void LotterySideCanvasView::ShowFeature(bool show) {
    // Lottery data may come often; an unchanged state ends here.
    if (_indicatorPanel->IsActive() == show) return;
    _indicatorPanel->SetActive(show);
    _indicatorPanel->Parent()->SetActive(show);
    if (show) return;
    // Runs on hiding alone, so no tooltip or ticket animation carries on into the next showing.
    CloseAllTooltips();
    _ticketWinningPanel->Stop();
}

void LotterySideCanvasView::SetRaiseYourBetTooltipMinBetText(double minBet) {
    // A cast of null is null, so this one test covers both a missing tooltip and one of another
    // class.
    if (auto* tooltip = dynamic_cast<LotteryRaiseYourBetTooltip*>(Tooltip(LotteryTooltipType::RAISE_YOUR_BET)))
        tooltip->SetMinBet("MIN BET: " + NumberExtensions::FormatWithThousandsSuffix(minBet));
}

void LotterySideCanvasView::UpdateScaleBarFill(float fraction) {
    if (auto* tooltip = dynamic_cast<LotteryScaleBarToolTip*>(Tooltip(LotteryTooltipType::SCALE_BAR)))
        tooltip->SetFillAmount(fraction);
}

void LotterySideCanvasView::CloseAllTooltips() {
    for (auto& tooltip : _tooltips)
        tooltip->Hide();
}

}
