/*
 * Merges the engine's bet and the provider's into one current bet, and reads its bounds from the
 * first and last bet steps. Opening a machine takes the engine's bet again, which replaces one
 * left by a provider's game.
 */
#include "app/machine/session/BetService.h"

#include "app/core/start/Services.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/BetsDataManager.h"

namespace App {

REGISTER_SERVICE(Lobby, BetService, IBetService)

void BetService::Initialize() {
    auto takeSelectedBet = [this] { _currentBet.Set(double(_slotEngineController->GetSelectedBetValue())); };
    takeSelectedBet();
    _slotEngineController->OnBetChanged.Subscribe(*this, takeSelectedBet);
    _slotMachineManager->MachineOpened().Subscribe(*this, takeSelectedBet);
    // Skipping the provider's present value keeps it from replacing the engine's bet just taken.
    _providersManager->Bet.Skip(1).Subscribe(*this, [this](double bet) { _currentBet.Set(bet); });
}

double BetService::MinBet() const {
    auto& bets = _betsDataManager->Bets.Value();
    return bets.empty() ? _currentBet.Value() : bets.front();
}

double BetService::MaxBet() const {
    auto& bets = _betsDataManager->Bets.Value();
    return bets.empty() ? _currentBet.Value() : bets.back();
}

}
