/*
 * Downloads bundles singly or in batches by download type, and shows the progress of one request
 * in the view. Queued requests go through AddToQueue, TakeNext and Run, and the end of a download
 * takes the next from the queue; requests that are not queued go straight to Run. A request is one
 * shared object, so a batch can watch its Completed flag while the queue works on it. Requests
 * that fail because of the network are kept and put back in the queue after a new connection.
 */
#include "app/ui/assets/BundleDownloadHandler.h"

#include "app/core/log/InnerLog.h"
#include "app/ui/assets/AssetLoadHandler.h"

#include <algorithm>

namespace App {

namespace {

constexpr int64_t Kilobyte = 1024;

// Shared because the queue, a batch, the view and the list of failures may hold the same request,
// and _shown and _retried recognise it by its address.
std::shared_ptr<LoadParams> RequestFor(const AddressableData& entry, std::string_view label) {
    auto request = std::make_shared<LoadParams>();
    if (const AssetData* theme = entry.GetTheme(label)) request->Key = theme->DownloadKey();
    request->AssetName = entry.Name;
    request->ShowProgressBar = entry.ShowDownloading;
    request->ProgressInfo = entry.DownloadingInfo;
    return request;
}

}

BundleDownloadHandler::BundleDownloadHandler(AssetDownloadView& view, AddressablesConfig& config,
                                             SmartfoxConnectionState& connection)
    : _downloadView(&view), _config(config) {
    connection.CurrentConnectionState.Subscribe(*this, [this](ConnectionState state) {
        // Only one request is brought back here; its success brings the next, at the end of
        // Download.
        if (state == ConnectionState::Connected) RetryOldestFailed();
    });
}

// --- batches

void BundleDownloadHandler::PrepareAddressablesForDownloading() {
    StartBatch(DownloadType::DownloadOnStart);
    Scenes::OnActiveChanged().Subscribe(*this, [this](const std::string& scene) {
        // Entering the lobby again does nothing more, since StartBatch lets each type through
        // once.
        if (scene.find("Lobby") != scene.npos) StartBatch(DownloadType::DownloadInLobby);
    });
}

// The first call starts the batch and later ones only look. The type counts as done once its
// requests have ended, including those that failed.
bool BundleDownloadHandler::IsLoadingBundlesDownloaded() {
    StartBatch(DownloadType::DownloadOnLoading);
    return _fullyDownloadedTypes.contains(DownloadType::DownloadOnLoading);
}

void BundleDownloadHandler::StartBatch(DownloadType type) {
    // Types are not taken out of the set again, so each batch starts at most once in the life of
    // this object.
    if (_downloadingTypes.insert(type).second) StartRoutine(*this, RunBatch(type));
}

Routine BundleDownloadHandler::RunBatch(DownloadType type) {
    Entries entries = _config.WithDownloadType(type);
    // Entries with nothing left to fetch are dropped, so a batch that is already on the device
    // ends without queueing anything.
    std::erase_if(entries, [](auto* entry) { return Assets::DownloadSize(RequestFor(*entry, {})->Key) == 0; });
    if (!entries.empty()) co_await DownloadAssetsEnumerator(std::move(entries));
    _fullyDownloadedTypes.insert(type);
}

Routine BundleDownloadHandler::DownloadAssetsEnumerator(Entries entries,
                                                        std::function<void(const Entries&)> onComplete) {
    // Has to come before the sort, which reads through the pointers. Entries that wait for a label
    // are passed over and do not count as failed.
    std::erase_if(
        entries, [](auto* entry) { return !entry || (entry->DownloadIfActiveLabelSet && !entry->IsActiveLabelSet()); });
    // Highest priority first, with equals in the order given: priorities 1, 5, 5 become the two
    // fives as they stood and then the 1.
    std::stable_sort(entries.begin(), entries.end(), [](auto* a, auto* b) { return a->Priority > b->Priority; });
    std::vector<Request> requests;
    // Requests are made in the order of entries, and the loop below relies on it to match each
    // failed request to its entry.
    for (const AddressableData* entry : entries)
        AddToQueue(requests.emplace_back(RequestFor(*entry, {})));
    // Failed requests are completed too, so one failure does not hold up the batch. With no
    // requests the condition holds from the start.
    co_await Until([&] { return std::all_of(requests.begin(), requests.end(), [](auto& r) { return r->Completed; }); });

    Entries failed;
    for (std::size_t i = 0; i < requests.size(); ++i)
        if (!requests[i]->Success) failed.push_back(entries[i]);
    if (onComplete) onComplete(failed);
}

// --- single downloads

void BundleDownloadHandler::DownloadBundle(const AddressableData& entry, std::string_view label,
                                           IAddressablesManager::Completion done) {
    Request request = RequestFor(entry, label);
    request->OnComplete = std::move(done);
    AddToQueue(std::move(request));
}

void BundleDownloadHandler::DownloadBundle(LoadParams parameters, bool queued) {
    auto request = std::make_shared<LoadParams>(std::move(parameters));
    if (queued)
        AddToQueue(std::move(request));
    else
        Run(std::move(request));
}

// Runs beside the queue, so the player does not wait for what is queued ahead. The bar is shown
// whatever the entry says, and nothing happens if there is nothing to fetch.
void BundleDownloadHandler::ShowDownload(const AddressableData& entry) {
    Request request = RequestFor(entry, {});
    request->ShowProgressBar = true;
    if (request->ProgressInfo.empty()) request->ProgressInfo = "Downloading";
    if (Assets::DownloadSize(request->Key) > 0) Run(std::move(request));
}

int64_t BundleDownloadHandler::GetDownloadSize(std::span<const std::string> keys) {
    int64_t size = 0;
    for (const std::string& key : keys)
        size += Assets::DownloadSize(key);
    return size;
}

void BundleDownloadHandler::AddToQueue(Request request) {
    _downloadables.push_back(std::move(request));
    // If a download is under way, its end calls TakeNext; if not, nothing else would start the
    // queue.
    if (!_isDownloading) TakeNext();
}

void BundleDownloadHandler::TakeNext() {
    _isDownloading = !_downloadables.empty();
    if (!_isDownloading) return;
    // Moved out and removed before Run, which may lead to further requests being added.
    Request next = std::move(_downloadables.front());
    _downloadables.pop_front();
    Run(std::move(next));
}

void BundleDownloadHandler::Run(Request request) {
    InnerLog(*this, "Downloading - {} - {}", request->AssetName, request->Key);
    // A retry runs the same object again, so the flag from its first run has to be cleared.
    request->Completed = false;
    RoutineHandle download = StartRoutine(*this, Download(request));
    if (!request->OnDisposable) return;
    // The caller gets a function that cancels the download. It holds the request weakly, so
    // keeping the function does not keep the request alive, and calling it after the end does
    // nothing.
    request->OnDisposable(Bound(*this, [this, download, running = std::weak_ptr(request)]() mutable {
        const Request request = running.lock();
        if (!request || request->Completed || !download.IsRunning()) return;
        // A stopped routine does not reach its own last steps, so hiding the view and taking the
        // next request are done here. OnComplete is not called.
        download.Stop();
        Hide(request);
        TakeNext();
    }));
}

Routine BundleDownloadHandler::Download(Request request) {
    if (request->ShowProgressBar && Assets::DownloadSize(request->Key) > 0) Show(request);
    co_await NextFrame(); // nobody hears of it inside their own call

    // The progress callback refers to variables of this routine, so it is given an owner that ends
    // together with them.
    Owner whileRunning;
    ProgressSteps steps;
    auto download = Assets::Download(request->Key, whileRunning, [&](const Assets::DownloadProgress& progress) {
        if (steps.IsNew(progress.Fraction())) ShowProgress(*request, progress);
    });
    if (!download.IsDone()) co_await Until([&] { return download.IsDone(); });

    // Only network failures are kept for another try. OnComplete is still called with false below,
    // and called again when the retry ends.
    if (ErrorHandler::IsDownloadError(download.Error())) _downloadingFailedAssets.push_back(request);
    request->Success = download.HasValue();
    request->Completed = true;
    // Comes before the callback and the next download, since either may show a request of its own.
    Hide(request);
    if (request->OnComplete) Guarded(this, request->Key, [&] { request->OnComplete(request->Success); });
    TakeNext();
    // With A, B and C failed, A's success queues B. If the network fails B again, it goes behind C
    // and the chain rests until the next connection.
    if (request == _retried && request->Success) RetryOldestFailed();
}

// Others that run beside it leave the view alone.
void BundleDownloadHandler::Show(const Request& request) {
    // The latest request to be shown takes the view over; an earlier one goes on, but its progress
    // and its end no longer touch the view.
    _shown = request;
    _downloadView->SetActive(true);
    _downloadView->SetInfoActive(!request->ProgressInfo.empty());
    _downloadView->SetInfo(request->ProgressInfo);
    _downloadView->SetProgress(0);
}

void BundleDownloadHandler::ShowProgress(const LoadParams& request, const Assets::DownloadProgress& progress) {
    if (request.OnProgress) request.OnProgress(progress);
    // The request's own callback has been told by now, whether or not the request is the one
    // shown.
    if (_shown.get() != &request) return;
    // The cast cuts off the fraction, so 0.479 reads as 47%.
    std::string info = fmt::format("{} {}%", request.ProgressInfo, int(progress.Fraction() * 100));
    // Whole kilobytes, rounded down: 1536 of 4096 bytes read as (1/4).
    if (_config.ShowBytesInProgressBar)
        info += fmt::format(" ({}/{})", progress.bytes / Kilobyte, progress.total / Kilobyte);
    _downloadView->SetInfo(info);
    _downloadView->SetProgress(progress.Fraction());
}

void BundleDownloadHandler::Hide(const Request& request) {
    if (_shown != request) return;
    _shown = nullptr;
    _downloadView->SetActive(false);
}

void BundleDownloadHandler::RetryOldestFailed() {
    if (_downloadingFailedAssets.empty()) return;
    // Remembered so that Download can tell the retry from other requests and go on to the next
    // failure only after this one succeeds.
    _retried = std::move(_downloadingFailedAssets.front());
    _downloadingFailedAssets.pop_front();
    AddToQueue(_retried);
}

}
