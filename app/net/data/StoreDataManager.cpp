#include "app/net/data/StoreDataManager.h"

#include "app/net/models/ProfileResponses.h"

namespace App {

void StoreDataManager::Initialize() {
    _profileResponses->OnReceived().Subscribe(
        *this, [this](const ProfileDataResponse& profile) { StoreBonusTimeLeft.Set(profile.StoreBonus); });
    _bonusResponses->OnReceived().Subscribe(*this, [this](const StoreBonusCollectResponse& bonus) {
        StoreBonusTimeLeft.Set(bonus.TimeLeft);
        StoreBonusTotalCoins.Set(bonus.TotalCoins);
        StoreBonusCoinBonus.Set(bonus.CoinBonus);
    });
    _storeResponses->OnReceived().Subscribe(*this, &StoreDataManager::OnStoreData);
}

void StoreDataManager::OnStoreData(const StoreDataResponse& store) {
    StoreBonusTimeLeft.Set(store.BonusTimeLeft);
    StoreBonusCoinBonus.Set(store.CoinBonus);
    CustomStoreBackgroundUrl.Set(store.CustomBackgroundUrl);
    auto offers = store.StoreItems;
    std::stable_sort(offers.begin(), offers.end(), [](auto& a, auto& b) { return a.CoinsValue > b.CoinsValue; });
    StoreData.Set(std::move(offers));
    IsAdAvailable.Set(store.IsAdsAvailable);
    AdReward.Set(store.AdsReward);
}

}
