// Where this game's servers are: settings of the build, of the command line, or the local server's addresses.
#pragma once

#include <string>
#include <string_view>

namespace App {

struct HostsConfig {
    std::string StaticAssets; // "https://static.example": configuration and other text files
    std::string LogService;
    std::string LogServiceKey; // goes to that service alone

    std::string ConfigFile(std::string_view name) const { return StaticAssets + "/configs/" + std::string(name); }
    std::string AddressEcho() const { return StaticAssets + "/ip"; } // tells callers their public address
};

}
