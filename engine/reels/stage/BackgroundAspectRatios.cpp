/*
 * Records the world size of each mode's backgrounds and picks one by name for a given screen.
 * Initialize has to run first and replaces whatever an earlier call recorded;
 * FindClosestBackground only reads.
 */
#include "engine/reels/stage/BackgroundAspectRatios.h"

#include "engine/reels/stage/SafeAreaFit.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

namespace {

constexpr float Rounding = 1e-3f; // a screen of the background's own shape is covered

}

void BackgroundAspectRatios::Initialize(const std::map<std::string, Backgrounds>& spinModeToBackgrounds) {
    spinModeToDeviceBackground.clear();
    for (auto& [mode, backgrounds] : spinModeToBackgrounds)
        for (auto& [name, background] : backgrounds)
            if (Vec2 size = PictureSize(*background); size.x > 0 && size.y > 0)
                spinModeToDeviceBackground[mode].push_back({name, size});
}

std::string BackgroundAspectRatios::FindClosestBackground(Vec2 screen, const std::string& mode) const {
    auto found = spinModeToDeviceBackground.find(mode);
    if (found == spinModeToDeviceBackground.end()) return {};
    float screenRatio = std::max(screen.x, screen.y) / std::min(screen.x, screen.y);
    auto distance = [&](const BackgroundAspectRatio& background) {
        return std::abs(1 - background.AspectRatio() / screenRatio);
    };
    const BackgroundAspectRatio* best = nullptr;
    for (auto& background : found->second) {
        float scale = screen.x / background.size.x;
        // The background is scaled to the screen's width and must then reach its height. For a
        // screen of 16 by 9, one of 20 by 10 shrinks to 16 by 8 and fails.
        bool covers = screen.y <= scale * background.size.y * (1 + Rounding);
        bool isClose = !best || distance(background) <= distance(*best);
        bool fits = (scale > 0.75f && scale < 1.5f) || !best ||
                    std::abs(screen.x - background.size.x) < std::abs(screen.x - best->size.x);
        if (covers && isClose && fits) best = &background;
    }
    // If none covers the screen, the mode's first one is taken.
    if (!best) best = &found->second.front();
    Log::Info("Set background {} with aspect ratio {}", best->backgroundName, best->AspectRatio());
    return best->backgroundName;
}

}
