// Downloads machines when they are asked for, and ahead those that the next level opens.
#pragma once

#include "app/machine/access/IMachineDownloadManager.h"
#include "runtime/streams/Container.h"

#include <map>

namespace App {

class IAddressablesManager;
class IMachineDataManager;
class IPlayerProfileManager;

// Progress, callbacks and cancel functions are kept per machine name, so several machines can be
// tracked at the same time. The single request stands apart: there is one for the whole manager.
class MachineDownloadManager : public IMachineDownloadManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    float DownloadProgress(const std::string& machine) const override;
    // A machine counts as downloading as long as it has an entry in _pending, whatever _progress
    // says about it.
    bool IsDownloading(const std::string& machine) const override { return _pending.contains(machine); }
    void MarkAsDownloaded(const std::string& machine) override;
    bool IsMachineCached(const std::string& machine) override;
    void StartDownloading(const std::string& machine, OnProgress onProgress,
                          std::function<void()> singleRequest) override;
    void AbortSingleRequestLaunch() override;
    void SetPendingDownload(const std::string& machine, OnProgress onProgress) override;

private:
    void VerifySingleRequest(std::function<void()> singleRequest);
    void OnProgressed(const std::string& machine, float progress);
    void OnDownloaded(const std::string& machine);
    void OnFailed(const std::string& machine);
    void OnSceneChanged(const std::string& scene);
    void DownloadNextLevel(int64_t level);

    Injected<IMachineDataManager> _machineDataManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IAddressablesManager> _addressablesManager;

    std::map<std::string, float> _progress;
    // The keys alone answer IsDownloading, so an entry that stayed after its download had ended
    // would keep the machine reported as downloading.
    std::map<std::string, OnProgress> _pending;
    std::map<std::string, std::function<void()>> _cancel; // of each machine's latest download
    // One slot, not one per machine: a later request can only take the place of an earlier one.
    std::function<void()> _singleRequest;
    SerialSubscription _levelSubscription;
};

}
