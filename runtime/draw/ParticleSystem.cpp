#include "runtime/draw/ParticleSystem.h"

#include "runtime/core/World.h"
#include "runtime/data/JsonFields.h"
#include "runtime/draw/Sway.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

// Moves all of them in the frame's step.
class ParticleSystems : public FrameSystem {
public:
    ParticleSystems() { World::Get().Join(FrameStep::Particles, *this); }
    static ParticleSystems& Get() { return World::Get().System<ParticleSystems>(); }

    void OnStep(FrameStep) override {
        const bool swaysNow = SwaysNow();
        _sinceSway += Time::Delta();
        for (ParticleSystem* system : _systems)
            if (!IsCalm(*system))
                system->Advance(Time::Delta());
            else if (swaysNow)
                system->Advance(_sinceSway);
        if (swaysNow) _sinceSway = 0;
    }
    void Add(ParticleSystem& system) {
        system._systemPlace = int(_systems.size());
        _systems.push_back(&system);
    }
    void Remove(ParticleSystem& system) {
        _systems[std::size_t(system._systemPlace)] = _systems.back();
        _systems.back()->_systemPlace = system._systemPlace;
        _systems.pop_back();
        system._systemPlace = -1;
    }
    uint64_t NextSeed() { return ++_seed; }

private:
    // Glints and motes, which in a second move less far than they are large.
    static bool IsCalm(const ParticleSystem& system) {
        return system._loop && !system._worldSpace && system._gravity == Vec2{} &&
               system._speed.high <= system.startSize.high;
    }

    std::vector<ParticleSystem*> _systems;
    float _sinceSway = 0;
    uint64_t _seed = 0;
};

namespace {

constexpr uint64_t RandomStep = 0x9e3779b97f4a7c15;
constexpr float Thickness = 0.14f;   // of what tumbles
constexpr float EdgeLight = 0.65f;   // of what tumbles, when seen from its edge
constexpr float LongestStep = 0.05f; // so that a slow frame does not send them through curves too coarsely

Vec2 Toward(float degrees) {
    return {std::cos(Radians(degrees)), std::sin(Radians(degrees))};
}

float ScaleOf(const Affine& toWorld) {
    constexpr float Smallest = 1e-6f; // of what has shrunk to nothing
    return std::max(std::sqrt(std::abs(toWorld.a * toWorld.d - toWorld.b * toWorld.c)), Smallest);
}

template <class F>
void ForAll(ParticleSystem& system, bool withChildren, F action) {
    if (!withChildren) return action(system);
    for (auto* below : system.Object().GetAllInChildren<ParticleSystem>(true))
        action(*below);
}

}

void ParticleSystem::Play(bool withChildren) {
    ForAll(*this, withChildren, [](ParticleSystem& system) { system.Begin(); });
}

void ParticleSystem::Stop(bool withChildren) {
    ForAll(*this, withChildren, [](ParticleSystem& system) { system._playing = false; });
}

void ParticleSystem::Clear(bool withChildren) {
    ForAll(*this, withChildren, [](ParticleSystem& system) { system._particles.clear(); });
}

void ParticleSystem::Begin() {
    if (_playing) return;
    _playing = true;
    _time = -_delay;
    _owed = _owedByDistance = 0;
    _lastPosition = Object().Position().XY();
    if (_seed != 0) _random = uint64_t(_seed);
    _particles.reserve(std::size_t(std::clamp(_most, 0, 256)));
    for (float passed = 0; passed < _prewarm; passed += LongestStep)
        Advance(LongestStep);
}

void ParticleSystem::Emit(int count) {
    for (int i = 0; i < count; ++i)
        Spawn(0, {});
}

void ParticleSystem::OnEnable() {
    Drawable::OnEnable();
    ParticleSystems::Get().Add(*this);
    if (_random == 0) _random = ParticleSystems::Get().NextSeed() * RandomStep;
    if (_playOnEnable) Begin();
}

void ParticleSystem::OnDisable() {
    Drawable::OnDisable();
    ParticleSystems::Get().Remove(*this);
    _playing = false;
    _particles.clear();
}

float ParticleSystem::Random() {
    uint64_t mixed = _random += RandomStep;
    mixed = (mixed ^ mixed >> 30) * 0xbf58476d1ce4e5b9;
    mixed = (mixed ^ mixed >> 27) * 0x94d049bb133111eb;
    return float((mixed ^ mixed >> 31) >> 40) / float(1 << 24);
}

void ParticleSystem::Advance(float seconds) {
    for (; seconds > LongestStep; seconds -= LongestStep)
        Advance(LongestStep);
    if (seconds <= 0) return;
    Move(seconds);
    if (!_playing) return;

    float before = _time;
    _time += seconds;
    if (_time < 0) return;
    auto burst = [&](float from, float to) {
        for (auto& each : _bursts)
            if (emission && each.time >= from && each.time < to)
                Emit(int(std::lround(each.count.At(each.time / _duration, Random()))));
    };
    burst(before < 0 ? 0 : before, _loop ? std::min(_time, _duration) : _time);

    Vec2 position = Object().Position().XY(), way = position - std::exchange(_lastPosition, position);
    if (emission && before < _duration) {
        float at = Clamp01(_time / _duration);
        _owed += rate.At(at, Random()) * seconds;
        for (; _owed >= 1; --_owed)
            Spawn(seconds * Random(), {});
        _owedByDistance += rateOverDistance.At(at, Random()) * way.Length() / ScaleOf(Object().ToWorld());
        for (; _owedByDistance >= 1; --_owedByDistance)
            Spawn(0, way * -Random());
    }
    if (_time < _duration) return;
    if (!_loop) {
        _playing = false;
        return;
    }
    _time = _duration > 0 ? std::fmod(_time, _duration) : 0;
    burst(0, _time);
}

void ParticleSystem::Spawn(float age, Vec2 offset) {
    if (int(_particles.size()) >= _most) return;
    float at = _duration > 0 ? Clamp01(_time / _duration) : 0;
    auto draw = [&](const ValueOrCurve& value) { return value.At(at, Random()); };

    Vec2 place, heading = Toward(_direction + _spread * (Random() - 0.5f));
    switch (_shape) {
    case ParticleShape::Point:
        break;
    case ParticleShape::Box:
        place = (Vec2{Random(), Random()} - Vec2{0.5f, 0.5f}) * _shapeSize;
        break;
    case ParticleShape::Circle:
    case ParticleShape::Ring:
        place = heading * (_shape == ParticleShape::Ring ? 1 : std::sqrt(Random())) * _shapeSize * 0.5f;
        break;
    }
    Particle particle{};
    particle.place = place;
    particle.velocity = heading * draw(_speed);
    particle.gravity = _gravity;
    particle.life = std::max(draw(_life), 0.001f);
    particle.size = draw(startSize);
    particle.rotation = draw(_startRotation);
    particle.spin = draw(_spin);
    particle.tumble = draw(_tumble);
    particle.random = Random();
    particle.picture = unsigned(Random() * 65536);
    particle.color = _startColors.empty() ? Color::White() : _startColors[particle.picture % _startColors.size()];
    if (_worldSpace) {
        const Affine& toWorld = Object().ToWorld();
        float scale = ScaleOf(toWorld);
        particle.place = toWorld.Apply(place) + offset;
        particle.velocity = toWorld.ApplyDirection(particle.velocity);
        particle.gravity = _gravity * scale;
        particle.size *= scale;
        particle.rotation += Object().Rotation();
    }
    particle.age = age;
    particle.place += particle.velocity * age;
    _particles.push_back(particle);
}

void ParticleSystem::Move(float seconds) {
    float kept = std::exp(-_drag * seconds);
    for (std::size_t i = 0; i < _particles.size();) {
        Particle& particle = _particles[i];
        particle.age += seconds;
        if (particle.age >= particle.life) {
            particle = _particles.back();
            _particles.pop_back();
            continue;
        }
        particle.velocity = (particle.velocity + particle.gravity * seconds) * kept;
        particle.place += particle.velocity * seconds;
        particle.place.x += velocityX.At(particle.age / particle.life, particle.random) * seconds;
        particle.rotation += particle.spin * seconds;
        ++i;
    }
}

Box ParticleSystem::LocalBounds() const {
    Box bounds;
    for (auto& particle : _particles)
        bounds.Include(Box::Around(particle.place, {particle.size, particle.size}));
    return _worldSpace ? Object().ToLocal().Apply(bounds) : bounds;
}

void ParticleSystem::Draw(DrawList& list) {
    if (_particles.empty()) return;
    const Affine identity;
    const Affine& toWorld = _worldSpace ? identity : Object().ToWorld();
    Color tint = _color * list.tint;
    for (const Particle& particle : _particles) {
        float at = particle.age / particle.life;
        const Sprite* sprite = nullptr;
        if (!_sprites.empty()) {
            auto frame = particle.picture + unsigned(particle.age * _framesPerSecond);
            sprite = _sprites[frame % _sprites.size()].get();
        }
        float size = particle.size * _sizeOverLife.At(at, particle.random);
        // The size is that of the picture's longer side.
        Vec2 half{size / 2, size / 2};
        if (sprite && sprite->size.x > sprite->size.y) half.y *= sprite->size.y / sprite->size.x;
        if (sprite && sprite->size.y > sprite->size.x) half.x *= sprite->size.x / sprite->size.y;
        Color color = particle.color * _colorOverLife.At(at) * tint;
        if (particle.tumble != 0) {
            float facing = std::cos(2 * Pi * (particle.tumble * particle.age + particle.random));
            half.x *= std::copysign(std::max(std::abs(facing), Thickness), facing);
            float light = Lerp(EdgeLight, 1, std::abs(facing));
            color = color * Color{light, light, light, 1};
        }
        float turn = Radians(particle.rotation);
        if (_stretch > 0 && particle.velocity != Vec2{}) {
            turn = std::atan2(particle.velocity.y, particle.velocity.x);
            half.x += half.x * particle.velocity.Length() * _stretch;
        }
        float cosine = 1, sine = 0;
        if (turn != 0) sincosf(turn, &sine, &cosine);
        Vec2 right = toWorld.ApplyDirection(Vec2{cosine, sine} * half.x);
        Vec2 up = toWorld.ApplyDirection(Vec2{-sine, cosine} * half.y);
        Vec2 middle = toWorld.Apply(particle.place);
        Vec2 uvMin = sprite ? sprite->uvMin : Vec2{}, uvMax = sprite ? sprite->uvMax : Vec2{1, 1};

        uint32_t packed = PackColor(color);
        auto quad = list.Quads({sprite ? sprite->texture.get() : nullptr, _effect}, 1);
        auto corner = [&](Vec2 place, float u, float v) {
            return Vertex{place.x, place.y, u, v, packed, _effectAmount};
        };
        quad[0] = corner(middle - right - up, uvMin.x, uvMax.y);
        quad[1] = corner(middle + right - up, uvMax.x, uvMax.y);
        quad[2] = corner(middle + right + up, uvMax.x, uvMin.y);
        quad[3] = corner(middle - right + up, uvMin.x, uvMin.y);
    }
}

JSON_FIELDS(ParticleBurst, Optional("time", &ParticleBurst::time), Optional("count", &ParticleBurst::count))

EXPOSE(ParticleSystem, Drawable, rate, rateOverDistance, emission, startSize, velocityX, _playOnEnable, _loop,
       _worldSpace, _duration, _delay, _prewarm, _most, _seed, _bursts, _shape, _shapeSize, _direction, _spread, _life,
       _speed, _gravity, _drag, _sprites, _framesPerSecond, _startColors, _colorOverLife, _sizeOverLife, _startRotation,
       _spin, _tumble, _stretch, Play, Stop)

}
