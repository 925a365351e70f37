/*
 * Counts losses while the connection is away and, at the next state that is neither Disconnected
 * nor Kicked, sends a lost and a recovered event for each.
 */
#include "app/net/analytics/SmartfoxBI.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, SmartfoxBI)

void SmartfoxBI::Initialize() {
    _state->CurrentConnectionState.Subscribe(*this, &SmartfoxBI::OnConnectionChange);
}

void SmartfoxBI::OnConnectionChange(ConnectionState state) {
    // Disconnected, Kicked, Disconnected, Connected makes two losses: the second Disconnected
    // follows a kick and is not counted.
    const bool wasKicked = std::exchange(_isKicked, state == ConnectionState::Kicked);
    if (wasKicked && state == ConnectionState::Disconnected) return; // the player comes back
    if (state == ConnectionState::Disconnected || state == ConnectionState::Kicked) {
        Log::Info("Connection lost ");
        ++_losses;
        return;
    }
    for (; _losses > 0; --_losses) {
        Log::Info("Connection restored ");
        for (auto event : {BiCommands::ConnectionLost, BiCommands::ConnectionRecovered})
            _biManager->SendBIEvent(fmt::format("{} ", event)); // the server knows both with a blank at the end
    }
}

}
