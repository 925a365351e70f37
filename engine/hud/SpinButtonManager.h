// What the spin button means: a tap spins or stops, a long press offers automatic spins, and a tap during those ends
// them. Also counts the automatic spins and starts each next one.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/result/SpinResult.h"
#include "engine/hud/SpinButton.h"
#include "engine/hud/SpriteManager.h"
#include "engine/reels/TurboSpeed.h"

#include <map>

namespace KVR::SlotEngine::Client {

enum class SpinState {
    IDLE,
    AUTOBET_TIMING,    // pressed, perhaps for long
    ACTIVATINGAUTOBET, // pressed for long: the panel of automatic spins is open
    AUTOBET,           // pressed again meanwhile
    SPINNING,
    WINNING,
    AUTOSPINPANEL
};

class SpinButtonManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;
    SpinState State() const { return spinState; }

protected:
    void Awake() override;
    void Update() override; // only while the button is held

private:
    // The pictures that belong together.
    struct Look {
        SpriteName up, down, disabled;
    };
    static constexpr Look Spin{SpriteName::SpinSpriteUp, SpriteName::SpinSpriteDown, SpriteName::SpinSpriteDisabled};
    static constexpr Look Stop{SpriteName::StopSpinningSpriteUp, SpriteName::StopSpinningSpriteDown,
                               SpriteName::StopSpinningSpriteDisabled};

    void ListenToButton();
    void ListenToSpins();
    void ListenToApp();

    void SetSpinButton(const std::string& mode, SpinButton& button);
    void OnSpritesChanged(const SpriteTable& sprites);
    void OnSpinButtonDown();
    void OnSpinButtonUpAsButton();
    void OnSpinButtonUp();

    void OnAutoSpin(int count); // -1: until a special feature, 0: ends them
    void OnAutoSpinAPI(int count);
    void OnPressSpinButtonAPI(const std::function<void(bool)>& callback);
    void PressSpin();
    void SetSpinResultAPI(const SpinResultPtr& result);
    Routine StopInNextFrame();
    void OnPrewinsCompleted();
    void OnWinsCompleted();
    void OnAllGamesPlayed();
    void OnSetSpinMode(const std::string& mode);
    void OnBonusMode(bool on);
    void EndRunUntilFeature();
    void CheckForAutoSpin();
    Routine SpinAfterDelay();
    void DelayAutoSpin();
    bool CanEndRun() const { return autoSpinning && !bonusMode; }
    void KeepStopOn(); // as long as it can end a run
    void CancelAutoSpins();
    void EndAutoSpinning(); // tells the app
    void EndRun();
    void Reset();

    // They do what they can where there is no button or no picture.
    SpinButton* Current() const;
    void SetMouseDown(SpriteName name);
    void SetMouseUp(SpriteName name);
    void SetMouseUpSprite(SpriteName name);
    void SetMouseDownSprite(SpriteName name);
    void SetDisabledSprite(SpriteName name);
    void ShowPressed(Look look) { SetMouseDown(look.down), SetDisabledSprite(look.disabled); }
    void ShowReleased(Look look) { SetMouseUp(look.up), SetDisabledSprite(look.disabled); }
    void Wear(Look look) { SetMouseUpSprite(look.up), SetDisabledSprite(look.disabled); }
    void EnableSpinButton();
    void EnableStopButton();
    void DisableButton(Look look);
    void BlockButton(bool block);

    std::map<std::string, Ref<SpinButton>> modeToSpinButtons;
    bool bonusMode = false; // further games of a spin are played
    bool autoSpinning = false;
    bool fastMode = false;
    SpinState spinState = SpinState::IDLE;
    float autoBetActivationTime = 1; // seconds
    int spinCount = 0;               // that are left; -1: until a special feature
    bool _isCounted = false;         // the present one has left that count
    int delayBetweenAutoSpins = 0;   // milliseconds
    SpriteTable buttonSprites;
    float buttonPressedDuration = 0;
    double _runEndedAt = -1; // by a tap
    SpriteName lastSpriteName = SpriteName::SpinSpriteUp;
    SpriteName lastDisabledSpriteName = SpriteName::SpinSpriteDisabled;
    TurboSpeed turboSpeed;
    Ref<SpinButton> _coveredButton;
    std::string spinMode = "main"; // until it has dealt with the next one
    RoutineHandle _nextSpin;       // of a run, while it waits
};

}
