// The tutorials that the player has still to see, which the server sends unasked after each login.
#pragma once

#include "app/features/tutorials/ITutorialsManager.h"
#include "app/net/models/BaseResponse.h"

namespace App {

struct TutorialServerData {
    std::string Id, Name;
    TutorialFeatureId GroupType = TutorialFeatureId::blast;
    double Coins = 0; // its bonus
};

struct TutorialsResponse : BaseResponse {
    std::vector<TutorialServerData> Tutorials;
};

}
