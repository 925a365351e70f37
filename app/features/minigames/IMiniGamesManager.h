// Mini games that the player has won, played one after the other.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <string>
#include <vector>

namespace App {

class IMiniGamesManager {
public:
    virtual ~IMiniGamesManager() = default;

    virtual bool IsMinigameActive() const = 0;
    virtual void FetchMiniGamesAndActivateWhenReady(std::vector<std::string> ids) = 0;
    virtual void FetchMiniGames(std::vector<std::string> ids) = 0;
    virtual void ActivateMiniGameWhenFetched(std::string id) = 0;
    virtual void CompleteGame(std::string id) = 0;

    Command<std::string> OnMinigameActivated;
    Command<std::string> OnMinigameCompleted; // listen before fetching: what was played before completes at once
};

}
