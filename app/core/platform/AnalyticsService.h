// Starts the analytics service that counts outside the game's own server.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Container.h"

namespace App {

class AnalyticsService : public IInitializable, public Owner {
public:
    void Initialize() override;
};

}
