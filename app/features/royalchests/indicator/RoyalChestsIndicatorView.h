// The chests beside a machine: which of the indicator's parts is seen when.
#pragma once

#include "app/features/royalchests/indicator/RoyalChestsIndicatorWidgets.h"
#include "app/ui/stage/Turns.h"

namespace App {

// Holds the indicator's five widgets, and starts the win and receive flows as routines whose
// handles are kept in _winFlow and _receivingFlow.
class RoyalChestsIndicatorView : public Component {
public:
    void Init();
    void SetLocked(bool locked, int unlockLevel);
    void ShowChestsPanel();
    void HideChestsPanel();
    void ShowTrayIsFull();
    void UpdateChestData(const SharedChest& chest);
    void AddChest(const SharedChest& chest);
    void StartChestWinFlow(const RoyalChestData& chest);
    void StartChestReceivingFlow(const SharedChest& chest);
    void StartClaimFlow(const std::string& id);

private:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;
    void Introduce(); // in its turn
    void ShowWhatIsThere();
    void OnIconClick();
    void OpenAtTap();
    // The chest is taken by value, so the routine owns its copy and does not depend on the
    // reference that StartChestWinFlow was given once it has been suspended.
    Routine Win(RoyalChestData chest);
    Routine Receive(SharedChest chest);
    // Both conditions are needed: a panel that is no longer visible but still playing its hide
    // animation is not away yet.
    bool IsPanelAway() const { return !_chestsPanel->IsVisible.Value() && !_chestsPanel->IsAnimating.Value(); }

    // Tooltips and badge.
    void Process();
    void ChooseTooltip();
    void EndCallForCollected();
    void ShowTimer(const SharedChest& chest);
    // The list comes in by mutable reference, so that one method can serve both the active and the
    // claim list.
    void RaiseBadgeOnce(std::vector<std::string>& raisedFor, const std::string& id);

    Injected<RoyalChestsManager> _manager;
    Injected<Turns> _turns;
    Ref<RoyalChestsIndicatorIcon> _icon;
    Ref<RoyalChestsIndicatorIconTooltip> _iconTooltip;
    Ref<RoyalChestsIndicatorTooltip> _tooltip;
    Ref<RoyalChestsIndicatorChestsPanel> _chestsPanel;
    Ref<RoyalChestsIndicatorWonPanel> _wonPanel;

    bool _receivingChest = false, _winningChest = false, _isLocked = false;
    // Chests are remembered by id rather than by pointer, so nothing here keeps a chest alive.
    std::string _newReceivedChest, _updatedChest, _calledChest; // ids
    std::vector<std::string> _redDotShowedActiveChests, _redDotShowedClaimChests;
    Owner _whileEnabled, _tooltipWaits;
    RoutineHandle _winFlow, _receivingFlow;
};

}
