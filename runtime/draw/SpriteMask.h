// Drawables with mask mode Inside show only where a mask's picture is opaque, those with Outside only elsewhere.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/draw/Sprite.h"

#include <string>

namespace Runtime {

// Inside a sorting group it works on that group's drawables only. Several masks add up.
class SpriteMask : public Component {
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<Sprite> sprite) { _sprite = std::move(sprite); }
    // Only on orders above `back` up to `front` of one sorting layer.
    void SetRange(std::string sortingLayer, int frontOrder, int backOrder);

    Box LocalBounds() const;
    Box WorldBounds() const { return Object().ToWorld().Apply(LocalBounds()); }

protected:
    void OnEnable() override;
    void OnDisable() override;

    std::shared_ptr<Sprite> _sprite;
    bool _customRange = false;
    std::string _sortingLayer;
    int _frontOrder = 0, _backOrder = 0;

private:
    friend class Renderer;
    int _place = -1;
};

}
