#include "server/core/GameServer.h"
#include "runtime/net/Http.h"
#include "runtime/net/ServerClient.h"
#include "tests/Fixture.h"

#include <filesystem>

using namespace Runtime;
using Server::GameServer;

namespace {

class GameServerTest : public Tests::WorldTest {
protected:
    // A player's end of the wire, with all that it was told.
    struct Guest {
        ServerClient client;
        Owner owner;
        std::vector<std::pair<std::string, Json>> heard;
        std::string lost, refused;

        JsonView Last(std::string_view command) const {
            for (std::size_t i = heard.size(); i-- > 0;)
                if (heard[i].first == command) return heard[i].second;
            return {};
        }
        std::string Commands() {
            std::string commands;
            for (auto& [command, answer] : std::exchange(heard, {}))
                commands += (commands.empty() ? "" : " ") + command;
            return commands;
        }
    };

    std::unique_ptr<Guest> SignIn(GameServer& server, KeyValueObject proof, std::string_view zone = "Lumaveil") {
        auto guest = std::make_unique<Guest>();
        Guest& heard = *guest;
        heard.client.OnMessage().Subscribe(heard.owner, [&heard](const ServerClient::Message& message) {
            heard.heard.emplace_back(message.command, message.parameters.Read().ToJson());
        });
        heard.client.OnLost().Subscribe(heard.owner, [&heard](const std::string& reason) { heard.lost = reason; });
        heard.client.OnLoginError().Subscribe(heard.owner, [&heard](const std::string& why) { heard.refused = why; });
        heard.client.Connect("127.0.0.1", server.Port());
        Frames();
        heard.client.Login(zone, std::move(proof));
        Frames(2);
        return guest;
    }
    std::unique_ptr<Guest> SignIn(GameServer& server, std::string_view device) {
        return SignIn(server, KeyValueObject().Put("device_id", device));
    }
    JsonView Ask(Guest& guest, std::string_view command, KeyValueObject parameters = {}) {
        guest.heard.clear();
        guest.client.Send(command, std::move(parameters));
        Frames(2);
        return guest.Last(command);
    }
    // News that come unasked take their time.
    void Until(const std::function<bool()>& holds) {
        for (int i = 0; i < 500 && !holds(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            Frames();
        }
    }
    JsonView Hear(Guest& guest, std::string_view command) {
        Until([&] { return guest.Last(command).Exists(); });
        return guest.Last(command);
    }
    static int64_t Coins(GameServer& server, std::size_t player = 0) {
        return server.Order("players")["players"][player]["Coins"].Integer();
    }
};

}

TEST_F(GameServerTest, SignsPlayersInAndKnowsThemAgain) {
    const std::string file = (std::filesystem::temp_directory_path() / fmt::format("players-{}", getpid())).string();
    {
        GameServer server({.database = file});
        auto guest = SignIn(server, "phone");
        EXPECT_EQ(guest->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 1'000'000);
        EXPECT_EQ(guest->Commands(), "ZONE_LOGIN GET_TUTORIALS");
        guest->client.Send("UPDATE_USER_PREFERENCES", KeyValueObject().Put("sound", false).Put("admin", true));
        server.Order("change", Json::Parse(R"({"Coins": 777})"));
        Frames();
    }
    GameServer server({.database = file});
    auto again = SignIn(server, "phone"), other = SignIn(server, "tablet");
    EXPECT_EQ(again->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 777);
    EXPECT_FALSE(again->Last("ZONE_LOGIN")["preferences"]["sound"].Bool(true));
    EXPECT_FALSE(again->Last("ZONE_LOGIN")["preferences"]["admin"].Exists());
    EXPECT_EQ(other->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 1'000'000);

    EXPECT_NE(SignIn(server, KeyValueObject())->refused, "") << "nobody";
    EXPECT_NE(SignIn(server, KeyValueObject().Put("device_id", "phone"), "Bank")->refused, "");
    EXPECT_EQ(again->lost, "");
    auto elsewhere = SignIn(server, "phone");
    Until([&] { return !again->client.IsConnected(); });
    EXPECT_EQ(again->lost, "kick") << "one place at a time";
    std::filesystem::remove(file);
}

TEST_F(GameServerTest, LinksAndMergesAccounts) {
    GameServer server;
    const auto token = KeyValueObject().Put("fb_token", "secret");
    auto first = SignIn(server, "phone");
    EXPECT_FALSE(Ask(*first, "PROVIDER_CHECK", token)["is_exist"].Bool(true));
    EXPECT_EQ(Ask(*first, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 1);
    EXPECT_EQ(Ask(*first, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 8);
    EXPECT_EQ(Ask(*first, "PROVIDER_SIGN_UP")["action_type"].Integer(), 3);
    first.reset();

    auto second = SignIn(server, "tablet");
    EXPECT_TRUE(Ask(*second, "PROVIDER_CHECK", token)["is_exist"].Bool());
    EXPECT_EQ(Ask(*second, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 2);
    for (auto& proof : {token, KeyValueObject().Put("device_id", "phone"), KeyValueObject().Put("device_id", "tablet")})
        EXPECT_EQ(SignIn(server, proof)->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 2'500'000);
}

TEST_F(GameServerTest, PaysEachBonusOnce) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    EXPECT_EQ(Ask(*guest, "COLLECT_HOURLY_BONUS")["coinBonus"].Integer(), 10'000);
    EXPECT_EQ(Ask(*guest, "COLLECT_HOURLY_BONUS")["coinBonus"].Integer(-1), 0);
    EXPECT_GT(guest->Last("COLLECT_HOURLY_BONUS")["timeToNextBonus"].Integer(), 3590);
    EXPECT_EQ(guest->Last("COLLECT_HOURLY_BONUS")["hb_count"].Integer(), 1);
    server.Order("skip", Json::Parse(R"({"seconds": 3600})"));
    EXPECT_EQ(Ask(*guest, "COLLECT_HOURLY_BONUS")["coinBonus"].Integer(), 15'000);
    EXPECT_EQ(Ask(*guest, "COLLECT_STORE_BONUS")["totalCoins"].Integer(), 1'075'000);
    EXPECT_EQ(Ask(*guest, "COLLECT_STORE_BONUS")["totalCoins"].Integer(), 1'075'000);
    EXPECT_FALSE(Ask(*guest, "COLLECT_BONUS", KeyValueObject().Put("key", "made up"))["success"].Bool(true));
    EXPECT_EQ(Coins(server), 1'075'000);
}

TEST_F(GameServerTest, SpinsInTheRoomOfAMachine) {
    GameServer server;
    auto guest = SignIn(server, "phone"), other = SignIn(server, "tablet");
    auto spin = [&](int64_t bet) {
        return Ask(*guest, "SES_SPIN", KeyValueObject().Put("bet", bet).Put("slotId", 101));
    };
    auto end = [&](std::string_view round) { server.Order("round", Json::Parse(round)); };
    EXPECT_TRUE(spin(1000)["error"].Exists()) << "sits nowhere";
    EXPECT_FALSE(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 999))["m_info"].Exists());
    EXPECT_FALSE(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 103))["m_info"].Exists()) << "locked";

    Ask(*other, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    JsonView joined = Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    EXPECT_EQ(joined["seat"].Integer(), 1);
    EXPECT_EQ(joined["m_info"]["recommendedBet"].Integer(), 1000);
    EXPECT_EQ(Hear(*other, "ENTER_EXIT")["seat"].Integer(), 1);
    EXPECT_EQ(Ask(*guest, "ROOM_STATUS")["players"].Count(), 2u);

    EXPECT_TRUE(spin(1234)["error"].Exists()) << "no such bet";
    EXPECT_TRUE(spin(-1000)["error"].Exists());
    EXPECT_EQ(Coins(server), 1'000'000);
    end(R"({"result": {"games": []}, "win": 5000})");
    EXPECT_EQ(spin(1000)["newBalance"].Integer(), 1'004'000);
    EXPECT_FALSE(guest->Last("SES_SPIN")["error"].Exists());
    EXPECT_EQ(guest->Last("SES_SPIN")["rawSesData"].Text(), R"({"games":[]})");
    EXPECT_EQ(Hear(*other, "PLAYER_SPIN")["win"].Integer(), 5000);

    // A held win survives the player, and is paid once.
    end(R"({"result": {}, "win": 100000, "held": true})");
    EXPECT_EQ(spin(1000)["newBalance"].Integer(), 1'003'000);
    guest = SignIn(server, "phone");
    EXPECT_EQ(guest->Last("ZONE_LOGIN")["room"]["slotId"].Integer(), 101);
    EXPECT_EQ(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101))["recovery_data"]["total_won"].Integer(),
              100'000);
    for (int i = 0; i < 2; ++i)
        Ask(*guest, "COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", "MoonVault"));
    EXPECT_EQ(Ask(*guest, "GET_USER_PROFILE")["cash"].Integer(), 1'103'000);

    server.Order("levelUp");
    EXPECT_EQ(Hear(*guest, "LVL_UP")["lvlUp"].Integer(), 2);
    EXPECT_EQ(Hear(*guest, "PARSE_XP_UPDATE")["xp_percentage"].Integer(-1), 0);
    other->heard.clear();
    EXPECT_TRUE(Ask(*guest, "LEAVE_ROOM")["ok"].Bool());
    EXPECT_EQ(Hear(*other, "ENTER_EXIT")["action"].Integer(), 1);
}

TEST_F(GameServerTest, PlaysWhatTheMachineDefines) {
    GameServer server({.seed = 5});
    auto guest = SignIn(server, "phone");
    EXPECT_FALSE(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101))["slot_config"].Text().empty());
    int64_t coins = Coins(server);
    struct Case {
        std::string_view kind;
        int winType; // -1: any
    };
    for (auto& [kind, winType] : {Case{"", -1}, Case{"", -1}, Case{"lose", 0}, Case{"small", 1}, Case{"medium", 2},
                                  Case{"big", 3}, Case{"mega", 4}, Case{"legendary", 5}, Case{"free_spins", -1}}) {
        SCOPED_TRACE(kind);
        if (!kind.empty()) server.Order("round", Json::Parse(fmt::format(R"({{"kind": "{}"}})", kind)));
        JsonView answer = Ask(*guest, "SES_SPIN", KeyValueObject().Put("bet", int64_t(1000)).Put("slotId", 101));
        const Json result = Json::Parse(answer["rawSesData"].Text());
        const int64_t win = result["total_coins_won"].Integer(-1);
        const bool isHeld = result["game_results"].Count() > 1;
        EXPECT_EQ(answer["ready_to_collect"].Bool(), isHeld);
        if (winType >= 0) EXPECT_EQ(answer["winType"].Integer(), winType);
        coins += win - 1000;
        EXPECT_EQ(Coins(server), isHeld ? coins - win : coins);
        if (isHeld) Ask(*guest, "COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", "MoonVault"));
        EXPECT_EQ(Coins(server), coins);
    }
}

TEST_F(GameServerTest, FailsAsOrdered) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    guest->Commands();
    auto order = [&](std::string_view name, std::string_view parameters = "{}") {
        server.Order(name, Json::Parse(parameters));
        guest->client.Send("GET_RATE_US_BONUS");
        Frames(2);
    };
    order("twice");
    EXPECT_EQ(guest->Commands(), "GET_RATE_US_BONUS GET_RATE_US_BONUS");
    order("unreadable");
    EXPECT_EQ(guest->Commands(), "");
    order("answer", R"({"command": "GET_RATE_US_BONUS", "params": {"rate_us_bonus": "none"}})");
    EXPECT_EQ(guest->Last("GET_RATE_US_BONUS")["rate_us_bonus"].Text(), "none");
    guest->Commands();
    order("maintenance");
    EXPECT_EQ(guest->Commands(), "SEND_UM_STATUS GET_RATE_US_BONUS");
    order("lose");
    EXPECT_EQ(guest->Commands(), "");
    EXPECT_NE(guest->lost, "");
    for (auto [name, reason] : {std::pair{"kick", "kick"}, std::pair{"drop", ""}}) {
        guest = SignIn(server, "phone");
        server.Order(name);
        Until([&] { return !guest->client.IsConnected(); });
        EXPECT_FALSE(guest->client.IsConnected()) << name;
        if (*reason) EXPECT_EQ(guest->lost, reason);
    }
    EXPECT_THROW(server.Order("dance"), std::invalid_argument);
}

TEST_F(GameServerTest, HandsOutItsFilesOnly) {
    GameServer server;
    Owner owner;
    auto get = [&](std::string_view path) {
        auto text = Http::Get(owner, server.Address() + std::string(path));
        Frames(2);
        return text.HasValue() ? text.Value() : "";
    };
    const std::string own = Json::Parse(get("/configs/global_config.txt"))["lumaveil"].Text().data();
    EXPECT_TRUE(own.starts_with(server.Address()));
    const Json config = Json::Parse(get(own.substr(server.Address().size())));
    EXPECT_EQ(config["SmartfoxPortMobile"].Integer(), server.Port());
    EXPECT_EQ(get("/ip"), "127.0.0.1");
    for (auto path : {"/", "/configs", "/nothing.txt", "/%2e%2e/economy.json", "/configs/..%2f..%2f..%2feconomy.json",
                      "//etc/passwd", "/control/players%"})
        EXPECT_EQ(get(path), "") << path;
    EXPECT_EQ(Json::Parse(get("/control/players"))["players"].Count(), 0u);
}
