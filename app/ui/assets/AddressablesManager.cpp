/*
 * Answers requests for templates, scenes, assets and downloads by name, and holds back those that
 * need the server's catalogue until it has come. Initialize lists the bundles already at hand and
 * starts FetchCatalogue, which tries until the server's bundles are added, then creates
 * _bundleDownloader and runs what has been waiting. WhenKnown is the gate in front: an action runs
 * at once if its entry is known or _bundleDownloader exists, and otherwise joins _waiting. Past
 * the gate, an entry is looked up in _config, one of its themes is picked by label, and the
 * theme's Reference is loaded, or the request goes on to _bundleDownloader.
 */
#include "app/ui/assets/AddressablesManager.h"

#include "app/core/start/Services.h"
#include "app/net/connection/SmartfoxConnectionState.h"

namespace App {

REGISTER_SERVICE(App, AddressablesManager, IAddressablesManager)

namespace {

constexpr double RetryPause = 2; // seconds

// Hands the outcome of one load to a source whose result the caller already holds, because the
// load itself may only have begun later. A failure keeps its kind and its text.
template <class T>
void Forward(Owner& owner, const Async<T>& result, typename Async<T>::Source to) {
    result.Then(
        owner, [to](const T& value) { to.Succeed(value); },
        [to](const AsyncError& error) { to.Fail(error.kind, error.what()); });
}

// None, and the source has failed, where the entry has nothing to load.
template <class Source>
const AssetData* ThemeOf(const AddressableData* data, std::string_view label, const Source& source) {
    const AssetData* theme = data ? data->GetTheme(label) : nullptr;
    // A null entry and an entry without a fitting theme fail with the same kind; only the text
    // tells them apart.
    if (!theme) source.Fail(AsyncError::Kind::Missing, data ? "Asset not found in the given data" : "data is null");
    return theme;
}

}

void AddressablesManager::Initialize() {
    // Listing these before the fetch lets their entries be used while the server is still being
    // asked, however long that takes.
    _config.AddNewBundles(*_screensConfig);
    StartRoutine(*this, FetchCatalogue());
}

Routine AddressablesManager::FetchCatalogue() {
    // The pause is the loop's step, so the first try comes at once and each later one two seconds
    // after a failure. The number of tries has no limit.
    for (;; co_await RealSeconds(RetryPause)) {
        try {
            co_await Assets::AddBundles(_hosts->StaticAssets);
            break;
        } catch (const AsyncError&) { // the log has it
        }
    }
    // This has to come before _bundleDownloader is set, since the actions released by it look
    // their entries up in _config.
    _config.AddNewBundles(*_screensConfig);
    // The view is made first because the downloader keeps a pointer to it. It stays hidden until a
    // download shows itself.
    _downloadView.Create(*this, "AssetDownloadView").SetActive(false);
    // From this line on WhenKnown runs actions at once instead of queueing them.
    _bundleDownloader = MakeOwner<BundleDownloadHandler>(*_downloadView, _config, *_connectionState);
    _bundleDownloader->PrepareAddressablesForDownloading();
    // The list is moved out before it is walked, so nothing an action does to _waiting can upset
    // the loop.
    for (auto& action : std::exchange(_waiting, {}))
        Guarded(this, "what waited for the catalogue", action);
    // IsReady turns true a frame after the waiting actions have run, so for that time actions
    // already run at once while IsReady still says no.
    co_await NextFrame();
    _isReady = true;
}

// Passing false leaves the existence of _bundleDownloader as the only condition. This is for
// actions that use the downloader itself, which a known entry alone does not provide.
void AddressablesManager::AfterCatalogue(std::function<void()> action) {
    WhenKnown(false, std::move(action));
}

// The action may run inside this call or long after it. Callers therefore copy each string_view
// into a string before capturing it, as the text behind the view may be gone by then.
void AddressablesManager::WhenKnown(bool isKnown, std::function<void()> action) {
    if (isKnown || _bundleDownloader)
        action();
    else
        _waiting.push_back(std::move(action));
}

// --- entries and their themes

void AddressablesManager::CheckForAsset(std::string_view key, std::function<void()> onExists,
                                        std::function<void()> notFound) {
    // Asked twice: now, to see whether waiting is needed, and again in the action, because the
    // catalogue may have brought the key meanwhile. A key counts if it is an asset or a label that
    // finds at least one.
    auto exists = [key = std::string(key)] {
        return Assets::Exists(key) || !Assets::FindByLabels(std::span(&key, 1)).empty();
    };
    // A known key is answered without the catalogue, but "not found" can only be said once the
    // catalogue has come. An empty callback is skipped.
    WhenKnown(exists(), [=, this] {
        if (auto answer = exists() ? onExists : notFound) After(*this, 0, answer, TimeKind::Real);
    });
}

// Once the catalogue is there, this releases the other themes if asked to, switches the label, and
// then downloads the entry if its download type allows that now. An unknown name changes nothing.
void AddressablesManager::SetActiveLabel(std::string_view name, std::string_view label, bool releaseOthers) {
    AfterCatalogue([this, name = std::string(name), label = std::string(label), releaseOthers] {
        AddressableData* data = _config.GetData(name);
        if (!data) return;
        // Themes without a label are released whichever label is chosen. With "Winter" chosen,
        // "Summer" and the unlabelled theme go and "Winter" stays; with an empty label, all themes
        // go.
        for (const AssetData& theme : data->Themes)
            if (releaseOthers && (theme.Label != label || theme.Label.empty())) ReleaseAsset(theme.Reference);
        data->ActiveLabel = label;

        const bool isInLobby = Scenes::ActiveName().find("Lobby") != std::string::npos;
        // The label stays switched even where no download follows. Entries for the lobby go on
        // only if the active scene has "Lobby" in its name; other types, except those downloaded
        // when needed, go on at once.
        if (data->DownloadType == DownloadType::DownloadWhenNeeded) return;
        if (data->DownloadType == DownloadType::DownloadInLobby && !isInLobby) return;
        _bundleDownloader->DownloadBundle(*data, {}, nullptr);
    });
}

// --- downloads

bool AddressablesManager::IsLoadingBundlesDownloaded() {
    // Has to be asked repeatedly: it says no until the catalogue has come, and the first call
    // after that is what starts the batch.
    return _bundleDownloader && _bundleDownloader->IsLoadingBundlesDownloaded();
}

void AddressablesManager::DownloadBundle(std::string_view name, std::string_view label, Completion onComplete) {
    AfterCatalogue([this, name = std::string(name), label = std::string(label), onComplete] {
        // An unknown name is reported as a failed download, so the caller gets an answer either
        // way.
        if (const AddressableData* entry = _config.GetData(name))
            _bundleDownloader->DownloadBundle(*entry, label, onComplete);
        else if (onComplete)
            After(*this, 0, std::bind(onComplete, false), TimeKind::Real);
    });
}

void AddressablesManager::DownloadBundleByKey(std::string_view key, Progress onProgress, Completion onComplete,
                                              std::function<void(std::function<void()>)> onDisposable, bool queued) {
    LoadParams request;
    request.Key = key;
    request.OnProgress = std::move(onProgress);
    request.OnComplete = std::move(onComplete);
    request.OnDisposable = std::move(onDisposable);
    // No entry is looked up, so the key need not belong to one. Even with queued false the request
    // waits for the catalogue; after that the flag decides between the queue and an immediate
    // start.
    AfterCatalogue([this, request, queued] { _bundleDownloader->DownloadBundle(request, queued); });
}

void AddressablesManager::DownloadBundles(Entries entries, std::function<void(const Entries&)> onComplete) {
    AfterCatalogue([=, this] {
        // The routine belongs to the downloader, whose queue it works on. onComplete receives the
        // entries whose download failed, so an empty list means that none did.
        StartRoutine(*_bundleDownloader, _bundleDownloader->DownloadAssetsEnumerator(entries, onComplete));
    });
}

void AddressablesManager::ShowDownload(std::string_view name) {
    const AddressableData* entry = _config.GetData(name);
    // Before the catalogue has come this does nothing and is not made up for later.
    if (entry && _bundleDownloader) _bundleDownloader->ShowDownload(*entry);
}

// --- templates

Async<Asset<Template>> AddressablesManager::GetScreenAsset(std::string_view name, std::string_view label) {
    return GetTemplate(_config.Screens, name, label);
}

Async<Asset<Template>> AddressablesManager::GetPopupAsset(std::string_view name, std::string_view label) {
    return GetTemplate(_config.Popups, name, label);
}

Async<Asset<Template>> AddressablesManager::GetViewAsset(std::string_view name, std::string_view label) {
    return GetTemplate(_config.Views, name, label);
}

// Returns a result that may still be open and fills it after the gate. The list can be captured by
// reference because it is a member of _config, while name and label are copied.
Async<Asset<Template>> AddressablesManager::GetTemplate(AddressablesConfig::List& list, std::string_view name,
                                                        std::string_view label) {
    Async<Asset<Template>>::Source source;
    // The entry is looked up again inside the action, since one that is unknown now may come with
    // the catalogue.
    WhenKnown(_config.GetData(name), [this, &list, name = std::string(name), label = std::string(label), source] {
        Forward(*this, GetAssetByData(_config.GetData(name, list), label), source);
    });
    return source.Result();
}

Async<Asset<Template>> AddressablesManager::GetAssetByData(const AddressableData* data, std::string_view label) {
    Async<Asset<Template>>::Source source;
    const AssetData* theme = ThemeOf(data, label, source);
    if (!theme) return source.Result();
    // A theme was found, so data is not null here. The use is recorded at the request, before it
    // is known whether the load succeeds. Entries that are to be kept leave no record here for the
    // cache manager to expire.
    if (!data->KeepInCacheWhenExpired) _assetsCacheManager->CacheAssetUsage(theme->Reference, CachedAssetType::Bundle);
    // A theme marked for loading at once still takes the asynchronous way while any byte of it has
    // to be downloaded; only at a size of 0 is it loaded within this call.
    if (!theme->LoadSynchronously || Assets::DownloadSize(theme->Reference) > 0)
        return LoadAssetAsync<Template>(theme->Reference, theme->ReleaseHandleAfterLoad);

    if (auto loaded = LoadAsset<Template>(theme->Reference, theme->ReleaseHandleAfterLoad))
        source.Succeed(std::move(loaded));
    else
        source.Fail(AsyncError::Kind::Broken, theme->Reference + " cannot be loaded");
    return source.Result();
}

// Only the theme of the active label is let go. A template fetched under another label stays in
// the pool until its own key is released.
void AddressablesManager::Release(AddressablesConfig::List& list, std::string_view name) {
    const AddressableData* entry = _config.GetData(name, list);
    if (const AssetData* theme = entry ? entry->ActiveTheme() : nullptr) ReleaseAsset(theme->Reference);
}

// --- scenes

Async<SceneLoad> AddressablesManager::LoadSceneHandle(std::string_view name, bool activateOnLoad, SceneMode mode,
                                                      std::string_view label) {
    Async<SceneLoad>::Source source;
    // Refused as Cancelled rather than Missing, so that a caller can tell it from a scene that
    // does not exist.
    if (Scenes::ActiveName() == name) {
        const std::string refusal = fmt::format("Load scene failed because you are already in {} scene", name);
        Log::Info("{}", refusal);
        source.Fail(AsyncError::Kind::Cancelled, refusal);
        return source.Result();
    }
    WhenKnown(_config.GetData(name), [=, this, name = std::string(name), label = std::string(label)] {
        // The source succeeds as soon as loading has been started; the end of it is told by the
        // handle's own Done.
        if (const AssetData* theme = ThemeOf(_config.GetData(name, _config.Scenes), label, source))
            source.Succeed(Scenes::Load(theme->Reference, mode, activateOnLoad));
    });
    return source.Result();
}

// Waits in two steps, first for the handle and then for its Done, so the result comes only when
// the scene has finished loading. A failure in either step ends up in the same source.
Async<std::string> AddressablesManager::LoadScene(std::string_view name, bool activateOnLoad, SceneMode mode,
                                                  std::string_view label) {
    Async<std::string>::Source source;
    LoadSceneHandle(name, activateOnLoad, mode, label)
        .Then(
            *this, [this, source](const SceneLoad& load) { Forward(*this, load.Done(), source); },
            [source](const AsyncError& error) { source.Fail(error.kind, error.what()); });
    return source.Result();
}

// --- assets by key

std::shared_ptr<void> AddressablesManager::LoadNow(const AssetReader& reader, std::string_view key, bool autoRelease) {
    // Goes straight to the loader without waiting for the catalogue, so a key that only the
    // catalogue brings cannot be found before then.
    return _assetLoader.LoadAsset(reader, key, autoRelease);
}

void AddressablesManager::Load(const AssetReader& reader, std::string_view key, bool autoRelease,
                               Assets::Untyped::Progress onProgress, Assets::Untyped::Result done) {
    // The key has to exist for the reader's type to pass at once. The reader is held by reference
    // across the wait, so it must outlive the load.
    WhenKnown(Assets::Exists(key, reader.type), [=, this, &reader, key = std::string(key)] {
        _assetLoader.LoadAssetAsync(reader, key, autoRelease, onProgress, done);
    });
}

}
