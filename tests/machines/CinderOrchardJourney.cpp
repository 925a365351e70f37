/*
 * Plays the CinderOrchard machine on the screen and holds what the player sees against the
 * server's answers. The fixture sets the bet by tapping and reads amounts, counts and glass levels
 * off the scene, while the expected values come from the front of the answers. A test either plays
 * a whole round with Play, or starts it with Begin, stops at a moment with PlayUntil and has to
 * bring it to its end with Finish. The tests go from the meters and jackpots over the wheel and
 * the layout to restarts and spin speed.
 */
#include "app/net/data/UserSettingsDataManager.h"
#include "runtime/draw/LineRenderer.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/sound/SoundSource.h"
#include "tests/machines/RoundsJourney.h"

#include <numbers>

using namespace Tests;

namespace {

class CinderOrchardJourney : public RoundsJourney {
protected:
    CinderOrchardJourney() : RoundsJourney("CinderOrchard") {}

    // The reels' own game in the first answer; a wheel that follows is the next entry of the same
    // list.
    JsonView Spun() const { return answers.front()["game_results"][0]; }
    // The button tells its state by its picture: "spin" when it is on, "spin-off" while the wheel
    // has the machine.
    std::string SpinButton() { return WaitFor("Bar/Spin").Get<SpriteRenderer>()->GetSprite()->name; }

    void Bet(int64_t coins) {
        // Walks through the bet levels one tap at a time, up or down, until the label reads the
        // wanted sum. The limit of thirty taps ends the walk for a sum that the buttons never hit,
        // and leaves it to the wait below.
        for (int taps = 0; taps < 30 && Read("bbBetAmountText") != Written(coins); ++taps) {
            std::string shown = Read("bbBetAmountText");
            // Without this, stoll would stop at the first comma and read "1,000" as 1.
            std::erase(shown, ',');
            Tap(std::stoll(shown) < coins ? "Bar/MoreBet" : "Bar/LessBet");
            // Lets the label follow the tap, as the next turn decides by what it reads there.
            Advance(0.1, 0.05);
        }
        WaitToRead("bbBetAmountText", Written(coins));
    }

    // Gives the level as a share of the way between two marks in the glass, so the size of the
    // screen does not matter: with Empty at 2, Full at 6 and Level at 3 it is 0.25.
    float LevelOf(const std::string& glass) { // 0 to 1
        auto height = [&](const char* mark) { return WaitFor(glass + "/Post/Glass/" + mark).Position().y; };
        return (height("Level") - height("Empty")) / (height("Full") - height("Empty"));
    }

    // Amounts, counts and the level in the glasses are the server's, and a jackpot that was won has had its popup.
    void ExpectJackpots() {
        struct Post {
            std::string name;
            // How many total bets the jackpot pays on top of the value the server reports.
            int64_t bets;
            // Index into collection_events, where the Major comes before the Minor.
            std::size_t meter;
        };
        for (auto& [name, bets, index] : {Post{"Minor", 6, 1}, Post{"Major", 15, 0}}) {
            JsonView meter = Spun()["collection_events"][index];
            const int64_t collected = meter["collection_val1"].Integer(), needed = meter["collection_val2"].Integer();
            WaitToRead("collection" + name + "Text", fmt::format("{} / {}", collected, needed));
            // Multiplied by the needed count, the tolerance is a tenth of one collected piece: for
            // 25 of 100 the glass may stand between 24.9 and 25.1.
            WaitUntil(name + "'s glass is filled so far",
                      [&] { return std::abs(LevelOf(name) * float(needed) - float(collected)) < 0.1f; });
            for (auto& [number, jackpot] : Spun()["jackpot_events"].Entries()) {
                // The first letter is left out on both sides, so an id matches whether or not it
                // starts with a capital.
                if (jackpot["jackpot_id"].Text().substr(1) != name.substr(1)) continue;
                // The label adds the fixed multiple of the bet to the reported value: with a bet
                // of 500 and a value of 44 the Minor reads 6 * 500 + 44.
                WaitToRead("jackpot" + name + "Text",
                           Written(jackpot["jackpot_value"].Integer() + bets * answers.front()["total_bet"].Integer()));
                if (!jackpot["won_jackpot"].Bool()) continue;
                // Exactly one popup may carry the amount; a second one would announce the same win
                // twice.
                EXPECT_EQ(std::ranges::count(popups, Written(jackpot["won_amount"].Integer()), &SeenPopup::amount), 1);
            }
        }
    }
};

// With all features that do not cover the screen by themselves.
class BusyOrchardJourney : public CinderOrchardJourney {
protected:
    void SetUp() override {
        // Everything is offered first and three features are taken back after it; the other way
        // round the exceptions would be lost. Both come before the base class sets up.
        OfferAllFeatures();
        Order("offer", R"({"tutorials": false, "crm": false, "wot": false})");
        CinderOrchardJourney::SetUp();
    }
};

}

TEST_F(CinderOrchardJourney, PlaysEveryKind) {
    // The glasses are open at this bet, while at 500 they are locked and count from zero, as a
    // later test shows.
    Bet(1000);
    Picture("opened");
    struct Case {
        std::string_view kind, popup = {};
    };
    for (auto [kind, popup] :
         {Case{"lose"}, Case{"expanding_wilds"}, Case{"filled_reels"}, Case{"anticipation"}, Case{"collect"},
          Case{"jackpot_minor", "JackpotPopup"}, Case{"jackpot_major", "JackpotPopup"},
          Case{"wheel", "WheelSummaryPopup"}, Case{"wheel_spins", "WheelSummaryPopup"}, Case{"small"}}) {
        SCOPED_TRACE(kind);
        Play(kind);
        ExpectJackpots();
        // A kind without a name here must bring no popup at all, while for the others it is enough
        // that theirs was among those seen.
        EXPECT_TRUE(popup.empty() ? popups.empty() : Saw(popup));
    }
}

// Features beside the reels hold the machine for moments of their own, and a jackpot is no bonus.
TEST_F(BusyOrchardJourney, ARunUntilABonusEndsWithTheBonus) {
    // The jackpot and the big win stand in the middle on purpose: the run has to go on past them
    // and end with the last kind, the wheel.
    const std::array kinds{"lose", "small", "jackpot_minor", "big", "lose", "wheel"};
    for (auto kind : kinds)
        Force(kind);
    // No distance and 1.1 seconds make this a long press, which brings up the choices for a run of
    // spins.
    Drag("Bar/Spin", {}, 1.1);
    Advance(0.5);
    Tap("Choices/1");
    PlayUntil("the wheel is there", [this] { return Find("Wheel/Hub") != nullptr; });
    EXPECT_TRUE(Saw("JackpotPopup"));
    PlayUntil("the round is over", [this] { return IsAtRest(); });
    // Time enough for a spin too many to show up in the count below, which allows one answer for
    // each forced kind.
    Advance(10);
    EXPECT_EQ(answers.size(), kinds.size());
}

TEST_F(CinderOrchardJourney, TheFrameAroundAFilledReelLiesOverTheStall) {
    Begin("filled_reels");
    // Knows the frame by its shape, since it looks for no name: a rectangle drawn as a line has
    // five points, with the last on the first. Gives null as long as there is none.
    auto frame = [] {
        LineRenderer* found = nullptr;
        for (SceneObject* root : Scene::Roots())
            for (auto* line : root->GetAllInChildren<LineRenderer>())
                if (line->Points().size() == 5 && line->Points().front() == line->Points().back()) found = line;
        return found;
    };
    PlayUntil("a reel is framed", [&] { return frame() != nullptr; });
    Snapshot("framed");
    // Pairs compare the sorting layer first, and the order only within the same layer.
    auto depth = [](const Drawable& drawn) { return std::pair(SortingLayer(drawn.SortingLayerName()), drawn.Order()); };
    EXPECT_GT(depth(*frame()), depth(*WaitFor("ReelFrameOverlay").Get<SpriteRenderer>()));
    Finish();
}

TEST_F(CinderOrchardJourney, TheStallStaysOnTheFrameInEveryShapeOfTheScreen) {
    auto expectPosts = [this] {
        const Box frame = WaitFor("ReelFrameOverlay").Get<SpriteRenderer>()->WorldBounds();
        const Vec2 minor = WaitFor("Minor/Post").Position().XY(), major = WaitFor("Major/Post").Position().XY();
        // Each post stands 0.41 of the frame's width from its middle, so 4.1 to the side of a
        // frame that is 10 wide, whatever the shape of the screen.
        EXPECT_NEAR((frame.Center().x - minor.x) / frame.Width(), 0.41f, 0.01f);
        EXPECT_NEAR((major.x - frame.Center().x) / frame.Width(), 0.41f, 0.01f);
    };
    // From 16:9 over a long phone and a double-wide screen to 4:3.
    for (Vec2 size : {Vec2{1920, 1080}, {2340, 1080}, {3840, 1080}, {1440, 1080}}) {
        SCOPED_TRACE(size.x);
        Spin("lose");
        Advance(0.5);
        // The size changes half a second into the spin, so the posts are checked right after the
        // change and again once the round has ended.
        Screen::SetSize(size);
        Frames(2, 0);
        expectPosts();
        WaitForTheEnd();
        Advance(1);
        expectPosts();
    }
}

TEST_F(CinderOrchardJourney, TheWheelStopsOnWhatItPays) {
    Begin("wheel");
    PlayUntil("the wheel is there", [this] { return Find("Wheel/Hub") != nullptr; });
    Advance(1, 0.05);
    Picture("wheel");
    for (int tap = 0; tap < 2; ++tap) { // it covers the machine, and goes
        Tap("MenuButton");
        Advance(0.5, 0.05);
    }
    EXPECT_EQ(SpinButton(), "spin-off");
    EXPECT_FALSE(CanTap("Bar/Spin"));
    WaitFor("OnlyWin/Content/Total");
    JsonView wheel = answers.front()["game_results"][1];
    // The first prize is the number of the wedge the wheel has to stop on, and the wedges are
    // named by their numbers.
    const std::string wedge = fmt::format("Disc/{}/Value", wheel["prizes"][0].Integer());
    const Vec2 fromHub = WaitFor(wedge).Position().XY() - WaitFor("Wheel/Hub").Position().XY();
    // With x given first, atan2 measures from straight up, where the pointer is. The limit is 15
    // degrees to either side.
    EXPECT_LT(std::abs(std::atan2(fromHub.x, fromHub.y)), std::numbers::pi / 12) << "under the pointer";
    // Wedges show multiples of the line bet: 500 coins won at a line bet of 10 read "x50".
    EXPECT_EQ(Read(wedge), fmt::format("x{}", wheel["coins_won"].Integer() / answers.front()["line_bet"].Integer()));
    Finish();
    EXPECT_EQ(popups.back().amount, Written(BonusWin()));
    EXPECT_EQ(Requests("COLLECT_SPIN_BONUS"), 1) << "or the summary would come again at the next visit";
    WaitUntil(
        "the win is celebrated, and SPIN is on", [this] { return SpinButton() == "spin" && CanTap("Bar/Spin"); }, 5);
}

TEST_F(CinderOrchardJourney, AWheelThatIsLeftHasPaidBeforeTheNextMachineOpens) {
    Begin("wheel");
    // Leaves while the wheel is still on the screen, as soon as the way home can be tapped.
    PlayUntil("the wheel is there", [this] { return Find("Wheel/Hub") && CanTap("HomeButton"); });
    MoveTo("MoonVault"); // faster than the profile's answer
    ExpectServersBalance();
}

TEST_F(CinderOrchardJourney, MetersFollowTheBetAndOutlastARestart) {
    Bet(1000);
    EXPECT_FALSE(Find("Post/Locked"));
    Play("collect");
    ExpectJackpots();
    const std::string collected = Read("collectionMajorText");
    // The meter must have moved, or reading the same text again further down would prove nothing.
    EXPECT_NE(collected, "0 / 100");

    Bet(500);
    WaitToRead("collectionMajorText", "0 / 100");
    // Six bets of 500 and the jackpot's value at this point. That value grows with the coins bet,
    // so other spins before this line would change the 44.
    WaitToRead("jackpotMinorText", Written(3000 + 44));
    EXPECT_TRUE(Find("Post/Locked"));
    Picture("locked");
    Bet(1000);
    WaitToRead("collectionMajorText", collected);

    PlayWithRestart("wheel_spins", [this] { return Find("Wheel/Hub") != nullptr; });
    EXPECT_EQ(SummedUp(), BonusWin());
    Bet(1000);
    ExpectJackpots();
    // The condition holds at once, so this restart comes as early in the round as it can.
    PlayWithRestart("jackpot_major", [] { return true; });
    PlayWithRestart("expanding_wilds", [this] { return Find("Sparks") != nullptr; });
    Bet(1000);
    Play("small");
    ExpectJackpots();
}

TEST_F(CinderOrchardJourney, WhatFliesToAMeterIsNotForTheNextBet) {
    Begin("collect");
    PlayUntil("the bet is free", [this] { return CanTap("Bar/LessBet"); });
    // Changes the bet while symbols are still in the air; the glasses of the lower bet must stay
    // empty although the symbols land there.
    Tap("Bar/LessBet");
    Advance(4, 0.05); // all have landed
    for (auto glass : {"Minor", "Major"})
        EXPECT_NEAR(LevelOf(glass), 0, 0.001) << glass;
    // Back at the bet of the round, the meters must hold what was collected.
    Tap("Bar/MoreBet");
    ExpectJackpots();
}

TEST_F(CinderOrchardJourney, TurboShortensASpinAndAWinHasItsJingle) {
    // Measures from the moment Begin returns until the first game has been shown, and finishes the
    // round outside of the measured time.
    auto secondsOfASpin = [this] {
        Begin("lose");
        const double start = Time::Now();
        PlayUntil("the reels stand", [this] { return gamesShown == 1; });
        const double seconds = Time::Now() - start;
        Finish();
        return seconds;
    };
    const double plain = secondsOfASpin();
    // Each tap goes one step further, from 1.0 to 1.5 to 2.0, and the one after that starts again
    // at 1.0.
    for (auto speed : {"Turbo Value:1.5", "Turbo Value:2.0"}) {
        Tap("Stall/Turbo");
        WaitToRead("Turbo/Speed", speed);
    }
    const double turbo = secondsOfASpin();
    // A quarter has to be saved at least: if a plain spin takes 4 seconds, this one must stay
    // below 3.
    EXPECT_LT(turbo, plain * 0.75);

    // The player's own setting comes on top, and the label tells the machine's.
    Get<App::IUserSettingsDataManager>().SpinSpeed.Set(true);
    EXPECT_LT(secondsOfASpin(), turbo * 0.75);
    EXPECT_EQ(Read("Turbo/Speed"), "Turbo Value:2.0");
    Tap("Stall/Turbo");
    WaitToRead("Turbo/Speed", "Turbo Value:1.0");
    EXPECT_NEAR(secondsOfASpin(), turbo, 0.2) << "twice as fast by the setting alone";

    Begin("medium");
    PlayUntil("a jingle plays", [this] { return WaitFor("Jingles").Get<SoundSource>()->IsPlaying(); });
    Finish();

    LeafThroughThePaytable(4);
}
