// The blast event from the spins that fill its bar to the gem of its last board.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/blast/IBlastManager.h"
#include "runtime/device/PlatformScript.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

using namespace std::chrono_literals;
using App::NumberExtensions::FormatWithCommas;

namespace {

class BlastJourney : public Tests::RoadJourney {
protected:
    void SetUp() override {
        // The event is offered before the lobby is entered, so the lobby already has it when it
        // opens.
        Offer("blast");
        EnterLobby();
    }
    void OpenBoard() {
        // Notes the info popup as shown, so that the tap leads straight to the board. The first
        // test taps the button without this and gets the popup.
        Get<App::IBlastManager>().SetInfoPopupShowTime("before");
        Tap("BlastButton");
        WaitFor("BlastGameScreen");
    }
    // Boards count from 1, the server's list from 0: Prize(1) reads entry 0. `board` must
    // therefore be at least 1.
    static int64_t Prize(std::size_t board) { return Facts()["boards"][board - 1]["prize"].Integer(); }
    static int64_t Coins(std::size_t board) { return Facts()["boards"][board - 1]["coins"].Integer(); }
    static App::JsonView Facts() { return Tests::ServerData("blast"); }
    const std::chrono::seconds Rest{Facts()["rest"].Integer()};

    void Pick(int place, std::string_view finds) {
        // The server has to know what the pick finds before the tap asks it.
        Order("blastPick", fmt::format(R"({{"finds": "{}"}})", finds));
        Tap(fmt::format("Board/Rock{}", place));
    }
    // The count changes while a rock may still be blowing up. Waiting for the close button too
    // makes sure that the next tap is accepted.
    void WaitForPicks(std::string_view picks) {
        WaitToRead("Picks/Value", picks);
        WaitUntil("the board is free", [this] { return CanTap("Top/Close"); });
    }
};

TEST_F(BlastJourney, RocksHideCoinsAndTheGemLeadsToTheNextCave) {
    const int64_t before = CoinsOnServer();
    Tap("BlastButton");
    WaitFor("BlastInfoPopup");
    Advance(0.5, 0.1);
    Picture("info");
    // The popup closes by itself, so the place of its button is noted while it is there. The later
    // tap at that place must neither reach the popup nor cost one of the three picks.
    const App::Vec2 button = Find("BlastInfoPopup/Panel/Content/Ok")->WorldRect().Center() * App::PixelsPerUnit;
    WaitUntilGone("BlastInfoPopup", 6);
    TapAt(button); // a moment too late
    Advance(1, 0.1);
    EXPECT_EQ(Read("Picks/Value"), "3");
    EXPECT_EQ(Read("Cave/Value"), "1/5");
    EXPECT_EQ(Read("Prize/Value"), FormatWithCommas(Prize(1)));
    EXPECT_FALSE(Find("Board/Rock1"));
    Picture("board");

    Pick(4, "nothing");
    Advance(0.6);
    Snapshot("fuse");
    EXPECT_FALSE(CanTap("Top/Close"));
    Tap("Board/Rock9"); // too early
    Advance(0.35);
    Snapshot("bang");
    // Two are left, not one: the tap on Rock9 while the fuse burned cost nothing, and the rock can
    // still be picked below.
    WaitForPicks("2");
    EXPECT_FALSE(CanTap("Board/Rock4"));

    Pick(9, "gem");
    WaitFor("Rock9/Body/Gem");
    Advance(0.7, 0.05);
    Snapshot("gem");
    WaitToRead("Prize/Amount", FormatWithCommas(Prize(1)) + " coins");
    EXPECT_FALSE(Find("AllFound"));
    Advance(0.5, 0.1);
    Picture("reward");
    Tap("Go/Collect");
    WaitToRead("Cave/Value", "2/5");
    EXPECT_EQ(Read("Prize/Value"), FormatWithCommas(Prize(2)));

    // The last of three picks, after "nothing" and the gem, so the popup about having none left
    // follows the coins.
    Pick(4, "coins");
    WaitToRead("Rock4/Body/Coins/Amount", FormatWithCommas(Coins(2)));
    Advance(0.3);
    Snapshot("coins");
    WaitFor("BlastOutOfTurnsPopup");
    EXPECT_EQ(CoinsOnServer(), before + Prize(1) + Coins(2));
    Advance(0.5, 0.1);
    Picture("out-of-picks");

    Tap("Content/Buy");
    WaitUntilGone("BlastGameScreen");
    WaitFor("Board/Go/Button");
    Advance(0.5, 0.1);
    Picture("offer");
    Tap("Board/Go/Button");
    WaitFor("PurchaseSuccessPopup");
    Advance(0.5, 0.1);
    Picture("bought");
    Tap("Go/Collect");
    WaitUntilGone("PurchaseSuccessPopup");

    // Moves the server to the last board, where the gem brings AllFound instead of the next cave.
    Order("blast", R"({"board": 5})");
    OpenBoard();
    WaitToRead("Cave/Value", "5/5");
    WaitForPicks("10");
    Advance(0.5, 0.1);
    Picture("last-board");
    Pick(1, "gem");
    WaitFor("AllFound");
    Advance(0.5, 0.1);
    Picture("grand-prize");
    Tap("Go/Collect");
    WaitUntilGone("BlastGameScreen");
    Tap("GenericPopup/Panel/Content/Go/Button"); // it says that picks are kept
    WaitUntilGone("BlastButton");
    // One second more than the pause between events, so the next one has begun. Of ten picks the
    // gem took one; the nine left and the usual three make twelve.
    Skip(Rest + 1s);
    OpenBoard();
    WaitForPicks("12"); // nine were kept for the next event
}

TEST_F(BlastJourney, EveryPickEndsAndPaysOnceWhateverBecomesOfItsAnswer) {
    Order("blast", R"({"picks": 0})");
    WaitUntilGone("BlastButton/Badge");
    OpenBoard();
    WaitToRead("BlastFillToPlayPopup/Panel/Content/Headline", "FILL THE BAR!");
    Tap("Go/Play");
    WaitUntilGone("BlastGameScreen");

    OpenBoard();
    WaitFor("BlastFillToPlayPopup");
    Order("blast", R"({"board": 4, "picks": 9})");
    WaitUntilGone("BlastFillToPlayPopup"); // there are some now
    const int64_t before = CoinsOnServer();
    int place = 8, picks = 9;
    // The answer comes twice, gets lost or is replaced by an error. In each case the pick must
    // cost one, pay once and leave its rock gone.
    for (auto [fault, parameters] : {std::pair{"twice", "{}"},
                                     {"lose", "{}"},
                                     {"answer", R"({"command": "COLLECT_BLAST_ITEM", "params": {"error": "no"}})"}}) {
        SCOPED_TRACE(fault);
        WaitForPicks(std::to_string(picks));
        Order(fault, parameters);
        Pick(place, "coins");
        Advance(3, 0.1);
        WaitForPicks(std::to_string(--picks));
        // The place moves on after the check, so each round blows up a rock of its own: 8, 9 and
        // 10.
        EXPECT_FALSE(CanTap(fmt::format("Board/Rock{}", place++)));
    }
    Order("withhold");
    Pick(place++, "coins");
    Advance(0.2);
    // The answer is held back for longer than the board waits: it becomes free again with the
    // count still at 6. Once the server is calm the pick goes through and 5 are left.
    Skip(11s);
    WaitForPicks("6");
    Order("calm");
    WaitForPicks("5");

    // The prize outlasts a reconnection, although that brings the next board.
    Pick(place, "gem");
    WaitFor("BlastRewardPopup");
    StopServer();
    WaitFor("ReconnectionPopup");
    StartServer();
    WaitUntilGone("ReconnectionPopup");
    Advance(1, 0.1);
    EXPECT_EQ(Read("Cave/Value"), "4/5");
    Tap("Go/Collect");
    WaitToRead("Cave/Value", "5/5");
    WaitForPicks("4");
    // Four picks found coins, the three with faults and the one held back, and each is paid once.
    // The gem's prize comes on top, and the reconnection has not paid it again.
    EXPECT_EQ(CoinsOnServer(), before + 4 * Coins(4) + Prize(4));

    Pick(1, "gem");
    WaitFor("BlastRewardPopup");
    // The event ends while a reward is open, so the board and the popup both have to go without a
    // tap.
    Order("blastEnd");
    WaitUntilGone("BlastGameScreen");
    WaitUntilGone("BlastRewardPopup");
    Tap("GenericPopup/Panel/Content/Go/Button"); // it says what becomes of the picks
    EXPECT_FALSE(Find("BlastButton"));

    // The event is over and its button gone, but the offer can still be bought, and the picks from
    // it bring the button back.
    Order("popup", fmt::format(R"({{"id": {}}})", Facts()["offerPopup"].Integer()));
    Tap("Board/Go/Button");
    Tap("PurchaseSuccessPopup/Panel/Content/Go/Collect");
    WaitUntil("the picks can be used", [this] { return CanTap("BlastButton"); });
}

TEST_F(BlastJourney, PicksOutliveTheAppAndTheNextEventBeginsWithoutIt) {
    Order("blast", R"({"picks": 4, "board": 5})");
    const int64_t before = CoinsOnServer();
    auto pickAndClose = [this](int place, std::string_view finds, std::string_view picksLeft) {
        Pick(place, finds);
        // Waits for the count alone, not for the board to be free, so the app closes while the
        // find is still on its way to the player.
        WaitToRead("Picks/Value", picksLeft);
        CloseApp();
    };
    OpenBoard();
    WaitForPicks("4");
    pickAndClose(10, "coins", "3");
    EnterLobby();
    OpenBoard();
    WaitForPicks("3");
    EXPECT_FALSE(CanTap("Board/Rock10"));
    pickAndClose(11, "gem", "2");
    EnterLobby();
    // Both finds are paid although the app was closed before anything was collected.
    EXPECT_EQ(CoinsOnScreen(), before + Coins(5) + Prize(5));
    CloseApp();
    // The event passes while the app is closed. The two picks left join the three of the new
    // event, which begins at the first cave.
    Skip(Rest + 1h);
    EnterLobby();
    OpenBoard();
    WaitForPicks("5");
    EXPECT_EQ(Read("Cave/Value"), "1/5");
    Tap("Top/Close");
}

TEST_F(BlastJourney, AnEventThatBeginsAtAMachineKnowsItsLeastBetAndSaysWhenTheBarIsBlocked) {
    // Two levels are enough to unlock the bar, which asks for level 3 until then.
    Order("levelUp", R"({"count": 2})");
    Order("blastEnd");
    WaitUntilGone("BlastButton");
    Open();
    // The lower bet lies under the least one of the event to come, so the hint to raise it must
    // appear as soon as that event begins.
    Tap("LessBet");
    Skip(Rest);
    WaitToRead("RaiseBet/Bet", "MIN BET: 1,000");
    Tap("MoreBet");

    Order("blast", R"({"picks": 13})");
    Tap("Energy/Indicator/Play");
    Tap("Content/Ok");
    WaitForPicks("13");
    Pick(4, "nothing");
    WaitForPicks("12");
    // With 12 picks left the bar is still blocked and asks to play; at 11, below, it lets go.
    Tap("Top/Close");
    WaitUntil("it asks to play", [this] { return CanTap("Energy/Indicator/Play"); });
    Advance(0.5, 0.1); // its card slides away
    Picture("blocked");
    Order("blast", R"({"picks": 11})");
    WaitUntilGone("Energy/Indicator/Play");
}

TEST_F(BlastJourney, SpinsFillTheBarOnceItsLevelIsReached) {
    // The bar is nearly full and there are no picks, so a few spins can show the step from energy
    // to picks.
    Order("blast", R"({"picks": 0, "energy": 0.9})");
    Open();
    WaitToRead("IndicatorView BlastIndicatorHandler/Plate/Line", "lv. 3");
    // This spin comes before the level is reached and must not fill the bar: after the unlocking
    // it still takes two spins to bring the badge.
    Spin("lose");
    WaitForTheEnd();
    Picture("locked");
    Order("levelUp", R"({"count": 2})");
    WaitFor("Energy/Indicator/Bar");
    EXPECT_FALSE(Find("Blast/Side"));
    Spin("lose");
    WaitFor("Spark1");
    Advance(0.6, 0.1);
    Snapshot("spark");
    WaitForTheEnd();
    Advance(0.5, 0.1);
    EXPECT_FALSE(Find("Energy/Indicator/Badge"));
    Spin("lose");
    WaitToRead("Energy/Indicator/Badge/Label", "2");
    WaitForTheEnd();
    EXPECT_EQ(Read("Tooltips/Picks/Label"), "PLAY TO FIND THE GEM’S BLAST");
    Picture("picks-won");

    Tap("Buttons/Buy");
    Tap("Board/Close");
    Tap("LessBet");
    WaitToRead("RaiseBet/Bet", "MIN BET: 1,000");
    Advance(0.4, 0.1);
    Picture("raise-bet");
    Tap("Energy/Indicator/Play");
    Tap("Content/Ok");
    Pick(4, "gem");
    Tap("Go/Collect");
    WaitForPicks("1");
    // The error hides the answer to the last pick. The balance check further down shows that the
    // machine still learns of the coins.
    Order("answer", R"({"command": "COLLECT_BLAST_ITEM", "params": {"error": "no"}})");
    Pick(4, "coins"); // paid, and the machine's balance hears of it
    WaitForPicks("0");
    Tap("Top/Close");
    ExpectServersBalance();
    Spin("lose"); // the machine is the player's again
    WaitForTheEnd();

    // Where spins bring no energy the side indicator stands in, and sells picks when there are none.
    auto& blast = Get<App::IBlastManager>();
    // Waits until the manager knows the new count and then clears the flag, so the side indicator
    // shows that count.
    auto tellPicks = [&](int picks) {
        Order("blast", fmt::format(R"({{"picks": {}}})", picks));
        WaitUntil("the picks are known", [&] { return blast.ExtraTurns.Value() == picks; });
        blast.IsActiveInSlotMachine.Set(false);
    };
    tellPicks(12);
    WaitToRead("Tooltip/Bubble/Label", "Enough picks to play");
    EXPECT_EQ(Read("IndicatorView BlastIndicatorHandler/Claim/Label"), "Play");
    Advance(0.4, 0.1);
    Picture("side");
    WaitToRead("Tooltip/Bubble/Label", "Min. Bet 1K");
    tellPicks(0);
    Advance(4, 0.2);
    // With an empty list of popups there is no offer to open, so a tap on the indicator without
    // picks leads to the store.
    Order("answer", R"({"command": "GET_POPUPS", "params": {}})");
    Tap("IndicatorView BlastIndicatorHandler");
    Tap("StoreScreen/Close");
}

}
