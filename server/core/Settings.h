// How a game server is set up.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Runtime {
class KeyValueObject;
}

namespace Server {

struct Settings {
    int port = 0;                     // 0: any free one
    std::string database;             // a file; empty: players are forgotten at the end
    std::string data = "server/data"; // its lobbies, economy and texts
    std::string bundles = "build/content";
    int fastestAnswer = 0, slowestAnswer = 0; // milliseconds
    int longestSilence = 30;                  // seconds, of whoever is not signed in
    uint64_t seed = 0;                        // of every chance; 0: another one each time
    // Milliseconds since 1970, asked on the server's thread too. Empty: the machine's clock. With one of its own, what
    // is due happens before the next command and in GameServer::Settle, never by itself.
    std::function<int64_t()> now;
    std::function<void(int64_t seconds)> onSkip; // the order "skip" moves the clock so far; on the server's thread
    // Sees each answer and push before it leaves, and may change it; on the server's thread.
    std::function<void(const std::string& command, Runtime::KeyValueObject& parameters)> onSend;
    bool needsMachineBundles = true; // false: machines are listed and played also without their looks
    bool offersFeatures = true;      // false: only those that are ordered (Offers.h)
};

}
