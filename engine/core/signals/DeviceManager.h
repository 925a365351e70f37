// The screen's size. On the global hub; the grid passes the new scale on to its own game's hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::DeviceManager {

using ResolutionChangedCallBack = std::function<void(float backgroundWidth)>;

class ResolutionChangedSignal : public Signal<float, float, ResolutionChangedCallBack> {};
class UpdatedScaleSignal : public Signal<> {};
class HudScaledSignal : public Signal<> {}; // while the reels spin, and keep what is around them from being scaled

}
