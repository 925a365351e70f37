/*
 * Plays the game in two halves, each started by a signal. SetWheelSignal hands over the disc;
 * GameResultSignal starts PlayRounds, which spins once for each prize and counts up all but the
 * last; DisplayWinsSignal starts ShowTotal, which counts up that last one and lets the result go.
 * Both halves register a wait with SignalManager and take it back when they finish. The result,
 * the current prize and the running total are shared between them.
 */
#include "engine/hud/wheel/WheelManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/core/signals/WheelSpinButtonManager.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/Reel.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

using enum TextLocationId;

EXPOSE(WheelManager, Component, spinStartDelay, spinMinDuration, spinMaxDuration, durationAfterCoinCount)

namespace {

constexpr float ShortestStop = 1.5f, ShortestSlowStop = 2; // seconds in which the wheel slows down

void Show(TextLocationId location, int64_t value) {
    SignalHub::Global().Dispatch<Project::UI::SetGenericTextAmountSignal>(location, value);
}

float InSeconds(int milliseconds) {
    return float(milliseconds) / 1000;
}

}

void WheelManager::Awake() {
    auto& game = GameHubOf(*this);
    game.AddListener<Project::Wheel::SetWheelSignal>(*this, &WheelManager::OnSetWheel);
    game.AddListener<Project::Wheel::SpinSignal>(*this, [this] { _isSpinRequested = true; });
    game.AddListener<Project::Wheel::GameResultSignal>(*this, &WheelManager::OnGameResult);
    game.AddListener<Project::Wheel::DisplayWinsSignal>(*this, &WheelManager::OnDisplayWins);
    auto& global = SignalHub::Global();
    global.AddListener<Project::UI::LevelExitedSignal>(*this, &WheelManager::OnCleanUp);
    global.AddListener<Project::API::LevelExitedSignal>(*this, &WheelManager::OnCleanUp);
    global.AddListener<Project::UI::SetTurboSpeedSignal>(*this, [this](float speed) { turboSpeed.Set(speed); });
}

Routine WheelManager::Initialize(Machine machine) {
    // Has to come before the definition is taken, because it clears that too.
    OnCleanUp();
    _definition = machine.sdf->root;
    co_return;
}

void WheelManager::OnCleanUp() {
    // Stopped first, since the routines use gameResult without checking it.
    wheelCoroutine.Stop();
    gameResult = nullptr;
    _definition = nullptr;
}

void WheelManager::OnSetWheel(Wheel& announced) {
    wheel = &announced;
    // Without a definition for the shown mode the wheel keeps its own settings, but the counters
    // are still reset.
    if (auto own = _definition ? _definition->Definition<SDF::WheelGameDefinition>(ShownMode()) : nullptr)
        wheel->Initialize(*own);
    for (auto location : {WHEEL_WINAMOUNT, WHEEL_MULTIPLIER, WHEEL_LEFT_SPINS_COUNT})
        Show(location, 0);
}

void WheelManager::TakeTimes() {
    auto own = _definition ? _definition->Definition<SDF::WheelGameDefinition>(ShownMode()) : nullptr;
    if (!own) return;
    auto hurried = [this](int& time, std::optional<int> given) {
        // Always starts from the definition's value, so repeated calls don't add up. The cap keeps
        // the number within the range of int.
        if (given) time = int(std::min(turboSpeed.Seconds(float(*given)), 1e9f));
    };
    hurried(spinStartDelay, own->spin_start_delay);
    hurried(spinMinDuration, own->spin_min_duration);
    hurried(spinMaxDuration, own->spin_max_duration);
    // Not hurried here, as ShowTotal applies the turbo speed itself.
    durationAfterCoinCount = own->duration_after_coin_count.value_or(durationAfterCoinCount);
}

// --- the rounds

void WheelManager::OnGameResult(const GameResultPtr& result, std::optional<int64_t> lineBet) {
    // Cleared before the checks, so that after a refused result OnDisplayWins finds nothing and
    // does not replay an old one.
    gameResult = nullptr;
    if (!wheel || !wheel->IsActiveAndEnabled())
        return Log::Warning("WheelManager:OnGameResult() Attempted to load a wheel but the asset is null");
    if (result->prizes.empty()) return Log::Warning("The wheel game has no prizes");
    // Registered only after the checks; the early returns above would otherwise leave a wait that
    // no routine takes back.
    SignalManager::Get().RegisterWaitOnTask<Project::Wheel::GameResultSignal>();
    gameResult = result;
    currentPrize = 0;
    prevCoinsWon = 0;
    rounds = std::max(result->total_picks, 0);
    // Without a line bet the multiplier of the last game stays.
    multiplier = lineBet.value_or(multiplier);
    Show(WHEEL_MULTIPLIER, multiplier);
    Show(WHEEL_LEFT_SPINS_COUNT, rounds);
    wheelCoroutine = StartRoutine(PlayRounds());
    SignalHub::Global().Dispatch<Project::Audio::BackgroundMusicSignal>();
}

Routine WheelManager::PlayRounds() {
    TakeTimes();
    co_await WaitForStart(InSeconds(spinStartDelay));
    co_await PlayRound();
    // With three prizes, rounds 0, 1 and 2 are played, but only prizes 0 and 1 are counted up
    // here. Prize 2 is left for ShowTotal.
    while (currentPrize + 1 < gameResult->prizes.size()) {
        if (auto spin = gameResult->spinResult.lock()) spin->MergeAndUpdateBonusTracker();
        co_await CountUpPrize();
        co_await WaitForStart(turboSpeed.Seconds(InSeconds(spinStartDelay)));
        co_await PlayRound();
    }
    SignalManager::Get().UnRegisterWaitOnTask<Project::Wheel::GameResultSignal>();
}

Routine WheelManager::WaitForStart(float seconds) {
    // Forgets requests made before this wait, so that an early one can't start the round.
    _isSpinRequested = false;
    for (float left = seconds; left > Time::Rounding && !_isSpinRequested;) {
        co_await NextFrame();
        // The countdown stands still while turbo is held or the engine is paused. A request still
        // ends the wait then.
        if (!turboSpeed.IsHeld() && !Engine::Get().IsPaused()) left -= Time::Delta(); // the player sees it turn
    }
    // Sent only when the time ran out without a request.
    if (!_isSpinRequested) SignalHub::Global().Dispatch<Project::WheelSpinButtonManager::SpinWheelSignal>();
}

Routine WheelManager::PlayRound() {
    auto& hub = SignalHub::Global();
    auto& random = Random::Shared();
    // Read again for each round, so that a turbo speed changed in between takes effect.
    TakeTimes();
    if (double rest = _bonusAnimationEndTime - Time::Now(); rest > 0) co_await Seconds(rest);

    double start = Time::Now();
    hub.Dispatch<Project::Audio::WheelBeginSoundSignal>(true);
    wheel->Spin();
    co_await WaitWhile(WheelState::STARTING);

    hub.Dispatch<Project::Audio::WheelBeginSoundSignal>(false);
    rounds = std::max(rounds - 1, 0);
    Show(WHEEL_LEFT_SPINS_COUNT, rounds);
    wheel->AnimateSpin(int(currentPrize));
    float least = InSeconds(spinMinDuration), most = InSeconds(spinMaxDuration);
    // A minimum of 6 seconds gives a wait of 2 to 4 seconds before the stop is worked out, subject
    // to the turbo speed.
    co_await turboSpeed.Wait(random.Between(least / 3, least / 1.5f));
    wheel->CalculatePrizeAngle(gameResult->prizes[currentPrize]);
    co_await WaitWhile(WheelState::PREP_DECELERATION);

    auto spent = float(Time::Now() - start);
    // The time already spent is taken off both limits, but neither falls below its shortest stop.
    // With limits of 6 and 8 seconds and 5 spent, these are 1.5 and 3. Either can turn out the
    // larger, so they are sorted for the random choice.
    float one = std::max(least - spent, ShortestStop), other = std::max(most - spent, ShortestSlowStop);
    float stopping = random.Between(std::min(one, other), std::max(one, other));
    hub.Dispatch<Project::Audio::WheelEndSoundSignal>(turboSpeed.Seconds(stopping));
    wheel->DecelerateWheel(stopping);
    co_await WaitWhile(WheelState::DECELERATING);

    // Only notes the end instead of waiting for it, so the coins can count up during the
    // animation. The next round waits for whatever is left.
    _bonusAnimationEndTime = Time::Now() + wheel->AnimateBonus();
    hub.Dispatch<Project::Audio::WinningTuneSoundSignal>();
}

Routine WheelManager::WaitWhile(WheelState state) {
    // A wheel that has been switched off may never leave its state, so the wait ends then too.
    while (wheel->GetState() == state && wheel->IsActiveAndEnabled())
        co_await NextFrame();
}

// --- the coins

Routine WheelManager::CountUpPrize() {
    // A prize without an entry in coin_prizes leaves the total as it is, but is still counted as
    // done.
    if (currentPrize < gameResult->coin_prizes.size()) prevCoinsWon += gameResult->coin_prizes[currentPrize];
    ++currentPrize;
    // Set before the dispatch, because the callback may come while it is still running; set
    // afterwards, it would undo the callback and the wait would not end.
    _isCounting = true;
    SignalHub::Global().Dispatch<Project::UI::DisplayWheelWinMessageSignal>(
        prevCoinsWon, Bound(*this, [this] { _isCounting = false; }));
    co_await Until([this] { return !_isCounting; });
}

void WheelManager::OnDisplayWins() {
    if (!wheel || !gameResult) return;
    SignalManager::Get().RegisterWaitOnTask<Project::Wheel::DisplayWinsSignal>();
    wheelCoroutine = StartRoutine(ShowTotal());
}

Routine WheelManager::ShowTotal() {
    co_await CountUpPrize();
    SignalHub::Global().Dispatch<Project::Audio::FadeOutBackgroundMusicSignal>();
    co_await turboSpeed.Wait(turboSpeed.Seconds(InSeconds(durationAfterCoinCount)));
    // From here on a further DisplayWinsSignal is ignored until a new result arrives.
    gameResult = nullptr;
    SignalManager::Get().UnRegisterWaitOnTask<Project::Wheel::DisplayWinsSignal>();
}

}
