/*
 * Makes the login wait for the leading icons of the first lobby. Initialize registers a wait
 * object, and the first login response decides which machines count. Each gets a number in
 * _outstanding, each report strikes one out, and the last to go releases the login. With nothing
 * to fetch, it is released at once.
 */
#include "app/lobby/machines/LobbyIconsDownloadingManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, LobbyIconsDownloadingManager, ILobbyIconsDownloadingManager)

namespace {

constexpr std::string_view WaitObject = "the lobby's icons";
constexpr float ColumnsInSight = 4; // a big tile fills one, a small one half of it

std::vector<MachinePtr> MachinesInSight(const LobbyData& lobby) {
    std::vector<MachinePtr> picked;
    float weight = 0;
    // Weighed before each column, and columns are taken whole. With two small tiles in each, the
    // weight is 4 after four columns, which still lets in a fifth.
    for (auto column = lobby.Tiles.begin(); column != lobby.Tiles.end() && weight <= ColumnsInSight; ++column)
        for (const MachinePtr& machine : column->second) {
            if (!machine) continue;
            picked.push_back(machine);
            weight += machine->IsBigSymbolMachine ? 1 : 0.5f;
        }
    return picked;
}

}

void LobbyIconsDownloadingManager::Initialize() {
    _loginManager->RegisterWaitObject(WaitObject);
    _zoneLoginResponseService->OnReceived().Take(1).Subscribe(*this, &LobbyIconsDownloadingManager::DownloadIcons);
}

void LobbyIconsDownloadingManager::DownloadIcons(const ZoneLoginResponse& login) {
    const auto picked = login.Lobbies.empty() ? std::vector<MachinePtr>() : MachinesInSight(login.Lobbies.front());
    if (picked.empty()) return _loginManager->UnRegisterWaitObject(WaitObject);
    // All numbers go in before the first download starts. Otherwise an icon that reports at once
    // could empty the set and release the login early.
    for (std::size_t i = 0; i < picked.size(); ++i)
        _outstanding.insert(i);
    for (std::size_t i = 0; i < picked.size(); ++i)
        DownloadIcon(*picked[i], Bound(*this, [this, i] { OnReported(i); }));
}

// One that is missing or fails holds nobody back.
void LobbyIconsDownloadingManager::DownloadIcon(const MachineData& machine, std::function<void()> onReported) {
    const std::string key =
        machine.IsBigSymbolMachine ? machine.AnimatedIconPath() : machine.SmallIconAddressablesPath();
    const auto download = Bound(*this, [this, key, onReported] {
        _addressablesManager->DownloadBundleByKey(
            key, nullptr, [onReported](bool) { onReported(); }, nullptr, false);
    });
    // Both outcomes lead to onReported, directly or by way of the download.
    _addressablesManager->CheckForAsset(key, download, onReported);
}

void LobbyIconsDownloadingManager::OnReported(std::size_t icon) {
    // A repeated report ends here, so the login is released just once.
    if (!_outstanding.contains(icon)) return;
    InnerLog(*this, "Downloading completed - {}", _outstanding.size());
    _outstanding.erase(icon);
    if (_outstanding.empty()) _loginManager->UnRegisterWaitObject(WaitObject);
}

}
