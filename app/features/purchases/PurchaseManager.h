// The server's side of purchases: which products there are, and its verdicts. It sells nothing by itself.
#pragma once

#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/features/purchases/PurchaseResponses.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

class PurchaseManager : public IPurchaseManager, public IInitializable, public Owner {
public:
    void Initialize() override;
    void Buy(PurchaseParams) override {}
    std::string GetPrice(std::string_view) const override { return {}; }

protected:
    Injected<PurchaseEvents> _events;
    Injected<IRequestService> _requestService;
    std::vector<std::string> _availableProductIds; // none before the server has named them

private:
    void AskForProducts();
    void OnVerification(const VerifyPurchasingResponse& answer);

    Injected<IResponseService<VerifyPurchasingResponse>> _verifyResponses;
    Injected<IResponseService<GetInAppProductsResponse>> _productsResponses;
    Injected<SmartfoxConnectionState> _connectionState;
};

}
