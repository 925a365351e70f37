/*
 * Pairs each recovery handler with the data service whose answers it resumes, whichever of the two
 * registers first. An answer is stored in the pair's entry and handed to the handler, or held
 * until one registers. When the handler reports an item done, the answer moves on and the next
 * item is handed over. Connection events run alongside: a lasting loss is told to handlers and
 * listeners, and a login starts the resuming again.
 */
#include "app/net/recovery/RecoveryManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

REGISTER_SERVICE(App, RecoveryManager, IRecoveryManager)

namespace {

// The typeid of a reference gives the object's real class, so two services of the same class would
// share one saved text.
std::string KeyOf(IRecoverDataService& service) {
    return ClassInfo::NameOf(typeid(service));
}

}

void RecoveryManager::Initialize() {
    _state->CurrentConnectionState.Subscribe(*this, &RecoveryManager::ConnectionStateChange);
    _state->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, &RecoveryManager::Connected);
    _state->OnFullyDisconnected.Subscribe(*this, &RecoveryManager::NoConnection);
}

// --- who takes part

void RecoveryManager::UnregisterDisconnection(IDisconnection& listener) {
    const auto first = std::find(_disconnections.begin(), _disconnections.end(), &listener);
    if (first != _disconnections.end()) _disconnections.erase(first);
}

void RecoveryManager::Register(IRecovery& recovery) {
    IRecoverDataService* service = recovery.RecoveryDataService();
    // Matches the handler itself or an entry that its data service has already opened, so the two
    // halves meet in one entry.
    RecoveryData& entry = *FindOrAdd(
        [&](auto& known) { return known.Recovery == &recovery || (service && known.DataService == service); });
    entry.Recovery = &recovery;
    // Assigning replaces the former subscription, so registering the same handler again does not
    // report an item twice.
    entry.Completions = recovery.OnRecoveryCompleted.Subscribe(entry, [this, &entry] { OnRecovered(entry); });
    if (entry.DataService && !entry.Answers.IsActive()) ListenToAnswers(entry); // the handler before it has gone
}

void RecoveryManager::Unregister(IRecovery& recovery) {
    const Entry entry = Find([&](auto& known) { return known.Recovery == &recovery; });
    if (!entry) return;
    entry->Recovery = nullptr;
    // Ends everything the entry owns, including its listening to answers and a pending wait. The
    // entry itself stays while its data service is registered.
    entry->EndOwned();
    if (!entry->DataService) std::erase(_pool, entry);
}

void RecoveryManager::RegisterData(IRecoverDataService& service) {
    RecoveryData& entry = *FindOrAdd([&](auto& known) {
        return known.DataService == &service || (known.Recovery && known.Recovery->RecoveryDataService() == &service);
    });
    // Saved data goes in before listening starts, so the service has it before any new answer is
    // handled here.
    if (const std::string saved = _repository.GetSavedData(KeyOf(service)); !saved.empty()) service.SetSavedData(saved);
    entry.DataService = &service;
    ListenToAnswers(entry);
}

void RecoveryManager::UnregisterData(IRecoverDataService& service) {
    const Entry entry = Find([&](auto& known) { return known.DataService == &service; });
    if (!entry) return;
    entry->DataService = nullptr;
    entry->Answers.Dispose();
    if (!entry->Recovery) std::erase(_pool, entry);
}

RecoveryManager::Entry RecoveryManager::Find(const std::function<bool(const RecoveryData&)>& isIt) const {
    for (const Entry& entry : _pool)
        if (isIt(*entry)) return entry;
    return nullptr;
}

RecoveryManager::Entry RecoveryManager::FindOrAdd(const std::function<bool(const RecoveryData&)>& isIt) {
    const Entry found = Find(isIt);
    return found ? found : _pool.emplace_back(MakeOwner<RecoveryData>());
}

// A frame later, so that the feature's own data manager has had the answer.
void RecoveryManager::ListenToAnswers(RecoveryData& entry) {
    entry.Answers = entry.DataService->RecoveryResponseService().BaseResponseTrigger().DelayFrames().Subscribe(
        entry, [this, &entry](const std::shared_ptr<BaseResponse>& answer) { OnRecoveryResponse(entry, answer); });
}

// --- the connection

void RecoveryManager::ConnectionStateChange(ConnectionState state) {
    // Each change of state restarts the count, so a connection that returns within the interval is
    // never reported as lost.
    _disconnectionTimer.Stop();
    if (state == ConnectionState::Disconnected || state == ConnectionState::Kicked)
        _disconnectionTimer = After(
            *this, _serverConfig->IntervalBeforeShowingReconnection, [this] { NoConnection(); }, TimeKind::Real);
}

// Who is told may unregister, itself or others.
void RecoveryManager::NoConnection() {
    // A full disconnection can arrive while the timer still runs; stopping it keeps the same loss
    // from being told twice.
    _disconnectionTimer.Stop();
    // The copied pointers keep the entries alive if a callback unregisters, and the null test
    // skips handlers that have gone meanwhile.
    for (const Entry& entry : std::vector(_pool))
        if (entry->Recovery) entry->Recovery->Disconnected();
    // These are raw pointers, so each one is looked up in the live list again before it is called.
    for (IDisconnection* listener : std::vector(_disconnections))
        if (std::count(_disconnections.begin(), _disconnections.end(), listener)) listener->Disconnected();
    InnerLog(*this, "No Connection");
}

void RecoveryManager::Connected() {
    for (const Entry& entry : std::vector(_pool)) {
        if (entry->Recovery && entry->Recovery->RecoveryAction) entry->Recovery->RecoveryAction();
        // Tested anew because the action above may have unregistered the handler.
        if (entry->Recovery && entry->Recovery->RecoverOnReconnection()) entry->Recovery->Recover(entry->Recoverable);
    }
    InnerLog(*this, "Connected");
}

// --- item by item

// The answer is kept before it is resumed: a handler may be done with an item at once.
void RecoveryManager::OnRecoveryResponse(RecoveryData& entry, const std::shared_ptr<BaseResponse>& answer) {
    const auto recoverable = std::dynamic_pointer_cast<IRecoverable>(answer);
    if (!recoverable) return;
    entry.Recoverable = recoverable;
    // A newer answer replaces one that was still waiting for its handler.
    entry.WaitForHandler.Stop();
    // An empty text leaves what was saved before as it is.
    if (std::string data = recoverable->RepoDataToSave(); !data.empty())
        _repository.SetSavedData(KeyOf(*entry.DataService), std::move(data));
    const BaseResponse& response = *answer;
    InnerLog(*this, "recovery response :::: {}", ClassInfo::NameOf(typeid(response)));

    if (!recoverable->ShouldRecover()) return;
    if (entry.Recovery) return entry.Recovery->Recover(recoverable);
    // With no handler yet, waits for one to register, then hands over through a zero-delay timer
    // instead of from within the check. It reads the entry's answer at that moment.
    entry.WaitForHandler = When(
        entry, [&entry] { return entry.Recovery != nullptr; },
        [&entry] { entry.WaitForHandler = After(entry, 0, [&entry] { entry.Recovery->Recover(entry.Recoverable); }); });
}

void RecoveryManager::OnRecovered(RecoveryData& entry) {
    InnerLog(*this, "On Recovered");
    if (entry.DataService) _repository.ClearSavedData(KeyOf(*entry.DataService));
    // A copy of the pointer keeps this answer alive even if a callback replaces the entry's.
    const auto recoverable = entry.Recoverable;
    if (!recoverable) return;
    recoverable->Recovered();
    // With two items left, the first completion moves on to the second and resumes it; the second
    // completion finds nothing left and stops.
    if (recoverable->ShouldRecover() && entry.Recovery) entry.Recovery->Recover(recoverable);
}

}
