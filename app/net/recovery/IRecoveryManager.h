// Flows that a lost connection, or the end of the game, may cut in the middle: features register here, hear of a loss
// that lasts, and are asked to resume what the server says is left. Who registers unregisters before it ends.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Subject.h"

#include <any>
#include <functional>
#include <memory>
#include <string>

namespace App {

class ISpecificResponseService;

class IDisconnection {
public:
    virtual ~IDisconnection() = default;
    virtual void Disconnected() = 0;
};

// An answer of the server that lists what is left to resume. Its model derives from BaseResponse and from this.
class IRecoverable {
public:
    virtual ~IRecoverable() = default;
    virtual bool ShouldRecover() const = 0;         // at least one item is left
    virtual std::any RecoveryData() const = 0;      // the item to resume now
    virtual std::string RepoDataToSave() const = 0; // kept on the device until an item is done; empty: nothing
    virtual void Recovered() = 0;                   // on to the next item
};

// Where such answers come from.
class IRecoverDataService {
public:
    virtual ~IRecoverDataService() = default;
    virtual ISpecificResponseService& RecoveryResponseService() = 0;
    virtual void SetSavedData(const std::string& data) = 0; // at registration, if anything was kept
};

// Resumes the items of its data service, one at a time.
class IRecovery : public IDisconnection {
public:
    virtual IRecoverDataService* RecoveryDataService() = 0; // or none
    virtual bool RecoverOnReconnection() const = 0;         // Recover is also called after every login
    // None: no answer has come yet.
    virtual void Recover(const std::shared_ptr<IRecoverable>& recoverable) = 0;

    Subject<> OnRecoveryCompleted;        // it raises this when one item is done
    std::function<void()> RecoveryAction; // after every login, before Recover; may be none
};

class IRecoveryManager {
public:
    virtual ~IRecoveryManager() = default;
    virtual void RegisterDisconnection(IDisconnection& listener) = 0;
    virtual void UnregisterDisconnection(IDisconnection& listener) = 0;
    virtual void Register(IRecovery& recovery) = 0; // it hears of losses too
    virtual void Unregister(IRecovery& recovery) = 0;
    virtual void RegisterData(IRecoverDataService& service) = 0;
    virtual void UnregisterData(IRecoverDataService& service) = 0;
};

}
