// What the coin store offers.
#pragma once

#include "app/core/shortcuts/Countdown.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

struct ProfileDataResponse;

struct IStoreDataManager {
    // The seconds as the server last told them, not a running clock; 0 once they are over.
    Property<int64_t> StoreBonusTimeLeft;
    // Set only when a bonus has been collected.
    Property<double> StoreBonusTotalCoins;
    // Set by the store data as well as by a collected bonus; the later of the two counts.
    Property<std::optional<double>> StoreBonusCoinBonus;
    Property<std::vector<StoreDataResponse_Offer>> StoreData; // most coins first
    Property<std::string> CustomStoreBackgroundUrl;
    Property<bool> IsAdAvailable;
    Property<std::optional<Rewards>> AdReward;
};

class StoreDataManager : public IStoreDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void OnStoreData(const StoreDataResponse& store);
    // The one place that sets StoreBonusTimeLeft, so that value and countdown stay together.
    void SetBonusTimeLeft(int64_t seconds);

    Injected<IResponseService<ProfileDataResponse>> _profileResponses;
    Injected<IResponseService<StoreBonusCollectResponse>> _bonusResponses;
    Injected<IResponseService<StoreDataResponse>> _storeResponses;
    // A member, so that it runs on after SetBonusTimeLeft has returned.
    Countdown _bonusCountdown;
};

}
