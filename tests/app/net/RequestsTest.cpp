/*
 * Checks what the client sends and how it logs in: the parameters of requests, those of the login,
 * and the connection when it is refused, comes late or waits for a token. The request test needs
 * no server, since Requests records command and parameters as text. The login tests run the
 * connection classes against a GameServer owned by the fixture. There Configure has to announce
 * the address before a connection can come about, and Frames lets it proceed.
 */
#include "app/core/config/ClientsManager.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/session/SessionModel.h"
#include "app/net/accounts/IFacebookService.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/device/Device.h"
#include "server/core/GameServer.h"
#include "tests/Fixture.h"
#include "tests/app/ui/NoViews.h"

#include <thread>

namespace {

using namespace App;

// The kinds of numbers matter on the wire: 5 is a 32-bit one, 5L a 64-bit one.
std::string Describe(const KeyValueObject& parameters) {
    // Each value goes alone into a KeyValueObject to be written as JSON, which quotes strings and
    // writes lists as [3,1]. JSON does not tell the two integer kinds apart, so the L is added
    // from the type held in the variant: bet=5L, but slotId=7.
    std::string text;
    for (auto& [key, value] : parameters.Entries())
        text +=
            fmt::format("{}{}={}{}", text.empty() ? "" : " ", key, KeyValueObject().Put("", value).ToJson()[""].Write(),
                        std::holds_alternative<int64_t>(value.value) ? "L" : "");
    return text;
}

struct Requests : IRequestService {
    void SendExtensionRequest(std::string_view command, KeyValueObject parameters) override {
        // The request methods called in the test end up here, so it is their own code that is
        // tested. Without parameters the space after the command stays, as in "ROOM_KEEP_ALIVE ".
        sent += (sent.empty() ? "" : "; ") + std::string(command) + " " + Describe(parameters);
    }
    std::string sent;
};

struct Facebook : IFacebookService {
    std::string Token() const override { return token; }
    void Login(FacebookLoginHandler, FacebookLoginHandler) override {}
    void Logout() override {}
    void GetEmail(std::function<void(const std::string&)>) override {}
    void LogAppEvent(const AnalyticsEvent&) override {}
    void RequestLogout(bool) override {}
    std::string token;
};

}

TEST(RequestsTest, LeaveOutWhatIsNotSaidAndKeepTheWiresKinds) {
    Requests requests;
    struct Case {
        std::function<void()> does;
        std::string_view sends;
    };
    // Zero is not treated alike everywhere: bet, choiseIndex and balance are sent as 0 when given,
    // while the 0 passed to SendWabWtbDhData or SendRoyalChestsGetChestByType leaves its parameter
    // out. An optional argument that is not given, such as the last one of the first spin, sends
    // no parameter either.
    for (auto& [does, sends] : {
             Case{[&] { requests.SpinNewEngine("MoonVault", 5, "Reg", 7); },
                  R"(SES_SPIN bet=5L slotMachine="MoonVault" spinType="Reg" slotId=7)"},
             Case{[&] { requests.SpinNewEngine("MoonVault", 0, "Reg", 7, 0); },
                  R"(SES_SPIN bet=0L slotMachine="MoonVault" spinType="Reg" slotId=7 choiseIndex=0)"},
             Case{[&] { requests.SendJoinRoomExtensionRequest(7); }, "JOIN_ROOM slotId=7"},
             Case{[&] { requests.SendJoinRoomExtensionRequest(7, "m"); },
                  R"(JOIN_ROOM slotId=7 inbox_scheduler_id="m")"},
             Case{[&] { requests.SendRoomKeepAlive(); }, "ROOM_KEEP_ALIVE "},
             Case{[&] {
                      requests.GetPopupsByIds(std::array{3, 1});
                  },
                  "GET_POPUPS ids=[3,1]"},
             Case{[&] { requests.SendGetPopupsRequest(4); }, R"(GET_POPUPS trigger="popup_id_only" id=4)"},
             Case{[&] { requests.SendGetPopupsRequest("app_open_lobby"); }, R"(GET_POPUPS trigger="app_open_lobby")"},
             Case{[&] { requests.SendGetScratchCardsRequest(); }, "GET_SCRATCH_CARDS "},
             Case{[&] { requests.SendGetScratchCardsRequest(""); }, R"(GET_SCRATCH_CARDS uuid="")"},
             Case{[&] { requests.SendRoyalChestsFinishTimer(""); }, ""},
             Case{[&] { requests.SendRoyalChestsGetChestByType(2, 0, 60); },
                  "GET_ROYAL_CHEST_BY_TYPE type=2 time_left=60L"},
             Case{[&] { requests.SendEditUserDataRequest({}, {}, {}); }, "EDIT_USER_DATA "},
             Case{[&] { requests.SendEditUserDataRequest(3, {}, 0); }, "EDIT_USER_DATA level=3L balance=0L"},
             Case{[&] { requests.SendWabWtbDhData(1, 0, 2); }, "CHANGE_BUCKET wab_bucket=1 deposit_bucket=2"},
             Case{[&] { requests.RequestProviderEnter("evolution"); },
                  R"(ENTER_EXIT_PROVIDER provider="evolution" status="ENTER")"},
         }) {
        // Requests appends, so without this the second case would be compared with both texts
        // joined by "; ".
        requests.sent.clear();
        does();
        EXPECT_EQ(requests.sent, sends);
    }
}

class LoginTest : public Tests::WorldTest {
protected:
    struct Popups : Tests::NoPopups {
        void ShowPopup(std::string_view popup, std::shared_ptr<PopupSettings> settings) override {
            shown = popup;
            // The cast gives null for settings of another type, so checking generic also checks
            // the kind of popup.
            generic = std::dynamic_pointer_cast<GenericPopupSettings>(settings);
        }
        std::string shown;
        std::shared_ptr<GenericPopupSettings> generic;
    };

    LoginTest() {
        // Settings and the device are reached through static calls and not through the container,
        // so a new container alone would not reset them.
        Settings::DeleteEverything();
        Device::SetNetworkReachable(true);
        container.BindInstance(popups).As<IPopupManager>();
        container.BindInstance(facebook).As<IFacebookService>();
        container.BindInstance(clients);
        container.Bind<SessionModel>();
        container.Bind<SmartfoxConnectionState>();
        container.Bind<SmartFoxLoginHandler>();
        container.Bind<ServerEnvironmentInfo>();
        container.Bind<SmartFoxServerConnection>();
    }
    void Configure(std::string zone) {
        ClientRemoteConfig config;
        config.SmartfoxProductionAddress = "127.0.0.1";
        config.SmartfoxDevAddress = "dev.example";
        config.SmartfoxPortMobile = server.Port();
        config.SmartfoxZone = std::move(zone);
        // The configuration has to be in place before IsReady turns true, since that is what the
        // connection waits for: in the test with the refusing server nothing else asks it to
        // connect.
        clients.Current = std::make_shared<const ClientRemoteConfig>(config);
        clients.IsReady.Set(true);
    }
    std::string Parameters() {
        std::string keys;
        const KeyValueObject parameters = container.Resolve<SmartFoxLoginHandler>().CreateLoginParams();
        for (auto& [key, value] : parameters.Entries())
            keys += key + " ";
        return keys;
    }

    // Members are destroyed in reverse order, so the container goes before the server and the
    // instances that were bound into it.
    Server::GameServer server;
    Popups popups;
    Facebook facebook;
    IClientsManager clients;
    Container container;
};

TEST_F(LoginTest, ThePlayerHearsWhyTheServerRefusesAndTriesAgain) {
    container.Start();
    Frames(5);
    auto& connection = container.Resolve<SmartFoxServerConnection>();
    connection.Login(); // nobody knows yet where
    Configure("Bank");
    Frames(5);
    EXPECT_EQ(popups.shown, "GenericPopup");
    ASSERT_TRUE(popups.generic);
    EXPECT_EQ(popups.generic->Title, "GENERAL ERROR");
    EXPECT_EQ(popups.generic->Content, "There is no zone called Bank.");
    EXPECT_EQ(connection.UserId(), 0);
    Configure("Lumaveil");
    // The handler tries again with the configuration of this moment, so the zone set just before
    // is the one that counts.
    popups.generic->OkButtonClickHandler();
    Frames(2);
    EXPECT_NE(connection.UserId(), 0);
}

TEST_F(LoginTest, AServerThatIsNotThereAtFirstIsTriedAgain) {
    container.Start();
    server.Order("refuse", Json::Parse(R"({"seconds": 0.3})"));
    Configure("Lumaveil");
    Frames(5);
    auto& state = container.Resolve<SmartfoxConnectionState>();
    EXPECT_EQ(state.CurrentConnectionState.Value(), ConnectionState::None);
    // At most 200 rounds of 10 ms, which is two seconds of sleep against 0.3 seconds of refusal.
    // The loop ends at the first sight of a connection, so a quick one costs no extra time.
    for (int i = 0; i < 200 && !state.IsConnected(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Frames(1, 0.1);
    }
    EXPECT_TRUE(state.IsConnected());
}

TEST_F(LoginTest, LinkedPlayersSignInWithTheirToken) {
    // Lists the names in the order of the entries, each followed by a space as Parameters writes
    // them, so a change of order fails the test too.
    constexpr std::string_view Always = "device_id app_version os_type client_ip os_version model lang ref time_zone "
                                        "onesignal_id appsflyer_id imei ";
    EXPECT_EQ(Parameters(), std::string(Always) + "advertising_id fresh_login ");
    Settings::Plain().SetText("link_source", "friend");
    container.Resolve<SessionModel>().AppleToken = "secret";
    facebook.token = "secret"; // of somebody who does not play with it
    // A Facebook token alone is not enough: fb_token stays out until LoggedToFacebook is set
    // below. The customer_name comes along with the Apple token.
    EXPECT_EQ(Parameters(), std::string(Always) + "link_source apple_token customer_name advertising_id fresh_login ");

    PlayerPrefsHelper::Set(PlayerPrefsKey::LoggedToFacebook, true);
    facebook.token.clear();
    container.Start();
    Configure("Lumaveil");
    Frames(30);
    auto& state = container.Resolve<SmartfoxConnectionState>();
    EXPECT_FALSE(state.IsConnected()) << "there is no token yet";
    // The token was all that held the login back: once it is there, a few frames are enough and
    // nobody has to call Login.
    facebook.token = "secret";
    Frames(5);
    EXPECT_TRUE(state.IsConnected());
    EXPECT_EQ(Parameters(),
              std::string(Always) + "link_source fb_token apple_token customer_name advertising_id fresh_login ");

    auto& environment = container.Resolve<ServerEnvironmentInfo>();
    environment.ConnectToEnvironment(eServerEnvironment::Dev);
    EXPECT_EQ(environment.CurrentEnvironmentAddress().Value(), "dev.example");
    EXPECT_TRUE(state.IsConnected()) << "it counts from the next connection on";
    // A number outside the enum is answered with an exception, not with the address of some other
    // environment.
    EXPECT_THROW(environment.GetServerUrlByEnvironment(eServerEnvironment(7)), std::invalid_argument);
}
