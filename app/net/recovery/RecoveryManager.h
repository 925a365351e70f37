/*
 * Keeps the registered handlers, data services and plain listeners, and the timer that separates a
 * short loss from a lasting one. Handlers and services are held as plain pointers and not owned,
 * so they must unregister before they end.
 */
#pragma once

#include "app/core/config/Configs.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/models/BaseResponse.h"
#include "app/net/recovery/IRecoveryManager.h"
#include "app/net/recovery/RecoveryRepositoryHandler.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class RecoveryManager : public IRecoveryManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    // Duplicates are not filtered, and unregistering removes one occurrence, so each registration
    // needs its own unregistration.
    void RegisterDisconnection(IDisconnection& listener) override { _disconnections.push_back(&listener); }
    void UnregisterDisconnection(IDisconnection& listener) override;
    void Register(IRecovery& recovery) override;
    void Unregister(IRecovery& recovery) override;
    void RegisterData(IRecoverDataService& service) override;
    void UnregisterData(IRecoverDataService& service) override;

private:
    // A handler and its data service; either may be missing.
    struct RecoveryData : Owner {
        IRecovery* Recovery = nullptr;
        IRecoverDataService* DataService = nullptr;
        std::shared_ptr<IRecoverable> Recoverable; // the latest answer
        // Answers listens to the data service, Completions to the handler.
        SerialSubscription Answers, Completions;
        TimerHandle WaitForHandler;
    };
    using Entry = std::shared_ptr<RecoveryData>;
    // Returns null when nothing matches.
    Entry Find(const std::function<bool(const RecoveryData&)>& isIt) const;
    Entry FindOrAdd(const std::function<bool(const RecoveryData&)>& isIt);
    void ListenToAnswers(RecoveryData& entry);

    void ConnectionStateChange(ConnectionState state);
    void NoConnection();
    void Connected();
    void OnRecoveryResponse(RecoveryData& entry, const std::shared_ptr<BaseResponse>& answer);
    void OnRecovered(RecoveryData& entry);

    // Shared pointers keep each entry at a fixed address while the vector grows, which the
    // callbacks holding a reference to it rely on.
    std::vector<Entry> _pool;
    std::vector<IDisconnection*> _disconnections;
    RecoveryRepositoryHandler _repository;
    TimerHandle _disconnectionTimer;
    Injected<SmartfoxConnectionState> _state;
    Injected<ServerConfig> _serverConfig;
};

}
