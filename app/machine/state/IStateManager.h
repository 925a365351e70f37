// Where the player is, and what the game there does.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Property.h"

namespace App {

NAMED_ENUM(GameState, None, Lobby, VelmoraMachine, ProviderMachine) // one of our machines, or a provider's game
// A round is GameStarted, and Playing while its reels turn. Only providers' games have Results.
NAMED_ENUM(MachineState, Idle, GameStarted, Playing, Results)

class IStateManager {
public:
    virtual ~IStateManager() = default;

    virtual const Property<GameState>& GameCurrentState() const = 0;
    virtual const Property<MachineState>& MachineCurrentState() const = 0;
    // Before the last call below, also when that changed nothing.
    virtual GameState GamePreviousState() const = 0;
    virtual MachineState MachinePreviousState() const = 0;

    virtual void SetGameState(GameState state) = 0;
    virtual void SetMachineState(MachineState state) = 0;
};

}
