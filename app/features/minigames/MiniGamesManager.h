// Turns the ids of won games into played games: it fetches each one's data, and shows one after the other.
#pragma once

#include "app/features/minigames/IMiniGamesManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/models/MiniGameResponses.h"
#include "app/net/recovery/IRecoveryManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Turns.h"
#include "runtime/streams/Container.h"

#include <deque>
#include <map>
#include <set>

namespace App {

// A game that cannot be played, for want of its data or because its screen was closed from outside, is told as
// completed too, so that nobody waits for it. It can be fetched again.
class MiniGamesManager : public IMiniGamesManager,
                         public IRecovery,
                         public IRecoverDataService,
                         public IInitializable,
                         public IDisposable,
                         public Owner {
public:
    void Initialize() override;
    void Dispose() override;

    bool IsMinigameActive() const override { return _activeMinigameId.has_value(); }
    void FetchMiniGamesAndActivateWhenReady(std::vector<std::string> ids) override { FetchMinigames(ids, true); }
    void FetchMiniGames(std::vector<std::string> ids) override { FetchMinigames(ids, false); }
    void ActivateMiniGameWhenFetched(std::string id) override { _pendingIds.push_back(std::move(id)); }
    void CompleteGame(std::string id) override; // once no screen is open

    IRecoverDataService* RecoveryDataService() override { return this; }
    bool RecoverOnReconnection() const override { return false; }
    void Recover(const std::shared_ptr<IRecoverable>&) override {}
    void Disconnected() override {}
    ISpecificResponseService& RecoveryResponseService() override;
    void SetSavedData(const std::string& id) override;

private:
    void FetchMinigames(const std::vector<std::string>& ids, bool launchWhenFetched);
    void ActivateNextMiniGame();
    Routine PlayWhenReady(std::string id);
    Routine WaitForData(std::string id);
    void Play(std::shared_ptr<MiniGameData> data);
    void OnMiniGameCompleted(const std::string& id);
    void Release(const std::string& id);

    Injected<IRequestService> _requestService;
    Injected<IResponseService<SendMiniGameResponse>> _sentGames;
    Injected<IResponseService<GetMiniGameDataResponse>> _dataResponses;
    Injected<IScreenManager> _screenManager;
    Injected<IRecoveryManager> _recoveryManager;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<Turns> _turns;

    std::map<std::string, std::shared_ptr<MiniGameData>> _fetchedMiniGameData;
    std::set<std::string> _completedMiniGames;
    std::deque<std::string> _pendingIds;
    std::optional<std::string> _activeMinigameId;
    RoutineHandle _playing;
};

}
