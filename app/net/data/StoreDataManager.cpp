/*
 * Gathers the store's offers and the state of its bonus from three responses: profile, collected
 * bonus and store data. All three pass the remaining time through SetBonusTimeLeft, so the
 * countdown starts anew with each. A response with an error changes nothing.
 */
#include "app/net/data/StoreDataManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/ProfileResponses.h"

namespace App {

REGISTER_SERVICE(App, StoreDataManager, IStoreDataManager)

void StoreDataManager::Initialize() {
    _profileResponses->OnReceived().Subscribe(*this, [this](const ProfileDataResponse& profile) {
        if (!profile.Error) SetBonusTimeLeft(profile.StoreBonus);
    });
    _bonusResponses->OnReceived().Subscribe(*this, [this](const StoreBonusCollectResponse& bonus) {
        if (bonus.Error) return;
        SetBonusTimeLeft(bonus.TimeLeft);
        StoreBonusTotalCoins.Set(bonus.TotalCoins);
        StoreBonusCoinBonus.Set(bonus.CoinBonus);
    });
    _storeResponses->OnReceived().Subscribe(*this, &StoreDataManager::OnStoreData);
}

// The server tells it once; who asks after that time must not hear that the bonus is yet to come.
void StoreDataManager::SetBonusTimeLeft(int64_t seconds) {
    StoreBonusTimeLeft.Set(seconds);
    _bonusCountdown.Start(*this, seconds, [this](int64_t left) {
        // The steps in between are not written: told 90, the property reads 90 until the countdown
        // ends, and then 0.
        if (left == 0) StoreBonusTimeLeft.Set(0);
    });
}

void StoreDataManager::OnStoreData(const StoreDataResponse& store) {
    if (store.Error) return;
    SetBonusTimeLeft(store.BonusTimeLeft);
    StoreBonusCoinBonus.Set(store.CoinBonus);
    CustomStoreBackgroundUrl.Set(store.CustomBackgroundUrl);
    auto offers = store.StoreItems;
    // Sorted in a copy, as the response is const. Offers with equal coins keep the server's order.
    std::stable_sort(offers.begin(), offers.end(), [](auto& a, auto& b) { return a.CoinsValue > b.CoinsValue; });
    StoreData.Set(std::move(offers));
    IsAdAvailable.Set(store.IsAdsAvailable);
    AdReward.Set(store.AdsReward);
}

}
