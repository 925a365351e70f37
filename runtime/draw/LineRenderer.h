// A line through points of the world: pay lines, frames around symbols.
#pragma once

#include "runtime/draw/Drawable.h"
#include "runtime/draw/Sprite.h"

#include <vector>

namespace Runtime {

// Corners are round; one that ends where it starts is closed.
class LineRenderer : public Drawable {
public:
    const std::vector<Vec3>& Points() const { return _points; }
    void SetPoints(std::vector<Vec3> points) { _points = std::move(points); }
    // Times the template's own width.
    void SetWidthFactor(float factor) { _widthFactor = factor; }
    void SetGradient(Color start, Color end) { _startColor = start, _endColor = end; }

    Box LocalBounds() const override;

protected:
    void Draw(DrawList& list) override;

    std::vector<Vec3> _points;
    bool _worldSpace = true;         // otherwise they move with the object
    std::shared_ptr<Sprite> _sprite; // its height goes across the line, its width along it
    float _width = 0.1f, _widthFactor = 1;
    bool _round = true; // ends
    Color _startColor, _endColor;
};

}
