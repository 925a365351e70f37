/*
 * Loads pictures from memory, from the device or from the network, and hands them to callbacks.
 * LoadImage wraps LoadTexture, which starts one Load routine for each request with an address.
 * Load looks in _storedTextures, then at the file, then downloads, and these paths end in Deliver.
 * _downloadingTextures holds the names in work, so that requests for the same picture wait for
 * each other instead of fetching it twice.
 */
#include "app/ui/images/ImageDownloadManager.h"

#include "app/core/start/Services.h"
#include "app/ui/images/PictureFiles.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Files.h"
#include "runtime/net/Http.h"

namespace App {

namespace {

constexpr int Attempts = 2; // for a picture that arrives damaged

const ServiceRegistration registered(ServiceGroup::App, "ImageDownloadManager", [](Container& services) {
    services.Bind<ImageDownloadManager>().As<IImageDownloadManager>().AtStart();
});

}

// Fits the largest rectangle of the sprite's shape into the present size. A square sprite in 200 x
// 100 gets width min(200, 100 * 1) = 100 and so 100 x 100. Because the result replaces the size it
// was measured from, a later call starts from the smaller rectangle.
void PreserveAspect(Image& image, float padding) {
    SceneObject& object = image.Object();
    if (!image.GetSprite()) return object.SetSize({});
    const float aspect = image.GetSprite()->size.x / image.GetSprite()->size.y;
    Vec2 room = object.Size() * (1 - padding);
    // At a quarter turn the object's width runs along the height of the room. For 200 x 100 turned
    // by 90 degrees the room becomes 100 x 200, and a sprite of aspect 2 gets 100 x 50.
    if (std::abs(std::lrint(object.Rotation())) % 180 == 90) std::swap(room.x, room.y);
    const float width = std::min(room.x, room.y * aspect);
    object.SetSize({width, width / aspect});
}

void ImageDownloadManager::LoadImage(const std::string& url, Ref<Image> image,
                                     std::function<void(const std::string&)> onComplete, bool storeRam,
                                     std::string_view prefsString, bool preserveAspect) {
    if (!onComplete) onComplete = [this](const std::string& loaded) { DownloadCompleted.OnNext(loaded); };
    // With no image to fill and nothing to hold in memory, the caller only wants the file on the
    // device. If it is there already, the call completes without decoding it, but still records
    // the use.
    const bool isForLater = !image && !storeRam;
    if (const std::string path = PictureFiles::GetAssetPath(url); isForLater && Files::Exists(path)) {
        _assetsCacheManager->CacheAssetUsage(path, CachedAssetType::Texture);
        return void(Guarded(this, "what waited for a picture", [&] { onComplete(url); }));
    }
    // The lambda copies what it needs, since it can run many frames after LoadImage has returned.
    // The image is tested again then, and onComplete is called even if it has gone.
    auto show = [=](Asset<Texture> texture) {
        if (texture && image) {
            image->SetTexture(texture);
            if (preserveAspect) PreserveAspect(*image);
        }
        onComplete(texture ? url : "");
    };
    LoadTexture(url, show, storeRam, prefsString);
}

void ImageDownloadManager::LoadTexture(const std::string& url, std::function<void(Asset<Texture>)> onLoaded,
                                       bool storeRam, std::string_view prefsString) {
    Request request{url, PictureFiles::GetAssetPath(url), std::move(onLoaded), storeRam, std::string(prefsString)};
    if (!url.empty()) return void(StartRoutine(*this, Load(std::move(request))));
    Log::Info("Could not load image - AssetURL is null or empty.");
    Deliver(request, nullptr);
}

// The usage record is dropped only after a file was really deleted, so a false result leaves the
// records as they were.
bool ImageDownloadManager::RemoveAsset(const std::string& url) {
    const std::string path = PictureFiles::GetAssetPath(url);
    if (!PictureFiles::Delete(path)) return false;
    _assetsCacheManager->RemoveAssetUsage(path);
    return true;
}

Routine ImageDownloadManager::Load(Request request) {
    auto isInFlight = [&] { return _downloadingTextures.contains(request.Name()); };
    // Waits while another request works on the same name. Afterwards the picture is either in
    // memory or, if it was written, on the device. Nothing is awaited between the end of this loop
    // and the insert below, so two waiting requests cannot both claim the name.
    while (!_storedTextures.contains(request.Name()) && isInFlight())
        co_await NextFrame();
    if (auto stored = _storedTextures.find(request.Name()); stored != _storedTextures.end())
        co_return Deliver(request, stored->second);

    _downloadingTextures.insert(request.Name());
    bool isDelivered = false;
    // Both routines get a pointer to the request in this routine's frame. That is valid because
    // Load awaits each of them before it ends.
    if (Files::Exists(request.path)) co_await FetchImageFromCache(&request, &isDelivered);
    if (!isDelivered) co_await DownloadImageByURL(&request);
    // Comes last, after the file is written, so that a waiting request finds the file instead of
    // downloading again.
    _downloadingTextures.erase(request.Name());
}

Routine ImageDownloadManager::FetchImageFromCache(const Request* request, bool* isDelivered) {
    _assetsCacheManager->CacheAssetUsage(request->path, CachedAssetType::Texture);
    try {
        Deliver(*request, co_await OnWorker("picture " + request->path, [path = request->path] {
            return PictureFiles::Decode(Files::Read(path));
        }));
        *isDelivered = true;
    } catch (const AsyncError& error) {
        Log::Warning("The picture {} is damaged, and comes again: {}", request->path, error.what());
        // Deletes the damaged file and its usage record. isDelivered stays false, which sends Load
        // on to the download.
        RemoveAsset(request->url);
    }
}

Routine ImageDownloadManager::DownloadImageByURL(const Request* request) {
    const std::string name = PictureFiles::GetAssetName(request->url);
    Log::Info("Download asset '{}' & store in cache", name);
    std::string bytes;
    Asset<Texture> texture;
    for (int attempt = 1; !texture; ++attempt) {
        try {
            bytes = co_await Http::Get(*this, request->url);
            texture = co_await OnWorker("picture " + name, [bytes] { return PictureFiles::Decode(bytes); });
        } catch (const AsyncError& error) {
            // Only an error of kind Broken is tried again, and only once: attempt 1 continues,
            // attempt 2 fails the test 2 < 2 and delivers null. Other errors deliver null at once.
            if (error.kind == AsyncError::Kind::Broken && attempt < Attempts) continue;
            Log::Warning("downloadAssetByURL ERROR: {}", error.what());
            co_return Deliver(*request, nullptr);
        }
    }
    // Stored only after the bytes have proved to be a picture, and before Deliver, so the callback
    // can already read the setting.
    if (!request->prefsString.empty()) Settings::Plain().SetText(request->prefsString, request->url);
    // The picture is handed over before the file is written. A failed write therefore costs only
    // the copy on the device, not the picture on screen.
    Deliver(*request, std::move(texture));
    try {
        if (!request->path.empty()) co_await Files::Write(request->path, std::move(bytes));
    } catch (const std::exception& error) {
        Log::Warning("The picture '{}' cannot be kept: {}", name, error.what());
    }
}

void ImageDownloadManager::Deliver(const Request& request, Asset<Texture> texture) {
    if (texture && request.storeRam) _storedTextures[request.Name()] = texture;
    if (request.onLoaded) Guarded(this, "what waited for a picture", [&] { request.onLoaded(texture); });
}

}
