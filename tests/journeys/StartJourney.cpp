// From the first picture to the lobby, and what a player may meet on the way.
#include "app/core/session/PlayerPrefs.h"
#include "app/core/session/SessionModel.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/login/ILoginManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/device/Device.h"
#include "runtime/device/PlatformScript.h"
#include "tests/journeys/AppJourney.h"

using namespace App;

namespace {

// The balance stands for the lobby as a whole: tests take its presence as the sign that the lobby
// is there.
constexpr std::string_view Lobby = "BalancePanel/Balance", Notice = "StartupNotice/Panel";

class StartJourney : public Tests::AppJourney {
protected:
    void StartAgreed() {
        PlayerPrefsHelper::Set(PlayerPrefsKey::PrivacyApproved, true);
        StartApp();
    }
    // The balance can exist while the loading screen still covers it, so both are waited for. The
    // given seconds limit the first wait and not the second.
    void WaitForLobby(double seconds = Patience) {
        WaitFor(Lobby, seconds);
        WaitUntilGone("AppLoadingScreen");
    }
};

}

TEST_F(StartJourney, ANewPlayerAgreesToTheTermsOnce) {
    std::string opened;
    Device::SetUrlOpener([&](const std::string& url) {
        // Keeps the last part of each link with its slash and strings the parts together. One
        // comparison then proves which links were opened, how often and in which order.
        opened += url.substr(url.rfind('/'));
        return true;
    });
    // Set before the start, because the app reads it while it starts.
    PlatformScript::Get().installation = R"({"is_first_launch": true, "bonus_code": 7, "link_source": "friend"})";
    StartApp();
    WaitFor("PrivacyPopup");
    Advance(20, 0.1);
    Picture("privacy");
    EXPECT_FALSE(Find(Lobby));
    EXPECT_TRUE(log.Has("Link Source: friend"));
    EXPECT_FALSE(log.Has("bonus_code: 7")) << "logs can be uploaded";
    EXPECT_FALSE(Settings::Plain().Has("link_source")) << "the player is logged in";
    EXPECT_EQ(Get<SessionModel>().PublicIp, "127.0.0.1");

    // Closing the popup by other means is no consent, so it has to come back by itself.
    Get<IPopupManager>().HideAll();
    WaitUntilGone("PrivacyPopup");
    WaitFor("PrivacyPopup");
    Tap("Frame/Privacy");
    Tap("Frame/Terms");
    EXPECT_EQ(opened, "/privacy.txt/terms.txt");
    Tap("Frame/Approve");
    Advance(0.9);
    Snapshot("curtains");
    WaitForLobby();
    WaitUntilGone("PrivacyPopup");

    CloseApp();
    StartApp();
    // Waits for either outcome, so that a popup that wrongly returns fails at the next line and
    // not by a time-out.
    WaitUntil("the lobby opens", [this] { return Find(Lobby) || Find("PrivacyPopup"); });
    EXPECT_FALSE(Find("PrivacyPopup"));
}

TEST_F(StartJourney, SaysThatTheServerIsAwayAndGoesOnWhenItIsBack) {
    ExpectError("cannot be loaded");
    ExpectError("Failed to connect");
    StopServer();
    StartAgreed();
    WaitFor("GuestButton");
    Advance(2);
    Picture("login");
    WaitToRead(Notice, "NO CONNECTION");
    Advance(0.5);
    Picture("away");
    Tap("GuestButton");
    Tap("Panel/TryAgain");
    Advance(1.5);
    // The notice leaves while the new attempt runs. It returns below because the server is still
    // away.
    EXPECT_FALSE(Find(Notice));
    Picture("signing-in");
    WaitToRead(Notice, "NO CONNECTION");
    // Nothing is tapped from here on: the app must notice by itself that the server is back.
    StartServer();
    WaitForLobby(15);
}

TEST_F(StartJourney, ALoginThatFailsIsTriedAgain) {
    ExpectError("Response deserialization error");
    // Spoils the answer to one login with an empty profile. The next attempt gets a proper answer,
    // which is why the lobby opens in the end.
    Order("answer", R"({"command": "ZONE_LOGIN", "params": {"profile": {}}})");
    StartAgreed();
    WaitToRead(Notice, "THIS IS TAKING A WHILE");
    WaitForLobby(10);
}

TEST_F(StartJourney, APlayerWhoIsRefusedReadsWhyAndTriesAgain) {
    ExpectError("ERROR reason");
    Order("bar", R"({"message": "The casino is full. Please try again."})");
    StartAgreed();
    WaitFor("GenericPopup");
    Advance(15, 0.1);
    Picture("refused");
    EXPECT_FALSE(Get<SmartfoxConnectionState>().IsLoggedIn()) << "nobody storms the server meanwhile";
    Tap("GenericPopup/Panel/Content/Go/Button");
    WaitForLobby(5);
}

TEST_F(StartJourney, ARefusalGoesWhenTheGameGetsInByItself) {
    ExpectError("ERROR reason");
    Order("bar", R"({"message": "The casino is full."})");
    StartAgreed();
    WaitToRead("GenericPopup/Panel/Content/Message", "The casino is full.");
    // Ordered before the connection drops, so that the login that follows meets the new refusal.
    // The message on the screen has to change with it.
    Order("bar", R"({"message": "Still full."})");
    Order("drop");
    WaitToRead("GenericPopup/Panel/Content/Message", "Still full.");
    // No refusal is waiting this time, so the login succeeds and the popup must go without a tap.
    Order("drop");
    WaitForLobby();
    EXPECT_FALSE(Find("GenericPopup"));
}

TEST_F(StartJourney, AFeatureThatNeverGetsReadyDoesNotKeepThePlayerOut) {
    StartAgreed();
    // Registers a name that nothing in this test reports as ready, so loading can end only by
    // giving up on it.
    Get<ILoginManager>().RegisterWaitObject("Sluggard");
    WaitFor("AppLoadingScreen");
    Advance(2.1);
    EXPECT_EQ(Read("AppLoadingScreen/Bar"), "20%");
    Advance(5);
    EXPECT_EQ(Read("AppLoadingScreen/Bar"), "40%");
    Picture("loading");
    WaitToRead(Notice, "THIS IS TAKING A WHILE");
    Advance(0.5);
    Picture("slow");
    WaitForLobby(10);
    EXPECT_TRUE(log.Has("any longer for Sluggard"));
}

TEST_F(StartJourney, AServerThatGoesWhileTheLobbyDownloadsIsWaitedFor) {
    for (const char* error : {"connect", "Cannot download", "Addressables ErrorHandler", "Cannot load"})
        ExpectError(error); // how a download breaks off depends on the moment
    EnterLobby();
    CloseApp();
    // The first visit left the lobby's files on the device. Without them the second start has to
    // download again, which leaves a gap between login and lobby in which the server can go.
    Assets::ClearDownloaded();
    StartApp();
    WaitUntil("the player is logged in", [this] { return Get<SmartfoxConnectionState>().IsLoggedIn(); });
    StopServer();
    WaitFor("ReconnectionPopup");
    Advance(30, 0.1);
    StartServer();
    WaitForLobby();
    WaitUntilGone("ReconnectionPopup");
}

TEST_F(StartJourney, MaintenanceOutlastsTheLoadingScreenAndEndsWithTheNextLogin) {
    constexpr std::string_view Noon = R"({"message": "We are polishing the machines, and will be back at noon."})";
    StartAgreed();
    WaitFor("AppLoadingScreen");
    Order("maintenance", Noon);
    // The same message comes twice while the game loads. It must neither keep the lobby from
    // loading nor get lost with the loading screen.
    Order("maintenance", Noon);
    WaitForLobby();
    Advance(1);
    EXPECT_EQ(Read("UnderMaintenenceOverlay"), "We are polishing the machines, and will be back at noon.");
    Picture("maintenance");

    Order("maintenance", R"({"message": "It will take until one."})");
    Order("maintenance", Noon);
    Advance(1);
    // Four orders with two different texts have arrived by now, and two overlays are expected: a
    // repeated text adds none.
    EXPECT_EQ(std::ranges::count(Scene::Roots(), "UnderMaintenenceOverlay", &SceneObject::Name), 2);
    // The drop forces a new login, which has to clear both overlays before the tile can be tapped.
    Order("drop");
    WaitUntil("the lobby takes taps", [this] { return CanTap("MoonVaultTile"); });
}

// The ban reaches the player in three ways: pushed while a machine is open, as the answer to a
// login, and as the answer when the app logs in again after a drop. Each time the way out leads
// back to the login.
TEST_F(StartJourney, APlayerFromAClosedRegionCanOnlySignOut) {
    EnterLobby();
    Tap("MoonVaultTile");
    WaitUntil("the machine is open", [this] { return CanTap("Spin"); });
    Order("push", R"({"command": "RESTRICTED_REGION"})");
    WaitFor("RegionalBanScreen");
    Advance(0.5);
    Picture("banned");
    Tap("Panel/Restart");
    WaitFor("GuestButton");
    Advance(20, 0.1);
    EXPECT_TRUE(CanTap("GuestButton"));
    EXPECT_FALSE(Find(Notice));
    EXPECT_FALSE(Get<SmartfoxConnectionState>().IsLoggedIn()) << "and does not come back unasked";

    constexpr std::string_view Refusal = R"({"command": "ZONE_LOGIN", "as": "RESTRICTED_REGION"})";
    Order("answer", Refusal);
    Tap("GuestButton");
    Tap("RegionalBanScreen/Panel/Restart");
    Tap("GuestButton");
    WaitFor("AppLoadingScreen");
    Order("answer", Refusal);
    Order("drop");
    Tap("RegionalBanScreen/Panel/Restart");
    Tap("GuestButton"); // from elsewhere: nothing is left of the machine
    WaitForLobby();
    Tap("MoonVaultTile");
    Order("round", R"({"kind": "lose"})");
    Tap("Spin");
    Advance(10);
    // A lost round costs the bet, so a changed balance shows that the spin really reached the
    // server.
    EXPECT_NE(CoinsOnServer(), 1'000'000);
}
