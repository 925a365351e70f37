// On every symbol object: which symbol it shows, and the dark layer over it on reels that highlight only some symbols.
#pragma once

#include "engine/core/definition/SymbolData.h"
#include "runtime/draw/SpriteRenderer.h"

namespace Runtime {
class Skeleton;
class Text;
}

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SymbolHelper : public Component {
public:
    std::shared_ptr<SDF::SymbolData> symbolData;
    Ref<SceneObject> taggedSymbol; // another symbol that lies over this one
    int64_t betsShown = 0;         // of a value that no result has given: it follows the bet

    // The skeleton of an animated symbol, otherwise its sprite. Its bounds are the symbol's size. None for an empty
    // one.
    Drawable* SymbolRenderer() const;
    Skeleton* SymbolSkeleton() const; // none for a picture
    Vec2 RestingSize() const;         // in the world, whatever pose an animation has given it
    Drawable* ValueRenderer() const;  // of the label "SymbolValue"
    Text* ValueLabel() const;
    std::string ValueText() const; // empty when it shows none
    SpriteRenderer* DimmingRenderer() const { return _dimmingRenderer.Get(); }

    void ShowDimmingLayer(); // only for a symbol that may be dimmed
    void HideDimmingLayer();
    void ScaleDimmingLayer(Vec2 cell);
    void SetDimmingLayerMaskInteraction(MaskMode mode);

private:
    void FindRenderers() const;

    mutable bool _hasLooked = false;
    mutable Ref<Drawable> _symbolRenderer, _valueRenderer;
    mutable Ref<Skeleton> _skeleton;
    mutable Box _restingBounds;           // of the skeleton
    Ref<SpriteRenderer> _dimmingRenderer; // none until it is first shown
};

}
