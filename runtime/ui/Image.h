// A picture that fills its rectangle on a canvas.
#pragma once

#include "runtime/draw/Sprite.h"
#include "runtime/ui/Graphic.h"

namespace Runtime {

// How a partly filled image grows. Turn: clockwise from the top.
NAMED_ENUM(FillMethod, None, Right, Left, Up, Down, Turn, TurnBack)

class Image : public Graphic, public Fillable {
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<Sprite> sprite) { _sprite = std::move(sprite); }
    // Any picture that is not in an atlas.
    void SetTexture(std::shared_ptr<Texture> texture) {
        _sprite = texture ? Sprite::Whole(std::move(texture)) : nullptr;
    }
    void SetNativeSize();
    // Shown instead while there is one: how controls show their states.
    void SetOverride(std::shared_ptr<Sprite> sprite) { _override = std::move(sprite); }

    float FillAmount() const override { return _amount; }
    void SetFillAmount(float amount) override { _amount = Clamp01(amount); }
    bool FillsPartly() const { return _fill != FillMethod::None; }

    Box LocalBounds() const override; // what is drawn: smaller than the rectangle where the aspect is kept

protected:
    void Draw(DrawList& list) override;

    std::shared_ptr<Sprite> _sprite; // none: a plain area in its colour
    FillMethod _fill = FillMethod::None;
    float _amount = 1;
    bool _keepAspect = false, _tiled = false;
    bool _middle = true; // of a sliced picture; off for frames

private:
    const std::shared_ptr<Sprite>& Shown() const { return _override ? _override : _sprite; }
    std::shared_ptr<Sprite> _override;
};

}
