// What the app knows of this run, and of the machine that is played.
#pragma once

#include <cstdint>
#include <string>

namespace App {

struct SessionModel {
    std::string PublicIp;
    bool IsMerging = false; // the login comes unasked: two accounts have become one, or the player is back
    std::string AppleToken; // here only; the stored one lies in protected storage
    std::string AppleCustomerName;
    bool IsLobbyLoaded = false;
};

struct SlotMachineModel {
    std::string MachineClientName; // in the names of its assets; empty while none is selected
    int64_t MachineServerId = 0;
    int32_t UserSeatIndex = 0;

    void Clear() { MachineClientName.clear(); }
};

}
