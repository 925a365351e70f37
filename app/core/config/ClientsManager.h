// Finds out where this client's servers are. Whatever needs an address or a link of theirs waits for IsReady.
#pragma once

#include "app/Runtime.h"
#include "app/core/config/ClientConfigs.h"
#include "app/core/config/HostsConfig.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

namespace App {

struct IClientsManager {
    std::string ClientId;
    std::shared_ptr<const ClientRemoteConfig> Current; // none until it is ready
    Property<bool> IsReady;
    Subject<> TryAgain; // now, instead of after the pause that follows a failure
};

class ClientsManager : public IClientsManager, public Owner {
public:
    static constexpr Color LogColor = Color::White();

    ClientsManager(HostsConfig hosts, const ClientsConfig& config);

private:
    Routine Load();
    Routine Download();

    HostsConfig _hosts;
    double _nextAttempt = 0; // real time
};

}
