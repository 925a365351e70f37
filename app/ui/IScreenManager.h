// Full screens, by the name of their class.
#pragma once

#include <string_view>

namespace App {

class IScreenManager {
public:
    virtual ~IScreenManager() = default;
    virtual void DisplayScreen(std::string_view screen) = 0;
    virtual bool IsActive(std::string_view screen) const = 0; // or one that derives from it
};

}
