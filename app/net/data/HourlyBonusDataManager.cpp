/*
 * Feeds the hourly bonus from three answers: login, profile and collection. Each sets the
 * properties first and runs its command last, so that listeners of the command read a complete
 * state. Login and profile run UpdateState, a collection runs OnBonusCollected instead.
 */
#include "app/net/data/HourlyBonusDataManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/models/ZoneLoginResponse.h"

namespace App {

REGISTER_SERVICE(App, HourlyBonusDataManager, IHourlyBonusDataManager)

void HourlyBonusDataManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        HourlyBonusIndex.Set(int(login.Profile.HourlyBonusIndex));
        HourlyBonusCountdown.Set(login.Profile.HourlyBonusCountdown);
        UpdateState.Execute();
    });
    _profileResponses->OnReceived().Subscribe(*this, [this](const ProfileDataResponse& profile) {
        // A failed answer changes nothing and runs no command; the last good values stay.
        if (profile.Error) return;
        HourlyBonusIndex.Set(int(profile.HourlyBonusIndex));
        HourlyBonusCountdown.Set(profile.HourlyBonusTime);
        UpdateState.Execute();
    });
    _collectResponses->OnReceived().Subscribe(*this, [this](const CollectHourlyBonusResponse& bonus) {
        if (bonus.Error) return;
        HourlyBonusIndex.Set(int(bonus.HourlyBonusIndex));
        // Set before the command below, whose listeners can then read what was won.
        CollectedAmount.Set(bonus.HourlyBonusCollectedAmount);
        HourlyBonusCountdown.Set(bonus.HourlyBonusCountdown);
        OnBonusCollected.Execute();
    });
}

}
