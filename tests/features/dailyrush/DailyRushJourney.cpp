// Daily missions and their gold rush, played against the local server.
#include "app/core/texts/NumberExtensions.h"
#include "app/core/views/PrefabFactory.h"
#include "app/features/dailyrush/MissionPanels.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/core/TimeSkip.h"
#include "runtime/sound/Mixer.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace Tests {

namespace {

// Offers the feature before entering the lobby and notes the balance on the server, from which
// ExpectPaid later counts. The helpers wait for what is on the screen, while Order changes the
// server's side directly.
class DailyRush : public RoadJourney {
protected:
    void SetUp() override {
        Offer("dailyrush");
        EnterLobby();
        coins = CoinsOnServer();
    }

    void OpenPopup() {
        Tap("DailyRushButton");
        WaitFor("Body/Missions");
        Advance(0.4, Watching);
    }
    // The points alone are not enough to wait for: the popup cannot be closed while coins still
    // fly, so a following ClosePopup needs the second wait.
    void WaitUntilCollected(std::string_view points) {
        WaitToRead("Board/Points/Label", points);
        WaitUntil("the popup is free again", [this] { return CanTap("Body/Close"); });
    }
    void ClosePopup() {
        Tap("Body/Close");
        WaitUntilGone("DailyRushPopup");
    }
    // The amount is counted from when coins was last set, not from the previous call, so tests
    // that collect several times pass running sums such as Missions(1), then Missions(2).
    void ExpectPaid(int64_t amount) {
        EXPECT_EQ(CoinsOnServer() - coins, amount);
        ExpectServersBalance();
    }
    void Play(std::string_view kind) {
        Spin(kind);
        // The reels must be seen turning first, lest the wait for the end be met before the spin
        // has begun.
        WaitUntil("the reels turn", [this] { return IsSpinning(); });
        Advance(1.5, Watching);
        WaitForTheEnd();
        Advance(1, Watching);
    }

    void PlayAGame() {
        WaitFor("Funfair");
        Advance(1.5, Watching);
        EXPECT_FALSE(Find("DailyRushPopup"));
        // The shots shown also number the ducks, so three shots hit ducks 3, 2 and 1.
        for (int shots = std::stoi(Read("Shots/Count")); shots > 0; --shots) {
            Tap(fmt::format("Ducks/{}/Duck", shots));
            Advance(0.8, Watching);
        }
        Advance(7, Watching);
    }
    // The popup steps aside for the game, and afterwards goes on with the next mission.
    void PlayTheGameOfAMission() {
        PlayAGame();
        WaitFor("Body/Missions");
        EXPECT_FALSE(Find("Funfair"));
        WaitUntilCollected("45/100");
        ClosePopup();
    }
    // The second mission gives the popup something to go on with once the game of the first is
    // over. Together they bring 20 and 25 points, hence the 45/100 that PlayTheGameOfAMission
    // waits for.
    void FinishTwoMissionsWithAGameFirst() {
        Order("mission", R"({"miniGame": true})");
        Order("mission");
    }

    // The data states rewards as multiples of the bet, and places count from 0.
    static int64_t Mission(std::size_t place) {
        return ServerData("dailyrush")["missions"][place][std::size_t(0)]["coins"].Integer() * UsualBet();
    }
    // Of a board of the gold rush, its last step as 0.
    static int64_t Checkpoint(std::size_t board, std::size_t step) {
        const JsonView steps = ServerData("goldrush")["boards"][board - 1];
        // Boards and steps count from 1, so step 1 is read at index 0. Step 0 takes the count
        // instead: Checkpoint(9, 0) is the last entry of the ninth board.
        return steps[(step ? step : steps.Count()) - 1][1].Integer();
    }
    // The first missions of a day, each of which reaches a checkpoint of the first board.
    static int64_t Missions(std::size_t count) {
        // Missions(2) is Mission(0) + Checkpoint(1, 1) + Mission(1) + Checkpoint(1, 2). It holds
        // only while the board starts empty and the missions are collected in turn, with 20, 45
        // and 75 points reached.
        return count == 0 ? 0 : Missions(count - 1) + Mission(count - 1) + Checkpoint(1, count);
    }

    static constexpr double Watching = 0.05; // seconds a frame
    // The spaces around "bet" are non-breaking ones, and the comparison with the shown text fails
    // on plain ones.
    const std::string LeastBet = fmt::format(", min.\u00a0bet\u00a0{}", UsualBet() / 2);
    int64_t coins = 0; // before
};

TEST_F(DailyRush, SpinsFinishAMissionWhoseDynamiteDrivesTheMiner) {
    Order("missionDay"); // the second day begins with six wins
    Open();
    WaitToRead("Banner/Card/Instruction", "Win on 6 spins" + LeastBet);
    Advance(0.5);
    Picture("banner");
    Play("lose");
    const float music = Mixer::Level("SlotMusicVolume");
    EXPECT_EQ(Read("State/Bar"), "0%");
    // Spin instead of Play, because the following checks have to happen while the reels still
    // turn.
    Spin("small");
    WaitUntil("the reels turn", [this] { return IsSpinning(); });
    Advance(1, Watching);
    EXPECT_EQ(Read("State/Bar"), "0%") << "it does not tell how the reels will stop";
    // Tapped in mid-spin, the indicator may open the popup only after the reels have stopped.
    Tap("RushIndicator/Dial/Face");
    for (; Session().IsReelSpinning.Value(); Advance(Watching))
        ASSERT_FALSE(Find("DailyRushPopup")) << "nor does the list of missions";
    WaitFor("DailyRushPopup", 4);
    ClosePopup();
    WaitForTheEnd();
    WaitToRead("State/Bar", "17%");
    // Each win is a sixth: 17% after the first, then 33, 50, 67 and 83, and the sixth brings the
    // claim button.
    for (const char* shown : {"33%", "50%", "67%", "83%"}) {
        Play("small");
        WaitToRead("State/Bar", shown);
    }
    Play("small");
    WaitFor("State/Claim");
    Advance(0.4);
    Picture("claim");

    // The spins have changed the balance, so it is noted again. Otherwise their bets and wins
    // would count as mission pay.
    coins = CoinsOnServer();
    Tap("State/Claim");
    WaitFor("Dynamite3");
    Advance(0.45);
    Snapshot("dynamite");
    EXPECT_FALSE(CanTap("HomeButton") || CanTap("Body/Close")) << "nobody leaves while the coins fly";
    // The label counts up to 20, and 17 is a stop on the way, caught while the reward is still
    // arriving.
    WaitToRead("Board/Points/Label", "17/100");
    Snapshot("checkpoint");
    WaitUntilCollected("20/100");
    Advance(3, Watching);
    Picture("collected");
    Tap("Open/Go");
    WaitUntilGone("DailyRushPopup");
    ExpectPaid(Missions(1));
    EXPECT_EQ(Read("State/Bar"), "0%");
    Play("lose");
    // The next mission counts lost spins too, unlike the one before, whose bar stayed at 0% after
    // a loss.
    WaitToRead("State/Bar", "3%");
    EXPECT_EQ(Mixer::Level("SlotMusicVolume"), music)
        << "it has made way for the mission's sound, and is as loud as ever";
}

TEST_F(DailyRush, APopupThatWaitsForItsTurnLeavesTheBoardToTheOpenOne) {
    Open();
    Order("mission");
    // The first call opens the popup and the second has to wait behind it. Closing the open one
    // lets the other come up, which the last ClosePopup then puts away.
    for (int taps = 0; taps < 2; ++taps) {
        Get<App::IPopupManager>().ShowPopup("DailyRushPopup");
        Frames(2);
    }
    WaitUntilCollected("20/100");
    Tap("Body/Close");
    Advance(2, Watching);
    ClosePopup();
}

TEST_F(DailyRush, ShowsWhatIsKnownWhenTheServerRefusesToTellMore) {
    Order("answer", R"({"command": "GET_DAILY_RUSH_INFO", "params": {"error": "no"}})");
    OpenPopup();
    EXPECT_EQ(Read("List/Rows"), "Spin 15 times" + LeastBet);
    ClosePopup();
}

TEST_F(DailyRush, SeveralRewardsAreCollectedInTurnUpToTheGrandPrize) {
    // The first mission lifts 410 points to 430, past the end of the ninth board at 420. The 10
    // left over and the 25 of the second mission make the 35/460 on the tenth.
    Order("goldRush", R"({"level": 9, "points": 410})");
    Order("mission", R"({"count": 2})");
    WaitToRead("DailyRushButton/Badge/Label", "2");
    Picture("badge");
    OpenPopup();
    WaitToRead("GoldRushLevelUpPopup/Panel/Prize", App::NumberExtensions::FormatWithCommas(Checkpoint(9, 0)));
    Advance(1);
    Picture("board-cleared");
    EXPECT_EQ(Requests("COLLECT_DAILY_RUSH"), 1) << "the second waits for the first";
    Tap("Go/Collect");
    WaitUntilCollected("35/460");
    EXPECT_EQ(Read("Board/Level/Label"), "Board 10/10");
    Advance(2, Watching);
    Picture("last-board");
    Tap("Body/Info");
    WaitUntil("the explanation stands", [this] { return CanTap("Content/Ok"); });
    Picture("info");
    Tap("Content/Ok");
    WaitUntilGone("DailyRushInfoPopup");

    // From 450 the 30 points of the third mission pass the 460 that the last board needs.
    Order("goldRush", R"({"points": 450})");
    Order("mission", R"({"miniGame": false})");
    WaitToRead("GoldRushGrandPrizePopup/Panel/Prize", App::NumberExtensions::FormatWithCommas(Checkpoint(10, 0)));
    Advance(1);
    Picture("grand-prize");
    Skip(30min); // it is looked at for long
    Tap("Go/Collect");
    WaitToRead("Board/Level/Label", "Board 1/10");
    // Half an hour has gone by under the prize popup, so the new board's time must already be
    // right here: opening the popup again may not change it.
    const std::string left = Read("Board/Time/Label");
    ClosePopup();
    OpenPopup();
    EXPECT_EQ(Read("Board/Time/Label"), left);
    ClosePopup();
    // Placing the points by order skips the checkpoints below them, so just the last steps of
    // boards nine and ten are added to the three missions.
    ExpectPaid(Mission(0) + Mission(1) + Mission(2) + Checkpoint(9, 0) + Checkpoint(10, 0));
    EXPECT_FALSE(Find("DailyRushButton/Badge"));
}

TEST_F(DailyRush, WhatIsClaimedWithoutAConnectionComesWithTheNextOne) {
    OpenPopup();
    Order("mission", R"({"miniGame": false})");
    // The finished mission has to be settled before the server stops, or there would be nothing to
    // claim without a connection.
    GameServer().Settle();
    StopServer(); // before the popup collects by itself
    Tap("Open/Claim");
    StartServer();
    Offer("dailyrush");
    WaitUntilCollected("20/100");
    ClosePopup();
    ExpectPaid(Missions(1));
}

TEST_F(DailyRush, TheBonusMissionCountsOnlyHighBetsAndEndsTheDay) {
    // Five missions that are finished and already collected leave the bonus mission as the next
    // one. They bring no points to the board, which is why it later reads 50/100 from the bonus
    // alone.
    Order("mission", R"({"count": 5, "collected": true})");
    Open();
    WaitToRead("BonusIndicator/RaiseBet/Label", "MIN BET: 2,000");
    Advance(0.6);
    Picture("bet-too-low");
    // A win below the minimum bet of 2,000 moves neither the bar nor, as the next label shows, the
    // 40 spins.
    Play("small");
    EXPECT_EQ(Read("State/Bar"), "0%");
    Tap("MoreBet");
    WaitToRead("BonusIndicator/Condition/Label", "40 SPINS LEFT");
    Play("small");
    WaitToRead("State/Bar", "13%");
    EXPECT_EQ(Read("BonusIndicator/Condition/Label"), "39 SPINS LEFT");
    Tap("BonusIndicator/Dial/Face");
    WaitToRead("Bonus/Limit", "39 SPINS LEFT");
    Advance(0.6);
    Picture("bonus");

    Order("mission");
    WaitFor("AllDone");
    WaitUntilCollected("50/100");
    Advance(3, Watching);
    Picture("all-done");
    ClosePopup();
    // The countdown goes on while the test reads it, so only the hours and the tens of minutes are
    // compared.
    EXPECT_TRUE(Read("State/Bar").starts_with("08:3"));
    Picture("waiting");
    Skip(24h);
    WaitToRead("Banner/Card/Instruction", "Win on 6 spins" + LeastBet);

    // Missions that begin late last until the day after.
    Skip(23h - TimeOfDay);
    // It is now 23:00. Missions that begin here run through the coming midnight to the next, about
    // 25 hours, which the label shows as 1 DAY.
    Order("missionDay");
    WaitFor("RushIndicator");
    Tap("RushIndicator/Dial/Face");
    WaitToRead("Missions/Time/Value", "1 DAY");
    Advance(0.6);
    Picture("long-day");
    Order("mission", R"({"count": 5, "collected": true})");
    Order("mission");
    WaitToRead("AllDone/ComeBack", "COME BACK IN 1 DAY FOR MORE EXCITEMENT!");
    Tap("Go/Collect");
    WaitUntil("the popup is free again", [this] { return CanTap("Body/Close"); });
    ClosePopup();
    EXPECT_EQ(Read("State/Bar"), "1 DAY");
    Picture("long-wait");
}

TEST_F(DailyRush, TheBonusMissionIsLostWithItsLastSpin) {
    Order("mission", R"({"count": 5, "collected": true})");
    Json player = PlayerOnServer();
    std::string features = player["Features"].Write();
    const std::string_view limit = R"("SpinsLeft":40)";
    // The saved text must hold exactly this entry. If it were not found, replace would throw
    // std::out_of_range rather than let the test go on with 40 spins.
    features.replace(features.find(limit), limit.size(), R"("SpinsLeft":1)");
    Order("change", fmt::format(R"({{"Features": {}}})", features));
    Open();
    Tap("MoreBet");
    WaitToRead("BonusIndicator/Condition", "1 SPIN LEFT");
    // This spin counts and uses up the last try without reaching the target, so the indicator goes
    // and the wait for the next day begins.
    Play("small");
    WaitUntilGone("BonusIndicator");
    EXPECT_TRUE(Read("State/Bar").starts_with("08:3"));
}

TEST_F(DailyRush, TimeRunsOutForTheDayTheBonusAndTheBoard) {
    OpenPopup();
    Advance(1);
    Picture("first-day");
    EXPECT_EQ(Read("List/Rows"), "Spin 15 times" + LeastBet);
    Skip(24h);
    WaitToRead("List/Rows", "Win on 6 spins" + LeastBet);
    Order("mission", R"({"count": 5, "collected": true})");
    WaitToRead("Bonus/Limit", "00:29:59 Left");
    ClosePopup();
    // The bonus mission lasts 30 minutes, so 31 are just enough to lose it.
    Skip(31min);
    OpenPopup();
    EXPECT_TRUE(Find("AllDone")) << "the bonus mission is lost";
    ClosePopup();

    Order("missionDay");
    // The mission is finished but not collected when the board's time runs out. Its 20 points then
    // count on the second board, and without a checkpoint there only the mission's own coins are
    // paid.
    Order("mission");
    Skip(72h);
    WaitFor("Card/Title");
    EXPECT_EQ(Read("Card/Title"), "GOLD RUSH: TIME'S UP");
    Advance(0.4);
    Picture("toast");
    OpenPopup();
    EXPECT_EQ(Read("Board/Level/Label"), "Board 2/10");
    WaitUntilCollected("20/140"); // what was won on an earlier day is kept
    ClosePopup();
    ExpectPaid(Mission(0));

    Time::MoveCalendar(-3600); // the server runs on another computer
    // The device's calendar is now an hour behind, yet an end five seconds away must still be
    // noticed in time.
    Order("goldRush", R"({"seconds": 5})");
    WaitToRead("Card/Title", "GOLD RUSH: TIME'S UP");
}

TEST_F(DailyRush, AnEndThatOnlyTheDeviceHasReachedIsNotAskedAboutWithoutPause) {
    const std::string past = R"({"command": "GET_DAILY_RUSH_INFO", "params": {"dailyRushInfo":
        {"golden_rush_active_level": 1, "golden_rush_end_level_time": 5, "golden_rush": [{"points_needed_for_reward": 9}]}}})";
    const int before = Requests("GET_DAILY_RUSH_INFO");
    // Two answers with an end long past are laid ready and the push starts it all. The one
    // question that follows is told the same past end again, and that must not lead to another
    // within the five seconds.
    for (const char* order : {"answer", "answer", "push"})
        Order(order, past);
    Advance(5, 0.2);
    EXPECT_EQ(Requests("GET_DAILY_RUSH_INFO") - before, 1);
}

TEST_F(DailyRush, ACollectThatGoesWrongPaysOnceOrNotAtAll) {
    Open();
    Tap("RushIndicator/Dial/Face");
    WaitFor("Body/Missions");
    // Finishes a mission, sets the fault for its collect and returns once the request has been
    // counted. The count is taken before the mission is finished, so an early request is not
    // missed.
    auto makeReady = [this](std::string_view fault, std::string_view how = "{}") {
        const int before = Requests("COLLECT_DAILY_RUSH");
        Order("mission", R"({"miniGame": false})");
        Order(fault, how);
        WaitUntil("it is asked for", [&] { return Requests("COLLECT_DAILY_RUSH") > before; });
    };

    makeReady("twice");
    // The collect succeeds but the fresh list is refused, so the popup still holds the old one, in
    // which this mission looks claimable.
    Order("answer", R"({"command": "GET_DAILY_RUSH_INFO", "params": {"error": "later"}})");
    WaitUntilCollected("20/100");
    EXPECT_FALSE(CanTap("Mission/Open/Claim")) << "the list is from before the collect";
    ExpectPaid(Missions(1));

    // The 777 coins stand beside an error and must not be believed: the mission's usual amount is
    // what arrives.
    makeReady("answer", R"({"command": "COLLECT_DAILY_RUSH", "params": {"error": "no", "coin_reward": 777}})");
    WaitUntilCollected("45/100");
    ExpectPaid(Missions(2));

    makeReady("withhold");
    // The answer is held back for eleven seconds and then released. However the app bridges that
    // time, the mission may be paid once.
    Advance(11, 0.2);
    Order("calm");
    WaitUntilCollected("75/100");
    ExpectPaid(Missions(3));

    // The server knows of no such mission, whatever it has said.
    const std::string phantom = R"({"command": "GET_DAILY_RUSH_INFO", "params": {"dailyRushInfo":
        {"regular_missions": [{"id": 99, "status": 1, "target": 1, "coin_reward": 5}]}}})";
    Order("answer", phantom);
    Order("push", phantom);
    Advance(2, Watching);
    // makeReady has waited for three requests, so at most one is left for the phantom, although it
    // was announced by an answer and a push.
    EXPECT_EQ(Requests("COLLECT_DAILY_RUSH"), 4);
    ClosePopup();
    ExpectPaid(Missions(3));
    Play("lose");
}

TEST_F(DailyRush, WhoClosesThePopupDuringACollectLeavesAfterIt) {
    // From 15 the mission leads to 35 points, short of the next checkpoint, so its own coins are
    // all that is paid.
    Order("goldRush", R"({"points": 15})"); // a checkpoint that has been paid
    OpenPopup();
    Order("mission");
    Order("withhold");
    WaitUntil("it is asked for", [this] { return Requests("COLLECT_DAILY_RUSH") == 1; });
    Tap("Body/Close");
    Order("calm");
    WaitUntilGone("DailyRushPopup");
    ExpectPaid(Mission(0));
}

TEST_F(DailyRush, ACollectThatIsCutShortPaysOnce) {
    OpenPopup();
    Order("mission");
    Order("lose");
    // The server has paid although its answer is lost, so whatever the app does in the next twelve
    // seconds must not pay again.
    WaitUntil("the server has paid", [this] { return CoinsOnServer() > coins; });
    Advance(12, 0.1);
    ExpectPaid(Missions(1));

    if (Find("DailyRushPopup")) ClosePopup();
    Open();
    Order("mission");
    Tap("State/Claim");
    WaitFor("Dynamite1");
    // Hides the popup while the reward is still flying. The money must be complete without the
    // rest of the show.
    Get<App::IPopupManager>().HideAll();
    ExpectPaid(Missions(2));
    Play("lose");

    Order("mission", R"({"miniGame": false})");
    Tap("State/Claim");
    WaitToRead("Board/Points/Label", "60/100");
    CloseApp();
    StartApp();
    WaitFor("DailyRushButton");
    // The lost spin above cost one bet, and the app was closed while the label was still counting
    // from 45 to 75.
    ExpectPaid(Missions(3) - UsualBet());
}

TEST_F(DailyRush, AMissionsGameIsPlayedFromTheLobby) {
    FinishTwoMissionsWithAGameFirst();
    OpenPopup();
    WaitFor("Funfair");
    Order("miniGame"); // the missions come back after this one too
    PlayAGame();
    // The first game must be gone before the next is awaited, or PlayAGame would find the old one
    // and shoot at it.
    WaitUntilGone("Funfair");
    PlayTheGameOfAMission();
}

TEST_F(DailyRush, AMissionsGameIsPlayedInAMachine) {
    Open();
    FinishTwoMissionsWithAGameFirst();
    Tap("State/Claim");
    PlayTheGameOfAMission();
    Play("lose");
}

TEST_F(DailyRush, AMissionsTicketsShowBesideTheMachine) {
    Offer("lottery");
    // The lottery is offered only now, after SetUp has entered the lobby, so the app is started
    // again to take it in.
    CloseApp();
    EnterLobby();
    // The ticket belongs to the second mission, so the first is put out of the way, already
    // collected. The board then shows the second's 25 points alone.
    Order("mission", R"({"collected": true})");
    Open();
    WaitToRead("Drum/Plate/Tickets", "0");
    WaitToRead("Banner/Card/Instruction", "Win 25,000 coins");
    Advance(0.5, Watching);
    Order("mission");
    Tap("Banner/Card/Claim"); // the open banner follows its mission
    WaitUntilCollected("25/100");
    ClosePopup();
    EXPECT_EQ(Read("Drum/Plate/Tickets"), "1");
}

TEST_F(DailyRush, TheRoundIndicatorTellsTheMissionAndOpensThePopup) {
    Open();
    const std::string round = "IndicatorView DailyRushIndicatorHandler";
    App::PrefabFactory::Create("dailyrush/FeatureIndicator", {.parent = &WaitFor("RightRail")});
    WaitToRead("Tooltip/Bubble/Label", "Spin 15 times" + LeastBet);
    EXPECT_EQ(Read("Counter/Label"), "0/5");
    Order("mission");
    WaitFor(round + "/Claim");
    Tap(round);
    WaitUntilCollected("20/100");
    ClosePopup();
    Advance(2, Watching);
    EXPECT_EQ(Read("Tooltip/Bubble/Label"), "Win 25,000 coins");
    EXPECT_EQ(Read("Counter/Label"), "1/5");
    Picture("tooltip");
    Order("mission", R"({"count": 5, "collected": true})");
    // With all five missions collected the dial is locked, until a new day of missions opens it
    // again.
    WaitFor(round + "/Dial/Lock");
    Order("missionDay");
    WaitUntilGone(round + "/Dial/Lock");
}

TEST_F(DailyRush, TheChaserPanelSumsUpItsPrizes) {
    OpenPopup();
    auto mission = std::make_shared<App::ChaserBonusMissionData>();
    mission->Status = App::DailyRushMissionStatus::IN_PROGRESS;
    mission->Text = "Win [target_value] coins";
    // The progress is larger than the target on purpose: the bar has to stop at 250K/250K.
    mission->CurrentProgress = 300'000, mission->Target = 250'000, mission->CoinReward = 40'000;
    mission->AdditionalRewards = {.LotteryTickets = 3};
    WaitFor("Missions/List").SetActive(false);
    // The panel is filled by hand, without the server. Its 90,000 seconds are 25 hours and read as
    // 1 DAY, and prizes that were not set must leave no empty entry.
    WaitFor("DailyRushPopup").GetInChildren<App::ChaserBonusMissionPanel>(true)->Populate({90'000, mission});
    WaitToRead("Chaser/Bar/Label", "250K/250K");
    EXPECT_EQ(Read("Chaser/Timer"), "1 DAY");
    EXPECT_EQ(Read("Prizes/Coins/Amount") + " " + Read("Prizes/Lottery/Amount"), "40K 3");
    EXPECT_FALSE(Find("Prizes/Dynamite") || Find("Prizes/MiniGame") || Find("Prizes/Blast"));
    Advance(0.5);
    Picture("panel");
}

}

}
