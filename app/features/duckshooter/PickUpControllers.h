// They count the shots that hit, and say whether the picking goes on.
#pragma once

#include "app/features/duckshooter/DuckShooterEvents.h"

namespace App {

// Hears no hits until Init is called. A subclass decides in CheckPickUps whether a hit was the
// last.
class BasePickUpController : public Owner {
public:
    void Init() {
        EventsManager::Instance().Subscribe(CommonGameEvents::OnShoot, *this, &BasePickUpController::CheckPickUps);
    }

protected:
    virtual void CheckPickUps() = 0;
    void StopPickingUp() {
        EventsManager::Instance().Publish(GlobalTargetEvents::OnStopSelectingTargets);
        // Once picking has stopped, a late hit must not be counted or stop it again.
        EventsManager::Instance().Unsubscribe(CommonGameEvents::OnShoot, *this, &BasePickUpController::CheckPickUps);
    }
};

class SinglePickUpController : public BasePickUpController {
    void CheckPickUps() override { StopPickingUp(); }
};

class SeveralPickUpsController : public BasePickUpController {
public:
    // Has to be set before the first hit, since the initial 0 would end the picking there.
    void SetPickUpsNumber(int64_t picks) { _picksNumber = picks; }

private:
    void CheckPickUps() override {
        // With 3 picks, the first two hits leave 2 and 1 and go on; the third leaves 0 and stops.
        if (--_picksNumber <= 0) return StopPickingUp();
        EventsManager::Instance().Publish(CommonGameEvents::OnContinuePicking);
    }

    int64_t _picksNumber = 0;
};

}
