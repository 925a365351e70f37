// Two small ways from an address to a sprite, without the image manager's queue and memory.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"
#include "runtime/ui/Image.h"

#include <map>

namespace App {

// Players' pictures.
class ImageLoader {
public:
    enum class LoadingStatus { LoadingOrInactive, Success, Failiure };
    static inline LoadingStatus loadingStatus = LoadingStatus::LoadingOrInactive; // of the last one that ended

    // The new sprite fits into the size of the one that the target shows. This must outlive the routine.
    Routine GetUserImage(std::string url, std::function<void(bool)> callback = nullptr, Ref<Image> target = nullptr);

    std::map<std::string, Asset<Sprite>> LoadedImages; // by address
};

// Pictures that are kept on the device. The one that started last serves all; one is made where there is none.
class LoadImage : public Component {
public:
    enum class Status { NotLoaded, Loaded, Failed };

    // Onto the object's image or sprite renderer. Ignored while another such download runs.
    static void loadSpriteToObject(std::string url, SceneObject& target);
    // None when it cannot be had. What this downloads is not kept.
    static void ReturnSprite(const std::string& url, std::function<void(Asset<Sprite>)> callback);
    static bool IsReady() { return !loadImageObject || !loadImageObject->_download.IsRunning(); }
    static Status LoadingSuccessful() { return loadingStatus; }

private:
    void Start() override { loadImageObject = this; }
    static LoadImage& Shared();
    Routine Download(std::string url, Ref<SceneObject> target);

    static inline Ref<LoadImage> loadImageObject;
    static inline Status loadingStatus = Status::NotLoaded;
    std::string URL; // for requests that name none
    RoutineHandle _download;
};

}
