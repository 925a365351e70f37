/*
 * Keeps one table of choices by feature name in a record of the game: the "offer" order merges
 * into it, and Offers() reads it back.
 */
#include "server/core/Offers.h"

#include "server/core/Orders.h"

namespace Server {

namespace {

constexpr std::string_view Record = "offers";
using Choices = OrderedMap<std::string, bool>;

void Offer(OrderCall& call) {
    auto choices = call.game.Recall<Choices>(Record);
    // An order {"lottery": true} leaves an earlier choice for "royalchests" as it was.
    for (const auto& [feature, isOn] : FromJson<Choices>(call.parameters))
        choices[feature] = isOn;
    call.game.Remember(Record, choices);
    call.result = ToJson(choices);
}

const Orders orders{{"offer", Offer}};

}

bool Offers(Game& game, std::string_view feature) {
    const auto choices = game.Recall<Choices>(Record);
    const auto choice = choices.find(feature);
    return choice == choices.end() ? game.settings.offersFeatures : choice->second;
}

}
