#include "app/ui/stage/CamerasManager.h"

namespace App {

EXPOSE(CamerasView, Component, MainCamera, ScreenCamera, UiCamera, UiVfxCamera, HighestOrderCamera)

void CamerasManager::Initialize() {
    View.Create(*this, "Views/CamerasView");
}

}
