/*
 * Reacts to the connection state: a loss or a kick leads to a popup, and a return of the
 * connection closes the popup and decides what becomes of an open machine. That decision waits for
 * the login, since being connected comes before being logged in.
 */
#include "app/net/recovery/ConnectionManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "runtime/assets/Scenes.h"

namespace App {

REGISTER_SERVICE(App, ConnectionManager, IConnectionManager)

namespace {

constexpr double ProfileDelay = 3; // seconds

}

void ConnectionManager::Initialize() {
    _state->CurrentConnectionState.Subscribe(*this, &ConnectionManager::OnConnectionChange);
}

void ConnectionManager::OnConnectionChange(ConnectionState state) {
    InnerLog(*this, "state = {}", EnumName(state));
    switch (state) {
    case ConnectionState::None:
        return;
    case ConnectionState::Connected:
        CheckState();
        return _lostHandler->CloseReconnectionPopupIfNeeded();
    case ConnectionState::Disconnected:
        return _lostHandler->ShowReconnectionPopup();
    case ConnectionState::Kicked:
        return _lostHandler->ShowDoubleSessionPopup();
    }
}

// The server has given the player's seat away.
void ConnectionManager::CheckState() {
    const bool inSlot = _slotMachineManager->IsInMachine().Value();
    // The lobby is recognised by its scene name, so renaming that scene would end the handling
    // below.
    const bool inLobbyOrMachine = inSlot || Scenes::ActiveName().find("Lobby") != std::string::npos;
    const MachineLoadingState loadState = _slotMachineManager->MachineLoadingState().Value();
    InnerLog(*this, "Is In Lobby - {}, Slot Loading State - {}, Is In Slot - {}", inLobbyOrMachine, int(loadState),
             inSlot);
    // Drops a wait left from an earlier reconnection, so that only the latest one acts on the
    // machine.
    _afterLogin.Dispose();
    if (!inLobbyOrMachine) return;

    if (inSlot || loadState != MachineLoadingState::None) {
        const auto loggedIn = _state->LoginState.FirstEquals(LoginState::LoggedIn);
        // During the tutorial the player stays in the machine and joins its room again, some
        // frames after the login; otherwise the machine is closed.
        _afterLogin = _ftueManager->IsActive()
                          ? loggedIn.DelayFrames().Subscribe(*this, &ConnectionManager::RejoinMachine)
                          : loggedIn.Subscribe(*this, &ConnectionManager::CleanAfterReconnection);
    }
    // The exchange clears the request as it reads it. The early return above leaves it set for a
    // later reconnection.
    if (std::exchange(UpdateProfileAfterConnecting, false)) RefreshProfile();
}

void ConnectionManager::RejoinMachine() {
    // No active machine becomes 0, which the check below turns away.
    const auto slotId = int32_t(_slotMachineManager->ActiveMachineId().Value().value_or(0));
    if (slotId >= 1) _requestService->SendJoinRoomExtensionRequest(slotId);
}

// Also a machine that is still loading: its loading view goes, and its room is left.
void ConnectionManager::CleanAfterReconnection() {
    _slotMachineManager->CloseMachine().Execute();
}

void ConnectionManager::RefreshProfile() {
    _profileRefresh.EndOwned();
    After(_profileRefresh, ProfileDelay, [this] { _requestService->GetProfileData(); });
    // Profile data that arrives by itself cancels the request: an answer after 1 second ends the 3
    // second timer before it fires.
    _profileResponses->OnReceived().Subscribe(_profileRefresh, [this] { _profileRefresh.EndOwned(); });
}

}
