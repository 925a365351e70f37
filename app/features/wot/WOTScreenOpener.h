// Opens the wheel's screen when new data has come and the player stands in the lobby with nothing in the way.
#pragma once

#include "app/features/wot/WOTManager.h"
#include "runtime/core/Routine.h"

namespace App {

class IScreenManager;
class ITutorialsManager;
class WOTDataResponseService;
struct ProviderSignUpResponse;
class Turns;

class WOTScreenOpener : public IInitializable, public Owner {
public:
    WOTScreenOpener();
    ~WOTScreenOpener() override;
    void Initialize() override;

private:
    void WaitToOpen();

    RoutineHandle _opening;

    Injected<WOTManager> _wotManager;
    Injected<WOTDataResponseService> _dataResponses;
    Injected<IResponseService<ProviderSignUpResponse>> _providerSignUps;
    Injected<ITutorialsManager> _tutorialsManager;
    Injected<Turns> _turns;
    Injected<IScreenManager> _screenManager;
};

}
