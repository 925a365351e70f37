/*
 * Finds a symbol's renderers the first time one is asked for and remembers them, along with the
 * bounds of its skeleton at that moment. Sizes are later worked out from those bounds, so the
 * first call has to come before an animation poses the skeleton. The dimming layer is a child
 * object that is made when first shown, then just switched on and off.
 */
#include "engine/reels/symbols/SymbolHelper.h"

#include "runtime/animation/Skeleton.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

#include <array>

namespace KVR::SlotEngine::Client {

EXPOSE(SymbolHelper, Component)

namespace {

constexpr std::string_view SymbolSortingLayer = "Symbol Middle";

// One world unit of black, shared by all symbols that are dimmed.
std::shared_ptr<Sprite> BlackSquare() {
    // Held weakly: the square goes when nobody else keeps it, and the next call makes a new one.
    static std::weak_ptr<Sprite> shared;
    auto sprite = shared.lock();
    if (sprite) return sprite;
    constexpr std::array<uint8_t, 4> black{0, 0, 0, 255};
    sprite = Sprite::Whole(Texture::Create(1, 1, black), "dimming");
    sprite->size = {PixelsPerUnit, PixelsPerUnit};
    shared = sprite;
    return sprite;
}

}

void SymbolHelper::FindRenderers() const {
    // The flag is set before the search and stays set, so renderers added later are not noticed.
    if (std::exchange(_hasLooked, true)) return;
    _symbolRenderer = Object().GetInChildren<Skeleton>(true);
    if (auto* skeleton = Object().GetInChildren<Skeleton>(true); skeleton && skeleton->Data()) {
        _skeleton = skeleton;
        // In the skeleton's own space, so that RestingSize can apply whatever scale the object has
        // by then.
        _restingBounds = skeleton->LocalBounds();
    }
    if (!_symbolRenderer) _symbolRenderer = Get<SpriteRenderer>();
    if (auto* label = Object().Find("SymbolValue")) _valueRenderer = label->GetInChildren<Drawable>(true);
}

Drawable* SymbolHelper::SymbolRenderer() const {
    FindRenderers();
    return _symbolRenderer.Get();
}

Drawable* SymbolHelper::ValueRenderer() const {
    FindRenderers();
    return _valueRenderer.Get();
}

Skeleton* SymbolHelper::SymbolSkeleton() const {
    FindRenderers();
    return _skeleton.Get();
}

Vec2 SymbolHelper::RestingSize() const {
    // The remembered bounds go through the present transform: the size follows the object's scale,
    // but not its pose.
    if (auto* skeleton = SymbolSkeleton()) return skeleton->Object().ToWorld().Apply(_restingBounds).Size();
    // SymbolSkeleton has already run the search, so the field can be read directly.
    return _symbolRenderer ? _symbolRenderer->WorldBounds().Size() : Vec2{};
}

Text* SymbolHelper::ValueLabel() const {
    // A missing renderer stays null through the cast, as does one that isn't a text.
    return dynamic_cast<Text*>(ValueRenderer());
}

std::string SymbolHelper::ValueText() const {
    auto* label = ValueLabel();
    return label && label->Object().IsActive() ? label->GetText() : "";
}

void SymbolHelper::ShowDimmingLayer() {
    if (!symbolData || !symbolData->canDim) return;
    if (!_dimmingRenderer) {
        _dimmingRenderer = &SceneObject::Create("DimmingLayer", &Object()).Add<SpriteRenderer>();
        _dimmingRenderer->SetSprite(BlackSquare());
        _dimmingRenderer->SetMaskMode(MaskMode::Inside);
        _dimmingRenderer->SetSortingLayer(std::string(SymbolSortingLayer));
        _dimmingRenderer->Object().SetLocalPosition({});
    }
    // The percentage is the brightness that remains: 100 makes the layer fully clear, 0 solid
    // black.
    _dimmingRenderer->SetAlpha(1 - symbolData->dimmingPercentage / 100);
    _dimmingRenderer->Object().SetActive(true);
}

void SymbolHelper::HideDimmingLayer() {
    if (_dimmingRenderer) _dimmingRenderer->Object().SetActive(false);
}

void SymbolHelper::ScaleDimmingLayer(Vec2 cell) {
    if (!_dimmingRenderer || !symbolData || !symbolData->canDim) return;
    auto& layer = _dimmingRenderer->Object();
    Vec2 size = _dimmingRenderer->WorldBounds().Size();
    if (size.x <= 0 || size.y <= 0) return;
    Vec3 scale = layer.LocalScale();
    // Corrects the present scale by the ratio of wanted to measured size, which takes the parents'
    // scale into account. A layer 2 wide at scale 1 in a cell of 3 gets 1.5; a second call
    // measures 3 and leaves it there.
    layer.SetLocalScale({cell.x / size.x * scale.x, cell.y / size.y * scale.y, 1});
}

void SymbolHelper::SetDimmingLayerMaskInteraction(MaskMode mode) {
    if (_dimmingRenderer) _dimmingRenderer->SetMaskMode(mode);
}

}
