/*
 * Draws a board and plays the miner's drive along it. Init takes the server's data and puts texts,
 * checkpoints and miner in place without animation; a collect then throws the dynamites and drives
 * the miner to his new progress. Rail, checkpoints and miner share one measure: progress, the
 * fraction of the last step's points. ExpectCoinsUpTo has to come before AnimateProgress, since a
 * checkpoint flies the coins it was told to expect, and expects none once it counts as collected.
 */
#include "app/features/goldrush/GoldRushView.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/features/dailyrush/DailyRushPopup.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/streams/Installer.h"

namespace App {

namespace {

// Added to the y of the rail's point, so that the indicator stands above the line.
constexpr float IndicatorLift = 45;
constexpr double DynamiteInterval = 0.15, CollectedDelay = 1, CollectedSoundDelay = 0.35; // seconds

}

JSON_FIELDS(GoldRushAudioConfig,
            JSON_KEYS(GoldRushAudioConfig, CoinCollect, Gold, GoldCollected, MinerMove, DynamiteFly, DynamiteExplode))
JSON_FIELDS(GoldRushViewConfig, JSON_KEYS(GoldRushViewConfig, RailProgressMinerSpeed))

class GoldRushViewInstaller : public Installer {
    // Binds both configs to the container, from which the view and its checkpoints get them
    // injected.
    void InstallBindings(Container& container) override {
        container.BindInstance(_viewConfig);
        container.BindInstance(_audioConfig);
    }

    Asset<GoldRushViewConfig> _viewConfig;
    Asset<GoldRushAudioConfig> _audioConfig;
};
EXPOSE(GoldRushViewInstaller, Installer, _viewConfig, _audioConfig)

// --- the rail

EXPOSE(GoldRushProgressRailWayPoint, Component)
EXPOSE(GoldRushProgressRail, Component)

void GoldRushProgressRail::Init() {
    // The order of the children is the route. The first point is left out of the loop below and
    // keeps index 0 and distance 0.
    const auto points = Object().GetAllInChildren<GoldRushProgressRailWayPoint>(true);
    _wayPoints.assign(points.begin(), points.end());
    float length = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        points[i]->Index = int(i);
        points[i]->DistanceFromPreviousPoint = (points[i]->Position() - points[i - 1]->Position()).Length();
        points[i]->DistanceFromStart = length += points[i]->DistanceFromPreviousPoint;
    }
    // The whole length is known only after the first pass, so the fractions need a second one.
    // Gaps of 30 and 10 give the three points 0, 0.75 and 1.
    for (auto* point : points)
        point->ProgressValue = point->DistanceFromStart / length;
}

Vec2 GoldRushProgressRail::GetPointByProgress(float progress) const {
    // Looks for the first way point at or beyond the progress and goes the matching part of the
    // way from its predecessor. With points at 0.75 and 1, a progress of 0.9 lies 0.15 / 0.25 =
    // 0.6 of the way between them.
    for (const auto& to : _wayPoints) {
        if (to->ProgressValue < progress) continue;
        // The first point has no predecessor to start from; it is reached here for a progress of 0
        // or less.
        if (to->Index == 0) return to->Position();
        const auto& from = _wayPoints[std::size_t(to->Index - 1)];
        // The predecessor was skipped as smaller than progress, and this point is not smaller, so
        // the divisor is above 0 even if several points share a place.
        return Lerp(from->Position(), to->Position(),
                    (progress - from->ProgressValue) / (to->ProgressValue - from->ProgressValue));
    }
    // Reached beyond 1, for instance when PlaceIndicator looks a little ahead at the end of the
    // rail.
    return _wayPoints.back()->Position();
}

// --- a checkpoint

EXPOSE(GoldRushCheckPoint, Component, _image, _grayImage, _coinImage, _amountText, _goldAnimator, _amountAnimator,
       _amountShowClip)
ANIMATION_NEEDS(GoldRushCheckPoint, "_goldAnimator", State("Idle"), State("CollectedIdle"), State("Shine"),
                State("CollectedShow"))
ANIMATION_NEEDS(GoldRushCheckPoint, "_amountAnimator", State("Show"), State("GoingToFly"))

void GoldRushCheckPoint::SetAmount(double amount) {
    _amount = amount;
    _amountText->SetText(NumberExtensions::FormatWithCommas(amount));
}

void GoldRushCheckPoint::ExpectCoins() {
    // Calls may repeat: a collected checkpoint, or one whose coins wait already, does not register
    // its amount again.
    if (!Collected && !_coins) _coins = _floatingBalance->Expect(_amount, "GOLD RUSH");
}

void GoldRushCheckPoint::SetCollected(bool collected, bool withAnimation) {
    Collected = collected;
    // A Collect still under way would go on to fly coins and change the pictures after the new
    // state has been set.
    StopRoutines();
    withAnimation ? void(StartRoutine(Collect())) : ShowAtRest();
}

void GoldRushCheckPoint::ShowAtRest() {
    _image->SetAlpha(Collected ? 0 : 1);
    _grayImage->SetAlpha(Collected ? 1 : 0);
    _amountAnimator->Object().SetActive(!Collected);
    _goldAnimator->Play(Collected ? "CollectedIdle" : "Idle");
}

// Plays the payment in order: the amount appears, its coins fly off, and after a pause the gold
// turns into its collected look. Collected is already true by then, so Drive does not pick this
// checkpoint again in the next frame.
Routine GoldRushCheckPoint::Collect() {
    _audioManager->PlayAudioEffectSFX(1, _audioConfig->Gold);
    _goldAnimator->Play("Shine");
    _amountAnimator->Play("Show");
    co_await Seconds(_amountAnimator->ClipLength(_amountShowClip));
    _amountAnimator->Play("GoingToFly");
    _coins.Fly(_coinImage->Object().Position()).WithCoinsPanel().WithSound(_audioConfig->CoinCollect).Show();
    co_await Seconds(CollectedDelay);
    // Swaps the pictures and hides the amount. The CollectedIdle it starts gives way at once to
    // the CollectedShow below.
    ShowAtRest();
    _goldAnimator->Play("CollectedShow");
    co_await Seconds(CollectedSoundDelay);
    _audioManager->PlayOneShot(_audioConfig->GoldCollected);
}

// --- the board

EXPOSE(GoldRushView, Component, _backgroundImage, _grandPrizeImage, _lightImage, _timerText, _levelText, _pointsText,
       _rewardText, _progressRail, _checkPointTemplate, _checkPointContainer, _indicator, _miner, _explosion,
       _dynamites)
ANIMATION_NEEDS(GoldRushView, "_miner", Parameter("IsDriving"))

GoldRushView::GoldRushView() = default;
GoldRushView::~GoldRushView() = default;

// Level 3 gives "gr_level_3_bg".
std::string GoldRushView::BackgroundKey(const DailyAndGoldRushData& data) {
    return fmt::format("gr_level_{}_bg", data.GoldenRushActiveLevel);
}

float GoldRushView::ProgressAt(const DailyAndGoldRushData& data, int64_t points) {
    // With a last step at 600 points, 150 give 0.25 and 700 are clamped to 1. The lower bound of 1
    // avoids a division by zero. The data must have at least one step.
    return Clamp01(float(points) / float(std::max<int64_t>(data.GoldenRush.back().PointsNeededForReward, 1)));
}

void GoldRushView::Init(const DailyAndGoldRushData& data) {
    LoadBackground(data);
    Object().SetActive(true);
    _levelText->SetText(fmt::format("Board {}/{}", data.GoldenRushActiveLevel, data.TotalLevels));
    _rewardText->SetText(NumberExtensions::FormatWithCommas(data.GoldenRush.back().CoinReward));
    _grandPrizeImage->SetEnabled(data.GoldenRushActiveLevel == data.TotalLevels);
    _lightImage->SetEnabled(true);
    _lastStepPoints = data.GoldenRush.back().PointsNeededForReward;
    // The exchange stands first so that the new level is stored in any case. The last step is the
    // board's own reward and has no checkpoint, so five steps need four checkpoints.
    if (std::exchange(_shownLevel, data.GoldenRushActiveLevel) != data.GoldenRushActiveLevel ||
        _checkPoints.size() + 1 != data.GoldenRush.size())
        RebuildCheckPoints(data);
    // Checkpoints that already agree with the data are left alone, so a payment still being
    // animated is not interrupted by new data.
    for (std::size_t i = 0; i < _checkPoints.size(); ++i) // the board may have moved on unseen
        if (const bool isPaid = data.GoldenRush[i].Status == GoldRushStatus::COMPLETED;
            isPaid != _checkPoints[i]->Collected)
            _checkPoints[i]->SetCollected(isPaid, false);
    PlaceIndicator(ProgressAt(data, data.GoldenRushPoints));
    OnInitialized.Execute();
}

void GoldRushView::LoadBackground(const DailyAndGoldRushData& data) {
    // Drops a load still under way, or the previous board's picture could arrive late and replace
    // the new one.
    _backgroundLoad.EndOwned();
    Assets::Load<Sprite>(BackgroundKey(data)).Then(_backgroundLoad, [this](const Asset<Sprite>& picture) {
        _backgroundImage->SetSprite(picture);
        _backgroundImage->SetColor(Color::White());
    });
}

void GoldRushView::RebuildCheckPoints(const DailyAndGoldRushData& data) {
    for (auto& checkPoint : std::exchange(_checkPoints, {}))
        checkPoint->Object().Destroy();
    // The rail has to be measured before it can place a checkpoint.
    _progressRail->Init();
    for (const GoldRushData& step : std::span(data.GoldenRush).first(data.GoldenRush.size() - 1)) {
        const Placement place{.parent = _checkPointContainer.Get(), .container = _container.Get()};
        auto& checkPoint =
            *_checkPoints.emplace_back(Instantiate(*_checkPointTemplate, place).Get<GoldRushCheckPoint>());
        checkPoint.SetAmount(step.CoinReward);
        checkPoint.Progress = ProgressAt(data, step.PointsNeededForReward);
        checkPoint.SetPosition(_progressRail->GetPointByProgress(checkPoint.Progress));
    }
}

void GoldRushView::PlaceIndicator(float progress) {
    // How far ahead the rail is sampled to learn the miner's direction; if that point lies further
    // left, he is mirrored.
    constexpr float Step = 0.002f;
    _currentProgress = progress;
    const Vec2 point = _progressRail->GetPointByProgress(progress);
    _indicator->SetAnchoredPosition(point + Vec2{0, IndicatorLift});
    const bool goesLeft = _progressRail->GetPointByProgress(progress + Step).x < point.x;
    _miner->Object().SetLocalScale({goesLeft ? -1.0f : 1.0f, 1, 1});
    // The number is worked out from the progress, so it counts up with the drive: 0.25 of 600
    // shows "150/600". Points beyond the last step are not shown, as ProgressAt has clamped them.
    _pointsText->SetText(fmt::format("{}/{}", std::llround(progress * float(_lastStepPoints)), _lastStepPoints));
}

void GoldRushView::SetTimerText(std::chrono::milliseconds left) {
    // Rounded down to whole minutes, and a passed end shows as zero. 1565 minutes read "1d:2h:5m".
    const int64_t minutes = std::max<int64_t>(std::chrono::floor<std::chrono::minutes>(left).count(), 0);
    _timerText->SetText(fmt::format("{}d:{}h:{}m", minutes / (24 * 60), minutes / 60 % 24, minutes % 60));
}

void GoldRushView::ShowDynamites(Vec3 origin, std::function<void()> onComplete) {
    _audioManager->PlayOneShot(_audioConfig->DynamiteFly);
    // The dynamites start at 0.15, 0.3, 0.45 seconds and so on, and the last one carries
    // onComplete, which thus runs once.
    for (std::size_t i = 0; i < _dynamites.size(); ++i)
        After(*this, DynamiteInterval * double(i + 1), [this, i, origin, onComplete] {
            Launch(*_dynamites[i], origin, i + 1 == _dynamites.size() ? onComplete : nullptr);
        });
}

void GoldRushView::Launch(FlyingGameObject& dynamite, Vec3 origin, std::function<void()> onLanded) {
    // The dynamites are used again by the next throw. Take(1) ends the subscription with this
    // landing, so an old onLanded does not run a second time.
    dynamite.OnProgress.WhereEquals(1).Take(1).Subscribe(*this, [this, &dynamite, onLanded] {
        dynamite.Object().SetActive(false);
        _explosion->Play();
        _audioManager->PlayOneShot(_audioConfig->DynamiteExplode);
        if (onLanded) onLanded();
    });
    dynamite.Object().SetActive(true);
    dynamite.Origin = origin;
    dynamite.Target = _indicator;
    dynamite.Launch();
}

void GoldRushView::ExpectCoinsUpTo(float progress) {
    for (auto& checkPoint : _checkPoints)
        if (checkPoint->Progress <= progress) checkPoint->ExpectCoins();
}

void GoldRushView::AnimateProgress(float progress, std::function<void()> onComplete) {
    // Progress above 1 is cut to the end of the rail.
    StartRoutine(Drive(std::min(progress, 1.0f), std::move(onComplete)));
}

// Never beyond the target, where a checkpoint is not paid yet; and not done before the last one that is.
Routine GoldRushView::Drive(float target, std::function<void()> onComplete) {
    // If the miner is at the target already, the loop is skipped and onComplete follows without a
    // drive.
    SetDriving(_currentProgress < target);
    // One checkpoint is collected per frame. If a long frame passes two, the miner waits at the
    // target for another round, until none up to there is left.
    while (_isDriving && (_currentProgress < target || FirstUncollected(target))) {
        PlaceIndicator(std::min(_currentProgress + Time::Delta() * _viewConfig->RailProgressMinerSpeed, target));
        if (auto* checkPoint = FirstUncollected(_currentProgress)) checkPoint->SetCollected(true, true);
        co_await NextFrame();
    }
    // The sound and the animation end before onComplete, which therefore finds the miner at rest
    // and may start something new.
    SetDriving(false);
    PlaceIndicator(target);
    onComplete();
}

GoldRushCheckPoint* GoldRushView::FirstUncollected(float upTo) const {
    // The list is in the order of the steps, so the earliest unpaid checkpoint comes first; null
    // means there is none up to that progress.
    for (auto& checkPoint : _checkPoints)
        if (!checkPoint->Collected && checkPoint->Progress <= upTo) return checkPoint.Get();
    return nullptr;
}

void GoldRushView::SetDriving(bool isDriving) {
    // Without a change nothing is sent, so the running sound is neither started twice nor stopped
    // needlessly.
    if (std::exchange(_isDriving, isDriving) == isDriving) return;
    _miner->SetBool("IsDriving", isDriving);
    if (isDriving)
        _audioManager->PlayAudioEffectSFX(1, _audioConfig->MinerMove, true);
    else
        _audioManager->StopSound(_audioConfig->MinerMove);
}

void GoldRushView::OnDestroy() {
    // A drive cut off by the destruction does not reach its own SetDriving(false), and the miner's
    // sound would go on.
    if (_isDriving && _audioManager && _audioConfig) _audioManager->StopSound(_audioConfig->MinerMove);
    OnDestroyed.Execute();
}

}
