/*
 * Gives a canvas under this object the camera that the flags choose, as soon as the cameras' view
 * exists.
 */
#include "app/stock/CanvasCameraSetter.h"

#include "runtime/ui/Canvas.h"

namespace App {

Runtime::Camera* CanvasCameraSetter::Camera() const {
    const CamerasView& cameras = *_camerasManager->View;
    // The first flag that is set wins: with UICam and PopupsCam both on, the canvas gets the UI
    // camera.
    if (UICam) return cameras.UiCamera.Get();
    if (UICamVFX) return cameras.UiVfxCamera.Get();
    if (ScreensCam) return cameras.ScreenCamera.Get();
    if (PopupsCam) return _popupsCamera->Camera();
    return HighestOrder ? cameras.HighestOrderCamera.Get() : nullptr;
}

void CanvasCameraSetter::Start() {
    StartRoutine(SetCamera());
}

Routine CanvasCameraSetter::SetCamera() {
    // Camera() dereferences the view, so it must not be called before this wait is over.
    while (!_camerasManager->View)
        co_await NextFrame();
    auto* canvas = Object().GetInChildren<Canvas>(true);
    if (canvas && Camera())
        canvas->SetCamera(Camera());
    else
        Log::Error("Camera not Found!");
}

EXPOSE(CanvasCameraSetter, Component, UICam, UICamVFX, ScreensCam, PopupsCam, HighestOrder)

}
