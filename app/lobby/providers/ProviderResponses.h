// What the server says about a provider's game.
#pragma once

#include "app/net/models/RoomResponses.h"
#include "app/net/models/SpinSessionResponse.h"

namespace App {

struct ProviderMachineUrlResponse : BaseResponse, IBlastJoinData {
    std::string Url; // empty: there is no such game
};

struct ProviderUpdatedPropsResponse : BaseResponse {
    int Xp = 0; // percent of the level
    double Balance = 0, Bet = 0;
    std::optional<SpinSessionResponseChestData> ChestWin;
};

struct ProviderUpdateBalanceResponse : BaseResponse {
    double Balance = 0;
    std::string Provider;
};

}
