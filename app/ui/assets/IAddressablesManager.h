// The app's door to its bundles: templates and scenes by name and in their theme, kept until released, and downloads.
// Every template is an entry, named by its key; what else a bundle can say stands in content/README.md.
//
//     Asset<Template> view = co_await _addressables->GetViewAsset("CrownLoadingView");
//     _addressables->GetPopupAsset(name).Then(*this, onLoaded, onFailed);
//     _addressables->DownloadBundle("StoreScreen", {}, Bound(*this, [this](bool isHere) { ... }));
//
// What ships with the game is served from the start; all else waits until the server's catalogue has come.
#pragma once

#include "app/ui/assets/AddressableData.h"
#include "runtime/assets/Assets.h"
#include "runtime/assets/Scenes.h"

#include <functional>

namespace App {

class IAddressablesManager {
public:
    using Completion = std::function<void(bool succeeded)>;
    using Progress = std::function<void(const Assets::DownloadProgress&)>;
    using Entries = std::vector<AddressableData*>;

    virtual ~IAddressablesManager() = default;

    virtual bool IsReady() const = 0;              // all bundles are known, and downloads can start
    virtual bool IsLoadingBundlesDownloaded() = 0; // the first question starts their download

    // --- entries and their themes
    virtual void CheckForAsset(std::string_view key, std::function<void()> onExists,
                               std::function<void()> notFound = nullptr) = 0;     // in a later frame
    virtual AddressableData* GetAddressableFromConfig(std::string_view name) = 0; // none: not known, or not yet
    virtual void SetActiveLabel(std::string_view name, std::string_view label, bool releaseOthers = true) = 0;

    // --- downloads. One that the network broke off says false, and once more true when it has come after all.
    virtual void DownloadBundle(std::string_view name, std::string_view label = {},
                                Completion onComplete = nullptr) = 0;
    // All bundles with an asset of that key or label. onDisposable gets what cancels it, as soon as it runs.
    virtual void DownloadBundleByKey(std::string_view key, Progress onProgress, Completion onComplete,
                                     std::function<void(std::function<void()> cancel)> onDisposable = nullptr,
                                     bool queued = true) = 0;
    virtual void DownloadBundles(Entries entries, std::function<void(const Entries& failed)> onComplete = nullptr) = 0;

    virtual void ShowDownload(std::string_view name) = 0; // on the screen, while the player waits for it

    // --- templates, downloaded if need be. An empty label is the active theme. An unknown name fails as Missing.
    virtual Async<Asset<Template>> GetScreenAsset(std::string_view name, std::string_view label = {}) = 0;
    virtual Async<Asset<Template>> GetPopupAsset(std::string_view name, std::string_view label = {}) = 0;
    virtual Async<Asset<Template>> GetViewAsset(std::string_view name, std::string_view label = {}) = 0;
    virtual Async<Asset<Template>> GetAssetByData(const AddressableData* data, std::string_view label = {}) = 0;
    virtual void ReleaseScreenAsset(std::string_view name) = 0; // of its active theme
    virtual void ReleasePopupAsset(std::string_view name) = 0;
    virtual void ReleaseViewAsset(std::string_view name) = 0;

    // --- scenes. Asked for the active one, they fail as Cancelled.
    virtual Async<SceneLoad> LoadSceneHandle(std::string_view name, bool activateOnLoad = true,
                                             SceneMode mode = SceneMode::Single, std::string_view label = {}) = 0;
    virtual Async<std::string> LoadScene(std::string_view name, bool activateOnLoad = true,
                                         SceneMode mode = SceneMode::Single, std::string_view label = {}) = 0;

    // --- any asset by its key. It stays loaded until ReleaseAsset; with autoRelease only while somebody holds it.
    template <class T>
    Asset<T> LoadAsset(std::string_view key, bool autoRelease = false) { // blocks; none unless it is on the device
        return std::static_pointer_cast<T>(LoadNow(*AssetReader::Of<T>(), key, autoRelease));
    }
    template <class T>
    Async<Asset<T>> LoadAssetAsync(std::string_view key, bool autoRelease = false,
                                   std::function<void(float)> onProgress = nullptr);
    virtual void ReleaseAsset(std::string_view key) = 0;

protected:
    virtual std::shared_ptr<void> LoadNow(const AssetReader& reader, std::string_view key, bool autoRelease) = 0;
    virtual void Load(const AssetReader& reader, std::string_view key, bool autoRelease,
                      Assets::Untyped::Progress onProgress, Assets::Untyped::Result done) = 0;
};

template <class T>
Async<Asset<T>> IAddressablesManager::LoadAssetAsync(std::string_view key, bool autoRelease,
                                                     std::function<void(float)> onProgress) {
    typename Async<Asset<T>>::Source source;
    auto report = [source, onProgress = std::move(onProgress)](float progress) {
        source.SetProgress(progress);
        if (onProgress) onProgress(progress);
    };
    Load(*AssetReader::Of<T>(), key, autoRelease, std::move(report),
         [source](std::shared_ptr<void> asset, std::exception_ptr error) {
             if (error)
                 source.Fail(error);
             else
                 source.Succeed(std::static_pointer_cast<T>(std::move(asset)));
         });
    return source.Result();
}

}
