// Every service that lives as long as the app, in one container. Scenes add their own to it.
//
//     ProjectContext app({.StaticAssets = "https://static.example"});
//     app.Services().Resolve<IBalanceManager>();
//
// They are made, and start, in the order of their bindings: a service may rely on every object bound before it, and on
// what an Initialize did only if that is bound before.
#pragma once

#include "app/Runtime.h"
#include "app/core/config/HostsConfig.h"
#include "runtime/streams/Container.h"

namespace App {

class ProjectContext {
public:
    explicit ProjectContext(HostsConfig hosts);

    Container& Services() { return _services; }

private:
    void InstallConfigs(const HostsConfig& hosts);
    void InstallServices();
    void InstallManagers(const HostsConfig& hosts);
    void InstallDataManagers();
    void InstallFeatureSpecificManagers();
    void InstallConnection();
    void InstallModels();
    void WatchStart();

    Container _services;
    Owner _watch;
};

}
