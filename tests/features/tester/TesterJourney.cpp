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

namespace {

using namespace Tests;

TEST(TesterInputs, AreWholeNumbersOrNothing) {
    using Case = std::pair<std::string_view, std::optional<int32_t>>;
    for (auto& [text, number] : {Case{" +12 ", 12}, Case{"-3", -3}, Case{"", {}}, Case{"  ", {}}, Case{"+-1", {}},
                                 Case{"1,000", {}}, Case{"5.0", {}}, Case{"2147483648", {}}, Case{"DH Bucket: 1", {}}})
        EXPECT_EQ(App::ParseWhole(text), number) << text;
}

class TesterJourney : public RoadJourney {
protected:
    void SetUp() override {}
    void Restart() {
        CloseApp();
        Device::ForgetQuit();
        EnterLobby();
    }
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
        ShowView(Get<Container>(), "TestToolMenu");
        WaitFor("Category: ACCOUNT");
    }
    void Choose(const std::string& category, const std::string& action) {
        if (!Find("TestToolMenu/Menu")) Tap("MenuHandle");
        Tap("Category: " + category);
        Advance(0.05);
        SceneObject* button =
            WaitFor("Menu/Actions").FindByName("Action: " + action); // some have a slash in their name
        ASSERT_TRUE(button && button->IsActive()) << action;
        button->SetName("Chosen");
        Tap("Actions/Chosen");
    }
    void PutAway() { Tap("MenuHandle"); }
    void Enter(const std::string& field, std::string_view text) {
        WaitFor("Form/" + field).Get<TextInput>()->SetValue({});
        Tap("Form/" + field);
        Type(text);
    }
};

TEST_F(TesterJourney, OthersSeeNothingAndAreRefused) {
    EnterLobby();
    Assets::Load<Template>("TestToolMenu").Then(Get<App::TestToolManager>(), [this](const Asset<Template>& menu) {
        Get<App::TestToolManager>().Build(*menu);
    });
    Advance(0.5);
    EXPECT_FALSE(Find("TestToolMenu") || Find("LogHandle"));

    const std::string before = PlayerOnServer().View().Write();
    for (const char* command :
         {"DELETE_PLAYER_DATA", "CLEAR_PLAYER_RECOVERY", "PLAYER_DUMP", "EDIT_USER_DATA", "CHANGE_BUCKET",
          "GET_BI_BUCKETS_DATA", "RESET_LAST_COLLECTED_TIME", "FINISH_CHEST_TIMER", "GET_ROYAL_CHEST_BY_TYPE"}) {
        Get<App::IRequestService>().SendExtensionRequest(
            command, KeyValueObject().Put("balance", 5).Put("wab_bucket", 5).Put("type", 1));
        Advance(0.1);
        EXPECT_EQ(PlayerOnServer().View().Write(), before) << command;
    }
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
        Get<App::IPopupManager>().HidePopup(popup);
        WaitUntilGone(popup);
    }

    Restart();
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
    EXPECT_GE(result->total_coins_won, 5 * *result->total_bet);
    EXPECT_EQ(Read("Spins/Caption"), "Reg");
    GoHome();

    OpenTestCenter();
    Tap("Main/Clear");
    EXPECT_TRUE(Device::IsQuitting());
    EXPECT_FALSE(Settings::Plain().Has("TestCenter_LogBox_Hidden"));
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
    EXPECT_EQ(Requests("CHANGE_BUCKET"), 0);
    Enter("Wtb", "0");
    Tap("Form/Send");
    Choose("ACCOUNT", "Get Economy Data");
    Tap("Buttons/Get");
    WaitToRead("Form/Wab/Area/Text", "WAB Bucket: 4");
    EXPECT_EQ(Read("Form/Wtb/Area/Text"), "WTB Bucket: 1");
    Picture("economy");
    Tap("Buttons/Send");
    EXPECT_EQ(Requests("CHANGE_BUCKET"), 1);
    Choose("ACCOUNT", "Get Economy Data");
    EXPECT_FALSE(Find("Windows/Economy"));

    Choose("ACCOUNT", "Player Dump");
    WaitUntil("the dump is in the log", [this] { return log.Has("CreatedAt"); });
    Choose("ACCOUNT", "Toggle Tester");
    for (const char* state : {"You are not a tester", "You are a tester"}) {
        Tap("Form/Send");
        WaitToRead("Form/State", state);
    }

    Choose("ACCOUNT", "Delete Player");
    EXPECT_TRUE(Device::IsQuitting());
    Restart();
    EXPECT_LT(CoinsOnScreen(), 5'000'000'000);
    EXPECT_FALSE(Find("LogHandle"));
}

TEST_F(TesterJourney, AResponseIsSimulatedAndKeptAsAPreset) {
    EnterAsTester();
    OpenMenu();
    Choose("ADVANCED", "Simulate Server Response");
    EXPECT_FALSE(Find("Action: Slot Jackpot Popups"));
    Enter("Command", "TOGGLE_TESTER_MODE");
    for (const char* refused : {"", "[1]", "{\"is_tester\":"}) {
        Enter("Content", refused);
        Tap("Form/Send");
        Advance(0.1);
        EXPECT_TRUE(Find("LogHandle")) << refused;
    }
    Enter("Content", R"({"is_tester": false})");
    Tap("Save/2");
    Picture("simulate");

    Restart();
    OpenMenu();
    Choose("ADVANCED", "Simulate Server Response");
    Tap("Load/2");
    Tap("Form/Send");
    WaitUntilGone("LogHandle");
    Tap("Load/3");
    EXPECT_EQ(Read("Command/Area/Text") + Read("Form/Content/Area/Text"), "");
}

TEST_F(TesterJourney, InAMachineItsPopupsAreShownAndARoundIsCleared) {
    EnterAsTester();
    OpenMenu();
    Tap("Category: ADVANCED");
    PutAway();
    Open();
    Choose("ADVANCED", "Slot Jackpot Popups");
    Picture("advanced");
    Choose("ADVANCED", "Slot Popup: FreeSpinsWinSummary");
    PutAway();
    ClosePopup("popup");

    Spin("free_spins");
    WaitUntil("the round is dealt", [this] { return Requests("SES_SPIN") == 1; });
    Advance(1);
    const int64_t held = CoinsOnServer();
    Choose("ACCOUNT", "Clear Recovery");
    EXPECT_TRUE(Device::IsQuitting());
    Restart();
    EXPECT_GT(CoinsOnScreen(), held);
}

TEST_F(TesterJourney, AnotherEnvironmentIsChosen) {
    EnterAsTester();
    ShowView(Get<Container>(), "SelectEnvironmentScreen");
    WaitFor("Content/Select");
    Picture("choice");
    Tap("Content/Select");
    WaitUntilGone("SelectEnvironmentScreen");
    OpenMenu();
    Advance(0.1);
    EXPECT_EQ(Read("Strip/Environment"), "Stage");
    EXPECT_TRUE(Read("Strip/Time").starts_with("UTC time: "));
    Tap("Strip/More");
    Tap("Category: FEATURES");
    Picture("stage");
}

}
