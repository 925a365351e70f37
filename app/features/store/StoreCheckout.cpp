/*
 * Buys an offer, celebrates a success with a popup, and then brings the server's data up to date.
 * Buy reports the result to its caller first and only then opens the popup, whose claim and hide
 * handlers both start the refresh. The refresh is a routine that waits until popups have been
 * quiet for a few tests before it sends its requests. _refresh holds the one routine that may be
 * waiting.
 */
#include "app/features/store/StoreCheckout.h"

#include "app/core/start/Bindings.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseSuccessSettings.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/core/Log.h"

namespace App {

using NumberExtensions::FormatWithCommas;

namespace {

constexpr int FramesBetweenTests = 5, CalmTests = 3;

}

void BindStoreCheckout(Container& services) {
    services.Bind<StoreCheckout>();
}

void StoreCheckout::Buy(const StoreDataResponse_Offer& offer, std::function<void(bool)> onResult) {
    // The offer is captured by value, because the caller's reference may be gone when the purchase
    // ends.
    _purchaseManager->Buy({offer.ProductID, offer.Signature, fmt::format("{}", offer.Price),
                           FormatWithCommas(offer.CoinsValue), Bound(*this, [this, offer, onResult](bool success) {
                               onResult(success);
                               if (success) Celebrate(offer);
                           })});
}

void StoreCheckout::Celebrate(const StoreDataResponse_Offer& offer) {
    Log::Info("Purchasing: store purchase successful. Coins:{} VIP: {}", FormatWithCommas(offer.CoinsValue),
              offer.VipPoints);
    auto bought = std::make_shared<PurchaseSuccessSettings>();
    bought->CoinsAmount = offer.CoinsValue;
    bought->VipPoints = offer.VipPoints;
    // Without a known tier, Vip keeps the default of the settings.
    if (const auto& tier = _profileManager->TierInfo.Value()) bought->Vip = tier->CurrentTier;
    bought->OnClaim = Bound(*this, &StoreCheckout::RefreshServerData);
    bought->OnHide = bought->OnClaim; // who closes it uncollected has the points and the tier all the same
    // Handed over with the settings, so that the popup does not announce the same coins a second
    // time.
    bought->Coins = _floatingBalance->Expect(offer.CoinsValue, "PURCHASE SUCCESS");
    _popupManager->ShowPopup("PurchaseSuccessPopup", bought);
}

void StoreCheckout::RefreshServerData() {
    // Collecting and then hiding calls this twice; stopping the first routine keeps the requests
    // from being sent twice if it is still waiting.
    _refresh.Stop();
    _refresh = StartRoutine(*this, RefreshWhenCalm());
}

Routine StoreCheckout::RefreshWhenCalm() {
    // Each test comes after a wait of 5 frames, so the requests go out after 15 frames at the
    // earliest. Calm tests are added up and need not follow each other: calm, busy, calm, calm
    // ends after the fourth test, at 20 frames.
    for (int passed = 0; passed < CalmTests; passed += IsCalm())
        co_await Frames(FramesBetweenTests);
    _requestService->GetPromoBoxes();
    _profileManager->UpdateCurrencies();
}

bool StoreCheckout::IsCalm() const {
    return !_activePopup->IsActivePopup() && !_crmManager->IsPendingPopup() &&
           !_crmManager->IsProcessingPopups.Value() && !_crmManager->IsWaitingForResponse.Value();
}

}
