// All of the lottery that stands in a machine.
#pragma once

#include "app/features/lottery/LotteryIndicator.h"
#include "app/features/lottery/LotteryTooltips.h"

namespace App {

class LotterySideCanvasView : public Component {
public:
    // Follows the Ref without a test, so the indicator must be bound in the scene.
    LotteryIndicator& Indicator() const { return *_indicator; }
    const std::vector<Ref<LotteryTooltip>>& Tooltips() const { return _tooltips; }
    // Returns the first match, so a second tooltip of the same type would never be reached through
    // it.
    LotteryTooltip* Tooltip(LotteryTooltipType type) const; // none when it has none
    LotteryTicketWinningPanel& TicketWinningPanel() const { return *_ticketWinningPanel; }

    void ShowFeature(bool show);
    void SetRaiseYourBetTooltipMinBetText(double minBet);
    void UpdateScaleBarFill(float fraction);
    void EnableIndicator(bool enable) { _indicator->SetEnable(enable); }
    void CloseAllTooltips();

private:
    // Gives the winning panel its indicator, which has to happen before the first tickets are
    // animated.
    void Start() override { _ticketWinningPanel->Init(*_indicator); }

    Ref<SceneObject> _indicatorPanel;
    Ref<LotteryIndicator> _indicator;
    std::vector<Ref<LotteryTooltip>> _tooltips;
    Ref<LotteryTicketWinningPanel> _ticketWinningPanel;
};

}
