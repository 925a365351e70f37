/*
 * Plays the profile page in the app: editing, choosing a face, and deleting the account, with the
 * server's copy of the player as the measure. Edits are checked in the client first, and what
 * passes is sent with EDIT_PROFILE and must reach the server even if the connection goes
 * meanwhile. The deletion test follows the personal data further, into the local settings and the
 * files on disk. The last two tests need no app and try the rules for names and addresses
 * directly.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/features/profile/page/ProfileRules.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/device/Device.h"
#include "runtime/ui/TextInput.h"
#include "tests/FilesWith.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace {

using namespace Tests;

class ProfileJourney : public RoadJourney {
protected:
    void OpenPage() {
        Tap("ProfilePhoto");
        WaitFor("PlayerInfoPopup");
        Advance(0.5);
    }
    // Empties the field through its component and then taps it, because typing goes to the field
    // that has the focus and would add to what stands there.
    void Enter(const std::string& field, std::string_view text) {
        WaitFor(field + "/Input").Get<TextInput>()->SetValue({});
        Tap(field + "/Input");
        Type(text);
    }
    // Opens the question through the popup manager, without the way through the menus.
    void AskToDelete() {
        Get<App::IPopupManager>().ShowPopup("DeleteAccountPopup");
        WaitFor("DeleteAccountPopup");
        Advance(0.5);
    }
};

TEST_F(ProfileJourney, WhatIsEditedStandsOnThePage) {
    OpenPage();
    EXPECT_TRUE(Find("Birthday/Tell"));
    EXPECT_FALSE(Find("TestCenter"));
    EXPECT_EQ(Read("Age/Value"), "0 Day");
    Picture("new");
    Tap("Card/Edit");
    Advance(0.3);
    Enter("Name", "5 €");
    // Tab moves on to the mail field, so the address is typed without a tap. Its capital letter is
    // what makes it invalid.
    Press(Key::Tab);
    Type("Zoe@post.example");
    Tap("Save");
    EXPECT_EQ(Read("Name/Label") + ", " + Read("Mail/Label"), "Invalid Name, Invalid Email");
    EXPECT_EQ(Read("Name/Hint"), "No “€”, please");
    // With invalid fields nothing may leave the client.
    EXPECT_EQ(Requests("EDIT_PROFILE"), 0);
    Picture("invalid");

    Enter("Name", "Zoë Peña");
    EXPECT_EQ(Read("Name/Label") + Read("Name/Hint"), "My Name");
    Enter("Mail", "zoe@post.example");
    Tap("Gender/Field");
    Tap("Genders/Female");
    Tap("Country/Field");
    Advance(0.1);
    Picture("countries");
    Tap("Options/Albania");
    Tap("Birthday/Field");
    Advance(0.1);
    // A tap beside the picker closes it and leaves the birthday empty, while Done takes over the
    // date that it starts with.
    TapAt({-900, -400});
    EXPECT_EQ(Read("Birthday/Field/Value"), "") << "none was chosen";
    Tap("Birthday/Field");
    Tap("Date/Done");
    EXPECT_EQ(Read("Birthday/Field/Value"), "Jan 01 1980");

    // Choosing a face leads away from the editor. What has been typed must still be there on
    // return, though it has not been saved.
    Tap("Editor/ChangeFace");
    Tap("avatar_12");
    Tap("Avatars/Apply");
    WaitFor("Editor");
    Advance(0.5);
    Picture("typed");
    EXPECT_EQ(Read("Name/Input") + Read("Country/Field/Value") + Read("Birthday/Field/Value"),
              "Zoë PeñaAlbaniaJan 01 1980");
    Tap("Birthday/Field");
    // Clicks the button so many times and returns the date that the field then shows. The picker
    // has to be open.
    auto turn = [this](std::string_view button, int times) {
        while (times-- > 0)
            WaitFor(button).Get<Button>()->Click(), Advance(0.05);
        return Read("Birthday/Field/Value");
    };
    // From Jan 01 forty steps stop at the 31st and do not run into February. The next month has no
    // 31st, so the day falls back to 01. Forty years on from 1980 stop at 2004, a leap year, where
    // February reaches the 29th; 2003 has no such day, and it falls back to 01 again.
    EXPECT_EQ(turn("Day/Next", 40), "Jan 31 1980");
    EXPECT_EQ(turn("Month/Next", 1), "Feb 01 1980");
    EXPECT_EQ(turn("Year/Next", 40), "Feb 01 2004");
    EXPECT_EQ(turn("Day/Next", 40), "Feb 29 2004");
    EXPECT_EQ(turn("Year/Previous", 1), "Feb 01 2003");
    Advance(1.5, 0.05);
    Picture("birthday");
    Tap("Date/Done");
    Tap("Save");
    WaitFor("Save").Get<Button>()->Click(); // a second tap

    WaitToRead("Card/Name", "Zoë Peña");
    EXPECT_EQ(Read("Country/Value"), "Albania");
    EXPECT_TRUE(Find("Country/Flag") && Find("Face/Female"));
    EXPECT_TRUE(Read("Birthday/Value").starts_with("in "));
    EXPECT_EQ(PlayerOnServer()["Email"].Text(), "zoe@post.example");
    // The address must not be written to the log.
    EXPECT_FALSE(log.Has("zoe@"));
    Picture("edited");

    Tap("Card/Edit");
    Advance(0.3);
    EXPECT_EQ(Read("Birthday/Field/Value"), "Feb 01 2003");
    const int sent = Requests("EDIT_PROFILE");
    // Differs from the saved name in its capitals alone.
    Enter("Name", "ZOË PEÑA");
    Tap("Save");
    WaitFor("Card/Name");
    EXPECT_EQ(Requests("EDIT_PROFILE"), sent) << "another case is no change";
}

TEST_F(ProfileJourney, WhatIsSavedWhileTheConnectionGoesStandsOnThePage) {
    ExpectError("127.0.0.1"); // of downloads that are under way
    OpenPage();
    auto save = [this](std::string_view name) {
        Tap("Card/Edit");
        Advance(0.3);
        Enter("Name", name);
        Tap("Save");
        Advance(1);
    };
    // Saved with no server there, the name has to wait in the client and be sent once the server
    // is back.
    StopServer();
    save("Zoe");
    StartServer();
    WaitToRead("Card/Name", "Zoe");

    Order("stall", R"({"seconds": 600})"); // nobody has noticed yet
    // Off before the save, since the stalled server will not answer it, and on again once the
    // connection is dropped.
    world.waitsForPending = false;
    save("Ann");
    Order("drop");
    world.waitsForPending = true;
    WaitToRead("Card/Name", "Ann");
    EXPECT_EQ(PlayerOnServer()["Name"].Text(), "Ann");
}

TEST_F(ProfileJourney, InAMachineAFaceIsChosenAndTheClubVisited) {
    Open();
    Spin("small");
    WaitUntil("it spins", [this] { return IsSpinning(); });
    WaitForTheEnd();
    bool keepsRoom = false;
    Owner listener;
    App::EventsManager::Instance().Subscribe(App::NotificationNames::OnRoomKeepAlive, listener,
                                             [&](bool keeps) { keepsRoom = keeps; });
    OpenPage();
    WaitToRead("Stats/1/Value", "1");
    const JsonView levels = ServerData("economy")["levels"];
    // Both divisions are in whole numbers. If a bet of 1000 gave a point for every 10 coins, it
    // would gain 100, and of 1200 points needed that is 10,000 / 1200 = 8 percent.
    const int64_t gained = UsualBet() / levels["coinsForXp"].Integer();
    EXPECT_EQ(Read("Xp/Percent"), fmt::format("{}%", gained * 100 / levels["xp"].Integer()));
    // Back must leave the first avatar in place, though another was marked, and Apply must take
    // the marked one. This is checked at the server and on the card.
    for (auto [button, avatar] : {std::pair("Avatars/Back", 1), {"Avatars/Apply", 12}}) {
        Tap("Card/Face");
        WaitFor("avatar_1/Chosen");
        Advance(0.3);
        Tap("avatar_12");
        EXPECT_FALSE(Find("avatar_1/Chosen"));
        Picture("avatars");
        Tap(button);
        Advance(0.5);
        EXPECT_EQ(PlayerOnServer()["AvatarId"].Integer(), avatar);
        EXPECT_EQ(WaitFor("Card/Face/Image").Get<Image>()->GetSprite()->name, fmt::format("avatar_{}", avatar));
    }
    // The room is held while the player is away on the page. Closing the page without going
    // elsewhere has to release it, which the second visit shows.
    EXPECT_TRUE(keepsRoom);
    Tap("Card/Vip");
    Tap("VIPBenefitsPopup/Frame/Panel/Close");
    WaitUntilGone("VIPBenefitsPopup");
    OpenPage();
    Tap("PlayerInfoPopup/Panel/Close");
    WaitUntilGone("PlayerInfoPopup");
    Advance(0.2);
    EXPECT_FALSE(keepsRoom);
    GoHome();
}

TEST_F(ProfileJourney, AnAccountIsDeletedOnlyWhereTheServerHearsItAndThenEverywhere) {
    // The account no longer exists at the end, so there is no balance to compare.
    endsWithServersBalance = false;
    // The log is written into the folder that traces() searches, so that it is covered by the
    // check for leftovers.
    Log::ToFile(Settings::Folder() + "/lumaveil.log");
    const auto traces = [] { return FilesWith({"Zoe Quist", "zoe@post.example", "1980-01-01"}, Settings::Folder()); };
    OpenPage();
    Tap("Card/Edit");
    Advance(0.3);
    Enter("Name", "Zoe Quist");
    Enter("Mail", "zoe@post.example");
    Tap("Birthday/Field");
    Tap("Date/Done");
    Tap("Save");
    WaitToRead("Card/Name", "Zoe Quist");
    Tap("PlayerInfoPopup/Panel/Close");
    WaitUntilGone("PlayerInfoPopup");
    // Proves that the search finds the data while it exists. Otherwise the empty result at the end
    // would say nothing.
    EXPECT_GE(traces().size(), 2u) << "the server's and the log";
    auto hasData = [] { return App::PlayerPrefsHelper::Get<bool>(App::PlayerPrefsKey::PrivacyApproved); };
    auto& login = Get<App::SmartfoxConnectionState>().LoginState;
    AskToDelete();
    Picture("question");
    // Logged out for this one press, so the request cannot be made and the player is told so.
    login.Set(App::LoginState::NotLoggedIn);
    WaitFor("Go/Button").Get<Button>()->Click();
    login.Set(App::LoginState::LoggedIn);
    Tap("GenericPopup/Panel/Content/Go/Button");
    WaitUntilGone("GenericPopup");
    AskToDelete();
    // The second attempt goes to a server that does not answer. The client must not take silence
    // for success, so it reports that nothing was deleted and keeps its own data.
    Order("stall", R"({"seconds": 600})");
    world.waitsForPending = false; // the clock would wait for the answers
    Tap("Go/Button");
    WaitToRead("GenericPopup/Panel/Title/Label", "NOT DELETED");
    Tap("GenericPopup/Panel/Content/Go/Button");
    Order("drop");
    world.waitsForPending = true;
    // Being connected is not enough: the login has to be through as well before the data is
    // checked.
    WaitUntil("the connection is back", [&] {
        return Get<App::SmartfoxConnectionState>().IsConnected() && login.Value() == App::LoginState::LoggedIn;
    });
    EXPECT_TRUE(hasData());
    EXPECT_EQ(Order("players")["players"].Count(), 1u);

    AskToDelete();
    Tap("Go/Button");
    WaitFor("ConfirmAppClosingPopup");
    Advance(0.5);
    Picture("farewell");
    // A reconnection after the deletion must not create a new player or bring back local data.
    Order("drop");
    Advance(3, 0.1);
    EXPECT_FALSE(hasData());
    EXPECT_EQ(Order("players")["players"].Count(), 0u);
    Tap("ConfirmAppClosingPopup/Panel/Content/Go/Button");
    EXPECT_TRUE(Device::IsQuitting());
    // The names of the files are joined, so that a failure lists those that still hold something.
    EXPECT_EQ(fmt::format("{}", fmt::join(traces(), ", ")), "");
}

// Accented letters and a good many signs pass. "×" and "÷" have codes among the accented Latin
// letters, while "¿" comes directly before the first of them and is refused, like "€" and line
// breaks.
TEST(ProfileRules, Names) {
    for (auto name : {"Zoë Peña", "a.b_c-d!@#$%^&~=", "×÷"})
        EXPECT_TRUE(App::ProfileRules::IsValidName(name)) << name;
    for (auto name : {"", "5 €", "名前", "<b>", "¿", "a\n"})
        EXPECT_FALSE(App::ProfileRules::IsValidName(name)) << name;
}

TEST(ProfileRules, Addresses) {
    struct Case {
        std::string_view address;
        bool isValid, isSent = false;
    };
    for (auto [address, isValid, isSent] : {Case{"abc@def.gh", true, true},
                                            {"a.b+c@mail.co.uk", true, true},
                                            {R"("a b\""@def.gh)", true, true},
                                            {"ab@def.gh", true},
                                            {"abc@de.gh", true},
                                            {"Abc@def.gh", false},
                                            {".abc@def.gh", false},
                                            {"abc.@def.gh", false},
                                            {"a..b@def.gh", false},
                                            {"abc@def", false},
                                            {"abc@def.g", false},
                                            {"abc@-ef.gh", false},
                                            {"a@b@def.gh", false}}) {
        EXPECT_EQ(App::ProfileRules::IsValidMail(address), isValid) << address;
        if (isValid) EXPECT_EQ(App::ProfileRules::IsMailWorthSending(address), isSent) << address;
    }
}

}
