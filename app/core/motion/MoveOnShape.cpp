/*
 * Each frame turns the progress of the lap into a local position for the target: the active shape
 * gives the point and the noise shifts it. The MoveOn methods put their parameters into the fields
 * and go through InitBasics to RecreateShape, which builds the shape from those fields. None of
 * them touches the progress.
 */
#include "app/core/motion/MoveOnShape.h"

#include "runtime/core/Motion.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

void MoveOnShape::Awake() {
    if (!Target && Object().ChildCount() > 0) Target = &Object().Child(0);
    RecreateShape();
}

void MoveOnShape::Update() {
    // The speed is read at the present part of the lap, and fmod brings the progress back below 1:
    // 0.95 plus a step of 0.1 goes on at 0.05. The lap advances even while there is no shape or
    // target.
    _progress = std::fmod(_progress + Speed.At(_progress) * Time::Delta(), 1.0f);
    if (!_activeMovementShape || !Target) return;
    const Vec2 position = _activeMovementShape->GetPosition(_progress);
    Target->SetLocalPosition(position + GetNoiseOffset(position));
}

void MoveOnShape::MoveOnCircle(float radius, const MovementBasics& basics) {
    CircleRadius = radius;
    InitBasics(MovementShapeType::Circle, basics);
}

void MoveOnShape::MoveOnElipse(float radiusX, float radiusY, const MovementBasics& basics) {
    ElipseRadiusX = radiusX;
    ElipseRadiusY = radiusY;
    InitBasics(MovementShapeType::Elipse, basics);
}

void MoveOnShape::MoveOnRectangle(Vec2 size, const MovementBasics& basics) {
    RectangleSize = size;
    InitBasics(MovementShapeType::Rectangle, basics);
}

void MoveOnShape::MoveOnRectangle(const Box& rectangle, MovementBasics basics) {
    // The rectangle's own centre replaces the one in `basics`, which is why they come as a copy.
    basics.Center = rectangle.Center();
    MoveOnRectangle(rectangle.Size(), basics);
}

void MoveOnShape::MoveOnStar(int pointsCount, float innerRadius, float outerRadius, const MovementBasics& basics) {
    StarPoints = pointsCount;
    StarInnerRadius = innerRadius;
    StarOuterRadius = outerRadius;
    InitBasics(MovementShapeType::Star, basics);
}

void MoveOnShape::MoveOnPath(std::vector<Vec2> points, const MovementBasics& basics) {
    LinearPoints = std::move(points);
    InitBasics(MovementShapeType::LinearPath, basics);
}

void MoveOnShape::InitBasics(MovementShapeType type, const MovementBasics& basics) {
    movementShapeType = type;
    if (basics.Center) Object().SetPosition(*basics.Center);
    Speed = basics.Speed;
    NoisePower = basics.NoisePower;
    NoiseFrequency = basics.NoiseFrequency;
    RecreateShape();
}

void MoveOnShape::RecreateShape() {
    // While no type is set, no branch is taken and the active shape stays as it is, at first null;
    // Update then moves nothing.
    if (movementShapeType == MovementShapeType::Circle)
        _activeMovementShape = std::make_unique<ElipseShape>(CircleRadius, CircleRadius);
    else if (movementShapeType == MovementShapeType::Elipse)
        _activeMovementShape = std::make_unique<ElipseShape>(ElipseRadiusX, ElipseRadiusY);
    else if (movementShapeType)
        _activeMovementShape = std::make_unique<LinearPointsShape>(Corners());
}

std::vector<Vec2> MoveOnShape::Corners() const {
    if (movementShapeType == MovementShapeType::LinearPath) return LinearPoints;
    if (movementShapeType == MovementShapeType::Rectangle) {
        const auto [x, y] = RectangleSize / 2;
        // A size of 4 by 2 gives (-2, 1), (-2, -1), (2, -1), (2, 1).
        return {{-x, y}, {-x, -y}, {x, -y}, {x, y}};
    }
    // Only the star is left here. Even corners lie on the outer radius and odd ones on the inner:
    // 5 points make 10 corners, 36 degrees apart, counter-clockwise from the top.
    std::vector<Vec2> star;
    for (int corner = 0; corner < 2 * StarPoints; ++corner) {
        const float angle = Pi * float(corner) / float(StarPoints);
        star.push_back(Vec2{-std::sin(angle), std::cos(angle)} * (corner % 2 ? StarInnerRadius : StarOuterRadius));
    }
    return star;
}

Vec2 MoveOnShape::GetNoiseOffset(Vec2 position) const {
    const auto [x, y] = position * NoiseFrequency;
    // The noise depends on the position, not on the time, so an unchanged shape wobbles the same
    // way in each lap. Swapped coordinates give the second axis a value of its own.
    return Vec2{PerlinNoise(x, y) - 0.5f, PerlinNoise(y, x) - 0.5f} * NoisePower;
}

EXPOSE(MoveOnShape, Component, Target, Speed, NoisePower, NoiseFrequency, movementShapeType, CircleRadius,
       ElipseRadiusX, ElipseRadiusY, RectangleSize, StarPoints, StarInnerRadius, StarOuterRadius, LinearPoints)
OPTIONAL_REFERENCES(MoveOnShape, Target)

}
