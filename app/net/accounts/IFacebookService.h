// The player's Facebook account on this device.
#pragma once

#include <string>

namespace App {

class IFacebookService {
public:
    virtual ~IFacebookService() = default;
    virtual std::string Token() const = 0; // empty while there is none
};

}
