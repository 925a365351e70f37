/*
 * Shows and hides two tips on signals and keeps the text lines of each at one common size. Awake
 * connects the signals, gathers the lines into two groups and starts with both tips hidden. A
 * line's auto size serves as a mark that it has received new text; when the whole group is marked,
 * MatchTextSize evens out the sizes and clears the marks for the next round.
 */
#include "engine/hud/widgets/ToolTips.h"

#include "engine/core/signals/BetTip.h"
#include "engine/core/signals/MaxBetTip.h"
#include "engine/core/signals/Paytable.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(ToolTips, Component, maxBetToolTipObj, maxBetTip1, maxBetTip2, maxBetTip3, betToolTipObj, betToolTipArrows,
       betTip1, betTip2)

namespace {

void Show(const Ref<SceneObject>& object, bool show) {
    if (object) object->SetActive(show);
}

}

void ToolTips::Awake() {
    using namespace Project;
    auto& hub = SignalHub::Global();
    hub.AddListener<MaxBetTip::ActivatePanelSignal>(*this, [this] { Show(maxBetToolTipObj, true); });
    hub.AddListener<BetTip::ActivatePanelSignal>(*this, [this] { Show(betToolTipObj, true); });
    hub.AddListener<BetTip::DeactivatePanelSignal>(*this, [this] { Show(betToolTipObj, false); });
    hub.AddListener<BetTip::ActivateUpArrowsSignal>(*this, [this](bool show) { Show(betToolTipArrows, show); });
    hub.AddListener<Project::SpinButtonManager::SpinButtonDownEvent>(*this, &ToolTips::HideTips);
    hub.AddListener<Paytable::ActivatePanelSignal>(*this, &ToolTips::OnPaytableOpened);
    // The exchange empties hiddenTip, so closing the paytable again brings nothing back. With no
    // tip to restore, Show does nothing.
    hub.AddListener<Paytable::DeactivatePanelSignal>(*this, [this] { Show(std::exchange(hiddenTip, {}), true); });

    _maxBetLines = {maxBetTip1, maxBetTip2, maxBetTip3};
    _betLines = {betTip1, betTip2};
    ShowLineOn<MaxBetTip::MaxBetToolTip1Signal>(maxBetTip1, _maxBetLines);
    ShowLineOn<MaxBetTip::MaxBetToolTip2Signal>(maxBetTip2, _maxBetLines);
    ShowLineOn<MaxBetTip::MaxBetToolTip3Signal>(maxBetTip3, _maxBetLines);
    ShowLineOn<BetTip::BetToolTip1Signal>(betTip1, _betLines);
    ShowLineOn<BetTip::BetToolTip2Signal>(betTip2, _betLines);
    HideTips();
}

// The listener keeps references to both arguments, so they must be members of this component and
// not locals of the caller.
template <class S>
void ToolTips::ShowLineOn(const Ref<Text>& line, const Lines& group) {
    if (!line) return;
    line->SetAutoSize(false);
    SignalHub::Global().AddListener<S>(*this, [&line, &group, fullSize = line->FontSize()](const std::string& text) {
        if (!line) return;
        // The last round may have left the line smaller, so it starts again from its full size.
        line->SetFontSize(fullSize);
        line->SetAutoSize(true);
        line->SetText(text);
        MatchTextSize(group);
    });
}

// Once every line of a tip has its new text, all take the size of the one that needs the smallest.
void ToolTips::MatchTextSize(const Lines& group) {
    float smallest = std::numeric_limits<float>::max();
    for (auto& line : group) {
        if (!line) continue;
        // This line still waits for its text, so the group is left as it is until the next signal.
        if (!line->HasAutoSize()) return;
        smallest = std::min(smallest, line->FontSize());
    }
    for (auto& line : group) {
        if (!line) continue;
        // With sizes 30, 24 and 28 all lines end at 24. Auto size goes off first, so that it
        // doesn't compete with the size set here.
        line->SetAutoSize(false);
        line->SetFontSize(smallest);
    }
}

void ToolTips::HideTips() {
    Show(maxBetToolTipObj, false);
    Show(betToolTipObj, false);
}

void ToolTips::OnPaytableOpened() {
    // A tip that isn't showing is passed over, so closing the paytable won't reveal one that was
    // hidden before.
    for (auto& tip : {betToolTipObj, maxBetToolTipObj})
        if (tip && tip->IsActive()) hiddenTip = tip;
    Show(hiddenTip, false);
}

}
