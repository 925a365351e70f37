// A scene with one of each thing, for the first journeys: reels behind a mask, a wheel, flying coins, a rolling number.
#pragma once

#include "runtime/animation/Skeleton.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/Component.h"
#include "runtime/draw/ParticleSystem.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/text/Text.h"

namespace Tests {

using namespace Runtime;

class ShowroomReel : public Component {
public:
    Routine Spin(float seconds, std::string symbol); // ends with that one in the middle
    std::string Middle() const;

private:
    void Awake() override;
    void Place(float turned);

    std::vector<Asset<Sprite>> _symbols;
    std::vector<SpriteRenderer*> _cells;
    float _turned = 0; // symbols that have gone by
};

class ShowroomWheel : public Component {
public:
    Routine Turn(int prize, float seconds);

private:
    void Awake() override;
    std::vector<Asset<Sprite>> _prizes;
};

class ShowroomList : public Component {
    void Awake() override;
    Ref<SceneObject> _row;
};

class Showroom : public Component {
public:
    Routine Play();
    bool IsPlaying() const { return _isPlaying; }

private:
    Routine FlyCoin(float delay);

    std::vector<Ref<ShowroomReel>> _reels;
    Ref<ShowroomWheel> _wheel;
    Ref<SceneObject> _coin;
    Ref<Text> _balance;
    Ref<ParticleSystem> _burst;
    Ref<Skeleton> _chest;
    double _coins = 0;
    bool _isPlaying = false;
};

}
