// The bonus that can be collected every hour or so.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

struct CollectHourlyBonusResponse;
struct ProfileDataResponse;
struct ZoneLoginResponse;

struct IHourlyBonusDataManager {
    // As the last good answer gave it; this service does not count it down between answers.
    Property<int64_t> HourlyBonusCountdown;
    Property<int> HourlyBonusIndex; // of the next one
    // From the last successful collection; logins and profiles leave it as it is.
    Property<int64_t> CollectedAmount;
    Command<> OnBonusCollected;
    // Runs after a login or profile has set index and countdown, even if both are unchanged.
    Command<> UpdateState;
};

class HourlyBonusDataManager : public IHourlyBonusDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<ProfileDataResponse>> _profileResponses;
    Injected<IResponseService<CollectHourlyBonusResponse>> _collectResponses;
};

}
