/*
 * Plays rounds on the machine named Wyrmhoard and compares coins, jackpots, counters and popups on
 * the screen with the server's answers. The helpers of the class read both sides into sorted or
 * unordered lists of text, so that a test can compare them without knowing where a coin lies or in
 * which order popups came. Tests force a kind of round, stop at chosen moments with PlayUntil, and
 * check the totals once Finish has ended the round. Several then play an ordinary round or another
 * bonus, which shows whether the machine has come back to its usual state.
 */
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/text/Text.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;
using namespace std::string_view_literals;

namespace {

class WyrmhoardJourney : public RoundsJourney {
protected:
    WyrmhoardJourney() : RoundsJourney("Wyrmhoard") {}

    // The latest answer may hold several games, and the last has the final state of the coins and
    // jackpots. Needs at least one answer with at least one game, since the index is the count
    // less one.
    JsonView LastGame() const {
        JsonView games = answers.back()["game_results"];
        return games[games.Count() - 1];
    }

    // Sorted, as the player reads them on the coins in the window, and as the server has written them.
    std::vector<std::string> ValuesOnScreen() {
        // Only coins whose middle lies within this box count; symbols above or below the window
        // exist in the scene too, but the player does not see them.
        const Box window = WaitFor("ReelFrameOverlay/Reels").Get<SpriteRenderer>()->WorldBounds();
        std::vector<std::string> values;
        for (SceneObject* root : Scene::Roots())
            for (Text* text : root->GetAllInChildren<Text>())
                if (auto& label = text->Object(); label.Name() == "SymbolValue" && label.IsActiveInHierarchy() &&
                                                  window.Contains(label.Position().XY()))
                    values.push_back(text->GetText());
        std::ranges::sort(values);
        return values;
    }
    // The answer nests labels by reel and then by row. Places with an empty label are skipped, and
    // sorting makes the list comparable with ValuesOnScreen, which finds its texts in the order of
    // the scene.
    std::vector<std::string> ValuesAnswered() const {
        std::vector<std::string> values;
        for (auto& [reel, labels] : LastGame()["prize_values"].Entries())
            for (auto& [row, label] : labels.Entries())
                if (!label.Text().empty()) values.emplace_back(label.Text());
        std::ranges::sort(values);
        return values;
    }

    // Each jackpot that was won has had its popup; all four show their pot and their share of the bet.
    void ExpectJackpots() {
        std::vector<std::string> won, shown;
        // The share of the bet for jackpots 1 to 4, in that order. With a bet of 5,000 and a pot
        // of 1,000, the second must show 1,000 + 25 x 5,000 = 126,000.
        constexpr int64_t Bets[]{10, 25, 100, 500};
        for (auto& [index, jackpot] : LastGame()["jackpot_events"].Entries()) {
            if (jackpot["won_jackpot"].Bool()) won.push_back(Written(jackpot["won_amount"].Integer()));
            // The size of the literal counts its closing zero, so it is 8 and skips one character
            // after the word: in "JACKPOT_2" index 8 is the digit 2. The digit must be 1 to 4, as
            // it also picks from Bets.
            const int number = jackpot["event_name"].Text()[std::size("JACKPOT")] - '0';
            WaitToRead(
                fmt::format("jackpot{}Text", number),
                Written(jackpot["jackpot_value"].Integer() + Bets[number - 1] * answers[0]["total_bet"].Integer()));
        }
        for (auto& popup : popups)
            if (popup.name == "JackpotPopup") shown.push_back(popup.amount);
        // The order of the popups is free, but the number is not: two jackpots of the same amount
        // need two popups.
        EXPECT_TRUE(std::ranges::is_permutation(shown, won))
            << fmt::format("{} / {}", fmt::join(shown, " "), fmt::join(won, " "));
    }
};

}

TEST_F(WyrmhoardJourney, PaysLinesBothWays) {
    Picture("opened");
    EXPECT_EQ(Read("bbBetAmountText"), "5,000");
    // At a bet of 5,000, "5,000" passes by its length and "5K" by its ending, while "500" fails.
    for (Text* text : WaitFor("WyrmhoardSlot").GetAllInChildren<Text>(true)) // also on coins that wait to come
        if (auto& value = text->GetText(); text->Object().Name() == "SymbolValue" && !value.empty())
            EXPECT_TRUE(value.size() > 3 || value.ends_with("K")) << value << " is less than a bet";
    for (auto kind : {"lose", "from_the_right", "five_of_a_kind", "anticipation"}) {
        Play(kind);
        ExpectJackpots();
    }
    LeafThroughThePaytable(4);
}

TEST_F(WyrmhoardJourney, HoldsCoinsAndPaysJackpots) {
    for (auto kind : {"respins", "jackpot_mini", "jackpot_minor", "jackpot_major", "jackpot_grand"}) {
        SCOPED_TRACE(kind);
        Begin(kind);
        PlayUntil("the first respin runs", [this] { return gamesShown == 1 && !popups.empty(); });
        WaitToRead("respinCounterText", "3");
        // The literal is a string_view, so this compares characters; two plain char pointers would
        // be compared by address. The grand jackpot's round is not expected to count down to 1, so
        // the wait is skipped for it.
        if (kind != "jackpot_grand"sv)
            PlayUntil("one respin is left", [this] { return Read("respinCounterText") == "1"; });
        PlayUntil("the last respin is over", [this] { return !IsSpinning(); });
        // Compared between the last respin and the summary, while the coins still lie in the
        // window.
        EXPECT_EQ(ValuesOnScreen(), ValuesAnswered());
        PlayUntil("the summary is closed", [this] { return Saw("RespinsSummaryPopup"); });
        const std::string look = WaitFor("Bar/Spin").Get<SpriteRenderer>()->GetSprite()->name;
        EXPECT_TRUE(look.starts_with("spin")) << look << ": nothing is left to stop";
        Finish();
        ExpectJackpots();
        EXPECT_EQ(popups.back().name, "RespinsSummaryPopup");
        EXPECT_EQ(popups.back().amount, Written(Win()));
        EXPECT_FALSE(Find("respinCounterText"));
    }
    Play("small"); // on whole reels again
}

TEST_F(WyrmhoardJourney, TheTopBarStaysOffUntilTheRespinsEnd) {
    Begin("respins");
    // The condition also does the checking, again and again while the round runs. HasFailure ends
    // the wait at the first failure, so that it is not reported at each step.
    PlayUntil("the last respin is over", [this] {
        for (auto button : {"HomeButton", "MenuButton", "StoreButton"})
            if (IsSpinning()) EXPECT_FALSE(CanTap(button)) << button;
        return !IsSpinning() || HasFailure();
    });
    Finish();
    EXPECT_TRUE(CanTap("HomeButton"));
}

TEST_F(WyrmhoardJourney, ARunUntilABonusEndsWithHoldAndSpin) {
    // Three results are lined up, but the run should stop after the bonus in the second, which
    // leaves two answers. The last "lose" is there for a run that wrongly goes on.
    for (auto kind : {"lose", "respins", "lose"})
        Force(kind);
    Drag("Bar/Spin", {}, 1.1);
    Advance(0.5);
    Tap("Choices/1");
    PlayUntil("the summary is closed", [this] { return Saw("RespinsSummaryPopup"); });
    PlayUntil("the round is over", [this] { return IsAtRest(); });
    // Time enough at rest for a further spin to show itself in the number of answers.
    Advance(10);
    EXPECT_EQ(answers.size(), 2);
    EXPECT_TRUE(CanTap("Bar/MaxBet"));
}

TEST_F(WyrmhoardJourney, PlaysFreeSpinsThatWinMore) {
    struct Case {
        std::string_view kind;
        int announced, more; // popups
    };
    for (auto [kind, announced, more] : {Case{"super_free_spins", 2, 0}, Case{"retrigger", 1, 1}}) {
        Begin(kind);
        const int64_t coins = CoinsOnServer();
        int64_t won = 0;
        int falls = 0, flights = 0;
        PlayUntil("the last free spin is next", [&] {
            std::string digits = Read("bbBottomText");
            std::erase(digits, ',');
            // Stores the new reading in won and hands back the one before it. A text without
            // digits in front reads as 0.
            const int64_t before = std::exchange(won, std::atoll(digits.c_str()));
            // Counts falls in a row, and one that does not go down resets it. Readings of 900,
            // 600, 300, 0 give 1, 2, 3 and fail, while a single drop to a new text passes.
            falls = won < before ? falls + 1 : 0;
            EXPECT_LT(falls, 3) << "a win is counted down, to " << won;
            if (SceneObject* end = Find("Flight/Counter")) {
                // Counts the readings in which a star is seen, not the stars, hence the comparison
                // with "at least" below.
                ++flights;
                const Vec2 away = Sight::MiddleOf(*end) - Sight::MiddleOf(WaitFor("bbBetAmountText"));
                EXPECT_LT(away.Length(), 20) << "the star misses the counter";
            }
            // Stops with one game to go, so that the balance is checked while the free spins still
            // run.
            return gamesShown + 1 == int(answers[0]["game_results"].Count());
        });
        EXPECT_GE(flights, more) << "no star flies to the counter";
        EXPECT_EQ(CoinsOnServer(), coins) << "nothing is collected before the end";
        EXPECT_TRUE(Session().FreeSpinsHandler.IsInFreeSpins.Value());
        Finish();
        EXPECT_EQ(std::ranges::count(popups, "FreeSpinsEnterPopup", &SeenPopup::name), announced) << kind;
        EXPECT_GE(std::ranges::count(popups, "FreeSpinsExtraPopup", &SeenPopup::name), more) << kind;
        EXPECT_EQ(SummedUp(), BonusWin()) << kind;
    }
    Play("respins"); // they pay their own win only
}

TEST_F(WyrmhoardJourney, GoesOnAfterARestart) {
    const Moment inRespins = [this] { return gamesShown == 2; },
                 inSummary = [this] { return Find("RespinsSummaryPopup") != nullptr; };
    for (auto& [kind, moment] : {std::pair{"jackpot_minor", inRespins}, {"respins", inSummary}}) {
        PlayWithRestart(kind, moment);
        // One popup in all: the restart must neither swallow the summary nor show it twice. The
        // assertion also guards the index below.
        ASSERT_EQ(popups.size(), 1) << kind;
        EXPECT_EQ(popups[0].name, "RespinsSummaryPopup");
        EXPECT_EQ(popups[0].amount, Written(Win()));
    }
    PlayWithRestart("super_free_spins", [this] { return Find("Beam/Multiplier") != nullptr; });
    Play("respins");
}
