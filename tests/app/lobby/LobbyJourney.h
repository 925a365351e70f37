// The app in its lobby, which the server can be told to lay out otherwise.
#pragma once

#include "tests/journeys/AppJourney.h"

namespace Tests {

class LobbyJourney : public AppJourney {
protected:
    // One tile of "tiles_config".
    static std::string Small(int id, std::string_view name, int level = 1) {
        return fmt::format(R"({{"id": {}, "clientName": "{}", "level": {}}})", id, name, level);
    }
    // Continues the object that Small writes: substr(1) cuts off Small's opening brace, since this
    // string has already opened one. Both keep the same fields that way.
    static std::string Big(int id, std::string_view name, int level = 1) {
        return R"({"bigSymbolMachine": true, )" + Small(id, name, level).substr(1);
    }
    using Columns = std::vector<std::vector<std::string>>;
    static std::string Lobby(std::string_view name, const Columns& columns, std::string_view sections = "[]") {
        std::vector<std::string> numbered;
        // The size is read before the push, so the keys count from "0": two columns become "0":
        // [...] and "1": [...]. The position in the vector is thus the column's number.
        for (auto& column : columns)
            numbered.push_back(fmt::format(R"("{}": [{}])", numbered.size(), fmt::join(column, ",")));
        return fmt::format(R"({{"name": "{}", "tiles_config": {{{}}}, "sections": {}}})", name,
                           fmt::join(numbered, ","), sections);
    }
    // From the next login on.
    void LayOut(const std::vector<std::string>& lobbies) {
        Order("login", fmt::format(R"({{"lobbies": [{}]}})", fmt::join(lobbies, ",")));
    }

    void WaitForMachine() { WaitFor("HomeButton"); }
    // Waits for the button to go, so that what a test looks for next belongs to the lobby and not
    // to the machine being left.
    void GoHome() {
        Tap("HomeButton");
        WaitUntilGone("HomeButton");
    }
};

}
