// What a machine's scene does beside the reels: its jingles, its figures, and the animations that results ask for.
#include "engine/core/signals/Bet.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/templates/Template.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client::Project;

namespace {

class SceneTest : public WorldTest {
protected:
    // The HUD names an object "Extra" and the machine hangs the template below it, which is why
    // its first child is returned. Bundles are read while loading, so a test has to register its
    // own before it calls this, and must not load the machine again.
    SceneObject& Add(std::string_view json) {
        machine.bundles.Add("bare/templates/Bare/main/Prefabs/Extra.json", json);
        machine.bundles.Add("bare/templates/Bare/Prefabs/BareHUD.json",
                            R"({"children": [{"name": "Extra", "tag": "Elements"}]})");
        machine.Load();
        return Scene::FindByName("Extra")->Child(0);
    }
    // The animations that a skeleton plays in that time.
    std::string Watch(Skeleton& skeleton, double seconds) {
        // The skeleton is sampled every tenth of a second and a name is added only when it differs
        // from the last one, so a loop shows up once. Time moves on meanwhile, so calls in a row
        // watch stretches that follow each other.
        std::string seen;
        for (double time = 0; time < seconds; time += 0.1, Advance(0.1))
            if (auto name = skeleton.Current(0)->Name() + " "; !seen.ends_with(name)) seen += name;
        return seen;
    }
    static Client::SpinResultPtr Result(std::string_view json) { return Client::SDF::SpinResult::Read(json); }

    WinMachine machine{*this, "", R"("paytable": {"symbol_list": {"H": {"path": "h", "substitutes_for": "BC"}}})"};
    SignalHub& hub = SignalHub::Global();
};

}

TEST_F(SceneTest, EachWinHasOneJingle) {
    auto& source = *Add(R"({"use": "Bonus/Jingles", "WinningMusicalFeature": {
        "musicsForSymbols": [{"Symbol": "B", "AudioClip": "coins"}, {"Symbol": "H", "AudioClip": "collect"}]}})")
                        .Get<SoundSource>();
    // Marks the middle cell of the first two reels as winning, in each place where the result has
    // two empty reels in front. The 13 characters are the text searched for; the replacement no
    // longer matches it, which ends the loop.
    auto marked = [](std::string result) {
        for (std::size_t at; (at = result.find(R"(["...", "...")")) != result.npos;)
            result.replace(at, 13, R"([".L.", ".L.")");
        return result;
    };
    struct Case {
        const char *what, *windows;
        std::string result;
        const char* jingle;
    };
    // The middle row of the first two reels decides. H and B give the jingle of B, as H is wild.
    // Two wilds fall back on the general one, although H has a jingle of its own, and so does C,
    // which has none. Two lines take the larger general jingle whatever their symbols are.
    auto one = marked(LineWins({{1, "**..."}}));
    for (auto& [what, windows, result, jingle] :
         {Case{"the first that is not wild", "AHA ABA ACA ACA ACA", one, "coins"},
          Case{"one without its own", "ACA ACA ABA ABA ABA", one, "win-small"},
          Case{"only wilds", "AHA AHA ABA ABA ABA", one, "win-small"},
          Case{"two lines", "ABA ABA ABA ABA ABA", marked(LineWins({{1, "**..."}, {2, "**..."}})), "win-medium"},
          Case{"nothing", "ABA ABA ABA ABA ABA", LineWins({}), ""}}) {
        machine.Land(windows, result);
        machine.ShowWins();
        EXPECT_EQ(source.IsPlaying() ? source.Clip()->name : "", jingle) << what;
        // The source is stopped by hand so that a jingle started again while the wins go on
        // showing would be noticed.
        source.Stop();
        Advance(8);
        EXPECT_FALSE(source.IsPlaying()) << what << ", again";
        machine.hub.Dispatch<Slot::StopDisplayingWinsSignal>();
    }
}

TEST_F(SceneTest, AFigureFollowsThePlay) {
    auto& figure = *Add(R"({"use": "Bonus/Character"})").Get<Skeleton>();
    EXPECT_EQ(Watch(figure, 6.5), "idle ");
    // The glance comes after 3 * 2.4 = 7.2 seconds, which lies between the 6.5 already watched and
    // the 10.5 at the end of this stretch.
    EXPECT_EQ(Watch(figure, 4), "idle look idle ") << "after three plays of 2.4 seconds";
    machine.hub.Dispatch<Slot::SpinAllReelsSignal>();
    EXPECT_EQ(Watch(figure, 2), "spin ");
    // The reaction depends on the win in relation to the bet: 1.9 times leaves the figure idle,
    // 2.5 times makes it nod and 3 times makes it cheer. A result without a bet cheers too,
    // instead of dividing by zero.
    for (auto [result, seen] : {std::pair{R"({"total_coins_won": 190, "total_bet": 100})", "idle "},
                                {R"({"total_coins_won": 250, "total_bet": 100})", "nod idle "},
                                {R"({"total_coins_won": 300, "total_bet": 100})", "cheer idle "},
                                {R"({"total_coins_won": 1})", "cheer idle "}}) {
        machine.hub.Dispatch<Slot::AllReelsStoppedSignal>("main");
        hub.Dispatch<API::AllGamesCompleteSignal>(Result(result));
        EXPECT_EQ(Watch(figure, 2), seen) << result;
    }
    // The start of a game sets off a cheer, and the spin that follows at once has to wait for it
    // to finish rather than be lost.
    hub.Dispatch<API::OnGameWillStart>(0, "wheel");
    machine.hub.Dispatch<Slot::SpinAllReelsSignal>();
    EXPECT_EQ(Watch(figure, 2), "cheer spin ") << "it cannot be interrupted";
}

TEST_F(SceneTest, AnAnimatorAnswersOnlyItsOwnKindOfGame) {
    // The Open state has no transition back, so the return to Shut has to come from the component
    // when its stop trigger arrives.
    machine.bundles.Add("bare/controllers/Bare/Door.json", R"({"parameters": {"Open": "trigger"},
        "states": {"Shut": {"to": {"Open": "Open"}}, "Open": {}}})");
    // The duration of 60 is far longer than the few frames that pass, so only the spin can shut
    // the door again here.
    auto& door = *Add(R"({"Animator": {"controller": "Bare/Door"}, "StateAnimatorByTrigger": {"animations": [
        {"PlayType": "Pickem", "Trigger": "WillEnter", "StopTrigger": "Spin", "Animation": "Open", "Duration": 60}]}})")
                      .Get<Animator>();
    // "Pickem" has to match "pickem_mode2", in spite of the capital and the ending, while "wheel"
    // leaves the door shut.
    for (auto [type, state] : {std::pair{"wheel", "Shut"}, {"pickem_mode2", "Open"}}) {
        hub.Dispatch<API::OnGameWillStart>(0, type);
        Frames(3);
        EXPECT_EQ(door.CurrentState(), state) << type;
    }
    machine.hub.Dispatch<Slot::SpinAllReelsSignal>();
    Frames(3);
    EXPECT_EQ(door.CurrentState(), "Shut");
}

TEST_F(SceneTest, TheSpinWaitsForTheAnimationsOfItsResult) {
    for (auto* name : {"Wand", "Owl"})
        machine.bundles.Add(fmt::format("bare/templates/Bare/Animations/{}.json", name),
                            R"({"use": "Bonus/Flourish"})");
    machine.Load();
    // Builds a result in which each animation names the signal that is to start it, and sends it
    // off. Sending is itself the moment SpinResultSignal, so animations tied to that show before
    // this returns.
    auto ask = [this](std::vector<std::pair<const char*, const char*>> events) {
        std::string list;
        for (auto& [animation, moment] : events)
            list += fmt::format(R"({}{{"animation": "{}", "event_name": "KVR.SlotEngine.Client.Project.UI.{}"}})",
                                list.empty() ? "" : ",", animation, moment);
        hub.Dispatch<UI::SpinResultSignal>(
            std::map<int, Client::SpinResultPtr>{{0, Result(R"({"game_results": [{"animations": [)" + list + "]}]}")}});
    };
    auto shown = [] {
        return fmt::format("{}{}", Scene::FindByName("Wand") ? "wand" : "", Scene::FindByName("Owl") ? "owl" : "");
    };
    // The mistyped moment must neither show the owl nor hold the spin. The wand starts at once and
    // the owl a second later; by two seconds the wand is gone, and by three the owl is too. The
    // spin is held until the last of them is done.
    ask({{"Owl", "Mistyped"}, {"Wand", "SpinResultSignal"}, {"Owl", "DisplayWinsSignal"}});
    EXPECT_EQ(shown(), "wand");
    Advance(1);
    hub.Dispatch<UI::DisplayWinsSignal>();
    EXPECT_EQ(shown(), "wandowl");
    Advance(1);
    EXPECT_EQ(shown(), "owl");
    EXPECT_FALSE(machine.manager.IsNotWaiting());
    Advance(1);
    EXPECT_TRUE(machine.manager.IsNotWaiting()) << machine.manager.Barrier().Describe();

    // An animation without a template must not hold the spin, as nothing would ever end it.
    // Stopping takes the wand away and frees the spin without any time passing.
    ask({{"Missing", "SpinResultSignal"}, {"Wand", "DisplayWinsSignal"}});
    hub.Dispatch<UI::DisplayWinsSignal>();
    EXPECT_EQ(shown(), "wand");
    hub.Dispatch<UI::StopDisplayingAnimationSignal>();
    EXPECT_EQ(shown(), "");
    EXPECT_TRUE(machine.manager.IsNotWaiting());
}
