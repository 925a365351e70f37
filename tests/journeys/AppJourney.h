// The whole app with its own local server, both on the test's clock:
//
//     TEST_F(AppJourney, AWinReachesTheLobby) {
//         EnterLobby();
//         Order("round", R"({"kind": "big"})");
//         ...
//         Skip(3h);
//     }
//
// It ends by comparing the balance that the player reads with the server's.
#pragma once

#include "game/Client.h"
#include "server/core/GameServer.h"
#include "tests/journeys/Answers.h"
#include "tests/journeys/Journey.h"

#include <atomic>
#include <chrono>

namespace Tests {

using namespace std::chrono_literals;

class AppJourney : public Journey {
public:
    explicit AppJourney(uint64_t seed = 1); // of the server's chance
    ~AppJourney() override;

    // A device on which the game has never run. Again after CloseApp: as that left it.
    void StartApp();
    // The same for a player who has agreed to the terms, until the lobby stands with its balance.
    void EnterLobby();
    void CloseApp(); // at once, as when the system ends it
    void StartServer();
    void StopServer(); // it remembers its players and its port

    // Unless told so before the app starts, the server offers no feature unasked: journeys meet only their own.
    void Offer(std::string_view feature);
    void OfferAllFeatures();

    Json Order(std::string_view name, std::string_view parameters = "{}"); // see server/core/Orders.h
    void Skip(std::chrono::duration<double> time);                         // on both sides; what is due happens
    void TapAsTheConnectionDrops(std::string_view path);                   // it is gone when the finger lifts
    void SetClock(std::chrono::hours by);                                  // the computer's; ahead, also by its sleep

    template <class T>
    T& Get() {
        return _client->Services().Resolve<T>();
    }
    Server::GameServer& GameServer() { return *_server; }

    Json PlayerOnServer(); // whom the app plays: the first that signed in
    int64_t CoinsOnServer();
    std::optional<int64_t> CoinsOnScreen() const; // none while no balance is shown
    // Waits until coins have landed and the number has stopped rolling.
    void ExpectServersBalance();

    // For a journey that ends where the balance is not shown, or has not heard of the server's last word.
    bool endsWithServersBalance = true;

protected:
    void TearDown() override;

    Answers answers;               // of the server
    bool hasChangedPlayer = false; // by an order, of which the app does not hear

private:
    void BeforeFrame() override;
    void ExpectSilenceIfWanted(); // once both switches are off; MUTED=1 does that in every journey

    std::string _folder;
    uint64_t _seed;
    int _port = 0;
    bool _offersAllFeatures = false;
    double _silentFrom = 0;             // game time
    std::chrono::milliseconds _ahead{}; // of the test's time
    std::atomic<int64_t> _serverTime;   // the computer's clock, milliseconds since 1970
    std::optional<Server::GameServer> _server;
    std::optional<Client> _client;
    int _cutOffFrames = 0; // in a row, in which sound was as loud as it can be
};

}
