/*
 * Plays the rounds of one machine and compares its flights, its spell counter and its bet with the
 * server's answers. Flights() turns flying objects into cells, which ExpectFlights() holds against
 * the replacements in the last answer; ExpectSpell() reads the spins left and taps the bet buttons
 * in vain. Both helpers need a round that Begin() or Play() has started, since they read answers.
 */
#include "app/machine/handlers/RandomWildsHandler.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/ui/Image.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

class OwlwickHollowJourney : public RoundsJourney {
protected:
    OwlwickHollowJourney() : RoundsJourney("OwlwickHollow") {}

    JsonView LastGame() const { return answers.back()["game_results"][0]; }

    // The cells over which something flies to a random wild, as "reel,row" from 1.
    std::vector<std::string> Flights() {
        const Box window = WaitFor("ReelFrameOverlay/Reels").Get<SpriteRenderer>()->WorldBounds();
        std::vector<std::string> cells;
        for (SceneObject* root : Scene::Roots())
            if (root->Get<App::RandomWildDistributionObject>() && root->IsActive()) {
                const Vec2 at = root->Position().XY();
                // The window is 5 reels wide and 4 rows high, and rows count down from its upper
                // edge because y grows upwards. In a window 10 wide, something 6 from the left
                // gives 1 + int(3.0), reel 4.
                cells.push_back(fmt::format("{},{}", 1 + int((at.x - window.min.x) / window.Width() * 5),
                                            1 + int((window.max.y - at.y) / window.Height() * 4)));
            }
        return cells;
    }
    static std::string CellOf(JsonView place) {
        return fmt::format("{},{}", place["x"].Integer(), place["y"].Integer());
    }

    // They leave the wand, and pass over each cell that the server has made wild.
    void ExpectFlights(bool atOnce) {
        PlayUntil("something flies", [this] { return !Flights().empty(); });
        const JsonView cast = LastGame()["randoms"][0];
        std::size_t wilds = 0;
        for (auto& [index, group] : LastGame()["randoms"].Entries())
            wilds += group["symbol_replacements"].Count();
        // In free spins the wilds of all groups fly together, otherwise one at a time.
        EXPECT_EQ(Flights().size(), atOnce ? wilds : 1);
        // Flights are sampled every 0.02 seconds, for 4 seconds at most, and the set keeps a cell
        // once however many samples find it there.
        std::set<std::string> passed;
        for (int frames = 0; frames < 200 && !Flights().empty(); ++frames, Advance(0.02, 0.02))
            for (auto& cell : Flights())
                passed.insert(cell);
        EXPECT_TRUE(Flights().empty());
        EXPECT_TRUE(passed.contains(CellOf(cast)));
        for (auto& [index, wild] : cast["symbol_replacements"].Entries())
            EXPECT_TRUE(passed.contains(CellOf(wild))) << CellOf(wild);
    }

    void ExpectSpell(int spinsLeft) {
        WaitToRead("SpellSpins", std::to_string(spinsLeft));
        const std::string bet = Read("bbBetAmountText");
        EXPECT_EQ(bet, Written(answers.front()["total_bet"].Integer()));
        // The bet is compared after each button, or LessBet could undo unseen what MoreBet did.
        for (auto button : {"Bar/MoreBet", "Bar/LessBet", "Bar/MaxBet"}) {
            TapAt(Sight::ViewOf(WaitFor(button)).ScreenToWorld(Sight::MiddleOf(WaitFor(button))) * 100);
            Advance(0.2, 0.05);
            EXPECT_EQ(Read("bbBetAmountText"), bet) << button << " with " << spinsLeft << " spins left";
        }
    }
};

}

TEST_F(OwlwickHollowJourney, RevealsOrbsAndCastsWilds) {
    Picture("opened");
    Begin("lose");
    WaitToRead("bbLargeText", "3 POTIONS CAST A SPELL");
    Finish();
    for (auto kind : {"mystery", "mystery_surge", "mystery_wilds", "five_of_a_kind", "anticipation"})
        Play(kind);
    Begin("random_wilds");
    ExpectFlights(false);
    Finish();
    LeafThroughThePaytable(4);
}

TEST_F(OwlwickHollowJourney, KeepsWildsAndBetThroughASpellAndARestart) {
    Tap("Bar/MoreBet");
    Play("spell");
    // The counter is read before each round takes one spin off it, so the loop sees 5 down to 1
    // and leaves 0 behind.
    for (int left = 5; left > 0; --left) {
        ExpectSpell(left);
        EXPECT_EQ(Read("Spell/Label"), left == 1 ? "SPIN LEFT" : "SPINS LEFT");
        if (left == 4) Picture("spell");
        // With no kind and a moment that is true at once, the app ends as soon as the server has
        // answered.
        if (left == 3)
            PlayWithRestart({}, [] { return true; });
        else
            Play();
        EXPECT_GE(std::ranges::count(SymbolsOnScreen("main"), 'W'), 3) << left;
    }
    EXPECT_EQ(Read("SpellSpins"), "0");
    const std::string bet = Read("bbBetAmountText");
    Tap("Bar/LessBet");
    WaitUntil("the bet is free again", [&] { return Read("bbBetAmountText") != bet; });
    Play("lose");
    EXPECT_FALSE(Find("SpellSpins"));
}

TEST_F(OwlwickHollowJourney, ASpellHoldsTheBetAlsoWhenALevelBringsAHigherOne) {
    while (CanTap("Bar/MoreBet"))
        Tap("Bar/MoreBet");
    Play("spell");
    // SetUp leaves the player at level 14, so one more reads 15.
    Order("levelUp");
    WaitToRead("Star/Level", "15");
    ExpectSpell(5);
    Play();
}

TEST_F(OwlwickHollowJourney, SpinsFreelyUntilTheHourglassLands) {
    Begin("free_spins");
    // The first answer belongs to the spin that began the free spins; waiting for a second makes
    // LastGame() a free spin.
    PlayUntil("a wand has landed in free spins",
              [this] { return answers.size() > 1 && LastGame()["randoms"].Count() > 0; });
    ExpectFlights(true);
    WaitToRead("bbBetAmountText", std::to_string(answers.size() - 1));
    Finish();
    // Searched from index 1, since the window starts there, as in ExpectSymbolsOf().
    EXPECT_NE(LastGame()["final_reel_symbols"][4].Text().find('X', 1), std::string_view::npos);
    ASSERT_EQ(popups.size(), 2u);
    EXPECT_EQ(popups.back().amount, Written(BonusWin()));
}

TEST_F(OwlwickHollowJourney, GoesOnWithEndlessSpinsAfterARestart) {
    PlayWithRestart("free_spins", [this] { return answers.size() == 5; });
    // The restart clears popups but not answers, so the last summary is held against the bonus of
    // the whole round.
    EXPECT_EQ(popups.back().amount, Written(BonusWin()));
    Play("small");
}

TEST_F(OwlwickHollowJourney, PaysOnceWhenClosedAmidOrbsAndWilds) {
    PlayWithRestart("mystery_surge", [] { return true; });
    PlayWithRestart("random_wilds", [this] { return !Flights().empty(); });
    EXPECT_TRUE(Flights().empty());
    WaitUntil("the avatar is back",
              [this] { return WaitFor("ProfilePhoto/Avatar").Get<Image>()->GetSprite()->name == "avatar_1"; });
    Picture("restarted");
}
