#include "game/LocalServer.h"

#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/net/Curl.h"

using namespace Runtime;

LocalServer::LocalServer(std::string_view otherServer, Server::Settings settings) {
    if (otherServer.empty()) {
        _server.emplace(std::move(settings));
        _hosts.StaticAssets = _server->Address();
        Device::SetNetworkReachable(true); // also on a computer without one
        return;
    }
    const std::string host(otherServer.substr(0, otherServer.find(':')));
    _hosts.StaticAssets = fmt::format("{}://{}", IsThisMachine(host) ? "http" : "https", otherServer);
    if (IsThisMachine(host)) Device::SetNetworkReachable(true);
}

Server::Settings LocalServer::Settings() {
    return {.database = Runtime::Settings::Folder() + "/server.db", .fastestAnswer = 150, .slowestAnswer = 400};
}
