// The game state is set from outside; the machine state follows the open machine or the provider's game.
#pragma once

#include "app/machine/state/IStateManager.h"
#include "runtime/streams/Container.h"

namespace App {

class IProvidersManager;
class ISlotMachineManager;

// Initialize must run before the machine state follows anything; until then it moves through
// SetMachineState alone.
class StateManager : public IStateManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    // Readers get a const reference: they can watch the state, but change it through the setters.
    const Property<GameState>& GameCurrentState() const override { return _gameCurrentState; }
    const Property<MachineState>& MachineCurrentState() const override { return _machineCurrentState; }
    GameState GamePreviousState() const override { return _gamePreviousState; }
    MachineState MachinePreviousState() const override { return _machinePreviousState; }
    void SetGameState(GameState state) override;
    void SetMachineState(MachineState state) override;

private:
    // Where the machine state goes when the reels stop: GameStarted while a game is playing, else
    // Idle.
    MachineState StateWithReelsAtRest() const;

    Injected<IProvidersManager> _providersManager;
    Injected<ISlotMachineManager> _slotMachineManager;

    Property<GameState> _gameCurrentState;
    Property<MachineState> _machineCurrentState;
    // Plain values, not streams: whoever wants to know of a change watches the current state and
    // reads these then.
    GameState _gamePreviousState = GameState::None;
    MachineState _machinePreviousState = MachineState::Idle;
};

}
