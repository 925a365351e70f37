// Many small pictures that fly and fade: coin showers, sparkles, glows.
#pragma once

#include "runtime/core/ValueOrCurve.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/draw/Drawable.h"
#include "runtime/draw/Sprite.h"

#include <vector>

namespace Runtime {

// Where particles start. From a point or a box they fly towards `direction`, within `spread`; from a circle or its rim
// away from its middle.
NAMED_ENUM(ParticleShape, Point, Box, Circle, Ring)

struct ParticleBurst {
    float time = 0; // seconds after the start
    ValueOrCurve count{10};
};

// Lengths are in the object's units. With `worldSpace`, particles stay behind when the object moves on. The same seed
// gives the same picture.
class ParticleSystem : public Drawable {
public:
    // With those below it, as an effect is often made of several.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); // starts no more; those that fly go on
    void Clear(bool withChildren = true);
    bool IsPlaying() const { return _playing || !_particles.empty(); }
    void Emit(int count);
    int Count() const { return int(_particles.size()); }

    // For particles that start from now on.
    Color StartColor() const { return _startColors.empty() ? Color::White() : _startColors.front(); }
    void SetStartColor(Color color) { _startColors = {color}; }
    ValueOrCurve rate{10}, rateOverDistance; // particles a second, and a unit of the object's way
    bool emission = true;
    ValueOrCurve startSize{1};
    ValueOrCurve velocityX; // added, over each particle's life

    Box LocalBounds() const override;
    void Advance(float seconds); // in the frame's step Particles

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Draw(DrawList& list) override;

    bool _playOnEnable = true, _loop = true, _worldSpace = false;
    float _duration = 1, _delay = 0;
    float _prewarm = 0; // seconds that have already passed when it starts
    int _most = 1000;
    int _seed = 0; // 0: each its own
    std::vector<ParticleBurst> _bursts;

    ParticleShape _shape = ParticleShape::Point;
    Vec2 _shapeSize{1, 1};
    float _direction = 90, _spread = 360; // degrees; 90 is up
    ValueOrCurve _life{1}, _speed{1};
    Vec2 _gravity;
    float _drag = 0; // part of the speed lost a second

    // One of the sprites each, or with `framesPerSecond` one after the other.
    std::vector<std::shared_ptr<Sprite>> _sprites;
    float _framesPerSecond = 0;
    std::vector<Color> _startColors; // one of them each
    Gradient _colorOverLife;
    ValueOrCurve _sizeOverLife{1};
    ValueOrCurve _startRotation, _spin; // degrees, and degrees a second
    ValueOrCurve _tumble;               // turns a second around its own upright axis, as a thrown coin does
    float _stretch = 0;                 // along its flight, by so much a unit a second; for sparks

private:
    struct Particle {
        Vec2 place, velocity, gravity;
        float age, life, size, rotation, spin, tumble, random;
        Color color;
        unsigned picture;
    };
    void Begin();
    void Spawn(float age, Vec2 offset);
    void Move(float seconds);
    float Random(); // from 0 to 1

    std::vector<Particle> _particles;
    uint64_t _random = 0;
    bool _playing = false;
    float _time = 0, _owed = 0, _owedByDistance = 0;
    Vec2 _lastPosition;
    int _systemPlace = -1;
    friend class ParticleSystems;
};

}
