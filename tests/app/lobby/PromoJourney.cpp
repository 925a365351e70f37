// The promo boxes, and the bar along the lobby's lower edge.
#include "app/features/blast/BlastUtils.h"
#include "runtime/device/Device.h"
#include "tests/app/lobby/LobbyJourney.h"

using namespace Runtime;

namespace {

class PromoJourney : public Tests::LobbyJourney {
protected:
    // One page of a box as the server describes it. The tests use action 4 with an address to open
    // and action 3 with a machine's id.
    std::string Page(std::string_view picture, int action, std::string_view value = "") {
        return fmt::format(R"({{"bg": "{}/boxes/box-{}.jpg", "action": {}, "action_value": "{}"}})",
                           GameServer().Address(), picture, action, value);
    }
    // The boxes come with the login, so the order has to be given before the lobby is entered. The
    // wait for Loading to go keeps the first tap from landing on a box without its picture.
    void EnterWith(const std::vector<std::string>& first, const std::vector<std::string>& second) {
        Order("login", fmt::format(R"({{"promo_boxes": {{"1": [{}], "2": [{}]}}}})", fmt::join(first, ","),
                                   fmt::join(second, ",")));
        EnterLobby();
        Device::SetUrlOpener([this](const std::string& url) { return opened.push_back(url), true; });
        WaitFor("Box1");
        WaitUntilGone("Box1/Loading");
    }
    // The opener writes into this fixture's vector, so it is taken away before the fixture is
    // destroyed, but after the app's own end, during which it could still be called.
    void TearDown() override {
        LobbyJourney::TearDown();
        Device::SetUrlOpener(nullptr);
    }
    // The dot lights up while the page is still turning, and a tap then means the page before. The
    // pause lets the turn finish, so a following tap means this page.
    void WaitForPage(int page) {
        WaitFor(fmt::format("Box1/Dots/Dot{}/On", page), 5);
        Advance(0.7);
    }

    std::vector<std::string> opened;
};

// The page with action 14 is left out, as no ad is available: of four pages three remain, counted
// 1 store, 2 profile, 3 lottery. The second box has no other page and does not appear.
TEST_F(PromoJourney, PagesTurnByThemselvesFollowASwipeAndLeadWhereTheySay) {
    const std::string site = "https://lumaveil.example/";
    EnterWith({Page("store", 4, site + "1"), Page("rush", 14), Page("profile", 4, site + "2"),
               Page("lottery", 4, "file:///etc/passwd")},
              {Page("rush", 14)});
    EXPECT_FALSE(Find("Box2")) << "no ad is available";
    EXPECT_FALSE(Find("Box1/Dots/Dot4"));
    Tap("Box1/Page");
    // The second tap follows at once and must not open the address again.
    Tap("Box1/Page");
    EXPECT_EQ(opened, std::vector{site + "1"});
    WaitForPage(2);
    Tap("Box1/Page");
    EXPECT_EQ(opened.back(), site + "2");

    // Starts from page 2. A drag of 60 is too short and stays there; 260 to the left goes to 3,
    // once more wraps round to 1, and 260 to the right wraps back to 3.
    for (auto [way, page] : {std::pair{-60.0f, 2}, {-260.0f, 3}, {-260.0f, 1}, {260.0f, 3}}) {
        Drag("Box1/Page", {way, 0}, 0.5);
        Advance(0.4);
        EXPECT_TRUE(Find(fmt::format("Box1/Dots/Dot{}/On", page))) << way << " to " << page;
    }
    // Page 3 carries a file address. The app has to log an error and leave the opener alone, so
    // the count stays at two.
    ExpectError("Refused to open");
    Tap("Box1/Page");
    EXPECT_EQ(opened.size(), 2u) << "only web pages are opened, and no swipe is a tap";
    WaitForPage(1);
    WaitForPage(2);
    WaitFor("Box1/Dots/Dot3/On", 5);
    // Dot 3 is lit, but the page is still turning. The tap opens page 2's address, the third in
    // the list; had it meant page 3, it would have been refused and the count would stay at two.
    Advance(0.25);
    Tap("Box1/Page");
    EXPECT_EQ(opened.size(), 3u) << "who taps as a page turns means the one before";
}

TEST_F(PromoJourney, APageOpensItsMachineAndTheBoxesWorkAfterwards) {
    Offer("promoboxes");
    EnterLobby();
    WaitFor("Box1");
    WaitUntilGone("Box1/Loading");
    Advance(1);
    Picture("lobby");
    EXPECT_FALSE(Find("Box2/Dots")) << "machines above the player's level are not offered";

    // Replaces the boxes while the lobby is open. A single page has nothing to turn to, so the
    // dots have to go before the tap.
    Order("push", fmt::format(R"({{"command": "GET_PROMO_BOXES", "params": {{"1": [{}]}}}})", Page("store", 3, "101")));
    WaitUntilGone("Box1/Dots");
    WaitUntilGone("Box1/Loading");
    Tap("Box1/Page");
    WaitForMachine();
    EXPECT_FALSE(Find("SlotsButton"));
    GoHome();
    WaitFor("SlotsButton");
    // The pushed page is not kept: after the machine the box has its several pages again, and the
    // swipe below proves that they still turn.
    WaitFor("Box1/Dots");
    WaitUntilGone("Box1/Loading");
    Advance(0.6);
    Drag("Box1/Page", {-260, 0}, 0.5);
    WaitFor("Box1/Dots/Dot2/On", 0.5);

    // The reference turns false once its object is destroyed. Still holding it after the trip to
    // the machine shows that the box was kept and not rebuilt with the same look.
    const Ref<SceneObject> box = &WaitFor("Box1");
    Tap("MoonVaultTile");
    WaitForMachine();
    GoHome();
    Advance(1);
    EXPECT_TRUE(box) << "with the same pages it stays, in place of flickering";
}

// Both times are seconds left, so last - left is the time since the timer was shown. At 1800 left,
// 2400 - 1800 = 600 is enough and 590 is not; at 300 it takes 60, at 30 it takes 10 and at 10 it
// takes 1. With a last of 0, 3600 is due and 7200 is not yet.
TEST(BlastCountdown, ComesTheMoreOftenTheLessIsLeft) {
    for (auto [left, last, due] : {std::tuple{7200, 0, false},
                                   {3600, 0, true},
                                   {1800, 2400, true},
                                   {1800, 2390, false},
                                   {300, 360, true},
                                   {300, 350, false},
                                   {30, 40, true},
                                   {30, 39, false},
                                   {10, 11, true}})
        EXPECT_EQ(App::BlastUtils::IsTimeToShowTimer(left, last), due) << left << " after " << last;
}

}
