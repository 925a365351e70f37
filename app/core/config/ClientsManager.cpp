/*
 * Finds the client's configuration in two downloads: an index from client ids to addresses, then
 * the file at the address found. The constructor starts Load, which repeats both until IsReady is
 * set. Failures arrive there as exceptions, are logged and lead to a wait.
 */
#include "app/core/config/ClientsManager.h"

#include "app/core/config/ReadFromFileHelper.h"
#include "app/core/log/InnerLog.h"
#include "app/core/texts/LetterCase.h"
#include "runtime/core/Clock.h"
#include "runtime/net/Http.h"

namespace App {

namespace {

constexpr double FirstWait = 1, LongestWait = 8; // seconds between attempts

}

ClientsManager::ClientsManager(HostsConfig hosts, const ClientsConfig& config) : _hosts(std::move(hosts)) {
    ClientId = config.SelectedClientId;
    // A time of 0 has long passed, so the wait in Load ends at its next check.
    TryAgain.Subscribe(*this, [this] { _nextAttempt = 0; });
    StartRoutine(*this, Load());
}

Routine ClientsManager::Load() {
    // The pauses grow as 1, 2, 4, 8 and then stay at 8 seconds.
    for (double wait = FirstWait;; wait = std::min(wait * 2, LongestWait)) {
        try {
            co_await Download();
        } catch (const std::exception& error) {
            Log::Error("the configuration of client \"{}\" cannot be loaded: {}", ClientId, error.what());
        }
        // The wait stands after the handler because C++ allows no co_await inside a catch block.
        if (IsReady.Value()) break;
        _nextAttempt = Time::RealNow() + wait;
        co_await Until([this] { return Time::RealNow() >= _nextAttempt; });
    }
    InnerLog(*this, "Client is ready --- {}", ClientId);
}

Routine ClientsManager::Download() {
    const std::string index = co_await Http::Get(*this, _hosts.ConfigFile(ReadFromFileHelper::GlobalConfig));
    if (index.empty()) throw std::runtime_error("Global config is empty");
    const auto clients = FromJson<OrderedMap<std::string, std::string>>(Json::Parse(index));
    // The index must have its keys in lower case: "BrandA" is looked up as "branda".
    const auto address = clients.find(LowerCase(ClientId));
    if (address == clients.end()) throw std::runtime_error("Client config url not found --- " + ClientId);

    const std::string config = co_await Http::Get(*this, address->second);
    if (config.empty()) throw std::runtime_error("Client config is empty - " + ClientId);
    Current = std::make_shared<const ClientRemoteConfig>(FromJson<ClientRemoteConfig>(Json::Parse(config)));
    // Set last, so whoever waits for it finds Current filled; an exception above leaves it false.
    IsReady.Set(true);
}

}
