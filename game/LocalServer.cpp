#include "game/LocalServer.h"

#include "runtime/core/Async.h"
#include "runtime/core/TimeSkip.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/net/Curl.h"

using namespace Runtime;

LocalServer::LocalServer(std::string_view otherServer, Server::Settings settings) {
    if (otherServer.empty()) {
        // The game's clock goes where the server's is ordered to, and begins where that was left.
        settings.onSkip = [](int64_t seconds) { PostToMain([seconds] { Time::Skip(double(seconds)); }); };
        _server.emplace(std::move(settings));
        Time::Skip(double(_server->SkippedSeconds()));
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
