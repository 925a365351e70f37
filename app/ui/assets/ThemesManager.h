// Asks the server once a run which theme each feature has, and switches its entries to it.
#pragma once

#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/assets/IThemesManager.h"
#include "runtime/streams/Container.h"

namespace App {

struct FeaturesThemesResponse;

class ThemesManager : public IThemesManager, public IInitializable, public Owner {
public:
    // Subscribes to the answer before the routine that asks for it starts.
    void Initialize() override;
    const Property<bool>& Initialized() const override { return _initialized; }

private:
    // Ends with the first answer; until then it asks once per login.
    Routine AskUntilAnswered();
    // Runs for each answer, so a later one switches the labels again. Features without entries
    // here are passed over.
    void Apply(const FeaturesThemesResponse& themes);

    // Goes from false to true and is never set back.
    Property<bool> _initialized{false};
    Injected<IResponseService<FeaturesThemesResponse>> _responseService;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _connectionState;
};

}
