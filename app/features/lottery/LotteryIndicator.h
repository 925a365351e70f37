// The lottery beside a machine: a drum that shows tickets, pool and time in turn, and the ticket that flies into it.
#pragma once

#include "app/features/lottery/ILotteryController.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

struct LotteryIndicatorAnimationStepData {
    std::string AnimationName;
    float Duration = 0; // seconds before it starts
};

class LotteryIndicator : public Component {
public:
    Skeleton& SkeletonGraphic() const { return *_skeletonGraphic; }
    void SetEnable(bool enable); // the bet earns tickets; otherwise it is grey, and shows the pool alone
    void SetCollectedTicketsText(int64_t tickets);
    void ShowNewEarnedTicketsText(int64_t tickets);
    void SetButtonListener(Owner& owner, std::function<void()> action);

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnLotteryActive(bool active);
    void SetPrizePoolText(int64_t coins);
    void SetEndTimeText(int64_t seconds);
    void StartDataToggle();
    void ToggleData();
    void ShowOnly(Text& shown);
    Routine ToggleAnimation();

    Injected<ILotteryController> _lotteryController;
    Injected<IAudioManager> _audioManager;

    std::vector<Ref<Drawable>> _graphics;
    std::vector<LotteryIndicatorAnimationStepData> _animationStepData;
    Ref<Skeleton> _skeletonGraphic;
    Ref<Text> _collectedTicketsText, _prizePoolText, _endTimeText, _newEarnedTicketsText;
    Ref<Button> _button;
    Asset<SoundClip> _endTimeAudio, _unlockAudio;
    int _iconToggleIntervalSeconds = 120, _dataToggleIntervalSeconds = 5;

    std::vector<Color> _graphicColors;
    bool _enable = false, _blockDataToggle = false, _isPoolsTurn = false;
    int64_t _endTime = 0, _timeShowCounter = 0;
    Owner _whileEnabled;
    TimerHandle _rotation, _newTickets;
    RoutineHandle _animation;
};

class LotteryTicketWinningPanel : public Component {
public:
    void Init(LotteryIndicator& indicator) { _indicator = &indicator; }
    // `onEnd` runs when the ticket has arrived, or when the next one takes its place.
    void RunWinningTicketsAnimation(int64_t tickets, std::function<void()> onEnd);
    void Stop(); // without its `onEnd`

private:
    void Fly(int64_t tickets);
    void End();

    Injected<IAudioManager> _audioManager;
    Ref<SceneObject> _ticketTransform;
    Ref<Animator> _animator;
    Asset<SoundClip> _showAudio, _flyAudio;

    Ref<LotteryIndicator> _indicator;
    TimerHandle _delay;
    TweenHandle _flight;
    std::function<void()> _actionOnEnd;
};

}
