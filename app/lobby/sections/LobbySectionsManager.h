// The sections of the first lobby, as the last login had them.
#pragma once

#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

struct LobbySection {
    std::string Theme;
    int64_t Start = 0; // its first column, counted from 1
    int64_t Size = 0;
};

class LobbySectionsManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    std::vector<LobbySection> Sections;

private:
    Injected<IResponseService<ZoneLoginResponse>> _loginResponse;
};

}
