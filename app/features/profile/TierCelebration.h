// Celebrates a tier that is higher than the one the player knows, whatever has brought it. The device remembers what
// the player knows: a purchase may be booked while the game ends.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/ui/stage/Turns.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class TierCelebration : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void OnTier(int64_t tier);

    Injected<IPlayerProfileManager> _profileManager;
    Injected<IServerConnection> _connection;
    Injected<Turns> _turns;

    RoutineHandle _celebration;
};

}
