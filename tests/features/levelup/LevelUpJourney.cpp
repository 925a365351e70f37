/*
 * Plays level and tier rises inside a machine: the toaster or popup for a level, the benefits it
 * lists, and what has to wait for it, such as cards, mini games, automatic spins and the tier's
 * popup. SetUp ends with the first machine open. Levels come from a real spin, from an order that
 * makes the server grant them, or from Tell, which merely sends the news and leaves the server's
 * player as it was.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace {

using namespace Tests;

class LevelUpJourney : public RoadJourney {
protected:
    void SetUp() override {
        Offer("levelup");
        EnterLobby();
        Open();
    }
    static int64_t Levels(std::string_view fact) { return ServerData("economy")["levels"][fact].Integer(); }
    // Puts the player one point short, so the least gain is enough. With 100 points a level, level
    // 2 means Level 1 and Xp 99.
    void ReachLevelWithTheNextSpin(int64_t level) {
        Order("change", fmt::format(R"({{"Level": {}, "Xp": {}}})", level - 1, Levels("xp") * (level - 1) - 1));
    }
    App::IPlayerProfileManager& Profile() { return Get<App::IPlayerProfileManager>(); }
    void Tell(std::string_view news) {
        Order("push", fmt::format(R"({{"command": "LVL_UP", "params": {{"tier": 1, {}}}}})", news));
    }
};

TEST_F(LevelUpJourney, ASpinsLevelIsToldAfterItsReelsAndOpensAMachine) {
    ReachLevelWithTheNextSpin(2);
    Spin("small");
    WaitUntil("the server has paid", [this] { return PlayerOnServer()["Level"].Integer() == 2; });
    Advance(0.5);
    // Without this the next check would prove nothing, as the reels could already have stopped.
    ASSERT_TRUE(IsSpinning());
    EXPECT_FALSE(Find("NewLevel"));
    WaitToRead("Card/Star/NewLevel", "2");
    EXPECT_FALSE(IsSpinning());
    Advance(2.2);
    EXPECT_EQ(Read("Rewards/Coins/Amount"), App::NumberExtensions::FormatWithCommas(Levels("coins")));
    EXPECT_EQ(Read("Rewards/Vip/Amount"), std::to_string(Levels("vip")));
    EXPECT_TRUE(Find("Benefits/First/Hourly"));
    EXPECT_FALSE(Find("Benefits/Second"));
    Picture("toaster");

    Tap("Unlock/Card/Play"); // while the coins are on their way
    WaitUntil("the new machine is open", [this] { return Session().MachineToLoad() == "Wyrmhoard"; });
    WaitForTheMachine();
}

TEST_F(LevelUpJourney, ACardThatALevelBringsWaitsUntilItsNewMachineHasBeenSeen) {
    Offer("scratchcard");
    Order("change", R"({"Level": 2})");
    Order("levelUp");
    WaitFor("Unlock/Card/Play");
    // The card may come only after the new machine's tile has gone, and then soon, within the 3
    // given below.
    WaitUntilGone("Unlock/Card/Play", 8);
    EXPECT_FALSE(Find("ScratchCardPopup"));
    WaitFor("ScratchCardPopup", 3);
}

TEST_F(LevelUpJourney, WhoHasWonAGamePlaysOnUntilANewMachineHasBeenSeen) {
    Offer("minigames");
    Order("change", R"({"Level": 4})");
    Order("levelUp", R"({"count": 3})");
    Tap("LevelUpPopup/Content/Beat/Collect"); // the fifth level's, which brings the game
    WaitToRead("Card/Star/NewLevel", "7");
    WaitUntilGone("NewLevel");
    // The tile still stands, so the game that was won has to wait, and the player must be free to
    // spin meanwhile.
    ASSERT_TRUE(Find("Unlock/Card/Play"));
    Spin("lose");
    WaitUntil(
        "it spins", [this] { return IsSpinning(); }, 1);
    EXPECT_FALSE(Find("MiniGameScreen"));
    WaitFor("MiniGameScreen");
}

TEST_F(LevelUpJourney, LevelsComeInTheirOrderAndEndWithTheirTier) {
    const int64_t silver = ServerData("economy")["tiers"][1]["vipPoints"].Integer();
    // Three levels' points short of silver. With 1000 for silver and 50 a level the start is 850,
    // and levels 4, 5 and 6 lead to 900, 950 and exactly 1000, so the tier falls due with the last
    // one.
    Order("change", fmt::format(R"({{"Level": 3, "VipPoints": {}}})", silver - 3 * Levels("vip")));
    const int64_t before = CoinsOnServer();
    Offer("royalchests");
    Order("levelUp");
    WaitToRead("Card/Star/NewLevel", "4");
    Advance(2.2);
    EXPECT_TRUE(Find("Benefits/First/Store"));
    EXPECT_FALSE(Find("Benefits/First/Hourly")) << "chests stand in the hourly bonus's place";
    Order("offer", R"({"royalchests": false})");
    Order("twice");
    Order("levelUp", R"({"count": 2})");
    WaitToRead("LevelUpPopup/Content/Star/NewLevel", "5");
    Advance(3);
    // Level 4 had a toaster and its coins are counted already; level 5 has a popup and holds its
    // own back until Collect.
    EXPECT_EQ(CoinsOnScreen(), before + Levels("coins")) << "the popup's coins wait to be collected";
    EXPECT_EQ(Read("Prize/Coins"), App::NumberExtensions::FormatWithCommas(Levels("coins")));
    EXPECT_EQ(Read("LevelUpPopup/Content/Vip"), std::to_string(Levels("vip")) + " VIP Points");
    Picture("popup");
    Tap("Collect");
    WaitToRead("Card/Star/NewLevel", "6");
    Advance(1.8);
    for (auto sign : {"First/Daily", "First/Hourly", "Second/Scratch"})
        EXPECT_TRUE(Find(sign)) << sign;
    Picture("benefits");

    // The tier was reached with the sixth level and must come after that level's toaster, not
    // between the levels.
    WaitToRead("TierUpPopup/Frame/Content/Ribbon", "SILVER");
    Advance(1);
    Picture("tier");
    Tap("Continue");
    WaitUntilGone("NewLevel");
    ExpectServersBalance();
    Spin("small"); // the machine is free again
    WaitUntil("it spins", [this] { return IsSpinning(); });
    WaitForTheEnd();
}

TEST_F(LevelUpJourney, AutomaticSpinsWaitForALevelThatBringsHigherBets) {
    ReachLevelWithTheNextSpin(5);
    // Losing results for the spins to come, so that no win gets in the way of the level.
    for (int i = 0; i < 3; ++i)
        Force("lose");
    Drag("Bar/Spin", {}, 2);
    WaitToRead("LevelUpPopup/Content/Star/NewLevel", "5");
    // Counted while the popup is open; an unchanged number after the wait shows that the automatic
    // spins stand still.
    const int spins = Requests("SES_SPIN");
    Advance(3, 0.1);
    EXPECT_EQ(Requests("SES_SPIN"), spins);
    Tap("Collect");
    WaitUntil("it spins on", [&] { return Requests("SES_SPIN") > spins; });
    Tap("Bar/Spin");
    WaitForTheEnd();
    // The higher bets must be usable at once, without opening the machine again.
    for (auto bet : {"2,000", "5,000", "10,000", "20,000"}) {
        Tap("MoreBet");
        WaitToRead("bbBetAmountText", bet, 1);
    }
}

TEST_F(LevelUpJourney, WhoLeavesMeetsTheTierInTheLobbyOnce) {
    Order("tierUp");
    WaitFor("Card/Star/NewLevel");
    // Leaves before the tier has had its popup, so it has to follow into the lobby.
    Tap("HomeButton");
    WaitToRead("TierUpPopup/Frame/Content/Ribbon", "SILVER");
    Tap("Continue");
    WaitForTheLobby();
    ExpectServersBalance();

    Open();
    EXPECT_FALSE(Find("NewLevel"));
    Order("change", R"({"VipPoints": 0})"); // the same tier again has no popup, and holds nothing up
    Order("tierUp");
    WaitToRead("Card/Star/NewLevel", "3");
    WaitUntilGone("NewLevel", 8);
    EXPECT_FALSE(Find("TierUpPopup"));
}

TEST_F(LevelUpJourney, TheTierDoesNotLieOnAViewThatCameBeforeIt) {
    GoHome();
    Tap("MenuButton");
    Tap("Menu/Settings");
    WaitFor("SettingsPopup");
    Order("tierUp");
    Advance(1);
    Tap("SettingsPopup/Panel/Close");
    WaitUntilGone("SettingsPopup");
    // Another view takes the place of the settings at once. The tier has to wait for this one as
    // well and comes when it closes.
    Get<App::IScreenManager>().DisplayScreen("TestCenterScreen");
    Advance(1.5);
    EXPECT_FALSE(Find("TierUpPopup"));
    Get<App::IScreenManager>().CloseCurrentActiveScreen();
    WaitToRead("TierUpPopup/Frame/Content/Ribbon", "SILVER");
}

TEST_F(LevelUpJourney, TheCardOfSeveralLevelsIsAskedForOnce) {
    // Two levels share one card. It is asked for after the toaster has gone, and once, not once a
    // level.
    Tell(R"("lvlUp": 3, "levels": [{"lvl": 2}, {"lvl": 3}], "rewards": {"scratch_card_id": "card-1"})");
    WaitToRead("Card/Star/NewLevel", "3");
    EXPECT_EQ(Requests("card-1"), 0);
    WaitUntilGone("NewLevel");
    EXPECT_EQ(Requests("card-1"), 1);
}

TEST_F(LevelUpJourney, TheProfileDoesNotRunAheadOfTheReels) {
    Spin("small");
    WaitUntil("the server has counted", [this] { return PlayerOnServer()["Xp"].Integer() == 10; });
    // Both pushes arrive while the reels turn. The profile must keep its old values until the end
    // and then show the later one, 8.
    Tell(R"("lvlUp": 7)");
    Tell(R"("lvlUp": 8)");
    Advance(0.5);
    ASSERT_TRUE(IsSpinning());
    EXPECT_EQ(Profile().XPPercentage.Value(), 0);
    EXPECT_EQ(Profile().Level.Value(), 1);
    WaitForTheEnd();
    Frames(1);
    // The whole-number division cuts to full percents before the fraction is made: with 300 points
    // a level, 1000 / 300 is 3, so 0.03 is expected.
    EXPECT_FLOAT_EQ(Profile().XPPercentage.Value(), float(10 * 100 / Levels("xp")) / 100);
    EXPECT_EQ(Profile().Level.Value(), 8);
    Profile().UpdateCurrencies(); // they were made up
}

}
