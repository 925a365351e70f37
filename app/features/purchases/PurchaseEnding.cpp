/*
 * Follows up on verified purchases: each successful verdict has the currencies and promo boxes
 * requested anew, while Celebrate shows the thanks when the buyer was still waiting.
 */
#include "app/features/purchases/PurchaseEnding.h"

#include "app/core/start/Services.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

REGISTER_SERVICE(App, PurchaseEnding)

PurchaseEnding::PurchaseEnding() = default;
PurchaseEnding::~PurchaseEnding() = default;

void PurchaseEnding::Initialize() {
    _events->OnPurchaseVerificationCompleted.Where([](auto& verdict) { return verdict.Success; })
        .Subscribe(*this, [this] {
            _profileManager->UpdateCurrencies();
            _requestService->GetPromoBoxes();
        });
}

// The goods must not be null; AwaitResult checks that before it calls. They are filled in place,
// so others who share them see the changes.
void PurchaseEnding::Celebrate(std::shared_ptr<PurchaseSuccessSettings> goods) {
    if (const auto& tier = _profileManager->TierInfo.Value()) goods->Vip = tier->CurrentTier;
    // Has to be set before the popup opens, as the goods are handed over there.
    goods->Coins = _floatingBalance->Expect(goods->CoinsAmount, "PURCHASE SUCCESS");
    _popupManager->ShowPopup("PurchaseSuccessPopup", std::move(goods));
}

}
