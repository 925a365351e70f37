// Hands everything that the game server says to the service of its command.
#pragma once

#include "app/net/responses/BaseResponseService.h"

namespace App {

class ResponseService : public IInitializable, public Owner {
public:
    void Initialize() override;
    void OnResponseReceived(const ServerClient::Message& message);

private:
    Injected<Container> _container;
    std::vector<ISpecificResponseService*> _services;
};

}
