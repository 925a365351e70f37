/*
 * Maps a spin server's settings to JSON and supplies the entries that are built in.
 */
#include "engine/core/requests/SpinRequest.h"

#include "runtime/data/JsonFields.h"

namespace KVR::SlotEngine::Client::SDF {

JSON_FIELDS(ServerProperties, JSON_KEYS(ServerProperties, serverName, httpType, evaluateSubGames, apiPath, s3Path,
                                        serverPath, gamePath, spinToken, request))

std::vector<ServerProperties> ServerProperties::BuiltIn() {
    // Fields left out keep their defaults, so the other two servers use GET. Their request is
    // still needed, as Send posts sub games to it.
    ServerProperties own{
        .serverName = "VELMORA", .httpType = HTTPType::POST, .gamePath = "sdfPath=", .request = "requestSingleSpin"};
    ServerProperties local{.serverName = "LOCALHOST", .gamePath = "sdfPath=", .request = "requestSpin"};
    ServerProperties samples{.serverName = "SAMPLES", .gamePath = "sdfPath=sample_games/", .request = "requestSpin"};
    return {own, local, samples};
}

}
