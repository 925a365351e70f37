// Moon Vault, played against the local server as players do.
#pragma once

#include "game/MachineVisit.h"
#include "server/core/GameServer.h"
#include "tests/journeys/Journey.h"

namespace Tests {

class MachineJourney : public Journey {
protected:
    explicit MachineJourney(uint64_t seed = 11);

    void Force(std::string_view kind); // how the next spin ends
    void WaitForTheEnd(double seconds = Patience);
    void ClosePopup(std::string_view picture); // once it is there

    // Symbols as "ABC DEF", reel by reel: in the windows of a mode, and in the server's answer.
    std::string Shown(const std::string& mode) const;
    std::string Answered(std::size_t game) const;
    std::size_t Games() const { return visit->Result()->game_results.size(); }

    Server::GameServer server;
    std::unique_ptr<MachineVisit> visit;
};

}
