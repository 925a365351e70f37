// Brings bundles to the device: one after another, in batches by their download type, and once more after a
// reconnection when the network broke one off.
#pragma once

#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/assets/AddressablesConfig.h"
#include "app/ui/assets/AssetDownloadView.h"
#include "app/ui/assets/IAddressablesManager.h"

#include <set>

namespace App {

struct LoadParams {
    std::string Key;
    IAddressablesManager::Progress OnProgress;
    IAddressablesManager::Completion OnComplete; // after each attempt
    std::function<void(std::function<void()> cancel)> OnDisposable;
    bool ShowProgressBar = false;
    std::string ProgressInfo; // empty: the view shows no text
    std::string AssetName;
    bool Success = false, Completed = false;
};

class BundleDownloadHandler : public Owner {
public:
    using Entries = IAddressablesManager::Entries;

    BundleDownloadHandler(AssetDownloadView& view, AddressablesConfig& config, SmartfoxConnectionState& connection);

    void PrepareAddressablesForDownloading(); // starts the first batch, and that of the lobby when its scene comes
    bool IsLoadingBundlesDownloaded();        // starts their batch
    void DownloadBundle(const AddressableData& entry, std::string_view label, IAddressablesManager::Completion done);
    void DownloadBundle(LoadParams request, bool queued);
    void ShowDownload(const AddressableData& entry); // of one that the player waits for
    Routine DownloadAssetsEnumerator(Entries entries, std::function<void(const Entries& failed)> onComplete = nullptr);
    static int64_t GetDownloadSize(std::span<const std::string> keys);

private:
    using Request = std::shared_ptr<LoadParams>;

    void StartBatch(DownloadType type);
    Routine RunBatch(DownloadType type);
    void AddToQueue(Request request);
    void TakeNext();
    void Run(Request request);
    Routine Download(Request request);
    void Show(const Request& request);
    void ShowProgress(const LoadParams& request, const Assets::DownloadProgress& progress);
    void Hide(const Request& request);
    void RetryOldestFailed();

    Ref<AssetDownloadView> _downloadView;
    AddressablesConfig& _config;
    std::set<DownloadType> _downloadingTypes, _fullyDownloadedTypes;
    std::deque<Request> _downloadables, _downloadingFailedAssets;
    Request _shown;   // what the view tells of
    Request _retried; // when it succeeds, the next failed one follows
    bool _isDownloading = false;
};

}
