// Events of challenges (challenges.json): one mission after the other, until the event's time is up and it starts anew.
//
//     curl localhost:PORT/control/challengesVersion -d '{"version": 2}'   from the client's next start on
//     curl localhost:PORT/control/challenge -d '{"event": "trail", "step": 3, "with": {"claim": false}}'
//     curl localhost:PORT/control/challengeComplete -d '{"event": "trail"}'   without an event: all
//     curl localhost:PORT/control/challengeTime -d '{"seconds": 5}'           so long until all events end
#include "server/core/Goals.h"
#include "server/core/Offers.h"
#include "server/core/Orders.h"
#include "server/core/Texts.h"
#include "server/features/blast/Blast.h"
#include "server/features/diro/Diro.h"
#include "server/features/lottery/Lottery.h"
#include "server/features/minigames/MiniGames.h"
#include "server/features/room/Room.h"
#include "server/features/scratchcard/ScratchCards.h"

namespace Server {

namespace {

// ListCommand names both the request that TellChallenges answers and the push that brings the same
// list unasked.
constexpr std::string_view Feature = "challenges", ListCommand = "GET_CHALLENGES_V2_DATA";

struct Setting {
    int64_t Version = 0; // 0: that of the data
};
JSON_FIELDS(Setting, JSON_KEYS(Setting, Version))

// Where a player stands in one event.
struct Run {
    std::string Id; // of its challenge; empty: all are collected
    // Step counts from 0 into the event's missions and equals their number once all are collected.
    // Coins is fixed when the challenge is dealt, so a later change of the usual bet does not
    // alter a promised reward.
    int64_t Step = 0, EndsAt = 0, Coins = 0;
    Server::Goal Goal;
    // It comes before all facts in Terms and stays for the later steps of this run; only a new
    // Start replaces it.
    Json With = Json::Object(); // what an order has changed
};
JSON_FIELDS(Run, JSON_KEYS(Run, Id, Step, EndsAt, Coins, Goal, With))

struct State {
    // The number in the last id given out, shared by all events. It only grows, so an id that the
    // client still holds cannot fit a later challenge.
    int64_t Dealt = 0;
    OrderedMap<std::string, Run> Runs; // by event
};
JSON_FIELDS(State, JSON_KEYS(State, Dealt, Runs))

int64_t VersionOf(Game& game) {
    const int64_t ordered = game.Recall<Setting>(Feature).Version;
    return ordered ? ordered : game.Facts("challenges")["version"].Integer();
}

bool IsReady(const Run& run) {
    // After the last collect the goal is still the old, reached one; the empty id is what keeps
    // such a run from being paid again.
    return !run.Id.empty() && run.Goal.IsReached();
}

double HowFar(Game& game, const Run& run) {
    // Step 2 with half of its goal done gives 2.5. A run whose time is up counts as 0 unless it
    // waits for its collect.
    return run.EndsAt > game.Now() || IsReady(run) ? double(run.Step) + run.Goal.ShareDone() : 0;
}

// Declared ahead because JoinRuns needs it, Kept needs JoinRuns, and the class below needs Kept.
void PayChallenge(Request& request, const std::string& event, const Run& run);

// An event has room for one challenge, the further one. Another one that is done is paid, with all that it brings.
void JoinRuns(Merge& merge, State& state, State& other) {
    // With the higher counter, new ids start above those of both sides.
    state.Dealt = std::max(state.Dealt, other.Dealt);
    for (auto& [event, run] : other.Runs) {
        // Creates an empty run if the player has none for this event. That one counts as 0, so any
        // progress on the other side takes its place; otherwise Renew starts it.
        Run& own = state.Runs[event];
        // After the swap "run" is the one that loses its place, and only that one is looked at
        // below.
        if (HowFar(merge.game, run) > HowFar(merge.game, own)) std::swap(own, run);
        if (!IsReady(run)) continue;
        // Paying needs a Request, which a merge does not have, so it is put off. Event and run are
        // captured by value because the loop's own are gone by then.
        merge.owed.push_back([event, run](Request& request) { PayChallenge(request, event, run); });
    }
}

const PlayerRecord<State> Kept{Feature, JoinRuns};

// One player's challenges, for the time of one request.
class Challenges {
public:
    explicit Challenges(Request& request)
        : _request(request), _facts(request.game.Facts("challenges")),
          _version(_facts["versions"][std::to_string(VersionOf(request.game))]), _state(request.player.Recall(Kept)) {}

    // Changes live in this object's _state until this call. Whoever changes a run has to call it
    // afterwards, or the next request starts from the old record.
    void Keep() { _request.player.Remember(Kept, _state); }

    // Starts the events that are due. What was reached in time waits for its collect. True when the list has changed.
    bool Renew() {
        bool hasChanged = false;
        for (const std::string& event : Events()) {
            const auto run = _state.Runs.find(event);
            // This also holds for a run with all missions collected: it stays closed until the
            // event's end and only then starts anew.
            if (run != _state.Runs.end() && run->second.EndsAt > _request.game.Now()) continue;
            // A reached goal only gets a new end and keeps its step, so the player goes on from
            // there after collecting.
            if (run != _state.Runs.end() && IsReady(run->second))
                run->second.EndsAt = NextEnd(event);
            else if (_request.player.Level + _version["levelsAhead"].Integer() >=
                     _facts["events"][event]["level"].Integer())
                Start(event, 0, Json::Object());
            else
                continue;
            hasChanged = true;
        }
        return hasChanged;
    }

    void Start(const std::string& event, int64_t step, Json with) {
        // Checked before the assignment, so a wrong order leaves the present run as it was.
        if (step < 0 || step >= Steps(event)) throw std::invalid_argument("there is no such challenge");
        // Replaces the whole run. Id, Goal and Coins are empty here until Deal fills them.
        Run& run = _state.Runs[event] = {.Step = step, .EndsAt = NextEnd(event), .With = std::move(with)};
        Deal(event, run);
    }

    // The ids of those that have moved.
    std::vector<std::string> Count(const PlayedSpin& spin) {
        std::vector<std::string> moved;
        // The level is tested first because Goal.Count changes the goal: a challenge shown ahead
        // of the player's level must not move.
        for (auto& [event, run] : Open())
            if (_request.player.Level >= Terms(event, *run).View()["level"].Integer() && run->Goal.Count(spin))
                moved.push_back(run->Id);
        return moved;
    }

    // Only fills the goal. The reward still has to be collected, and an empty name means every
    // open event.
    void Complete(std::string_view only) {
        for (auto& [event, run] : Open())
            if (only.empty() || event == only) run->Goal.Progress = run->Goal.Target;
    }

    void EndIn(int64_t seconds) {
        // Goes over all stored runs, not just the open ones, so an event that is already finished
        // starts anew after this time too.
        for (auto& [event, run] : _state.Runs)
            run.EndsAt = _request.game.Now() + seconds;
    }

    KeyValueObject Pay(const std::string& event, const Run& run) { return Pay(Terms(event, run), run.Coins); }

    // Those of them that are there to be collected.
    KeyValueArray Collect(const std::set<std::string>& ids) {
        KeyValueArray paid;
        for (auto& [event, run] : Open()) {
            // The time is not tested: what was reached can be collected after the event's end.
            if (!IsReady(*run) || !ids.contains(run->Id)) continue;
            // Paid before the step moves on, because Terms looks up the mission at run->Step. The
            // id also has to be told before Deal gives a new one.
            const KeyValueObject collected = Pay(event, *run);
            paid.push_back(KeyValueObject().Put("challengeId", run->Id).Put("challengeCollected", collected));
            // Past the last mission Deal leaves the id empty, which takes the run out of Open.
            ++run->Step;
            Deal(event, *run);
        }
        return paid;
    }

    KeyValueObject List() {
        KeyValueArray list;
        for (auto& [event, run] : Open())
            list.push_back(Tell(event, *run));
        return KeyValueObject().Put("challenges", std::move(list));
    }

    // A list cannot say that a challenge is complete, so those are told again and again until they are collected.
    void PushProgress(const std::vector<std::string>& moved = {}) {
        KeyValueArray news;
        for (auto& [event, run] : Open())
            if (IsReady(*run) || std::ranges::count(moved, run->Id))
                news.push_back(KeyValueObject()
                                   .Put("challengeId", run->Id)
                                   .Put("progress", double(run->Goal.Progress))
                                   .Put("completed", IsReady(*run)));
        if (!news.empty())
            _request.Push("UPDATE_CHALLENGES_V2", KeyValueObject().Put("challengeProgress", std::move(news)));
    }

    void PushAll() {
        // The list goes first, so that the client knows the ids which the progress then names.
        _request.Push(ListCommand, List());
        PushProgress();
    }

private:
    int64_t Steps(const std::string& event) const { return int64_t(_facts["events"][event]["missions"].Count()); }

    int64_t NextEnd(const std::string& event) const {
        const int64_t lasts = _facts["events"][event]["hours"].Integer(24) * Hour;
        // Ends lie on whole multiples of the duration, the same for all players, and always after
        // now. With 24 hours and a clock at hour 60, 60 / 24 is 2, so the end is at hour 72 and
        // the first run lasts only 12 hours.
        return (_request.game.Now() / lasts + 1) * lasts;
    }

    std::vector<std::string> Events() const {
        // While the feature is not offered there are no events, so Renew and Open pass over the
        // stored runs without deleting them.
        return Offers(_request.game, Feature) ? FromJson<std::vector<std::string>>(_version["events"])
                                              : std::vector<std::string>();
    }

    // The pointers lead into _state.Runs, so a change through them is a change of the state. Do
    // not add runs while holding them.
    std::vector<std::pair<std::string, Run*>> Open() {
        std::vector<std::pair<std::string, Run*>> open;
        for (const std::string& event : Events())
            if (const auto run = _state.Runs.find(event);
                run != _state.Runs.end() && !run->second.Id.empty() && run->second.Step < Steps(event))
                open.emplace_back(event, &run->second);
        return open;
    }

    Json Terms(const std::string& event, const Run& run) const {
        Json terms = run.With;
        const JsonView facts = _facts["events"][event];
        // Only missing keys are filled in, so the order is the precedence: the order's changes,
        // the mission, the event, then the version. A level given by the mission hides the one of
        // its event.
        for (JsonView source : {facts["missions"][std::size_t(run.Step)], facts, _version})
            terms.MergeMissing(source);
        return terms;
    }

    void Deal(const std::string& event, Run& run) {
        run.Id.clear();
        if (run.Step >= Steps(event)) return;
        const Json terms = Terms(event, run);
        // For example "trail-7", when six challenges of any event were dealt before.
        run.Id = fmt::format("{}-{}", event, ++_state.Dealt);
        run.Goal = Goal::Of(_request, terms);
        // The facts give coins as a multiple of the usual bet: 20 at a usual bet of 1000 promises
        // 20000.
        run.Coins = terms.View()["coins"].Integer() * UsualBet(_request);
    }

    KeyValueObject Pay(JsonView terms, int64_t coins) {
        _request.player.Coins += coins;
        _request.player.VipPoints += terms["vip"].Integer();
        if (const int64_t tickets = terms["lotteryTickets"].Integer()) GrantLotteryTickets(_request, tickets);
        if (const int64_t picks = terms["blastPicks"].Integer()) GrantBlastPicks(_request, picks);
        // Coins, points, tickets and picks are credited directly; only the games are returned,
        // since the client needs their ids to open them.
        KeyValueObject games;
        if (terms["diro"].Bool()) games.Put("diroId", GrantDiroGame(_request));
        if (terms["miniGame"].Bool()) games.Put("minigameIds", std::vector{GrantMiniGame(_request)});
        if (terms["scratchCard"].Bool()) games.Put("scratchCardId", DealScratchCard(_request));
        return games;
    }

    std::string Picture(std::string_view name) const {
        return fmt::format("{}/challenges/challenge-{}.webp", _request.game.address, name);
    }

    KeyValueObject TellRewards(JsonView terms, int64_t coins) const {
        KeyValueObject rewards;
        if (coins > 0) rewards.Put("cashAmount", double(coins));
        // Pairs of the name in the facts and the name that the client expects, as "vip" is told as
        // "vipPoints".
        for (auto [fact, key] :
             {std::pair{"vip", "vipPoints"}, {"blastPicks", "blastPicks"}, {"lotteryTickets", "lotteryTickets"}})
            if (terms[fact].Integer() > 0) rewards.Put(key, terms[fact].Integer());
        if (terms["diro"].Bool()) rewards.Put("diroIconURL", _request.game.address + "/inbox/inbox-diro.webp");
        if (terms["miniGame"].Bool())
            rewards.Put("minigame", KeyValueArray{KeyValueObject().Put("iconURL", MiniGameIcon(_request.game))});
        return rewards;
    }

    KeyValueObject Tell(const std::string& event, const Run& run) const {
        // Has to live until the end of the method, because terms is only a view of it.
        const Json merged = Terms(event, run);
        const JsonView terms = merged;
        const Goal& goal = run.Goal;
        KeyValueObject requirements;
        if (goal.MinBet > 0) requirements.Put("minBet", double(goal.MinBet));
        if (goal.Machine) requirements.Put("relatedMachines", std::vector{goal.Machine});
        // The completed count is Step itself: as steps count from 0, step 2 has two missions
        // behind it.
        KeyValueObject told = KeyValueObject()
                                  .Put("eventId", event)
                                  .Put("challengeId", run.Id)
                                  .Put("challengeIcon", Picture(terms["icon"].Text()))
                                  .Put("tooltipIcon", Picture(terms["badge"].Text()))
                                  .Put("title", WithNumber(terms["title"].Text(), goal.Target))
                                  .Put("description", std::string(terms["description"].Text()))
                                  .Put("minimum_level", int32_t(terms["level"].Integer()))
                                  .Put("rewards", TellRewards(terms, run.Coins))
                                  .Put("challengeRequirements", requirements)
                                  .Put("progressTarget", double(goal.Target))
                                  .Put("progressCurrent", double(goal.Progress))
                                  .Put("endTime", _request.game.SecondsUntil(run.EndsAt))
                                  .Put("collectAction", terms["claim"].Bool())
                                  .Put("showReward", true)
                                  .Put("showClientRewardPopup", terms["popup"].Bool())
                                  .Put("infoPopupBackgroundURL", Picture("info"))
                                  .Put("clientRewardPopupBackgroundURL", Picture("reward"))
                                  .Put("isIndividual", terms["alone"].Bool())
                                  .Put("showPercentage", terms["percent"].Bool())
                                  .Put("totalMissionCount", int32_t(Steps(event)))
                                  .Put("completedMissionCount", int32_t(run.Step));
        if (terms["symbol"].Exists()) told.Put("symbolName", std::string(terms["symbol"].Text()));
        if (terms["tapPopup"].Exists()) told.Put("indicatorPopupId", int32_t(terms["tapPopup"].Integer()));
        return told;
    }

    Request& _request;
    // _version is looked up in _facts by the constructor, so _facts has to stay declared before
    // it.
    JsonView _facts, _version;
    State _state;
};

void PayChallenge(Request& request, const std::string& event, const Run& run) {
    // Nothing is kept here on purpose of the merge: this run has already lost its place in the
    // record, and only its rewards reach the player.
    Challenges(request).Pay(event, run);
}

void TellChallenges(Request& request) {
    Challenges challenges(request);
    challenges.Renew();
    challenges.Keep();
    request.Answer(challenges.List());
    challenges.PushProgress();
}

void CollectChallenges(Request& request) {
    const auto* several = request.parameters.Get<std::vector<std::string>>("challengeIds");
    Challenges challenges(request);
    // The client names either several challenges or a single one, and both become the same set.
    KeyValueArray paid = challenges.Collect(several ? std::set(several->begin(), several->end())
                                                    : std::set{request.Text("challengeId")});
    // Nothing has been changed at this point, so there is nothing to keep.
    if (paid.empty()) return request.Answer(KeyValueObject().Put("error", "there is nothing to collect"));
    // Renewed after the collect, not before: an event that is over then starts again at its first
    // mission, while renewing first would only have moved its end.
    challenges.Renew();
    challenges.Keep();
    request.Answer(KeyValueObject().Put("completed_challenges", std::move(paid)));
    challenges.PushAll();
}

void TellVersion(Request& request, KeyValueObject& login) {
    login.Put("challenges_version", int32_t(VersionOf(request.game)));
}

void TellAtTheSeat(Request& request, const Machine&, KeyValueObject&) {
    // Nobody has asked here, so without the feature not even an empty list is pushed.
    if (!Offers(request.game, Feature)) return;
    Challenges challenges(request);
    challenges.Renew();
    challenges.Keep();
    challenges.PushAll();
}

void CountSpin(Request& request, const PlayedSpin& spin, KeyValueObject&) {
    if (!Offers(request.game, Feature)) return;
    Challenges challenges(request);
    // Comes before the count, so that this spin already counts for an event that has just begun,
    // and so that its list arrives before its progress.
    if (challenges.Renew()) request.Push(ListCommand, challenges.List());
    challenges.PushProgress(challenges.Count(spin));
    challenges.Keep();
}

void OrderVersion(OrderCall& call) {
    const int64_t version = call.parameters["version"].Integer();
    // Refused here because every Challenges object looks up its events under this number.
    if (!call.game.Facts("challenges")["versions"][std::to_string(version)].Exists())
        throw std::invalid_argument("there is no such version");
    call.game.Remember(Feature, Setting{version});
}

void ForEverybody(OrderCall& call, const std::function<void(Challenges&)>& change) {
    call.game.ActForEverybodyThere([&](Request& request) {
        Challenges challenges(request);
        // Brings due events to life before the change, so that an order to complete them or to end
        // them finds them running.
        challenges.Renew();
        change(challenges);
        challenges.Keep();
    });
}

void OrderChallenge(OrderCall& call) {
    const JsonView with = call.parameters["with"];
    ForEverybody(call, [&](Challenges& challenges) {
        challenges.Start(std::string(call.parameters["event"].Text()), call.parameters["step"].Integer(),
                         with.Exists() ? Json(with) : Json::Object());
        challenges.PushAll();
    });
}

void OrderComplete(OrderCall& call) {
    ForEverybody(call, [&](Challenges& challenges) {
        challenges.Complete(call.parameters["event"].Text());
        // No ids are needed, as completed challenges are told in any case.
        challenges.PushProgress();
    });
}

void OrderTime(OrderCall& call) {
    ForEverybody(call, [&](Challenges& challenges) {
        challenges.EndIn(call.parameters["seconds"].Integer(5));
        // The end time stands only in the list, so a push of the progress would not be enough.
        challenges.PushAll();
    });
}

const Commands commands{{ListCommand, TellChallenges}, {"COLLECT_CHALLENGES_V2", CollectChallenges}};
const LoginPart login{TellVersion};
const JoinPart join{TellAtTheSeat};
const SpinPart spin{CountSpin};
const Orders orders{{"challengesVersion", OrderVersion},
                    {"challenge", OrderChallenge},
                    {"challengeComplete", OrderComplete},
                    {"challengeTime", OrderTime}};

}

}
