/*
 * Follows the leaderboards through the app: the ranks on the board, the news on its icon, and the
 * result of an ended board with its prize. Place and the server's orders put the player where a
 * test needs them, and Poll lets the app ask for the new standing. A result appears as a summary,
 * followed by a collection screen if there is a prize, and the tests check that it gives way to
 * other views, outlives a lost connection and pays once.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/ui/stage/Turns.h"
#include "runtime/text/Text.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace Tests {

using App::NumberExtensions::FormatWithCommas, App::NumberExtensions::FormatWithThousandsSuffix;

class LeaderboardsJourney : public RoadJourney {
protected:
    void SetUp() override {
        Offer("leaderboards");
        EnterLobby();
    }
    void Place(int place, std::string_view type = "DAILY") {
        Order("leaderboard", fmt::format(R"({{"type": "{}", "place": {}}})", type, place));
    }
    // Places count from 1 and the list from 0, so the prize for place 4 is prizes[3].
    static int64_t Prize(std::string_view type, std::size_t place) {
        return ServerData("leaderboards")["boards"][type]["prizes"][place - 1].Integer();
    }
    bool HasNews() { return Find("LeaderboardsButton/Badge"); }
    void OpenBoards() {
        Tap("LeaderboardsButton");
        WaitFor("LeaderboardsMainScreen");
        Advance(2.6, 0.1);
    }
    // The server's clock has to move on before the app asks again; the rest is time for the rows
    // to come to rest.
    void Poll() {
        Skip(5s);
        Advance(2.6, 0.1);
    }
    // As the player reads them from the top, with their places.
    std::vector<std::pair<int, std::string>> Rows() {
        // Sorted by height, since the order in which the rows are found need not be the order on
        // the screen.
        std::vector<SceneObject*> rows =
            WaitFor("Board").FindAll([](SceneObject& it) { return it.Name() == "Content"; });
        std::sort(rows.begin(), rows.end(), [](auto* a, auto* b) { return a->Position().y > b->Position().y; });
        std::vector<std::pair<int, std::string>> read;
        for (SceneObject* row : rows)
            read.emplace_back(std::stoi(row->Find("Place")->Get<Text>()->GetText()),
                              row->Find("Name")->Get<Text>()->GetText());
        return read;
    }
    // Within the first ten the board has ten rows; beyond that an eleventh is added for the
    // player. At place 12 the rows read 1 to 10 and then 12. The assertion leaves only this helper
    // when it fails, and the test goes on.
    void ExpectPlayerAt(int place) {
        const auto rows = Rows();
        ASSERT_EQ(rows.size(), place > 10 ? 11u : 10u) << place;
        for (int i = 0; i < std::ssize(rows); ++i) {
            EXPECT_EQ(rows[i].first, i < 10 ? i + 1 : place);
            // Checks both ways: the player stands in the row of that place and in no other.
            EXPECT_EQ(rows[i].second == "YOU", rows[i].first == place) << place;
        }
    }
};

TEST_F(LeaderboardsJourney, ThePlayerIsSeenAtEveryRank) {
    // Behind 1000 rivals the player comes in at 1001.
    Order("leaderboard", R"({"rivals": 1000})");
    OpenBoards();
    ExpectPlayerAt(1001);
    EXPECT_EQ(Read("Card/Goal"), "Spin the most times");
    EXPECT_EQ(Read("Prize4/Amount"), FormatWithThousandsSuffix(double(Prize("DAILY", 4))));
    Picture("far");
    // Steps within the ten, then out to 12 and back in, so the extra row has to come and go.
    for (int place : {9, 8, 2, 12, 5}) {
        Place(place);
        Poll();
        ExpectPlayerAt(place);
        if (place == 8) Picture("eighth");
    }
    Place(1, "WEEKLY");
    Poll();
    WaitFor("WeeklyTab/News");
    Tap("WeeklyTab");
    Advance(2.6, 0.1);
    ExpectPlayerAt(1);
    EXPECT_FALSE(Find("WeeklyTab/News"));
    EXPECT_EQ(Read("Prize1/Amount"), FormatWithThousandsSuffix(double(Prize("WEEKLY", 1))));
    Picture("weekly");

    // The time is sent in milliseconds with a minute to spare, so the seconds that pass do not tip
    // it over. 29 hours are one full day and 75 are three.
    for (auto [hours, shown] : {std::pair{29, "1 DAY"}, {75, "3 DAYS"}}) {
        Order("push",
              fmt::format(R"({{"command": "GET_LEADERBOARD_DATA", "params": {{"weekly_board": {{"time_left": {}}}}}}})",
                          hours * 3'600'000 + 60'000));
        WaitToRead("Weekly/Timer", shown, 1);
    }
}

TEST_F(LeaderboardsJourney, ASpinScoresAndTheEndOfTheDayPaysOnce) {
    Open();
    Spin("lose");
    WaitForTheEnd();
    EXPECT_FALSE(HasNews());
    OpenBoards();
    EXPECT_EQ(Read("Sticky/Content/Score"), "1");
    Tap("LeaderboardsMainScreen/Close");
    Order("leaderboard", R"({"score": 100000})");
    WaitUntil("the icon tells", [&] { return HasNews(); });
    Picture("news");
    // The day ends while the machine is open, and the result must not lie down over it.
    Skip(24h);
    Advance(1, 0.1);
    EXPECT_FALSE(Find("LeaderboardsSummaryScreen"));

    Order("drop"); // that closes the machine, and the next login tells the result again
    WaitToRead("Own/Content/Score", "100,000");
    // The summary is already up, but the prize is paid on collecting, so it is not yet in this
    // sum.
    const int64_t before = CoinsOnServer();
    Advance(1.6, 0.1);
    Picture("summary");
    Tap("Stage/Continue");
    WaitToRead("Stage/Prize/Amount", FormatWithCommas(Prize("DAILY", 1)));
    Picture("prize");
    Order("twice");
    Tap("Prize/Collect");
    // A second tap at once must neither send a second claim nor be paid.
    Tap("Prize/Collect");
    WaitUntilGone("LeaderboardsCollectionScreen");
    Advance(1, 0.1);
    EXPECT_FALSE(Find("LeaderboardsSummaryScreen"));
    EXPECT_EQ(Requests("CLAIM_LEADERBOARD_PRIZE"), 1);
    EXPECT_EQ(CoinsOnServer(), before + Prize("DAILY", 1));
}

TEST_F(LeaderboardsJourney, LostAndRefusedAnswersHoldNothingUp) {
    WaitUntil("the bar takes taps", [this] { return CanTap("LeaderboardsButton"); });
    Order("lose");
    // The answer to this first tap is lost, so OpenBoards has to tap again and get through.
    Tap("LeaderboardsButton");
    OpenBoards();
    Tap("LeaderboardsMainScreen/Close");

    const int64_t before = CoinsOnServer();
    // Place 11 has no prize: the summary closes without a collection screen after it.
    Place(11);
    Tap("MenuButton");
    Order("finishLeaderboard");
    Advance(2, 0.1);
    EXPECT_FALSE(Find("LeaderboardsSummaryScreen")) << "behind the menu";
    Tap("MenuButton");
    Tap("Stage/Continue");
    WaitUntilGone("LeaderboardsSummaryScreen");
    Advance(0.5, 0.1);
    EXPECT_FALSE(Find("LeaderboardsCollectionScreen"));

    Order("push", R"({"command": "GET_LEADERBOARD_SUMMARY", "params": {"type": "DAILY", "first_prize": 7,
        "entries": [{"position": 1, "is_current_user": true, "avatar_url": "file:///etc/hostname"}]}})");
    Tap("Stage/Continue");
    WaitToRead("Stage/Prize/Amount", "7");
    Tap("Prize/Collect");
    WaitUntilGone("LeaderboardsCollectionScreen");
    // The made-up prize of 7 may be shown, but it must not stay in the balance.
    EXPECT_EQ(CoinsOnScreen(), before) << "the server knows of no such prize";

    Place(10, "WEEKLY");
    Order("finishLeaderboard", R"({"type": "WEEKLY"})");
    WaitFor("LeaderboardsSummaryScreen");
    // The result was not yet taken, so after the server's return it has to be told once more.
    StopServer();
    WaitUntilGone("LeaderboardsSummaryScreen");
    StartServer();
    Tap("Stage/Continue");
    // The tenth place is paid from the fourth entry, which serves several places.
    WaitToRead("Stage/Prize/Amount", FormatWithCommas(Prize("WEEKLY", 4)));
    Picture("tenth");
    TapAsTheConnectionDrops("Prize/Collect");
    StopServer();
    WaitUntilGone("LeaderboardsCollectionScreen");
    StartServer();
    // The claim was tapped as the line went down. It has to reach the server after the
    // reconnection, without another tap.
    WaitUntil("it is paid", [&] { return CoinsOnServer() == before + Prize("WEEKLY", 4); });
    Advance(15, 0.25);
    EXPECT_FALSE(Find("LeaderboardsSummaryScreen")) << "which would promise it again";
}

TEST_F(LeaderboardsJourney, AnOfferThatComesByItselfWaitsUntilTheResultIsRead) {
    Offer("crm");
    // Each case prepares a player for whom the way home brings an offer: one by level, one because
    // a single spin follows the 49 already counted. The last entry is the button that leads out of
    // it.
    for (auto [player, offer, out] : {std::tuple{R"({"Level": 2})", "RegularOffer", "RegularOffer/Board/Close"},
                                      {R"({"Features": {"crm": {"Goals": {"spin_sprint": 49}}}})", "SegmentedBonus",
                                       "SegmentedBonus/Board/Go/Button"}}) {
        Order("change", player);
        Open();
        Spin("lose");
        WaitForTheEnd();
        Place(11);
        Order("finishLeaderboard");
        Tap("HomeButton");
        WaitFor("LeaderboardsSummaryScreen");
        Advance(5, 0.1);
        EXPECT_FALSE(Find(offer));
        Tap("Stage/Continue");
        Tap(out);
        WaitForTheLobby();
    }
}

TEST_F(LeaderboardsJourney, TheOfferForWhoLeavesTheStoreWaitsUntilTheResultIsRead) {
    Offer("crm");
    Order("change", R"({"Features": {"crm": {"HasSpun": true}}})");
    Tap("StoreButton");
    WaitFor("StoreScreen");
    // Closing the store then makes two views due at once, the result and the offer, and the result
    // has to come first.
    Place(11);
    Order("finishLeaderboard");
    Tap("StoreScreen/Close");
    WaitFor("LeaderboardsSummaryScreen");
    Advance(5, 0.1);
    EXPECT_FALSE(Find("PictureOffer"));
    Tap("Stage/Continue");
    Tap("PictureOffer/Board/Close");
}

TEST_F(LeaderboardsJourney, TheResultIsNotTheThirdViewInARowAfterAGameThatWasLeft) {
    Offer("minigames");
    // This turn and the game use up two in a row, so the result would be the third. It is held
    // back for the five seconds below and still comes in time for the last tap.
    Get<App::Turns>().Take(); // as for the day's wheel
    Order("miniGame", R"({"kind": 1})");
    WaitFor("Funfair");
    Advance(1.5, 0.05);
    Tap("Ducks/1/Duck");
    WaitUntilGone("MiniGameScreen");
    Place(11);
    Order("finishLeaderboard");
    Advance(5, 0.1);
    EXPECT_FALSE(Find("LeaderboardsSummaryScreen"));
    Tap("Stage/Continue");
}

}
