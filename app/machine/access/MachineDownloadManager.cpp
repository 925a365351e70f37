/*
 * Keeps the state of machine bundle downloads by name: percentages in _progress, running downloads
 * with their listeners in _pending, and the means to stop them in _cancel. StartDownloading fills
 * these, and the loader's callbacks lead to OnProgressed, OnDownloaded or OnFailed. _singleRequest
 * holds at most one launch callback, given up once downloads overlap. The login scene resets
 * everything; the main lobby starts fetching machines for the next level.
 */
#include "app/machine/access/MachineDownloadManager.h"

#include "app/core/start/Services.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, MachineDownloadManager, IMachineDownloadManager)

namespace {

constexpr float Complete = 100;

}

void MachineDownloadManager::Initialize() {
    Scenes::OnActiveChanged().Subscribe(*this, &MachineDownloadManager::OnSceneChanged);
}

float MachineDownloadManager::DownloadProgress(const std::string& machine) const {
    // An unknown machine and one that has just started both give 0.
    auto found = _progress.find(machine);
    return found == _progress.end() ? 0 : found->second;
}

void MachineDownloadManager::MarkAsDownloaded(const std::string& machine) {
    if (IsDownloadComplete(machine)) return;
    _progress[machine] = Complete;
    OnMachineDownloaded.Execute(machine);
}

bool MachineDownloadManager::IsMachineCached(const std::string& machine) {
    // Nothing left to fetch means that the bundle is on the device.
    if (Assets::DownloadSize(machine) > 0) return false;
    MarkAsDownloaded(machine);
    return true;
}

void MachineDownloadManager::StartDownloading(const std::string& machine, OnProgress onProgress,
                                              std::function<void()> singleRequest) {
    // Has to come before onProgress is moved into _pending below.
    if (onProgress && IsDownloadComplete(machine)) onProgress(Complete);
    if (IsDownloading(machine)) return;
    // Must run before this machine enters _pending, or it would count as its own overlap.
    VerifySingleRequest(std::move(singleRequest));
    OnStartMachineDownloading.Execute(machine);
    // Stored even without a listener: the entry itself marks the download as awaited.
    _pending[machine] = std::move(onProgress);
    _progress[machine] = 0;
    _addressablesManager->DownloadBundleByKey(
        machine,
        Bound(*this,
              [this, machine](const Assets::DownloadProgress& status) {
                  OnProgressed(machine, status.Fraction() * Complete);
              }),
        Bound(*this, [this, machine](bool succeeded) { succeeded ? OnDownloaded(machine) : OnFailed(machine); }),
        Bound(*this, [this, machine](std::function<void()> cancel) { _cancel[machine] = std::move(cancel); }), false);
}

// A machine opens by itself only while it is clear which one the player waits for.
void MachineDownloadManager::VerifySingleRequest(std::function<void()> singleRequest) {
    // If A runs with a callback and B starts, A's callback is dropped and B's is not stored, so
    // neither opens by itself.
    if (!_pending.empty()) {
        if (_singleRequest) AbortSingleRequestLaunch();
    } else if (!_singleRequest && singleRequest) {
        _singleRequest = std::move(singleRequest);
        Log::Info("Machine download callback set");
    }
}

void MachineDownloadManager::AbortSingleRequestLaunch() {
    _singleRequest = nullptr;
    Log::Info("Machine download callback cancelled");
}

void MachineDownloadManager::SetPendingDownload(const std::string& machine, OnProgress onProgress) {
    _pending[machine] = std::move(onProgress);
}

void MachineDownloadManager::OnProgressed(const std::string& machine, float progress) {
    _progress[machine] = progress;
    auto pending = _pending.find(machine);
    // Calls a copy, because the listener may replace its own entry through SetPendingDownload
    // while it runs.
    if (pending != _pending.end() && pending->second) OnProgress(pending->second)(progress);
}

void MachineDownloadManager::OnDownloaded(const std::string& machine) {
    const bool wasAwaited = _pending.erase(machine) > 0; // else it had failed, and has come after all
    MarkAsDownloaded(machine);
    Log::Info("Machine downloaded - {}", machine);
    OnMachineDownloaded.Execute(machine);
    if (!wasAwaited || !_singleRequest) return;
    // Emptied before the call, so the callback may start another download without finding itself
    // still set.
    std::exchange(_singleRequest, nullptr)();
    Log::Info("Machine download callback invoked");
    Log::Info("Machine download callback set to null");
}

void MachineDownloadManager::OnFailed(const std::string& machine) {
    // A failure reported after the reset for login, or after success, finds no entry and is
    // ignored.
    if (_pending.erase(machine) == 0) return;
    _progress.erase(machine);
    if (_singleRequest) AbortSingleRequestLaunch();
    OnMachineDownloadFailed.Execute(machine);
}

void MachineDownloadManager::OnSceneChanged(const std::string& scene) {
    if (scene.find("Login") != scene.npos) {
        // Cleared before the cancels, so failures they cause are not announced.
        _pending.clear();
        // The loop walks a detached map, so a cancel may touch _cancel meanwhile.
        for (auto& [machine, cancel] : std::exchange(_cancel, {}))
            if (cancel) cancel();
        _progress.clear();
        _singleRequest = nullptr;
        Log::Info("Machine download callback set to null because of scene change");
    }
    if (scene.find("MainLobby") != scene.npos)
        _levelSubscription = _playerProfileManager->Level.Subscribe(*this, &MachineDownloadManager::DownloadNextLevel);
}

void MachineDownloadManager::DownloadNextLevel(int64_t level) {
    for (auto& machine : _machineDataManager->LobbyMachines().Value()) {
        auto& name = machine->ClientName;
        // At level 4 this picks the machines of level 5. IsMachineCached comes last because it may
        // mark the machine as downloaded and announce it.
        if (double(machine->Level) != double(level) + 1 || IsDownloadComplete(name) || IsDownloading(name) ||
            IsMachineCached(name))
            continue;
        if (auto icon = machine->SmallIconAddressablesPath(); Assets::DownloadSize(icon) > 0)
            Assets::Download(icon, *this);
        StartDownloading(name, nullptr, nullptr);
    }
}

}
