#include "app/core/start/Bindings.h"

#include "app/features/minigames/IMiniGamesManager.h"

namespace App {

namespace {

// It plays no game, and lets nobody wait for one.
struct IdleMiniGamesManager final : IMiniGamesManager {
    bool IsMinigameActive() const override { return false; }
    void FetchMiniGamesAndActivateWhenReady(std::vector<std::string> ids) override {
        for (const std::string& id : ids)
            CompleteGame(id);
    }
    void FetchMiniGames(std::vector<std::string>) override {}
    void ActivateMiniGameWhenFetched(std::string id) override { CompleteGame(id); }
    void CompleteGame(std::string id) override { OnMinigameCompleted.Execute(id); }
};

}

void BindMiniGamesManager(Container& services) {
    services.Bind<IdleMiniGamesManager>().As<IMiniGamesManager>();
}

}
