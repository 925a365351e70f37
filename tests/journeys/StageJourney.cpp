/*
 * Plays scenes on the app's stage against a test server: flying coins, the two kinds of update,
 * and popups with their buttons. Orders change what the server holds or answers, taps and samples
 * drive the app, and the checks compare the screen with the server. Links that the app opens are
 * collected in the fixture instead of being followed. The coin cases depend on an order: the
 * server pays first, the coins start to fly, and then a profile arrives that may already contain
 * them.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/device/Device.h"
#include "tests/journeys/AppJourney.h"

namespace {

using namespace App;

struct StageJourney : Tests::AppJourney {
    StageJourney() {
        Device::SetUrlOpener([this](const std::string& url) { return opened.push_back(url), true; });
    }
    void ShowSample(std::string_view view) { ViewSample::All().at(view).show(Get<Container>()); }
    // The order carries the new total and not the difference: at 1,000,000 coins a payment of
    // 250,000 sends 1,250,000. Doubled braces are how fmt writes single ones.
    void ServerPays(int64_t coins) { Order("change", fmt::format(R"({{"Coins": {}}})", CoinsOnServer() + coins)); }
    void FetchProfile() {
        Get<IRequestService>().GetProfileData();
        Frames(5);
    }

    std::vector<std::string> opened;
    Owner owner;
};

}

TEST_F(StageJourney, CoinsCountOnceWhateverArrivesMeanwhile) {
    EnterLobby();
    auto& coins = Get<FloatingBalanceManager>();
    constexpr int64_t Prize = 250'000;
    int callbacks = 0;
    auto count = [&] { ++callbacks; };
    struct Case {
        std::string_view what;
        std::function<void()> does;
    };
    // In each case the fetched profile already includes the prize while its coins are in the air.
    // The balance must neither jump ahead of them nor add the prize a second time when they land.
    for (auto& [what, does] : std::vector<Case>{
             {"to the panel",
              [&] {
                  coins.GiveCoins({0, -2}, Prize).WithCoinsPanel().WithTint().WithCallback(owner, count).Show();
              }},
             {"in the top bar", [&] { coins.GiveCoins({}, Prize).WithCallback(owner, count, 0.5f).Show(); }},
             {"as a total", [&] { coins.GiveCoins({}, double(CoinsOnServer()), true).WithCoinsPanel().Show(); }},
             {"two at once",
              [&] {
                  // The parts are 62,500 and 187,500 coins, which together make up the one prize
                  // the server has paid.
                  for (double part : {0.25, 0.75})
                      coins.GiveCoins({}, Prize * part).WithCoinsPanel().Show();
              }},
             {"collected later, with two taps",
              [&] {
                  // The prize is announced before the profile arrives, so that the balance on the
                  // screen can hold it back until it is collected.
                  PendingCoins prize = coins.Expect(Prize, "TEST");
                  FetchProfile();
                  prize.Fly({}).WithCoinsPanel().Show();
                  // The second tap uses the same pending prize and must not add it again.
                  prize.Fly({}).WithCoinsPanel().Show();
              }},
         }) {
        SCOPED_TRACE(what);
        // Read before the server pays, as this is the number the screen must keep while the coins
        // fly.
        const int64_t before = CoinsOnServer();
        ServerPays(Prize);
        does();
        FetchProfile();
        Advance(0.4);
        EXPECT_EQ(CoinsOnScreen(), before) << "they still fly";
        Advance(1.4);
        if (Find("CoinsPanel"))
            EXPECT_EQ(Read("CoinsPanel/Amount"), NumberExtensions::FormatWithCommas(before + Prize));
        ExpectServersBalance();
        // A panel left over from this case would be found and read by the next one.
        WaitUntilGone("CoinsPanel", 2);
    }
    // Two of the cases pass the callback, and each must call it exactly once.
    EXPECT_EQ(callbacks, 2);

    ServerPays(Prize);
    {
        // The pending prize goes out of scope without having flown. The balance must then stop
        // holding it back and show what the server has.
        PendingCoins neverCollected = coins.Expect(Prize, "TEST");
        FetchProfile();
    }
    ExpectServersBalance();
    coins.ShowCoins({}, Prize).WithCoinsPanel().Show(); // which the balance holds already
    Advance(2);
}

TEST_F(StageJourney, AForcedUpdateLeadsOnlyToTheStore) {
    // The app never reaches the lobby here, so there is no balance on the screen to compare with
    // the server's.
    endsWithServersBalance = false;
    Order("login", R"({"update_required": 1})");
    // Approved before the start, so that the privacy popup does not come in between.
    PlayerPrefsHelper::Set(PlayerPrefsKey::PrivacyApproved, true);
    StartApp();
    Tap("ForceUpdatePopup/Panel/Content/Go/Button");
    Advance(60, 0.25);
    Picture("forced");
    ASSERT_EQ(opened.size(), 1u);
    EXPECT_TRUE(opened[0].starts_with("http"));
    EXPECT_TRUE(CanTap("ForceUpdatePopup/Panel/Content/Go/Button"));
    // After a minute the popup is still there, still takes taps, and nothing has been stacked on
    // it.
    EXPECT_EQ(Scene::FindAllByType<Popup>().size(), 1u);
    EXPECT_FALSE(CoinsOnScreen()) << "no lobby";
}

TEST_F(StageJourney, AnOptionalUpdateCanWait) {
    Order("login", R"({"update_required": 2})");
    EnterLobby();
    WaitFor("SoftUpdatePopup");
    Advance(2);
    Tap("SoftUpdatePopup/Panel/Content/Go/Button");
    Picture("optional");
    ASSERT_EQ(opened.size(), 1u);
    EXPECT_TRUE(opened[0].ends_with("/store.txt")) << opened[0];
    // Going to the store has not closed the popup, so the player can still put the update off.
    Tap("SoftUpdatePopup/Panel/Content/Later");
    WaitUntilGone("SoftUpdatePopup");
    EXPECT_FALSE(Find("Popups/Dimmer"));
}

TEST_F(StageJourney, GeneralPopupsDoWhatTheirButtonsSay) {
    EnterLobby();
    std::string keptAlive;
    // Writes one sign per event. The expected "+-" at the end means one switch on and one off,
    // although two popups were open on top of each other.
    EventsManager::Instance().Subscribe(NotificationNames::OnRoomKeepAlive, owner,
                                        [&](bool keep) { keptAlive += keep ? "+" : "-"; });
    ShowSample("PaytablePopup");
    for (auto [arrow, page] : {std::pair{"Left", "mega-win"}, {"Right", "free-spins"}}) {
        Advance(1);
        Tap(fmt::format("PaytablePopup/Panel/{}", arrow));
        EXPECT_EQ(Find("PaytablePopup/Panel/Content/Page")->Get<Image>()->GetSprite()->name, page);
    }

    ShowSample("OopsPopup");
    Advance(1);
    EXPECT_FALSE(CanTap("PaytablePopup/Panel/Return")) << "the dimmer lies between the two";
    EXPECT_EQ(Read("OopsPopup/Panel/Content/Player"), fmt::format("p:{}", Get<IServerConnection>().UserId()));
    Tap("OopsPopup/Panel/Content/Support");
    EXPECT_EQ(opened.size(), 1u);
    Tap("OopsPopup/Panel/Content/Go/Button");
    Tap("PaytablePopup/Panel/Close");
    WaitUntilGone("PaytablePopup");
    EXPECT_EQ(keptAlive, "+-");

    int confirmed = 0;
    auto settings = std::make_shared<GenericPopupSettings>();
    settings->OkButtonClickHandler = [&] { ++confirmed; };
    Get<IPopupManager>().ShowPopup("GenericPopup", settings);
    Advance(1);
    EXPECT_FALSE(Find("GenericPopup/Panel/Close"));
    Tap("GenericPopup/Panel/Content/Go/Button");
    // A second tap during the closing animation must find no button, or the handler could run
    // twice.
    EXPECT_FALSE(CanTap("GenericPopup/Panel/Content/Go/Button")) << "while it goes";
    WaitUntilGone("GenericPopup");
    EXPECT_EQ(confirmed, 1);
}
