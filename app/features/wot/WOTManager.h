// The wheel that a week of daily rewards fills: what the server last said of it, for all of its views.
#pragma once

#include "app/features/wot/WOTModels.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/core/Ref.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

#include <map>
#include <set>

namespace Runtime {
class Image;
}

namespace App {

class IImageDownloadManager;
class ILoginManager;
class IMiniGamesManager;
class IStateManager;
class PurchaseEvents;
class WOTBI;
class WOTFlowController;
struct WOTCollectResponse;

class WOTManager : public IInitializable, public Owner {
public:
    WOTManager();
    ~WOTManager() override;
    void Initialize() override;

    bool IsWaitingToShowInCurrentState() const { return IsWaitingToShow.Value() && !IsWaitingForEnteringMachine; }
    bool IsInMachine() const; // the player, in ours or in a provider's
    void SetFlowController(std::shared_ptr<WOTFlowController> controller) { FlowController = std::move(controller); }

    const WOTRewards& RewardsOf(int dayOfWeek) const;            // empty when the day has none
    const WOTWedgeReward* WedgeOf(std::optional<int> day) const; // none when the wheel lacks it
    std::optional<float> TodaysMultiplier() const;
    bool IsDone(int dayOfWeek) const; // it has passed, or is today and collected
    std::set<std::string> DistinctAssetUrls() const;
    // The image keeps its picture until that one has come, and when there is none.
    void ShowDynamicAsset(const std::string& key, Image& image, bool inNativeSize);

    Subject<> DataApplied, ProgressKept; // the offer is bought
    Property<bool> IsTodayCollected, IsMonthlyCollected, IsWaitingToShow;
    bool IsWaitingForEnteringMachine = false; // its screen stays away until then
    bool IsReset = false;                     // the player has given up the progress
    bool IsAskedFor = false;                  // and waits for the new one

    int DayOfMonth = 0, DayOfWeek = 0;
    double Jackpot = 0;
    std::map<int, WOTRewards> DailyRewards;
    std::vector<int> MonthlyRewardDays;
    std::optional<WOTRewards> TodaysMonthlyRewards;
    std::vector<WOTWedge> CollectedWheelWedges;
    std::vector<WOTWedgeReward> WedgeLotteryDummies;
    std::optional<int> ExpectedWheelWinDay;
    std::optional<WOTOffer> Offer;
    std::map<std::string, std::string> DynamicAssetUrls;
    bool SkipToSpin = false, ForceInfoPanel = false;

    std::shared_ptr<WOTFlowController> FlowController; // of the last screen
    std::shared_ptr<App::WOTBI> WOTBI;

private:
    void Apply(const WOTDataResponse& data);
    void InitializeRewards(const WOTDataResponse& data);
    void InitializeDynamic(const WOTDataResponse& data);
    void InitializeOffer(const WOTDataResponse& data);
    void DownloadAssets();

    Injected<Container> _container;
    Injected<IResponseService<WOTDataResponse>> _dataResponses;
    Injected<IResponseService<WOTCollectResponse>> _collectResponses;
    Injected<IImageDownloadManager> _imageDownloadManager;
    // The testing panel has none of these.
    Injected<ILoginManager> _loginManager;
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<IStateManager> _stateManager;
    Injected<PurchaseEvents> _purchaseEvents;
};

}
