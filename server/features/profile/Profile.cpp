/*
 * Answers logins and profile requests, and keeps the players' switches, custom parameters and
 * tester mark. ShortProfile is the common base: LogIn puts it into its answer, FullProfile adds
 * the player page and the tiers, and whatever features add through ProfilePart shows in both.
 * LogIn also stores a reading of the clock, which AtLatest later compares with the present one.
 */
#include "server/features/profile/Profile.h"

#include "server/core/Orders.h"
#include "server/core/Schedule.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/profile/PlayerPage.h"
#include "server/features/profile/Progress.h"

namespace Server {

namespace {

// Name and standard value of each switch. UpdatePreferences accepts only these names and
// Preferences tells only these, so a new switch has to be entered here.
constexpr std::pair<std::string_view, bool> DefaultPreferences[] = {
    {"sound", true},           {"music", true},      {"full_screen", true}, {"speed_up_spins", false},
    {"promotions_push", true}, {"bonus_push", true}, {"vibrations", true},
};
const PlayerRecord<OrderedMap<std::string, Json>> CustomParameters{"custom_parameters", TakeLarger};
const PlayerRecord<bool> Tester{"is_tester", TakeNothing};
const PlayerRecord<int64_t> MadeUpTime{"made_up_time", TakeNothing};

KeyValueObject Tier(JsonView tier) {
    return KeyValueObject()
        .Put("id", tier["id"].Integer())
        .Put("name", tier["name"].Text())
        .Put("vipPoints", tier["vipPoints"].Integer());
}

// {"update_required": 1}: what every login is told from now on.
struct ForcedLogin {
    KeyValueObject news;
};
// Each order replaces the one before, so an order without parameters ends the forced news.
void ForceLogin(OrderCall& call) {
    call.game.Shared<ForcedLogin>().news = KeyValueObject::FromJson(call.parameters);
}

// {"on": true}: from their next login on, the app shows its testers' tools to everybody who is there.
void MakeTester(OrderCall& call) {
    call.game.ActForEverybodyThere(
        [&](Request& request) { SetTester(request.player, call.parameters["on"].Bool(true)); });
}

// The value means nothing alone; what counts is how far it has moved between two readings, one at
// login and one in AtLatest.
int64_t MadeUpNow(const Clock& clock) {
    return clock.Lead() - clock.Skipped();
}

void LogIn(Request& request) {
    auto [game, player] = std::tie(request.game, request.player);
    JsonView economy = game.Facts("economy");
    KeyValueObject answer;
    answer.Put("auth_token", request.visitor.token)
        .Put("profile", ShortProfile(game, player))
        .Put("preferences", Preferences(player))
        .Put("settings",
             KeyValueObject()
                 .Put("machine_jackpot_poll_interval_sec", 30)
                 .Put("bonus_facebook_signup_coins", HadSignUpBonus(player) ? 0 : economy["facebookBonus"].Number())
                 .Put("min_load_time", 1)
                 .Put("automatic_autoplay_delay", 1));
    // Left out altogether for a player who is at no machine.
    if (player.Machine) answer.Put("room", KeyValueObject().Put("slotId", player.Machine));
    LoginPart::RunAll(request, answer);
    // Only after the login parts: one that asks AtLatest must still find the reading of the login
    // before, or the difference would be 0.
    player.Remember(MadeUpTime, MadeUpNow(game.clock));
    // Put in last, after the features have had their turn.
    for (auto& [key, value] : game.Shared<ForcedLogin>().news.Entries())
        answer.Put(key, value);
    request.Answer(std::move(answer));
}

void TellProfile(Request& request) {
    request.Answer(FullProfile(request.game, request.player));
}

void UpdatePreferences(Request& request) {
    // Anything that is not a known name with a true or false value is passed over, and switches
    // that are not mentioned keep their state.
    for (auto [name, standard] : DefaultPreferences)
        if (auto* chosen = request.parameters.Get<bool>(name)) request.player.Preferences[name] = *chosen;
}

void UpdateCustomParameter(Request& request) {
    constexpr std::size_t MostParameters = 100, MostBytes = 1000;
    auto kept = request.player.Recall(CustomParameters);
    const Json given = request.parameters.ToJson();
    const std::string name(given["custom_param"].Text());
    // The limit is on all parameters of the request written as JSON, not on the value alone.
    if (name.empty() || !given["custom_value"].Exists() || given.View().Write().size() > MostBytes) return;
    // With 100 names kept, a new one is ignored, but those already there can still be changed.
    if (kept.size() < MostParameters || kept.contains(name)) kept[name] = Json(given["custom_value"]);
    request.player.Remember(CustomParameters, kept);
}

// Taken note of, and nothing to say.
void TakeNote(Request&) {}

const Orders orders{{"login", ForceLogin}, {"tester", MakeTester}};
const Commands commands{
    {"ZONE_LOGIN", LogIn},
    {"GET_USER_PROFILE", TellProfile},
    {"UPDATE_USER_PREFERENCES", UpdatePreferences},
    {"UPDATE_CUSTOM_PARAM", UpdateCustomParameter},
    {"BI_ACTION_EVENT", TakeNote},
};

}

// In the highest tier "t" and "next" are the same, because TiersOf has nothing further to give.
KeyValueObject FullProfile(Game& game, const Player& player) {
    const Tiers tiers = TiersOf(game, player);
    return WithPlayerPage(game, player, ShortProfile(game, player))
        .Put("email", player.Email)
        .Put("hi_w", player.HighestWin)
        .Put("tier",
             KeyValueObject().Put("t", Tier(tiers.current)).Put("next", Tier(tiers.next)).Put("vip", player.VipPoints))
        .Put("ts", game.Now());
}

KeyValueObject ShortProfile(Game& game, const Player& player) {
    auto profile = KeyValueObject()
                       .Put("name", player.Name)
                       .Put("avatarId", player.AvatarId)
                       .Put("email_address", player.Email)
                       .Put("cash", double(player.Coins))
                       .Put("gems", player.Gems)
                       .Put("lvl", player.Level)
                       .Put("is_test_user", IsTester(player))
                       .Put("xp_percentage", XpPercentage(game, player));
    // Runs last, so the features find the common fields already filled in.
    ProfilePart::RunAll(game, player, profile);
    return profile;
}

KeyValueObject Preferences(const Player& player) {
    KeyValueObject preferences;
    for (auto [name, standard] : DefaultPreferences) {
        auto chosen = player.Preferences.find(name);
        // The standard is looked up each time and not stored, so a changed standard reaches all
        // who never touched the switch.
        preferences.Put(name, chosen == player.Preferences.end() ? standard : chosen->second);
    }
    return preferences;
}

Face FaceOf(Game& game, int64_t player) {
    const auto now = PlayerNow(game, player);
    // Only the name is given here, so the avatar is the 1 that Face starts with.
    if (!now) return {"Former player"};
    const Player found = game.players.Load(*now);
    return {found.Name, found.AvatarId};
}

// If the reading has moved by 300 since login, a time of 1000 becomes 1600, or the present if that
// comes first: 1200 when it is 1200 now. The result is never before the given time, so one that
// lies in the future comes back unchanged.
int64_t AtLatest(const Request& request, int64_t time) {
    const int64_t seen = std::abs(MadeUpNow(request.game.clock) - request.player.Recall(MadeUpTime));
    return std::max(time, std::min(time + 2 * seen, request.game.Now())); // it was wrong by more than could be seen
}

void SetTester(Player& player, bool isTester) {
    player.Remember(Tester, isTester);
}

bool IsTester(const Player& player) {
    return player.Recall(Tester);
}

}
