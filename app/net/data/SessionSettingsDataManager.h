// What the server settled for this session, and the session's token.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <string>

namespace App {

struct RateUsBonusResponse;
struct ZoneLoginResponse;

struct ISessionSettingsDataManager {
    Property<double> FacebookSignupBonus;
    Property<bool> SkipLobbyIntoMachine;
    Property<bool> RateUsEligible;
    Property<double> RateUsBonus;
    Property<int64_t> JackpotPoolInterval{30}; // seconds
    Property<std::string> LoginParamStub;
    Property<std::string> AuthToken; // survives the game's end in protected storage
    Property<bool> ShowSoftUpdate;
    Property<bool> HideSocialPanel;
};

class SessionSettingsDataManager : public ISessionSettingsDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<RateUsBonusResponse>> _rateUsResponses;
};

}
