// Chests that are won in machines and open over time.
#pragma once

#include "app/Runtime.h"
#include "app/net/models/SpinSessionResponse.h"
#include "runtime/streams/Command.h"

namespace App {

class RoyalChestsManager {
public:
    Property<bool> BottomHudHasRoyalChests;
    Command<std::optional<SpinSessionResponseChestData>> OnWinChestResponse; // at every spin's end, with or without
};

}
