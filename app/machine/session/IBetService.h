// The bet in the open machine or provider's game.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Property.h"

namespace App {

class IBetService {
public:
    virtual ~IBetService() = default;

    virtual const Property<double>& CurrentBet() const = 0; // 0 before the first game
    // Without bet steps, both are the current bet.
    virtual double MinBet() const = 0;
    virtual double MaxBet() const = 0;
};

}
