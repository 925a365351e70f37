// Learns from the server which bundles there are besides those that ship, and hands out what is in them.
#pragma once

#include "app/core/config/HostsConfig.h"
#include "app/ui/assets/AssetLoadHandler.h"
#include "app/ui/assets/BundleDownloadHandler.h"
#include "app/ui/assets/IAssetsCacheManager.h"
#include "app/ui/stage/LastingView.h"

namespace App {

// Joins the entries in _config, the pool of loaded assets and the downloader behind one interface.
// It is also the Owner to which its routines and callbacks are tied.
class AddressablesManager : public IAddressablesManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    // Turns true one frame after the actions that waited for the catalogue have been run, and
    // stays so.
    bool IsReady() const override { return _isReady; }
    bool IsLoadingBundlesDownloaded() override;

    void CheckForAsset(std::string_view key, std::function<void()> onExists, std::function<void()> notFound) override;
    // Answers from what is listed now, without waiting, so an entry that comes with the catalogue
    // is not found earlier. The pointer leads into _config, not to a copy.
    AddressableData* GetAddressableFromConfig(std::string_view name) override { return _config.GetData(name); }
    void SetActiveLabel(std::string_view name, std::string_view label, bool releaseOthers) override;

    void DownloadBundle(std::string_view name, std::string_view label, Completion onComplete) override;
    void DownloadBundleByKey(std::string_view key, Progress onProgress, Completion onComplete,
                             std::function<void(std::function<void()>)> onDisposable, bool queued) override;
    void DownloadBundles(Entries entries, std::function<void(const Entries&)> onComplete) override;

    void ShowDownload(std::string_view name) override;

    Async<Asset<Template>> GetScreenAsset(std::string_view name, std::string_view label) override;
    Async<Asset<Template>> GetPopupAsset(std::string_view name, std::string_view label) override;
    Async<Asset<Template>> GetViewAsset(std::string_view name, std::string_view label) override;
    Async<Asset<Template>> GetAssetByData(const AddressableData* data, std::string_view label) override;
    // These three let go of the template under the entry's active label, so they should be called
    // before that label is switched.
    void ReleaseScreenAsset(std::string_view name) override { Release(_config.Screens, name); }
    void ReleasePopupAsset(std::string_view name) override { Release(_config.Popups, name); }
    void ReleaseViewAsset(std::string_view name) override { Release(_config.Views, name); }

    Async<SceneLoad> LoadSceneHandle(std::string_view name, bool activateOnLoad, SceneMode mode,
                                     std::string_view label) override;
    Async<std::string> LoadScene(std::string_view name, bool activateOnLoad, SceneMode mode,
                                 std::string_view label) override;

    // Takes the key an asset was loaded under, which for an entry is its theme's Reference and not
    // its name.
    void ReleaseAsset(std::string_view key) override { _assetLoader.ReleaseAsset(key); }

private:
    std::shared_ptr<void> LoadNow(const AssetReader& reader, std::string_view key, bool autoRelease) override;
    void Load(const AssetReader& reader, std::string_view key, bool autoRelease, Assets::Untyped::Progress onProgress,
              Assets::Untyped::Result done) override;

    Routine FetchCatalogue();
    void AfterCatalogue(std::function<void()> action); // now, or in the order asked for once it has come
    // Runs the action now if isKnown is true or the catalogue has come, and otherwise stores it in
    // _waiting.
    void WhenKnown(bool isKnown, std::function<void()> action);
    Async<Asset<Template>> GetTemplate(AddressablesConfig::List& list, std::string_view name, std::string_view label);
    void Release(AddressablesConfig::List& list, std::string_view name);

    // The downloader keeps a reference to this and a pointer to the view. Both are declared before
    // _bundleDownloader, so they are destroyed after the manager has let go of it.
    AddressablesConfig _config;
    AssetLoadHandler _assetLoader;
    LastingView<AssetDownloadView> _downloadView;
    std::shared_ptr<BundleDownloadHandler> _bundleDownloader; // none until the catalogue has come
    // Filled only while _bundleDownloader is empty, and emptied in one go by FetchCatalogue.
    std::vector<std::function<void()>> _waiting;
    bool _isReady = false;

    Injected<IAssetsCacheManager> _assetsCacheManager;
    Injected<HostsConfig> _hosts;
    Injected<ScreensConfig> _screensConfig;
    Injected<SmartfoxConnectionState> _connectionState;
};

}
