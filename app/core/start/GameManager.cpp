// How the game runs on its device: smoothly, also in the background, with the screen on.
#include "app/core/start/Services.h"
#include "runtime/device/Device.h"

namespace App {

class GameManager : public IInitializable, public IDisposable {
public:
    void Initialize() override {
        Device::SetFrameRate(60);
        Device::SetRunsInBackground(true);
        Device::SetScreenSleeps(false);
    }
    void Dispose() override { Device::SetScreenSleeps(true); }
};

REGISTER_SERVICE(App, GameManager)

}
