// The way to the store, with a gift on it while the store's bonus waits.
#pragma once

#include "app/lobby/tophud/HudButton.h"
#include "app/net/data/StoreDataManager.h"
#include "runtime/animation/AnimationPlayer.h"

namespace App {

class StoreButton : public HudButton {
public:
    void UpdateBonusState(int64_t secondsLeft);
    void SetStoreBonusActive(bool active) { _bonusObject->SetActive(active); }

protected:
    void OnEnable() override { UpdateBonusState(_storeDataManager->StoreBonusTimeLeft.Value()); }
    void Update() override;

private:
    void OnWinAnimating(bool isAnimating);

    Injected<IStoreDataManager> _storeDataManager;

    Ref<SceneObject> _bonusObject;
    Ref<AnimationPlayer> _bonusIcon; // it keeps still while the machine celebrates
    TimerHandle _bonusTimer, _effectTimer;
    bool _previousIsAnimating = false, _skippedOnce = false;
};

}
