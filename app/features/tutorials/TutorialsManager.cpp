/*
 * Plays one listed tutorial at a time and keeps the server informed. A response fills the list,
 * Play picks an entry from it, and a routine waits for the overlay before it calls the tutorial's
 * Init. The tutorial then calls CollectBonus and, at its end, Complete, which takes it off the
 * list. _current and _currentData are set together; when just the data is left, the tutorial was
 * destroyed early and the overlay has to be tidied. A bonus without an answer is asked for again
 * after the next login.
 */
#include "app/features/tutorials/TutorialsManager.h"

#include "app/core/start/Services.h"
#include "app/features/tutorials/TutorialsView.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/ServerCommands.h"

#include <algorithm>

namespace App {

REGISTER_SERVICE(App, TutorialsManager, ITutorialsManager)

namespace {

constexpr double ListDelay = 0.2, ProfileDelay = 0.3; // seconds after a login, whose list follows it at once

}

void TutorialsManager::Initialize() {
    _tutorialsResponses->OnReceived().Subscribe(*this, [this](const TutorialsResponse& response) {
        _activeTutorials = response.Tutorials;
        std::erase_if(_activeTutorials, [this](auto& one) { return one.Id == _skippedId; }); // the server hears it late
        for (auto& tutorial : _activeTutorials) // it was paid, and only the answer was lost
            if (tutorial.Id == _pendingBonusId && tutorial.Coins == 0) _pendingBonusId.reset();
        // Set last, since those who wait for it call Check straight away.
        _isReady.Set(true);
    });
    _bonusResponses->OnReceived().Subscribe(*this, [this] {
        _pendingBonusId.reset();
        _isBonusCollected.Set(true);
    });
    _isActiveTutorial.Subscribe(*this, [this](bool isActive) {
        isActive ? _cover.Lay(*this, CoverKind::Tutorial, "a tutorial") : _cover.Lift();
    });
    _addressablesManager->GetViewAsset("TutorialsView").Then(*this, Bound(*this, &TutorialsManager::CreateOverlay));
    _connectionState->LoginState.Subscribe(*this, [this](LoginState state) {
        if (state == LoginState::LoggedIn) OnLoggedIn();
    });
}

void TutorialsManager::Dispose() {
    if (_overlay) _overlay->DestroyNow();
}

void TutorialsManager::CreateOverlay(const Asset<Template>& overlay) {
    _overlay = &Instantiate(*overlay, {.container = _services.Get()});
    // It outlives scene changes, so Dispose has to destroy it.
    Scene::KeepAlive(*_overlay);
}

void TutorialsManager::OnLoggedIn() {
    if (_pendingBonusId)
        After(*this, ListDelay, [this] {
            // Looked at again, because the list or a late answer may have cleared it during the
            // delay.
            if (_pendingBonusId) _requestService->SendCollectBonus(*_pendingBonusId);
        });
    if (_current && _current->IsWaitingForBonusCollection) return; // the profile would hold its coins before they fly
    // Later than the bonus request, 0.3 against 0.2 seconds, so the profile is asked for after it.
    After(*this, ProfileDelay, [this] { _requestService->GetProfileData(); });
}

const Property<bool>& TutorialsManager::IsReconnecting() const {
    return _services->Resolve<IConnectionManager>().LostHandler().IsReconnecting();
}

const TutorialServerData* TutorialsManager::Listed(TutorialFeatureId id) const {
    // Matches the type, not the Id. The pointer leads into _activeTutorials and is good until that
    // list changes, so Play copies the entry.
    auto found = std::find_if(_activeTutorials.begin(), _activeTutorials.end(),
                              [id](auto& tutorial) { return tutorial.GroupType == id; });
    return found == _activeTutorials.end() ? nullptr : &*found;
}

void TutorialsManager::Play(TutorialBase& tutorial) {
    const TutorialServerData* data = Listed(tutorial.ID());
    if (!data) return Log::Error("The tutorial {} is not listed", EnumName(tutorial.ID()));
    _current = &tutorial;
    _currentData = *data;
    _isActiveTutorial.Set(true);
    // Tutorial::Begin waits for the next true, so the answer to an earlier bonus must not linger.
    _isBonusCollected.Set(false);
    _playing.Stop();
    _playing = StartRoutine(*this, PlayCurrent());
}

Routine TutorialsManager::PlayCurrent() {
    co_await Until([this] { return _overlay || !_current; });
    co_await NextFrame();
    // A copy, because Init can run through to Complete, which resets _currentData.
    if (_current) _current->Init(*_overlay, TutorialServerData(*_currentData));
    co_await Until([this] { return !_current; });
    if (_currentData) Abandon();
}

// It has gone with its scene, and the overlay stays.
void TutorialsManager::Abandon() {
    _currentData.reset();
    _isActiveTutorial.Set(false);
    if (!_overlay) return;
    auto& view = *_overlay->Get<TutorialsView>();
    view.ReturnAllObjects();
    view.SetDimmerActive(false);
}

void TutorialsManager::CollectBonus() {
    if (!_currentData || _currentData->Coins == 0) return;
    _requestService->SendCollectBonus(_currentData->Id);
    const bool goesOutByItself = _requestService->IsUnheard(ServerCommands::CollectBonus, "key");
    // Kept only if the request service will not send the request by itself later; otherwise it
    // would go out twice.
    if (!goesOutByItself) _pendingBonusId = _currentData->Id;
}

void TutorialsManager::Skip() {
    if (!_currentData) return;
    _skippedId = _currentData->Id;
    // The id is captured by value: Complete resets _currentData right after this, perhaps long
    // before the connection is back.
    When(
        *this, [this] { return _connectionState->IsOnline(); },
        [this, id = _currentData->Id] { _requestService->SkipTutorial(id); });
}

void TutorialsManager::Complete(TutorialFeatureId id, bool sendSkip, double delaySeconds) {
    if (sendSkip) Skip();
    if (_currentData) std::erase_if(_activeTutorials, [this](auto& one) { return one.Id == _currentData->Id; });
    // With the data gone as well as _current, PlayCurrent ends without calling Abandon. Skip reads
    // the data, so it has to come earlier.
    _currentData.reset();
    _current = nullptr;
    auto finish = [this, id] {
        _isActiveTutorial.Set(_currentData.has_value()); // the next one may have begun meanwhile
        _onComplete.Execute(id);
    };
    if (delaySeconds > 0)
        After(*this, delaySeconds, finish);
    else
        finish();
}

}
