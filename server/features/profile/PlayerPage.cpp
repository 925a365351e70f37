/*
 * Keeps what players tell about themselves together with totals of their spins, and adds both to a
 * profile. CountSpin and EditProfile each recall the record, change their copy and remember it;
 * WithPlayerPage only reads it. Name, avatar and email belong to the Player itself and are not in
 * the record. The commands that delete an account are here as well.
 */
#include "server/features/profile/PlayerPage.h"

#include "server/features/profile/Profile.h"
#include "server/features/room/Room.h"

#include <chrono>
#include <cstdio>

namespace Server {

// Gender, Country and BirthDate stay empty until EditProfile accepts a value.
struct PlayerPage {
    std::string Gender, Country, BirthDate;
    OrderedMap<std::string, int64_t> Spins; // by machine
    int64_t Won = 0, BigWins = 0, FreeSpins = 0;
};
JSON_FIELDS(PlayerPage, JSON_KEYS(PlayerPage, Gender, Country, BirthDate, Spins, Won, BigWins, FreeSpins))

namespace {

using namespace std::chrono;

const PlayerRecord<PlayerPage> Kept{"profile", AddUp};
constexpr std::size_t LongestName = 80, LongestCountry = 80, LongestEmail = 254; // bytes
constexpr int64_t Day = 86400, SpinsForFavorite = 10, Unknown = -1;
constexpr int BigWinType = 3;

// Takes only the full form such as "2001-02-03". The length is checked because sscanf would also
// accept "2001-2-3", and ok() turns down days that do not exist, such as "2001-02-30".
std::optional<year_month_day> DateOf(const std::string& text) {
    int y = 0;
    unsigned m = 0, d = 0;
    if (text.size() != 10 || std::sscanf(text.c_str(), "%4d-%2u-%2u", &y, &m, &d) != 3) return {};
    const year_month_day date{year(y), month(m), day(d)};
    return date.ok() ? std::optional(date) : std::nullopt;
}

// Who was born on the 29th of February celebrates on the 1st of March in other years.
int64_t DaysToBirthday(Game& game, const std::string& birthDate) {
    const auto born = DateOf(birthDate);
    if (!born) return Unknown;
    const sys_days today{days(game.Now() / Day)};
    // For a day that the month lacks, sys_days counts on from the first of the month, which is how
    // 29 February turns into 1 March.
    auto in = [&](year when) { return (sys_days(when / born->month() / born->day()) - today).count(); };
    const year now = year_month_day(today).year();
    // 0 on the day itself. For a birthday two days ago the count is -2, so next year's is taken:
    // 363, or 364 with a leap day between.
    return in(now) >= 0 ? in(now) : in(now + years(1));
}

// "MoonVault" is told as "Moon Vault".
std::string Favorite(const PlayerPage& page) {
    std::string_view favorite;
    // One less than needed, so that the comparison below lets a machine in from 10 spins on. Among
    // equals the first in the record stays, and with none the result is empty.
    int64_t most = SpinsForFavorite - 1;
    for (auto& [machine, spins] : page.Spins)
        if (spins > most) std::tie(favorite, most) = std::pair(std::string_view(machine), spins);
    std::string words;
    for (char letter : favorite)
        words.append(!words.empty() && std::isupper(letter) ? " " : "").push_back(letter);
    return words;
}

KeyValueArray Stats(const PlayerPage& page) {
    int64_t spins = 0;
    for (auto& [machine, count] : page.Spins)
        spins += count;
    auto stat = [](std::string_view title, int64_t value) {
        return KeyValueObject().Put("title", title).Put("value", std::to_string(value));
    };
    return {stat("Spins", spins), stat("Coins won", page.Won), stat("Big wins", page.BigWins),
            stat("Free spins", page.FreeSpins)};
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    auto page = request.player.Recall(Kept);
    // Adds 1 or 0. A spin without a bet counts neither as a spin nor as a big win, but what it
    // wins is still added to Won.
    page.Spins[spin.machine.name] += spin.bet > 0;
    page.BigWins += spin.bet > 0 && spin.winType >= BigWinType;
    page.Won += spin.win;
    page.FreeSpins += spin.freeSpins;
    request.player.Remember(Kept, page);
}

// Others read these: no tags, no line breaks.
bool IsPlain(std::string_view text, std::size_t longest) {
    // The first test turns down empty text and text of spaces alone. Characters are compared as
    // unsigned, or the bytes of accented letters could be negative and pass for control
    // characters.
    return text.find_first_not_of(' ') != text.npos && text.size() <= longest &&
           std::ranges::none_of(text, [](unsigned char c) { return c < ' ' || c == '<' || c == '>'; });
}

// What is not acceptable stays as it was.
void EditProfile(Request& request) {
    // The lowest and highest avatar accepted, both included.
    constexpr int64_t FacebookAvatar = -1, LastAvatar = 999;
    Player& player = request.player;
    auto page = player.Recall(Kept);
    // Each field is judged on its own, so one that is turned down does not hold back the others.
    // Empty text passes none of these checks, so it cannot clear a name, country or birth date.
    if (auto name = request.Text("name"); IsPlain(name, LongestName)) player.Name = name;
    if (auto country = request.Text("country"); IsPlain(country, LongestCountry)) page.Country = country;
    if (auto date = request.Text("b_day"); DateOf(date)) page.BirthDate = date;
    if (auto gender = request.Text("gender"); gender == "male" || gender == "female" || gender == "unknown")
        page.Gender = gender;
    if (auto avatar = request.Number("avatar_id", player.AvatarId); avatar >= FacebookAvatar && avatar <= LastAvatar)
        player.AvatarId = int(avatar);
    player.Remember(Kept, page);
}

void TakeUserEmail(Request& request) {
    TakeEmail(request.player, request.Text("email"));
}

// Standing up and the farewells come first, while the account still exists. After the deletion the
// alarms of the player in memory are dropped and the visitor is cut loose from the number.
void DeleteAccount(Request& request) {
    StandUp(request);
    FarewellPart::RunAll(request);
    request.game.players.Delete(request.player.Id);
    request.player.Alarms.clear();
    request.visitor.player = 0;
}

const SpinPart countsSpins{CountSpin};
const Commands commands{
    {"EDIT_PROFILE", EditProfile},
    {"SEND_USER_EMAIL", TakeUserEmail},
    {"DELETE_USER_ACCOUNT", DeleteAccount},
    {"DELETE_PLAYER_DATA", ForTesters<DeleteAccount>},
};

}

bool TakeEmail(Player& player, const std::string& email) {
    if (!IsPlain(email, LongestEmail) || email.find('@') == email.npos) return false;
    player.Email = email;
    return true;
}

// Whole days are counted, so 47 hours after the start "created_days" is 1. Without a birth date
// "b_day" is -1 and "b_date" empty.
KeyValueObject WithPlayerPage(Game& game, const Player& player, KeyValueObject profile) {
    const auto page = player.Recall(Kept);
    return profile.Put("stats", Stats(page))
        .Put("additional_info", KeyValueObject()
                                    .Put("created_days", (game.Now() - player.CreatedAt) / Day)
                                    .Put("b_day", DaysToBirthday(game, page.BirthDate))
                                    .Put("b_date", page.BirthDate)
                                    .Put("gender", page.Gender)
                                    .Put("country", page.Country)
                                    .Put("email", player.Email)
                                    .Put("fav_machine", Favorite(page)));
}

}
