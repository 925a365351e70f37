// Each day deals a row of missions, played one after the other, and a bonus mission for who has collected them all.
#include "server/features/dailyrush/DailyRush.h"

#include "server/core/Goals.h"
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/core/Texts.h"
#include "server/features/blast/Blast.h"
#include "server/features/chaser/Chaser.h"
#include "server/features/goldrush/GoldRush.h"
#include "server/features/lottery/Lottery.h"
#include "server/features/minigames/MiniGames.h"
#include "server/features/profile/Profile.h"
#include "server/slots/Machines.h"

namespace Server {

// Status goes from LOCKED to IN_PROGRESS, READY_TO_COLLECT and COMPLETED. A time limit has two
// forms: Seconds is what is left while the clock stands, EndsAt is the moment it runs out while
// the clock goes. BeginTimes and StopTimes turn one into the other. Never in EndsAt or SpinsLeft
// means that there is no such limit.
struct RushMission {
    int64_t Id = 0;
    std::string Status, Text, Icon;
    Goal Aim;
    int64_t Coins = 0, Points = 0, Tickets = 0, Picks = 0;
    bool PaysMiniGame = false, IsBonus = false;
    bool IsFromBefore = false; // won on another day
    int64_t Seconds = 0;       // of a time that does not run
    int64_t EndsAt = Never, SpinsLeft = Never;

    // Seconds counts too, so a mission whose clock is stopped is still a limited one.
    bool IsLimited() const { return Seconds > 0 || EndsAt != Never || SpinsLeft != Never; }
};
JSON_FIELDS(RushMission, JSON_KEYS(RushMission, Id, Status, Text, Icon, Aim, Coins, Points, Tickets, Picks,
                                   PaysMiniGame, IsBonus, IsFromBefore, Seconds, EndsAt, SpinsLeft))

struct RushDay {
    // Number is 1 on the first day dealt and picks that day's missions. LastId runs on from day to
    // day, so a mission carried over cannot share its id with a new one. EndsAt starts at 0, which
    // makes Today deal at once for a new player.
    std::vector<RushMission> Missions;
    int64_t Number = 0, EndsAt = 0, LastId = 0;
};
JSON_FIELDS(RushDay, JSON_KEYS(RushDay, Missions, Number, EndsAt, LastId))

namespace {

constexpr char Feature[] = "dailyrush", Info[] = "GET_DAILY_RUSH_INFO", Type[] = "daily";
constexpr char Locked[] = "LOCKED", Running[] = "IN_PROGRESS", Ready[] = "READY_TO_COLLECT", Completed[] = "COMPLETED";
constexpr int64_t ShortestDay = 2 * Hour;

// Missions carried over are left out, as they say nothing about this day. A day that has ended
// counts as 0, however much was done in it.
double HowFar(Game& game, const RushDay& day) {
    double done = 0;
    for (const RushMission& mission : day.Missions)
        if (!mission.IsFromBefore) done += mission.Aim.ShareDone();
    return day.EndsAt > game.Now() ? done : 0;
}

// What outlives its day: what was won and not collected, also while the mission before it waited.
void KeepWon(std::vector<RushMission>& missions) {
    // The goal decides, not the status: a mission that is still LOCKED is kept if spins have
    // already reached its target.
    std::erase_if(missions, [](auto& mission) { return mission.Status == Completed || !mission.Aim.IsReached(); });
    for (RushMission& won : missions) {
        won.Status = Ready;
        // Without the bonus flag it is told among the regular missions, and GoOnAfterCollect does
        // not take it for the new day's bonus.
        won.IsBonus = false;
        won.IsFromBefore = true;
    }
}

// What was won on the other day stands before the missions.
void TakeWon(Merge&, RushDay& day, RushDay& other) {
    KeepWon(other.Missions);
    // Both records count their ids from 1, so the same id may stand in both. Fresh ones keep
    // Collect from finding the wrong mission.
    for (RushMission& won : other.Missions)
        won.Id = ++day.LastId;
    day.Missions.insert(day.Missions.begin(), other.Missions.begin(), other.Missions.end());
}

const PlayerRecord<RushDay> Kept{Feature, HowFar, TakeWon};

// The missions of the player who asks.
class Today : public RushDay {
public:
    // Works on a copy of the player's record. Whatever is changed here is lost unless Store
    // follows.
    explicit Today(Request& request)
        : RushDay(request.player.Recall(Kept)), _request(request), _facts(request.game.Facts(Feature)) {
        if (EndsAt <= request.game.Now()) BeginNext();
    }
    // Call it after the last change. A mission that has just become Running gets its clock started
    // here, not where its status is set.
    void Store() {
        // While there is a chaser, time limits stand still. Either call changes nothing if the
        // limits already have the right form, so storing again and again is harmless.
        HasChaser(_request) ? StopTimes() : BeginTimes();
        _request.player.Remember(Kept, RushDay(*this));
        _request.player.Alarms[Feature] = EndsAt;
    }

    // The won missions are sorted out before the new ones are dealt, so they stay in front and are
    // all Ready. The first LOCKED one is therefore the first of the new day.
    void BeginNext() {
        KeepWon(Missions);
        ++Number;
        // The end is looked for from two hours ahead, so that a day dealt shortly before the
        // change does not end with it.
        EndsAt = Every<Day>(_request.game, _request.game.Now() + ShortestDay);
        for (auto& [_, choices] : _facts["missions"].Entries())
            Deal(choices);
        // The facts must hold at least one mission, as First gives null when nothing is LOCKED.
        First(Locked)->Status = Running;
    }
    RushMission* First(std::string_view status) {
        return Find([status](const RushMission& mission) { return mission.Status == status; });
    }
    // The pointer leads into Missions. Dealing, inserting or erasing may leave it dangling, so
    // look again afterwards.
    RushMission* Find(const std::function<bool(const RushMission&)>& isIt) {
        const auto found = std::find_if(Missions.begin(), Missions.end(), isIt);
        return found == Missions.end() ? nullptr : &*found;
    }
    // Opens the next mission unless one is still running, as when a mission from before is
    // collected in between. With three missions, collecting the first opens the second. Collecting
    // the third leaves nothing LOCKED or Ready, so the bonus is dealt. It starts LOCKED as well,
    // and the last line sets it running at once. A collected bonus stays in the list, which keeps
    // a second one from being dealt.
    void GoOnAfterCollect(bool wasBonus) {
        if (wasBonus || First(Running)) return;
        if (!First(Locked) && !First(Ready) && !Find(&RushMission::IsBonus)) Deal(_facts["bonus"]).IsBonus = true;
        if (RushMission* next = First(Locked)) next->Status = next->Aim.IsReached() ? Ready : Running;
    }
    // Only running missions can be lost: one that reached its goal with the last spin is Ready by
    // now and stays. Missing limits hold Never and do not run out.
    void DropLostBonus() {
        std::erase_if(Missions, [now = _request.game.Now()](const RushMission& mission) {
            return mission.Status == Running && (mission.EndsAt <= now || mission.SpinsLeft <= 0);
        });
    }

private:
    // Seconds is emptied as the clock starts, or the next Store would start it afresh. With 600
    // seconds left at time 1000, EndsAt becomes 1600.
    void BeginTimes() {
        for (RushMission& mission : Missions)
            if (mission.Status == Running && mission.Seconds > 0)
                mission.EndsAt = _request.game.Now() + std::exchange(mission.Seconds, 0);
    }
    // A clock that has already run out is left as it is. Stopped, it would have no seconds left
    // and Never as its end, and the lost mission would look like one without a limit.
    void StopTimes() {
        for (RushMission& mission : Missions)
            if (mission.Status == Running && mission.EndsAt != Never && mission.EndsAt > _request.game.Now())
                mission.Seconds = std::exchange(mission.EndsAt, Never) - _request.game.Now();
    }
    RushMission& Deal(JsonView choices) {
        // The choices take turns by day: on day 5 with 3 choices, (5 - 1) % 3 = 1 takes the
        // second. Lists of different lengths turn independently. An empty list would divide by
        // zero.
        JsonView facts = choices[std::size_t(Number - 1) % choices.Count()];
        const Goal aim = Goal::Of(_request, facts);
        // The coins are fixed here by the bet usual at this moment and do not follow later bets.
        // The reference returned holds only until the next Deal, as the vector may move.
        return Missions.emplace_back(RushMission{.Id = ++LastId,
                                                 .Status = Locked,
                                                 .Text = WithNumber(facts["text"].Text(), aim.MinBet),
                                                 .Icon = std::string(facts["icon"].Text()),
                                                 .Aim = aim,
                                                 .Coins = facts["coins"].Integer() * UsualBet(_request),
                                                 .Points = facts["points"].Integer(),
                                                 .Tickets = facts["tickets"].Integer(),
                                                 .Picks = facts["picks"].Integer(),
                                                 .PaysMiniGame = facts["miniGame"].Bool(),
                                                 .Seconds = facts["seconds"].Integer(),
                                                 .SpinsLeft = facts["spins"].Integer(Never)});
    }

    Request& _request;
    const JsonView _facts;
};

// A mini game has no id before it is collected.
KeyValueObject ExtrasOf(const RushMission& mission, const std::string& miniGame = {}) {
    KeyValueObject extras;
    if (mission.PaysMiniGame) extras.Put("mini_game", KeyValueObject().Put("id", miniGame));
    return extras.Put("lottery_tickets", mission.Tickets).Put("blast_picks", mission.Picks);
}

KeyValueObject Tell(Game& game, const RushMission& mission) {
    KeyValueObject told;
    told.Put("id", mission.Id).Put("type", Type).Put("status", mission.Status).Put("text", mission.Text);
    told.Put("icon", game.address + "/missions/mission-" + mission.Icon + ".webp");
    // A LOCKED mission may already have progress from CountSpin. The client sees it only once the
    // mission is opened.
    told.Put("current_progress", mission.Status == Locked ? 0 : mission.Aim.Progress).Put("target", mission.Aim.Target);
    told.Put("min_bet", mission.Aim.MinBet).Put("coin_reward", mission.Coins);
    told.Put("gold_rush_points_reward", mission.Points).Put("additional_rewards", ExtrasOf(mission));
    if (!mission.IsBonus) return told;
    // The conditions stay empty unless the bonus is running, and a stopped clock is not told as a
    // time limit.
    KeyValueObject conditions;
    if (mission.Status == Running) conditions.Put("minBet", mission.Aim.MinBet);
    if (mission.Status == Running && mission.EndsAt != Never)
        conditions.Put("timeLimit", game.SecondsUntil(mission.EndsAt));
    if (mission.Status == Running && mission.SpinsLeft != Never) conditions.Put("spinLimit", mission.SpinsLeft);
    return told.Put("bonus_data", conditions);
}

KeyValueObject InfoOf(Request& request) {
    KeyValueObject info;
    if (!Offers(request.game, Feature)) return KeyValueObject().Put("dailyRushInfo", info);
    Today today(request);
    today.DropLostBonus();
    // Storing comes before telling, as it brings the time limits into the form that Tell reads.
    today.Store();
    KeyValueArray missions;
    for (const RushMission& mission : today.Missions) {
        if (mission.IsBonus)
            info.Put("bonus_mission", Tell(request.game, mission));
        else
            missions.push_back(Tell(request.game, mission));
    }
    const int64_t seconds = request.game.SecondsUntil(today.EndsAt);
    info.Put("regular_missions", missions).Put("new_missions_timer", seconds).Put("timer", seconds);
    TellGoldRush(request, info);
    return KeyValueObject().Put("dailyRushInfo", info);
}

void AnswerInfo(Request& request) {
    request.Answer(InfoOf(request));
}

// Grants anew with each call, so it belongs behind the check of the status in Collect.
KeyValueObject PayExtras(Request& request, const RushMission& mission) {
    if (mission.Tickets > 0) GrantLotteryTickets(request, mission.Tickets);
    GrantBlastPicks(request, mission.Picks);
    return ExtrasOf(mission, mission.PaysMiniGame ? GrantMiniGame(request) : "");
}

void Collect(Request& request) {
    Today today(request);
    RushMission* mission = today.Find([id = request.Number("mission_id")](auto& each) { return each.Id == id; });
    // A repeated request finds the mission COMPLETED and ends here, so nothing is paid twice.
    if (!mission || mission->Status != Ready)
        return request.Answer(KeyValueObject().Put("error", "the mission is not ready"));
    mission->Status = Completed;
    request.player.Coins += mission->Coins;
    KeyValueObject answer;
    answer.Put("coin_reward", mission->Coins).Put("additional_rewards", PayExtras(request, *mission));
    AddGoldRushPoints(request, mission->Points, answer);
    // The last use of the pointer: dealing the bonus may move the missions. The flag is passed by
    // value for that reason.
    today.GoOnAfterCollect(mission->IsBonus);
    today.Store();
    request.Answer(answer.Put("total_coins", request.player.Coins));
}

// Only marks the mission as Ready. The next one is opened by Collect, not here.
void TellProgress(Request& request, RushMission& mission) {
    if (mission.Aim.IsReached()) mission.Status = Ready;
    KeyValueObject news;
    news.Put("eventId", mission.Id).Put("type", Type).Put("progress", mission.Aim.Progress);
    request.Push("CHALLENGE_PROGRESS", news.Put("target", mission.Aim.Target));
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    if (!Offers(request.game, Feature)) return;
    Today today(request);
    if (spin.bet > 0) today.DropLostBonus(); // the last spin's round is played to its end
    if (RushMission* mission = today.First(Running)) {
        const bool isLimited = mission->SpinsLeft != Never && !HasChaser(request);
        // Spins below the smallest bet use up nothing, nor do those without a bet. With SpinsLeft
        // at 1, a paid spin brings it to 0 and can still win the mission, as can the free spins
        // after it. The next paid spin drops it.
        if (isLimited && spin.bet > 0 && spin.bet >= mission->Aim.MinBet) --mission->SpinsLeft;
        if (mission->Aim.Count(spin)) TellProgress(request, *mission);
    } else if (RushMission* next = today.First(Locked)) {
        next->Aim.Count(spin); // nothing is lost until the one before it is collected
    }
    today.Store();
}

// --- for testers and orders

void EndDay(Request& request) {
    Today today(request);
    today.BeginNext();
    today.Store();
    PushDailyRush(request);
}

void OrderDay(OrderCall& call) {
    call.game.ActForEverybodyThere(EndDay);
}

// {"count": 2}: the next missions are ready. "miniGame": whether they pay one. "collected": they are gone, unpaid.
void OrderMissions(OrderCall& call) {
    call.game.ActForEverybodyThere([&call](Request& request) {
        Today today(request);
        const bool isCollected = call.parameters["collected"].Bool();
        for (int i = 0; i < call.Count(); ++i) {
            // With a count of 2, the running mission is made ready first. Then none is running,
            // and the first LOCKED one follows.
            RushMission* mission = today.First(Running) ? today.First(Running) : today.First(Locked);
            if (!mission) break;
            mission->PaysMiniGame = call.parameters["miniGame"].Bool(mission->PaysMiniGame);
            // The progress is filled up too, because KeepWon goes by the goal when the day ends.
            mission->Aim.Progress = mission->Aim.Target;
            mission->Status = isCollected ? Completed : Ready;
            // Opens what comes next, so a large enough count also runs through the bonus. Without
            // it the loop ends at the last LOCKED mission.
            if (isCollected) today.GoOnAfterCollect(mission->IsBonus);
        }
        today.Store();
        PushDailyRush(request);
    });
}

const Commands commands{
    {Info, AnswerInfo}, {"COLLECT_DAILY_RUSH", Collect}, {"RESET_DAILY_RUSH_MISSIONS", ForTesters<EndDay>}};
const Orders orders{{"mission", OrderMissions}, {"missionDay", OrderDay}};
// Store sets this alarm to the end of the day. The push then makes a Today, which deals the next
// day and sets the alarm again.
const Alarms alarms{{Feature, PushDailyRush}};
const SpinPart spin{CountSpin};

}

// Reads the record as it was last stored: no new day is dealt and no lost mission is dropped for
// this answer.
bool HasUrgentMission(const Player& player) {
    return std::ranges::any_of(player.Recall(Kept).Missions, [](const RushMission& mission) {
        return mission.Status == Ready || (mission.Status == Running && mission.IsLimited());
    });
}

void PushDailyRush(Request& request) {
    request.Push(Info, InfoOf(request));
}

}
