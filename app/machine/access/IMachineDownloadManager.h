// Machines' bundles, by client name. Progress runs from 0 to 100.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <functional>
#include <string>

namespace App {

class IMachineDownloadManager {
public:
    using OnProgress = std::function<void(float)>; // kept: bind it to its owner

    virtual ~IMachineDownloadManager() = default;

    virtual float DownloadProgress(const std::string& machine) const = 0;
    bool IsDownloadComplete(const std::string& machine) const { return DownloadProgress(machine) >= 100; }
    virtual bool IsDownloading(const std::string& machine) const = 0;
    virtual void MarkAsDownloaded(const std::string& machine) = 0;
    // Whether it is on the device; then it counts as downloaded from now on.
    virtual bool IsMachineCached(const std::string& machine) = 0;

    // Nothing happens while it downloads already. `singleRequest` is called at the end, unless another machine's
    // download overlaps with this one.
    virtual void StartDownloading(const std::string& machine, OnProgress onProgress = nullptr,
                                  std::function<void()> singleRequest = nullptr) = 0;
    virtual void AbortSingleRequestLaunch() = 0;
    virtual void SetPendingDownload(const std::string& machine, OnProgress onProgress) = 0; // for a tile made anew

    Command<std::string> OnStartMachineDownloading;
    Command<std::string> OnMachineDownloaded;     // may come twice for one download
    Command<std::string> OnMachineDownloadFailed; // it is no longer downloading, and can be started again
};

}
