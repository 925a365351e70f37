// The coin store: six offers, the player's rank, and the free coins that wait there.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/features/store/PurchaseButton.h"
#include "app/features/store/StoreLine.h"
#include "app/net/data/StoreDataManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/widgets/NumberAnimator.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

class IAudioManager;
class IBalanceManager;
class IBIManager;
class IMiniGamesManager;
class IPlayerProfileManager;
class IPopupManager;
class IPurchaseManager;
class IRequestService;
class PurchaseEvents;
struct IAdsManager;
struct IConfigsManager;
struct SmartfoxConnectionState;

class StoreScreen : public ScreenBase {
public:
    // These values are compared with the badge number sent by the server, so their order is part
    // of the protocol: MostPopular must stay 1 and BestValue 2.
    enum class FlameStatus { Empty, MostPopular, BestValue, SpecialOffer };
    enum class BonusBanner { BonusReady, ComeBackTomorrow, BonusUnavailable };

    void InitScreen() override;
    void ScreenDisplayed() override;
    bool CanClose() const override;
    void UnloadScreen(bool forceClose) override;
    // Ends what hangs on _whileOpen. UnloadScreen calls it too, so it may run more than once for
    // one visit.
    void CloseStore() { _whileOpen.EndOwned(); }
    void RememberPurchase() { _purchaseMade = true; } // so that leaving brings no offer

    // The index counts from zero and is the same for the line and its offer. Calls during a
    // purchase or before the offers are shown are ignored.
    void PurchaseLine(int index);
    void BonusCollectClicked();
    // Ends a collection, so it belongs after OnBonusCollected has begun one.
    void IncreaseCoinBalance(NumberAnimator& balance);

private:
    void RequestItems();
    void ShowOffers();
    void ShowBackground(const std::string& url);
    void ShowRank();
    void ShowLine(StoreLine& line, const StoreDataResponse_Offer& offer);
    void ShowBalance();
    void RenewOffersAfterPopups();

    void SetUpSidePanel();
    void SetUpBonus();
    void ShowBanner(BonusBanner banner);
    void StartCountdown(int64_t seconds);
    void OnBonusCollected(const StoreBonusCollectResponse& bonus);

    Injected<IBIManager> _biManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IAudioManager> _audioManager;
    Injected<IConfigsManager> _configsManager;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<StoreBonusCollectResponse>> _bonusResponses;
    Injected<IResponseService<StoreDataResponse>> _itemsResponses;
    Injected<IPlayerProfileManager> _profileManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<IStoreDataManager> _storeData;
    Injected<IAdsManager> _adsManager;
    Injected<IPurchaseManager> _purchaseManager;
    Injected<PurchaseEvents> _purchaseEvents;
    Injected<IPopupManager> _popupManager;
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<SmartfoxConnectionState> _connectionState;

    Ref<Image> _rankRing, _background;
    std::vector<std::shared_ptr<Sprite>> _rankPictures; // tier 1 first
    std::shared_ptr<Sprite> _mostPopularBadge, _bestValueBadge;
    Ref<Text> _rankText, _levelText, _bonusTotalText, _countdownText, _balanceText;
    Ref<CanvasGroup> _stall;
    // Line i shows offer i, so the order here must agree with the index that each line's button
    // passes to PurchaseLine.
    std::vector<Ref<StoreLine>> _lines;
    Ref<SceneObject> _freeBonusPanel, _rewardedAdsPanel, _collectBanner, _comeBackBanner, _collectedBanner,
        _noMoneyNote;
    std::vector<Ref<PurchaseButton>> _collectButtons;
    Ref<Animator> _coinAnimator;

    // Subscriptions, delays and the countdown are tied to this owner rather than to the screen
    // object, so they can end as soon as the store closes.
    Owner _whileOpen;
    Countdown _countdown;
    // _initialized drops back to false after a verified purchase, while _purchaseMade stays true
    // once set. The other two cover a single purchase or collection at a time.
    bool _initialized = false, _purchaseMade = false, _purchaseInProgress = false, _isCollecting = false;
};

}
