/*
 * Runs one promotional popup from its appearance to its closing and carries out what its button
 * offers. Init takes a model and resets the flags, Show brings the popup in, and OnButtonClick
 * lets a tap through to FollowLink, which either closes the popup and leads elsewhere or starts a
 * collect or a purchase that keeps it open until an answer comes. Closing goes through ClosePopup,
 * which may fade first, and ends in Hide, where open waits are dropped and the listeners told. The
 * object is used again for later models, so Init has to come before Show.
 */
#include "app/features/crm/CrmPopup.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/platform/PermissionsManager.h"
#include "app/features/ads/IAdsManager.h"
#include "app/features/crm/CrmTexts.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/IPopupEventsManager.h"
#include "app/features/crm/templates/BaseTemplateData.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/accounts/IFacebookAuthManager.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/dialogs/RateUsPopupSettings.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/data/Format.h"
#include "runtime/data/NumberText.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"

namespace App {

namespace {

constexpr float PopTime = 0.32f, FadeTime = 0.3f, PopScale = 0.6f;
constexpr double BonusPatience = 3; // seconds without coins, after which there is a way out
constexpr std::string_view DeepLinkCodeKey = "deeplink_code";
constexpr const char* LogTag = "CRM POPUP";

bool HasBenefit(const OV_CRMPopupModel& model, eExtraBenefitType type) {
    // AllBenefits returns a new vector at each call, so both iterators must come from this one
    // copy.
    const auto all = model.AllBenefits();
    return std::any_of(all.begin(), all.end(), [type](auto& benefit) { return benefit.ExtraBenefitType == type; });
}

}

EXPOSE(CrmPopup, Component, _canvasGroup, _closeButtonImg, _collectPosition, _template, _showSound, ClosePopup)

void CrmPopup::Init(CrmPopupModelPtr model) {
    PopupModel = std::move(model);
    _buttonAlreadyActivated = _isClosing = PurchaseInProgress = PurchaseCompleted = false;
    const auto& missed = _bonusManager->Missed();
    // Kept as a copy when the missed bonus belongs to this popup, so that CollectBonus and
    // FlyBonus can still recognise it after the manager's value has changed.
    _shownBonus = missed && missed->PopupId == PopupModel->PopupID ? missed : std::nullopt;
    _closeButtonImg->SetActive(PopupModel->HasCloseButton);
    _template->SetUp(*this);
}

void CrmPopup::Show() {
    _loadingManager->RemoveCrownLoading("CrmPopup OnPopupActivation");
    // ClosePopup can run before Show; the object is inactive then, so it hides at once and leaves
    // the flag set until the next Init. The loading sign above is taken away in either case.
    if (_isClosing) return; // its time had run out
    _canvasGroup->SetAlpha(1);
    Object().SetActive(true);
    _cover.Lay(*this, CoverKind::Promotion, PopupModel->PopupName);
    // Starts at 0.6 of its size and grows to 1 in 0.32 seconds; touches are let in when the tween
    // completes.
    Object().SetLocalScale(PopScale);
    _canvasGroup->SetBlocksTouches(false); // a tap while it comes was meant for something else
    Tween::Scale(Object(), 1, PopTime).SetEase(Ease::OutBack).OnComplete([this] {
        _canvasGroup->SetBlocksTouches(true);
    });
    EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent, {_showSound});
    _crmManager->ShowCRMDimmer();
    _popupEventsManager->PopupOpened(*this);
    _crmManager->OnPopupShow.Execute(this);
}

void CrmPopup::OnButtonClick(int32_t buttonIndex) {
    // The exchange comes last, so a tap that is refused for closing or a running purchase does not
    // use up the button. The first accepted tap sets the flag, and later ones stop here until
    // Init, Disconnected or OnPurchaseResult clears it.
    if (_isClosing || PurchaseInProgress || std::exchange(_buttonAlreadyActivated, true)) return;
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
    _biManager->SendUserEvent(BiCommands::CrmClick);
    FollowLink(buttonIndex);
    _popupEventsManager->ButtonClick(*this, std::to_string(buttonIndex));
}

void CrmPopup::ClosePopup() {
    // OnPurchaseResult clears this flag before it calls here; otherwise a finished purchase could
    // not close its popup.
    if (PurchaseInProgress) return Log::Info("Cannot Close Popup - Purchase In Progress...");
    // A second call during the fade ends here, so Hide and its notifications run once for a
    // showing.
    if (std::exchange(_isClosing, true)) return;
    // A player who was low on coins inside a machine and bought nothing gets the bet lowered;
    // PurchaseCompleted has to be set before closing to prevent that.
    if (!PurchaseCompleted && _slotMachineManager->IsInMachine().Value() &&
        PopupModel->HasTrigger(CrmTrigger::low_balance))
        EventsManager::Instance().Publish(NotificationNames::LowerToValidBet);
    if (Settings::Plain().Has(DeepLinkCodeKey)) {
        Settings::Plain().Delete(DeepLinkCodeKey);
        Log::Info("Deeplink Bonus cleared");
    }
    _biManager->SendUserEvent(BiCommands::CrmClose);
    EventsManager::Instance().Publish(NotificationNames::AdjustBetIndex, true);

    // With another popup waiting, or with this one not on screen, there is no fade: the template
    // is told 0 seconds and Hide runs before ClosePopup returns. Otherwise both take 0.3 seconds.
    const bool isAtOnce = _crmManager->IsPendingPopup() || !Object().IsActive();
    _template->OnHideStarted(isAtOnce ? 0 : FadeTime);
    if (isAtOnce) return Hide();
    Tween::Fade(*_canvasGroup, 0, FadeTime).OnComplete([this] { Hide(); });
}

void CrmPopup::ShowCloseButton() {
    _closeButtonImg->SetActive(true);
}

void CrmPopup::OnEnable() {
    _recoveryManager->RegisterDisconnection(*this);
}

void CrmPopup::OnDisable() {
    if (_recoveryManager) _recoveryManager->UnregisterDisconnection(*this);
}

// A gift that is still to be asked for comes by itself.
void CrmPopup::Disconnected() {
    // While the collect request is still unheard the button stays used, so a further tap cannot
    // ask for the same gift again. In other cases the player may tap once more.
    _buttonAlreadyActivated = _requestService->IsUnheard(ServerCommands::CollectBonus, "key");
}

void CrmPopup::Hide() {
    // Drops the bonus answer, the patience timer and the purchase verification, so that none of
    // them acts on the next model shown by this object.
    _collect.EndOwned();
    // The flag is still set if the collect request went out and FlyBonus has not run; no coins
    // will fly then, so the balance has to catch up without them.
    if (std::exchange(_awaitsBonus, false)) _balanceManager->CatchUp(); // the coins may be booked
    _template->CleanUp();
    Object().SetActive(false);
    _cover.Lift();
    _popupEventsManager->PopupClosed(*this);
    _crmManager->OnPopupHide.Execute(this);
    OnClose.Execute();
}

void CrmPopup::FollowLink(int32_t buttonIndex) {
    const OV_CRMPopupModel& model = *PopupModel;
    // Links that lead to another place use Leave, which also empties the queue; the browser,
    // further popups, ads and the notification question leave the queue alone. CollectBonus and
    // Purchase close later, when their result is known. An unknown link number ends in the default
    // branch, where the close button gives the player a way out.
    switch (model.ButtonLink) {
    case eButtonLinks::None:
        return ClosePopup();
    case eButtonLinks::GoToStore:
        Leave();
        return _screenManager->DisplayOnce("StoreScreen");
    case eButtonLinks::GoToLobby:
        Leave();
        return _lobbyManager->PrepareAndGoToLobby(false);
    case eButtonLinks::GoToMachine:
        Leave();
        return GoToMachine(model);
    case eButtonLinks::OpenBrowser:
        ClosePopup();
        return OpenBrowser(model.Data1);
    case eButtonLinks::FacebookConnect:
        Leave();
        _slotMachineManager->CloseMachine().Execute();
        return _facebookAuthManager->Connect();
    case eButtonLinks::RateUs:
        Leave();
        return RateUs(model);
    case eButtonLinks::ShowPopup:
        ClosePopup();
        return ShowPopups(model.Data1);
    case eButtonLinks::CollectBonus:
        return CollectBonus();
    case eButtonLinks::Purchase:
        return Purchase(buttonIndex);
    case eButtonLinks::GoToDiro:
        Leave();
        return _requestService->SendDiroGetRequest();
    case eButtonLinks::OpenDailyRush:
        Leave();
        return _popupManager->ShowOnce("DailyRushPopup");
    case eButtonLinks::WatchAd:
        WatchAd();
        return ClosePopup();
    case eButtonLinks::UpdateNotificationStatus:
        _permissionsManager->AskForNotificationPermissionFromPopup();
        return ClosePopup();
    default: // it leads nowhere
        return ShowCloseButton();
    }
}

void CrmPopup::Leave() {
    // Must come before ClosePopup, which asks whether a popup is pending to decide between fading
    // and hiding at once.
    _crmManager->ClearPopupsQueue();
    ClosePopup();
}

void CrmPopup::GoToMachine(const OV_CRMPopupModel& model) {
    if (model.Data1.empty() || model.Data2.empty())
        return Log::Error("Error: Can't move to slot room - machine name is null or empty.");
    // Data1 holds the machine's name and Data2 its id as text; text that gives no number becomes
    // id 0.
    const int64_t id = TextToInteger(model.Data2).value_or(0);
    const std::string key = CrmTexts::MachineKey(model.Data1);
    ILobbyStateController* lobby = _crmManager->LobbyStateController;
    // The lobby is scrolled before the assets are checked, so it moves even when the machine turns
    // out not to exist. Without a lobby both commands are left out.
    if (lobby) lobby->ScrollToMachine.Execute(id);
    // Either an asset with this key or one that carries it as a label is enough.
    if (!Assets::Exists(key) && Assets::FindByLabels({&key, 1}).empty())
        return Log::Error("Error: Can't move to slot room - machine with such name does not exist.");
    if (lobby) lobby->GoToMachine.Execute(id);
}

void CrmPopup::OpenBrowser(const std::string& url) {
    if (url.empty()) return;
    Log::Info("Open browser :: {}", url);
    Device::OpenUrl(url);
}

void CrmPopup::RateUs(const OV_CRMPopupModel& model) {
    auto settings = std::make_shared<RateUsPopupSettings>();
    // Popup 12 named "Spring" gives "12_Spring".
    settings->TriggerValue = fmt::format("{}_{}", model.PopupID, model.PopupName);
    _popupManager->ShowOnce("RateUsPopup", settings);
}

void CrmPopup::ShowPopups(std::string_view list) {
    if (list.empty()) return;
    const auto ids = CrmTexts::PopupIds(list);
    if (!ids) return Log::Error("Error: Could not display popup by id - 'data_1' parameter is invalid.");
    for (int32_t id : *ids)
        Log::Info("popup id to show :: {}", id);
    // One bad entry in the list has already ended the method, so no part of a broken list is
    // requested.
    _requestService->GetPopupsByIds(*ids);
}

void CrmPopup::WatchAd() {
    _adsManager->WatchAd();
    // Tied to the popup and not to _collect, because FollowLink closes the popup right after this
    // and Hide would end the wait before the ad is over.
    _adsManager->AdClosed.Take(1).Subscribe(*this, [this] { _requestService->GetPromoBoxes(); });
}

void CrmPopup::CollectBonus() {
    // The bonus this popup was opened for goes before whatever the manager holds now.
    const auto& missed = _shownBonus ? _shownBonus : _bonusManager->Missed();
    std::string key = PopupModel->BonusGeneratedKey;
    double coins = PopupModel->BonusCoins;
    // The model's own key wins, together with its coins. Without one, the missed bonus supplies
    // both key and amount; failing that, a fresh key is used with the model's coins. If there is
    // still no key, nothing is sent and the close button appears.
    if (key.empty() && missed) {
        key = missed->Key;
        coins = missed->Value.value_or(0);
    } else if (key.empty()) {
        key = _bonusManager->FreshBonusKey();
    }
    if (key.empty()) return ShowCloseButton();

    // After a lost connection the button can be tapped again, so the waits of the earlier try must
    // go first, or one answer would fly the coins twice.
    _collect.EndOwned();
    _awaitsBonus = true;
    // Subscribed before the request is sent, so that the answer cannot slip by. The amount that
    // flies is the one chosen above, not one taken from the response.
    _bonusResponses->OnReceived().Take(1).Subscribe(_collect, [this, coins, key] { FlyBonus(coins, key); });
    // After 3 seconds the player may leave, but the wait goes on: a later answer still flies the
    // coins if the popup is open.
    After(_collect, BonusPatience, [this] { ShowCloseButton(); });
    _requestService->SendCollectBonus(key);
}

// The player may have closed the popup when the coins land.
void CrmPopup::FlyBonus(double coins, std::string_view key) {
    _awaitsBonus = false;
    const auto& held = _bonusManager->Missed(); // a login may have told it since the tap
    // The second comparison covers a popup whose model has its own key: with model key "A" and
    // missed key "B", the bonus still counts as the missed one if this popup was shown for "B".
    const bool isMissed = held && (held->Key == key || (_shownBonus && _shownBonus->Key == held->Key));
    // The model is captured because the object may show another one by the time the coins land;
    // comparing the pointers keeps that newer popup open. The missed bonus is cleared before the
    // check that follows, so a new bonus is requested if no other is held.
    const auto onLanded = [this, isMissed, model = PopupModel] {
        if (isMissed) _bonusManager->ClearMissedBonus();
        if (!_bonusManager->Missed()) _bonusManager->RequestBonus(); // otherwise its popup is still to come
        _requestService->GetProfileData();
        if (model == PopupModel) ClosePopup();
    };
    _floatingBalanceManager->GiveCoins(_collectPosition->Position(), coins)
        .WithCallback(*this, onLanded)
        .WithCoinsPanel()
        .WithTint()
        .WithLogTag(LogTag)
        .Show();
    // Picks and tickets come with the same gift, so their data is asked for anew without waiting
    // for the coins to land.
    if (HasBenefit(*PopupModel, eExtraBenefitType::BlastPicks)) _requestService->GetBlastData();
    if (HasBenefit(*PopupModel, eExtraBenefitType::LotteryTickets)) _requestService->GetLotteryInfo();
}

void CrmPopup::Purchase(int32_t offerIndex) {
    // Without an offer for this button there is nothing to buy, so the tap closes the popup.
    if (offerIndex >= std::ssize(PopupModel->Offers)) return ClosePopup();
    const auto& offer = PopupModel->Offers[offerIndex];
    auto goods = std::make_shared<PurchaseSuccessSettings>();
    goods->CoinsAmount = offer.Value;
    goods->VipPoints = offer.VipPoints;
    goods->ExtraBenefits = PopupModel->AllBenefits();
    // Set before Buy, so that closing is already barred whenever the result comes.
    PurchaseInProgress = true;
    // The verdict may come when the player no longer waits for it.
    _purchaseEvents->OnPurchaseVerificationCompleted
        .Where([key = offer.Signature](auto& verdict) { return verdict.Success && verdict.Signature == key; })
        .DelayFrames()
        .Subscribe(_collect, [this] { OnPurchaseResult(true); });
    // Success can arrive through OnResult or through the verification above, whichever is first; a
    // second one does no harm to the closing, because ClosePopup lets one call through.
    _purchaseManager->Buy({.ProductId = offer.ProductID,
                           .GeneratedKey = offer.Signature,
                           .Price = FormatNumber(offer.Price),
                           .OnResult = Bound(*this, &CrmPopup::OnPurchaseResult),
                           .Goods = std::move(goods)});
}

void CrmPopup::OnPurchaseResult(bool succeeded) {
    // Both flags fall first: the one so that ClosePopup accepts the call, the other so that the
    // button works again after a failure.
    PurchaseInProgress = _buttonAlreadyActivated = false;
    if (!succeeded) return ShowCloseButton();
    PurchaseCompleted = true;
    ClosePopup();
}

}
