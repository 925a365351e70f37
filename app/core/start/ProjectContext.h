// Every service that lives as long as the app, in one container. Scenes add their own to it.
//
//     ProjectContext app({.StaticAssets = "https://static.example"});
//     app.Services().Resolve<IBalanceManager>();
//
// Those that others may rely on start first, in the order that the source file lists; all others start after them.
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
    void InstallModels();
    void WatchStart();

    Container _services;
    Owner _watch;
};

}
