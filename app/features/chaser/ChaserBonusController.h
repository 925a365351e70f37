// The chaser bonus beside a machine: it is there while a mission is open, and hands its data to the indicator.
#pragma once

#include "app/features/chaser/IChaserBonusDataManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Container.h"

namespace App {

class ChaserBonusIndicator;

class ChaserBonusController : public Component {
public:
    bool IsIndicatorActive() const { return _dataManager->IsIndicatorActive.Value(); }
    bool IsChaserBonusCompleted() const { return _chaserBonusServerReply && _chaserBonusServerReply->IsFinished(); }
    const Property<bool>& IsOnHold() const { return _dataManager->IsOnHold; } // data waits, and claims are ignored
    void OnClaimClick(); // the popup of the daily missions collects it
    void ShowDailyRush();

    std::shared_ptr<ChaserBonusMissionData> ChaserMission;

private:
    using Data = std::shared_ptr<ChaserBonusData>;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnData(const Data& data);
    void Hold(const Data& data);
    Routine WaitWhileOnHold();
    Routine Receive(Data data);
    Routine TakeProgress(DailyMissionProgress progress);
    void OnMissionCollected();

    Injected<IPopupManager> _popupManager;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<ChaserBonusCollectResponse>> _collectResponses;
    Injected<IResponseService<DailyMissionProgress>> _progressResponses;
    Injected<IChaserBonusDataManager> _dataManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<Turns> _turns;

    Ref<ChaserBonusIndicator> _indicator;
    Data _chaserBonusServerReply;
    bool _isFirstTimeOpen = true;
    RoutineHandle _receiving, _progressing, _opening;
};

}
