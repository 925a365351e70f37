#include "game/Serve.h"

#include "game/Options.h"
#include "runtime/core/Log.h"
#include "runtime/data/Settings.h"
#include "server/GameServer.h"

#include <csignal>

int Serve(const Options& options) {
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // also for the server's thread

    Server::GameServer server({.port = options.port,
                               .database = Runtime::Settings::Folder() + "/server.db",
                               .fastestAnswer = 150,
                               .slowestAnswer = 400});
    Runtime::Log::Info("the game server answers at {}; Ctrl+C ends it", server.Address());
    int signal = 0;
    sigwait(&ends, &signal);
    return 0;
}
