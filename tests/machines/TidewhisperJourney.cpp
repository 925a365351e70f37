/*
 * Plays whole rounds on the machine named Tidewhisper and holds what the screen shows against what
 * the server answered. A test sets choice, starts a round of a given kind with Begin, stops at
 * moments worth checking with PlayUntil and ends with Finish, after which popups and sums are
 * compared. The tests of the three bonuses run two rounds each, so that something left over from
 * the first would spoil the second. The last two tests interrupt a round with a restart and expect
 * it to go on from there.
 */
#include "app/ui/popups/IPopupManager.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

class TidewhisperJourney : public RoundsJourney {
protected:
    // Counts from 1, so PearlDive is 3. A test puts one of these in choice before it starts the
    // round.
    enum Option { StickyWilds = 1, RoamingWilds, PearlDive };

    TidewhisperJourney() : RoundsJourney("Tidewhisper") {}

    // Only then does a machine fit itself to a new shape of the screen.
    bool AreReelsStill() { return !Session().IsReelSpinning.Value(); }

    // An impatient player buys no spin while a choice is open.
    void PressSpinUntilTheChoice() {
        SceneObject& spin = WaitFor("Bar/Spin");
        // Gives up after 100 presses, 20 seconds at 0.2 each, so that a choice that does not come
        // ends the loop instead of hanging the test.
        for (int presses = 0; presses < 100 && !Find("Content/Choices"); ++presses) {
            TapAt(Sight::ViewOf(spin).ScreenToWorld(Sight::MiddleOf(spin)) * 100);
            Advance(0.2, 0.05);
        }
        // The one answer is that of the round already begun; a press that bought a spin would add
        // a second.
        EXPECT_EQ(answers.size(), 1);
    }

    // The choice is offered once, and what it has won is summed up once.
    void ExpectChosenAndSummedUp(std::string_view summary) {
        EXPECT_EQ(std::ranges::count(popups, "ChoicesPopup", &SeenPopup::name), 1);
        // Keeps back() from being called on an empty list. It leaves just this helper, and the
        // calling test goes on.
        ASSERT_FALSE(popups.empty());
        EXPECT_EQ(popups.back().name, summary);
        EXPECT_EQ(SummedUp(), BonusWin());
    }
};

}

TEST_F(TidewhisperJourney, PaysWays) {
    Picture("opened");
    for (auto kind : {"lose", "five_of_a_kind", "anticipation"})
        Play(kind);
    LeafThroughThePaytable(4);
}

TEST_F(TidewhisperJourney, WildsStickUntilTheLastFreeSpin) {
    choice = StickyWilds;
    for (int round = 0; round < 2; ++round) { // the second begins without the wilds of the first
        Begin("sticky_wilds");
        // Both conditions count: the eighth game may be shown while its reels still turn, and the
        // picture needs them at rest.
        PlayUntil("most free spins are played", [this] { return gamesShown >= 8 && AreReelsStill(); });
        if (round == 0) Picture("stuck");
        Finish();
        ExpectChosenAndSummedUp("FreeSpinsWinSummaryPopup");
    }
}

TEST_F(TidewhisperJourney, WildsRoamAndDoubleTheWins) {
    choice = RoamingWilds;
    for (int round = 0; round < 2; ++round) {
        Begin("roaming_wilds");
        // Only the second round is played impatiently; the first reaches the choice without extra
        // presses.
        if (round == 1) PressSpinUntilTheChoice();
        PlayUntil("the wilds have moved", [this] { return gamesShown == 3; });
        EXPECT_EQ(Read("Multiplier/Plate/Amount"), "x2");
        PlayUntil("the reels stand", [this] { return AreReelsStill(); });
        if (round == 0) Picture("roaming");
        Finish();
        ExpectChosenAndSummedUp("FreeSpinsWinSummaryPopup");
    }
}

TEST_F(TidewhisperJourney, ThreePearlsOfAColourWin) {
    choice = PearlDive;
    for (auto kind : {"pickem_match", "pickem_multiplier"}) {
        SCOPED_TRACE(kind);
        Begin(kind);
        PlayUntil("the dive is announced", [this] { return Find("Content/Chest") != nullptr; });
        Advance(0.3);
        EXPECT_TRUE(Find("Dimmer")) << "behind the popup that follows the choice";
        PlayUntil("the board is there", [this] { return Find("Win/Plate/Amount") != nullptr; });
        WaitToRead("Win/Plate/Amount", "0", 0.2); // not that of the dive before
        PlayUntil("two shells are open", [this] { return picks == 2; });
        Picture(kind);
        // Read now, with two shells open and the board in view, because Finish plays the round to
        // its end.
        std::vector<std::string> promised;
        for (auto set : {"Set1", "Set2", "Set3"})
            promised.push_back(Read(fmt::format("{}/Plate/Pays/Label", set)));
        Finish();
        // A multiplier of 0 counts as 1, which keeps the division below from dividing by zero.
        const int64_t multiplier =
            std::max<int64_t>(answers.back()["game_results"][0]["final_multiplier"].Integer(), 1);
        // The sets promise the pay before the multiplier, so it is divided out: a win of 60,000
        // with multiplier 2 and a bet of 5,000 gives "6 x BET".
        const auto paid = fmt::format("{} x BET", BonusWin() / multiplier / answers[0]["total_bet"].Integer());
        EXPECT_EQ(std::ranges::count(promised, paid), 1) << paid;
        EXPECT_EQ(picks, answers.back()["game_results"][0]["total_picks"].Integer());
        ExpectChosenAndSummedUp("PickemSummaryPopup");
    }
    Play("small"); // on the reels again
}

TEST_F(TidewhisperJourney, GoesOnAfterARestart) {
    choice = RoamingWilds;
    PlayWithRestart("choices", [this] { return Find("Content/Choices") != nullptr; });
    EXPECT_TRUE(Saw("ChoicesPopup"));
    PlayWithRestart("roaming_wilds", [this] { return gamesShown == 3; });
    choice = StickyWilds;
    PlayWithRestart("sticky_wilds", [this] { return gamesShown == 4; });
    choice = PearlDive;
    PlayWithRestart("pickem_multiplier", [this] { return picks == 2; });
    EXPECT_EQ(SummedUp(), BonusWin());
    Play("small");
}

TEST_F(TidewhisperJourney, NothingOpensOverAChoiceAlsoAfterARestart) {
    Begin("choices");
    // The first pass ends by closing and reopening the app; the second repeats the check on the
    // recovered round and breaks off there, with the choice still open for the steps after the
    // loop.
    for (bool isRecovered : {false, true}) {
        SCOPED_TRACE(isRecovered);
        WaitFor("Content/Choices");
        Get<App::IPopupManager>().ShowPopup("UnderConstructionPopup");
        Advance(3);
        EXPECT_FALSE(Find("UnderConstructionPopup"));
        if (isRecovered) break;
        CloseApp();
        EnterLobby();
        Open("Tidewhisper");
    }
    PlayUntil("its turn has come", [this] { return Find("UnderConstructionPopup") != nullptr; });
    EXPECT_FALSE(IsSpinning());
    Advance(0.5);
    Tap("UnderConstructionPopup/Panel/Content/Go/Button");
    PlayUntil("the round is over", [this] { return IsAtRest(); });
}
