/*
 * Turns the progress into a point: on an ellipse by the angle, on a polygon by walking along its
 * sides.
 */
#include "app/core/motion/MovementShapes.h"

namespace App {

Vec2 ElipseShape::GetPosition(float progress) const {
    return Vec2{std::cos(2 * Pi * progress), std::sin(2 * Pi * progress)} * _radius;
}

LinearPointsShape::LinearPointsShape(std::vector<Vec2> points) : _segmentPoints(std::move(points)) {
    for (std::size_t i = 0; i < _segmentPoints.size(); ++i)
        _perimeter += (After(i) - _segmentPoints[i]).Length();
}

Vec2 LinearPointsShape::GetPosition(float progress) const {
    // Also the case without points, where front() below would be invalid.
    if (_perimeter <= 0) return {};
    float way = progress * _perimeter;
    for (std::size_t i = 0; i < _segmentPoints.size(); ++i) {
        const float length = (After(i) - _segmentPoints[i]).Length();
        // On a 2 by 2 square, progress 0.375 is a way of 3 out of 8: past the first side, halfway
        // along the second.
        if (length > 0 && way <= length) return Lerp(_segmentPoints[i], After(i), Clamp01(way / length));
        way -= length;
    }
    return _segmentPoints.front(); // the lap's end, missed by rounding
}

}
