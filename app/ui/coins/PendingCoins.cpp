/*
 * Holds coins back from the balance through a booking registered with the balance manager. Moves
 * pass the booking on, so one object at a time can credit it.
 */
#include "app/ui/coins/PendingCoins.h"

#include "app/net/data/BalanceManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

// Registered by reference, so it lives on the heap, where its address survives moves of
// PendingCoins.
struct PendingCoins::Booking : Tracked {
    Ref<FloatingBalanceManager> manager;
    double amount = 0;
    std::string logTag;
};

PendingCoins::PendingCoins() = default;
PendingCoins::PendingCoins(PendingCoins&&) noexcept = default;

PendingCoins::PendingCoins(FloatingBalanceManager& manager, double amount, std::string logTag)
    : _booking(std::make_unique<Booking>()) {
    _booking->manager = &manager;
    _booking->amount = amount;
    _booking->logTag = std::move(logTag);
    manager._balanceManager->RegisterBalanceUpdate(*_booking, amount);
}

PendingCoins& PendingCoins::operator=(PendingCoins&& other) noexcept {
    // The former booking ends up in the local and is credited as that is destroyed. Assigning an
    // object to itself swaps its booking back, and nothing is credited.
    PendingCoins before(std::move(other));
    std::swap(_booking, before._booking);
    return *this;
}

PendingCoins::~PendingCoins() {
    Credit();
}

double PendingCoins::Amount() const {
    return _booking ? _booking->amount : 0;
}

void PendingCoins::SetLogTag(std::string logTag) {
    if (_booking) _booking->logTag = std::move(logTag);
}

FloatingBalanceBuilder PendingCoins::Fly(Vec3 origin) {
    // Amount and manager are read before the move empties this.
    const double amount = Amount();
    FloatingBalanceManager* manager = _booking ? _booking->manager.Get() : nullptr;
    return FloatingBalanceBuilder(manager, origin, amount, std::move(*this));
}

void PendingCoins::Credit() {
    // Emptied first, so that a second call, or the destructor after it, adds nothing.
    const auto booking = std::move(_booking);
    IBalanceManager* balance = booking && booking->manager ? booking->manager->_balanceManager.Get() : nullptr;
    if (!balance) return; // none are pending, or the app ends
    balance->UnregisterBalanceUpdate(*booking);
    balance->ModifyBalance(booking->amount, booking->logTag);
}

}
