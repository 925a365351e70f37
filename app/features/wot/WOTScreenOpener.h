// Opens the wheel's screen when new data has come and the player stands in the lobby with nothing in the way.
#pragma once

#include "app/features/wot/WOTManager.h"

namespace App {

class Covers;
class IScreenManager;
class ITutorialsManager;
class WOTDataResponseService;
struct ProviderSignUpResponse;
class Turns;
struct SessionModel;

class WOTScreenOpener : public IInitializable, public Owner {
public:
    WOTScreenOpener();
    ~WOTScreenOpener() override;
    void Initialize() override;

private:
    void WaitToOpen();
    bool IsLobbyFree() const;
    void Open();

    Owner _pendingOpening;

    Injected<WOTManager> _wotManager;
    Injected<WOTDataResponseService> _dataResponses;
    Injected<IResponseService<ProviderSignUpResponse>> _providerSignUps;
    Injected<SessionModel> _session;
    Injected<ITutorialsManager> _tutorialsManager;
    Injected<Covers> _covers;
    Injected<Turns> _turns;
    Injected<IScreenManager> _screenManager;
};

}
