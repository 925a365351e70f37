/*
 * Turns a picture's address into a sprite in two ways. ImageLoader downloads on each call, fits
 * the sprite to the one on show and notes it in LoadedImages. LoadImage looks for a file on the
 * device first; where there is none, loadSpriteToObject starts a routine that writes the file and
 * then shows the picture, while ReturnSprite passes the download to its callback. Each class
 * reports how its last load went in a static status.
 */
#include "app/stock/SimpleImageLoaders.h"

#include "app/ui/images/PictureFiles.h"
#include "runtime/device/Device.h"
#include "runtime/device/Files.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/net/Http.h"

namespace App {

namespace {

// None where there is no file, or no picture in it.
Asset<Sprite> KeptSprite(const std::string& url) {
    const std::string path = PictureFiles::GetAssetPath(url);
    try {
        return Files::Exists(path) ? Sprite::Whole(PictureFiles::Decode(Files::Read(path))) : nullptr;
    } catch (const AsyncError&) {
        // A file that cannot be read or decoded is removed, so that the next request downloads it
        // anew and does not fail on it again.
        PictureFiles::Delete(path);
        return nullptr;
    }
}

void Show(const Asset<Sprite>& sprite, SceneObject& target) {
    // An image wins where the object has both; an object with neither is left as it is.
    if (auto* image = target.Get<Image>())
        image->SetSprite(sprite);
    else if (auto* renderer = target.Get<SpriteRenderer>())
        renderer->SetSprite(sprite);
}

}

Routine ImageLoader::GetUserImage(std::string url, std::function<void(bool)> callback, Ref<Image> target) {
    Owner request;
    Asset<Sprite> sprite;
    try {
        sprite = Sprite::Whole(co_await Http::GetPicture(request, url));
    } catch (const AsyncError& error) {
        Log::Warning("{}", error.what());
    }
    if (sprite && target) {
        // The smaller ratio keeps the proportions and fits both sides: a 200 by 100 picture in
        // place of a 50 by 50 one gets min(0.25, 0.5), thus 50 by 25. Smaller pictures grow in the
        // same way.
        if (const auto& old = target->GetSprite())
            sprite->size = sprite->size * std::min(old->size.x / sprite->size.x, old->size.y / sprite->size.y);
        target->SetSprite(sprite);
    }
    if (sprite) LoadedImages[url] = sprite;
    loadingStatus = sprite ? LoadingStatus::Success : LoadingStatus::Failiure;
    // Comes last, so that the callback can already read the status and LoadedImages. It is told of
    // failures too.
    if (callback) callback(sprite != nullptr);
}

LoadImage& LoadImage::Shared() {
    if (!loadImageObject) loadImageObject = &SceneObject::Create("LoadImageManager").Add<LoadImage>();
    return *loadImageObject;
}

void LoadImage::loadSpriteToObject(std::string url, SceneObject& target) {
    if (!IsReady()) return;
    LoadImage& loader = Shared();
    if (url.empty()) url = loader.URL;
    const Asset<Sprite> kept = KeptSprite(url);
    // NotLoaded stands while a download runs, until Download sets Loaded or Failed.
    loadingStatus = kept ? Status::Loaded : Status::NotLoaded;
    if (kept)
        Show(kept, target);
    else
        loader._download = loader.StartRoutine(loader.Download(std::move(url), &target));
}

Routine LoadImage::Download(std::string url, Ref<SceneObject> target) {
    if (!Device::IsNetworkReachable()) {
        Log::Info("No Connection Internet");
        loadingStatus = Status::Failed;
        co_await NextFrame();
        co_return;
    }
    Log::Info("Download image on progress");
    try {
        std::string bytes = co_await Http::Get(*this, url);
        // The worker gets its own copy of the bytes, as the originals are still needed for the
        // file below.
        auto texture = co_await OnWorker("picture " + url, [bytes] { return PictureFiles::Decode(bytes); });
        loadingStatus = Status::Loaded;
        Log::Info("Download Succes");
        // Reached only once the bytes are decoded, and done even if the target is gone by now. An
        // empty path means that nothing is written.
        if (auto path = PictureFiles::GetAssetPath(url); !path.empty()) Files::Write(path, std::move(bytes));
        if (target) Show(Sprite::Whole(texture), *target);
    } catch (const AsyncError&) {
        Log::Info("Download failed");
        loadingStatus = Status::Failed;
    }
}

void LoadImage::ReturnSprite(const std::string& url, std::function<void(Asset<Sprite>)> callback) {
    // With a kept picture the callback runs before this returns, otherwise when the download ends.
    if (Asset<Sprite> kept = KeptSprite(url)) return callback(std::move(kept));
    Log::Info("Download image on progress");
    Http::GetPicture(Shared(), url)
        .Then(
            Shared(), [callback](auto& texture) { callback(Sprite::Whole(texture)); },
            [callback](auto&) { callback(nullptr); });
}

EXPOSE(LoadImage, Component, URL)

}
