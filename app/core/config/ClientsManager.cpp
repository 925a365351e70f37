#include "app/core/config/ClientsManager.h"

#include "app/core/config/ReadFromFileHelper.h"
#include "app/core/log/InnerLog.h"
#include "runtime/net/Http.h"

namespace App {

namespace {

constexpr double FirstWait = 1, LongestWait = 30; // seconds between attempts
constexpr int AttemptsInSilence = 3;

std::string LowerCase(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter = char(letter - 'A' + 'a');
    return text;
}

}

ClientsManager::ClientsManager(HostsConfig hosts, const ClientsConfig& config) : _hosts(std::move(hosts)) {
    ClientId = config.SelectedClientId;
    StartRoutine(*this, Load());
}

Routine ClientsManager::Load() {
    double wait = FirstWait;
    for (int attempt = 1; !IsReady.Value(); ++attempt) {
        try {
            co_await Download();
        } catch (const std::exception& error) {
            Log::Error("the configuration of client \"{}\" cannot be loaded: {}", ClientId, error.what());
        }
        if (IsReady.Value()) break;
        if (attempt == AttemptsInSilence) IsUnreachable.Set(true);
        co_await RealSeconds(wait);
        wait = std::min(wait * 2, LongestWait);
    }
    IsUnreachable.Set(false);
    InnerLog(*this, "Client is ready --- {}", ClientId);
}

Routine ClientsManager::Download() {
    const std::string index = co_await Http::Get(*this, _hosts.ConfigFile(ReadFromFileHelper::GlobalConfig));
    if (index.empty()) throw std::runtime_error("Global config is empty");
    const auto clients = FromJson<OrderedMap<std::string, std::string>>(Json::Parse(index));
    const auto address = clients.find(LowerCase(ClientId));
    if (address == clients.end()) throw std::runtime_error("Client config url not found --- " + ClientId);

    const std::string config = co_await Http::Get(*this, address->second);
    if (config.empty()) throw std::runtime_error("Client config is empty - " + ClientId);
    Current = std::make_shared<const ClientRemoteConfig>(FromJson<ClientRemoteConfig>(Json::Parse(config)));
    IsReady.Set(true);
}

}
