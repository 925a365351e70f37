// Coins that the server has booked and the player has not seen arrive. While this lives, the server's word on the
// balance leaves them out. They are added once: when they land, or when this is destroyed or given another value.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Math.h"
#include "runtime/core/Ref.h"

#include <memory>
#include <string>

namespace App {

class FloatingBalanceBuilder;
class FloatingBalanceManager;

class PendingCoins {
public:
    PendingCoins(); // none
    PendingCoins(PendingCoins&& other) noexcept;
    PendingCoins& operator=(PendingCoins&& other) noexcept;
    ~PendingCoins();

    explicit operator bool() const { return _booking != nullptr; }
    double Amount() const; // 0 when there are none

    // The flight takes them over. When there are none, as at a second tap, nothing flies and the callback runs at once.
    FloatingBalanceBuilder Fly(Vec3 origin);
    void Credit(); // now, without a flight

private:
    friend class FloatingBalanceBuilder;
    friend class FloatingBalanceManager;
    PendingCoins(FloatingBalanceManager& manager, double amount, std::string logTag);
    void SetLogTag(std::string logTag);

    struct Booking;
    std::unique_ptr<Booking> _booking;
};

}
