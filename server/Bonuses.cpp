// Coins that come with time, and what the client asks for at its start.
#include "server/core/Game.h"

namespace Server {

namespace {

// Asked again before its time, it pays nothing and tells how long it takes.
void PayHourlyBonus(Request& request) {
    // The tie holds references, so what is changed here changes the request's own player, whom
    // Game::Run stores once the handler has returned.
    auto [game, player] = std::tie(request.game, request.player);
    JsonView bonus = game.Facts("economy")["hourlyBonus"];
    int64_t coins = 0;
    // The very second in HourlyBonusAt already counts as due. Asked before it, coins stay 0 and
    // neither the time nor the step moves.
    if (game.Now() >= player.HourlyBonusAt) {
        // The step is an index into the list of amounts and must be read before it moves on below.
        coins = bonus["coins"][std::size_t(player.HourlyBonusStep)].Integer();
        player.Coins += coins;
        // Counted from now and not from when it was due, so somebody who comes late gets one bonus
        // and not several.
        player.HourlyBonusAt = game.Now() + bonus["seconds"].Integer();
        // With three amounts the step goes 0, 1, 2 and then 0 again. The list needs at least one
        // amount, as its length is the divisor.
        player.HourlyBonusStep = (player.HourlyBonusStep + 1) % int(bonus["coins"].Count());
    }
    // After a payment these are the whole wait and the step of the next bonus, since both have
    // moved on by now.
    request.Answer(KeyValueObject()
                       .Put("coinBonus", coins)
                       .Put("timeToNextBonus", game.SecondsUntil(player.HourlyBonusAt))
                       .Put("hb_count", player.HourlyBonusStep));
}

void PayStoreBonus(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    JsonView bonus = game.Facts("economy")["storeBonus"];
    int64_t coins = 0;
    // Works as the hourly bonus does, but with one fixed amount and no steps.
    if (game.Now() >= player.StoreBonusAt) {
        coins = bonus["coins"].Integer();
        player.Coins += coins;
        player.StoreBonusAt = game.Now() + bonus["seconds"].Integer();
    }
    request.Answer(KeyValueObject()
                       .Put("coinBonus", double(coins))
                       .Put("totalCoins", double(player.Coins))
                       .Put("bonusTimeLeft", game.SecondsUntil(player.StoreBonusAt)));
}

void TellStoreItems(Request& request) {
    request.Answer(KeyValueObject::FromJson(request.game.Facts("store"))
                       .Put("storeBonus", request.game.Facts("economy")["storeBonus"]["coins"].Number())
                       .Put("bonusTimeLeft", request.game.SecondsUntil(request.player.StoreBonusAt)));
}

// Bonuses that were promised under a key, until they are collected.
constexpr std::string_view Promised = "promised_bonuses";

void PayPromisedBonus(Request& request) {
    // This is a copy. Erasing from it changes nothing for the player until Remember writes it
    // back.
    auto promised = request.player.Recall<OrderedMap<std::string, int64_t>>(Promised);
    auto bonus = promised.find(request.Text("key"));
    // A key that was never promised and one that is already collected look the same here.
    if (bonus == promised.end()) return request.Answer(KeyValueObject().Put("success", false));
    // Read before the erase, after which the iterator is no longer valid.
    const int64_t coins = bonus->second;
    promised.erase(bonus);
    request.player.Remember(Promised, promised);
    request.player.Coins += coins;
    request.Answer(KeyValueObject()
                       .Put("success", true)
                       .Put("balance", double(request.player.Coins))
                       .Put("bonus_coins", double(coins)));
}

void TellRateUsBonus(Request& request) {
    request.Answer(KeyValueObject().Put("rate_us_bonus", request.game.Facts("economy")["rateUsBonus"].Integer()));
}

void TellPopups(Request& request) {
    request.Answer(KeyValueObject().Put("popups", KeyValueArray()).Put("trigger", request.Text("trigger")));
}

void TellPromoBoxes(Request& request) {
    request.Answer(KeyValueObject::FromJson(request.game.Facts("lobbies")["promo_boxes"]));
}

void TellThemes(Request& request) {
    request.Answer();
}

void TellMissions(Request& request) {
    request.Answer(KeyValueObject().Put("dailyRushInfo", KeyValueObject()));
}

void TellChaserBonus(Request& request) {
    request.Answer(KeyValueObject().Put("chaserBonusInfo", KeyValueObject()));
}

// The game does not start before it has them.
void TellTutorials(Request& request, KeyValueObject&) {
    // It goes out as a message of its own, so the login's answer, the second parameter, is left as
    // it is.
    request.Push("GET_TUTORIALS", KeyValueObject().Put("tutorials", KeyValueArray()));
}

void TellTexts(Request& request) {
    // A language without texts of its own gets the English ones. They are sent as one string of
    // JSON, not as nested values.
    JsonView texts = request.game.Facts("localization"), own = texts[request.Text("language_code")];
    request.Answer(KeyValueObject().Put("localization_data", (own.Exists() ? own : texts["en"]).Write()));
}

// Building this enters the names in the table that Commands::Run searches. A name that is already
// there makes it throw.
const Commands commands{
    {"COLLECT_HOURLY_BONUS", PayHourlyBonus}, {"COLLECT_STORE_BONUS", PayStoreBonus},
    {"GET_STORE_ITEMS", TellStoreItems},      {"COLLECT_BONUS", PayPromisedBonus},
    {"GET_RATE_US_BONUS", TellRateUsBonus},   {"GET_POPUPS", TellPopups},
    {"GET_PROMO_BOXES", TellPromoBoxes},      {"GET_FEATURES_THEMES", TellThemes},
    {"GET_DAILY_RUSH_INFO", TellMissions},    {"GET_CHASER_BONUS_INFO", TellChaserBonus},
    {"GET_LOCALIZATION", TellTexts},
};
const LoginPart tutorials{TellTutorials};

}

}
