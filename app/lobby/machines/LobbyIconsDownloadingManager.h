// Fetches the icons that the lobby shows first, so that it never opens with empty tiles.
#pragma once

#include "app/lobby/machines/ILobbyIconsDownloadingManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/streams/Container.h"

#include <set>

namespace App {

class LobbyIconsDownloadingManager : public ILobbyIconsDownloadingManager, public IInitializable, public Owner {
public:
    static constexpr Color LogColor{0, 0, 1};

    void Initialize() override;

private:
    void DownloadIcons(const ZoneLoginResponse& login);
    void DownloadIcon(const MachineData& machine, std::function<void()> onReported);
    void OnReported(std::size_t icon);

    Injected<IResponseService<ZoneLoginResponse>> _zoneLoginResponseService;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ILoginManager> _loginManager;

    std::set<std::size_t> _outstanding; // a download that is taken up again reports twice
};

}
