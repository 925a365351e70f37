// Closed shapes around the origin. A lap is the progress from 0 to 1.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Math.h"

#include <vector>

namespace App {

class BaseMovementShape {
public:
    virtual ~BaseMovementShape() = default;
    virtual Vec2 GetPosition(float progress) const = 0;
};

// Counter-clockwise from the right.
class ElipseShape : public BaseMovementShape {
public:
    ElipseShape(float radiusX, float radiusY) : _radius{radiusX, radiusY} {}
    Vec2 GetPosition(float progress) const override;

private:
    Vec2 _radius;
};

// From corner to corner at an even pace.
class LinearPointsShape : public BaseMovementShape {
public:
    explicit LinearPointsShape(std::vector<Vec2> points);
    Vec2 GetPosition(float progress) const override;

private:
    Vec2 After(std::size_t corner) const { return _segmentPoints[(corner + 1) % _segmentPoints.size()]; }

    std::vector<Vec2> _segmentPoints;
    float _perimeter = 0;
};

}
