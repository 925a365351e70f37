// Moves an object around a closed shape for ever, if wanted on a wobbly path.
#pragma once

#include "app/core/motion/MovementShapes.h"
#include "runtime/core/Component.h"
#include "runtime/core/ValueOrCurve.h"

#include <optional>

namespace App {

NAMED_ENUM(MovementShapeType, Rectangle, Circle, Elipse, Star, LinearPath)

struct MovementBasics {
    std::optional<Vec3> Center; // in the world; none: where the component's object is
    float Speed = 1;            // laps a second
    float NoisePower = 0, NoiseFrequency = 0;
};

// It begins with the shape that its template describes. Another one goes on at the same part of the lap.
class MoveOnShape : public Component {
public:
    void MoveOnCircle(float radius, const MovementBasics& basics = {});
    void MoveOnElipse(float radiusX, float radiusY, const MovementBasics& basics = {});
    void MoveOnRectangle(Vec2 size, const MovementBasics& basics = {}); // down its left side first
    void MoveOnRectangle(const Box& rectangle, MovementBasics basics = {});
    void MoveOnStar(int pointsCount, float innerRadius, float outerRadius, const MovementBasics& basics = {});
    void MoveOnPath(std::vector<Vec2> points, const MovementBasics& basics = {});

    void RecreateShape(); // after a change of the fields
    Vec2 GetNoiseOffset(Vec2 position) const;

    Ref<SceneObject> Target; // none: the first child
    ValueOrCurve Speed{1};   // over the lap
    float NoisePower = 0, NoiseFrequency = 0;
    float CircleRadius = 1, ElipseRadiusX = 1, ElipseRadiusY = 1;
    Vec2 RectangleSize{1, 1};
    int StarPoints = 5;
    float StarInnerRadius = 2, StarOuterRadius = 1;
    std::vector<Vec2> LinearPoints;

private:
    void Awake() override;
    void Update() override;
    void InitBasics(MovementShapeType type, const MovementBasics& basics);
    std::vector<Vec2> Corners() const;

    std::optional<MovementShapeType> movementShapeType; // none: it waits to be told one
    std::unique_ptr<BaseMovementShape> _activeMovementShape;
    float _progress = 0;
};

}
