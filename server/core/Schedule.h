// What happens because its time has come. Features list both kinds in their source files, as they do commands.
//
// A job is for the whole game. Each of its times is kept once, in order, also those that were skipped or that passed
// while the server was down; it reaches players with Game::ActFor.
//
//     const Jobs jobs{{"lottery_draw", Every<Day>, DrawNumbers}};
//
// An alarm is one player's. It rings once: at its time, or right after the next login of a player who is away.
//
//     const Alarms alarms{{"chest_ready", TellChests}};
//     request.player.Alarms["chest_ready"] = request.game.Now() + Hour;
#pragma once

#include "server/core/Game.h"

namespace Server {

inline constexpr int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour, Week = 7 * Day;

struct Job {
    std::string_view name;
    int64_t (*next)(Game& game, int64_t after); // its first time that is later, or Never
    void (*run)(Game& game);
};
struct Jobs {
    Jobs(std::initializer_list<Job> jobs);
};

// Counted from 1970, which began on a Thursday.
template <int64_t Period, int64_t Offset = 0>
int64_t Every(Game&, int64_t after) {
    return ((after - Offset) / Period + 1) * Period + Offset;
}

struct Alarms {
    Alarms(std::initializer_list<std::pair<std::string_view, Commands::Handler>> handlers);
};

class Schedule {
public:
    // Does the work in a transaction and says what that has to say; false when it threw.
    using Attempt = std::function<bool(std::string_view what, const std::function<void()>& work)>;

    Schedule(Game& game, Attempt attempt);

    void RunWhatIsDue();
    int64_t NextTime() { return Next().time; } // when something is due
    void Skip(int64_t seconds);
    void KeepTime(); // with whatever is kept, and at the end: no later run begins before it

private:
    struct Due {
        int64_t time = Never;
        const Job* job = nullptr;
        Visitor* visitor = nullptr;
    };
    int64_t NextTimeOf(const Job& job);
    Due Next();
    void RunJob(const Job& job, int64_t time);
    void RingAlarm(Visitor& visitor);

    Game& _game;
    Attempt _attempt;
    OrderedMap<std::string, int64_t> _lastRuns;
    std::map<std::string_view, int64_t> _rests; // until when, after an error
};

}
