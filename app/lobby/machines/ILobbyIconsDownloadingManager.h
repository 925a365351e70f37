// Holds the login screen until the icons of the lobby's first columns are on the device.
#pragma once

namespace App {

class ILobbyIconsDownloadingManager {
public:
    virtual ~ILobbyIconsDownloadingManager() = default;
};

}
