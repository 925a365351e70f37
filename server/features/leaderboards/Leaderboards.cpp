// The daily and the weekly board, on which the players meet the rivals of leaderboards.json. Each end starts the next.
//
//     curl localhost:PORT/control/leaderboard -d '{"type": "DAILY", "place": 3}'    or "score"; "rivals": so many
//     curl localhost:PORT/control/finishLeaderboard -d '{"type": "WEEKLY"}'
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/features/accounts/Accounts.h"
#include "server/features/profile/Profile.h"
#include "server/features/room/Company.h"
#include "server/slots/Machines.h"

#include <cmath>

namespace Server {

// A stored running board has its players' ids in Player. SeenBy moves the ids of everybody but the
// viewer to OtherPlayer, so in a list made for one player a Player other than 0 marks the own
// entry.
struct Competitor {
    int64_t Player = 0, OtherPlayer = 0; // both 0: a rival, of this name
    std::string Name;
    int64_t Avatar = 1, Score = 0;
    int64_t Place = 0;
};
JSON_FIELDS(Competitor, JSON_KEYS(Competitor, Player, OtherPlayer, Name, Avatar, Score, Place))

struct Leaderboard {
    // Rounds count from 1. A Round of 0 is what a missing record gives, and Running and RecordOf
    // take it as "no such board".
    int64_t Round = 0, Rivals = 0, StartedAt = 0;
    std::vector<Competitor> Players; // of a board that has ended: everybody, by place
};
JSON_FIELDS(Leaderboard, JSON_KEYS(Leaderboard, Round, Rivals, StartedAt, Players))

// What a player has to do with the boards of one type.
struct BoardRecord {
    int64_t Round = 0, ToldPlace = 0;             // of the last board scored on, and a prized one; 0: none
    std::vector<std::vector<Competitor>> Results; // not yet taken, oldest first
};
JSON_FIELDS(BoardRecord, JSON_KEYS(BoardRecord, Round, ToldPlace, Results))

namespace {

constexpr std::string_view Feature = "leaderboards";
// Time is counted from a Thursday, the first day of 1970, so four days more bring the weekly end
// to a Monday.
constexpr int64_t PrizedPlaces = 10, LookAround = 5 * Minute, ToMonday = 4 * Day;

struct BoardType {
    std::string_view name;
    int64_t period;
    // The first end after the given time.
    int64_t (*end)(Game&, int64_t after);

    // The running board lies under "leaderboards.DAILY" and the ended round 7 under
    // "leaderboards.DAILY.7". The dot at the end of the prefix in ForgetEnded keeps the running
    // board out of its review.
    std::string Key() const { return fmt::format("{}.{}", Feature, name); }
    std::string KeyOfEnded(int64_t round) const { return fmt::format("{}.{}", Key(), round); }
    JsonView Facts(Game& game) const { return game.Facts("leaderboards")["boards"][name]; }
};
constexpr BoardType Daily{"DAILY", Day, Every<Day>}, Weekly{"WEEKLY", Week, Every<Week, ToMonday>};
constexpr BoardType BoardTypes[] = {Daily, Weekly};

// Some commands write "_LEADERBOARD_KEY" behind it.
const BoardType& TypeNamed(std::string_view name) {
    // Whatever does not begin with "WEEKLY" is taken as daily, a missing type too.
    return name.starts_with(Weekly.name) ? Weekly : Daily;
}

Leaderboard Fresh(Game& game, int64_t round, int64_t start) {
    return {.Round = round, .Rivals = game.Facts("leaderboards")["rivals"].Integer(), .StartedAt = start};
}

Leaderboard Running(Game& game, const BoardType& type) {
    const auto board = game.Recall<Leaderboard>(type.Key());
    // Until somebody scores or a setting is changed, no first board is stored. It is then made up
    // anew on each call, with the last regular turn as its start: asked at 15:00, a daily board
    // began at 0:00. Every call thus gets the same rivals with scores that fit together.
    if (board.Round > 0) return board;
    return Fresh(game, 1, type.end(game, game.Now()) - type.period);
}

JsonView MissionOf(Game& game, const BoardType& type, const Leaderboard& board) {
    const JsonView turns = type.Facts(game)["missions"];
    // The missions take turns by round: with 3 of them, rounds 1, 2 and 3 use indexes 0, 1 and 2,
    // and round 4 uses 0 again.
    return game.Facts("leaderboards")["missions"][turns[std::size_t(board.Round - 1) % turns.Count()].Text()];
}

// --- standings

// From 0 to 1, always the same for one trait of one rival on one board.
double Trait(const BoardType& type, const Leaderboard& board, int64_t rival, int trait) {
    // Gives round, rival, trait and type a number of their own. The factor 8 leaves room for
    // traits 0 to 7; a trait of 8 would be the next rival's trait 0.
    uint64_t bits = uint64_t(((board.Round * 1'000'003 + rival) * 8 + trait) + type.period * 7919);
    for (uint64_t factor : {0x9e3779b97f4a7c15u, 0xbf58476d1ce4e5b9u, 0x94d049bb133111ebu})
        bits = (bits ^ bits >> 31) * factor;
    // Keeps the upper 53 bits, as many as a double holds exactly, so the result stays below 1.
    return double(bits >> 11) / double(uint64_t(1) << 53);
}

// Each plays for a part of every few minutes, so the time alone tells a rival's score.
std::vector<Competitor> RivalsOn(Game& game, const BoardType& type, const Leaderboard& board) {
    const JsonView facts = game.Facts("leaderboards"), inRooms = game.Facts("room")["players"], others = facts["names"];
    // The head start lets rivals have points already when a board has just begun.
    const double seconds = double(game.Now() - board.StartedAt) + facts["headStart"].Number();
    const double keenest = type.Facts(game)["keenest"].Number(), fall = facts["fall"].Number(),
                 secondsASpin = facts["secondsASpin"].Number(), aSpin = MissionOf(game, type, board)["aSpin"].Number();
    const std::size_t names = inRooms.Count() + others.Count();
    std::vector<Competitor> rivals;
    for (int64_t i = 0; i < board.Rivals; ++i) {
        auto trait = [&](int which) { return Trait(type, board, i, which); };
        // The part of its time that a rival plays. With a "fall" below 1, rival 0 is the keenest
        // and each further one plays less; the 0.01 keeps the last ones from standing still.
        const double share = keenest * (std::pow(fall, double(i)) + 0.01) * (0.85 + 0.3 * trait(0));
        // A cycle lasts from 240 to 1140 seconds. The shift by a part of it keeps the rivals from
        // starting and pausing together.
        const double cycle = 240 + 900 * trait(1), time = seconds + cycle * trait(2);
        // Full cycles count with their played part, and the present one with what has passed of
        // it, up to that part. With a cycle of 600, a share of 0.25 and a time of 1300, that is 2
        // * 150 + min(100, 150) = 400 seconds.
        const double played =
            std::floor(time / cycle) * share * cycle + std::min(std::fmod(time, cycle), share * cycle);
        // Steps of 7 through the names give different ones until all are used, provided that the
        // count of names is not a multiple of 7. After that, the number added below tells rivals
        // of the same name apart.
        const std::size_t who = std::size_t(i * 7 + board.Round * 5 + type.period / Day) % names;
        const bool isInRooms = who < inRooms.Count();
        std::string name(isInRooms ? inRooms[who]["name"].Text() : others[who - inRooms.Count()].Text());
        if (std::size_t(i) >= names) name += fmt::format(" {}", std::size_t(i) / names + 1);
        // A name from the leaderboards' own list has no avatar, so it borrows one from the players
        // in the rooms.
        rivals.push_back({.Name = std::move(name),
                          .Avatar = inRooms[isInRooms ? who : std::size_t(i) % inRooms.Count()]["avatar"].Integer(),
                          .Score = int64_t(std::floor(played / secondsASpin) * aSpin * (0.9 + 0.2 * trait(3)))});
    }
    return rivals;
}

std::vector<Competitor> Standings(Game& game, const BoardType& type, const Leaderboard& board) {
    std::vector<Competitor> all = RivalsOn(game, type, board);
    all.insert(all.end(), board.Players.begin(), board.Players.end());
    // Stable, so on equal scores rivals stand before players, and players in the order in which
    // they came onto the board. There are no shared places.
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.Score > b.Score; });
    for (std::size_t i = 0; i < all.size(); ++i)
        all[i].Place = int64_t(i) + 1;
    return all;
}

// Adds an entry with score 0 to the board at hand if there is none; it lasts only if the caller
// stores the board. The reference points into the vector and must not be used after another entry
// is added or erased.
Competitor& EntryOf(Leaderboard& board, const Player& player) {
    auto found =
        std::find_if(board.Players.begin(), board.Players.end(), [&](auto& it) { return it.Player == player.Id; });
    return found != board.Players.end() ? *found : board.Players.emplace_back(Competitor{.Player = player.Id});
}

// The prized places and the player's own.
std::vector<Competitor> SeenBy(const Player& player, std::vector<Competitor> standings) {
    // Goes by Place, so the standings must have their places already.
    std::erase_if(standings, [&](auto& entry) { return entry.Place > PrizedPlaces && entry.Player != player.Id; });
    for (Competitor& entry : standings)
        if (entry.Player != player.Id) entry.OtherPlayer = std::exchange(entry.Player, 0);
    return standings;
}

// Wants a list from SeenBy. In plain standings it would find the first player of all instead of
// the own one. Without an own entry the result is Never, for which PrizeFor gives 0.
int64_t OwnPlace(const std::vector<Competitor>& seen) {
    const auto own = std::find_if(seen.begin(), seen.end(), [](auto& entry) { return entry.Player != 0; });
    return own == seen.end() ? Never : own->Place;
}

int64_t PrizeFor(Game& game, const BoardType& type, int64_t place) {
    // Places 4 to 10 share the fourth prize: place 7 gives min(7, 4) - 1, which is index 3. Places
    // count from 1.
    return place > PrizedPlaces ? 0
                                : type.Facts(game)["prizes"][std::size_t(std::min<int64_t>(place, 4) - 1)].Integer();
}

KeyValueObject Told(Game& game, const BoardType& type, const std::vector<Competitor>& seen) {
    KeyValueArray entries;
    for (const Competitor& entry : seen) {
        // At most one of the two ids is set, so the larger is the one that counts. Players' names
        // and avatars are looked up now, even for a board that ended long ago; a rival has just
        // what its entry holds.
        const int64_t player = std::max(entry.Player, entry.OtherPlayer);
        const Face face = player ? FaceOf(game, player) : Face{entry.Name, entry.Avatar};
        entries.push_back(KeyValueObject()
                              .Put("position", entry.Place)
                              .Put("name", face.name)
                              .Put("avatar_id", face.avatar)
                              .Put("score", double(entry.Score))
                              .Put("is_current_user", entry.Player != 0));
    }
    return KeyValueObject()
        .Put("entries", std::move(entries))
        .Put("first_prize", double(PrizeFor(game, type, 1)))
        .Put("second_prize", double(PrizeFor(game, type, 2)))
        .Put("third_prize", double(PrizeFor(game, type, 3)))
        .Put("other_prize", double(PrizeFor(game, type, 4)));
}

KeyValueObject ToldRunning(Request& request, const BoardType& type) {
    Game& game = request.game;
    Leaderboard board = Running(game, type);
    EntryOf(board, request.player); // who has not scored yet stands last
    const JsonView mission = MissionOf(game, type, board);
    // The own entry was added to a copy of the board, so looking at the boards does not put
    // anybody on them.
    return Told(game, type, SeenBy(request.player, Standings(game, type, board)))
        .Put("mission_type", std::string(mission["type"].Text()))
        .Put("mission_description", std::string(mission["text"].Text()))
        .Put("time_left", game.SecondsUntil(type.end(game, game.Now())) * 1000);
}

void TellBoards(Request& request) {
    request.Answer(KeyValueObject()
                       .Put("daily_board", ToldRunning(request, Daily))
                       .Put("weekly_board", ToldRunning(request, Weekly)));
}

// --- the end of a board

BoardRecord RecordOf(Game& game, const Player& player, const BoardType& type);

// Brings a guest's boards into the account. Both records go through RecordOf first, so that ended
// boards have become results and a Round that is left means the running board. Results of both are
// kept, the guest's first.
void JoinScores(Merge& merge, BoardRecord& record, BoardRecord& other) {
    const BoardType& type = TypeNamed(merge.which);
    record = RecordOf(merge.game, merge.guest, type);
    other = RecordOf(merge.game, merge.account, type);
    record.Results.insert(record.Results.end(), other.Results.begin(), other.Results.end());
    // The guest has no score on the running board, so the account's entry there can stay as it is.
    if (record.Round == 0) {
        std::tie(record.Round, record.ToldPlace) = std::tie(other.Round, other.ToldPlace);
        return;
    }
    Leaderboard board = Running(merge.game, type);
    // Copied as a number before the guest's entry is erased. A guest with 300 and an account with
    // 500 end as one entry with 800.
    const int64_t score = EntryOf(board, merge.guest).Score;
    std::erase_if(board.Players, [&](auto& entry) { return entry.Player == merge.guest.Id; });
    EntryOf(board, merge.account).Score += score;
    merge.game.Remember(type.Key(), board);
}

const PlayerRecord<BoardRecord> Kept{"leaderboards.", JoinScores}; // one for each type, by its name

// With the result of the board on which the player scored last, if that has ended meanwhile.
BoardRecord RecordOf(Game& game, const Player& player, const BoardType& type) {
    // Changes nothing that is stored. Until a caller remembers the record, each call finds the
    // ended board again and adds its result anew, so a result cannot be lost by just telling it.
    auto record = player.Recall(Kept, type.name);
    if (record.Round == 0) return record;
    // Nothing under this key means that the board is still running, and the record stays as it is.
    const auto ended = game.Recall<Leaderboard>(type.KeyOfEnded(record.Round));
    if (ended.Round == 0) return record;
    record.Results.push_back(SeenBy(player, ended.Players));
    // The result is in the record now; a Round that stayed would add it once more on the next
    // call.
    record.Round = record.ToldPlace = 0;
    return record;
}

void TellResult(Request& request, const BoardType& type) {
    const BoardRecord record = RecordOf(request.game, request.player, type);
    // Tells the oldest result alone. TakeResult calls this again once that one is taken, and so
    // the next follows.
    if (record.Results.empty()) return;
    request.Push("GET_LEADERBOARD_SUMMARY",
                 Told(request.game, type, record.Results.front()).Put("type", std::string(type.name)));
}

// An ended board stays until all who were on it have its result.
void ForgetEnded(Game& game, const BoardType& type) {
    // Looks at the stored record and not through RecordOf, which would already have cleared the
    // Round. As long as one player's record still names this round, the board is needed to make
    // that player's result.
    game.Review<Leaderboard>(type.Key() + ".", [&](const Leaderboard& board) {
        return std::ranges::any_of(board.Players, [&](const Competitor& entry) {
            const auto player = PlayerNow(game, entry.Player);
            return player && game.players.Load(*player).Recall(Kept, type.name).Round == board.Round;
        });
    });
}

bool IsRival(Game& game, std::string_view name) {
    // The names in the rooms belong to rivals too, so they are asked for as well; otherwise
    // ForgetNames would take such a rival for a player.
    for (auto& [none, rival] : game.Facts("leaderboards")["names"].Entries())
        if (rival.Text() == name) return true;
    return IsCompanion(game, name);
}

// Older versions kept players' names, which do not tell whose they are. So all of them go with whoever leaves.
void ForgetNames(Request& farewell, std::vector<Competitor>& entries) {
    for (Competitor& entry : entries) {
        // An entry with neither id nor a rival's name is an old player's entry, and it is booked
        // on the one who leaves. With an id set, its name can go, because Told then asks for the
        // face by id.
        if (!entry.Player && !entry.OtherPlayer && !IsRival(farewell.game, entry.Name))
            entry.OtherPlayer = farewell.player.Id;
        if (entry.Player || entry.OtherPlayer) entry.Name.clear();
    }
}

void LeaveResults(Request& request) {
    // Results were copied into each player's own record, so clearing the boards alone would leave
    // the names there.
    request.game.ActForAllOthers(request, [&](Request& other) {
        for (const BoardType& type : BoardTypes) {
            auto record = other.player.Recall(Kept, type.name);
            if (record.Results.empty()) continue;
            for (auto& result : record.Results)
                ForgetNames(request, result);
            other.player.Remember(Kept, record, type.name);
        }
    });
}

// Who was behind moves up.
void LeaveBoards(Request& request) {
    const auto isOwn = [&](const Competitor& entry) {
        return entry.Player && PlayerNow(request.game, entry.Player) == request.player.Id; // also from before a merge
    };
    // Goes through the running and the ended boards alike. If place 3 leaves, place 4 becomes 3
    // and place 5 becomes 4. On a running board the places do not matter, as Standings gives them
    // out anew.
    request.game.Review<Leaderboard>(Feature, [&](Leaderboard& board) {
        int64_t left = 0;
        for (Competitor& entry : board.Players) // of a board that has ended, by place
            if (isOwn(entry))
                ++left;
            else
                entry.Place -= left;
        std::erase_if(board.Players, isOwn);
        ForgetNames(request, board.Players);
        return true;
    });
}

void End(Game& game, const BoardType& type) {
    // Clears away older rounds first, those whose results have been stored in the meantime.
    ForgetEnded(game, type);
    Leaderboard board = Running(game, type);
    // The next board replaces the running one under the same key, and its number goes on, so each
    // ended board has a key of its own. `board` still holds the old one for the lines below.
    game.Remember(type.Key(), Fresh(game, board.Round + 1, game.Now()));
    // Without players nobody would ask for the result, so a board with rivals alone leaves nothing
    // behind.
    if (board.Players.empty()) return;
    board.Players = Standings(game, type, board);
    // Rivals beyond the prized places are dropped, but every player stays, because SeenBy later
    // looks for the own entry here.
    std::erase_if(board.Players, [](auto& entry) { return entry.Place > PrizedPlaces && entry.Player == 0; });
    game.Remember(type.KeyOfEnded(board.Round), board);
}

void Finish(Game& game, const BoardType& type) {
    End(game, type);
    // Reaches those who are there now. The others are told at their next login by TellResults.
    game.ActForEverybodyThere([&](Request& request) { TellResult(request, type); });
}

void TakeResult(Request& request, bool withPrize) {
    const BoardType& type = TypeNamed(request.Text("type"));
    BoardRecord record = RecordOf(request.game, request.player, type);
    const int64_t prize = record.Results.empty() ? 0 : PrizeFor(request.game, type, OwnPlace(record.Results.front()));
    // A result is taken only by the command that fits it: claiming needs a prize, and playing on
    // needs a result without one. Playing on in spite of a prize answers with success, yet the
    // prize stays to be claimed.
    const bool isTaken = !record.Results.empty() && withPrize == (prize > 0);
    request.Answer(KeyValueObject().Put("success", isTaken || !withPrize));
    if (!isTaken) return;
    request.player.Coins += prize;
    record.Results.erase(record.Results.begin());
    // Stores the record without this result and with the Round that RecordOf cleared. Without it,
    // the next call would make the same result again and pay it a second time.
    request.player.Remember(Kept, record, type.name);
    TellResult(request, type);
}

void TellResults(Request& request, KeyValueObject&) {
    for (const BoardType& type : BoardTypes)
        TellResult(request, type);
}

// --- scores

void Enter(Game& game, Player& player, const BoardType& type, const Leaderboard& board) {
    // RecordOf comes first: if the last board has ended, its result must be in the record before
    // Round names the new one. The player's Round and the board's entry are stored together, since
    // the result is later found through that Round.
    BoardRecord record = RecordOf(game, player, type);
    record.Round = board.Round;
    player.Remember(Kept, record, type.name);
    game.Remember(type.Key(), board);
}

// News is another place among the prized ones, or the loss of one.
void TellChanges(Request& request) {
    for (const BoardType& type : BoardTypes) {
        BoardRecord record = RecordOf(request.game, request.player, type);
        // Whoever is on neither board sets no further alarm, so the looking around stops until the
        // next score.
        if (record.Round == 0) continue;
        // Rivals gain points with time alone, so a place can change while the player does nothing.
        request.player.Alarms[std::string(Feature)] = request.game.Now() + LookAround;
        const int64_t place =
            OwnPlace(SeenBy(request.player, Standings(request.game, type, Running(request.game, type))));
        const int64_t prized = place > PrizedPlaces ? 0 : place;
        // Places beyond 10 count as 0. From place 3 to 12 is news, from 12 to 15 is not, and the
        // record is written only when there is news.
        if (std::exchange(record.ToldPlace, prized) == prized) continue;
        request.player.Remember(Kept, record, type.name);
        request.Push("LEADERBOARDS_NOTIFY_CHANGE", KeyValueObject().Put("changed_board", std::string(type.name)));
    }
}

// A total adds up the wins themselves, those of spins without a bet included. For the other
// missions the condition turns into 1 or 0: "SPIN_IT" counts each spin with a bet, the rest only
// those that also won.
int64_t ScoreOf(const PlayedSpin& spin, std::string_view mission) {
    if (mission == "TOTAL_WINNING") return spin.win;
    return spin.bet > 0 && (mission == "SPIN_IT" || spin.win > 0);
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    if (!Offers(request.game, Feature)) return;
    for (const BoardType& type : BoardTypes) {
        Leaderboard board = Running(request.game, type);
        const int64_t score = ScoreOf(spin, MissionOf(request.game, type, board)["type"].Text());
        // A spin that scores nothing does not put the player on the board.
        if (score == 0) continue;
        EntryOf(board, request.player).Score += score;
        Enter(request.game, request.player, type, board);
    }
    TellChanges(request);
}

// --- for testers, and from outside

void SetRivals(Game& game, const BoardType& type, int64_t count) {
    Leaderboard board = Running(game, type);
    // Scores come from the start of the board, which stays, so added rivals appear with the points
    // they would have by now.
    board.Rivals = std::clamp<int64_t>(count, 0, game.Facts("leaderboards")["mostRivals"].Integer());
    game.Remember(type.Key(), board);
}

void Simulate(Request& request) {
    SetRivals(request.game, TypeNamed(request.Text("type")), request.Number("users_count"));
    request.Answer(KeyValueObject().Put("success", true));
}

void FinishAsked(Request& request) {
    const BoardType& type = TypeNamed(request.Text("type"));
    End(request.game, type);
    TellResult(request, type);
    for (auto& other : request.game.visitors)
        if (other->player && other->player != request.player.Id)
            request.game.ActFor(other->player, [&](Request& there) { TellResult(there, type); });
    request.Answer(KeyValueObject().Put("success", true));
}

// Well ahead of who has that place now.
int64_t ScoreFor(const std::vector<Competitor>& standings, std::size_t place) {
    // Takes the middle between that place and the one before it: with 100 on place 3 and 200 on
    // place 2, place 3 needs 100 + 1 + 50 = 151. Nobody is ahead of place 1, so half of its score
    // is added instead. A place outside the standings makes at() throw.
    const int64_t beaten = standings.at(place - 1).Score, ahead = place > 1 ? standings[place - 2].Score : 2 * beaten;
    return beaten + 1 + (ahead - beaten) / 2;
}

void OrderStandings(OrderCall& call) {
    const BoardType& type = TypeNamed(call.parameters["type"].Text());
    const JsonView rivals = call.parameters["rivals"], place = call.parameters["place"],
                   score = call.parameters["score"];
    if (rivals.Exists()) SetRivals(call.game, type, rivals.Integer());
    // An order for rivals alone ends here and puts no player on the board.
    if (!place.Exists() && !score.Exists()) return;
    call.game.ActForEverybodyThere([&](Request& request) {
        Leaderboard board = Running(call.game, type);
        Competitor& own = EntryOf(board, request.player);
        // Set before the standings are made, so that the player's old score does not hold a place
        // in them. If both are given, "place" wins over "score".
        own.Score = score.Integer();
        if (place.Exists()) own.Score = ScoreFor(Standings(call.game, type, board), std::size_t(place.Integer()));
        Enter(call.game, request.player, type, board);
        TellChanges(request);
    });
}

const Commands commands{{"GET_LEADERBOARD_DATA", TellBoards},
                        {"CLAIM_LEADERBOARD_PRIZE", [](Request& request) { TakeResult(request, true); }},
                        {"LEADERBOARD_KEEP_PLAYING", [](Request& request) { TakeResult(request, false); }},
                        {"SIMULATE_LEADERBOARD", ForTesters<Simulate>},
                        {"FINISH_LEADERBOARD", ForTesters<FinishAsked>}};
// The same function tells a board's time left and sets its job, so the countdown and the end
// agree.
const Jobs jobs{{"daily_leaderboard", Daily.end, [](Game& game) { Finish(game, Daily); }},
                {"weekly_leaderboard", Weekly.end, [](Game& game) { Finish(game, Weekly); }}};
const Alarms alarms{{Feature, TellChanges}};
const LoginPart login{TellResults};
// Two parts, as a player's traces lie in two places: entries on the boards, and names in the
// results that others keep.
const FarewellPart fromBoards{LeaveBoards}, fromResults{LeaveResults};
const SpinPart spin{CountSpin};
const Orders orders{{"leaderboard", OrderStandings}, {"finishLeaderboard", [](OrderCall& call) {
                                                          Finish(call.game, TypeNamed(call.parameters["type"].Text()));
                                                      }}};

}

}
