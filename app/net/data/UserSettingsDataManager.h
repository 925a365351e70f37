// What the player switched on and off. The device remembers it, and so does the server.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

class IRequestService;
struct ZoneLoginResponse;

struct IUserSettingsDataManager {
    // These initial values are the defaults for a device that has nothing stored.
    Property<bool> EffectsEnabled{true};
    Property<bool> MusicEnabled{true};
    Property<bool> HapticFeedbackEnabled{true};
    // From here on the switches are stored on the device only; the server's value is just a
    // fallback.
    Property<bool> FullScreen{true};
    Property<bool> SpinSpeed{false};
    Property<bool> BonusPush{true};
    Property<bool> PromoPush{true};
};

class UserSettingsDataManager : public IUserSettingsDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    // Runs with each login, after the device's values have been loaded.
    void TakeOver(const ZoneLoginResponse& login);

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    // Sends changes, and tells which of them are still unheard.
    Injected<IRequestService> _requestService;
};

}
