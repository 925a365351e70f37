// Hands everything that the game server says to the service of its command.
#pragma once

#include "app/net/responses/BaseResponseService.h"

namespace App {

class IServerConnection;

class ResponseService : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    friend class SimulateResponseTestToolWindow;
    void OnResponseReceived(const ServerClient::Message& message);

    Injected<Container> _container;
    Injected<IServerConnection> _connection;
    std::vector<ISpecificResponseService*> _services;
};

}
