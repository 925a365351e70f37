/*
 * Sends a swarm of items from one place to another and finds the system that belongs to a reward's
 * name. StartAnimation settles both ends and the number of items, then Launch queues a sequence
 * for each: wait, appear, pause, fly, vanish. An item is hidden by OnInit, shown by OnCreate and
 * destroyed at the end of OnTearDown, so these must run in that order. Apart from this,
 * AwardSystemIniter turns a prize's request to float to the balance into a reward grant on the
 * event bus.
 */
#include "app/features/duckshooter/AwardSystem.h"

#include "app/features/duckshooter/DuckShooterEvents.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Image.h"

namespace App {

namespace {

float Draw(MinMaxValue range) {
    return Random::Shared().Between(range.min, range.max);
}

}

TweenHandle Invokable::OnCreate() {
    // OnInit left the object inactive, so it is switched on before its tween is made.
    Object().SetActive(true);
    return OnCreateTween();
}

void Invokable::OnTearDown() {
    // The object goes only when the hiding tween has completed; destroyed earlier, it would vanish
    // without its animation.
    OnTearDownTween().OnComplete([this] { Object().Destroy(); });
}

class StretchedAppearedAward : public Invokable {
    TweenHandle OnCreateTween() override {
        Object().SetLocalScale(0);
        return Tween::Scale(Object(), 1, _showDuration).SetEase(_showEase);
    }
    TweenHandle OnTearDownTween() override { return Tween::Fade(*Get<Image>(), 0, _hideDuration).SetEase(_hideEase); }

    float _showDuration = 0.2f, _hideDuration = 0.2f;
    Easing _showEase = Ease::Linear, _hideEase = Ease::Linear;
};

float AwardSystem::StartAnimation(SceneObject* from, SceneObject* to, int amount) {
    EventsManager::Instance().Publish(GlobalSoundEvents::OnRewardFlyingToBalanceSound);
    const auto& config = AwardSystemConfig();
    const Vec3 start = (from ? *from : *_fromPosition).Position(), end = (to ? *to : *_toPosition).Position();
    // Amount 0 takes the configured number as it is, and the maximum limits just what a caller
    // asks for. With the defaults, 0 gives 10 items, 7 gives 7 and 50 gives 20.
    const int count = amount == 0 ? config.Amount : std::min(amount, config.MaxAmount);
    // Starts from the longest move that can be drawn, then adds the pause each launch returns: a
    // maximum of 0.5 and three pauses of 0.1 give 0.8.
    float seconds = config.MoveRandomDuration.max;
    for (int i = 0; i < count; ++i)
        seconds += Launch(start, end, float(i) * config.SpawnDelayIncreaseRate);
    return seconds;
}

float AwardSystem::Launch(Vec3 from, Vec3 to, float delay) {
    const auto& config = AwardSystemConfig();
    Invokable& item = *Instantiate(*config.ItemToSpawn, {_parent.Get()}).Get<Invokable>();
    // Drawn ahead of the sequence because the same value is both waited for and returned to the
    // caller.
    const float pause = Draw(config.DelayRandomDuration);
    // Applied to x and y separately, so a Spread of 0.5 scatters the items over a square of side 1
    // around the start.
    const MinMaxValue spread{-config.Spread, config.Spread};
    item.OnInit();
    Sequence(item)
        .Wait(delay + Draw(config.NoiseDuration))
        .Call([&item, start = from + Vec3{Draw(spread), Draw(spread), 0}] {
            // Placed before OnCreate makes it active, so that it doesn't show up elsewhere first.
            item.Object().SetPosition(start);
            item.OnCreate();
        })
        .Wait(pause)
        .Then(Tween::Move(item.Object(), to, Draw(config.MoveRandomDuration)).SetEase(config.EaseType))
        .Call([&item] { item.OnTearDown(); });
    return pause;
}

float AwardSystemInvoker::InvokeReward(std::string_view rewardName, SceneObject* from, int amount) {
    // The first system with the name wins, and the null destination makes it fly to its own target
    // place.
    for (const auto& system : _awardSystemsList)
        if (system->AwardSystemConfig().rewardName == rewardName) return system->StartAnimation(from, nullptr, amount);
    return 0;
}

// Tells the screen of a prize that hands itself over.
class AwardSystemIniter : public Component {
    void Awake() override {
        auto& bus = EventsManager::Instance();
        bus.Subscribe(GlobalPrizeTextEvents::OnSetRewardType, *this, &AwardSystemIniter::SetRewardType);
        bus.Subscribe(CommonGameEvents::OnRewardFloatToBalance, *this, &AwardSystemIniter::InvokeAward);
    }
    void SetRewardType(const GlobalPrizeTextEvents::SetRewardType& type) { _rewardName = type.RewardType; }
    void InvokeAward(const GlobalPrizeTextEvents::SetAwardStartPosition& start) {
        EventsManager::Instance().Publish(CommonGameEvents::OnRewardGrant, start.FromPosition);
    }

    std::string _rewardName;
};

EXPOSE(Invokable, Component)
EXPOSE(StretchedAppearedAward, Invokable, _showDuration, _showEase, _hideDuration, _hideEase)
EXPOSE(AwardSystem, Component, _awardSystemConfig, _parent, _fromPosition, _toPosition, _debugAmount, FastInvoke)
EXPOSE(AwardSystemInvoker, Component, _awardSystemsList)
EXPOSE(AwardSystemIniter, Component)

}
