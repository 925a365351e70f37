// Games at the duck shooter that features grant. A game is decided when it is granted, and paid once, when the client
// collects it. One that was left unplayed is sent again at the next login.
//
//     answer.Put("mini_game", KeyValueObject().Put("id", GrantMiniGame(request)).Put("iconUrl", MiniGameIcon(game)));
#pragma once

#include "server/core/Game.h"

namespace Server {

struct MiniGameTerms {
    int64_t Kind = 0;       // a "kind" of minigames.json; any other: left to chance
    double Multiplier = 0;  // 0: left to chance
    std::string Id;         // of NewMiniGameId, where the client had to know it before the game was won
    int64_t EndsAt = Never; // with an end it is a gift, which waits until then for the client to ask for it
};

// The id with which the client asks for the game.
std::string GrantMiniGame(Request& request, MiniGameTerms terms = {});
// Grants one and has the client play it at once: only between spins.
void SendMiniGame(Request& request, MiniGameTerms terms = {});

std::string NewMiniGameId(Game& game); // a number that no game has had
std::string MiniGameIcon(const Game& game);
bool IsMiniGameOpen(const Player& player, const std::string& id);

// An offer's extras, whose "mini_games" have as "game_id" the ids under which a purchase will grant them.
Json WithMiniGameIds(Request& request, const std::string& offer, JsonView extras);

}
