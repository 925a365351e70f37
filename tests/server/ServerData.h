// What the server's data says, for tests that check the amounts that players read.
#pragma once

#include "runtime/data/Json.h"

#include <fstream>
#include <map>
#include <sstream>

namespace Tests {

using Runtime::JsonView;

// Of server/data/NAME.json.
inline JsonView ServerData(const std::string& name) {
    static std::map<std::string, Runtime::Json> files;
    if (!files.contains(name)) {
        std::ostringstream text;
        text << std::ifstream("server/data/" + name + ".json").rdbuf();
        files[name] = Runtime::Json::Parse(text.str(), true);
    }
    return files[name];
}

inline int64_t WelcomeCoins() { // that everybody begins with
    return ServerData("economy")["welcome"]["coins"].Integer();
}

inline int64_t PackCoins(double price) { // in the store, for who is Bronze
    for (auto& [none, offer] : ServerData("store")["offers"].Entries())
        if (offer["price"].Number() == price) return offer["coins"].Integer();
    return 0;
}

inline JsonView Promotion(int64_t id) { // a popup of crm.json
    for (auto& [none, popup] : ServerData("crm")["popups"].Entries())
        if (popup["popup_id"].Integer() == id) return popup;
    return {};
}

// Of a player at this level, with the coins that everybody begins with.
inline int64_t UsualBet(int level = 1) {
    int64_t bet = 0;
    for (auto& [none, step] : ServerData("economy")["bets"].Entries())
        if (step["level"].Integer() <= level) bet = step["recommended"].Integer();
    return bet;
}

}
