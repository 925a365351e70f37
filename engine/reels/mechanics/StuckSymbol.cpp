/*
 * Dresses a pooled symbol for its time as a stuck one and undoes that afterwards. Hold and Release
 * come in pairs: Hold remembers the value's font in previousFontAsset and Release puts it back.
 * Between them, Animate starts the skeleton, and LoopAgain restarts the loop when the skeleton has
 * been disabled. Renderers, label and skeleton come from the SymbolHelper on the same object,
 * which has to be there.
 */
#include "engine/reels/mechanics/StuckSymbol.h"

#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Font.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

EXPOSE(StuckSymbol, Component)

namespace {

constexpr std::string_view Stick = "stick", Stuck = "stuck";

}

void StuckSymbol::Hold(const Font* valueFont) {
    symbol = &Object();
    SetMaskMode(MaskMode::None);
    _plate = Object().Find("StuckPlate");
    if (_plate) _plate->SetActive(true);
    if (auto* label = Get<SymbolHelper>()->ValueLabel(); label && valueFont) {
        // This stays empty when there is no label or no value font, and Release then leaves the
        // label alone.
        previousFontAsset = label->FontName();
        label->SetFont(valueFont->Name());
    }
}

void StuckSymbol::Release() {
    auto& helper = *Get<SymbolHelper>();
    if (!previousFontAsset.empty()) helper.ValueLabel()->SetFont(std::exchange(previousFontAsset, {}));
    if (_plate) _plate->SetActive(false);
    SetMaskMode(MaskMode::Inside);
    auto* skeleton = helper.SymbolSkeleton();
    if (!skeleton) return;
    skeleton->ClearAll();
    skeleton->SetToSetupPose();
    // The first animation is started before the skeleton is disabled, so that Release leaves
    // neither the stick nor the stuck animation on it.
    if (auto& all = skeleton->Data()->animations; !all.empty()) skeleton->Play(0, all.front().clip->name, true);
    skeleton->SetEnabled(false);
}

void StuckSymbol::SetMaskMode(MaskMode mode) {
    auto& helper = *Get<SymbolHelper>();
    for (auto* renderer : {helper.SymbolRenderer(), helper.ValueRenderer()})
        if (renderer) renderer->SetMaskMode(mode);
}

void StuckSymbol::FitPlate(Vec2 cell) {
    auto* plate = _plate ? _plate->Get<Drawable>() : nullptr;
    Vec2 size = plate ? plate->WorldBounds().Size() : Vec2{};
    if (size.x <= 0 || size.y <= 0) return;
    Vec3 scale = _plate->LocalScale();
    // The measured size already contains the present scale, so fitting again changes nothing. A
    // plate 2 wide at scale 1 in a cell 3 wide gets 1.5; the next call measures 3 and keeps 1.5.
    _plate->SetLocalScale({scale.x * cell.x / size.x, scale.y * cell.y / size.y, 1});
}

void StuckSymbol::SetOrder(int lowest) {
    auto& helper = *Get<SymbolHelper>();
    for (auto* part : {_plate ? _plate->Get<Drawable>() : nullptr, helper.SymbolRenderer(), helper.ValueRenderer()}) {
        if (part) part->SetOrder(lowest);
        // A missing part still uses up its number: with 10 as the lowest, the value is at 12 even
        // without a plate.
        ++lowest;
    }
}

std::optional<float> StuckSymbol::Animate(bool sticks, std::optional<float> toNextLoop) {
    auto* skeleton = Get<SymbolHelper>()->SymbolSkeleton();
    if (!skeleton) return {};
    auto& data = *skeleton->Data();
    sticks = sticks && data.Find(Stick);
    float loop = data.Duration(Stuck), delay = 0;
    if (loop > 0 && toNextLoop) {
        delay = *toNextLoop;
        Log::Info("STICK: Symbol {} has {} to go til its next loop [duration={}]", Object().Name(), delay, loop);
        if (sticks) {
            delay += data.Duration(Stick);
            Log::Info("Adjusted delay to {} by adding stick animation of {}", delay, data.Duration(Stick));
        }
        delay = std::fmod(delay + AnimationRounding, loop);
        Log::Info("Adjusted delay to {}", delay);
    }
    // With neither animation to play, the skeleton is left as it was.
    if (!sticks && loop <= 0) return {};
    skeleton->ClearAll();
    skeleton->SetToSetupPose();
    skeleton->SetEnabled(true);
    skeleton->Play(0, sticks ? Stick : Stuck, !sticks).SetDelay(delay);
    if (sticks && loop > 0) skeleton->Queue(0, Stuck, true);
    skeleton->Advance(0);
    return loop > 0 ? std::optional(delay + loop) : std::nullopt;
}

void StuckSymbol::LoopAgain() {
    if (auto* skeleton = Get<SymbolHelper>()->SymbolSkeleton(); skeleton && !skeleton->IsEnabled()) Animate(false, {});
}

}
