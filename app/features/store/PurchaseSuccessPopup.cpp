// Thanks for a purchase and pays it out: the coins fly, then its mini games are played one after the other.
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/crm/CrmTrigger.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/purchases/PurchaseSuccessSettings.h"
#include "app/features/store/StoreScreen.h"
#include "app/net/models/MiniGameResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

using OV_NumberToStringUtils::ToRoundedStringFormat;

// One thing that a purchase has brought.
class BenefitTile : public Component {
public:
    Ref<Image> Logo;
    Ref<Text> Label;
};
EXPOSE(BenefitTile, Component, Logo, Label)

class PurchaseSuccessPopup : public Popup {
public:
    using Settings = PurchaseSuccessSettings;

    void Init(std::shared_ptr<PopupSettings> settings) override;
    void Show(std::function<void()> onComplete) override;
    void ClosePopup() override;
    void OnCollectButtonClick();
    void AskForReceipt() { _popupManager->ShowOnce("PurchaseReceiptPopup"); }

private:
    void AddTile(const ExtraBenefitData& benefit);
    void OnMiniGameCollected(const CollectMiniGameResponse& answer);
    void OnMiniGameOver(const std::string& id);
    void RemoveMiniGame(const std::string& id); // empty: the first
    void GiveNextReward();
    void PlayMiniGame(std::string id);
    void FinishRewarding();

    Injected<IRequestService> _requestService;
    Injected<IScreenManager> _screenManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IPopupDimmer> _popupDimmer;
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<IPopupManager> _popupManager;
    Injected<IPlayerProfileManager> _profileManager;
    Injected<IResponseService<CollectMiniGameResponse>> _miniGameResponses;

    Ref<Text> _coinsText, _vipPointsText;
    std::vector<std::shared_ptr<Sprite>> _tierIcons;
    Ref<Image> _tierIcon;
    Ref<SceneObject> _flyingPoint, _plusSign, _benefitsContainer;
    Ref<SceneObject> _receiptButton;              // for players whose address is not known
    // The index into this list is the type's place in TileOrder, so both have to be kept in the
    // same order.
    std::vector<Ref<BenefitTile>> _tileTemplates; // coins, VIP points, mini game, lottery tickets, blast picks

    double _coinsAmount = 0;
    // Taken from the settings or, failing that, expected by Init; it is then either flown by the
    // collect button or credited when the popup is closed.
    PendingCoins _coins;
    // Also the queue of rewards: GiveNextReward works from its front, and a mini game stays listed
    // while it is played.
    std::vector<ExtraBenefitData> _benefits; // that are still to be given
    std::function<void()> _onClaim;
    // While this is set, Show does nothing and the end of the named game is awaited. Empty means
    // that no game is being played.
    std::optional<std::string> _playing; // the mini game behind which it hides
    // _isCollected is never set back, so the coins are collected once; _isFlying lasts only for
    // the flight and blocks closing meanwhile.
    bool _isCollected = false, _isFlying = false;
};
EXPOSE(PurchaseSuccessPopup, Popup, _coinsText, _vipPointsText, _tierIcons, _tierIcon, _flyingPoint, _plusSign,
       _benefitsContainer, _receiptButton, _tileTemplates, OnCollectButtonClick, AskForReceipt)

namespace {

using Benefit = eExtraBenefitType;

constexpr std::string_view Store = "StoreScreen", LogTag = "PURCHASE SUCCESS";
constexpr int64_t LongestCoinsText = 1'000'000'000'000, LongestVipText = 1'000'000;
// A type that is missing here gets no tile. A new one belongs at the end, together with a template
// at the same index.
constexpr std::array TileOrder{Benefit::Coins, Benefit::VipPoints, Benefit::MiniGame, Benefit::LotteryTickets,
                               Benefit::BlastPicks};

// The amount sits in a different field for some types: a mini game shows its multiplier and
// lottery tickets have their own count, so 5 of them read "5 Lottery tickets". The rest use
// BenefitValue.
std::string LabelOf(const ExtraBenefitData& benefit) {
    switch (benefit.ExtraBenefitType) {
    case Benefit::VipPoints:
        return NumberExtensions::FormatWithThousandsSuffix(benefit.BenefitValue) + " VIP Points";
    case Benefit::MiniGame:
        return fmt::format("x{}", benefit.MiniGameMultiplier);
    case Benefit::BlastPicks:
        return fmt::format("x{}", benefit.BenefitValue);
    case Benefit::LotteryTickets:
        return fmt::format("{} Lottery tickets", benefit.LotteryTickets);
    default:
        return NumberExtensions::FormatWithCommas(benefit.BenefitValue);
    }
}

// Gives an example with two listed extras. Init adds the coins and the VIP points behind them,
// which makes four tiles and shows the plus sign.
const ViewSample sample("PurchaseSuccessPopup", [](Container& services) {
    auto bought = std::make_shared<PurchaseSuccessSettings>();
    bought->CoinsAmount = 16'000'000;
    bought->VipPoints = 200;
    bought->Vip = 3;
    bought->ExtraBenefits = {{.ExtraBenefitType = Benefit::LotteryTickets, .LotteryTickets = 5},
                             {.ExtraBenefitType = Benefit::BlastPicks, .BenefitValue = 3}};
    services.Resolve<IPopupManager>().ShowPopup("PurchaseSuccessPopup", bought);
});

}

// Fills the popup from its settings and builds the reward list before any tile is made. Settings
// of another type get only the base class's Init, and the fields keep their defaults.
void PurchaseSuccessPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    if (!own) return;
    _coinsAmount = own->CoinsAmount;
    _coins = std::move(own->Coins);
    // The caller may have announced the coins already, as the store's checkout does; only without
    // that, and for a positive amount, does the popup announce them itself.
    if (!_coins && _coinsAmount > 0) _coins = _floatingBalance->Expect(_coinsAmount, std::string(LogTag));
    _onClaim = own->OnClaim;
    _coinsText->SetText(ToRoundedStringFormat(Saturating::Whole(_coinsAmount), LongestCoinsText));
    _vipPointsText->SetText(ToRoundedStringFormat(own->VipPoints, LongestVipText));
    // Tiers count from 1, so tier 3 takes the icon at index 2. For tier 0 the subtraction wraps to
    // a huge unsigned number, which fails the size test and leaves the template's icon.
    if (const auto tier = std::size_t(own->Vip - 1); tier < _tierIcons.size()) _tierIcon->SetSprite(_tierIcons[tier]);

    if (own->ExtraBenefits) _benefits = *own->ExtraBenefits;
    for (auto [type, value] : {std::pair{Benefit::Coins, _coinsAmount}, {Benefit::VipPoints, double(own->VipPoints)}}) {
        // Nothing is added for an amount of zero, and an entry of that type which the offer has
        // listed itself then stays.
        if (value <= 0) continue;
        // An offer may have listed it already.
        std::erase_if(_benefits, [type = type](auto& listed) { return listed.ExtraBenefitType == type; });
        _benefits.push_back({.ExtraBenefitType = type, .BenefitValue = value});
    }
    // Follows the address instead of reading it once, so the button goes away when the receipt
    // popup stores one while this popup is open.
    _profileManager->EmailAddress.Subscribe(
        *this, [this](const std::string& address) { _receiptButton->SetActive(address.empty()); });
    // Counted after the merge above, so coins that were listed and also given as an amount count
    // once.
    _plusSign->SetActive(own->ExtraBenefits && _benefits.size() > 1);
    _miniGamesManager->OnMinigameCompleted.Subscribe(*this, &PurchaseSuccessPopup::OnMiniGameOver);
    _miniGameResponses->OnReceived().Subscribe(*this, &PurchaseSuccessPopup::OnMiniGameCollected);
    // Walks over a copy, because the handlers subscribed just above erase from _benefits and would
    // upset a loop over the list itself.
    for (const ExtraBenefitData& benefit : std::vector(_benefits)) {
        if (benefit.ExtraBenefitType == Benefit::MiniGame) _miniGamesManager->FetchMiniGames({benefit.MiniGameId});
        AddTile(benefit);
    }
}

// Makes a tile from the template that stands at the type's place in TileOrder. An unlisted type
// gets place 5, which is past the end of five templates, and so no tile.
void PurchaseSuccessPopup::AddTile(const ExtraBenefitData& benefit) {
    const Benefit type = benefit.ExtraBenefitType;
    const auto place = std::size_t(std::find(TileOrder.begin(), TileOrder.end(), type) - TileOrder.begin());
    if (place >= _tileTemplates.size()) return;
    auto& tile = *Instantiate(_tileTemplates[place]->Object(), {_benefitsContainer.Get()}).Get<BenefitTile>();
    tile.Label->SetText(LabelOf(benefit));
    const bool hasOwnLogo = type == Benefit::MiniGame || type == Benefit::BlastPicks;
    // Other types, and those without a web address for their icon, keep the picture of the
    // template.
    if (!hasOwnLogo || benefit.BenefitIconUrl.find("http") == std::string::npos) return;
    // Hidden until the download is done, so that the template's picture is not seen first. The
    // callback is bound to the tile because it holds a reference to it.
    tile.Logo->SetEnabled(false);
    _imageDownloadManager->LoadImage(benefit.BenefitIconUrl, tile.Logo,
                                     Bound(tile, [&tile](const std::string&) { tile.Logo->SetEnabled(true); }), true);
}

// The popups of a mini game would bring it up again when they go.
void PurchaseSuccessPopup::Show(std::function<void()> onComplete) {
    // During a mini game the request is dropped together with its onComplete, which is not called.
    if (!_playing) Popup::Show(std::move(onComplete));
}

void PurchaseSuccessPopup::ClosePopup() {
    // The end of the flight goes on with the rewards by itself, so closing has to wait for it.
    if (_isFlying) return;
    _coins.Credit();
    const bool hasGame = std::ranges::count(_benefits, Benefit::MiniGame, &ExtraBenefitData::ExtraBenefitType) > 0;
    // Without a game the popup just hides. With one, GiveNextReward passes over the other entries
    // up to the game, and the path ends in FinishRewarding after the last one.
    hasGame ? GiveNextReward() : Hide(); // it is paid for
}

void PurchaseSuccessPopup::OnCollectButtonClick() {
    // A second tap finds true and leaves, so neither the flight nor the claim is started twice.
    if (std::exchange(_isCollected, true)) return;
    // Set before the flight starts, because its callback clears it; set afterwards, it could stay
    // true and block closing for good.
    _isFlying = true;
    _coins.Fly(_flyingPoint->Position())
        .WithCoinsPanel()
        .WithTint()
        .WithLogTag(std::string(LogTag))
        .WithCallback(*this,
                      [this] {
                          _isFlying = false;
                          GiveNextReward();
                      })
        .Show();
    // Called as soon as the flight has been started, without waiting for the coins to land.
    if (_onClaim) _onClaim();
}

// Takes entries off the front until one needs the player. Coins, points and the like are simply
// dropped, as there is nothing left to do for them here. With a mini game, coins and VIP points in
// the list, the first call stops at the game; the call after it drops the other two and finishes.
void PurchaseSuccessPopup::GiveNextReward() {
    for (; !_benefits.empty(); _benefits.erase(_benefits.begin())) {
        const Benefit type = _benefits.front().ExtraBenefitType;
        // Returns before the loop's erase, so the game is still listed while it is played;
        // RemoveMiniGame takes it out later.
        if (type == Benefit::MiniGame) return PlayMiniGame(_benefits.front().MiniGameId);
        if (type < Benefit::Coins || type > Benefit::LotteryTickets) return;
    }
    FinishRewarding();
}

// Takes the id by value, since the caller passes it from a list entry that may be erased while the
// game runs. _playing is set first, so that Show is already refused when the object goes inactive.
void PurchaseSuccessPopup::PlayMiniGame(std::string id) {
    _playing = id;
    Object().SetActive(false);
    _hasDimmer = false;
    // The popup is only deactivated here, not hidden through Hide, so the dimmer has to be
    // switched off by hand.
    _popupDimmer->SetDimmerActive(false);
    _miniGamesManager->ActivateMiniGameWhenFetched(std::move(id));
}

void PurchaseSuccessPopup::OnMiniGameCollected(const CollectMiniGameResponse& answer) {
    // An error text of nothing but blanks, tabs and line breaks does not count as a refusal.
    const bool isRefused = answer.Error && answer.Error->find_first_not_of(" \t\n") != std::string::npos;
    if (!isRefused && !answer.MiniGameId.empty()) return RemoveMiniGame(answer.MiniGameId);
    // Here the answer is refused or names no game, so the one being played is meant; if none is,
    // the empty id removes the first game in the list.
    RemoveMiniGame(_playing.value_or(""));
    if (!_playing) return;
    // Leads to the same end as a normal completion. The id is copied, because _playing may have
    // changed by then: if the completion was told after all, OnMiniGameOver sees that the id no
    // longer matches and does not go on twice.
    When( // a refused game may never be told as completed
        *this, [this] { return !_miniGamesManager->IsMinigameActive(); },
        [this, id = *_playing] { OnMiniGameOver(id); });
}

void PurchaseSuccessPopup::OnMiniGameOver(const std::string& id) {
    // Has to come before GiveNextReward, which would otherwise find the same game at the front and
    // start it again.
    RemoveMiniGame(id);
    // An empty _playing equals no id, so a game completed while none is awaited only loses its
    // entry.
    if (_playing != id) return;
    _playing.reset();
    GiveNextReward();
}

// Erases at most one entry. An id that is not found changes nothing, so for a game listed once it
// does no harm that both the collect answer and the completion ask for its removal.
void PurchaseSuccessPopup::RemoveMiniGame(const std::string& id) {
    const auto game = std::find_if(_benefits.begin(), _benefits.end(), [&](auto& benefit) {
        return benefit.ExtraBenefitType == Benefit::MiniGame && (id.empty() || benefit.MiniGameId == id);
    });
    if (game != _benefits.end()) _benefits.erase(game);
}

void PurchaseSuccessPopup::FinishRewarding() {
    Hide();
    _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::purchase_success));
    // The rest renews the store by closing and reopening it, which makes sense only if the player
    // is there now.
    if (!_screenManager->IsActive(Store)) return;
    Log::Info("Refreshing store...");
    _screenManager->CloseCurrentActiveScreen(false);
    // The callback gets the new screen as its base class; the cast holds because the screen asked
    // for is the store.
    _screenManager->DisplayScreen(Store, {},
                                  [](ScreenBase& renewed) { static_cast<StoreScreen&>(renewed).RememberPurchase(); });
}

}
