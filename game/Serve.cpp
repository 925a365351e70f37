/*
 * Runs the game server by itself while the main thread sleeps until SIGINT or SIGTERM arrives.
 */
#include "game/Serve.h"

#include "game/LocalServer.h"
#include "game/Options.h"
#include "runtime/core/Log.h"

#include <csignal>

int Serve(const Options& options) {
    // Threads inherit the mask, so both signals are blocked before the server is made; they then
    // stay pending for sigwait instead of ending the process.
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // also for the server's thread

    Server::Settings settings = LocalServer::Settings();
    settings.port = options.port;
    Server::GameServer server(settings);
    Runtime::Log::Info("the game server answers at {}; Ctrl+C ends it", server.Address());
    int signal = 0;
    sigwait(&ends, &signal);
    return 0;
}
