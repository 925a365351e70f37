// What the app makes of the services that phones offer.
#include "app/core/log/CrashReportService.h"
#include "app/core/platform/AnalyticsService.h"
#include "app/core/platform/AppReviewService.h"
#include "app/core/platform/PermissionsManager.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/device/Device.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/draw/Window.h"
#include "tests/Fixture.h"

namespace {

using namespace App;

// The fixture itself stands in for both ways of sending, so requests and events land in one string
// in the order they were sent, with a semicolon after each.
struct PlatformServicesTest : Tests::WorldTest, IRequestService, IBIManager {
    PlatformServicesTest() {
        // Stored settings outlive a test, so they are wiped before any service can read them.
        Settings::DeleteEverything();
        container.BindInstance<IRequestService>(*this);
        container.BindInstance<IBIManager>(*this);
        container.BindInstance(state);
        container.Bind<PermissionsManager>();
        container.Bind<AnalyticsService>();
        container.Bind<AppReviewService>();
        container.Bind<CrashReportService>();
    }
    void SendExtensionRequest(std::string_view command, KeyValueObject parameters) override {
        sent += fmt::format("{} {};", command, parameters.ToJson().View().Write());
    }
    void SendBIEvent(std::string_view action, std::string_view, std::string_view meta, TriggerType, bool) override {
        sent += fmt::format("{} {};", action, meta);
    }
    // Taking empties the string, so an expectation sees only what was sent since the last one.
    std::string TakeSent() { return std::exchange(sent, {}); }
    static void ComeBackToTheGame() {
        WindowEvent event{};
        for (auto kind : {WindowEvent::Kind::FocusLost, WindowEvent::Kind::FocusGained}) {
            event.kind = kind;
            Device::Handle(event);
        }
    }

    static constexpr std::string_view
        Allowed = R"(UPDATE_CUSTOM_PARAM {"custom_param":"isNotificationsOn","custom_value":true};)",
        Denied = R"(UPDATE_CUSTOM_PARAM {"custom_param":"isNotificationsOn","custom_value":false};)";

    std::string sent;
    SmartfoxConnectionState state;
    Container container;
    // It is optional so that a test can replace it halfway and go on with an empty log.
    std::optional<Log::Capture> log{std::in_place};
};

}

TEST_F(PlatformServicesTest, TheServerKnowsWhetherPlayersWantNotifications) {
    // The stored answer is out of step with the platform on purpose: the start has to correct it
    // to false, and the message has to wait until somebody is logged in.
    PlayerPrefsHelper::Set(PlayerPrefsKey::NotificationsPermissionsAllowed, true);
    container.Start(); // meanwhile they were switched off in the system's settings
    Frames(3);
    EXPECT_FALSE(PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::NotificationsPermissionsAllowed));
    EXPECT_EQ(TakeSent(), "") << "nobody is logged in";
    state.LoginState.Set(LoginState::LoggedIn);
    Frames(3);
    EXPECT_EQ(TakeSent(), Denied);

    PlatformScript::AllowNotifications(true);
    ComeBackToTheGame();
    // The second return finds nothing changed, so a single message is expected for both.
    ComeBackToTheGame();
    EXPECT_EQ(TakeSent(), Allowed);

    auto& permissions = container.Resolve<PermissionsManager>();
    auto& platform = PlatformScript::Get();
    int visits = 0;
    platform.onSettingsPage = [&] { ++visits; };
    platform.agreesToNotifications = false;
    // The first two refusals are reported to the server. The third request sends nothing and opens
    // the settings page instead, hence one visit in all.
    for (std::string_view tells : {Denied, Denied, std::string_view()}) {
        permissions.AskForNotificationPermissionFromPopup();
        Advance(1);
        EXPECT_EQ(TakeSent(), tells);
    }
    EXPECT_EQ(visits, 1) << "the third time";
}

TEST_F(PlatformServicesTest, TheReviewFormOpensOnceItIsPrepared) {
    auto& reviews = container.Resolve<AppReviewService>();
    auto isShown = [&] { return log->Has("review showing"); };
    // Asked for before anything is prepared, the form only waits, and the preparation a second
    // later replaces that wait. It therefore takes a second request to show it.
    reviews.DisplayReviewForm();
    Advance(1);
    reviews.PrepareReview(); // takes the place of the wait
    Advance(2);
    EXPECT_FALSE(isShown()) << log->Text();
    reviews.DisplayReviewForm();
    Advance(2);
    EXPECT_TRUE(isShown()) << log->Text();

    // The log still holds the form shown above, which would make the last check fail.
    log.emplace();
    reviews.PrepareReview();
    reviews.DisplayReviewForm();
    // One single frame of 130 seconds passes between the request and the form, as when the app was
    // in the background, and the form is given up.
    Frames(1, 130);
    Advance(2);
    EXPECT_FALSE(isShown()) << "the player was away: " << log->Text();
}

TEST_F(PlatformServicesTest, AnalyticsStartAndHearOfExceptions) {
    container.Start();
    // The two looks, at 0.9 s and 1.9 s, show that collecting begins with a delay and not at the
    // start itself.
    Advance(0.9);
    EXPECT_FALSE(PlatformScript::Get().collectsAnalytics);
    Advance(1);
    EXPECT_TRUE(PlatformScript::Get().collectsAnalytics);

    auto& crashes = container.Resolve<CrashReportService>();
    crashes.LogErrorCallback("slow", "here", CrashReportService::LogType::Warning);
    crashes.LogErrorCallback("broken", "here", CrashReportService::LogType::Exception);
    // The exact match also proves that the warning was not sent.
    EXPECT_EQ(sent, R"(CrashedEvent {"message":"broken","trace":"here","type":4};)");
    // An empty trace is filled in with one that ends in a line break. The text of the first
    // exception is still in the string, so only its end is compared.
    crashes.LogErrorCallback("broken", "", CrashReportService::LogType::Exception);
    EXPECT_TRUE(sent.ends_with(R"(\n","type":4};)")) << sent;
}
