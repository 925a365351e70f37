/*
 * Passes the server's lottery messages on to the rest of the app: the state as a property that
 * keeps its last value, the results of a draw as a command.
 */
#include "app/core/start/Services.h"

#include "app/features/lottery/ILotteryDataManager.h"
#include "app/features/lottery/LotteryController.h"
#include "app/net/responses/IResponseService.h"

namespace App {

class LotteryDataManager : public ILotteryDataManager, public IInitializable, public Owner {
public:
    void Initialize() override {
        _infoResponses->OnReceived().Subscribe(*this, [this](const LotteryInfoResponse& info) {
            // A failed answer leaves the last good state in place, so running clocks are not
            // disturbed.
            if (!info.Error) LotteryData.Set(info.Data);
        });
        _resultsResponses->OnReceived().Subscribe(*this, [this](const LotteryResultsResponse& results) {
            // Subscribers such as LotteryController read the results without a null check, so an
            // empty answer must stop here.
            if (results.Data) LotteryResults.Execute(results.Data);
        });
    }

private:
    Injected<IResponseService<LotteryInfoResponse>> _infoResponses;
    Injected<IResponseService<LotteryResultsResponse>> _resultsResponses;
};

REGISTER_SERVICE(App, LotteryDataManager, ILotteryDataManager)

}
