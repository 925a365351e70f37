/*
 * Scales sets of winning symbols up and down through a small state machine that Update advances.
 * StartScaleAnimation queues sets with their resting scales, raises the ones to be shown and
 * enables the component. A show runs through BIG and SMALL phases until the cycles are done, then
 * through NORMAL back to the resting size. EndSet then restores what was shown and either begins
 * the next set or disables the component and calls back. Timings are read again from the mode at
 * each start.
 */
#include "engine/wins/SymbolScaleAnimation.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/Reel.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SymbolScaleAnimation, Component)

namespace {

constexpr float NormalScale = 1;

// Mask and sorting band change together: a raised symbol has to leave the mask to grow past its
// reel, and a restored one has to be clipped by it again.
void SetMasked(SceneObject& symbol, bool isMasked, SortingOrderManager::SortingOrderId band) {
    auto mode = isMasked ? MaskMode::Inside : MaskMode::None;
    if (auto* renderer = symbol.Get<SpriteRenderer>()) renderer->SetMaskMode(mode);
    if (auto* helper = symbol.Get<SymbolHelper>()) helper->SetDimmingLayerMaskInteraction(mode);
    SortingOrderManager::SetPreferentialSortingOrder(symbol, band);
}

}

void SymbolScaleAnimation::Awake() {
    signalHub = &GameHubOf(*this);
    SetEnabled(false);
    SignalHub::Global().AddListener<Project::UI::SetTurboSpeedSignal>(*this,
                                                                      [this](float speed) { turboSpeed.Set(speed); });
}

Routine SymbolScaleAnimation::Initialize(Machine machine) {
    // Settings are taken over into the shared member, so a mode that leaves one open gets the
    // value that stood there after the modes read before it.
    modeToScaleAnimationOptionsDict.Read(*machine.sdf->root, [this](const SDF::SlotGameDefinition& mode) {
        if (auto& own = mode.win_celebration_options) {
            Take(options.bigScale, own->scale_animation_big_scale_size);
            Take(options.smallScale, own->scale_animation_small_scale_size);
            Take(options.scaleBigDuration, own->scale_animation_big_scale_duration);
            Take(options.scaleSmallDuration, own->scale_animation_small_scale_duration);
            Take(options.loopCycles, own->scale_animation_loop_cycles);
        }
        return options;
    });
    _lights.SetLight(co_await AddressablesManager::Instance().FindAddressable<Template>("Prefabs/SymbolLight.prefab"));
}

void SymbolScaleAnimation::LoadOptions() {
    auto* found = modeToScaleAnimationOptionsDict.Find(ShownMode());
    // A mode without an entry leaves the options and durations of the last show in force.
    if (!found) return;
    options = *found;
    fScaleBigDuration = turboSpeed.Seconds(float(options.scaleBigDuration) / 1000);
    fScaleSmallDuration = turboSpeed.Seconds(float(options.scaleSmallDuration) / 1000);
}

float SymbolScaleAnimation::GetTotalAnimationCycleDuration() {
    LoadOptions();
    return fScaleBigDuration + fScaleSmallDuration;
}

void SymbolScaleAnimation::StartScaleAnimation(const SymbolGrid& winningSymbolSets, SymbolAnimationDisplayStyle style,
                                               std::function<void()> whenComplete) {
    scaleCompleteCallback = std::move(whenComplete);
    LoadOptions();
    displayType = style;
    // The new sets are gathered apart from the queue, so that RestingScale compares them just with
    // sets from earlier calls.
    std::vector<SymbolSet> started;
    for (auto& symbols : winningSymbolSets) {
        auto& set = started.emplace_back();
        for (auto& symbol : symbols)
            if (symbol) set.emplace_back(symbol, RestingScale(*symbol));
    }
    auto& sets = winningSymbolOldScalePairSets;
    sets.insert(sets.end(), started.begin(), started.end());
    for (auto& set : sets) {
        Raise(set);
        // Unless the sets run in parallel, just the front one is raised; EndSet raises the others
        // when their turn comes.
        if (displayType != SymbolAnimationDisplayStyle::PARALLEL) break;
    }
    Begin();
    SetEnabled(true);
}

// A symbol that is still queued may be in the middle of a pulse. Its recorded scale is used then,
// as its present one would make the enlarged or shrunken size permanent.
Vec3 SymbolScaleAnimation::RestingScale(SceneObject& symbol) const {
    for (auto& set : winningSymbolOldScalePairSets)
        for (auto& [held, scale] : set)
            if (held == &symbol) return scale;
    return symbol.LocalScale();
}

void SymbolScaleAnimation::StopScaleAnimation() {
    for (auto& set : std::exchange(winningSymbolOldScalePairSets, {}))
        Restore(set);
    SetEnabled(false);
}

void SymbolScaleAnimation::Raise(const SymbolSet& set) {
    for (auto& [symbol, scale] : set) {
        if (!symbol) continue;
        SetMasked(*symbol, false, SortingOrderManager::ANIMATING_SYMBOL);
        _lights.Light(*symbol);
    }
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
}

void SymbolScaleAnimation::Restore(const SymbolSet& set) {
    _lights.Extinguish(); // sets end one after the other, or all together
    for (auto& [symbol, scale] : set) {
        if (!symbol) continue;
        symbol->SetLocalScale(scale);
        SetMasked(*symbol, true, SortingOrderManager::REEL_SYMBOL);
    }
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
}

// The first pulse starts at the normal size.
void SymbolScaleAnimation::Begin() {
    float range = options.bigScale - options.smallScale;
    // With the default scales 0.8 and 1.1 the share is 0.2 / 0.3, about 0.67, so a growing phase
    // of one second is entered at 0.67 seconds, where the factor is 1. The clamp covers scales
    // that do not enclose 1, and equal scales give 0 instead of a division by zero.
    float share = range > 0 ? Clamp01((NormalScale - options.smallScale) / range) : 0;
    scaleState = ScaleState::BIG;
    curTime = normalTime = share * fScaleBigDuration;
    cycle = 0;
}

float SymbolScaleAnimation::Step(float seconds, float from, float to, float length) {
    // The time stops at the length, so the last step lands exactly on the target however long the
    // frame was. A phase without length goes to its target at once.
    curTime = std::min(length, curTime + seconds);
    return length > 0 ? Lerp(from, to, curTime / length) : to;
}

void SymbolScaleAnimation::Update() {
    if (winningSymbolOldScalePairSets.empty() || turboSpeed.IsHeld()) return;
    float seconds = Time::Delta(), factor = NormalScale;
    bool hasEnded = false;
    switch (scaleState) {
    case ScaleState::BIG:
        factor = Step(seconds, options.smallScale, options.bigScale, fScaleBigDuration);
        if (curTime >= fScaleBigDuration) scaleState = ScaleState::SMALL, curTime = 0;
        break;
    case ScaleState::SMALL:
        factor = Step(seconds, options.bigScale, options.smallScale, fScaleSmallDuration);
        if (curTime >= fScaleSmallDuration) scaleState = ScaleState::BIG, curTime = 0, ++cycle;
        break;
    case ScaleState::NORMAL:
        // Growing from the small scale to 1 in normalTime has the same pace as a BIG phase, as
        // that is the time at which such a phase passes 1.
        factor = Step(seconds, options.smallScale, NormalScale, normalTime);
        hasEnded = curTime >= normalTime;
        break;
    }
    for (auto& set : winningSymbolOldScalePairSets) {
        // DISABLED leaves the sizes alone, yet the phases run on, so the callback comes after the
        // same time.
        if (displayType == SymbolAnimationDisplayStyle::DISABLED) break;
        for (auto& [symbol, scale] : set)
            if (symbol) symbol->SetLocalScale(scale * factor);
        if (displayType == SymbolAnimationDisplayStyle::SERIAL) break;
    }
    if (hasEnded) return EndSet();
    // The count rises at the end of a SMALL phase, so NORMAL starts from the small scale. At least
    // one cycle is played, even when the setting is 0 or less.
    if (cycle >= std::max(1, options.loopCycles)) scaleState = ScaleState::NORMAL, curTime = 0, cycle = 0;
}

void SymbolScaleAnimation::EndSet() {
    auto& sets = winningSymbolOldScalePairSets;
    if (displayType == SymbolAnimationDisplayStyle::PARALLEL) {
        for (auto& set : std::exchange(sets, {}))
            Restore(set);
    } else {
        // The set leaves the queue before it is restored, so the front is then the next one to
        // show.
        auto ended = std::move(sets.front());
        sets.pop_front();
        Restore(ended);
    }
    if (!sets.empty()) {
        // Raising comes after restoring, because a symbol in both sets would otherwise end up
        // masked and unlit during its second win.
        Raise(sets.front());
        return Begin();
    }
    SetEnabled(false);
    // Disabling and taking out the callback come first, so a callback that starts another show
    // does not have its new state undone.
    if (auto callback = std::exchange(scaleCompleteCallback, nullptr)) callback();
}

}
