// The game of picking pots.
#pragma once

#include "app/Runtime.h"

#include <string_view>

namespace App {

class DiroManager {
public:
    void OpenDiro(std::string_view /*gameId*/) {} // its screen opens when the server has answered
};

}
