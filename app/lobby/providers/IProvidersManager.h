// The game of an outside provider that is open in the web view.
#pragma once

#include "app/Runtime.h"
#include "app/net/models/LobbyData.h"
#include "runtime/streams/Command.h"

namespace App {

enum class ProviderMachineState { None, Idle, Running, Results };

class IProvidersManager {
public:
    virtual ~IProvidersManager() = default;
    virtual void OpenLiveDealer() = 0; // their lobby of tables
    virtual void OpenLiveDealerGame(MachinePtr machine) = 0;
    virtual void Close() = 0;

    Command<> OnOpen, OnClose;
    Property<bool> IsInteracting; // the player has just touched the game
    Property<bool> IsOpen;
    Property<ProviderMachineState> MachineState;
    bool TellsRounds = false; // the page has told one; others may play unheard
    Property<double> Bet{10'000'000};
    Command<double> UpdateBalance;   // as the selected provider has it
    MachinePtr SelectedProviderData; // none for the lobby of tables
    std::string SelectedProviderId;
};

}
