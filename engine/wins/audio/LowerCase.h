// Names of sounds are compared without regard to case.
#pragma once

#include <algorithm>
#include <cctype>
#include <string>

namespace KVR::SlotEngine::Client {

inline std::string LowerCase(std::string name) {
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return name;
}

}
