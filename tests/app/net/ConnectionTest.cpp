// The whole app, without its views, plays with a real server on this machine.
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/ProjectContext.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/HourlyBonusDataManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/data/StoreDataManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/requests/RequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/ObjectTree.h"
#include "runtime/device/Device.h"
#include "runtime/text/Text.h"
#include "server/core/GameServer.h"
#include "tests/Fixture.h"
#include "tests/server/ServerData.h"

#include <sanitizer/allocator_interface.h>

#include <thread>

namespace {

using namespace App;
using Tests::ServerData, Tests::WelcomeCoins;

// Each test makes its own server, hands it to Start and signs in, after which the app is driven by
// frames and the server by orders. The members go in reverse order, so the app is torn down while
// the log capture and the owner of the test's subscriptions still exist.
struct ConnectionTest : Tests::WorldTest {
    ConnectionTest() {
        // Stored settings outlive an app, so without this a test would begin with what the one
        // before it had stored.
        Settings::DeleteEverything();
        Device::SetNetworkReachable(true);
        Assets::AddBundles(Assets::ContentFolder());
    }
    // The patience is static and some tests shorten it. Putting it back here also covers a test
    // that an ASSERT ends early.
    ~ConnectionTest() override { ServerClient::patience = 8; }

    void Start(Server::GameServer& server) {
        // The assignment alone would build the new app while the old one still lived. Stored
        // settings stay, so a second Start in the same test is a restart by the same player.
        app.reset();
        app = std::make_unique<ProjectContext>(HostsConfig{.StaticAssets = server.Address()});
    }
    template <class T>
    T& Get() {
        return app->Services().Resolve<T>();
    }
    // What the server does by itself takes real time, not the game's.
    bool Until(const std::function<bool()>& holds, double frameTime = FrameTime) {
        // The first 21 rounds run without a pause, so quick answers cost no time. The other 1979
        // sleep 5 ms each, which gives a server with threads of its own about ten real seconds
        // before the wait is given up.
        for (int i = 0; i < 2000 && !holds(); ++i) {
            Frames(1, frameTime);
            if (i > 20) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        // Asked once more, so that a condition met by the very last frame counts.
        return holds();
    }
    // Steps of 0.1 let 2000 frames cover 200 seconds of the game, enough for the app's pauses
    // between attempts to run out. The state is resolved at each check.
    bool SignIn(double frameTime = 0.1) {
        return Until([&] { return Get<SmartfoxConnectionState>().IsLoggedIn(); }, frameTime);
    }
    static Json Order(Server::GameServer& server, std::string_view name, std::string_view parameters = "{}") {
        return server.Order(name, Json::Parse(parameters));
    }
    // Reads the server's own record, so that a test can compare it with what the app believes.
    static double Coins(Server::GameServer& server) { return server.Order("players")["players"][0]["Coins"].Number(); }

    // Optional, so that a test can begin a fresh capture with emplace or do without one.
    std::optional<Log::Capture> log{std::in_place};
    Owner owner;
    std::unique_ptr<ProjectContext> app;
};

}

// Plays two sessions against one server. What the first collects and switches off must be found by
// the second, which starts from nothing but the stored settings and the server's records.
TEST_F(ConnectionTest, AGuestSignsInAndIsKnownAgain) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    Frames(3);
    EXPECT_EQ(Get<IBalanceManager>().CurrentBalance().Value(), WelcomeCoins());
    EXPECT_EQ(Get<IMachineDataManager>().Lobbies().Value().size(), 4u);
    EXPECT_TRUE(Get<IUserSettingsDataManager>().MusicEnabled.Value());
    EXPECT_EQ(Get<ISessionSettingsDataManager>().FacebookSignupBonus.Value(),
              ServerData("economy")["facebookBonus"].Integer());
    EXPECT_EQ(Get<IHourlyBonusDataManager>().HourlyBonusIndex.Value(), 0);
    Get<IRequestService>().SendJoinRoomExtensionRequest(101);
    Frames(3);
    EXPECT_EQ(Get<IBetsDataManager>().Bets.Value().size(), 7u);

    Get<IRequestService>().SendExtensionRequest(ServerCommands::CollectHourlyBonus);
    Get<IRequestService>().SendExtensionRequest(ServerCommands::CollectStoreBonus);
    Get<IRequestService>().SendJoinRoomExtensionRequest(999); // the player would be told that it failed
    Get<IUserSettingsDataManager>().MusicEnabled.Set(false);
    Frames(3);
    const std::string token = Get<ISessionSettingsDataManager>().AuthToken.Value();
    EXPECT_FALSE(token.empty());

    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    Frames(3);
    // The bonus index was 0 in the first session, so the first entry of the hourly coins is the
    // one collected.
    const int64_t hourly = ServerData("hourlybonus")["coins"][0].Integer(),
                  gift = ServerData("store")["bonus"]["coins"].Integer();
    EXPECT_EQ(Get<IBalanceManager>().CurrentBalance().Value(), WelcomeCoins() + hourly + gift);
    EXPECT_FALSE(Get<IUserSettingsDataManager>().MusicEnabled.Value());
    // The token of the first session and the one held now may differ, and neither may appear in
    // the log.
    for (const std::string& secret : {token, Get<ISessionSettingsDataManager>().AuthToken.Value()})
        EXPECT_FALSE(log->Has(secret));
    // The bool becomes 0 or 1, so one error is allowed if the popup's template could not be loaded
    // and none otherwise.
    const int missing = log->Has("Cannot load template \"OopsPopup\""); // still to come
    EXPECT_EQ(log->Count(Log::Level::Error), missing) << log->Text();
}

TEST_F(ConnectionTest, ComesBackByItselfUnlessTheServerThrowsItOut) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    auto& state = Get<SmartfoxConnectionState>();
    std::string losses;
    // Each loss adds its reason and a semicolon, so the text shows how many losses were reported
    // as well as why.
    state.OnDisconnected.Subscribe(owner, [&](const std::string& reason) { losses += reason + ";"; });
    auto loses = [&](std::string_view order, std::string_view parameters = "{}") {
        Order(server, order, parameters);
        return Until([&] { return !state.IsLoggedIn(); });
    };

    EXPECT_TRUE(loses("drop"));
    EXPECT_TRUE(SignIn()) << log->Text();

    // The server does nothing here. The app has to give up the connection because the device
    // reports no network.
    Device::SetNetworkReachable(false);
    EXPECT_TRUE(Until([&] { return !state.IsConnected(); })) << "no network, though nothing was heard of a loss";
    Device::SetNetworkReachable(true);
    EXPECT_TRUE(SignIn()) << log->Text();

    // Ordered before the drop, so that the server is already refusing when the app first tries to
    // return.
    Order(server, "refuse", R"({"seconds": 0.5})");
    EXPECT_TRUE(loses("drop"));
    EXPECT_EQ(state.CurrentConnectionState.Value(), ConnectionState::Disconnected);
    EXPECT_TRUE(SignIn()) << log->Text();

    // The earlier drops have left their reasons here, and the comparison below is for the kick
    // alone.
    losses.clear();
    EXPECT_TRUE(loses("kick"));
    EXPECT_EQ(losses, "kick;");
    // Thirty seconds in half-second steps leave ample time for an attempt to return, yet the state
    // must still be Kicked. Only the explicit Login below ends it.
    Advance(30, 0.5);
    EXPECT_EQ(state.CurrentConnectionState.Value(), ConnectionState::Kicked);
    Order(server, "refuse", R"({"seconds": 0.5})"); // the first attempt to come back fails
    Get<SmartFoxServerConnection>().Login();
    EXPECT_TRUE(SignIn()) << log->Text();
}

// Here the connection is not closed at first; the server just stops answering, and the client must
// conclude the loss from that.
TEST_F(ConnectionTest, ComesBackFromSilence) {
    // Set before the app starts. The stall of 3 seconds below is far longer than this, so the
    // client has to give up before the server wakes.
    ServerClient::patience = 0.4;
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    auto& state = Get<SmartfoxConnectionState>();
    Order(server, "stall", R"({"seconds": 3})");
    EXPECT_TRUE(Until([&] { return !state.IsLoggedIn(); }));
    EXPECT_TRUE(SignIn()) << log->Text();

    Order(server, "unreadable", R"({"count": 2})"); // the answer to the login among them
    Order(server, "drop");
    EXPECT_TRUE(Until([&] { return !state.IsLoggedIn(); }));
    EXPECT_TRUE(SignIn()) << log->Text();
}

TEST_F(ConnectionTest, ASlowServerHasMoreTimeWithEachLogin) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    // Ordered before the drop, so that the first login after it already goes unanswered.
    Order(server, "withhold");
    Order(server, "drop");
    // A fresh capture leaves the first sign-in out of the count. No frame has run since the drop,
    // so the logins that follow it are all in.
    log.emplace();
    Advance(180, 0.5);
    int logins = 0;
    // Moving one character on after each find keeps the same line from being counted twice.
    for (std::size_t at = 0; (at = log->Text().find("ServerConnection.Login()", at)) != std::string::npos; ++at)
        ++logins;
    // One login at once and four more after pauses of 10, 20, 40 and 80 seconds, each twice the
    // last. Another pause of 160 would end at 310, beyond the 180 played.
    EXPECT_EQ(logins, 5) << "after 10, 30, 70 and 150 seconds";
    Order(server, "calm");
    EXPECT_TRUE(SignIn()) << log->Text();
}

// The app sends a name, leaves, and the server's record is changed meanwhile. After the return the
// record must still hold the newer name, so the app may not send its old one again.
TEST_F(ConnectionTest, WhoLeavesAndComesBackFindsWhatWasWrittenElsewhereSince) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    auto& connection = Get<SmartFoxServerConnection>();
    // Asks the server, since it is the server's record that must not be overwritten.
    auto name = [&] { return std::string(server.Order("players")["players"][0]["Name"].Text()); };
    // Runs the same story for a logout and for a kick. After both the test has to call Login
    // itself.
    for (auto& leave :
         std::vector<std::function<void()>>{[&] { connection.Logout(); }, [&] { Order(server, "kick"); }}) {
        Get<IRequestService>().SendExtensionRequest(ServerCommands::EditProfile, KeyValueObject().Put("name", "Zoe"));
        Frames(3);
        EXPECT_EQ(name(), "Zoe");
        Order(server, "change", R"({"Name": "Ann"})");
        leave();
        ASSERT_TRUE(Until([&] { return !Get<SmartfoxConnectionState>().IsLoggedIn(); }));
        Advance(30, 0.5);
        connection.Login();
        ASSERT_TRUE(SignIn()) << log->Text();
        Frames(5);
        EXPECT_EQ(name(), "Ann");
    }
}

TEST_F(ConnectionTest, TheNewestChoiceOfASwitchCountsHoweverTheConnectionIs) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    auto& music = Get<IUserSettingsDataManager>().MusicEnabled;
    auto& connection = Get<SmartfoxConnectionState>().CurrentConnectionState;
    struct Case {
        std::optional<bool> asItIsLost, whileItIsAway, beforeTheLogin;
    };
    // The expected ends are off, on, off, on. Each differs from the one before it, so a choice
    // lost on the way would show. In the third case "on off " must end as off, in the fourth "off
    // on " as on.
    for (auto& chosen : {Case{false, {}, {}}, Case{{}, true, {}}, Case{true, false, {}}, Case{{}, false, true}}) {
        std::string choices;
        auto choose = [&](std::optional<bool> isOn) {
            if (!isOn) return;
            music.Set(*isOn);
            choices += *isOn ? "on " : "off ";
        };
        // Lives for one round only, so that the subscriptions of one case do not choose again in
        // the next.
        Owner whileLost;
        // The wait for Connected starts inside the one for Disconnected. Otherwise it could be met
        // by the connection that is about to be lost.
        connection.FirstEquals(ConnectionState::Disconnected).Subscribe(whileLost, [&] {
            choose(chosen.whileItIsAway);
            connection.FirstEquals(ConnectionState::Connected).Subscribe(whileLost, [&] {
                choose(chosen.beforeTheLogin);
            });
        });
        Order(server, "drop");
        // No frame has run since the order, so the app still takes itself to be connected when
        // this choice is made.
        choose(chosen.asItIsLost);
        ASSERT_TRUE(Until([&] { return !Get<SmartfoxConnectionState>().IsLoggedIn(); }));
        ASSERT_TRUE(SignIn()) << log->Text();
        Frames(5);
        // The last word written is the newest choice, whatever came before it.
        const bool isOn = choices.ends_with("on ");
        EXPECT_EQ(music.Value(), isOn) << choices;
        EXPECT_EQ(Order(server, "players")["players"][0]["Preferences"]["music"].Bool(), isOn) << choices;
    }
}

TEST_F(ConnectionTest, HoldsRequestsBackWhileAnAccountIsLinked) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    Frames(3);
    std::string heard;
    Get<SmartFoxServerConnection>().OnServerExtensionReceived().Subscribe(
        owner, [&](const ServerClient::Message& news) {
            if (news.command != "GET_USER_PROFILE") heard += news.command + ";"; // features ask for it
        });
    auto& requests = Get<IRequestService>();
    // Sets the server's next answer to the sign-up if one is given, then sends the sign-up and two
    // more requests at once. The returned text shows which of them were answered within five
    // frames; a held request is simply absent.
    auto ask = [&](std::string_view answer) {
        if (!answer.empty()) Order(server, "answer", answer);
        heard.clear();
        // Static, so that each call sends a token of its own.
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

    // Without a prepared answer the server replies in its own way, and the two later requests wait
    // for a new login.
    EXPECT_EQ(ask({}), "PROVIDER_SIGN_UP;");
    heard.clear();
    auto& connection = Get<SmartFoxServerConnection>();
    // Logs in as soon as the logout is confirmed, once. The held requests may go out only after
    // the answer to that login.
    connection.OnLogoutReceived().First().Subscribe(owner, [&] { connection.Login(); });
    connection.Logout();
    Frames(8);
    EXPECT_NE(heard.find("ZONE_LOGIN;"), heard.npos);
    EXPECT_LT(heard.find("ZONE_LOGIN;"), heard.find("GET_PROMO_BOXES;LEAVE_ROOM;")) << heard;
    Advance(1); // all that a login brings

    for (auto unclear : {"{}", R"({"action_type": 5, "auth_token": "a"})"}) { // the other is about another provider
        EXPECT_EQ(ask(fmt::format(R"({{"command": "PROVIDER_SIGN_UP", "params": {}}})", unclear)), "PROVIDER_SIGN_UP;");
        // No login follows here, so the requests must be let go by time alone, within these 20
        // seconds.
        Advance(20, 0.5);
        EXPECT_EQ(heard, "PROVIDER_SIGN_UP;GET_PROMO_BOXES;LEAVE_ROOM;") << "held for ever after " << unclear;
    }
    constexpr auto linked = R"({"command": "PROVIDER_SIGN_UP", "params": {"action_type": 5, "auth_token": "a"}})";
    ask(linked);
    Advance(10, 0.5);
    // The second answer comes 10 seconds after the first and the wait counts anew from it. At 20
    // seconds, when the loop above had seen the requests released, they are still held; 10 seconds
    // later they are out.
    Order(server, "push", linked); // a slow answer leaves the login as much time as a quick one
    ASSERT_TRUE(Until([&] { return heard == "PROVIDER_SIGN_UP;PROVIDER_SIGN_UP;"; })) << heard;
    Advance(10, 0.5);
    EXPECT_EQ(heard, "PROVIDER_SIGN_UP;PROVIDER_SIGN_UP;");
    Advance(10, 0.5);
    EXPECT_EQ(heard, "PROVIDER_SIGN_UP;PROVIDER_SIGN_UP;GET_PROMO_BOXES;LEAVE_ROOM;");
    EXPECT_FALSE(log->Has("secret-token"));
}

TEST_F(ConnectionTest, TheServersWordOnMaintenanceCoversTheGame) {
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn()) << log->Text();
    for (auto message : {R"({"message": "Back at noon"})", R"({"message": "Back at one"})"})
        Order(server, "maintenance", message);
    // Joins the text found under each root object, in the order of the roots. The exact comparison
    // below therefore shows that the second message neither replaces the first nor comes before
    // it.
    auto shown = [] {
        std::string texts;
        for (SceneObject* object : ObjectTree::Get().Roots())
            if (auto* text = object->GetInChildren<Text>()) texts += text->GetText() + ";";
        return texts;
    };
    EXPECT_TRUE(Until([&] { return shown() == "Back at noon;Back at one;"; })) << shown();
}

// An hour of play on the worst of networks.
TEST_F(ConnectionTest, SurvivesTwoHundredFaultsAnHour) {
    constexpr int FaultCount = 200;
    // This FrameTime hides the one of the fixture. With 3600 seconds, steps of 1 and 200 faults,
    // the inner loop runs 18 frames for each fault.
    constexpr double FrameTime = 1, Hour = 3600;
    ServerClient::patience = 0.2;
    log.reset(); // it would grow
    // The destructor restores the level even when an ASSERT leaves the test. Declared before the
    // server, it also keeps the log quiet while the server is taken down.
    struct Quiet {
        Quiet() { Log::SetLevel(Log::Level::Error); }
        ~Quiet() { Log::SetLevel(Log::Level::Info); }
    } quiet;
    Server::GameServer server;
    Start(server);
    ASSERT_TRUE(SignIn());
    auto& state = Get<SmartfoxConnectionState>();
    auto& requests = Get<IRequestService>();

    // Each question has its number, and the answer repeats it.
    int asked = 0, lastAnswer = 0, answers = 0, repeated = 0, outOfOrder = 0, twice = 0;
    // The numbers asked only rise, so an equal one means an answer delivered again and a smaller
    // one an answer that was overtaken.
    Get<IResponseService<PopupsResponse>>().OnReceived().Subscribe(owner, [&](const PopupsResponse& answer) {
        const int number = std::stoi(answer.Trigger);
        if (number == lastAnswer) ++repeated;
        if (number < lastAnswer) ++outOfOrder;
        lastAnswer = number;
        ++answers;
    });

    std::size_t memory = 0;
    for (int fault = 0; fault < FaultCount; ++fault) {
        // Eight kinds of fault take turns, so each comes 25 times.
        switch (fault % 8) {
        case 0:
            Order(server, "drop");
            break;
        case 1:
            Order(server, "lose");
            break;
        case 2:
            Order(server, "unreadable");
            break;
        case 3:
            Order(server, "kick");
            break;
        case 4:
            // The total is an object instead of a number. The balances compared after each fault
            // show that such an answer does no lasting harm.
            Order(server, "answer", R"({"command": "COLLECT_STORE_BONUS", "params": {"totalCoins": {}}})");
            break;
        case 5:
            // The question is sent before the app can have noticed the drop.
            Order(server, "drop"), requests.SendGetPopupsRequest(std::to_string(++asked));
            break;
        case 6:
            Order(server, "refuse", R"({"seconds": 0.05})"), Order(server, "drop");
            break;
        case 7:
            Order(server, "stall", R"({"seconds": 1})");
            break;
        }
        Order(server, "skip", R"({"seconds": 14400})"); // so that there is a bonus to collect
        // In 18 frames six questions are sent, at frames 2, 5, 8, 11, 14 and 17, and the store
        // bonus is asked for three times, at 1, 7 and 13.
        for (int frame = 0; frame < Hour / FrameTime / FaultCount; ++frame) {
            Frames(1, FrameTime);
            if (frame % 3 == 2) requests.SendGetPopupsRequest(std::to_string(++asked));
            if (frame % 6 == 1) requests.SendExtensionRequest(ServerCommands::CollectStoreBonus);
        }
        // Of the faults above, the kick is the one after which the app stays away until told to
        // log in.
        if (state.CurrentConnectionState.Value() == ConnectionState::Kicked) Get<SmartFoxServerConnection>().Login();
        ASSERT_TRUE(SignIn()) << "after fault " << fault;
        Frames(3);
        ASSERT_EQ(Get<IBalanceManager>().CurrentBalance().Value(), Coins(server)) << "after fault " << fault;
        // Measured after a quarter of the faults, when what is allocated once should be in place.
        // The 149 faults that follow may add less than 500,000 bytes in all, some 3,350 each.
        if (fault == FaultCount / 4) memory = __sanitizer_get_current_allocated_bytes();
    }
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), memory + 500'000);
    EXPECT_EQ(outOfOrder, 0);
    EXPECT_LE(repeated, twice);
    // A question may be lost with its connection. Of 1225 asked, six for each fault and 25 with
    // the drops, more than 612 must be answered.
    EXPECT_GT(answers, asked / 2);
    const int64_t gift = ServerData("store")["bonus"]["coins"].Integer();
    // The server's clock is moved on once for each fault, so up to 200 gifts can be had, and the
    // coins must exceed what 100 of them bring.
    EXPECT_GT(Coins(server), WelcomeCoins() + gift * FaultCount / 2) << "most of the gifts have come";
}
