// The gold rush's board: a miner on a rail, checkpoints that pay as he passes them, and the dynamite that drives him.
#pragma once

#include "app/features/goldrush/GoldRushConfigs.h"
#include "app/features/goldrush/IGoldRushView.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/flights/FlyingGameObject.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class FloatingBalanceManager;
class IAudioManager;

// A bend of the rail, placed by hand as a child of it. The fields are results of
// GoldRushProgressRail::Init and mean nothing before that.
class GoldRushProgressRailWayPoint : public Component {
public:
    Vec2 Position() const { return Object().AnchoredPosition(); }

    float ProgressValue = 0, DistanceFromStart = 0, DistanceFromPreviousPoint = 0;
    // Place in the rail's list; the rail finds the predecessor with it.
    int Index = 0;
};

// A line through the way points below it.
class GoldRushProgressRail : public Component {
public:
    // Has to run before GetPointByProgress, which needs a filled list, and again if way points
    // move.
    void Init();
    Vec2 GetPointByProgress(float progress) const; // 0 to 1 of its length

private:
    std::vector<Ref<GoldRushProgressRailWayPoint>> _wayPoints;
};

// A stop on the rail with a payment of its own. ExpectCoins registers the amount when the server
// has paid, and SetCollected with animation lets those coins fly when the miner arrives.
class GoldRushCheckPoint : public Component {
public:
    void SetCollected(bool collected, bool withAnimation);
    void SetAmount(double amount);
    void SetPosition(Vec2 position) { Object().SetAnchoredPosition(position); }
    void ExpectCoins();

    // Its place on the rail, compared with the miner's progress.
    float Progress = 0;
    // Set when the payment starts, not when its animation has ended.
    bool Collected = false;

private:
    // After being switched on again the checkpoint shows the look that fits Collected.
    void OnEnable() override { ShowAtRest(); }
    void ShowAtRest();
    Routine Collect();

    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IAudioManager> _audioManager;
    Injected<GoldRushAudioConfig> _audioConfig;
    Ref<Image> _image, _grayImage, _coinImage;
    Ref<Text> _amountText;
    Ref<Animator> _goldAnimator, _amountAnimator;
    std::string _amountShowClip = "Show";

    double _amount = 0;
    // Filled by ExpectCoins and flown by Collect.
    PendingCoins _coins;
};

class GoldRushView : public Component, public IGoldRushView {
public:
    static std::string BackgroundKey(const DailyAndGoldRushData& data);
    static float ProgressAt(const DailyAndGoldRushData& data, int64_t points); // on that board

    GoldRushView();
    ~GoldRushView() override;

    // The first dynamite speaks for all of them, so the list must not be empty.
    float DynamiteFlyDuration() const override { return _dynamites.front()->DefaultDuration; }
    void Init(const DailyAndGoldRushData& data) override;
    void SetTimerText(std::chrono::milliseconds left) override;
    void ShowDynamites(Vec3 origin, std::function<void()> onComplete) override;
    void ExpectCoinsUpTo(float progress) override;
    void AnimateProgress(float progress, std::function<void()> onComplete) override;

    // Runs at the end of each Init, also when the same board is shown again with new data.
    Command<> OnInitialized;

private:
    void OnDestroy() override;
    void LoadBackground(const DailyAndGoldRushData& data);
    void RebuildCheckPoints(const DailyAndGoldRushData& data);
    void PlaceIndicator(float progress);
    void Launch(FlyingGameObject& dynamite, Vec3 origin, std::function<void()> onLanded);
    Routine Drive(float target, std::function<void()> onComplete);
    GoldRushCheckPoint* FirstUncollected(float upTo) const;
    void SetDriving(bool isDriving);

    Injected<Container> _container;
    Injected<GoldRushViewConfig> _viewConfig;
    Injected<GoldRushAudioConfig> _audioConfig;
    Injected<IAudioManager> _audioManager;
    Ref<Image> _backgroundImage, _grandPrizeImage, _lightImage;
    Ref<Text> _timerText, _levelText, _pointsText, _rewardText;
    Ref<GoldRushProgressRail> _progressRail;
    Asset<Template> _checkPointTemplate;
    Ref<SceneObject> _checkPointContainer, _indicator;
    Ref<Animator> _miner; // mirrored on the way to the left
    Ref<ParticleSystem> _explosion;
    std::vector<Ref<FlyingGameObject>> _dynamites;

    std::vector<Ref<GoldRushCheckPoint>> _checkPoints;
    // Where the miner stands now, from 0 to 1; a drive starts from here.
    float _currentProgress = 0;
    // A change of _shownLevel rebuilds the checkpoints. _lastStepPoints is the board's full count,
    // by which progress is turned back into points.
    int64_t _shownLevel = 0, _lastStepPoints = 0;
    // Kept in step with the animator's IsDriving and the miner's sound by SetDriving; Drive's loop
    // also stops when it turns false.
    bool _isDriving = false;
    // Holds the one picture load that still counts; it is ended before the next begins.
    Owner _backgroundLoad;
};

}
