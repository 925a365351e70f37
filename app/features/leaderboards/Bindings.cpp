/*
 * Binds the leaderboard service under its own type and as one to initialize.
 */
#include "app/core/start/Bindings.h"

#include "app/features/leaderboards/LeaderboardsManager.h"

namespace App {

void BindLeaderboardsManager(Container& services) {
    services.Bind<LeaderboardsManager>().As<LeaderboardsManager, IInitializable>();
}

}
