// The tutorials that a player has still to see: those of tutorials.json, until the client says it is through with one.
#include "server/core/Offers.h"
#include "server/features/bonuscodes/BonusCodes.h"

namespace Server {

namespace {

constexpr std::string_view Feature = "tutorials";
using Seen = OrderedMap<std::string, bool>; // by id, those that were listed: whether they are over

// Who has seen one in either game does not see it again. A bonus that still waited there is paid.
void TakeSeen(Merge& merge, Seen& seen, Seen& other) {
    AddUp(merge, seen, other);
    merge.owed.push_back([seen](Request& request) {
        for (auto& [id, isOver] : seen)
            if (isOver) request.player.Coins += TakeBonus(request.player, id);
    });
}

const PlayerRecord<Seen> Kept{Feature, TakeSeen};

// The game does not start before it has them. A bonus is promised once, and is named until it is collected.
void TellTutorials(Request& request, KeyValueObject&) {
    auto seen = request.player.Recall(Kept);
    Json open = Json::Array(), list = Json::Object();
    for (auto& [none, tutorial] : request.game.Facts("tutorials")["tutorials"].Entries()) {
        const std::string id(tutorial["uuid"].Text());
        if (!Offers(request.game, Feature)) break;
        const int64_t coins = tutorial["b_coins"].Integer();
        if (!seen.contains(id) && coins > 0) PromiseBonus(request.player, id, coins);
        if (seen[id]) continue;
        Json told(tutorial);
        told.Set("b_coins", Json::Of(PromisedBonus(request.player, id)));
        open.Add(std::move(told));
    }
    request.player.Remember(Kept, seen);
    list.Set("tutorials", std::move(open));
    request.Push("GET_TUTORIALS", KeyValueObject::FromJson(list));
}

void SkipTutorial(Request& request) {
    auto seen = request.player.Recall(Kept);
    if (auto tutorial = seen.find(request.Text("uuid")); tutorial != seen.end()) tutorial->second = true;
    request.player.Remember(Kept, seen);
}

const LoginPart login{TellTutorials};
const Commands commands{{"SKIP_TUTORIAL", SkipTutorial}};

}

}
