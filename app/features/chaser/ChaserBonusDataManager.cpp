/*
 * Listens for the server's bonus info answers and publishes their data through the ChaserBonusData
 * property, where the rest of the chaser picks it up.
 */
#include "app/core/start/Services.h"

#include "app/features/chaser/IChaserBonusDataManager.h"
#include "app/net/responses/IResponseService.h"

namespace App {

namespace {

class ChaserBonusDataManager : public IChaserBonusDataManager, public IInitializable, public Owner {
    void Initialize() override {
        _responses->OnReceived().Subscribe(*this, [this](const ChaserBonusInfoResponse& answer) {
            // An answer with an error leaves the last good data standing.
            if (!answer.Error) ChaserBonusData.Set(answer.Data);
        });
    }

    Injected<IResponseService<ChaserBonusInfoResponse>> _responses;
};

}

REGISTER_SERVICE(App, ChaserBonusDataManager, IChaserBonusDataManager)

}
