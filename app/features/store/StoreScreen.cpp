/*
 * Runs the coin store from opening to closing: it asks the server for offers, fills the lines,
 * passes purchases on and plays the free bonus. Requests go out through RequestItems, and a good
 * answer leads to ShowOffers, which reads the data from _storeData. A purchase, a collected bonus
 * or a finished countdown ends in another request, so the screen follows the server instead of
 * guessing the new state. Three flags hold this together: one blocks closing and a second
 * purchase, one blocks buying before offers are shown, and one keeps balance and side panel still
 * while coins fly.
 */
#include "app/features/store/StoreScreen.h"

#include "app/core/config/ConfigsManager.h"
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/ads/IAdsManager.h"
#include "app/features/crm/CrmTrigger.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/features/purchases/PurchaseSuccessSettings.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace App {

using NumberExtensions::FormatWithCommas;

EXPOSE(StoreScreen, ScreenBase, _rankRing, _background, _rankPictures, _mostPopularBadge, _bestValueBadge, _rankText,
       _levelText, _bonusTotalText, _countdownText, _balanceText, _lines, _freeBonusPanel, _rewardedAdsPanel, _stall,
       _collectBanner, _comeBackBanner, _collectedBanner, _noMoneyNote, _collectButtons, _coinAnimator, PurchaseLine,
       BonusCollectClicked)
ANIMATION_NEEDS(StoreScreen, "_coinAnimator", Trigger("start"), Call("IncreaseCoinBalance"))

// What the coins' animation calls when they reach the balance.
class CoinAnimationBalance : public Component {
public:
    // Brings the animation's event back to the screen, which cannot end the collection begun in
    // OnBonusCollected without it.
    void IncreaseCoinBalance() { _storeScreen->IncreaseCoinBalance(*_numberAnimator); }

private:
    Ref<StoreScreen> _storeScreen;
    Ref<NumberAnimator> _numberAnimator;
};
EXPOSE(CoinAnimationBalance, Component, _storeScreen, _numberAnimator, IncreaseCoinBalance)

namespace {

// InitScreen adds this key and ShowOffers marks it ready, so the awaiter has something to wait for
// until the first offers are in place.
const std::string OffersKey = "OnStoreInitialized";
// Indexed by tier minus one: tier 1 is Bronze and tier 7 is Black Diamond. _rankPictures has to
// keep the same order.
constexpr std::array<std::string_view, 7> RankNames{"Bronze",  "Silver",  "Gold",         "Platinum",
                                                    "Emerald", "Diamond", "Black Diamond"};
constexpr int64_t LongestBonusText = 1'000'000'000'000;
constexpr double ArrivalTime = 0.4;
constexpr float BalanceRoll = 1, CollectedStay = 1.2f, PauseAfterRefusal = 3; // seconds
constexpr int64_t CountdownGrace = 2;                                         // so that the server's time is up too

void Click() {
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
}

}

// --- it comes and goes

void StoreScreen::InitScreen() {
    EventsManager::Instance().Publish(NotificationNames::StopSpin, false);
    _noMoneyNote->SetActive(!Store::TakesMoney);
    // Without this a failed purchase would leave the store impossible to close and its lines dead.
    _purchaseEvents->OnPurchaseFail.Subscribe(_whileOpen, [this] { _purchaseInProgress = false; });
    // A verified purchase counts even if the result callback of Buy has not told of it, and it
    // makes the shown offers stale.
    _purchaseEvents->OnPurchaseVerificationCompleted.Where([](auto& verdict) { return verdict.Success; })
        .Subscribe(_whileOpen, [this] {
            RememberPurchase();
            RenewOffersAfterPopups();
        });
    RequestItems();
    // The first value is skipped because the request just above already serves the opening. Later
    // logins ask again.
    _connectionState->LoginState.Skip(1).WhereEquals(LoginState::LoggedIn).Subscribe(_whileOpen, [this] {
        RequestItems(); // an answer may have gone down with the connection
    });
    AssetAwaiter.AddAsset(OffersKey);
    _bonusResponses->OnReceived().Subscribe(
        _whileOpen, [this](const StoreBonusCollectResponse& bonus) { OnBonusCollected(bonus); });
    // The answer only tells success from refusal here. A refusal is followed by a new request
    // after three seconds, and so on until an answer is good or the store closes.
    _itemsResponses->OnReceived().DelayFrames().Subscribe(_whileOpen, [this](const StoreDataResponse& items) {
        if (!items.Error) return ShowOffers();
        After(_whileOpen, PauseAfterRefusal, [this] { RequestItems(); });
    });
    _profileManager->TierInfo.Subscribe(_whileOpen, [this] { ShowRank(); });
    _balanceManager->CurrentBalance().DelayFrames().Subscribe(_whileOpen, [this] { ShowBalance(); });
}

void StoreScreen::ScreenDisplayed() {
    ScreenBase::ScreenDisplayed();
    // The offers may arrive before or after this moment. ShowOffers leaves the side panel alone
    // until the screen is displayed, so whichever comes second sets it up with full data.
    SetUpSidePanel();
    _stall->SetBlocksTouches(false); // a tap while it comes was meant for something else, and must not buy
    After(_whileOpen, ArrivalTime, [this] { _stall->SetBlocksTouches(true); });
}

// A refusal lasts until the result of Buy or OnPurchaseFail clears the flag.
bool StoreScreen::CanClose() const {
    if (_purchaseInProgress) Log::Info("Store can't be closed while in the middle of purchase flow!");
    return !_purchaseInProgress;
}

void StoreScreen::UnloadScreen(bool forceClose) {
    ScreenBase::UnloadScreen(forceClose);
    // Subscriptions and timers end before the bet event goes out, so none of them works on a
    // screen that is leaving. A forced close stops after that event: no click, no analytics and no
    // request for an exit popup.
    CloseStore();
    EventsManager::Instance().Publish(NotificationNames::AdjustBetIndex, true);
    if (forceClose) return;
    Click();
    _biManager->SendUserEvent(BiCommands::CloseStore);
    if (!_purchaseMade) _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::exit_buy_page_no_purchase));
}

// --- offers

void StoreScreen::RequestItems() {
    _requestService->SendExtensionRequest(ServerCommands::GetStoreItems);
}

// Runs after each answer without an error, thus also after a purchase, a collected bonus or a new
// login. Whatever it sets must bear being set again.
void StoreScreen::ShowOffers() {
    _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::open_buy_page));
    ShowBackground(_storeData->CustomStoreBackgroundUrl.Value());
    _levelText->SetText(fmt::format("Coin Store Level: {}", _profileManager->Level.Value()));
    ShowRank();
    const auto& offers = _storeData->StoreData.Value();
    for (std::size_t i = 0; i < _lines.size(); ++i) {
        _lines[i]->Object().SetActive(i < offers.size());
        if (i < offers.size()) ShowLine(*_lines[i], offers[i]);
    }
    AssetAwaiter.MarkAsReady(OffersKey);
    // Set once the lines are filled, so that a tapped index means the offer the player sees.
    _initialized = true;
    if (IsDisplayed()) SetUpSidePanel();
}

// The store opens also when its picture cannot be loaded.
void StoreScreen::ShowBackground(const std::string& url) {
    // An address without "http", an empty one included, leaves the present background and gives
    // the awaiter nothing to wait for.
    if (url.find("http") == url.npos) return;
    AssetAwaiter.AddAsset(url);
    _imageDownloadManager->LoadImage(url, _background,
                                     Bound(*this, [this, url](const std::string&) { AssetAwaiter.MarkAsReady(url); }));
}

void StoreScreen::ShowRank() {
    const auto& tier = _profileManager->TierInfo.Value();
    // A missing tier or tier 0 wraps round to the largest size_t, so the upper bounds below reject
    // it too. Tier 7 gives place 6, the last name, and tier 8 gives 7, which is out of range and
    // hides the ring.
    const auto place = std::size_t(tier ? tier->CurrentTier : 0) - 1;
    const bool isKnown = place < RankNames.size() && place < _rankPictures.size();
    _rankRing->Object().SetActive(isKnown);
    if (!isKnown) return Log::Info("incorrect user level in store response");
    _rankText->SetText(RankNames[place]);
    _rankRing->SetSprite(_rankPictures[place]);
}

void StoreScreen::ShowLine(StoreLine& line, const StoreDataResponse_Offer& offer) {
    const std::string price = _purchaseManager->GetPrice(offer.ProductID);
    std::shared_ptr<Sprite> badge;
    // The server's number is compared with the enum's value: 1 and 2 bring a badge, and other
    // numbers leave it null.
    if (offer.BadgeIndex == int64_t(FlameStatus::MostPopular)) badge = _mostPopularBadge;
    if (offer.BadgeIndex == int64_t(FlameStatus::BestValue)) badge = _bestValueBadge;
    // The price text from the purchase manager is preferred. When it is empty, the offer's own
    // price is shown in dollars, so 4.99 becomes "$4.99".
    line.Init(FormatWithCommas(offer.CoinsValue), fmt::format("+<b>{}</b>\nVIP Points", offer.VipPoints),
              price.empty() ? fmt::format("${}", offer.Price) : price, badge);
}

void StoreScreen::ShowBalance() {
    // During a collection the new balance may already be known, but showing it would give away the
    // sum before the coins arrive. IncreaseCoinBalance calls this again at the end.
    if (!_isCollecting) _balanceText->SetText(FormatWithCommas(_balanceManager->CurrentBalance().Value()));
}

void StoreScreen::PurchaseLine(int index) {
    const auto& offers = _storeData->StoreData.Value();
    // A negative index turns into a huge size_t and is refused together with those past the end.
    if (_purchaseInProgress || !_initialized || std::size_t(index) >= offers.size()) return;
    // Set before Buy, so that a result arriving during that very call can still clear it.
    _purchaseInProgress = true;
    Log::Info("Store item #{} was clicked.", index);
    _biManager->SendUserEvent(fmt::format("{}{}", BiCommands::StoreOfferClick, index));
    _biManager->SendBIEvent(BiCommands::PurchaseInProgress);
    Click();
    const StoreDataResponse_Offer& offer = offers[index];
    auto goods = std::make_shared<PurchaseSuccessSettings>();
    goods->CoinsAmount = offer.CoinsValue;
    goods->VipPoints = offer.VipPoints;
    auto onResult = [this](bool success) {
        // Or-ing keeps an earlier success: one purchase followed by a failed one still counts as a
        // visit with a purchase.
        _purchaseMade |= success;
        _purchaseInProgress = false;
    };
    _purchaseManager->Buy({.ProductId = offer.ProductID,
                           .GeneratedKey = offer.Signature,
                           .Price = fmt::format("{}", offer.Price),
                           .CoinsAmount = FormatWithCommas(offer.CoinsValue),
                           .OnResult = Bound(*this, onResult),
                           .Goods = std::move(goods)});
}

// The key of what was bought is used up: who paid with it again would get nothing. Thanks that have stepped aside for
// their game come back only after the store.
void StoreScreen::RenewOffersAfterPopups() {
    // Refuses purchases with the old keys until ShowOffers has put new offers in place.
    _initialized = false;
    When(
        _whileOpen,
        [this] {
            // The request waits while a popup is queued or the thanks are on screen. A running
            // minigame overrides both, since waiting for thanks that return after the store would
            // keep its lines locked.
            const bool isAnyThere =
                _popupManager->IsWaitingPopup() || _popupManager->IsProcessingPopup("PurchaseSuccessPopup");
            return !isAnyThere || _miniGamesManager->IsMinigameActive();
        },
        [this] { RequestItems(); });
}

// --- the free bonus

void StoreScreen::SetUpSidePanel() {
    if (_isCollecting) return;
    // An ad takes the place of the free bonus, but only if both the server's data and the ads SDK
    // have one.
    const bool hasAd = _storeData->IsAdAvailable.Value() && _adsManager->IsAdAvailableOnSDK.Value();
    _rewardedAdsPanel->SetActive(hasAd);
    _freeBonusPanel->SetActive(!hasAd);
    if (!hasAd) SetUpBonus();
}

void StoreScreen::SetUpBonus() {
    // This runs again with fresh data, and the old countdown would go on writing over the new
    // text.
    _countdown.Stop();
    const int64_t timeLeft = _storeData->StoreBonusTimeLeft.Value();
    const auto& coins = _storeData->StoreBonusCoinBonus.Value();
    if (coins)
        _bonusTotalText->SetText(
            OV_NumberToStringUtils::ToRoundedStringFormat(Saturating::Whole(*coins), LongestBonusText));
    // The bonus is ready when its time is up and its size is known. Time 0 without a size shows
    // the come-back banner with "a while" and no countdown; 3600 seconds left shows the same
    // banner and starts one.
    if (timeLeft <= 0 && coins) {
        for (auto& button : _collectButtons)
            button->MakeButtonInteractable();
        return ShowBanner(BonusBanner::BonusReady);
    }
    ShowBanner(BonusBanner::ComeBackTomorrow);
    _countdownText->SetText("a while");
    if (timeLeft > 0) StartCountdown(timeLeft);
}

void StoreScreen::ShowBanner(BonusBanner banner) {
    _collectBanner->SetActive(banner == BonusBanner::BonusReady);
    _comeBackBanner->SetActive(banner == BonusBanner::ComeBackTomorrow);
    _collectedBanner->SetActive(banner == BonusBanner::BonusUnavailable);
}

void StoreScreen::StartCountdown(int64_t seconds) {
    // With 60 seconds left it counts from 62. A remainder of 62 is shown as 60, and 2, 1 and 0 are
    // all shown as zero. At 0 the server is asked, and its answer decides whether the bonus is
    // ready.
    _countdown.Start(_whileOpen, Saturating::Sum(seconds, CountdownGrace), [this](int64_t left) {
        _countdownText->SetText(Utils_TimeFormatting::ToDaytime(double(std::max(left - CountdownGrace, int64_t(0)))));
        if (left > 0) return;
        Log::Info("Store bonus is now ready!!!");
        RequestItems();
    });
}

void StoreScreen::BonusCollectClicked() {
    // Nothing changes on screen yet: the coins start only when the server's answer reaches
    // OnBonusCollected.
    _requestService->SendExtensionRequest(ServerCommands::CollectStoreBonus);
}

void StoreScreen::OnBonusCollected(const StoreBonusCollectResponse& bonus) {
    if (_isCollecting) return;
    // A refusal or an empty bonus suggests that the shown state is out of date, so profile and
    // store data are both fetched anew.
    if (bonus.Error || bonus.CoinBonus <= 0) {
        _requestService->GetProfileData();
        return RequestItems();
    }
    // From here the balance text and side panel stand still. The flag is cleared by
    // IncreaseCoinBalance alone, so the animation started below has to reach its event of that
    // name.
    _isCollecting = true;
    _biManager->SendUserEvent(BiCommands::StoreBonusClicked);
    if (const auto& sounds = _configsManager->GenericAudioConfig) _audioManager->PlayOneShot(sounds->ClaimCoins);
    ShowBanner(BonusBanner::BonusUnavailable);
    _coinAnimator->SetTrigger("start");
}

void StoreScreen::IncreaseCoinBalance(NumberAnimator& balance) {
    balance.AnimateTo(_balanceManager->PreviousBalance().Value(), _balanceManager->CurrentBalance().Value(), true,
                      BalanceRoll);
    // Asked at once, while the collected banner is still up. An answer within the 1.2 seconds is
    // stored and used by the last step below; a later one sets up the panel itself through
    // ShowOffers.
    RequestItems();
    // The stay of 1.2 seconds must be longer than the roll of 1 second, or ShowBalance would write
    // the final number over a balance still rolling.
    After(_whileOpen, CollectedStay, [this] {
        _isCollecting = false;
        ShowBalance();
        SetUpSidePanel();
    });
}

}
