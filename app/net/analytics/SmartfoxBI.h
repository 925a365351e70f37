// Reports each loss of the connection, once it is back.
#pragma once

#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/streams/Container.h"

namespace App {

class SmartfoxBI : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void OnConnectionChange(ConnectionState state);

    int _losses = 0; // a loss that turns into a kick counts twice
    bool _isKicked = false;
    Injected<IBIManager> _biManager;
    Injected<SmartfoxConnectionState> _state;
};

}
