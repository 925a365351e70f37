// What the server puts before the player: looks, banners and popups.
#pragma once

#include "app/net/models/ZoneLoginResponse.h"
#include "runtime/data/Json.h"

namespace App {

struct FeaturesThemesResponse : BaseResponse {
    OrderedMap<std::string, std::string> Data; // themes by feature
};

struct PromoBoxesResponse : BaseResponse {
    PromoBoxes Data;
};

struct PopupsResponse : BaseResponse {
    Json Popups;         // as they came
    std::string Trigger; // what was asked for
};

}
