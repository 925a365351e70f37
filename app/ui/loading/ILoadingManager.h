// What tells the player to wait.
#pragma once

#include <string_view>

namespace App {

class ILoadingManager {
public:
    virtual ~ILoadingManager() = default;
    // A small crown over everything, for as long as somebody wants it. The source is for the log.
    virtual void DisplayCrownLoading(std::string_view source) = 0;
    virtual void RemoveCrownLoading(std::string_view source) = 0;
};

}
