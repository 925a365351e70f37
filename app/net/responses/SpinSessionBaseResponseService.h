// The server's answers to spins.
#pragma once

#include "app/net/models/SpinSessionResponse.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

class IFtueManager;
class IPopupManager;
class ISlotMachineManager;

class SpinSessionBaseResponseService final : public BaseResponseService<SpinSessionResponse> {
public:
    SpinSessionBaseResponseService();

    // The reels have to stop without a result, and the bet comes back.
    const Observable<Unit>& OnSpinFailed() const { return _spinFailed; }

private:
    bool InterruptNotification(const SpinSessionResponse& response) override;
    void OnUnreadable() override { Fail(); }
    void Fail();

    Subject<> _spinFailed;
    Injected<IPopupManager> _popupManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IFtueManager> _ftueManager;
};

}
