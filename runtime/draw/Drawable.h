// The base of every component that draws: sprites, images, texts, lines, particles, skeletons.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"
#include "runtime/draw/DrawList.h"

#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

// Named, in drawing order, from content (the table "layers"). No name means "Default"; an unknown one is
// logged and means the first.
int SortingLayer(std::string_view name);

NAMED_ENUM(MaskMode, None, Inside, Outside)

// Drawn by the cameras that show its object (Camera::Shows), sorted by sorting layer, order, then depth-first order in
// the tree. Inside a canvas or a sorting group it sorts by its own order and place in the tree, and the group as a
// whole by the group's layer and order.
class Drawable : public Component, public Tinted {
public:
    Color GetColor() const override { return _color; }
    void SetColor(Color color) override { _color = color; }
    float Alpha() const { return _color.a; }
    void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }

    // Off: it is not drawn, and all else goes on.
    bool IsVisible() const { return _visible; }
    void SetVisible(bool visible);

    const std::string& SortingLayerName() const { return _sortingLayer; }
    void SetSortingLayer(std::string name);
    int Order() const { return _order; }
    void SetOrder(int order);
    Runtime::MaskMode GetMaskMode() const { return _mask; }
    void SetMaskMode(Runtime::MaskMode mode) { _mask = mode; }

    // Swaps how it is drawn; Normal restores the default.
    void SetEffect(Effect effect) { _effect = effect; }
    void SetEffectAmount(float amount) { _effectAmount = amount; }

    // Blurs it as if it had moved that far, in world units, while the picture was taken.
    void SetSmear(Vec2 world) { _smear = world; }

    // Right in the call that changed something, for hidden objects too. Around the local origin, in local units.
    virtual Box LocalBounds() const = 0;
    virtual bool IsTouchable() const { return false; } // pointers stop at it; see Graphic
    Box WorldBounds() const { return Object().ToWorld().Apply(LocalBounds()); }

protected:
    // Adds what it shows, in world coordinates. Called every frame in which a camera may see it; must not allocate.
    virtual void Draw(DrawList& list) = 0;

    void OnEnable() override; // classes that override these two call them
    void OnDisable() override;

    Color _color;
    Runtime::MaskMode _mask = Runtime::MaskMode::None;
    Effect _effect = Effect::Normal;
    float _effectAmount = 0;
    int _order = 0;
    bool _visible = true;
    std::string _sortingLayer;

private:
    friend class Renderer; // sorts and draws
    Vec2 _smear;
    int _place = -1, _layer = 0;
};

}
