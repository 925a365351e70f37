// The lobbies, with their machines and the player's favorites.
#include "server/core/Offers.h"
#include "server/features/room/Room.h"
#include "server/slots/Machines.h"

namespace Server {

namespace {

using MachineNames = std::vector<std::string>; // newest first

// Erasing first keeps a machine in the list only once, so playing an old favorite moves it to the
// front and pushes no other one out.
void AddFavorite(MachineNames& favorites, const std::string& machine) {
    constexpr std::size_t Most = 6;
    std::erase(favorites, machine);
    favorites.insert(favorites.begin(), machine);
    favorites.resize(std::min(favorites.size(), Most));
}

// Walks the kept list from oldest to newest, because each machine goes in at the front. With A, B
// kept and C, B in the other, adding B gives B, C and adding A gives A, B, C, so the kept
// favorites stay ahead in their own order.
void TakeFavorites(Merge&, MachineNames& kept, MachineNames& other) {
    std::for_each(kept.rbegin(), kept.rend(), [&](auto& machine) { AddFavorite(other, machine); });
    std::swap(kept, other);
}

const PlayerRecord<MachineNames> Favorites{"favorites", TakeFavorites};

// A slot that cannot be joined yet is announced.
Json ToldTile(Game& game, JsonView given) {
    Json tile(given);
    if (given["type"].Text("slot") == "slot" && !FindMachine(game, given["id"].Integer()))
        tile.Set("type", Json::Of("coming_soon"));
    return tile;
}

// Columns keep their numbers as keys. One whose tiles are all held back is left out, so the client
// gets no empty column.
Json ToldColumns(Game& game, JsonView columns) {
    Json told = Json::Object();
    for (auto& [number, column] : columns.Entries()) {
        Json tiles = Json::Array();
        for (auto& [key, tile] : column.Entries())
            if (!tile["provider"].Exists() || Offers(game, "providers")) tiles.Add(ToldTile(game, tile));
        if (tiles.View().Count() > 0) told.Set(number, std::move(tiles));
    }
    return told;
}

// The machines that were played last.
void NoteFavorite(Request& request, const Machine& machine, KeyValueObject&) {
    auto favorites = request.player.Recall(Favorites);
    AddFavorite(favorites, machine.name);
    request.player.Remember(Favorites, favorites);
}

void TellLobbies(Request& request, KeyValueObject& login) {
    Json facts(request.game.Facts("lobbies")), lobbies = Json::Array();
    // A lobby without configured tiles shows the player's favorites instead.
    for (auto& [key, given] : facts["lobbies"].Entries()) {
        Json lobby(given);
        if (given["tiles_config"].Count() > 0)
            lobby.Set("tiles_config", ToldColumns(request.game, given["tiles_config"]));
        else
            lobby.Set("favorites_machines", ToJson(request.player.Recall(Favorites)));
        lobbies.Add(std::move(lobby));
    }
    facts.Set("lobbies", std::move(lobbies));
    // All top-level entries of the facts go into the login answer, not just the lobbies, so a key
    // added there reaches the client too.
    const KeyValueObject told = KeyValueObject::FromJson(facts);
    for (auto& [key, value] : told.Entries())
        login.Put(key, value);
}

const LoginPart login{TellLobbies, LoginPart::Early};
const JoinPart join{NoteFavorite};

}

}
