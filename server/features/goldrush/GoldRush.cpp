/*
 * Leads a player along a row of timed boards on which points reach checkpoints that pay coins. A
 * request works on a copy of the player's record, joined with the boards from the game's facts,
 * and its changes last only once Store has written them back. Points that fill a board open the
 * next one at once, while a board whose time is over gives way when its state is told. Testers and
 * orders change the same record and then push the daily rush.
 */
#include "server/features/goldrush/GoldRush.h"

#include "server/core/Orders.h"
#include "server/features/dailyrush/DailyRush.h"
#include "server/features/profile/Profile.h"

namespace Server {

struct GoldRushBoard {
    int64_t Level = 0; // counts on when the first board comes again after the last one; 0: none has begun
    int64_t Points = 0, EndsAt = 0;
};
JSON_FIELDS(GoldRushBoard, JSON_KEYS(GoldRushBoard, Level, Points, EndsAt))

namespace {

constexpr char Feature[] = "goldrush";

// The level outweighs the points: level 2 with 5 points makes 2005, level 1 with 900 makes 1900. A
// board whose time is over counts as 0.
double HowFar(Game& game, const GoldRushBoard& board) {
    constexpr int64_t MorePoints = 1000; // than any board has
    return board.EndsAt > game.Now() ? double(board.Level * MorePoints + board.Points) : 0;
}

const PlayerRecord<GoldRushBoard> Kept{Feature, HowFar};

// The board of the player who asks.
class Board : public GoldRushBoard {
public:
    struct Step {
        int64_t points, coins;
    };

    explicit Board(Request& request)
        : GoldRushBoard(request.player.Recall(Kept)), _request(request), _facts(request.game.Facts(Feature)) {
        if (Level == 0) BeginNext();
    }
    void Store() { _request.player.Remember(Kept, GoldRushBoard(*this)); }

    int64_t Levels() const { return int64_t(_facts["boards"].Count()); }
    // With 3 boards, Level 4 shows board 1 again.
    int64_t Shown() const { return (Level - 1) % Levels() + 1; }
    std::vector<Step> Steps() const {
        std::vector<Step> steps;
        for (auto& [_, step] : _facts["boards"][std::size_t(Shown() - 1)].Entries())
            steps.push_back({step[std::size_t(0)].Integer(), step[std::size_t(1)].Integer()});
        return steps;
    }
    // Points that are left over come along, but reach no checkpoint: nobody would see that paid.
    void BeginNext(int64_t leftOver = 0) {
        // Raised first, since Steps() reads the board that Level points to. With a first
        // checkpoint at 50, 70 points left over become 49.
        ++Level;
        Points = std::min(leftOver, Steps().front().points - 1);
        EndsAt = _request.game.Now() + _facts["hours"].Integer() * Hour;
    }

private:
    Request& _request;
    const JsonView _facts;
};

void EndIn(Request& request, int64_t seconds) {
    Board board(request);
    board.EndsAt = request.game.Now() + std::max<int64_t>(seconds, 0);
    board.Store();
    PushDailyRush(request);
}

void EndBoardSoon(Request& request) {
    EndIn(request, std::min(request.Number("time"), Week) * Minute);
}

// {"level": 10, "points": 90, "seconds": 5}, or some of these.
void OrderBoard(OrderCall& call) {
    call.game.ActForEverybodyThere([told = call.parameters](Request& request) {
        Board board(request);
        // The level is set before the points, whose limit is the last checkpoint of that board.
        // They stay one short of it, so that the board can still be filled and paid.
        board.Level = std::clamp<int64_t>(told["level"].Integer(board.Shown()), 1, board.Levels());
        board.Points = std::clamp<int64_t>(told["points"].Integer(board.Points), 0, board.Steps().back().points - 1);
        // Stored here because EndIn reads the record anew.
        board.Store();
        EndIn(request, told["seconds"].Integer(request.game.SecondsUntil(board.EndsAt)));
    });
}

const Commands commands{{"RESET_GOLDEN_RUSH", ForTesters<EndBoardSoon>}};
const Orders orders{{"goldRush", OrderBoard}};

}

void AddGoldRushPoints(Request& request, int64_t points, KeyValueObject& answer) {
    Board board(request);
    const std::vector<Board::Step> steps = board.Steps();
    const int64_t before = std::exchange(board.Points, board.Points + points);
    // From 40 to 110 points, checkpoints at 50 and 100 both pay.
    for (const Board::Step& step : steps)
        if (before < step.points && step.points <= board.Points) request.player.Coins += step.coins;
    const bool isAtEnd = board.Points >= steps.back().points;
    answer.Put("gold_rush_points_reward", points).Put("total_gold_rush_points", board.Points);
    // Tells the last checkpoint's coins alone; those of earlier ones are paid above without being
    // told here.
    answer.Put("gold_rush_coin_reward", double(isAtEnd ? steps.back().coins : 0));
    if (isAtEnd) board.BeginNext(board.Points - steps.back().points);
    board.Store();
}

void TellGoldRush(Request& request, KeyValueObject& info) {
    Board board(request);
    if (board.EndsAt <= request.game.Now()) board.BeginNext();
    board.Store();
    KeyValueArray steps;
    int64_t passed = 0;
    for (const Board::Step& step : board.Steps()) {
        const auto index = int64_t(steps.size());
        // Counts on checkpoints in rising order. With 60 points and checkpoints at 50, 100 and
        // 150, `passed` stays at 1, so they are COMPLETED, IN_PROGRESS and LOCKED.
        passed += step.points <= board.Points;
        const char* status = index < passed ? "COMPLETED" : index == passed ? "IN_PROGRESS" : "LOCKED";
        KeyValueObject told;
        told.Put("id", index + 1).Put("status", status).Put("coin_reward", double(step.coins));
        steps.push_back(told.Put("points_needed_for_reward", step.points));
    }
    info.Put("golden_rush", steps).Put("golden_rush_points", board.Points).Put("total_levels", board.Levels());
    info.Put("golden_rush_active_level", board.Shown()).Put("golden_rush_active_step", passed + 1);
    info.Put("golden_rush_end_level_time", board.EndsAt * 1000);
    info.Put("golden_rush_time_left", request.game.SecondsUntil(board.EndsAt));
}

}
