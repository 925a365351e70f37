/*
 * Checks in the running app that a player's VIP points decide the tier, the progress and the
 * benefits shown. Points are set on the server and fetched by the app, a tier-up popup is
 * dismissed if one is due, and then the centre is opened and read. The last test needs no app and
 * looks at how links in the help texts are written.
 */
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/ui/help/FaqList.h"
#include "tests/journeys/AppJourney.h"
#include "tests/server/ServerData.h"

namespace {

using namespace Tests;

class VipJourney : public AppJourney {
protected:
    void SetUp() override { EnterLobby(); }
    // The order changes the server only, so the app is made to fetch its currencies, and the wait
    // ends when it holds the same number. The doubled braces are how fmt writes a single one.
    void Earn(int64_t points) {
        Order("change", fmt::format(R"({{"VipPoints": {}}})", points));
        auto& profile = Get<App::IPlayerProfileManager>();
        profile.UpdateCurrencies();
        WaitUntil("the points are known", [&] { return profile.VIPPoints.Value() == points; });
    }
    void PassTier(std::string_view name) {
        WaitToRead("TierUpPopup/Frame/Content/Ribbon", name);
        Tap("Continue");
        WaitUntilGone("TierUpPopup");
    }
    void OpenCentre() {
        Get<App::IPopupManager>().ShowPopup("VIPBenefitsPopup");
        WaitFor("VIPBenefitsPopup");
        Advance(0.5);
    }
    void CloseCentre() {
        Tap("VIPBenefitsPopup/Frame/Panel/Close");
        WaitUntilGone("VIPBenefitsPopup");
    }
    // Waits for the table to come to rest, then counts how many columns of 320 have moved out to
    // the left: a position of -640 gives 2. Rounding takes care of small remainders.
    int FirstColumn() {
        Advance(1.5, 0.05);
        return int(std::lround(-WaitFor("Columns").AnchoredPosition().x / 320));
    }
};

TEST_F(VipJourney, TheStatusFollowsThePoints) {
    struct Case {
        int64_t points;
        std::string_view newTier, percent, next;
    };
    // The points only rise, as the cases share one player and each new tier brings its popup. 999
    // shows 99% and not 100%, so the bar does not round up. The highest tier has no next one, and
    // shows Progress/Top in its place.
    for (auto [points, newTier, percent, next] :
         {Case{0, "", "0%", "Silver"}, {999, "SILVER", "99%", "Gold"}, {250'000, "BLACK DIAMOND", "", ""}}) {
        Earn(points);
        if (!newTier.empty()) PassTier(newTier);
        OpenCentre();
        EXPECT_EQ(Find("Progress/Top") != nullptr, next.empty());
        if (!next.empty())
            EXPECT_EQ(std::pair(Read("Way/Bar"), Read("NextName")),
                      (std::pair<std::string, std::string>(percent, next)));
        Picture(std::to_string(points));
        CloseCentre();
    }
}

TEST_F(VipJourney, TheTableTurnsAndQuestionsOpen) {
    Earn(5000);
    PassTier("PLATINUM");
    OpenCentre();
    Tap("Tabs/Benefits");
    EXPECT_EQ(FirstColumn(), 2);
    EXPECT_TRUE(Find("Columns/Platinum/Own"));
    EXPECT_EQ(Read("Columns/Platinum/LevelUpBonus"), "x2");
    Picture("table");
    // Each drag starts where the last one ended: from 2 to 4, back to 2, then to 0. 150 is less
    // than half a column's width and still moves the table by two columns.
    for (auto [way, column] : {std::pair(-150.f, 4), {150.f, 2}, {-50.f, 0}}) {
        Drag("Table/Cells", {way, 0});
        EXPECT_EQ(FirstColumn(), column) << way;
    }
    Drag("Table/Cells", {0, 80});
    Tap("Pages/Last");
    EXPECT_EQ(FirstColumn(), 4);

    // Help is opened twice, since coming back to it must not add the questions again.
    for (auto tab : {"Tabs/Help", "Tabs/Status", "Tabs/Help"})
        Tap(tab);
    const float height = WaitFor("Questions").Size().y;
    EXPECT_EQ(WaitFor("Questions").ChildCount(), 7) << "six, and their template";
    Tap("Question1");
    Advance(0.2);
    EXPECT_GT(WaitFor("Questions").Size().y, height);
    Picture("questions");
    // Clicked directly and not by a tap on the screen; the second click has to fold the answer
    // back to the exact height before.
    WaitFor("Question1").Get<Runtime::Button>()->Click();
    EXPECT_FLOAT_EQ(WaitFor("Questions").Size().y, height);

    CloseCentre();
    const int64_t before = CoinsOnServer();
    Order("levelUp");
    // Ties the table to the server: the "x2" in the Platinum column must be what a level-up really
    // pays.
    EXPECT_EQ(CoinsOnServer() - before, 2 * ServerData("economy")["levels"]["coins"].Integer())
        << "as the table has promised";
    Earn(5000);
}

// The short link is shown as it is. The long one, of 40 characters, is shown as its first 9, three
// dots and its last 16, while the link attribute keeps the full address.
TEST(FaqLinks, LongOnesAreShortenedAndKeepTheirTarget) {
    EXPECT_EQ(
        App::FaqList::CheckForLinks("See www.a.example or https://help.lumaveil.example/vip/points now"),
        R"(See <#7f7fe5><u><link="www.a.example">www.a.example</link></u></color> or <#7f7fe5><u>)"
        R"(<link="https://help.lumaveil.example/vip/points">https://h...ample/vip/points</link></u></color> now)");
}

}
