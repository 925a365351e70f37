/*
 * Chooses a server environment and looks up its addresses in the current client's configuration.
 * Production is chosen once the clients manager is ready, and this publishes the address for which
 * SmartFoxServerConnection waits. ConnectToEnvironment changes the choice later but leaves an
 * existing connection alone. The lookups dereference the current client, so they need one to be
 * there.
 */
#include "app/net/connection/ServerEnvironmentInfo.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, ServerEnvironmentInfo)

void ServerEnvironmentInfo::Initialize() {
    _clientsManager->IsReady.FirstEquals(true).Subscribe(*this, [this] { Choose(eServerEnvironment::Production); });
}

void ServerEnvironmentInfo::ConnectToEnvironment(eServerEnvironment environment) {
    Log::Info("*** Server environment choice was done! Connecting to Env: {}", EnumName(environment));
    Choose(environment);
    PlayerPrefsHelper::Set(PlayerPrefsKey::ServerEnvironment, environment);
}

void ServerEnvironmentInfo::Choose(eServerEnvironment environment) {
    // The address goes first, so that whoever reacts to the new environment already reads the
    // address that matches.
    _address.Set(GetServerUrlByEnvironment(environment));
    _environment.Set(environment);
}

const std::string& ServerEnvironmentInfo::GetServerUrlByEnvironment(eServerEnvironment environment) const {
    const ClientRemoteConfig& config = *_clientsManager->Current;
    switch (environment) {
    case eServerEnvironment::Dev:
        return config.SmartfoxDevAddress;
    case eServerEnvironment::Stage:
        return config.SmartfoxStageAddress;
    case eServerEnvironment::Integration:
        return config.SmartfoxIntegrationAddress;
    case eServerEnvironment::Production:
        return config.SmartfoxProductionAddress;
    }
    // Reached by a number cast to the enum that matches none of its values.
    throw std::invalid_argument(fmt::format("there is no server environment {}", int(environment)));
}

const std::string& ServerEnvironmentInfo::GetCurrentSupportPageUrl() const {
    const ClientRemoteConfig& config = *_clientsManager->Current;
    // Before a choice has been made, the production page is given.
    switch (_environment.Value().value_or(eServerEnvironment::Production)) {
    case eServerEnvironment::Dev:
        return config.DevelopmentSupportUrl;
    case eServerEnvironment::Stage:
        return config.StageSupportUrl;
    case eServerEnvironment::Integration:
        return config.IntegrationSupportUrl;
    default:
        return config.ProductionSupportUrl;
    }
}

}
