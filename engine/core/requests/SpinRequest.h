// How spin results are asked for: by the app, or by the engine itself from a spin server.
#pragma once

#include "engine/core/Records.h"

namespace KVR::SlotEngine::Client::SDF {

NAMED_ENUM(HTTPType, GET, POST)

// A spin server. Addresses and tokens are settings of the build.
struct ServerProperties {
    std::string serverName;
    HTTPType httpType = HTTPType::GET;
    bool evaluateSubGames = false;
    std::string apiPath;
    std::string s3Path;     // where definition files lie
    std::string serverPath; // ends in "/"
    std::string gamePath;   // the parameter that names the definition, with its "="
    std::string spinToken;  // the parameter with the token
    std::string request;    // path of a POST request

    static std::vector<ServerProperties> BuiltIn();
};

// What the app is asked with. It makes one and gets the same one back, filled, for each request.
struct SpinRequestData {
    HTTPType httpType = HTTPType::GET;
    bool evaluateSubGames = false;
    std::string baseResourcePath; // where definition files lie

    int gameId = 0;
    std::string sdfFileName; // without ".json"
    int64_t betAmount = 0;
    std::string gameState; // JSON; empty when there is none
    std::string content;   // JSON: the bet, or the sub game to evaluate
};

}
