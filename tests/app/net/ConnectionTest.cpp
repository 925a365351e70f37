// The whole app, without its views, plays with a real server on this machine.
#include "app/core/PlayerPrefs.h"
#include "app/core/ProjectContext.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/HourlyBonusDataManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/data/StoreDataManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/requests/RequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/device/Device.h"
#include "server/GameServer.h"
#include "tests/Fixture.h"

#include <thread>

namespace {

using namespace App;

struct ConnectionTest : Tests::WorldTest {
    ConnectionTest() {
        Settings::DeleteEverything();
        Device::SetNetworkReachable(true);
        Assets::AddBundles(Assets::ContentFolder());
    }
    ~ConnectionTest() override { ServerClient::patience = 8; }

    void Start(Server::GameServer& server) {
        app.reset();
        app = std::make_unique<ProjectContext>(HostsConfig{.StaticAssets = server.Address()});
    }
    template <class T>
    T& Get() {
        return app->Services().Resolve<T>();
    }
    // What the server does by itself takes real time, not the game's.
    bool Until(const std::function<bool()>& holds, double frameTime = FrameTime) {
        for (int i = 0; i < 2000 && !holds(); ++i) {
            Frames(1, frameTime);
            if (i > 20) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return holds();
    }
    bool SignIn() {
        return Until([&] { return Get<SmartfoxConnectionState>().IsLoggedIn(); }) && Until([&] { return true; });
    }
    static Json Order(Server::GameServer& server, std::string_view name, std::string_view parameters = "{}") {
        return server.Order(name, Json::Parse(parameters));
    }
    static double Coins(Server::GameServer& server) { return server.Order("players")["players"][0]["Coins"].Number(); }

    Log::Capture log;
    Owner owner;
    std::unique_ptr<ProjectContext> app;
};

}

TEST_F(ConnectionTest, AGuestSignsInAndIsKnownAgain) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log.Text();
    Frames(3);
    EXPECT_EQ(Get<IBalanceManager>().CurrentBalance().Value(), 1'000'000);
    EXPECT_EQ(Get<IMachineDataManager>().Lobbies().Value().size(), 1u);
    EXPECT_TRUE(Get<IUserSettingsDataManager>().MusicEnabled.Value());
    EXPECT_EQ(Get<ISessionSettingsDataManager>().FacebookSignupBonus.Value(), 500'000);
    EXPECT_EQ(Get<IHourlyBonusDataManager>().HourlyBonusIndex.Value(), 0);
    Get<IRequestService>().SendJoinRoomExtensionRequest(101);
    Frames(3);
    EXPECT_EQ(Get<IBetsDataManager>().Bets.Value().size(), 7u);

    Get<IRequestService>().SendExtensionRequest(ServerCommands::CollectHourlyBonus);
    Get<IUserSettingsDataManager>().MusicEnabled.Set(false);
    Frames(3);
    const std::string token = Get<ISessionSettingsDataManager>().AuthToken.Value();
    EXPECT_FALSE(token.empty());

    Start(server);
    ASSERT_TRUE(SignIn()) << log.Text();
    Frames(3);
    EXPECT_EQ(Get<IBalanceManager>().CurrentBalance().Value(), 1'010'000);
    EXPECT_FALSE(Get<IUserSettingsDataManager>().MusicEnabled.Value());
    for (const std::string& secret : {token, Get<ISessionSettingsDataManager>().AuthToken.Value()})
        EXPECT_FALSE(log.Has(secret));
}

TEST_F(ConnectionTest, ComesBackByItselfUnlessTheServerThrowsItOut) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log.Text();
    auto& state = Get<SmartfoxConnectionState>();
    std::string losses;
    state.OnDisconnected.Subscribe(owner, [&](const std::string& reason) { losses += reason + ";"; });
    auto loses = [&](std::string_view order, std::string_view parameters = "{}") {
        Order(server, order, parameters);
        return Until([&] { return !state.IsLoggedIn(); });
    };

    EXPECT_TRUE(loses("drop"));
    EXPECT_TRUE(SignIn()) << log.Text();

    Device::SetNetworkReachable(false);
    EXPECT_TRUE(Until([&] { return !state.IsConnected(); })) << "no network, though nothing was heard of a loss";
    Device::SetNetworkReachable(true);
    EXPECT_TRUE(SignIn()) << log.Text();

    Order(server, "refuse", R"({"seconds": 0.5})");
    EXPECT_TRUE(loses("drop"));
    EXPECT_EQ(state.CurrentConnectionState.Value(), ConnectionState::Disconnected);
    EXPECT_TRUE(SignIn()) << log.Text();

    losses.clear();
    EXPECT_TRUE(loses("kick"));
    EXPECT_EQ(losses, "kick;");
    Advance(30, 0.5);
    EXPECT_EQ(state.CurrentConnectionState.Value(), ConnectionState::Kicked);
    Order(server, "refuse", R"({"seconds": 0.5})"); // the first attempt to come back fails
    Get<SmartFoxServerConnection>().Login();
    EXPECT_TRUE(SignIn()) << log.Text();
}

TEST_F(ConnectionTest, ComesBackFromSilence) {
    ServerClient::patience = 0.4;
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log.Text();
    auto& state = Get<SmartfoxConnectionState>();
    Order(server, "stall", R"({"seconds": 3})");
    EXPECT_TRUE(Until([&] { return !state.IsLoggedIn(); }));
    EXPECT_TRUE(SignIn()) << log.Text();

    Order(server, "unreadable", R"({"count": 2})"); // the answer to the login among them
    Order(server, "drop");
    EXPECT_TRUE(Until([&] { return !state.IsLoggedIn(); }));
    EXPECT_TRUE(SignIn()) << log.Text();
}

TEST_F(ConnectionTest, HoldsRequestsBackWhileAnAccountIsLinked) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log.Text();
    Frames(3);
    std::string heard;
    Get<SmartFoxServerConnection>().OnServerExtensionReceived().Subscribe(
        owner, [&](const ServerClient::Message& news) { heard += news.command + ";"; });
    auto& requests = Get<IRequestService>();
    auto ask = [&](std::string_view answer) {
        if (!answer.empty()) Order(server, "answer", answer);
        heard.clear();
        static int accounts = 0;
        requests.FacebookProviderSignUp(fmt::format("secret-token-{}", ++accounts));
        requests.GetPromoBoxes();
        requests.LeaveRoom();
        Frames(5);
        return heard;
    };
    EXPECT_EQ(ask(R"({"command": "PROVIDER_SIGN_UP", "params": {"action_type": 3}})"),
              "PROVIDER_SIGN_UP;GET_PROMO_BOXES;LEAVE_ROOM;");
    EXPECT_EQ(ask(R"({"command": "PROVIDER_SIGN_UP", "params": {"action_type": 8, "auth_token": "a"}})"),
              "PROVIDER_SIGN_UP;GET_PROMO_BOXES;LEAVE_ROOM;");

    EXPECT_EQ(ask({}), "PROVIDER_SIGN_UP;");
    heard.clear();
    auto& connection = Get<SmartFoxServerConnection>();
    connection.OnLogoutReceived().First().Subscribe(owner, [&] { connection.Login(); });
    connection.Logout();
    Frames(8);
    EXPECT_NE(heard.find("ZONE_LOGIN;"), heard.npos);
    EXPECT_LT(heard.find("ZONE_LOGIN;"), heard.find("GET_PROMO_BOXES;LEAVE_ROOM;")) << heard;

    Order(server, "unreadable");
    EXPECT_EQ(ask({}), "");
    Advance(20, 0.5);
    EXPECT_EQ(heard, "GET_PROMO_BOXES;LEAVE_ROOM;") << "an answer that nobody can read holds nothing back for ever";
    EXPECT_FALSE(log.Has("secret-token"));
}
