// Holds promotional popups back while something runs that must not be interrupted.
#pragma once

#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/OV_CRMPopupModel.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

#include <set>

namespace App {

class CRM_SystemController : public Component {
public:
    static inline Ref<CRM_SystemController> Instance; // the one that is enabled
    static void PushCRMPopup(CrmPopupModelPtr model); // needs an Instance

    void RefreshCRM(); // passes on what is held, unless it still has to wait
    bool IsWaiting() const;
    void RoomBonusStartOrEnd(bool start);
    void PersonalBonusStart(bool start);
    void SubscribeMachinesEvents();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    enum class Running { Popup, Spin, BigWin, RoomBonus, PersonalBonus, CommunityBonus, LevelUp, TierUp };

    void SubscribePopups();
    void OnPopup(const Component& popup, bool isShown);
    void OnSpin(bool runs);
    void OnFreeSpins(bool run);
    void Mark(Running what, bool runs);
    void OnChanged(bool hasStarted, double loopCheckDelay);

    std::vector<CrmPopupModelPtr> DelayedCRMpopups;
    std::set<Running> runningEvents;
    bool IsWaitingForSpin = false, IsWaitingForLevelUp = false, IsWaitingForTierUp = false;
    bool IsWaitingBigWin = false, IsWaitingMinigames = false, IsWaitingFreeSpin = false;
    Owner _popupSubscriptions, _loopChecks;
    Injected<IPopupVisibilityEvents> _popupVisibilityEvents;
    Injected<ICrmManager> _crmManager;
};

}
