/*
 * Plays the in-app tester tools against a local server, from the lobby and from inside a machine.
 * One test drives the server's commands as an ordinary player, and the others first make the
 * player a tester and then work through the Test Center, the tool menu and its windows. Most
 * checks compare two sides, what the screen shows and what the server holds or was asked. Several
 * actions make the app quit, so a test has to restart it, or at least forget the quit, before it
 * goes on. The second fixture adds what the feature category needs: offers made beforehand, and
 * windows that are filled, sent and closed.
 */
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/tester/TestToolManager.h"
#include "app/features/tester/windows/TestToolWindow.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/ui/popups/IPopupManager.h"
#include "game/Show.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Template.h"
#include "tests/journeys/MachineJourney.h"

#include <set>

namespace {

using namespace Tests;

// Spaces around a number and a leading plus are accepted, so " +12 " gives 12. A second sign, a
// thousands comma, a decimal point or any label makes the whole text count as nothing. 2147483648
// is one more than an int32_t can hold, and has to come back empty and not wrapped round to a
// negative number.
TEST(TesterInputs, AreWholeNumbersOrNothing) {
    using Case = std::pair<std::string_view, std::optional<int32_t>>;
    for (auto& [text, number] : {Case{" +12 ", 12}, Case{"-3", -3}, Case{"", {}}, Case{"  ", {}}, Case{"+-1", {}},
                                 Case{"1,000", {}}, Case{"5.0", {}}, Case{"2147483648", {}}, Case{"DH Bucket: 1", {}}})
        EXPECT_EQ(App::ParseWhole(text), number) << text;
}

// Shared steps for the tester tests. None of them runs by itself: a test picks its own way in,
// EnterLobby for an ordinary player or EnterAsTester for a tester.
class TesterJourney : public RoadJourney {
protected:
    // Left empty so that the base's set-up does not run: the tests differ in what has to happen
    // before the lobby is entered.
    void SetUp() override {}
    void Restart() {
        CloseApp();
        // Several tests arrive here right after checking that the device is quitting. The flag has
        // to be cleared between closing and entering, or the next check of IsQuitting could pass
        // on the old quit.
        Device::ForgetQuit();
        EnterLobby();
    }
    // The order reaches the server while the first session is running. The restart gives the test
    // a session that began after it, with the player a tester from the sign-in on.
    void EnterAsTester() {
        EnterLobby();
        Order("tester");
        Restart();
    }
    void OpenTestCenter() {
        Tap("ProfilePhoto");
        Tap("Card/TestCenter");
        WaitFor("TestCenterScreen");
    }
    void OpenMenu() {
        ShowView(Get<Container>(), GameServer(), "TestToolMenu");
        WaitFor("Category: ACCOUNT");
    }
    // Picks an action whether the menu is folded away or out. The category is tapped each time,
    // even if it is open already, and the short advance lets its buttons appear before one is
    // looked for.
    void Choose(const std::string& category, const std::string& action) {
        if (!Find("TestToolMenu/Menu")) Tap("MenuHandle");
        Tap("Category: " + category);
        Advance(0.05);
        // A slash separates the steps of a path in Tap and Find, so an action such as "Update lvl
        // / xp / balance" cannot be reached by path. It is looked up by its bare name and then
        // renamed to "Chosen", which a path can hold.
        SceneObject* button =
            WaitFor("Menu/Actions").FindByName("Action: " + action); // some have a slash in their name
        // Returns from this helper before a null button is touched; ASSERT_TRUE can do so only in
        // a function returning void.
        ASSERT_TRUE(button && button->IsActive()) << action;
        button->SetName("Chosen");
        Tap("Actions/Chosen");
    }
    // The same handle brings the menu out and folds it away, so this is right only while the menu
    // is out. Choose looks first and so needs no such care.
    void PutAway() { Tap("MenuHandle"); }
    void Enter(const std::string& field, std::string_view text) {
        // Emptied first, so that the typed text replaces what an earlier entry or a loaded value
        // left in the field. An empty text therefore leaves an empty field.
        WaitFor("Form/" + field).Get<TextInput>()->SetValue({});
        Tap("Form/" + field);
        Type(text);
    }
};

TEST_F(TesterJourney, OthersSeeNothingAndAreRefused) {
    EnterLobby();
    // Builds the menu by hand from its template, past whatever would normally decide on showing
    // it. Even then neither the menu nor the log's handle may turn up for a player who is no
    // tester.
    Assets::Load<Template>("TestToolMenu").Then(Get<App::TestToolManager>(), [this](const Asset<Template>& menu) {
        Get<App::TestToolManager>().Build(*menu);
    });
    Advance(0.5);
    EXPECT_FALSE(Find("TestToolMenu") || Find("LogHandle"));

    Order("leaderboard", R"({"place": 1})");
    // The player's whole record as text, so that a change to any field shows up in one comparison,
    // without the test knowing which field a command would touch.
    auto state = [this] { return PlayerOnServer().View().Write(); };
    const std::string before = state();
    // One set of parameters serves the whole list, so that commands wanting a balance, a bucket, a
    // type or a time find one and are not turned down merely for lacking it.
    const auto terms = KeyValueObject().Put("balance", 5).Put("wab_bucket", 5).Put("type", 1).Put("time", 5);
    for (const char* command : {"DELETE_PLAYER_DATA",
                                "CLEAR_PLAYER_RECOVERY",
                                "PLAYER_DUMP",
                                "EDIT_USER_DATA",
                                "CHANGE_BUCKET",
                                "GET_BI_BUCKETS_DATA",
                                "RESET_LAST_COLLECTED_TIME",
                                "FINISH_CHEST_TIMER",
                                "GET_ROYAL_CHEST_BY_TYPE",
                                "GET_DIRO_BONUS",
                                "RESET_DAILY_RUSH_MISSIONS",
                                "RESET_GOLDEN_RUSH",
                                "RESET_CHASER_BONUS",
                                "MINI_GAME_SEND",
                                "WOT_RESET_TIME",
                                "WOT_MISSED_DAYS",
                                "BLAST_RESET",
                                "GET_SCRATCH_CARDS",
                                "SIMULATE_LEADERBOARD",
                                "FINISH_LEADERBOARD"}) {
        // Sent past the menu, straight through the request service, so the refusal cannot come
        // from a hidden button. The record is compared after each command, which lets the message
        // name the one that got through.
        Get<App::IRequestService>().SendExtensionRequest(command, terms);
        Advance(0.1);
        EXPECT_EQ(state(), before) << command;
    }
    EXPECT_FALSE(Find("ScreenCanvasFrame"));
    Order("leaderboard", R"({"place": 30})"); // which needs the rivals
    // "CreatedAt" is the mark by which the account test recognises a player dump in the log. Here
    // it must be missing, for a command that only reads leaves the record unchanged and would slip
    // past the comparison above.
    EXPECT_FALSE(log.Has("CreatedAt") || log.Has("economy_stats"));
}

TEST_F(TesterJourney, TheTestCenterShowsPopupsAndSwitchesOverlays) {
    EnterAsTester();
    OpenTestCenter();
    Tap("LogHandle");
    Get<App::IRequestService>().GetProfileData();
    Advance(0.3);
    EXPECT_NE(Read("Box/Lines").find("GET_USER_PROFILE"), std::string::npos);
    Picture("log");
    Tap("LogHandle");
    // Both overlays start out visible, marked (V). The two taps below hide them, and after the
    // restart the same labels must read (H), which shows that the choice outlives the session.
    EXPECT_EQ(Read("SpinQA/Label") + Read("LogBox/Label"), "Toggle Spin QA (V)Toggle Log Box (V)");
    Tap("Main/LogBox");
    Tap("Main/SpinQA");
    EXPECT_FALSE(Find("LogHandle"));
    Picture("main");

    Tap("Main/ClientPopups");
    Picture("popups");
    for (auto [button, popup] : {std::pair("Facebook", "FacebookPopup"),
                                 {"Oops", "OopsPopup"},
                                 {"About", "AboutPopup"},
                                 {"Purchase", "PurchaseSuccessPopup"},
                                 {"Player", "PlayerInfoPopup"}}) {
        Tap(std::string("Content/Popups/") + button);
        WaitFor(popup);
        Advance(1);
        Picture(popup);
        // Hidden through the manager and not by a button of their own, so one loop can serve five
        // different popups. Waiting until each is gone keeps it out of the next one's picture.
        Get<App::IPopupManager>().HidePopup(popup);
        WaitUntilGone(popup);
    }

    Tap("Popups/Back");
    Tap("Main/Crm");
    Picture("wheels");
    Tap("Crm/WheelMissed");
    WaitToRead("Missed/Keep/Label", "KEEP IT FOR $0.99");
    EXPECT_FALSE(Find("TestCenterScreen"));

    Restart();
    // The hidden log is looked for in a machine as well as in the lobby, and the Test Center is
    // then opened from there, since the predefined spins need a machine to act on.
    Open();
    EXPECT_FALSE(Find("LogHandle"));
    OpenTestCenter();
    EXPECT_EQ(Read("SpinQA/Label") + Read("LogBox/Label"), "Toggle Spin QA (H)Toggle Log Box (H)");
    Tap("Main/LogBox");
    Tap("Main/SpinQA");
    Tap("TestCenterScreen/Panel/Close");
    WaitFor("LogHandle");
    Tap("PredefinedSpins/Body/Spins");
    Advance(0.2);
    Picture("spins");
    Tap("Items/big");
    Tap("Bar/Spin");
    WaitForTheEnd();
    // The item "big" has to decide the result: the win must be at least five times the bet, for
    // example 5,000 on a bet of 1,000.
    EXPECT_GE(result->total_coins_won, 5 * *result->total_bet);
    EXPECT_EQ(Read("Spins/Caption"), "Reg");
    GoHome();

    OpenTestCenter();
    Tap("Main/Clear");
    EXPECT_TRUE(Device::IsQuitting());
    EXPECT_FALSE(Settings::Plain().Has("TestCenter_LogBox_Hidden"));
    // No Restart follows here to clear the quit, so the test does it itself.
    Device::ForgetQuit();
    endsWithServersBalance = false;
}

TEST_F(TesterJourney, TheMenuChangesTheAccount) {
    EnterAsTester();
    OpenMenu();
    EXPECT_EQ(Read("Strip/Environment") + Read("Strip/Connection"), "ProductionConnected");
    Choose("ACCOUNT", "Segments");
    Advance(0.1);
    EXPECT_EQ(Read("Rows/Segment/Name"), "All players");
    Tap("Strip/More");
    Picture("segments");

    Choose("ACCOUNT", "Update lvl / xp / balance");
    EXPECT_FALSE(Find("Windows/Segments"));
    // "seven" is no whole number and must leave the level at 1, while the coins from the same form
    // still go through. Their amount is beyond 32 bits and has spaces around it, so trimming and
    // the 64-bit way to the server are tried together.
    Enter("Level", "seven");
    Enter("Coins", " 5000000000 ");
    Picture("data");
    Tap("Form/Send");
    Advance(6);
    EXPECT_EQ(CoinsOnScreen(), 5'000'000'000);
    EXPECT_EQ(PlayerOnServer()["Level"].Integer(), 1);

    Choose("ACCOUNT", "Update WAB / WTB");
    Enter("Wab", "4");
    Tap("Form/Send");
    // With only one of the two buckets filled in, nothing may be sent. The request goes out once
    // the second field has a number too.
    EXPECT_EQ(Requests("CHANGE_BUCKET"), 0);
    Enter("Wtb", "0");
    Tap("Form/Send");
    Choose("ACCOUNT", "Get Economy Data");
    Tap("Buttons/Get");
    WaitToRead("Form/Wab/Area/Text", "WAB Bucket: 4");
    EXPECT_EQ(Read("Form/Wtb/Area/Text"), "WTB Bucket: 1");
    Picture("economy");
    Tap("Buttons/Send");
    // Still one request for both forms together. The economy fields now hold labelled texts such
    // as "WAB Bucket: 4", and a text with a label is not a number, as the first test shows, so
    // this second Send adds none.
    EXPECT_EQ(Requests("CHANGE_BUCKET"), 1);
    Choose("ACCOUNT", "Get Economy Data");
    // Choosing an action whose window is open closes that window. The feature tests rely on this
    // to clear the screen.
    EXPECT_FALSE(Find("Windows/Economy"));

    Choose("ACCOUNT", "Player Dump");
    WaitUntil("the dump is in the log", [this] { return log.Has("CreatedAt"); });
    Choose("ACCOUNT", "Toggle Tester");
    // Two taps lead out of the tester's role and back into it. The order matters, because the
    // player has to be a tester again for the deletion that follows.
    for (const char* state : {"You are not a tester", "You are a tester"}) {
        Tap("Form/Send");
        WaitToRead("Form/State", state);
    }

    Choose("ACCOUNT", "Delete Player");
    EXPECT_TRUE(Device::IsQuitting());
    Restart();
    // The lobby must show a fresh account: the five billion coins are gone, and so is the tester's
    // log handle.
    EXPECT_LT(CoinsOnScreen(), 5'000'000'000);
    EXPECT_FALSE(Find("LogHandle"));
}

TEST_F(TesterJourney, AResponseIsSimulatedAndKeptAsAPreset) {
    EnterAsTester();
    OpenMenu();
    Choose("ADVANCED", "Simulate Server Response");
    EXPECT_FALSE(Find("Action: Slot Jackpot Popups"));
    Enter("Command", "TOGGLE_TESTER_MODE");
    // Nothing, an array and an object cut short: none is a complete JSON object, so none may be
    // played as a response. The log's handle tells, since an accepted "is_tester": false would
    // take it away.
    for (const char* refused : {"", "[1]", "{\"is_tester\":"}) {
        Enter("Content", refused);
        Tap("Form/Send");
        Advance(0.1);
        EXPECT_TRUE(Find("LogHandle")) << refused;
    }
    Enter("Content", R"({"is_tester": false})");
    // Saved but not sent, so the player is still a tester after the restart and the loaded preset
    // alone brings about the change.
    Tap("Save/2");
    Picture("simulate");

    Restart();
    OpenMenu();
    Choose("ADVANCED", "Simulate Server Response");
    Tap("Load/2");
    Tap("Form/Send");
    WaitUntilGone("LogHandle");
    // A slot that was never saved empties both fields and does not leave the texts of slot 2
    // standing.
    Tap("Load/3");
    EXPECT_EQ(Read("Command/Area/Text") + Read("Form/Content/Area/Text"), "");
}

TEST_F(TesterJourney, InAMachineItsPopupsAreShownAndARoundIsCleared) {
    EnterAsTester();
    OpenMenu();
    // The category is opened once in the lobby, where the slot actions are not on offer. The menu
    // already in use then has to show them when the same category is chosen in the machine.
    Tap("Category: ADVANCED");
    PutAway();
    Open();
    Choose("ADVANCED", "Slot Jackpot Popups");
    Picture("advanced");
    Choose("ACCOUNT", "Update lvl / xp / balance");
    Enter("Coins", "50000");
    Tap("Form/Send");
    WaitUntil("the machine shows the new balance", [this] { return CoinsOnScreen() == 50'000; });
    Choose("ADVANCED", "Slot Popup: FreeSpinsEnterPopup");
    PutAway();
    ClosePopup("popup");

    Spin("free_spins");
    WaitUntil("the round is dealt", [this] { return Requests("SES_SPIN") == 1; });
    Advance(1);
    const int64_t held = CoinsOnServer();
    // 1,000 less than the 50,000 entered above, so the spin was paid for. Had the popup shown
    // before started real free spins, the balance would not have dropped.
    EXPECT_EQ(held, 49'000) << "the popup has begun no free spins";
    Choose("ACCOUNT", "Clear Recovery");
    EXPECT_TRUE(Device::IsQuitting());
    Restart();
    EXPECT_GT(CoinsOnScreen(), held);
}

// The menu's category FEATURES.
class TesterFeaturesJourney : public TesterJourney {
protected:
    // Longer steps than usual, so that long animations pass in fewer frames.
    static constexpr double LongFrame = 0.1;

    // Offers come before the first entry, and the level and the tester's role are ordered before
    // the restart, so that the session under test starts with all of them. The menu is left out: a
    // test that wants the lobby first has to fold it away.
    void Begin(std::initializer_list<std::string_view> features) {
        for (std::string_view feature : features)
            Offer(feature);
        EnterLobby();
        Order("change", R"({"Level": 4})");
        Order("tester");
        Restart();
        OpenMenu();
    }
    void Run(const std::string& action) {
        Choose("FEATURES", action);
        PutAway();
    }
    // Through its window, which is closed again.
    void Send(const std::string& action, std::initializer_list<std::pair<std::string, std::string_view>> fields,
              std::string_view button = "Form/Send") {
        Choose("FEATURES", action);
        for (auto& [field, text] : fields)
            Enter(field, text);
        // Takes one picture per action, however often it is sent. The number is the set's size
        // after the insertion: in the second test four calls for "Leaderboards" give window-1
        // alone, and "WOT Missed Days" becomes window-2.
        if (_pictured.insert(action).second) Picture(fmt::format("window-{}", _pictured.size()));
        Tap(button);
        Run(action);
    }
    void TapWhenIn(std::string_view button) {
        // Waits at most 200 frames of 0.1, that is 20 seconds, and then goes on to the tap in
        // either case. The further 0.7 lets a button that is still moving come to rest.
        for (int frame = 0; frame < 200 && !CanTap(button); ++frame)
            Frames(1, LongFrame);
        Advance(0.7, LongFrame);
        Tap(button);
    }
    // Where playing on is another journey's matter.
    void Leave() {
        Restart();
        OpenMenu();
    }

private:
    std::set<std::string> _pictured;
};

TEST_F(TesterFeaturesJourney, TimersAndEventsAreReset) {
    Begin({"dailyrush", "chaser", "blast", "royalchests"});
    Send("Royal Chests: Get Chest By Type", {{"Reward", "777"}, {"Seconds", "7200"}});
    WaitToRead("Slot1/Activate/Label", "2h");
    Run("Royal Chests: Finish Timer");
    EXPECT_EQ(Requests("FINISH_CHEST_TIMER"), 0) << "no timer runs";
    Tap("Slot1/Activate");
    WaitFor("Slot1/Timer");
    Run("Royal Chests: Finish Timer");
    Tap("Slot1/Open");
    TapWhenIn("Go/Collect");
    WaitFor("Slot1/Empty");
    // Exactly the 777 entered in the window on top of the 1,000,000 the player had, so the chest
    // was paid once and with the chosen reward.
    EXPECT_EQ(CoinsOnServer(), 1'000'777);

    Order("blast", R"({"board": 3})");
    Run("Reset Blast");
    Tap("BlastButton");
    WaitToRead("Cave/Value", "1/5");
    TapWhenIn("Top/Close");
    WaitUntilGone("BlastGameScreen");

    Run("Reset Daily Rush Missions");
    Send("Advance Gold Rush Timer", {{"Minutes", "5"}});
    Tap("DailyRushButton");
    WaitToRead("List/Rows", "Win on 6 spins, min.\u00a0bet\u00a0500"); // the second day's
    // Less than the five minutes sent, because time has run on since then and the label shows
    // whole minutes only.
    WaitToRead("Board/Time/Label", "0d:0h:4m");

    // Choose and not Run: this action makes the app quit, so there is no menu left to put away.
    Choose("FEATURES", "Reset Chaser");
    EXPECT_TRUE(Device::IsQuitting());
    Restart();
    Open();
    WaitFor("Chaser/Indicator");
}

TEST_F(TesterFeaturesJourney, GamesAndRewardsAreBroughtOn) {
    Begin({});
    Tap("MenuHandle");
    Tap("HourlyBonus/Ready/Collect");
    WaitUntilGone("HourlyBonus/Ready");
    Advance(3, LongFrame);
    Run("Reset Bonuses");
    WaitFor("HourlyBonus/Ready");

    Run("Start Scratch Card");
    TapWhenIn("ScratchAll");
    TapWhenIn("Summary/Collect");
    WaitUntilGone("ScratchCardPopup");

    Send("Leaderboards", {{"Count", "3"}}, "Make/Daily");
    Send("Leaderboards", {{"Count", "99"}}, "Make/Weekly");
    Order("leaderboard", R"({"score": 1})");
    Order("leaderboard", R"({"score": 1, "type": "WEEKLY"})");
    Send("Leaderboards", {}, "Finish/Weekly");
    // The count is the number of rivals. With a score of 1 the player comes last, in place 100
    // behind 99 and below in place 4 behind 3. Only the daily place leads on to a prize to
    // collect.
    WaitToRead("Own/Content/Place", "100");
    TapWhenIn("Stage/Continue");
    WaitUntilGone("LeaderboardsSummaryScreen");
    Send("Leaderboards", {}, "Finish/Daily");
    WaitToRead("Own/Content/Place", "4");
    TapWhenIn("Stage/Continue");
    TapWhenIn("Prize/Collect");
    WaitUntilGone("LeaderboardsCollectionScreen");

    Run("WOT Reset Time");
    WaitFor("Day1/Today");
    TapWhenIn("Info/Panel/Close"); // the wheel explains itself
    TapWhenIn("Claim/Collect");
    WaitFor("Daily/Shown");
    Leave();
    Send("WOT Missed Days", {{"Days", "3"}});
    WaitToRead("Missed/Keep/Label", "KEEP IT FOR $2.99");
    Leave();
    Run("Run Diro");
    WaitFor("DiroScreen");
    Leave();
    Send("Trigger Minigame", {{"Id", "3"}});
    WaitToRead("Shots/Count", "3");
    endsWithServersBalance = false;
}

TEST_F(TesterJourney, AnotherEnvironmentIsChosen) {
    EnterAsTester();
    ShowView(Get<Container>(), GameServer(), "SelectEnvironmentScreen");
    WaitFor("Content/Select");
    Picture("choice");
    Tap("Content/Select");
    WaitUntilGone("SelectEnvironmentScreen");
    OpenMenu();
    Advance(0.1);
    // The account test reads "Production" here before any choice is made, so "Stage" can only come
    // from the tap on Select.
    EXPECT_EQ(Read("Strip/Environment"), "Stage");
    EXPECT_TRUE(Read("Strip/Time").starts_with("UTC time: "));
    Tap("Strip/More");
    Tap("Category: FEATURES");
    Picture("stage");
}

}
