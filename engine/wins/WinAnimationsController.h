// Celebrates what a spin has won, once the app has credited it: the larger the win, the greater the party. Waits while
// the machine is paused, and for free spins to end. A tap shortens it.
#pragma once

#include "engine/hud/IPopupManager.h"
#include "engine/wins/IWinAnimationsController.h"
#include "engine/wins/WinAnimationsView.h"

namespace KVR::SlotEngine::Client::Animations::Win {

class WinAnimationsController : public IWinAnimationsController {
public:
    void Initialize(const std::string& machineName) override;
    void Dispose() override;

    void OnSpinEnd(int64_t totalWinAmount, WinTypes winType, int64_t totalBet) override;
    bool IsAnimating() const override { return _isAnimating; }
    bool IsDue() const override { return _next.IsRunning(); }
    int64_t CurrentBetValue() const;

    static WinAnimationType TypeOf(WinTypes winType);
    static WinAnimationType TypeOf(int64_t win, int64_t totalBet);

private:
    void Clear();
    void ListenTo(Popups::IPopupManager& popups);
    Routine Load(std::string machineName);
    Routine LoadAnimation(std::string machineName, WinAnimationData animation);
    void SetInFreeSpins(bool isInFreeSpins);
    void OnPauseSlot(bool pause);
    bool IsBlocked() const { return AreAnimationsBlocked() || _isPaused || _waitsForFreeSpins; }

    Routine PlayWhenAllowed(int64_t amount, WinAnimationType type, int64_t totalBet);
    Routine LeaveReelsInSight(float seconds);
    void EndCurrent();
    void PlayAnimationWithType(int64_t amount, WinAnimationType type, const std::optional<WinAnimationData>& chosen);
    const WinAnimationData* Choose(WinAnimationType type) const;
    void SetAnimating(bool isAnimating);
    void OnTap();
    void OnNextSpin();
    Routine SkipInFastAutoSpin();
    void OnAnimationComplete();

    Asset<WinAnimationsConfig> _config;
    Ref<WinAnimationsView> _view;
    Ref<WinAnimation> _currentWinAnimation;
    bool _isAnimating = false; // until it is over, or cut short
    bool _isFastAutoSpinMode = false;
    bool _isInFreeSpins = false;
    bool _isPaused = false;
    bool _waitsForFreeSpins = false; // a pause ended, but they go on
    bool _isTapped = false;          // before it began
    RoutineHandle _next, _autoSkipCoroutine;
    Owner _machine; // what lasts as long as the loaded machine
};

}
