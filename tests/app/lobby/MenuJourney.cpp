// What the top bar's menu leads to: settings, help, about and rate us.

#include "app/core/texts/NumberExtensions.h"
#include "app/ui/help/FaqList.h"
#include "runtime/device/Device.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/net/Http.h"
#include "runtime/text/Text.h"
#include "tests/journeys/AppJourney.h"
#include "tests/server/ServerData.h"

using namespace Runtime;
using namespace App;

namespace {

class MenuJourney : public Tests::AppJourney {
protected:
    MenuJourney() {
        EnterLobby();
        // Keeps the address for the test to read and answers with hasBrowser; a test sets that to
        // false to play a device that can open nothing. The address is recorded in either case.
        Device::SetUrlOpener([this](const std::string& url) { return opened = url, hasBrowser; });
    }
    // The opener holds this fixture's pointer and would write into a destroyed string if it
    // outlived the test.
    ~MenuJourney() override { Device::SetUrlOpener(nullptr); }

    // One name serves twice: "Help" taps "Menu/Help" and waits for "HelpPopup". A new entry has to
    // follow the same pattern to be opened this way.
    void Open(std::string entry) {
        Tap("MenuButton");
        Advance(0.3);
        Tap("Menu/" + entry);
        WaitFor(entry + "Popup");
        Advance(0.5);
    }
    void Close(std::string popup) {
        Tap(popup + "/Panel/Close");
        WaitUntilGone(popup);
    }

    // Taken from the server's own data, so the tests go on holding when the bonus is changed
    // there.
    const int64_t Rating = Tests::ServerData("rateus")["bonus"].Integer();
    std::string opened;
    bool hasBrowser = true;
};

// Flips every switch once, restarts the app and expects each to be the opposite of what a new
// player starts with. Flipping all of them also catches a setting that is stored under another
// one's key.
TEST_F(MenuJourney, SwitchesKeepTheirStateOverARestart) {
    const std::map<std::string, bool> atFirst{{"Sound", true},     {"Music", true},  {"Vibrations", true},
                                              {"Bonuses", true},   {"Speed", false}, {"Promotions", true},
                                              {"FullScreen", true}};
    // A switch counts as on when its On part can be found; the check reads no setting, just what
    // the screen shows.
    auto isOn = [this](const std::string& name) { return Find("Content/" + name + "/Switch/On") != nullptr; };
    Open("Settings");
    Picture("settings");
    for (auto& [name, on] : atFirst) {
        EXPECT_EQ(isOn(name), on) << name;
        Tap("Content/" + name + "/Switch");
        EXPECT_EQ(isOn(name), !on) << name;
    }
    Tap("Promotions/Ask");
    WaitFor("Promotions/Hint");
    Snapshot("hint");
    WaitUntilGone("Promotions/Hint", 6);

    CloseApp();
    EnterLobby();
    Open("Settings");
    for (auto& [name, on] : atFirst)
        EXPECT_EQ(isOn(name), !on) << name;
    // Connecting leads from the settings to another popup, and the settings have to make way for
    // it.
    Tap("Facebook/Connect");
    WaitFor("FacebookPopup");
    WaitUntilGone("SettingsPopup");
}

TEST_F(MenuJourney, HelpAnswersQuestionsAndLeadsOn) {
    Open("Help");
    Picture("help");
    Tap("SupportButton");
    Owner reader;
    // The support button has just put its address into opened. The page is really fetched, so a
    // link to a page that the server lacks fails here.
    const auto page = Http::Get(reader, opened);
    WaitUntil("the page is there", [&] { return page.IsDone(); });
    // HasValue comes first, so a failed download fails the expectation and its missing value is
    // never read.
    EXPECT_TRUE(page.HasValue() && page.Value().find("ABOUT") != std::string::npos) << "it says where the number is";
    Tap("RestoreButton");
    // The text is in the scene before it can be seen, so finding it proves nothing; the wait is
    // for its alpha to reach 1.
    WaitUntil("it says so", [this] { return Find("Restored")->Get<Text>()->GetColor().a == 1; });
    Tap("HowToPlayButton");
    WaitFor("HowToPlay/List");
    Picture("how-to-play");
    Tap("HowToPlay/Back");

    // The first visit goes back to the main page, the second stays in the categories for the steps
    // below. The list must fill again after having been left.
    for (int visit = 0; visit < 2; ++visit) {
        Tap("FAQButton");
        WaitToRead("Category1/Label", "COINS");
        EXPECT_FALSE(Find("Category6"));
        if (visit == 0) Picture("categories");
        if (visit == 0) Tap("Categories/Back");
    }
    Tap("Category5");
    WaitToRead("Questions/Title/Label", "PLAYING WITH CARE");
    Advance(0.1);
    // Where the second row stands with both answers closed, kept to prove at the end that closing
    // an answer moves it back exactly.
    const float secondRow = WaitFor("Question2").Position().y;
    Tap("Question1/Card");
    Advance(0.1);
    Picture("answer");
    // Y grows upwards: the second question's upper edge has to lie below the answer's lower edge,
    // so the opened answer pushes the rows down and covers none.
    EXPECT_LT(WaitFor("Question2").WorldRect().max.y, WaitFor("Question1/Open/Answer").WorldRect().min.y);
    const SceneObject& answer = WaitFor("Question1/Open/Answer");
    answer.Get<Text>()->SetText(FaqList::CheckForLinks(GameServer().Address() + "/terms.txt")); // today's have none
    // The text box is in the text's own space and needs the object's transform before it can be
    // compared with a point on the screen.
    const Box line = answer.ToWorld().Apply(answer.Get<Text>()->TextBox());
    // Aims half a unit inside the right end of the line, where the address ends, and turns world
    // units into those of TapAt: an edge at x = 3 gives (3 - 0.5) * 100 = 250. A tap in the middle
    // of the box could pass without the link's end being tappable.
    TapAt(Vec2{line.max.x - 0.5f, line.Center().y} * 100);
    EXPECT_EQ(opened, GameServer().Address() + "/terms.txt");
    // A tap on the open question's title closes it again.
    TapAt(Vec2{0, WaitFor("Question1/Open/Title").Position().y} * 100);
    Advance(0.1);
    EXPECT_NEAR(WaitFor("Question2").Position().y, secondRow, 0.01);
    Tap("Questions/Close");
    WaitUntilGone("HelpPopup");
}

TEST_F(MenuJourney, HelpThatCouldNotBeDownloadedComesWhenItIsAskedForAgain) {
    ExpectError("127.0.0.1"); // also of downloads that are under way
    Open("Help");
    Tap("Main/Close");
    WaitUntilGone("HelpPopup");
    // The popup opens while the server is down, and the server is back before the questions are
    // asked for. A download that failed at opening must therefore not be kept as the final answer.
    StopServer();
    Open("Help");
    StartServer();
    Tap("FAQButton");
    WaitToRead("Category1/Label", "COINS");
}

TEST_F(MenuJourney, AboutTellsAndCopiesTheId) {
    Open("About");
    // The id as players see it, such as "p:42" for the server's 42. The label and the clipboard
    // are both held against it, but the clipboard gets no "User ID: " before it.
    const std::string id = fmt::format("p:{}", PlayerOnServer()["Id"].Integer());
    EXPECT_EQ(Read("UserID/Label"), "User ID: " + id);
    Tap("UserID");
    EXPECT_EQ(Device::Clipboard(), id);
    Picture("about");
    WaitUntilGone("Copied", 4);
    // Each tap overwrites opened, so it has to be checked within the loop.
    for (auto [button, page] :
         {std::pair{"Terms", "/terms.txt"}, {"Privacy", "/privacy.txt"}, {"Responsible", "/responsible-gaming.txt"}}) {
        Tap(std::string("Links/") + button);
        EXPECT_EQ(opened, GameServer().Address() + page);
    }
    Close("AboutPopup");

    // The refusal is ordered before the connection is dropped, so that it already holds when the
    // app tries to come back. The popup then has to know the id by itself.
    Order("refuse", R"({"seconds": 3})");
    Order("drop");
    Open("About");
    EXPECT_EQ(Read("UserID/Label"), "User ID: " + id) << "without a connection";
    endsWithServersBalance = false;
}

// Three visits against one starting balance: four stars lead to a feedback form and pay nothing,
// five stars pay the bonus, and five stars once more pay nothing.
TEST_F(MenuJourney, TheBonusForARatingIsPaidOnce) {
    const int64_t before = CoinsOnServer();
    Open("RateUs");
    WaitToRead("Bonus/Amount", NumberExtensions::FormatWithCommas(Rating));
    Tap("Star4");
    Advance(0.4);
    Picture("stars");
    Tap("Submit");
    Tap("Feedback/Input");
    Type("More owls");
    Picture("feedback");
    Tap("Feedback/Send");
    WaitUntilGone("RateUsPopup");
    EXPECT_EQ(CoinsOnServer(), before);

    // With a review time the store's own form is played, so no address must be opened; at 0,
    // further down, the app turns to the opener instead.
    PlatformScript::Get().reviewTime = 1;
    Open("RateUs");
    Tap("Star5");
    Tap("Submit");
    WaitToRead("Thanks/Amount", NumberExtensions::FormatWithCommas(Rating));
    Advance(3);
    EXPECT_EQ(opened, "") << "the store's own form was enough";
    // The thanks are up, but the coins shown must wait for Collect.
    EXPECT_EQ(CoinsOnScreen(), before);
    Picture("thanks");
    Tap("Thanks/Collect");
    WaitUntilGone("RateUsPopup");
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before + Rating);

    PlatformScript::Get().reviewTime = 0;
    // The opener now answers that it could not open the page. The popup must close all the same
    // instead of leaving the player stuck in it.
    hasBrowser = false;
    Open("RateUs");
    WaitFor("NoBonus");
    Picture("no-bonus");
    Tap("NotNow");
    WaitUntilGone("RateUsPopup");
    Open("RateUs");
    Tap("Star5");
    Tap("Submit");
    WaitUntilGone("RateUsPopup");
    // The address was still empty after the second visit, so the store's page can only come from
    // this last submit.
    EXPECT_NE(opened.find("/store.txt"), opened.npos);
    EXPECT_EQ(CoinsOnServer(), before + Rating);
}

// First leaves the popup without rating, then rates after a restart while the server's answers are
// held back. The bonus must not be paid before its amount can be shown.
TEST_F(MenuJourney, ARatingPaysNothingThatThePlayerIsNotShown) {
    Open("RateUs");
    WaitToRead("Bonus/Amount", NumberExtensions::FormatWithCommas(Rating));
    Tap("NotNow");
    WaitUntilGone("RateUsPopup");
    CloseApp();
    EnterLobby();
    const int64_t before = CoinsOnServer();
    PlatformScript::Get().reviewTime = 1;
    Order("popup", R"({"id": 15})");
    WaitFor("RegularOffer/Board/Go/Button");
    // The order has to stand before the popup is opened, or the answer about the bonus could
    // arrive ahead of the stars.
    Order("withhold"); // five stars come before the answer to what they are worth
    Tap("RegularOffer/Board/Go/Button");
    Tap("Star5");
    Tap("Submit");
    Advance(0.7, 0.1);
    Picture("store");
    Advance(2, 0.1);
    EXPECT_EQ(CoinsOnServer(), before);
    // Lets the held answers through. The thanks then show the amount, and the server pays it once
    // it has been collected.
    Order("calm");
    WaitToRead("Thanks/Amount", NumberExtensions::FormatWithCommas(Rating));
    Tap("Thanks/Collect");
    WaitUntilGone("RateUsPopup");
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before + Rating);
}

}
