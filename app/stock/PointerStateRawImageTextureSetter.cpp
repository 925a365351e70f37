/*
 * Swaps the sprite of one image as pointer events arrive. It keeps no state: the latest event
 * decides the picture, and both release and exit bring back the start picture.
 */
#include "app/Runtime.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

// Shows another picture under the pointer, and while it is pressed.
class PointerStateRawImageTextureSetter : public Component, public PressHandler, public HoverHandler {
    void Awake() override {
        if (!_rawImage) _rawImage = Get<Image>();
        // Needs the image found in the line above. Taking the present sprite as the start picture
        // lets release and exit restore it when none was set.
        if (!_startTexture) _startTexture = _rawImage->GetSprite();
    }
    void OnPointerDown(const PointerEvent&) override { _rawImage->SetSprite(_pressedTexture); }
    void OnPointerUp(const PointerEvent&) override { _rawImage->SetSprite(_startTexture); }
    void OnPointerEnter(const PointerEvent&) override { _rawImage->SetSprite(_hoveredTexture); }
    void OnPointerExit(const PointerEvent&) override { _rawImage->SetSprite(_startTexture); }

    Ref<Image> _rawImage; // none: its own object's
    Asset<Sprite> _pressedTexture, _hoveredTexture, _startTexture;
};

EXPOSE(PointerStateRawImageTextureSetter, Component, _rawImage, _pressedTexture, _hoveredTexture, _startTexture)
OPTIONAL_REFERENCES(PointerStateRawImageTextureSetter, _rawImage)

}
