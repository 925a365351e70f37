/*
 * Works through whatever has come due, earliest first, until nothing is left. Static Jobs and
 * Alarms objects fill two tables, which have to be complete before a Schedule is made, since its
 * constructor gives each listed job a last run. RunWhatIsDue asks Next for the earliest time and
 * hands it to RunJob or RingAlarm, which work through _attempt. A success moves that time on and a
 * failure puts it off or drops it, so one broken handler cannot hold up the loop.
 */
#include "server/core/Schedule.h"

#include "runtime/core/Log.h"

namespace Server {

namespace {

constexpr std::string_view LastRuns = "last_runs", LeadSeconds = "skipped_seconds", OrderedSeconds = "ordered_seconds",
                           LatestTime = "latest_time";
constexpr int64_t Rest = Minute; // of a job that has failed, before it is tried again

// The table lives inside the function so that it exists as soon as a static Jobs object in any
// source file registers, whatever the order of initialisation.
std::map<std::string_view, Job>& JobTable() {
    static std::map<std::string_view, Job> jobs;
    return jobs;
}
std::map<std::string_view, Commands::Handler>& AlarmTable() {
    static std::map<std::string_view, Commands::Handler> alarms;
    return alarms;
}

// The alarm is erased before its handler runs, so a handler can set the same name again. Without
// alarms the name is empty.
std::string TakeFirstAlarm(Player& player) {
    auto first = std::min_element(player.Alarms.begin(), player.Alarms.end(),
                                  [](auto& one, auto& other) { return one.second < other.second; });
    if (first == player.Alarms.end()) return {};
    std::string name = first->first;
    player.Alarms.erase(first);
    return name;
}

}

Jobs::Jobs(std::initializer_list<Job> jobs) {
    for (const Job& job : jobs)
        if (!JobTable().emplace(job.name, job).second) throw std::logic_error("two jobs " + std::string(job.name));
}

Alarms::Alarms(std::initializer_list<std::pair<std::string_view, Commands::Handler>> handlers) {
    for (auto& [name, handler] : handlers)
        if (!AlarmTable().emplace(name, handler).second) throw std::logic_error("two alarms " + std::string(name));
}

Schedule::Schedule(Game& game, Attempt attempt)
    : _game(game), _attempt(std::move(attempt)), _lastRuns(game.Recall<decltype(_lastRuns)>(LastRuns)) {
    game.clock.GoOn(game.Recall<int64_t>(LeadSeconds), game.Recall<int64_t>(OrderedSeconds),
                    game.Recall<int64_t>(LatestTime));
    // A job met for the first time counts as run just now, so it does not catch up on all the time
    // before it was listed.
    for (auto& [name, job] : JobTable())
        if (!_lastRuns.contains(name)) _lastRuns[std::string(name)] = game.Now();
    game.Remember(LastRuns, _lastRuns);
}

int64_t Schedule::NextTimeOf(const Job& job) {
    const int64_t last = _lastRuns.find(job.name)->second;
    try {
        // The floor of last + 1 keeps the loop moving: after a last run at 100, a job that answers
        // 90 is due at 101.
        if (_game.Now() >= _rests[job.name]) return std::max(job.next(_game, last), last + 1);
    } catch (const std::exception& error) { // the others do not wait for it
        Log::Error("server: {} does not know when it is due: {}", job.name, error.what());
        _rests[job.name] = _game.Now() + Rest;
    }
    return _rests[job.name] + 1; // never by now, or it would pass for the time that the job has missed
}

Schedule::Due Schedule::Next() {
    Due next;
    // The comparison is strict, so at equal times a job goes before an alarm.
    for (auto& [name, job] : JobTable())
        if (const int64_t time = NextTimeOf(job); time < next.time) next = {time, &job};
    for (auto& visitor : _game.visitors)
        if (visitor->player && visitor->nextAlarm < next.time) next = {visitor->nextAlarm, nullptr, visitor.get()};
    return next;
}

void Schedule::RunWhatIsDue() {
    // Next is asked again after each run, because a run can change what is due. An hourly job that
    // is three hours behind runs three times, oldest time first.
    for (Due due = Next(); due.time <= _game.Now(); due = Next())
        if (due.job)
            RunJob(*due.job, due.time);
        else
            RingAlarm(*due.visitor);
}

void Schedule::RunJob(const Job& job, int64_t time) {
    _game._jobTime = time;
    const bool isDone = _attempt(job.name, [&] {
        auto lastRuns = _game.Recall<decltype(_lastRuns)>(LastRuns);
        // The stored times are read again inside the transaction. With 7200 stored and 3600 to
        // run, the job is left out, yet the attempt succeeds and _lastRuns moves on.
        if (std::exchange(lastRuns[std::string(job.name)], time) >= time) return; // another game here has seen to it
        job.run(_game);
        _game.Remember(LastRuns, lastRuns);
    });
    _game._jobTime.reset();
    if (isDone)
        _lastRuns[std::string(job.name)] = time;
    else
        _rests[job.name] = _game.Now() + Rest;
}

void Schedule::RingAlarm(Visitor& visitor) {
    auto attempt = [&](const Game::Action& action) {
        return _attempt("an alarm", [&] { _game.Run(visitor, "", {}, action); });
    };
    const bool hasRung = attempt([](Request& request) {
        if (request.player.NextAlarm() > request.game.Now()) return; // another game here has rung it
        const std::string name = TakeFirstAlarm(request.player);
        if (auto handler = AlarmTable().find(name); handler != AlarmTable().end()) handler->second(request);
        if (auto again = request.player.Alarms.find(name);
            again != request.player.Alarms.end() && again->second <= request.game.Now())
            throw std::logic_error(name + " would ring for ever");
    });
    // A handler that threw gets no second try: the second attempt only removes the alarm. If that
    // fails too, Never keeps this visitor from being chosen again at once.
    if (!hasRung && !attempt([](Request& request) { TakeFirstAlarm(request.player); })) visitor.nextAlarm = Never;
}

void Schedule::Skip(int64_t seconds) {
    _game.clock.Skip(seconds);
    KeepTime();
    if (_game.settings.onSkip) _game.settings.onSkip(seconds);
}

void Schedule::KeepTime() {
    const int64_t now = _game.clock.Now();
    if (now < _game.Recall<int64_t>(LatestTime)) return; // another game here is further
    _game.Remember(LatestTime, now);
    _game.Remember(LeadSeconds, _game.clock.Lead());
    _game.Remember(OrderedSeconds, _game.clock.Skipped());
}

}
