// The feature's side of an indicator.
#pragma once

#include "app/features/indicators/IndicatorData.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/machine/session/IBetService.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "runtime/streams/Container.h"

namespace App {

// For a handler with rules of its own.
class BaseIndicatorHandler : public IIndicatorData,
                             public IIndicatorEvents,
                             public IIndicatorCommands,
                             public IInitializable,
                             public Owner {};

// With the rules that most share: the hint at the least bet, one shake a visit, the lock, no taps in free spins. A
// visit lasts while the view is shown.
class BaseIndicatorHandlerImplementation : public BaseIndicatorHandler {
public:
    static constexpr float TimesUpDurationSeconds = 3, MinBetTooltipDurationSeconds = 2;

    // Overrides call these.
    void Initialize() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTimeIsUp() override;
    void OnClick() final;

protected:
    virtual double MinBet() const = 0; // 0 or less: none
    virtual std::string MinBetText() const { return "200k"; }
    virtual void ProcessClickIdle() = 0;
    virtual void OnTimeUpFinished() {}

    virtual void HideIndicator();
    virtual void ShowTooltip(float durationSeconds, std::string text, std::function<void()> onEnd = nullptr);
    virtual void SetTimer(std::optional<double> seconds); // without an Update
    virtual void ShowMinBetTooltipIfBetLow();
    void SetLockedState();
    std::string MinBetTooltip() const { return "Min. Bet " + MinBetText(); }

    Injected<IBetService> _betService;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IStateManager> _stateManager;
    Injected<SlotEngineController> _slotEngineController;

    bool IsTimerActive = false;
    bool _isClickable = true, _isShowingIntro = false;
    bool _shookThisMachineSession = false, _showedMinBetOnEnterThisMachine = false, _minBetTooltipShown = false;
    Property<bool> _isWaitingForTooltip;

private:
    bool IsBetLow() const { return _betService->CurrentBet().Value() < MinBet(); }
    void ShowIntro();

    TimerHandle _intro;
};

}
