/*
 * Keeps the latest data of the daily missions in one shared property and asks for new data
 * whenever the player leaves a machine. Answers reach the property through the response
 * subscription, whoever sent the request.
 */
#include "app/core/start/Services.h"

#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"

namespace App {

namespace {

class DailyRushDataManager : public IDailyRushDataManager, public IInitializable, public Owner {
public:
    void Initialize() override {
        _responses->OnReceived().Subscribe(*this, [this](const DailyAndGoldRushResponse& response) {
            // An answer with an error leaves the last good data in place.
            if (!response.Error) DailyRushData.Set(response.Data);
        });
        // Spins push only their progress, and the lobby is to show what they have finished.
        _slotMachineManager->IsInMachine().Skip(1).WhereEquals(false).Subscribe(*this, [this] {
            // Nothing is asked while no data has come yet or when the last data was empty.
            if (DailyRushData.Value() && !DailyRushData.Value()->IsEmpty()) _requestService->GetDailyAndGoldRush();
        });
    }

private:
    Injected<IResponseService<DailyAndGoldRushResponse>> _responses;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IRequestService> _requestService;
};

}

REGISTER_SERVICE(App, DailyRushDataManager, IDailyRushDataManager)

}
