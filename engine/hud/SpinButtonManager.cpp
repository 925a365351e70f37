/*
 * Runs the main button: it turns presses, game signals and the app's requests into spins, stops
 * and automatic runs, and dresses the button to match. spinState decides what a press means.
 * spinCount holds the spins of the run: above zero it is counted down, below zero the run has no
 * set end, and zero ends it. A spin leaves through PressSpin, returns through OnPrewinsCompleted
 * and OnWinsCompleted, and CheckForAutoSpin prepares the next. Looks are remembered by name, so
 * they can be given to another button or looked up in new sprites.
 */
#include "engine/hud/SpinButtonManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/AutoSpin.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SpinButtonManager, Component, autoBetActivationTime)

namespace {

constexpr double QuickTapsTime = 1; // seconds

template <class S, class... A>
void Dispatch(const A&... arguments) {
    SignalHub::Global().Dispatch<S>(arguments...);
}

// Looks at the first game only. "....." and an empty string give false, "...1." gives true.
bool Anticipates(const SpinResultPtr& result) {
    return result && !result->game_results.empty() &&
           result->game_results.front()->anticipation_reels.find_first_not_of('.') != std::string::npos;
}

}

void SpinButtonManager::Awake() {
    // Being enabled means here that a finger is on the button: OnSpinButtonDown switches it on,
    // Update times the press, and SpinAfterDelay holds back the next spin meanwhile.
    SetEnabled(false);
    ListenToButton();
    ListenToSpins();
    ListenToApp();
}

void SpinButtonManager::ListenToButton() {
    namespace Events = Project::SpinButtonManager;
    auto& hub = SignalHub::Global();
    hub.AddListener<Events::SetSpinButtonEvent>(*this, &SpinButtonManager::SetSpinButton);
    hub.AddListener<Events::SpinButtonDownEvent>(*this, &SpinButtonManager::OnSpinButtonDown);
    hub.AddListener<Events::SpinButtonUpAsButtonEvent>(*this, &SpinButtonManager::OnSpinButtonUpAsButton);
    hub.AddListener<Events::SpinButtonUpEvent>(*this, &SpinButtonManager::OnSpinButtonUp);
    hub.AddListener<Project::Localization::SpritesChangedSignal>(*this, &SpinButtonManager::OnSpritesChanged);
    hub.AddListener<Project::AutoSpin::AutoSpinSignal>(*this, &SpinButtonManager::OnAutoSpin);
    // In this state a press and its release do nothing, and the app can start neither a spin nor a
    // run.
    hub.AddListener<Project::AutoSpin::AutoSpinPanelPressedSignal>(*this, [this] {
        spinState = SpinState::AUTOSPINPANEL;
        Wear(Stop);
    });
}

void SpinButtonManager::ListenToSpins() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::SpinButtonManager::CheckForAutoSpinSignal>(*this, &SpinButtonManager::CheckForAutoSpin);
    hub.AddListener<Project::UI::SpinAllReelsSignal>(*this, [this] {
        spinState = SpinState::SPINNING;
        ShowReleased(Stop);
    });
    hub.AddListener<Project::UI::PrewinsCompletedSignal>(*this, &SpinButtonManager::OnPrewinsCompleted);
    hub.AddListener<Project::UI::WinsCompletedSignal>(*this, &SpinButtonManager::OnWinsCompleted);
    hub.AddListener<Project::UI::AllGamesPlayedSignal>(*this, &SpinButtonManager::OnAllGamesPlayed);
    hub.AddListener<Project::UI::BonusModeSignal>(*this, &SpinButtonManager::OnBonusMode);
    hub.AddListener<Project::API::RespinsAwardedSignal>(*this, &SpinButtonManager::EndRunUntilFeature); // no mode's
    hub.AddListener<Project::UI::SetSpinModeSignal>(*this, &SpinButtonManager::OnSetSpinMode);
    hub.AddListener<Project::UI::SetTurboSpeedSignal>(*this, [this](float speed) { turboSpeed.Set(speed); });
    hub.AddListener<Project::UI::EnableSpinButtonSignal>(*this, &SpinButtonManager::EnableSpinButton);
    hub.AddListener<Project::UI::EnableStopButtonSignal>(*this, &SpinButtonManager::EnableStopButton);
    hub.AddListener<Project::UI::DisableSpinButtonSignal>(*this, [this] { DisableButton(Spin); });
    hub.AddListener<Project::UI::DisableStopButtonSignal>(*this, [this] { DisableButton(Stop); });
    hub.AddListener<Project::UI::DisableMainButtonSignal>(*this, [this] { DisableButton(autoSpinning ? Stop : Spin); });
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &SpinButtonManager::Reset);
    hub.AddListener<Project::UI::SpinCanceledSignal>(*this, &SpinButtonManager::Reset);
    hub.AddListener<Project::UI::ReelCleanUpSignal>(*this, &SpinButtonManager::Reset);
}

void SpinButtonManager::ListenToApp() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &SpinButtonManager::Reset);
    hub.AddListener<Project::API::AutoSpinSignal>(*this, &SpinButtonManager::OnAutoSpinAPI);
    // The count is passed as it is, so a run without a set end is told as a negative number.
    hub.AddListener<Project::API::GetAutoSpinState>(
        *this, [this](const std::function<void(bool, int)>& answer) { answer(autoSpinning, spinCount); });
    hub.AddListener<Project::API::PressSpinButtonSignal>(*this, &SpinButtonManager::OnPressSpinButtonAPI);
    hub.AddListener<Project::API::SetSpinResultSignal>(
        *this, [this](int, const SpinResultPtr& result) { SetSpinResultAPI(result); });
    hub.AddListener<Project::API::SetFastAutoSpinEnabled>(*this, [this](bool enabled) { fastMode = enabled; });
    hub.AddListener<Project::UI::BlockSpinButton>(*this, &SpinButtonManager::BlockButton);
}

Routine SpinButtonManager::Initialize(Machine machine) {
    auto main = machine.sdf->root->Definition<SDF::SlotGameDefinition>("main");
    delayBetweenAutoSpins = main ? main->delay_between_autospins : 0;
    co_return;
}

// --- the finger

void SpinButtonManager::OnSpinButtonDown() {
    SetEnabled(true);
    buttonPressedDuration = 0;
    // From IDLE the length of the press decides. Released early, it is a spin; held past
    // autoBetActivationTime, it opens the panel in Update and leaves ACTIVATINGAUTOBET behind
    // after the release. The next press then moves on to AUTOBET, and its release closes the panel
    // and returns to IDLE.
    switch (spinState) {
    case SpinState::IDLE:
        // Who stops a run with a few quick taps wants no further spin.
        if (InputSystem::Get().IsSecondTap() && Time::Now() - _runEndedAt < QuickTapsTime) break;
        ShowPressed(Spin);
        spinState = SpinState::AUTOBET_TIMING;
        break;
    case SpinState::ACTIVATINGAUTOBET:
        ShowPressed(Spin);
        spinState = SpinState::AUTOBET;
        break;
    case SpinState::AUTOBET:
        ShowPressed(Spin);
        break;
    case SpinState::SPINNING:
        ShowPressed(Stop);
        break;
    case SpinState::WINNING:
        ShowPressed(autoSpinning ? Stop : Spin);
        break;
    case SpinState::AUTOBET_TIMING:
    case SpinState::AUTOSPINPANEL:
        break;
    }
}

void SpinButtonManager::Update() {
    buttonPressedDuration += Time::Delta();
    if (spinState != SpinState::AUTOBET_TIMING || buttonPressedDuration <= autoBetActivationTime) return;
    Dispatch<Project::AutoSpin::AutoSpinPanelOpenSignal>();
    // Leaving AUTOBET_TIMING keeps the panel from being opened again in the next frame, and the
    // release from starting a spin.
    spinState = SpinState::ACTIVATINGAUTOBET;
}

// Runs before OnSpinButtonUp for the same release. A short press has therefore become SPINNING by
// then, and is not taken for one that was released beside the button.
void SpinButtonManager::OnSpinButtonUpAsButton() {
    if (spinState == SpinState::SPINNING || spinState == SpinState::WINNING) {
        ShowReleased(Stop);
        // A press that ends a run does not also ask for a stop of the reels.
        if (CanEndRun()) {
            _runEndedAt = Time::Now();
            return CancelAutoSpins();
        }
        SignalManager::Get().OnStopPressed();
        Engine::Get().StopPressed();
    } else if (spinState == SpinState::AUTOBET_TIMING && buttonPressedDuration < autoBetActivationTime) {
        ShowReleased(Stop);
        spinState = SpinState::SPINNING;
        // A single spin is a count of one without autoSpinning; OnWinsCompleted brings it to zero
        // and so back to rest.
        spinCount = 1;
        PressSpin();
    }
}

void SpinButtonManager::OnSpinButtonUp() {
    SetEnabled(false);
    switch (spinState) {
    case SpinState::AUTOBET_TIMING: // released beside the button
        ShowReleased(Spin);
        spinState = SpinState::IDLE;
        break;
    case SpinState::ACTIVATINGAUTOBET:
        ShowReleased(Spin);
        break;
    case SpinState::AUTOBET:
        ShowReleased(Spin);
        Dispatch<Project::AutoSpin::AutoSpinPanelCloseSignal>();
        spinState = SpinState::IDLE;
        break;
    case SpinState::SPINNING:
    case SpinState::WINNING:
        ShowReleased(Stop);
        break;
    case SpinState::IDLE:
    case SpinState::AUTOSPINPANEL:
        break;
    }
}

// --- automatic spins

void SpinButtonManager::OnAutoSpin(int count) {
    // Zero ends a run, a positive count plays that many spins, and a negative one goes on until
    // something ends it.
    if (count == 0) {
        CancelAutoSpins();
        return;
    }
    SetEnabled(false); // a long press may have begun them
    autoSpinning = true;
    KeepStopOn();
    Dispatch<Project::AutoSpin::AutoSpinningSignal>(true);
    spinCount = count;
    Dispatch<Project::API::AutoSpinSetSignal>(true, count);
    Wear(Stop);
    // Set before the spin is asked for, so that a state which its start brings about is not
    // overwritten.
    spinState = SpinState::SPINNING;
    PressSpin();
}

// Zero is taken at any time; a new run only at rest, never on top of a spin or another run.
void SpinButtonManager::OnAutoSpinAPI(int count) {
    if (count == 0 || (spinState == SpinState::IDLE && !autoSpinning)) OnAutoSpin(count);
}

// Takes the steps of a short press, with the callback handed on along with the spin. In any state
// but IDLE the answer is false and nothing changes.
void SpinButtonManager::OnPressSpinButtonAPI(const std::function<void(bool)>& callback) {
    if (spinState != SpinState::IDLE) {
        callback(false);
        return;
    }
    ShowReleased(Stop);
    spinState = SpinState::SPINNING;
    spinCount = 1;
    _isCounted = false;
    SignalManager::Get().OnSpinPressedAPI(callback);
}

void SpinButtonManager::PressSpin() {
    // Marks the new spin as not yet taken off spinCount.
    _isCounted = false;
    SignalManager::Get().OnSpinPressed();
}

// Fast automatic spins stop at once, unless the reels have something to tease with.
void SpinButtonManager::SetSpinResultAPI(const SpinResultPtr& result) {
    if (autoSpinning && fastMode && !Anticipates(result)) StartRoutine(StopInNextFrame());
}

Routine SpinButtonManager::StopInNextFrame() {
    co_await NextFrame();
    SignalManager::Get().OnStopPressed();
}

void SpinButtonManager::OnPrewinsCompleted() {
    // Outside a run the button already wears the spin look here, though WINNING still treats a
    // press as a stop.
    spinState = SpinState::WINNING;
    if (autoSpinning)
        EnableStopButton();
    else
        EnableSpinButton();
}

// The end of a wheel or of picks is told twice.
void SpinButtonManager::OnWinsCompleted() {
    // With a count of 3 the first call leaves 2, and a second call for the same spin leaves it at
    // 2. A count of -1 is not touched, so such a run does not end here.
    if (!std::exchange(_isCounted, true) && spinCount > 0) --spinCount;
    if (spinCount != 0) {
        spinState = SpinState::SPINNING;
        return;
    }
    EndAutoSpinning();
    // In a bonus mode the look and the state stay until OnAllGamesPlayed sets them.
    if (!bonusMode) {
        Wear(Spin);
        spinState = SpinState::IDLE;
    }
    Dispatch<Project::AutoSpin::AutoSpinningSignal>(false);
    Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(0);
    Dispatch<Project::UI::DisplayingFinalWinSignal>();
}

// The next spin may be offered already, and a finger be on the button for it.
void SpinButtonManager::OnAllGamesPlayed() {
    if (spinCount != 0) return;
    const SpinState before = spinState;
    EndRun();
    // EndRun has set IDLE, which would swallow a press in AUTOBET_TIMING: its release would start
    // nothing. The comparison leans on the order of SpinState, where the states that are put back
    // must stand before SPINNING.
    if (before < SpinState::SPINNING) spinState = before;
}

void SpinButtonManager::OnBonusMode(bool on) {
    bonusMode = on;
    KeepStopOn();
    if (!on || !autoSpinning) return;
    // For a counted run only the shown counter goes to zero; spinCount is kept, and DelayAutoSpin
    // shows it again with the next spin.
    Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(0);
    EndRunUntilFeature();
}

// It ends with the spin that has brought one. A counted run goes on afterwards.
void SpinButtonManager::EndRunUntilFeature() {
    if (!autoSpinning || spinCount >= 0) return;
    Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(0);
    // One and not zero, because OnWinsCompleted still has to take off the spin that is playing.
    spinCount = 1;
    EndAutoSpinning();
}

// A mode without a button of its own may lie over the last one's, which does nothing meanwhile.
void SpinButtonManager::OnSetSpinMode(const std::string& mode) {
    // Current goes by spinMode, so the old button has to be fetched and released from KeepOn
    // before the mode changes.
    auto* left = Current();
    if (left) left->KeepOn(false);
    spinMode = mode;
    KeepStopOn();
    if (Current()) {
        // If one mode without a button follows another, left is null and neither branch runs, so
        // the covered button is remembered until a mode with a button comes.
        if (auto covered = std::exchange(_coveredButton, {})) covered->EnableButton();
    } else if (left) {
        // Set on the button itself: the manager's own SetDisabledSprite would look for the new
        // mode's button, and would change the remembered name.
        left->SetDisabledSprite(FindSprite(buttonSprites, Spin.disabled));
        left->DisableButton();
        _coveredButton = left;
    }
}

void SpinButtonManager::CheckForAutoSpin() {
    // The handle lets Reset stop a spin that is still waiting.
    if (autoSpinning && spinCount != 0) _nextSpin = StartRoutine(SpinAfterDelay());
}

Routine SpinButtonManager::SpinAfterDelay() {
    co_await NextFrame(); // the spin before this one is just ending
    // The delay is given in milliseconds: 500 becomes 0.5 seconds.
    co_await turboSpeed.Wait(turboSpeed.Seconds(float(delayBetweenAutoSpins) / 1000));
    while (!Engine::Get().CanAutoSpin() || IsEnabled()) // below a finger that is about to end them
        co_await NextFrame();
    DelayAutoSpin();
}

// The run may have been ended during the wait. With a count of zero no spin starts, and the button
// goes back to rest instead.
void SpinButtonManager::DelayAutoSpin() {
    if (spinCount != 0) {
        Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(spinCount);
        PressSpin();
    } else {
        Wear(Spin);
        spinState = SpinState::IDLE;
        Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(0);
        Dispatch<Project::UI::DisplayingFinalWinSignal>();
    }
    Dispatch<Project::API::AutoSpinSetSignal>(autoSpinning, spinCount);
}

// How a run ends depends on how far its spin has come. Between two spins Reset does everything and
// stops the waiting one. While a spin still has something to play, only the run ends, and
// OnWinsCompleted later finds a count of zero. Once the last wins are on show, the button gets its
// spin look right away.
void SpinButtonManager::CancelAutoSpins() {
    spinCount = 0;
    Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(0);
    auto& spins = SignalManager::Get();
    // Has to be asked before EndAutoSpinning, which clears autoSpinning.
    if (autoSpinning && spins.State() == SignalManagerState::IDLE) return Reset(); // between two of them
    EndAutoSpinning();
    if (!spins.IsDiplayingWins() || spins.HasGamesLeft()) return; // the spin runs to its end
    Dispatch<Project::UI::DisplayingFinalWinSignal>();
    Wear(Spin);
    // With wheel spins won, the state stays WINNING, so that a press does not begin a new spin.
    spinState = spins.GetWonWheelSpinsCount(0) > 0 ? SpinState::WINNING : SpinState::IDLE;
}

void SpinButtonManager::EndAutoSpinning() {
    // Callers need not ask whether a run is on: without one, nothing is sent.
    if (!std::exchange(autoSpinning, false)) return;
    KeepStopOn();
    Dispatch<Project::API::AutoSpinSetSignal>(false, 0);
}

// Leaves spinCount alone: Reset clears it beforehand, and OnAllGamesPlayed comes here only when it
// is zero.
void SpinButtonManager::EndRun() {
    EndAutoSpinning();
    Wear(Spin);
    spinState = SpinState::IDLE;
    Dispatch<Project::AutoSpin::AutoSpinCounterUpdateSignal>(0);
    Dispatch<Project::AutoSpin::AutoSpinningSignal>(false);
    Dispatch<Project::UI::DisplayingFinalWinSignal>(); // the bet can be changed again
}

void SpinButtonManager::Reset() {
    // Left waiting, the routine would still reach DelayAutoSpin and send its signals after the
    // reset.
    _nextSpin.Stop();
    SetEnabled(false);
    bonusMode = false;
    spinCount = 0;
    EndRun();
}

// --- pictures

void SpinButtonManager::SetSpinButton(const std::string& mode, SpinButton& button) {
    // A later button for the same mode takes the place of the earlier one. It gets the current
    // looks at once, as they may have changed before it was there.
    modeToSpinButtons[mode] = &button;
    button.SetMouseUpSprite(FindSprite(buttonSprites, lastSpriteName));
    button.SetDisabledSprite(FindSprite(buttonSprites, lastDisabledSpriteName));
}

void SpinButtonManager::OnSpritesChanged(const SpriteTable& sprites) {
    buttonSprites = sprites;
    // Buttons of the other modes are dressed as well, so they are up to date when their mode
    // comes.
    for (auto& [mode, button] : modeToSpinButtons) {
        if (!button) continue;
        button->SetMouseUpSprite(FindSprite(buttonSprites, lastSpriteName));
        button->SetDisabledSprite(FindSprite(buttonSprites, lastDisabledSpriteName));
    }
}

// Null in a mode without a button, which callers have to expect.
SpinButton* SpinButtonManager::Current() const {
    auto found = modeToSpinButtons.find(spinMode);
    return found == modeToSpinButtons.end() ? nullptr : found->second.Get();
}

void SpinButtonManager::SetMouseDown(SpriteName name) {
    auto sprite = FindSprite(buttonSprites, name);
    // Remembered even when no button is there to wear it, but not when the picture is missing.
    if (sprite) lastSpriteName = name;
    if (auto* button = Current()) button->SetMouseDown(sprite);
}

void SpinButtonManager::SetMouseUp(SpriteName name) {
    auto sprite = FindSprite(buttonSprites, name);
    if (sprite) lastSpriteName = name;
    if (auto* button = Current()) button->SetMouseUp(sprite);
    // This also happens when a signal such as EnableSpinButtonSignal sets the look, so a press
    // under way is timed anew from here.
    buttonPressedDuration = 0;
}

void SpinButtonManager::SetMouseUpSprite(SpriteName name) {
    auto sprite = FindSprite(buttonSprites, name);
    if (!sprite) return;
    lastSpriteName = name;
    if (auto* button = Current()) button->SetMouseUpSprite(sprite);
}

void SpinButtonManager::SetMouseDownSprite(SpriteName name) {
    if (auto* button = Current()) button->SetMouseDownSprite(FindSprite(buttonSprites, name));
}

void SpinButtonManager::SetDisabledSprite(SpriteName name) {
    auto sprite = FindSprite(buttonSprites, name);
    if (!sprite) return;
    lastDisabledSpriteName = name;
    if (auto* button = Current()) button->SetDisabledSprite(sprite);
}

void SpinButtonManager::EnableSpinButton() {
    SetMouseUp(Spin.up);
    SetMouseDownSprite(Spin.down);
    if (auto* button = Current()) button->EnableButton();
}

void SpinButtonManager::EnableStopButton() {
    SetMouseUp(Stop.up);
    if (auto* button = Current()) button->EnableButton();
}

void SpinButtonManager::KeepStopOn() {
    if (auto* button = Current()) button->KeepOn(CanEndRun() && !button->Block);
}

// A blocked button keeps its looks, whatever it should wear by the end.
void SpinButtonManager::BlockButton(bool block) {
    auto* button = Current();
    if (!button) return;
    // KeepOn goes first, as a blocked button would store the change without showing it. On
    // unblocking, Block is cleared first for the same reason: the setters below ignore a blocked
    // button.
    if (block) button->KeepOn(false), SetEnabled(false);
    button->Block = block;
    if (block) return;
    KeepStopOn();
    button->SetMouseUpSprite(FindSprite(buttonSprites, lastSpriteName));
    button->SetDisabledSprite(FindSprite(buttonSprites, lastDisabledSpriteName));
}

void SpinButtonManager::DisableButton(Look look) {
    // The picture is set first, so the button goes straight from its released look to the right
    // disabled one.
    SetDisabledSprite(look.disabled);
    if (auto* button = Current()) button->DisableButton();
}

}
