// Slot machines, opened from the lobby and played against the local server as players do.
#pragma once

#include "app/machine/session/SlotEngineController.h"
#include "tests/journeys/AppJourney.h"

namespace Tests {

// Begins in the lobby, and ends by comparing also the level, the VIP points and the tier with the server's.
class RoadJourney : public AppJourney {
protected:
    explicit RoadJourney(uint64_t seed = 11) : AppJourney(seed) {}
    void SetUp() override { EnterLobby(); }
    void TearDown() override;

    void Open(std::string_view machine = "MoonVault"); // by its tile, until it can be played
    void WaitForTheMachine();
    void GoHome();
    void WaitForTheLobby(double seconds = Patience); // the room is left, and nothing covers the tiles
    App::SlotEngineController& Session() { return Get<App::SlotEngineController>(); }

    void Force(std::string_view kind); // how the next spin ends
    void Spin(std::string_view kind);
    bool IsSpinning() { return Session().IsGamePlaying.Value(); } // until the last game's wins are known
    void WaitForTheEnd(double seconds = Patience);
    void ClosePopup(std::string_view picture); // one of the machine's, once it is there
    int Requests(std::string_view text) const; // how many of those that the app has sent have this in them

    // Symbols as "ABC DEF", reel by reel: in the windows of a mode, and in the server's answer.
    std::string Shown(const std::string& mode) const;
    std::string Answered(std::size_t game) const;
    std::size_t Games() const { return result->game_results.size(); }

    std::shared_ptr<App::SlotEngine::SDF::SpinResult> result; // of the spin that ended last

private:
    void ExpectServersStatus();

    Owner _listener;
};

// Begins at Moon Vault.
class MachineJourney : public RoadJourney {
protected:
    using RoadJourney::RoadJourney;
    void SetUp() override {
        EnterLobby();
        Open();
    }
};

}
