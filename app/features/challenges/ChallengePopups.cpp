// The first version's popups: what a challenge asks for, how challenges work, and what one has paid.
#include "app/core/shortcuts/Countdown.h"
#include "app/core/shortcuts/Views.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/challenges/ChallengePopupSettings.h"
#include "app/features/indicators/IndicatorController.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/products/GameProducts.h"
#include "runtime/templates/Expose.h"

namespace App {

using NumberExtensions::FormatWithCommas;

namespace {

// Coins show the bare amount, as in "150,000", and VIP points "25 VIP". The two kinds of games
// show a name without an amount, and everything else looks like "X3". The text is set after Init,
// so it stands whatever Init has written.
void ShowProduct(GameProductItem& item, const GameProductData& product) {
    using enum GameProductType;
    const std::string amount = FormatWithCommas(product.Amount);
    item.Init(product);
    item.AmountText().SetText(product.Type == Coin      ? amount
                              : product.Type == Vip     ? amount + " VIP"
                              : product.Type == Diro    ? "Diro"
                              : product.Type == FunFair ? "Minigame"
                                                        : "X" + amount);
}

// The coins, which are no longer among the rewards then.
std::optional<GameProductData> TakeCoins(std::vector<GameProductData>& rewards) {
    // Only the first place is looked at: coins further back would stay among the rewards and be
    // shown as an ordinary item.
    if (rewards.empty() || rewards.front().Type != GameProductType::Coin) return {};
    GameProductData coins = rewards.front();
    rewards.erase(rewards.begin());
    return coins;
}

}

// A row of rewards, which closes up for as many as there are.
class ChallengeProductsRow : public Component {
public:
    // Copies the template item once for each product and hides the whole row when there are none.
    // Earlier copies are not removed, so a row is meant to be filled once.
    void Init(const std::vector<GameProductData>& products) {
        Object().SetActive(!products.empty());
        for (const GameProductData& product : products) {
            auto& item = Instantiate(*_item, {.parent = &Object()});
            item.Object().SetActive(true);
            ShowProduct(item, product);
        }
        // The row shrinks but never grows. If it is 600 wide and an item 200, three items keep
        // scale 1 and four get 600 / 800 = 0.75. Counting at least one item avoids a division by
        // zero.
        Object().SetLocalScale(
            std::min(1.0f, Object().Size().x / (_item->Object().Size().x * std::max<float>(products.size(), 1))));
    }

private:
    Ref<GameProductItem> _item;
};
EXPOSE(ChallengeProductsRow, Component, _item)

class ChallengeRewardPopup : public Popup {
public:
    // Settings of another type leave _settings null; then no rewards are filled in and Collect
    // does nothing. The cast has to come before the move, which empties the pointer.
    void Init(std::shared_ptr<PopupSettings> settings) override {
        if ((_settings = std::dynamic_pointer_cast<ChallengePopupSettings>(settings))) ShowRewards(_settings->Data);
        Popup::Init(std::move(settings));
    }

protected:
    void Awake() override {
        Popup::Awake();
        // The click goes through the virtual Collect, so a derived popup can put its own steps
        // around the request.
        _collectButton->onClick.Add(*this, [this] { Collect(); });
        // The first value is passed over, so that only a later report about reconnecting closes
        // the popup.
        _connectionManager->LostHandler().IsReconnecting().Skip(1).Subscribe(*this, [this] { Hide(); });
    }

    // Sends the request and then tells whoever opened the popup, who can begin to wait for the
    // answer. The popup stays open here.
    virtual void Collect() {
        if (!_settings) return;
        _requestService->CollectChallenge(_settings->Data.ChallengeId);
        if (_settings->OnCollectRequested) _settings->OnCollectRequested();
    }

    Ref<Button> _collectButton;

private:
    void ShowRewards(const ChallengeData& challenge) {
        // Transparent until the picture is there. An empty result of the download leaves it that
        // way, so no blank rectangle shows behind the rewards.
        _popupBackground->SetColor({1, 1, 1, 0});
        _imageDownloadManager->LoadImage(challenge.ClientRewardPopupBackgroundURL, _popupBackground,
                                         Bound(*this,
                                               [this](const std::string& loaded) {
                                                   if (!loaded.empty()) _popupBackground->SetColor(Color::White());
                                               }),
                                         false, {}, false);
        auto rewards = challenge.GetRewards();
        // Coins have a text of their own, so they must leave the list before the rest goes to the
        // panel.
        const auto coins = TakeCoins(rewards);
        // The parent is switched, not just the text, so that whatever surrounds the amount
        // disappears with it.
        _coinsAmount->Object().Parent()->SetActive(coins.has_value());
        if (coins) _coinsAmount->SetText(FormatWithCommas(coins->Amount));
        // Three types get this popup's own sprites and the others none, whatever GetRewards has
        // set. This has to happen before the panel builds its items from the list.
        for (GameProductData& reward : rewards)
            reward.Sprite = reward.Type == GameProductType::Vip       ? _vipPointsSprite
                            : reward.Type == GameProductType::Blast   ? _blastPicksSprite
                            : reward.Type == GameProductType::Lottery ? _lotteryTicketsSprite
                                                                      : nullptr;
        _extraRewardsPanel->Init(rewards);
    }

    Ref<Image> _popupBackground;
    Ref<Text> _coinsAmount;
    Ref<ChallengeProductsRow> _extraRewardsPanel;
    Asset<Sprite> _vipPointsSprite, _blastPicksSprite, _lotteryTicketsSprite;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IConnectionManager> _connectionManager;
    Injected<IRequestService> _requestService;
    // Kept beyond Init, because Collect needs the id and the callback when the button is tapped.
    std::shared_ptr<ChallengePopupSettings> _settings;
};
EXPOSE(ChallengeRewardPopup, Popup, _popupBackground, _coinsAmount, _extraRewardsPanel, _collectButton,
       _vipPointsSprite, _blastPicksSprite, _lotteryTicketsSprite)

class ChallengeMilestonePopup : public ChallengeRewardPopup {};
EXPOSE(ChallengeMilestonePopup, ChallengeRewardPopup)

// Its button works once for each connection. It closes also when whoever opened it has gone meanwhile.
class ChallengesFinalRewardPopup : public ChallengeRewardPopup {
    void Awake() override {
        ChallengeRewardPopup::Awake();
        // Gives the button back after a new connection, but only if it was used before. The
        // exchange clears the flag, so a further connection without a tap in between changes
        // nothing.
        _connectionState->CurrentConnectionState.Skip(1)
            .WhereEquals(ConnectionState::Connected)
            .Subscribe(*this, [this] {
                if (std::exchange(_requestingForCollection, false)) _collectButton->SetInteractable(true);
            });
    }

    // The button is locked before anything is sent, so a second tap cannot send a second request.
    // The popup's own wait is twice AnswerWait::Patience, which leaves others time to hide it
    // first. It runs even without settings, when the base class sends nothing, so the popup still
    // closes.
    void Collect() override {
        _collectButton->SetInteractable(false);
        _requestingForCollection = true;
        _answer.Begin([this] { Hide(); }, 2 * AnswerWait::Patience);
        ChallengeRewardPopup::Collect();
    }

    Injected<SmartfoxConnectionState> _connectionState;
    AnswerWait _answer;
    bool _requestingForCollection = false;
};
EXPOSE(ChallengesFinalRewardPopup, ChallengeRewardPopup)

class ChallengesHowToPlayPopup : public Popup {};
EXPOSE(ChallengesHowToPlayPopup, Popup)

// What a challenge pays beside its coins.
class ChallengeInfoGrandPrizePanel : public ChallengeProductsRow {};
EXPOSE(ChallengeInfoGrandPrizePanel, ChallengeProductsRow)

class ChallengeInfoPopup : public Popup {
public:
    // The settings are needed only during this call: ShowChallenge puts their values into the
    // views, so unlike the reward popup this one keeps no pointer to them.
    void Init(std::shared_ptr<PopupSettings> settings) override {
        if (auto* own = dynamic_cast<ChallengePopupSettings*>(settings.get())) ShowChallenge(own->Data);
        Popup::Init(std::move(settings));
    }

private:
    static constexpr double InfoPause = 0.5;

    void Start() override {
        _infoButton->onClick.Add(*this, [this] {
            // The pause keeps a quick double tap from asking for the second popup twice.
            ButtonExtensions::DisableInteractibilityByDuration(*_infoButton, InfoPause);
            _popupManager->ShowOnce("ChallengesHowToPlayPopup");
        });
        _actionButton->onClick.Add(*this, [this] {
            // Locked first, so that taps while the popup is closing do not call Hide again.
            _actionButton->SetInteractable(false);
            Hide();
        });
    }

    void ShowChallenge(const ChallengeData& challenge) {
        auto rewards = challenge.GetRewards();
        const auto coins = TakeCoins(rewards);
        _coinsProductItem->Object().SetActive(coins.has_value());
        if (coins) ShowProduct(*_coinsProductItem, *coins);
        _grandPrizePanel->Init(rewards);
        Load(challenge.InfoPopupBackgroundURL, _bg);
        Load(challenge.ChallengeIcon, _icon);

        // An empty TimeLeft compares as less than 0, so the panel is hidden both without a time
        // and when none is left. The countdown is started in either case, then from 0 if the time
        // is missing.
        _timerPanel->SetActive(challenge.TimeLeft > 0);
        _countdown.Start(*this, challenge.TimeLeft.value_or(0),
                         [this](int64_t left) { _timerText->SetText(IndicatorController::CountdownText(left)); });

        const auto& minBet = challenge.Requirements.MinBet;
        // A challenge without a least bet hides the panel; with 1000 it reads "Min bet: 1,000".
        _minBetPanel->SetActive(minBet.has_value());
        if (minBet) _minBetText->SetText("Min bet: " + FormatWithCommas(*minBet));
        _titleText->SetText(challenge.Title);
        // The counter tells of missions, as in "Items 1/4", while the text below it tells of
        // progress within the challenge, as in "162,500/250,000".
        _counterText->SetText(fmt::format("Items {}/{}", challenge.CompletedMissionCount, challenge.TotalMissionCount));
        _progressText->SetText(FormatWithCommas(challenge.ProgressCurrent) + "/" +
                               FormatWithCommas(challenge.ProgressTarget));
        _progressImage->SetFillAmount(challenge.ProgressRatio());
    }

    // Without a URL the image stays as the view has it. Otherwise it is enabled only after a
    // picture has arrived, and the Ref is tested because the popup may have closed during the
    // download.
    void Load(const std::string& url, Ref<Image> image) {
        if (url.empty()) return;
        const auto show = [image](const std::string& loaded) {
            if (image && !loaded.empty()) image->SetEnabled(true);
        };
        _imageDownloadManager->LoadImage(url, image, show, false, {}, false);
    }

    Ref<SceneObject> _timerPanel, _minBetPanel;
    Ref<Image> _bg, _icon, _progressImage;
    Ref<Text> _titleText, _timerText, _progressText, _counterText, _minBetText;
    Ref<GameProductItem> _coinsProductItem;
    Ref<ChallengeInfoGrandPrizePanel> _grandPrizePanel;
    Ref<Button> _infoButton, _actionButton;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IPopupManager> _popupManager;
    Countdown _countdown;
};
EXPOSE(ChallengeInfoPopup, Popup, _timerPanel, _minBetPanel, _bg, _icon, _progressImage, _titleText, _timerText,
       _progressText, _counterText, _minBetText, _coinsProductItem, _grandPrizePanel, _infoButton, _actionButton)

ChallengeData SampleChallenge() {
    // Chosen to fill the views: coins, the three rewards with sprites of their own, a least bet
    // and a time left, so that no optional panel stays hidden. Designated initializers must keep
    // the order in which the fields are declared.
    return {.Title = "Win 250K coins",
            .Rewards = {.CashAmount = 150'000, .VipPoints = 25, .BlastPicks = 3, .LotteryTickets = 5},
            .Requirements = {.MinBet = 1000},
            .ProgressTarget = 250'000,
            .ProgressCurrent = 162'500,
            .TimeLeft = 20'000,
            .TotalMissionCount = 4,
            .CompletedMissionCount = 1};
}

namespace {

// No OnCollectRequested is set here, which Collect allows for.
void ShowSample(Container& services, std::string_view popup) {
    services.Resolve<IPopupManager>().ShowPopup(popup, std::make_shared<ChallengePopupSettings>(SampleChallenge()));
}
const ViewSample samples[] = {
    {"ChallengeInfoPopup", [](Container& services) { ShowSample(services, "ChallengeInfoPopup"); }},
    {"ChallengeMilestonePopup", [](Container& services) { ShowSample(services, "ChallengeMilestonePopup"); }},
    {"ChallengesFinalRewardPopup", [](Container& services) { ShowSample(services, "ChallengesFinalRewardPopup"); }}};

}

}
