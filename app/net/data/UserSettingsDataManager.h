// What the player switched on and off. The device remembers it, and so does the server.
#pragma once

#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <map>
#include <string>

namespace App {

class IRequestService;
struct SmartfoxConnectionState;
struct ZoneLoginResponse;

struct IUserSettingsDataManager {
    Property<bool> EffectsEnabled{true};
    Property<bool> MusicEnabled{true};
    Property<bool> HapticFeedbackEnabled{true};
    Property<bool> FullScreen{true};
    Property<bool> SpinSpeed{false};
    Property<bool> BonusPush{true};
    Property<bool> PromoPush{true};
};

class UserSettingsDataManager : public IUserSettingsDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void Tell(std::string_view serverKey, bool isOn);
    void TakeOver(const ZoneLoginResponse& login);

    using Choices = std::map<std::string, bool, std::less<>>; // by the server's keys
    Choices _untold;
    Choices _justTold; // a connection that is lost now may not have carried them
    AnswerWait _hearing;
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _connectionState;
};

}
