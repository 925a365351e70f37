/*
 * Loads assets through a reader, at once or in the background, and holds on to those not marked
 * for automatic release. Both ways fill the same _pool, ordered by key and then by reader, and
 * ReleaseAsset drops all that is held under a key. Errors of background loads pass through
 * ErrorHandler, which logs those of the network, before the caller gets them.
 */
#include "app/ui/assets/AssetLoadHandler.h"

#include "app/core/log/InnerLog.h"

namespace App {

bool ErrorHandler::IsDownloadError(const std::exception_ptr& error) {
    if (!error) return false;
    const AsyncError reason = AsAsyncError(error);
    if (reason.kind != AsyncError::Kind::Network && reason.kind != AsyncError::Kind::TimedOut) return false;
    Log::Error("Addressables ErrorHandler: {}", reason.what());
    return true;
}

std::shared_ptr<void> AssetLoadHandler::LoadAsset(const AssetReader& reader, std::string_view key, bool autoRelease) {
    auto asset = Assets::Untyped::LoadNow(reader, key);
    // Loading the same key again with the same reader fills the same slot, so one release is
    // enough however many loads there were.
    if (asset && !autoRelease) _pool[std::string(key)][&reader] = asset;
    return asset;
}

void AssetLoadHandler::LoadAssetAsync(const AssetReader& reader, std::string_view key, bool autoRelease,
                                      Assets::Untyped::Progress onProgress, Assets::Untyped::Result done) {
    auto deliver = [this, &reader, key = std::string(key), autoRelease,
                    done = std::move(done)](std::shared_ptr<void> asset, std::exception_ptr error) {
        ErrorHandler::IsDownloadError(error);
        // Pooled before done is called, so that a release from within done already finds the
        // asset.
        if (asset && !autoRelease) _pool[key][&reader] = asset;
        done(std::move(asset), error);
    };
    auto report = [onProgress = std::move(onProgress), steps = ProgressSteps()](float progress) mutable {
        // After 0.5 the next value must exceed 0.55. After 0.95 even 1 is held back, so the end
        // has to be learned from done and not from the progress.
        if (onProgress && steps.IsNew(progress)) onProgress(progress);
    };
    Assets::Untyped::Load(reader, key, {}, Bound(*this, std::move(deliver)), Bound(*this, std::move(report)));
}

void AssetLoadHandler::ReleaseAsset(std::string_view key) {
    auto pooled = _pool.find(key);
    if (pooled == _pool.end()) return;
    InnerLog(*this, "Starting to release - {}", key);
    // The node leaves the pool first and its assets are let go when the method returns, so the
    // pool is already in order by then.
    auto released = _pool.extract(pooled);
    InnerLog(*this, "Released - {}", key);
}

}
