// How the server wants the client to look.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <string>

namespace App {

struct ZoneLoginResponse;

struct IClientConfigDataManager {
    // Nothing from the server is in here until the first login is answered; each later login puts
    // its own value in place of the last.
    Property<std::string> LobbyBackground;
};

class ClientConfigDataManager : public IClientConfigDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
};

}
