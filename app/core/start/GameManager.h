// How the game runs on its device: smoothly, also in the background, with the screen on.
#pragma once

#include "app/Runtime.h"
#include "runtime/device/Device.h"
#include "runtime/streams/Container.h"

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

}
