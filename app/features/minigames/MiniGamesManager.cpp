/*
 * Leads a won game from its id to its end. Ids arrive from the server, from recovery or through
 * the interface; their data goes to _fetchedMiniGameData and their order to _pendingIds. A steady
 * check takes the next id while no game is active, and a routine waits for its data and its turn,
 * then opens the screen. CompleteGame or the end of that routine leads to Release, which frees the
 * place for the next game.
 */
#include "app/features/minigames/MiniGamesManager.h"

#include "app/core/start/Services.h"
#include "app/features/minigames/MiniGameScreen.h"
#include "app/net/responses/BaseResponseService.h"
#include "runtime/assets/Scenes.h"
#include "runtime/core/Clock.h"
#include "runtime/streams/Streams.h"

namespace App {

REGISTER_SERVICE(App, MiniGamesManager, IMiniGamesManager)

namespace {

constexpr std::string_view Screen = "MiniGameScreen";
constexpr int FramesBetweenLooks = 5;
constexpr double DataTimeOut = 10; // seconds

}

void MiniGamesManager::Initialize() {
    _sentGames->OnReceived().Subscribe(
        *this, [this](const SendMiniGameResponse& sent) { FetchMinigames(sent.MiniGameIds, true); });
    _dataResponses->OnReceived().Subscribe(*this, [this](const GetMiniGameDataResponse& answer) {
        if (answer.MiniGameData) _fetchedMiniGameData[answer.MiniGameData->MiniGameId] = answer.MiniGameData;
    });
    // Starting here, and not where ids are added, lets a game follow however the last one ended.
    Every(*this, 0, [this] {
        if (!_activeMinigameId && !_pendingIds.empty()) ActivateNextMiniGame();
    });
    _recoveryManager->Register(*this);
    _recoveryManager->RegisterData(*this);
}

void MiniGamesManager::Dispose() {
    _recoveryManager->UnregisterData(*this);
    _recoveryManager->Unregister(*this);
}

// Works because the injected service implements both interfaces; otherwise the cast throws
// std::bad_cast.
ISpecificResponseService& MiniGamesManager::RecoveryResponseService() {
    return dynamic_cast<ISpecificResponseService&>(*_dataResponses);
}

// The id is queued at once, but its data is asked for after the login. Hence false below: true
// would queue it a second time.
void MiniGamesManager::SetSavedData(const std::string& id) {
    _pendingIds.push_back(id);
    _connectionState->LoginState.WhereEquals(LoginState::LoggedIn).First().Subscribe(*this, [this, id] {
        FetchMinigames({id}, false);
    });
}

// Asks the server only for ids that are neither completed nor already held; a completed one is
// reported again straight away.
void MiniGamesManager::FetchMinigames(const std::vector<std::string>& ids, bool launchWhenFetched) {
    for (const std::string& id : ids) {
        if (_completedMiniGames.contains(id)) {
            OnMinigameCompleted.Execute(id);
        } else if (!_fetchedMiniGameData.contains(id)) {
            if (launchWhenFetched) _pendingIds.push_back(id);
            _requestService->GetMiniGameData(id);
        }
    }
}

// The queue must not be empty. The active id is set before the event, so listeners already find
// IsMinigameActive true.
void MiniGamesManager::ActivateNextMiniGame() {
    const std::string id = _pendingIds.front();
    _pendingIds.pop_front();
    _activeMinigameId = id;
    OnMinigameActivated.Execute(id);
    Log::Info("Activated next MiniGame: {}", id);
    // An id can be queued twice: the first is played, the second ends here.
    if (_completedMiniGames.contains(id)) return Release(id);
    _playing = StartRoutine(*this, PlayWhenReady(id));
}

// The id is taken by value, because the routine outlives the caller's string.
Routine MiniGamesManager::PlayWhenReady(std::string id) {
    co_await WaitForData(id);
    if (_fetchedMiniGameData.contains(id)) {
        co_await _turns->Wait({.name = "The mini game " + id, .kind = TurnKind::Game});
        Play(_fetchedMiniGameData.at(id));
        // A collected game stops this routine through CompleteGame, so going past this point means
        // that the screen went away without it.
        co_await Until([this] { return !_screenManager->IsProcessingScreen(Screen); });
    }
    Log::Warning("The mini game {} was not played to its end", id);
    Release(id);
}

// A request that went with the connection is sent again, and has its whole time anew.
Routine MiniGamesManager::WaitForData(std::string id) {
    // With the request sent at 0 s, the connection lost at 6 and back at 40, the wait ends at 50,
    // not at 10.
    for (double end = Time::RealNow() + DataTimeOut; !_fetchedMiniGameData.contains(id) && Time::RealNow() < end;) {
        if (!_connectionState->IsLoggedIn()) {
            co_await Until([this] { return _connectionState->IsLoggedIn(); });
            FetchMinigames({id}, false);
            end = Time::RealNow() + DataTimeOut;
        }
        co_await Frames(FramesBetweenLooks);
    }
}

void MiniGamesManager::Play(std::shared_ptr<MiniGameData> data) {
    Log::Info("Starting MiniGame: {}", data->MiniGameId);
    _screenManager->DisplayScreen(
        Screen, {}, [data](ScreenBase& screen) { dynamic_cast<MiniGameScreen&>(screen).ScreenParameter = data; });
}

void MiniGamesManager::CompleteGame(std::string id) {
    // Otherwise the routine would see the screen close and release the game as not played.
    if (_activeMinigameId == id) _playing.Stop();
    if (!_screenManager->IsOpenScreen()) return OnMiniGameCompleted(id);
    When(
        *this, [this] { return !_screenManager->IsOpenScreen(); }, [this, id] { OnMiniGameCompleted(id); });
}

void MiniGamesManager::OnMiniGameCompleted(const std::string& id) {
    Log::Info("Completed MiniGameId: {}", id);
    // Noted before Release tells the listeners, so that one who fetches the id again gets the
    // completion and no new request.
    _completedMiniGames.insert(id);
    Release(id);
}

// Common end of played and unplayed games. The active id is cleared before the event and only if
// it is this one; another game that is running keeps its place.
void MiniGamesManager::Release(const std::string& id) {
    _fetchedMiniGameData.erase(id);
    if (_activeMinigameId == id) _activeMinigameId.reset();
    OnMinigameCompleted.Execute(id);
    OnRecoveryCompleted.OnNext({});
}

}
