/*
 * Looks four times a second whether the start is stuck, and publishes what it finds as the
 * trouble. Two clocks feed the decision: when the step began, and when the connection was last
 * seen.
 */
#include "app/net/login/StartupStatus.h"

#include "runtime/core/Repeat.h"

namespace App {

namespace {

constexpr double LookInterval = 0.25, ConnectionPatience = 4, StepPatience = 8; // seconds

}

void StartupStatus::Initialize() {
    _stepSince = _lastConnected = Time::RealNow();
    Repeat(
        *this, LookInterval, [this] { Look(); }, TimeKind::Real);
    _trouble.WhereEquals(StartupTrouble::Slow).Subscribe(*this, [this] {
        Log::Warning("the game cannot start yet, it waits for: {}", EnumName(_step.Value()));
    });
}

void StartupStatus::Enter(StartupStep step) {
    _stepSince = Time::RealNow();
    _step.Set(step);
}

void StartupStatus::TryAgain() {
    // Both clocks restart, or the next look would raise the same trouble again at once.
    _stepSince = _lastConnected = Time::RealNow();
    _trouble.Set(StartupTrouble::None);
    _clientsManager->TryAgain.OnNext();
    _connection->Reconnect(); // logins and downloads begin anew with it
}

void StartupStatus::Look() {
    if (_state->IsConnected()) _lastConnected = Time::RealNow();
    _trouble.Set(FindTrouble());
}

// The first match wins. Last connected 5 seconds ago is ServerAway, however old the step;
// connected now, with Login entered 9 seconds ago, is Slow. Player is never slow.
StartupTrouble StartupStatus::FindTrouble() const {
    if (_popupManager->IsWaitingPopup() || _screenManager->IsProcessingScreen("RegionalBanScreen"))
        return StartupTrouble::None;
    if (Time::RealNow() - _lastConnected > ConnectionPatience) return StartupTrouble::ServerAway;
    const bool isSlow = _step.Value() != StartupStep::Player && Time::RealNow() - _stepSince > StepPatience;
    return isSlow ? StartupTrouble::Slow : StartupTrouble::None;
}

}
