// Pulses winning symbols that are pictures: they grow and shrink around their size, one set after the other or all
// together, above the mask of their reel.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/signals/Types.h"
#include "engine/reels/TurboSpeed.h"
#include "engine/wins/ModeOptions.h"
#include "engine/wins/SymbolLights.h"
#include "runtime/core/Component.h"

#include <deque>

namespace KVR::SlotEngine::Client {

class SymbolScaleAnimation : public Component {
public:
    Routine Initialize(Machine machine);
    float GetTotalAnimationCycleDuration(); // seconds of one pulse

    // After sets that are still shown. The callback, which replaces an earlier one, comes when the last set has ended.
    void StartScaleAnimation(const SymbolGrid& winningSymbolSets, SymbolAnimationDisplayStyle displayType,
                             std::function<void()> whenComplete);
    void StopScaleAnimation(); // without the callback

protected:
    void Awake() override;
    void Update() override;

private:
    enum class ScaleState { BIG, SMALL, NORMAL };
    struct ScaleAnimationOptions {
        float bigScale = 1.1f, smallScale = 0.8f;
        int scaleBigDuration = 1000, scaleSmallDuration = 300; // milliseconds
        int loopCycles = 5;
    };
    using SymbolSet = std::vector<std::pair<Ref<SceneObject>, Vec3>>; // with the scale that it goes back to

    void LoadOptions();
    Vec3 RestingScale(SceneObject& symbol) const;
    void Raise(const SymbolSet& set);
    void Restore(const SymbolSet& set);
    float Step(float seconds, float from, float to, float length); // the factor now
    void Begin();
    void EndSet();

    ModeOptions<ScaleAnimationOptions> modeToScaleAnimationOptionsDict;
    ScaleAnimationOptions options;
    TurboSpeed turboSpeed;
    SymbolAnimationDisplayStyle displayType = SymbolAnimationDisplayStyle::PARALLEL;
    float fScaleBigDuration = 1, fScaleSmallDuration = 0.3f;
    ScaleState scaleState = ScaleState::BIG;
    float curTime = 0;    // in the phase
    float normalTime = 0; // in a growing phase, when symbols have their own size
    int cycle = 0;
    std::deque<SymbolSet> winningSymbolOldScalePairSets;
    std::function<void()> scaleCompleteCallback;
    SymbolLights _lights;
    SignalHub* signalHub = nullptr;
};

}
