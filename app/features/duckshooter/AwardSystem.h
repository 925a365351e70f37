// A swarm of items that appear around one place and fly to another, for a stage's own controls. The game's coins
// reach the balance through the screen.
#pragma once

#include "app/features/duckshooter/DuckShooterSettings.h"
#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"

namespace App {

// Shown and hidden with animations.
class Invokable : public Component {
public:
    virtual void OnInit() { Object().SetActive(false); }
    TweenHandle OnCreate();
    void OnTearDown(); // destroys its object afterwards

protected:
    virtual TweenHandle OnCreateTween() = 0;
    virtual TweenHandle OnTearDownTween() = 0;
};

class AwardSystem : public Component {
public:
    const App::AwardSystemConfig& AwardSystemConfig() const { return *_awardSystemConfig; }

    // Without places its own; amount 0: the usual number. It gives the longest move plus all pauses, in seconds.
    float StartAnimation(SceneObject* from, SceneObject* to, int amount);
    void FastInvoke() { StartAnimation(nullptr, nullptr, _debugAmount); }

private:
    float Launch(Vec3 from, Vec3 to, float delay); // gives the item's pause

    Asset<App::AwardSystemConfig> _awardSystemConfig;
    Ref<SceneObject> _parent, _fromPosition, _toPosition;
    int _debugAmount = 0;
};

class AwardSystemInvoker : public Component {
public:
    float InvokeReward(std::string_view rewardName, SceneObject* from, int amount); // 0 for a name that none has

private:
    std::vector<Ref<AwardSystem>> _awardSystemsList;
};

}
