// The button that starts an ad, and the popup with its reward.
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/ads/CollectAdRewardResponse.h"
#include "app/features/ads/IAdsManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

class AdsView : public Component {
public:
    void WatchAd() {
        _adsManager->WatchAd();
        // Take(1) ends the subscription with the first closing. Keeping it in the one field
        // replaces that of an earlier press, so one closing does not ask for the promo boxes
        // twice.
        _closed = _adsManager->AdClosed.Take(1).Subscribe(*this, [this] { _requestService->GetPromoBoxes(); });
    }

private:
    Injected<IAdsManager> _adsManager;
    Injected<IRequestService> _requestService;
    SerialSubscription _closed;
};
EXPOSE(AdsView, Component, WatchAd)

class CollectAdRewardsPopup : public Popup {
public:
    using Settings = CollectAdRewardsPopupSettings;

    // Has to run before Show, which decides by the error message stored here, and before Collect,
    // which uses the coins.
    void Init(std::shared_ptr<PopupSettings> settings) override;
    void Show(std::function<void()> onComplete) override;
    void Collect();

private:
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IPopupManager> _popupManager;
    Ref<Text> CoinsText;
    Ref<Button> Btn;
    PendingCoins _coins;
    std::string _errorMessage;
};
EXPOSE(CollectAdRewardsPopup, Popup, CoinsText, Btn, Collect)

void CollectAdRewardsPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    // Settings of another type leave the popup without a text, coins or an error message.
    if (!own) return;
    _errorMessage = own->Rewards.ErrorMessage;
    // Leaves before any coins are expected, since a refused reward pays none.
    if (!_errorMessage.empty()) return;
    // An answer without a reward object counts as 0 coins, and the label then shows that.
    const int64_t coins = own->Rewards.Rewards ? own->Rewards.Rewards->Coins : 0;
    Log::Info("rewards.Coins = {}", coins);
    CoinsText->SetText(NumberExtensions::FormatWithCommas(coins));
    // For 0 coins nothing is expected and _coins stays empty, which is why Collect tests it before
    // it logs the amount.
    if (coins > 0) _coins = _floatingBalance->Expect(double(coins), "AD REWARD");
}

// A refused reward is never seen: the server's message comes in its place.
void CollectAdRewardsPopup::Show(std::function<void()> onComplete) {
    if (_errorMessage.empty()) return Popup::Show(std::move(onComplete));
    // Put off with a delay of 0, so that the popup is not closed from within its own Show.
    After(*this, 0, [this] {
        ClosePopup();
        _popupManager->ShowNote("Oops", _errorMessage, "Close");
    });
}

void CollectAdRewardsPopup::Collect() {
    // Comes first, so that a second press cannot start another flight of the same coins.
    Btn->SetInteractable(false);
    if (_coins) Log::Info("AdsManager - CollectAdRewardsPopup: collecting {}", Saturating::Whole(_coins.Amount()));
    _coins.Fly(Btn->Object().Position())
        .WithTint()
        .WithCoinsPanel()
        .WithCallback(*this, [this] { ClosePopup(); })
        .Show();
}

namespace {

// The sample has no error message, so it takes the normal way through Init and Show, with 25,000
// on the label.
const ViewSample sample("CollectAdRewardsPopup", [](Container& services) {
    auto settings = std::make_shared<CollectAdRewardsPopupSettings>();
    settings->Rewards.Rewards = Rewards{.Coins = 25'000};
    services.Resolve<IPopupManager>().ShowPopup("CollectAdRewardsPopup", settings);
});

}

}
