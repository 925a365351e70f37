// Whole spins without a machine: small stand-ins for the HUD, the reels, the wheel, the app and its server hold and
// release the tasks, and what the engine tells the app is compared.
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/requests/SpinClient.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Random.h"
#include "runtime/data/Json.h"
#include "server/slots/SlotMachine.h"
#include "tests/Fixture.h"

#include <fstream>
#include <sstream>

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

class SpinCycle : public WorldTest {
protected:
    static constexpr double WorkTime = 0.1;

    SpinCycle() {
        // Games name their mode and the type is looked up here. A mode outside this list, such as
        // "lost" in the cases below, belongs to no game that can be played.
        manager.SetModeToGameTypes({{"main", GameType::SLOT},
                                    {"free", GameType::SLOT},
                                    {"wheel", GameType::WHEEL},
                                    {"picks", GameType::PICKEM},
                                    {"match", GameType::MATCH}});
        StandInForTheMachine();
        StandInForTheApp();
        NoteWhatTheAppHears();
    }
    // The scene object is destroyed while the hub references, the owner and the string still
    // exist, since its components may use them on the way out.
    ~SpinCycle() override { manager.Object().DestroyNow(); }

    void StandInForTheMachine() {
        // A refused bet cancels the spin and asks for nothing. An accepted one asks for the result
        // first and then reports the bet as verified, so the request is already under way when the
        // spin goes on.
        global.AddListener<Bet::VerifyBetSignal>(owner, [this] {
            if (isBetRefused) {
                global.Dispatch<UI::SpinCanceledSignal>();
                return;
            }
            global.Dispatch<API::GetSpinResultSignal>(0);
            global.Dispatch<API::BetVerifiedSignal>();
        });
        Works<Slot::GameResultSignal>(game);
        Works<Slot::TerminateAllReelsSignal>(game);
        Works<Slot::DisplayWinsSignal>(game);
        Works<Project::Wheel::GameResultSignal>(game);
        Works<Project::Wheel::DisplayWinsSignal>(game);
        Works<PickemMatch::GameResultSignal>(game);
        // A second listener on a signal that also holds a task. The word shows that the reels were
        // ended without a proper result.
        game.AddListener<Slot::TerminateAllReelsSignal>(owner, [this] { Note("terminate"); });
        // Keeps the last mode asked for, so a case can check that the machine is back in the main
        // game afterwards.
        game.AddListener<SpinModeManager::ManageSpinModeSignal>(owner, [this](const std::string& to) { mode = to; });
    }

    // Whoever hears the signal has a task for a while.
    template <class S>
    void Works(SignalHub& hub) {
        hub.AddListener<S>(owner, [this] {
            // The task is registered during the dispatch itself. The sender therefore finds the
            // barrier held as soon as the dispatch returns and cannot run past work that has just
            // begun.
            manager.RegisterWaitOnTask<S>();
            After(owner, WorkTime, [this] { manager.UnRegisterWaitOnTask<S>(); });
        });
    }

    void StandInForTheApp() {
        // No definition is loaded here, so an empty root takes its place.
        file.root = std::make_shared<KVR::SlotEngine::Client::SDF::Root>();
        // The app's side of a request. Just the requests for a further game name a game_mode, so
        // the word "ask for" marks those and the first request of a spin leaves no trace.
        auto ask = [this](KVR::SlotEngine::Client::SDF::SpinRequestData& request) {
            auto game = Json::Parse(request.content);
            if (game["game_mode"].Exists()) Note("ask for " + std::string(game["game_mode"].Text()));
            Answer();
        };
        global.Dispatch<Project::SDF::InitializeSignal>(
            ask, std::make_shared<KVR::SlotEngine::Client::SDF::SpinRequestData>());
        global.AddListener<API::RequestBonusChoiceSignal>(owner, [this](int, const std::vector<SubGameChoice>&) {
            // Three choices come one after the other. Index 7 does not exist and must be passed
            // over, index 1 counts, and index 0 comes after the decision and must change nothing.
            After(owner, WorkTime, [this] { global.Dispatch<API::SelectBonusChoiceSignal>(0, 7); }); // there is none
            After(owner, 2 * WorkTime, [this] { global.Dispatch<API::SelectBonusChoiceSignal>(0, 1); });
            After(owner, 3 * WorkTime, [this] { global.Dispatch<API::SelectBonusChoiceSignal>(0, 0); });
        });
    }
    void Answer() {
        // An empty queue and an empty text differ: with no entry the server stays silent, while an
        // empty text delivers a null result.
        if (answers.empty()) return;
        auto answer = answers.front();
        answers.erase(answers.begin());
        // The entry is copied and taken off the queue before the delay, so a second request
        // meanwhile gets the next one.
        After(owner, WorkTime,
              [this, answer] { manager.SetSpinResultAPI(0, answer.empty() ? nullptr : SpinResult::Read(answer)); });
    }

    // Each lambda turns the parameters of one signal into words. Its parameter list has to match
    // that of the signal, because the listener is built from it.
    void NoteWhatTheAppHears() {
        On<API::ReelsSpinningSignal>([](bool spinning) { return spinning ? "spin" : "stop"; });
        On<API::OnGameWillStart>([](int, const std::string& type) { return "won " + type; });
        On<API::GameCompleteSignal>([](int, int index, const GameResultPtr&) { return fmt::format("game {}", index); });
        On<API::AllGamesCompleteSignal>(
            [](const SpinResultPtr& result) { return fmt::format("all {}", result->total_coins_won); });
        On<API::OnEnterFreeSpinsSignal>(
            [](int, const std::string& mode, int rounds) { return fmt::format("enter {} x{}", mode, rounds); });
        On<API::FreeSpinsRetriggerSignal>(
            [](int, const std::string& mode, int rounds) { return fmt::format("more {} +{}", mode, rounds); });
        On<API::OnExitFreeSpinsSignal>(
            [](int, const std::string& mode, const SpinResultPtr&) { return "exit " + mode; });
        On<API::OnEnterWheelSignal>([](int, const std::string& mode, int) { return "enter " + mode; });
        On<API::OnExitWheelSignal>([](int, const std::string& mode) { return "exit " + mode; });
        On<API::OnEnterPickemSignal>([](int, const std::string& mode, int) { return "enter " + mode; });
        On<API::OnExitPickemSignal>([](int, const std::string& mode, const PickemExitData& data) {
            return fmt::format("exit {} {}{}", mode, data.WonCoins, data.WonAnotherPickem ? " again" : "");
        });
        On<API::RespinStartSignal>([](int index, int count) { return fmt::format("respin {}/{}", index, count); });
        On<API::RequestBonusChoiceSignal>(
            [](int, const std::vector<SubGameChoice>& choices) { return fmt::format("choose of {}", choices.size()); });
        On<API::EventSignal>([](const std::string& name) { return "event " + name; });
        On<API::JackpotWonSignal>([](const std::string&, int64_t coins) { return fmt::format("jackpot {}", coins); });
        On<UI::RecoverFreeSpinsSignal>([](const std::shared_ptr<BonusTracker>& tracker) {
            return fmt::format("recover {}/{}", tracker->roundsPlayed, tracker->totalRounds);
        });
        // This signal marks the end of a spin. PlayOn waits for the word, though some signals,
        // such as the total after a wheel game, are still heard after it.
        global.AddListener<SpinButtonManager::CheckForAutoSpinSignal>(owner, [this] { Note("over"); });
    }
    template <class S, class F>
    void On(F describe) {
        // Passing the call operator lets the compiler deduce the parameter types of the lambda.
        // This works for lambdas with fixed parameter types, not for generic ones, whose call
        // operator is a template.
        OnSignature<S>(describe, &F::operator());
    }
    template <class S, class F, class R, class... A>
    void OnSignature(F describe, R (F::*)(A...) const) {
        // The listener gets exactly the deduced parameters. Converting to std::string lets a
        // lambda return either a literal or a formatted string.
        global.AddListener<S>(owner, [this, describe](A... parameters) { Note(std::string(describe(parameters...))); });
    }
    void Note(const std::string& what) { heard += (heard.empty() ? "" : ", ") + what; }

    void Spin() { manager.OnSpinPressed(); }
    // What the app heard until the spin was over.
    std::string Play(std::vector<std::string> results) {
        answers = std::move(results);
        // Cleared before the press, since the first words may be heard during the press itself.
        heard.clear();
        Spin();
        return PlayOn();
    }
    std::string PlayOn() {
        // Waits at most 100 steps of 0.1 seconds, so a spin that never ends shows up as a string
        // without "over" rather than as an endless loop. The string must not end with "over"
        // beforehand, or nothing is waited for.
        for (int i = 0; i < 100 && !heard.ends_with("over"); ++i)
            Advance(0.1);
        // Leaves time for whatever follows the end of the spin, so that late or surplus signals
        // land in the string too.
        Advance(0.5);
        return heard;
    }

    using GameType = KVR::SlotEngine::Client::SDF::GameType;
    using SpinResult = KVR::SlotEngine::Client::SDF::SpinResult;
    using SubGameChoice = KVR::SlotEngine::Client::SDF::SubGameChoice;
    using BonusTracker = KVR::SlotEngine::Client::SDF::BonusTracker;

    // The tag is set before any component is added, so it is there from their first moment on.
    static SceneObject& Tagged() {
        auto& object = SceneObject::Create("SignalManager");
        object.SetTag("SignalManager");
        return object;
    }

    // The order of these members matters: the file, the client and the game hub are all taken from
    // the manager, which must exist first. They are references, as the scene owns the objects.
    SignalManager& manager = Tagged().Add<SignalManager>();
    SlotDefinitionFile& file = manager.Object().Add<SlotDefinitionFile>();
    SpinClient& client = manager.Object().Add<SpinClient>();
    SignalHub& global = SignalHub::Global();
    SignalHub& game = manager.GetSignalHub(0);
    Owner owner;
    std::vector<std::string> answers;
    std::string heard, mode;
    bool isBetRefused = false;
};

// A result with these games.
std::string Result(int coins, std::string_view games, std::string_view subGames = "") {
    // Games and sub games are spliced in as raw JSON, several of them separated by commas. Games
    // are those already played out by the server, sub games those still to be asked for.
    return fmt::format(R"({{"total_coins_won": {}, "game_results": [{}], "sub_games": [{}]}})", coins, games, subGames);
}

// A mere member, to be put inside a game object, whereas FreeSpin is a complete game.
constexpr auto Free3 = R"("bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 3}])";
constexpr auto FreeSpin = R"({"type": "slot", "game_mode_name": "free", "is_free_spin": true})";

}

TEST_F(SpinCycle, TellsTheAppWhatHappens) {
    auto main = [](std::string_view more) {
        // The comma is added only if something follows, as a trailing one would break the JSON.
        return fmt::format(R"({{"type": "slot", "game_mode_name": "main"{}{}}})", more.empty() ? "" : ", ", more);
    };
    auto bonus = [](std::string_view type, std::string_view mode) {
        return fmt::format(R"("bonus_prizes": [{{"game_type": "{}", "game_name": "{}", "rounds": 1}}])", type, mode);
    };
    auto free = std::string(FreeSpin);

    // The first answer belongs to the spin, and later ones are used up by requests for further
    // games. Their coins add up: a spin of 1 and a free spin of 4 end in "all 5".
    struct Case {
        std::string_view what;
        std::vector<std::string> answers;
        std::string_view heard;
    };
    // In the second free spin case 3 rounds are won and 1 more in the second of them, so 4 free
    // spins follow the main game as games 1 to 4. The total is told when the last slot game shows
    // its win, ahead of "game 4". After a wheel or a pickem it comes after "over".
    for (auto& [what, answers, expected] : std::vector<Case>{
             {"a loss", {Result(0, main(""))}, "spin, stop, all 0, game 0, over"},
             {"a jackpot",
              {Result(70, main(R"("jackpot_events": [{"won_jackpot": true, "won_amount": 70}, {}])"))},
              "spin, stop, jackpot 70, all 70, game 0, over"},
             {"free spins, won again in the second",
              {Result(50, main(Free3) + "," + free + "," +
                              R"({"type": "slot", "game_mode_name": "free", "is_free_spin": true, "bonus_prizes":
                                  [{"game_type": "freespins", "game_name": "free", "rounds": 1}]},)" +
                              free + "," + free)},
              "spin, won freespins, stop, game 0, enter free x3, spin, stop, game 1, spin, won freespins, stop, game "
              "2, "
              "more free +1, spin, stop, game 3, spin, stop, all 50, game 4, exit free, over"},
             {"respins",
              {Result(5, main(R"("respins_awarded": 2, "respin_count": 2)") + "," +
                             main(R"("respin_index": 1, "respin_count": 2)") + "," +
                             main(R"("respin_index": 2, "respin_count": 2)"))},
              "spin, stop, game 0, respin 1/2, spin, stop, game 1, respin 2/2, spin, stop, all 5, game 2, over"},
             {"the wheel",
              {Result(9, main(bonus("wheel", "wheel")) + R"(, {"type": "wheel", "game_mode_name": "wheel"})")},
              "spin, won wheel, stop, game 0, enter wheel, game 1, exit wheel, over, all 9"},
             {"picks",
              {Result(9, main(bonus("pickem", "picks")) +
                             R"(, {"type": "pickem", "game_mode_name": "picks", "coins_won": 9})")},
              "spin, won pickem, stop, game 0, enter picks, game 1, exit picks 9, over, all 9"},
             {"a match game is played as picks",
              {Result(9, main(bonus("pickem", "match")) + R"(, {"type": "match", "game_mode_name": "match"})")},
              "spin, won pickem, stop, game 0, enter match, game 1, exit match 0, over, all 9"},
             {"a game that the server evaluates when it is played",
              {Result(1, main(bonus("freespins", "free")), R"({"game_mode": "free", "event": "hello"})"),
               Result(4, FreeSpin)},
              "spin, won freespins, stop, game 0, enter free x1, event hello, spin, ask for free, stop, all 5, game 1, "
              "exit free, over"},
             {"the second of two bonuses, chosen",
              {Result(1, main(R"("bonus_prizes": [{"game_type": "choices", "choices": [
                              {"bonus_prize": {"game_type": "wheel", "game_name": "wheel", "rounds": 1}},
                              {"bonus_prize": {"game_type": "freespins", "game_name": "free", "rounds": 1}}]}])"),
                      R"({"game_mode": "choices", "choices": [{"sub_games": [{"game_mode": "wheel"}]},
                                                              {"sub_games": [{"game_mode": "free"}]}]})"),
               Result(4, FreeSpin)},
              "spin, won choices, stop, game 0, choose of 2, enter free x1, spin, ask for free, stop, all 5, game 1, "
              "exit free, over"},
             // Whatever comes, the player can spin again.
             {"no result", {""}, "spin, terminate, over"},
             {"a result without games", {Result(4, "")}, "spin, terminate, all 4, over"},
             {"a game of no mode",
              {Result(3, main("") + R"(, {"type": "slot", "game_mode_name": "lost"})")},
              "spin, stop, game 0, all 3, over"},
             {"a further game that the server does not send",
              {Result(3, main(""), R"({"game_mode": "free"})"), Result(0, "")},
              "spin, stop, game 0, spin, ask for free, terminate, all 3, over"},
             {"free spins of which one comes",
              {Result(3, main(Free3) + "," + free)},
              "spin, won freespins, stop, game 0, enter free x3, spin, stop, all 3, game 1, exit free, over"},
             {"free spins of which none comes",
              {Result(3, main(Free3), R"({"game_mode": "free"})"), Result(0, "")},
              "spin, won freespins, stop, game 0, enter free x3, spin, ask for free, terminate, all 3, exit main, "
              "over"},
         }) {
        EXPECT_EQ(Play(answers), expected) << what;
        // The cases share one manager, so a state, task or mode left over would spoil the next
        // one. The description of the barrier names the task that was not released.
        EXPECT_EQ(manager.State(), SignalManagerState::IDLE) << what;
        EXPECT_TRUE(manager.IsNotWaiting()) << what << ": " << manager.Barrier().Describe();
        EXPECT_EQ(mode, "main") << what;
    }
}

TEST_F(SpinCycle, StopsWhatIsBeingShown) {
    // A lambda's template parameter cannot be named conveniently in a call, so the signal type
    // travels in an empty std::type_identity argument.
    auto hear = [this]<class S>(std::type_identity<S>, SignalHub& hub, const char* what) {
        hub.AddListener<S>(owner, [this, what] { Note(what); });
    };
    hear(std::type_identity<Slot::StopAllReelsSignal>(), game, "reels");
    hear(std::type_identity<Slot::StopDisplayingWinsSignal>(), game, "wins");
    hear(std::type_identity<Project::TextManager::StopDisplayingTextSignal>(), global, "texts");
    hear(std::type_identity<UI::StopDisplayingAnimationSignal>(), global, "animations");
    hear(std::type_identity<Slot::StopDisplayingPreWinsSignal>(), game, "stage 1");
    hear(std::type_identity<Slot::StopDisplayingPreWins2Signal>(), game, "stage 2");
    hear(std::type_identity<Slot::StopDisplayingPreWins3Signal>(), game, "stage 3");

    struct Case {
        std::vector<SignalType> running;
        std::string_view stopped;
    };
    // The slam is the stop signal used as a task: while it is held, the reels are already being
    // stopped.
    auto reels = SignalType::Of<Slot::GameResultSignal>(), slam = SignalType::Of<Slot::StopAllReelsSignal>(),
         wins = SignalType::Of<Slot::DisplayWinsSignal>(), text = SignalType::Of<UI::DisplayWinsSignal>(),
         stage1 = SignalType::Of<Slot::DisplayPreWinsStage1Signal>(),
         stage2 = SignalType::Of<Slot::DisplayPreWinsStage2Signal>(),
         stage3 = SignalType::Of<Slot::DisplayPreWinsStage3Signal>();
    // Running reels come first, so a press stops them and leaves the wins alone. During a slam a
    // press does nothing. Wins or their texts come next and are stopped together with the
    // animations. The stages before the wins go one per press, the earliest first: with stages 1
    // and 2 held, just stage 1 is stopped.
    for (auto& [running, stopped] : std::vector<Case>{{{}, ""},
                                                      {{reels, wins}, "reels"},
                                                      {{reels, slam, wins}, ""},
                                                      {{wins, stage1}, "wins, texts, animations"},
                                                      {{text}, "wins, texts, animations"},
                                                      {{stage1, stage2}, "stage 1"},
                                                      {{stage2, stage3}, "stage 2"},
                                                      {{stage3}, "stage 3"}}) {
        // Tasks are put into the barrier by hand, without a spin, so each combination can be tried
        // alone.
        for (auto& type : running)
            manager.RegisterWaitOnTask(type);
        heard.clear();
        manager.OnStopPressed();
        EXPECT_EQ(heard, stopped) << manager.Barrier().Describe();
        // The listeners above merely take notes and release nothing, so the tasks are taken back
        // here before the next combination.
        for (auto& type : running)
            manager.UnRegisterWaitOnTask(type);
    }
}

TEST_F(SpinCycle, ASpinCutsOffTheWinsOfTheLast) {
    answers = {Result(3, R"({"game_mode_name": "main"}, {"game_mode_name": "free"})"),
               Result(7, R"({"game_mode_name": "main"})")};
    Spin();
    // If this press counted, it would use up the second answer and leave none for the spin further
    // down.
    Spin(); // one at a time
    while (manager.State() != SignalManagerState::WINNING)
        Frames();
    Frames(5);
    EXPECT_TRUE(manager.IsDiplayingWins());
    // What the first spin announced is dropped here. From now on the string must hold the second
    // result alone, without a rest of the first.
    heard.clear();
    Spin();
    EXPECT_EQ(PlayOn(), "spin, stop, all 7, game 0, over");

    isBetRefused = true;
    // After a refusal no "over" is heard, so PlayOn runs through its whole waiting time and shows
    // that nothing follows. The manager must still be ready for another spin.
    EXPECT_EQ(Play({}), "");
    EXPECT_EQ(manager.State(), SignalManagerState::IDLE);
}

// The app pays for a spin and asks for its result while the last one, free spins here, is still ending.
TEST_F(SpinCycle, KeepsAResultThatComesBeforeItsSpin) {
    bool holdsEnd = true, spins = false;
    // Pauses the slot at the very moment the free spins end, which keeps the old spin from
    // finishing. The flag is read at each signal, so clearing it later stops further pauses.
    global.AddListener<API::OnExitFreeSpinsSignal>(owner, [&] { global.Dispatch<API::PauseSlotSignal>(holdsEnd); });
    answers = {Result(
        50, fmt::format(R"({{"game_mode_name": "main", {}}}, {}, {}, {})", Free3, FreeSpin, FreeSpin, FreeSpin))};
    Spin();
    while (!heard.ends_with("exit free"))
        Advance(0.1);
    heard.clear();
    // The callback tells the app whether the spin has started. It must not say so while the pause
    // holds.
    manager.OnSpinPressedAPI([&](bool started) { spins = started; });
    manager.SetSpinResultAPI(0, SpinResult::Read(Result(7, R"({"game_mode_name": "main"})")));
    Advance(1);
    // The second has passed without a word: the early result is neither played into the old spin
    // nor, as the end of this case shows, lost.
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(spins);

    holdsEnd = false;
    // Should the wins of the main game be shown again while the reels turn, the word would spoil
    // the comparison below.
    game.AddListener<Slot::DisplayMainGameNextWinsSignal>(owner, [this] { Note("wins"); }); // none while reels spin
    // With the pause gone the old spin ends, and the waiting one starts with the result that is
    // already there. No further press is needed.
    global.Dispatch<API::PauseSlotSignal>(false);
    EXPECT_EQ(PlayOn(), "spin, stop, all 7, game 0, over");
    EXPECT_TRUE(spins);
}

TEST_F(SpinCycle, CanShowTheMainWinBeforeTheNextGame) {
    auto result = SpinResult::Read(
        Result(5, fmt::format(R"({{"type": "slot", "game_mode_name": "main", {}}}, {})", Free3, FreeSpin)));
    result->ProcessGameResult();
    // The result is given to the manager directly, without a request, so the routine below can be
    // run on its own.
    manager.RecoverSpinResult(0, result);
    // This listener holds a task, which makes the flow wait until the main win has been shown.
    Works<Slot::DisplayMainGameNextWinsSignal>(game);
    game.AddListener<Slot::DisplayMainGameNextWinsSignal>(owner, [this](const GameResultPtr& main, bool withTexts) {
        Note(fmt::format("wins of {} in {}, texts {}", main->game_mode_name, mode, withTexts));
    });
    // The reset of the total win has to come after the next spin has begun, so the main win stays
    // visible until then.
    global.AddListener<UI::ResetTotalWinSignal>(owner, [this] { Note("reset"); });
    StartRoutine(owner, manager.WaitForWinFlowBeforePlayingNextGame());
    // At 0.55 seconds the wins have been announced but the free spins not entered. The mode is
    // still the main one.
    Advance(0.5 + WorkTime / 2);
    EXPECT_EQ(heard, "wins of main in main, texts true");
    heard.clear();
    EXPECT_TRUE(PlayOn().starts_with("enter free x3, spin, reset, stop, all 5")) << heard;
}

TEST_F(SpinCycle, ShowsAWonJackpotForTwoSeconds) {
    // Each pair is a pause and the time that must follow it. A pause counts towards the two
    // seconds: after 0.5 another 1.5 remain, while one of 5 seconds leaves nothing to wait for.
    for (auto [pause, rest] : {std::pair(0.5, 1.5), {5.0, 0.0}}) {
        struct {
            double now = 0, pause = 0, shown = 0, set = 0;
        } times;
        times.pause = pause;
        // Declared after the times its listeners write to, so it goes first at the end of each
        // round and the next round has listeners of its own.
        Owner listener;
        global.AddListener<UI::JackpotWonTextSignal>(listener, [this, &times] {
            times.shown = times.now;
            global.Dispatch<API::PauseSlotSignal>(true);
            // The slot pauses when the jackpot text appears and goes on after the chosen time. The
            // time is read now and not when the delay ends.
            After(owner, times.pause, [this] { global.Dispatch<API::PauseSlotSignal>(false); });
        });
        global.AddListener<UI::SetJackpotTextSignal>(listener, [&] { times.set = times.now; });
        answers = {Result(7, R"({"game_mode_name": "main", "jackpot_events": [{"won_jackpot": true}]})")};
        Spin();
        // Time is counted by hand, frame by frame. A zero in set means that the jackpot texts were
        // not yet set back, and the limit of 20 seconds ends the loop if that never happens.
        for (; !times.set && times.now < 20; times.now += FrameTime)
            Frames();
        EXPECT_NEAR(times.set - times.shown, pause + rest, 0.1);
        // Finishes the spin, so the second round starts from rest.
        PlayOn();
    }
}

TEST_F(SpinCycle, LeavingTheMachineEndsEverything) {
    // Locks the bet as a feature would, so that leaving has something to release.
    manager.SymbolsStuckForNextMainSpin();
    answers = {Result(3, R"({"game_mode_name": "main"})")};
    Spin();
    // The answer came after 0.1 seconds and the reels' task lasts as long again, so at 0.15 a task
    // is being held.
    Advance(0.15);
    EXPECT_FALSE(manager.IsNotWaiting());
    global.Dispatch<API::LevelExitedSignal>();
    heard.clear();
    Advance(2);
    EXPECT_EQ(heard, "");
    EXPECT_TRUE(manager.IsNotWaiting());
    EXPECT_FALSE(manager.IsBetLockedBySpecialFeature());
    EXPECT_EQ(Play({Result(4, R"({"game_mode_name": "main"})")}), "spin, stop, all 4, game 0, over");
}

// The HUD refuses every amount meanwhile, as this stand-in does.
TEST_F(SpinCycle, AFeatureHoldsTheBet) {
    bool isLocked = false;
    int64_t bet = 10;
    global.AddListener<UI::LockBetControls>(owner, [&] { isLocked = true; });
    global.AddListener<UI::UnlockBetControls>(owner, [&] { isLocked = false; });
    // The amount gets through only while the manager reports no lock. The bet can thus become 700
    // only if the manager sends it at such a moment, although the first call has locked the bet
    // already.
    global.AddListener<Bet::SetBetAmountSignal>(owner, [&](int64_t amount) {
        if (!manager.IsBetLockedBySpecialFeature()) bet = amount;
    });
    // The first call locks because of stuck symbols, the second because of flags. The second does
    // not lift the first, so there are two separate reasons afterwards.
    manager.LockBetOnGameLoad(500, true, false);
    manager.LockBetOnGameLoad(700, false, true);
    EXPECT_EQ(bet, 700);
    EXPECT_TRUE(isLocked);

    // Stuck symbols of the free game are another matter and do not release the lock of the main
    // game.
    manager.StuckSymbolsEnding("free");
    manager.SetBetLockedByFlags(false);
    EXPECT_TRUE(isLocked) << "symbols of the main game are stuck";
    // Both reasons are gone now, so the controls are unlocked. While one was left they stayed
    // locked.
    manager.AllSymbolsUnstuck("main");
    EXPECT_FALSE(isLocked);
    manager.SymbolsStuck("main", {}, true);
    EXPECT_FALSE(isLocked) << "they are released after this spin";
    manager.SymbolsStuck("main", {}, false);
    EXPECT_TRUE(isLocked);
}

TEST_F(SpinCycle, GoesOnWithAnInterruptedRound) {
    auto won = [](std::string_view prize, std::string_view subGames) {
        return Result(1, fmt::format(R"({{"game_mode_name": "main", "bonus_prizes": [{}]}})", prize), subGames);
    };
    // Two rounds are won and two sub games are open. If one of them is stored as a result, the
    // other must be asked for.
    std::string free = R"({"game_type": "freespins", "game_name": "free", "rounds": 2})",
                subGames = R"({"game_mode": "free"}, {"game_mode": "free"})";
    struct Case {
        std::string_view what;
        // Holds the stored results in the order they came, then the choice made, counted from 1
        // with 0 for none, then whether the round was played to its end and is only to be
        // collected.
        RecoveryData data;
        std::string_view heard;
        // True if the round is to be played on. A round that is only collected is not recovered in
        // this sense, yet has not failed either.
        bool isRecovered;
    };
    // Left in the first free spin, the stored results give 1 and 4 coins. The stored free spin is
    // shown again as game 1, the second is asked for and brings 2, and the total is 7. If both
    // free spins came in one stored result, nothing is asked for and the total is 5. Collecting
    // shows no spin: it completes the last game, whose index is 3 for a main game and three free
    // spins, and leaves the free spins.
    for (
        auto& [what, data, expected, isRecovered] : std::vector<Case>{
            {"nothing stored", {}, "", false},
            {"no game won the last one", {{won("", ""), Result(4, FreeSpin)}}, "", false},
            {"what is no result", {{"{", "7"}}, "", false},
            {"only the first game", {{won("", "")}}, "spin, stop, all 1, game 0, over", true},
            {"left in the first free spin",
             {{won(free, subGames), Result(4, FreeSpin)}},
             "recover 0/2, enter free x2, spin, stop, game 1, spin, ask for free, stop, all 7, game 2, exit free, over",
             true},
            {"after a choice",
             {{won(R"({"game_type": "choices", "choices": [{}, {"bonus_prize": )" + free + "}]}",
                   R"({"choices": [{}, {"sub_games": [)" + subGames + "]}]}"),
               Result(4, FreeSpin)},
              2},
             "recover 0/2, enter free x2, spin, stop, game 1, spin, ask for free, stop, all 7, game 2, exit free, over",
             true},
            {"after a choice that was not there",
             {{won(R"({"game_type": "choices", "choices": [{}]})", R"({"choices": [{}]})"), Result(4, FreeSpin)}, 2},
             "",
             false},
            {"after a choice whose games came at once",
             {{won(R"({"game_type": "choices", "choices": [{"bonus_prize": )" + free + "}]}",
                   R"({"choices": [{"sub_games": [{"game_mode": "free"}]}]})"),
               Result(4, std::string(FreeSpin) + "," + FreeSpin)},
              1},
             "recover 0/2, enter free x2, spin, stop, game 1, spin, stop, all 5, game 2, exit free, over",
             true},
            {"only to be collected", {{won("", "")}, 0, true}, "game 0", false},
            {"free spins that are only to be collected",
             {{Result(9, fmt::format(R"({{"game_mode_name": "main", {}}}, {}, {}, {})", Free3, FreeSpin, FreeSpin,
                                     FreeSpin))},
              0,
              true},
             "game 3, exit free",
             false},
            {"the same, when a respin of the main game followed them",
             {{Result(9, fmt::format(R"({{"game_mode_name": "main", {0}}}, {1}, {1}, {1},
                                        {{"game_mode_name": "main", "respin_index": 1}})",
                                     Free3, FreeSpin))},
              0,
              true},
             "game 4, exit free",
             false},
            {"the same, when their respins ended early",
             {{Result(9, fmt::format(R"({{"game_mode_name": "main", {0}}}, {1}, {1},
                                        {{"game_mode_name": "free", "respins_awarded": 3}},
                                        {{"game_mode_name": "free", "respins_early_end": true}})",
                                     Free3, FreeSpin))},
              0,
              true},
             "game 4, exit free",
             false},
            {"the same, when one of them never came",
             {{Result(9, fmt::format(R"({{"game_mode_name": "main", {0}}}, {1}, {1})", Free3, FreeSpin))}, 0, true},
             "game 2, exit free",
             false},
        }) {
        heard.clear();
        // One answer is enough, as no case has more than one game left to ask for.
        answers = {Result(2, FreeSpin)};
        bool isDone = false;
        global.Dispatch<API::OnRecoverSpinSignal>([&] { isDone = true; }, 0, data,
                                                  OrderedMap<std::string, std::string>());
        // The callback must have run by the time the dispatch returns, even if there was nothing
        // to recover.
        EXPECT_TRUE(isDone) << what;
        EXPECT_EQ(manager.HasRecoveredSpin(), isRecovered) << what;
        // An expected silence stands for failure, so the two must agree in every case.
        EXPECT_EQ(manager.HasRecoveryFailed(), expected.empty()) << what;
        // A recovered round does not start by itself but waits until the machine has loaded.
        global.Dispatch<API::MachineLoadedSignal>(file);
        if (isRecovered) Spin(); // an early press cuts nothing off
        EXPECT_EQ(PlayOn(), expected) << what;
        // Clears what this case recovered, so that the next one starts without it.
        global.Dispatch<API::LevelExitedSignal>();
    }
}

TEST_F(SpinCycle, GoesOnWithFreeSpinsWithoutEnd) {
    auto won = Result(1000, R"({"game_mode_name": "main", "bonus_prizes": [
                          {"game_type": "freespins", "game_name": "free", "rounds": 1, "is_infinity_free_spins": true}]})",
                      R"({"game_mode": "free", "is_infinity_free_spins": true})");
    // The round count of 1 does not end such free spins; the end mark in this result does. The
    // amounts have different digits, so a result left out or counted twice would show: 1000 + 10 +
    // 200 + 3000 = 4210.
    answers = {Result(3000, R"({"game_mode_name": "free", "is_free_spin": true, "is_end_infinity_free_spins": true})")};
    global.Dispatch<API::OnRecoverSpinSignal>([] {}, 0,
                                              RecoveryData{{won, Result(10, FreeSpin), Result(200, FreeSpin)}},
                                              OrderedMap<std::string, std::string>());
    global.Dispatch<API::MachineLoadedSignal>(file);
    EXPECT_TRUE(PlayOn().ends_with("game 2, spin, ask for free, stop, all 4210, game 3, exit free, over")) << heard;
}

// Whole rounds in one answer, as the game server sends them, and as it gives them again to who left before collecting.
TEST_F(SpinCycle, PlaysTheRoundsOfTheGameServer) {
    std::ostringstream definition;
    // The path is relative, so the run has to start in the directory that contains server.
    definition << std::ifstream("server/data/machines/MoonVault.json").rdbuf();
    const Server::Slots::SlotMachine machine{Json::Parse(definition.str())};
    // This machine calls its free game "freespins", so the modes set by the fixture do not fit and
    // are replaced.
    manager.SetModeToGameTypes({{"main", GameType::SLOT}, {"freespins", GameType::SLOT}});
    // The fixed seed makes the rounds the same in every run.
    Server::Slots::Dice dice{7};
    Server::Slots::MachineState state;
    int64_t collected = 0;
    // Keeps the bonus coins reported on leaving the free spins, to be compared with the server's
    // own sum.
    global.AddListener<API::OnExitFreeSpinsSignal>(owner, [&](int, const std::string&, const SpinResultPtr& result) {
        collected = result->GetBonusCoinsEarned();
    });

    for (std::string kind : {"lose", "win", "free_spins", "retrigger"}) {
        const auto result = machine.PlayKind(kind, 1000, dice, state).value().first;
        auto& round = result.game_results;
        // The server's result goes through text and is read back by the engine's reader, so the
        // two must agree about the format.
        auto answer = ToJson(result).View().Write();
        auto end = fmt::format("all {}, game {}", result.total_coins_won, round.size() - 1);
        // The first game is the paid spin, so what the rest of the round won is the total without
        // its coins.
        int64_t freeCoins = result.total_coins_won - round.front().coins_won;
        if (round.size() > 1) end += ", exit freespins";
        EXPECT_TRUE(Play({answer}).ends_with(end + ", over")) << kind << ": " << heard;
        // The value is reset while it is read. A round without free spins must therefore leave 0
        // here and not the sum of an earlier kind.
        EXPECT_EQ(std::exchange(collected, 0), freeCoins) << kind;
        if (round.size() == 1) continue;

        heard.clear();
        // The same answer is now given as a finished round. It must be collected during the
        // dispatch, without a spin, and bring the same coins as when it was played.
        global.Dispatch<API::OnRecoverSpinSignal>([] {}, 0, RecoveryData{{answer}, 0, true},
                                                  OrderedMap<std::string, std::string>());
        EXPECT_EQ(heard, fmt::format("game {}, exit freespins", round.size() - 1));
        EXPECT_EQ(std::exchange(collected, 0), freeCoins) << kind;
    }
}

// Results that contradict themselves: whatever comes, the spin ends and the player can spin again.
TEST_F(SpinCycle, EveryResultLetsThePlayerSpinAgain) {
    Log::Capture log;
    // A fixed seed, so that a round that fails can be met again in the next run.
    Random random(7);
    auto pick = [&](std::vector<std::string_view> of) {
        return of[std::size_t(random.Whole(0, int64_t(of.size()) - 1))];
    };
    // Five modes are known to the manager, while "lost" and the empty name are not.
    auto mode = [&] { return pick({"main", "free", "wheel", "picks", "match", "lost", ""}); };
    // Zero is listed twice and so comes up twice as often. The negative number and the largest
    // 32-bit integer try counts that cannot be played through one by one.
    auto number = [&] { return pick({"-1", "0", "0", "1", "2", "3", "2147483647"}); };
    // Joins up to the given number of items, possibly none, each of them made anew by a call.
    auto list = [&](int most, auto make) {
        std::string items;
        for (auto count = random.Whole(0, most); count > 0; --count)
            items += (items.empty() ? "" : ", ") + make();
        return items;
    };
    auto prize = [&] {
        return fmt::format(R"({{"game_type": "{}", "game_name": "{}", "rounds": {}, "choices": [{{}}]}})",
                           pick({"freespins", "wheel", "pickem", "choices", "respins", ""}), mode(), number());
    };
    auto game = [&] {
        return fmt::format(R"({{"game_mode_name": "{}", "is_free_spin": {}, "respin_index": {}, "respin_count": {},
                               "bonus_prizes": [{}]}})",
                           mode(), pick({"true", "false"}), number(), number(), list(2, prize));
    };
    // Half of the picks give no choices at all. The others offer an empty choice, alone or
    // followed by one that leads to a free spin.
    auto subGame = [&] {
        return fmt::format(R"({{"game_mode": "{}", "choices": [{}]}})", mode(),
                           pick({"", "", "{}", R"({}, {"sub_games": [{"game_mode": "free"}]})"}));
    };
    for (int round = 0; round < 300; ++round) {
        std::vector<std::string> results;
        // A spin may ask for further games, and those requests take the next results of this list.
        for (int i = 0; i < 6; ++i)
            results.push_back(Result(1, list(4, game), list(2, subGame)));
        // The 6 results are followed by 14 empty texts, which arrive as null results. A round that
        // keeps asking must come to an end on them.
        results.resize(20); // then the server has nothing more to say
        answers = results;
        Spin();
        // Waits for the state and not for the word "over", for at most 1000 steps of 0.1 seconds.
        for (int i = 0; i < 1000 && manager.State() != SignalManagerState::IDLE; ++i)
            Advance(0.1, 0.05);
        // Stops at the first failure, because a manager that is stuck would spoil all later
        // rounds. The message shows the first result and what was heard.
        ASSERT_EQ(manager.State(), SignalManagerState::IDLE) << results[0] << heard;
        heard.clear();
        // Leaving drops whatever the round left behind, so each round is judged on its own.
        global.Dispatch<API::LevelExitedSignal>();
    }
}
