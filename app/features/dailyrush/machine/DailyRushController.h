// Chooses the mission that is shown beside a machine, and hands the spins' progress to its indicator.
#pragma once

#include "app/features/chaser/IChaserBonusDataManager.h"
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/features/dailyrush/machine/DailyRushIndicator.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Turns.h"

namespace App {

struct SpinEndModel;

class DailyRushController : public Component {
public:
    void OnClaimClick();
    int CountClaimableMissions() const;

    // An indicator can be chosen and yet closed, so both are asked.
    bool IsActive() const { return _currentIndicator && _currentIndicator->IsOpen(); }
    bool IsAllMissionsCompleted() const { return Data().IsAllMissionsCompleted(); }
    // Tells whether the data has missions left to do; it does not look at what is on screen.
    bool IsIndicatorActive() const { return !Data().IsEmpty() && !IsAllMissionsCompleted(); }

    // Chosen by ShowMission. The indicator also writes to it, marking it ready to collect once its
    // progress is complete.
    MissionPtr CurrentDailyMission;
    bool IsOnHold = false; // a spin has ended, and its round goes on

private:
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;
    void OnMachineLoopEnd(const SpinEndModel& spin);
    void OnMissionCollected(const DailyRushCollectResponse& reply);

    const DailyAndGoldRushData& Data() const { return *_currentDailyRushServerReply; }
    void ReceiveDailyRushInfo(const std::shared_ptr<DailyAndGoldRushData>& data);
    void ChooseIndicator();
    void ShowMission();
    void Use(DailyRushIndicator* indicator); // none: both are hidden

    void UpdateDailyRushProgress(const DailyMissionProgress& progress);
    Routine ApplyAfterSpin();
    void UpdateProgress(const DailyMissionProgress& progress);

    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Injected<IChaserBonusDataManager> _chaserBonusDataManager;
    Injected<IResponseService<DailyRushCollectResponse>> _collectResponses;
    Injected<IResponseService<DailyMissionProgress>> _progressResponses;
    Injected<IPopupManager> _popupManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<Turns> _turns;
    // _currentIndicator is one of the two indicators, or null when there are no missions, so it is
    // checked before use.
    Ref<DailyRushIndicator> _indicator, _currentIndicator;
    Ref<DailyRushBonusIndicator> _bonusIndicator;

    // Never null: it starts empty, and a missing reply is replaced by an empty one.
    std::shared_ptr<DailyAndGoldRushData> _currentDailyRushServerReply = std::make_shared<DailyAndGoldRushData>();
    Utc _newMissionsTime;
    bool _isFirstTimeOpen = true;
    DailyMissionProgress _currentDailyMissionProgress;
    // Holds progress from its arrival until UpdateProgress applies it, either after the spin or on
    // disabling.
    std::optional<DailyMissionProgress> _notHandledProgress;
    // The choice that waits for a hold to end; stopped whenever a new one is made.
    TimerHandle _choice;
    RoutineHandle _progressWait, _opening;
};

}
