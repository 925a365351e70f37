// The lobbies, with the machines that can be played, and their promo boxes.
#include "server/slots/Machines.h"

namespace Server {

namespace {

bool IsListed(Game& game, JsonView tile) {
    return tile["type"].Text("slot") != "slot" || FindMachine(game, tile["id"].Integer());
}

// A column keeps its number, which the sections go by.
Json ListedTiles(Game& game, JsonView columns) {
    Json listed = Json::Object();
    for (auto& [number, column] : columns.Entries()) {
        Json tiles = Json::Array();
        for (auto& [key, tile] : column.Entries())
            if (IsListed(game, tile)) tiles.Add(Json(tile));
        if (tiles.View().Count() > 0) listed.Set(number, std::move(tiles));
    }
    return listed;
}

void TellLobbies(Request& request, KeyValueObject& login) {
    Json facts(request.game.Facts("lobbies")), lobbies = Json::Array();
    for (auto& [key, given] : facts["lobbies"].Entries()) {
        Json lobby(given);
        lobby.Set("tiles_config", ListedTiles(request.game, given["tiles_config"]));
        lobbies.Add(std::move(lobby));
    }
    facts.Set("lobbies", std::move(lobbies));
    const KeyValueObject told = KeyValueObject::FromJson(facts);
    for (auto& [key, value] : told.Entries())
        login.Put(key, value);
}

void TellPromoBoxes(Request& request) {
    request.Answer(KeyValueObject::FromJson(request.game.Facts("lobbies")["promo_boxes"]));
}

const LoginPart login{TellLobbies, LoginPart::Early};
const Commands commands{{"GET_PROMO_BOXES", TellPromoBoxes}};

}

}
