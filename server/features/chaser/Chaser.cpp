// The chaser bonus: now and then a spin starts one mission that must be done in a short time.
//
//     curl localhost:PORT/control/chaser -d '{"left": 1, "seconds": 60}'   a new one: what is left to do, and its time
#include "server/features/chaser/Chaser.h"

#include "server/core/Goals.h"
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/core/Texts.h"
#include "server/features/dailyrush/DailyRush.h"
#include "server/features/goldrush/GoldRush.h"
#include "server/features/profile/Profile.h"
#include "server/slots/Machines.h"

namespace Server {

// Text, icon and prize are copied from the facts at the start, so a running mission stays as it
// was announced.
struct Chase {
    std::string Id, Text, Icon;
    Goal Aim;
    int64_t Coins = 0, Points = 0, EndsAt = 0;
};
JSON_FIELDS(Chase, JSON_KEYS(Chase, Id, Text, Icon, Aim, Coins, Points, EndsAt))

struct ChaserState {
    std::optional<Chase> Open;
    // Dealt chooses the next mission in turn; NextAt is the earliest time at which a spin may
    // start one.
    int64_t Dealt = 0, NextAt = 0;
};
JSON_FIELDS(ChaserState, JSON_KEYS(ChaserState, Open, Dealt, NextAt))

namespace {

constexpr char Feature[] = "chaser", Info[] = "GET_CHASER_BONUS_INFO", Type[] = "CHASER_BONUS";

// One that was done in time waits until it is collected.
bool IsOver(Game& game, const Chase& chase) {
    return !chase.Aim.IsReached() && chase.EndsAt <= game.Now();
}

double HowFar(Game& game, const ChaserState& state) {
    // One that has run out counts as 0, like none at all, so it does not win against a running
    // one.
    return state.Open && !IsOver(game, *state.Open) ? state.Open->Aim.ShareDone() : 0;
}

// There is no room for two that are done, so one pays for both.
void TakePrize(Merge&, ChaserState& state, ChaserState& other) {
    if (!other.Open || !other.Open->Aim.IsReached()) return;
    // Relies on state being the further of the two by HowFar: if the other one is done, this one
    // is done as well and therefore open.
    state.Open->Coins += other.Open->Coins;
    state.Open->Points += other.Open->Points;
}

const PlayerRecord<ChaserState> Kept{Feature, HowFar, TakePrize};

ChaserState StateOf(Request& request) {
    auto state = request.player.Recall(Kept);
    // Only this copy loses the expired mission; the record follows when a caller saves it. NextAt
    // stays, so the rest is still kept.
    if (state.Open && IsOver(request.game, *state.Open)) state.Open.reset();
    return state;
}

KeyValueObject InfoOf(Request& request) {
    KeyValueObject info;
    // Without a mission the info stays an empty object, which tells the client that there is none.
    if (const auto chase = StateOf(request).Open) {
        KeyValueObject mission;
        mission.Put("chaser_bonus_id", chase->Id).Put("type", Type).Put("text", chase->Text);
        mission.Put("icon", request.game.address + "/missions/mission-" + chase->Icon + ".webp");
        mission.Put("status", std::string(chase->Aim.IsReached() ? "READY_TO_COLLECT" : "IN_PROGRESS"));
        mission.Put("current_progress", chase->Aim.Progress).Put("target", chase->Aim.Target);
        mission.Put("min_bet", chase->Aim.MinBet).Put("coin_reward", chase->Coins);
        mission.Put("gold_rush_points_reward", chase->Points);
        info.Put("chaser_mission", std::move(mission)).Put("timer", request.game.SecondsUntil(chase->EndsAt));
    }
    return KeyValueObject().Put("chaserBonusInfo", std::move(info));
}

void AnswerInfo(Request& request) {
    request.Answer(InfoOf(request));
}

void PushInfo(Request& request) {
    // Also reached by the alarm at the mission's end. If the mission was missed the daily ones
    // return now; if it was done it still holds their place.
    if (!HasChaser(request)) PushDailyRush(request); // whose limits begin
    request.Push(Info, InfoOf(request));
}

void Begin(Request& request, JsonView wanted = {}) {
    const JsonView facts = request.game.Facts(Feature);
    ChaserState state = StateOf(request);
    // Missions take turns: with 3 of them and Dealt at 7, 7 % 3 gives index 1, and Dealt becomes
    // 8.
    const JsonView mission = facts["missions"][std::size_t(state.Dealt++) % facts["missions"].Count()];
    // An ordered time wins over that of the facts, and either is held between one second and a
    // week.
    const int64_t seconds = std::clamp<int64_t>(wanted["seconds"].Integer(facts["seconds"].Integer()), 1, Week);
    Chase chase{.Id = request.game.RandomText(),
                .Icon = std::string(mission["icon"].Text()),
                .Aim = Goal::Of(request, mission),
                .Coins = mission["coins"].Integer() * UsualBet(request),
                .Points = mission["points"].Integer(),
                .EndsAt = request.game.Now() + seconds};
    // Set after the rest because the number in the text is the lowest bet, which the goal has
    // worked out.
    chase.Text = WithNumber(mission["text"].Text(), chase.Aim.MinBet);
    const int64_t target = chase.Aim.Target;
    // "left" is turned into progress: 1 left of 50 starts at 49. Without it the start is 0, and 0
    // left makes the mission done at once.
    chase.Aim.Progress = target - std::clamp<int64_t>(wanted["left"].Integer(target), 0, target);
    state.Open = chase;
    // Counted from the end of the mission's time; Collect sets it again, counted from the collect.
    state.NextAt = chase.EndsAt + facts["rest"].Integer();
    // Has to be saved before PushInfo, which reads the record again.
    request.player.Remember(Kept, state);
    request.player.Alarms[Feature] = chase.EndsAt;
    PushInfo(request);
}

// It takes the place of the daily missions beside the reels, so it hides none that is urgent; and its prize is claimed
// in their popup, so there is none without them.
bool IsDue(Request& request, const ChaserState& state) {
    // Asked only for spins: orders and testers call Begin directly and pass over these conditions.
    Game& game = request.game;
    return game.Now() >= state.NextAt && Offers(game, Feature) && Offers(game, "dailyrush") &&
           !HasUrgentMission(request.player) && request.player.Level >= game.Facts(Feature)["level"].Integer();
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    ChaserState state = StateOf(request);
    if (!state.Open) {
        // A spin without a bet starts nothing, and the spin that starts a mission does not count
        // for it. Begin saves its own state, so the older copy here must not be saved after it.
        if (spin.bet > 0 && IsDue(request, state)) Begin(request);
        return;
    }
    Goal& aim = state.Open->Aim;
    const bool hasMoved = aim.Count(spin);
    request.player.Remember(Kept, state);
    if (!hasMoved) return;
    KeyValueObject news;
    news.Put("missionId", state.Open->Id).Put("type", Type).Put("progress", aim.Progress).Put("target", aim.Target);
    request.Push("CHALLENGE_PROGRESS", std::move(news));
}

void Collect(Request& request) {
    ChaserState state = StateOf(request);
    // Taken out of the local copy only. If the test below fails nothing is saved, and the mission
    // stays open in the record.
    const auto chase = std::exchange(state.Open, {});
    if (!chase || chase->Id != request.Text("mission_id") || !chase->Aim.IsReached())
        return request.Answer(KeyValueObject().Put("error", "the mission is not ready"));
    state.NextAt = request.game.Now() + request.game.Facts(Feature)["rest"].Integer();
    // Saved without the mission before anything is paid, so a second request finds nothing to
    // collect.
    request.player.Remember(Kept, state);
    request.player.Coins += chase->Coins;
    KeyValueObject answer;
    answer.Put("coin_reward", chase->Coins);
    AddGoldRushPoints(request, chase->Points, answer);
    request.Answer(answer.Put("total_coins", request.player.Coins));
    PushInfo(request);
}

// A command takes just the request, and a default argument does not change the type of Begin.
void BeginAnew(Request& request) {
    Begin(request);
}

void OrderChase(OrderCall& call) {
    call.game.ActForEverybodyThere([&call](Request& request) { Begin(request, call.parameters); });
}

const Commands commands{
    {Info, AnswerInfo}, {"COLLECT_CHASER_BONUS", Collect}, {"RESET_CHASER_BONUS", ForTesters<BeginAnew>}};
const Orders orders{{"chaser", OrderChase}};
const Alarms alarms{{Feature, PushInfo}};
const SpinPart spin{CountSpin, SpinPart::Late}; // after the daily missions

}

bool HasChaser(Request& request) {
    // One that is done but not collected still counts; one that has run out does not, even before
    // its alarm.
    return StateOf(request).Open.has_value();
}

}
