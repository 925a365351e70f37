#pragma once

#include "app/Runtime.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/EventTrigger.h"

namespace App {

// A button that is a sprite in the world, beside a Collider.
class SimpleSpriteButton : public Component {
public:
    void SetButtonActive(bool active);
    void AddEntry(PointerEventKind kind, std::function<void(const PointerEvent&)> action);

private:
    void Awake() override;
    void ShowAtRest();

    Ref<SpriteRenderer> _targetRenderer;
    Asset<Sprite> _defaultImage, _pressedImage, _inactiveImage;
    bool _isActive = true;
};

}
