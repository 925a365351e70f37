/*
 * Creates the view that holds the app's cameras when the service is initialized.
 */
#include "app/ui/stage/CamerasManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, CamerasManager)
EXPOSE(CamerasView, Component, MainCamera, ScreenCamera, UiCamera, UiVfxCamera, HighestOrderCamera)

void CamerasManager::Initialize() {
    View.Create(*this, "Views/CamerasView");
}

}
