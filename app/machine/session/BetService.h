// Follows the engine's bet and the provider's: whichever told last counts.
#pragma once

#include "app/machine/session/IBetService.h"
#include "runtime/streams/Container.h"

namespace App {

class IProvidersManager;
class ISlotMachineManager;
class SlotEngineController;
struct IBetsDataManager;

class BetService : public IBetService, public IInitializable, public Owner {
public:
    void Initialize() override;

    const Property<double>& CurrentBet() const override { return _currentBet; }
    // The bounds come from the machines' bet steps even while a provider's game sets the current
    // bet, which may then lie outside them.
    double MinBet() const override;
    double MaxBet() const override;

private:
    Injected<SlotEngineController> _slotEngineController;
    Injected<IBetsDataManager> _betsDataManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IProvidersManager> _providersManager;
    // Both sources write here, so the value does not tell which one set it.
    Property<double> _currentBet;
};

}
