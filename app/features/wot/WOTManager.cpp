/*
 * Keeps the server's latest word on the wheel in a form that the views can read. Each data
 * response goes to Apply, which refuses data that the screen could not play to its end, copies the
 * rest into the public fields, starts the downloads and then fires DataApplied. Claims and
 * purchases arrive through subscriptions of their own, made in Initialize. Some services may be
 * absent, which is why several steps check for them first.
 */
#include "app/features/wot/WOTManager.h"

#include "app/core/start/Services.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/features/wot/WOTBI.h"
#include "app/features/wot/WOTResponses.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/ui/images/IImageDownloadManager.h"

namespace App {

REGISTER_SERVICE(App, WOTManager)

using namespace ParseWOTRewardsResponse;

namespace {

constexpr std::string_view WaitObject = "WOTManager";

// Whether the screen can be played to its end with it.
bool IsPlayable(const WOTDataResponse& data) {
    auto isWeekday = [](int day) { return day >= 1 && day <= WOTDaysOfWeek; };
    auto hasWedge = [&](std::optional<int> day) {
        // An empty day equals no wedge's day, so a missing winner fails this test.
        return std::ranges::any_of(data.Wedges, [day](auto& wedge) { return wedge.DayOfWeek == day; });
    };
    // A missing multiplier counts as 1, and today must have a wedge. On the week's last day the
    // winning wedge must be on the wheel too; on earlier days data that asks to skip to the spin
    // is refused.
    return std::ranges::all_of(data.Wedges, isWeekday, &WheelOfTavrensDataResponse_Wedge::DayOfWeek) &&
           std::ranges::all_of(data.Wedges, [](auto& wedge) { return wedge.Reward.Multiplier.value_or(1) > 0; }) &&
           hasWedge(data.DayOfWeek) &&
           (data.DayOfWeek == WOTDaysOfWeek ? hasWedge(data.ExpectedWheelWin) : !data.SkipToSpin);
}

}

WOTManager::WOTManager() = default;
WOTManager::~WOTManager() = default;

void WOTManager::Initialize() {
    // Made by the container, as WOTBI has an injected member.
    WOTBI = _container->Make<App::WOTBI>();
    _dataResponses->OnReceived().Subscribe(*this, &WOTManager::Apply);
    _collectResponses->OnReceived().Subscribe(*this, [this](const WOTCollectResponse& claim) {
        if (_miniGamesManager && !claim.Error) _miniGamesManager->FetchMiniGamesAndActivateWhenReady(claim.MinigameIds);
    });
    // This one check also covers the purchase events, which are absent in the same place as the
    // state manager.
    if (!_stateManager) return;
    _purchaseEvents->OnSold("wot").Subscribe(*this, [this] {
        // Clears the offer and tells whether there was one, so a second report of the sale does
        // not fire ProgressKept again.
        if (std::exchange(Offer, std::nullopt)) ProgressKept.OnNext();
    });
    // The flag falls a little after a machine is reached, and until then
    // IsWaitingToShowInCurrentState stays false.
    _stateManager->GameCurrentState()
        .Where([this](GameState) { return IsInMachine() && IsWaitingForEnteringMachine; })
        .DelayFrames()
        .Subscribe(*this, [this] { IsWaitingForEnteringMachine = false; });
}

bool WOTManager::IsInMachine() const {
    const GameState state = _stateManager->GameCurrentState().Value();
    return state == GameState::VelmoraMachine || state == GameState::ProviderMachine;
}

const WOTRewards& WOTManager::RewardsOf(int dayOfWeek) const {
    // Static, because the method returns a reference that must outlive the call.
    static const WOTRewards none;
    const auto found = DailyRewards.find(dayOfWeek);
    return found == DailyRewards.end() ? none : found->second;
}

const WOTWedgeReward* WOTManager::WedgeOf(std::optional<int> day) const {
    // A missing day becomes 0, which no wedge has, since IsPlayable lets through only days from 1.
    // The pointer returned holds until the next Apply refills the list.
    const auto found = std::ranges::find(CollectedWheelWedges, day.value_or(0), &WOTWedge::DayNumber);
    return found == CollectedWheelWedges.end() ? nullptr : &found->Reward;
}

std::optional<float> WOTManager::TodaysMultiplier() const {
    const WOTWedgeReward* today = WedgeOf(DayOfWeek);
    return today ? today->Multiplier : std::nullopt;
}

bool WOTManager::IsDone(int dayOfWeek) const {
    return dayOfWeek < DayOfWeek || (dayOfWeek == DayOfWeek && IsTodayCollected.Value());
}

std::set<std::string> WOTManager::DistinctAssetUrls() const {
    // Several keys can share one address; the set makes sure that each is downloaded and counted
    // once.
    std::set<std::string> urls;
    for (auto& [key, url] : DynamicAssetUrls)
        urls.insert(url);
    return urls;
}

void WOTManager::ShowDynamicAsset(const std::string& key, Image& image, bool inNativeSize) {
    const auto url = DynamicAssetUrls.find(key);
    if (url == DynamicAssetUrls.end()) return;
    auto fit = [&image, inNativeSize](const std::string& loaded) {
        if (inNativeSize && !loaded.empty()) image.SetNativeSize();
    };
    // The callback refers to the image, so it is bound to that image.
    _imageDownloadManager->LoadImage(url->second, &image, Bound(image, fit), false, {}, false);
}

void WOTManager::Apply(const WOTDataResponse& data) {
    // Refused data changes nothing: the former fields stay and DataApplied is not fired.
    if (!IsPlayable(data)) return Log::Error("WOTManager: the wedges do not fit day {} of the week", data.DayOfWeek);
    // When the screen starts at the spin, the day's gifts count as collected, so the coins
    // accessor does not pay them again.
    IsTodayCollected.Set(data.SkipToSpin);
    IsMonthlyCollected.Set(data.SkipToSpin);
    DayOfMonth = data.DayOfMonth;
    DayOfWeek = data.DayOfWeek;
    InitializeRewards(data);
    InitializeDynamic(data);
    InitializeOffer(data);
    SkipToSpin = data.SkipToSpin;
    ForceInfoPanel = data.ForceInfoPanel;
    // Needs the addresses that InitializeDynamic has gathered.
    DownloadAssets();
    // Comes last, so listeners find every field filled; the pictures may still be on their way.
    DataApplied.OnNext();
}

void WOTManager::InitializeRewards(const WOTDataResponse& data) {
    Jackpot = data.Jackpot.Reward;
    // Needed because emplace keeps an existing entry, so last time's rewards would otherwise win
    // over the new ones.
    DailyRewards.clear();
    for (auto& day : data.DailyRewards)
        DailyRewards.emplace(day.DayOfWeek, ParseRewards(day.Reward));
    CollectedWheelWedges.clear();
    for (auto& wedge : data.Wedges)
        CollectedWheelWedges.push_back({wedge.DayOfWeek, ParseWedgeReward(wedge.Reward)});
    WedgeLotteryDummies.clear();
    for (auto& dummy : data.WedgeDummyRewards)
        WedgeLotteryDummies.push_back(ParseWedgeReward(dummy));
    // May be empty before the week's last day, as IsPlayable asks for it only then.
    ExpectedWheelWinDay = data.ExpectedWheelWin;
    // A day without a monthly gift must not keep the previous one.
    TodaysMonthlyRewards.reset();
    if (data.MonthlyRewardReach) TodaysMonthlyRewards = ParseRewards(*data.MonthlyRewardReach);
    MonthlyRewardDays.clear();
    for (auto& gift : data.GiftIcons)
        MonthlyRewardDays.push_back(gift.RewardDay);
}

void WOTManager::InitializeDynamic(const WOTDataResponse& data) {
    using namespace WOTDynamicAssetNames;
    DynamicAssetUrls.clear();
    for (auto& gift : data.GiftIcons)
        DynamicAssetUrls.insert({{GiftIconActive(gift.RewardDay), gift.GiftIconURLActive},
                                 {GiftIconDefault(gift.RewardDay), gift.GiftIconURLDefault},
                                 {GiftIconCollected(gift.RewardDay), gift.GiftIconURLCollected},
                                 {GiftIconReceived(gift.RewardDay), gift.GiftIconURLReceived},
                                 {GiftIconOpened(gift.RewardDay), gift.GiftIconURLOpened}});
    // The key is built from the picture's address, so a game that appears on several days takes
    // one entry.
    auto addMinigames = [this](const WheelOfTavrensDataResponse_Reward& reward) {
        for (auto& game : reward.Minigames)
            DynamicAssetUrls.emplace(Minigame(game.MinigameIconURL), game.MinigameIconURL);
    };
    for (auto& day : data.DailyRewards)
        addMinigames(day.Reward);
    if (data.MonthlyRewardReach) addMinigames(*data.MonthlyRewardReach);
}

void WOTManager::InitializeOffer(const WOTDataResponse& data) {
    // Data without an offer withdraws the former one.
    Offer.reset();
    if (auto& offer = data.PurchaseOffer)
        Offer = {offer->MissedDays, offer->Price, offer->Offer.GeneratedKey, offer->Offer.ProductId};
}

void WOTManager::DownloadAssets() {
    const auto urls = DistinctAssetUrls();
    // With nothing to load the countdown would never run, and the wait object would stay
    // registered.
    if (urls.empty() || !_loginManager) return;
    // Registered before the first load starts, so that the countdown cannot finish ahead of it.
    _loginManager->RegisterWaitObject(WaitObject);
    // The counter is shared because each load gets its own copy of the callback. With three
    // addresses it goes 3, 2, 1, 0, and the third answer ends the wait.
    auto countDown = [this, left = std::make_shared<std::size_t>(urls.size())](const std::string&) {
        if (--*left == 0) _loginManager->UnRegisterWaitObject(WaitObject);
    };
    // Loads without an image to show the picture in; ShowDynamicAsset later asks for the same
    // address with one.
    for (const std::string& url : urls)
        _imageDownloadManager->LoadImage(url, nullptr, Bound(*this, countDown));
}

}
