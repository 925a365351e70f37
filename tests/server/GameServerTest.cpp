/*
 * Runs whole game servers inside the test's own process and talks to them over real connections.
 * Most tests sign players in with the fixture's client, bring the game into a state with Order(),
 * and compare the answers that Ask() returns or that Last() finds among those heard. RawClient
 * speaks to the socket itself, for requests that a proper client would not send and for silence.
 * What must outlive a server is tested by starting another one on the same database. Since server
 * and test are one process, limits on files and the measured processor time hold for both.
 */
#include "runtime/data/ServerMessages.h"
#include "runtime/net/Http.h"
#include "tests/FilesWith.h"
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

#include <arpa/inet.h>
#include <sys/resource.h>

#include <csignal>
#include <ctime>
#include <fstream>
#include <future>
#include <thread>

using namespace Runtime;
using Server::GameServer;
using Tests::ServerData, Tests::WelcomeCoins;
using namespace std::chrono_literals;

namespace {

using GameServerTest = Tests::ServerFixture;

// dup() takes the lowest free number, and closing it frees it again. All numbers below are in use,
// so a limit on open files set to the result allows no further one, and a limit 200 higher allows
// 200.
int NextFile() { // its number
    const int next = dup(STDIN_FILENO);
    close(next);
    return next;
}

// Lowers only the soft limit and leaves the hard one as it was, because a process without special
// rights may raise the first up to the second again. The limit holds for the whole process,
// servers and their threads included.
class Limit { // while it lives
public:
    Limit(__rlimit_resource resource, rlim_t most) : _resource(resource) {
        getrlimit(resource, &_usual);
        const rlimit less{most, _usual.rlim_max};
        setrlimit(resource, &less);
    }
    ~Limit() { setrlimit(_resource, &_usual); }
    // A copy would set the usual limit back when it is destroyed, while the first one is still
    // meant to hold.
    Limit(const Limit&) = delete;

private:
    const __rlimit_resource _resource;
    rlimit _usual{};
};

// A client that says what it likes, and reads only when it is told to.
class RawClient {
public:
    // With connects set to false the socket is opened now and connected later, for a test in which
    // no more files can be opened by then.
    explicit RawClient(int port, bool connects = true) : _port(port) {
        if (connects) Connect();
    }
    ~RawClient() { close(_socket); }

    void Connect() {
        // Bounds each recv() to ten seconds, so that a server which neither answers nor hangs up
        // cannot block the test for ever. A recv() that runs out of time fails, and the readers
        // below then stop as they do at a closed connection.
        const timeval patience{10, 0};
        setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        const sockaddr_in address{AF_INET, htons(uint16_t(_port)), {htonl(INADDR_LOOPBACK)}, {}};
        EXPECT_EQ(connect(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    }
    // Takes the request without its version and the headers without a line end behind the last. An
    // answer starts like "HTTP/1.1 200", where the first nine characters come before the status,
    // so the three from index 9 are the status.
    std::string Status(std::string_view request, std::string_view headers) { // empty: it was hung up on
        Write(fmt::format("{} HTTP/1.1\r\n{}\r\n\r\n", request, headers));
        std::array<char, 1024> answer{};
        return recv(_socket, answer.data(), answer.size(), 0) > 12 ? std::string(&answer[9], 3) : "";
    }
    // Throws away what still comes, since recv() gives 0 only after all that was sent has been
    // read.
    void WaitUntilHungUpOn() {
        for (std::array<char, 1024> rest{}; recv(_socket, rest.data(), rest.size(), 0) > 0;) {
        }
    }
    // Without MSG_NOSIGNAL, writing to a connection that the server has closed would raise SIGPIPE
    // and end the whole test run. How much was sent is not looked at, since some tests write to
    // connections that are being closed.
    void Write(std::string_view bytes) { send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    void Send(const KeyValueObject& message) { // a short one
        const std::string bytes = Encode(message);
        // The head of a WebSocket frame: 0x82 is a whole binary message, and the second byte holds
        // the mask bit that clients have to set, together with the length. A message of 100 bytes
        // gives 0xE4. The length fits there only up to 125, as 126 and 127 announce a longer
        // field. The four mask bytes come next, and the braces make a list of characters, so zeros
        // do not end the string.
        Write(std::string{char(0x82), char(0x80 | bytes.size()), 0, 0, 0, 0} + bytes);
    }

    // True means that the upgrade succeeded and the login was sent, not that the server has
    // handled it: who needs the player to be there has to wait for that.
    bool Login(std::string_view device) { // false: it was hung up on
        using namespace ServerMessages;
        if (Status(fmt::format("GET {}", Path), Upgrade) != "101") return false;
        Send(KeyValueObject()
                 .Put(Key::Type, Type::Login)
                 .Put(Key::Zone, "Lumaveil")
                 .Put(Key::Parameters, KeyValueObject().Put("device_id", device)));
        return true;
    }

    static constexpr std::string_view Upgrade =
        "Host: localhost\r\nConnection: upgrade\r\nUpgrade: websocket\r\n"
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==";

private:
    const int _port;
    // Opened when the object is made, whether it connects or not, and closed by the destructor.
    int _socket = socket(AF_INET, SOCK_STREAM, 0);
};

}

TEST_F(GameServerTest, SignsPlayersInAndKnowsThemAgain) {
    {
        // The inner block ends this server and its guest before the next one starts, so what the
        // next one knows can only come from the database.
        GameServer server({.database = database});
        auto guest = SignIn(server, "phone");
        EXPECT_EQ(guest->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), WelcomeCoins());
        EXPECT_TRUE(guest->Commands().starts_with("ZONE_LOGIN "));
        guest->client.Send("UPDATE_USER_PREFERENCES", KeyValueObject().Put("sound", false).Put("admin", true));
        server.Order("change", Json::Parse(R"({"Coins": 777})"));
        // Send() does not wait for an answer as Ask() does, so the preferences need these frames
        // to arrive before the server goes.
        Frames();
    }
    GameServer server({.database = database});
    auto again = SignIn(server, "phone"), other = SignIn(server, "tablet");
    EXPECT_EQ(again->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 777);
    EXPECT_FALSE(again->Last("ZONE_LOGIN")["preferences"]["sound"].Bool(true));
    // "admin" was sent together with "sound" but is not among the preferences that are kept.
    EXPECT_FALSE(again->Last("ZONE_LOGIN")["preferences"]["admin"].Exists());
    EXPECT_EQ(other->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), WelcomeCoins());

    EXPECT_NE(SignIn(server, KeyValueObject())->refused, "") << "nobody";
    EXPECT_NE(SignIn(server, KeyValueObject().Put("device_id", "phone"), "Bank")->refused, "");
    // Neither of the refused logins, one of them with this player's own device, may cost the
    // player the connection.
    EXPECT_EQ(again->lost, "");
    auto elsewhere = SignIn(server, "phone");
    Listen(server);
    EXPECT_EQ(again->lost, "kick") << "one place at a time";

    GameServer anotherGame({.database = database});
    auto inItsWindow = SignIn(anotherGame, "phone");
    // The first server learns that the player has moved to the other one when the player asks for
    // something: there is no answer, and then the kick.
    EXPECT_FALSE(Ask(*elsewhere, "GET_USER_PROFILE").Exists());
    Listen(server);
    EXPECT_EQ(elsewhere->lost, "kick") << "also in two games that share a database";
    EXPECT_TRUE(Ask(*inItsWindow, "GET_USER_PROFILE").Exists());
    elsewhere = SignIn(server, "phone");
    // This player asks for nothing, so the server has to notice by itself. The loop sleeps in real
    // time because the server works on its own clock, and it gives up after 50 waits of 100 ms, or
    // 5 seconds.
    for (int wait = 0; wait < 50 && inItsWindow->lost.empty(); ++wait) {
        std::this_thread::sleep_for(100ms);
        Frames();
    }
    EXPECT_EQ(inItsWindow->lost, "kick") << "who does nothing hears of it as well";
}

TEST_F(GameServerTest, WhatChangesNothingWritesNothing) {
    // The clock stands still, so nothing that depends on the time can change the player between
    // the two measurements.
    GameServer server({.database = database, .now = [] { return int64_t(1e12); }});
    auto guest = SignIn(server, "phone");
    // SQLite adds committed changes to the -wal file, so its size shows whether something was
    // written, even if the data is the same afterwards.
    const auto written = [&] { return std::filesystem::file_size(database + "-wal"); };
    const auto before = written();
    for (int i = 0; i < 3; ++i)
        Ask(*guest, "GET_USER_PROFILE");
    EXPECT_EQ(written(), before);
    Ask(*guest, "UPDATE_USER_PREFERENCES", KeyValueObject().Put("sound", false));
    EXPECT_GT(written(), before);
}

TEST_F(GameServerTest, ADamagedDatabaseGivesWayToTheNewestCopyThatCanBeRead) {
    // Opening for reading as well as writing keeps the rest of the file, where opening it for
    // writing alone would empty it.
    auto write = [](const std::string& file, std::streamoff at, std::string_view bytes) {
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(at).write(bytes.data(), bytes.size());
    };
    auto spoilText = [&](const std::string& file) { // as the database sees it, all is well
        std::stringstream content;
        content << std::ifstream(file, std::ios::binary).rdbuf();
        // Replaces the quote before Coins in the player's JSON. The database file keeps its
        // structure, so the damage shows only when the text is parsed.
        const std::size_t at = content.str().find(R"("Coins":)");
        ASSERT_NE(at, std::string::npos);
        write(file, std::streamoff(at), "]");
    };
    struct Case {
        std::string_view what;
        std::function<void(const std::string& file)> damage;
        int damagedCopies;
        int64_t coins;
        std::string_view told;
    };
    auto empty = [](const std::string& file) { std::filesystem::resize_file(file, 0); };
    auto remove = [](const std::string& file) { std::filesystem::remove(file); };
    const std::string log = database + "-wal", logOfTheKilled = database + ".log"; // SQLite's, of changes
    // A server that ends properly leaves no log behind. This puts back the one saved while a
    // server was running, as if that server had been killed, so an emptied database stands beside
    // a log that still holds changes.
    auto emptyAndKill = [&](const std::string& file) {
        empty(file);
        std::filesystem::copy_file(logOfTheKilled, log);
    };
    // After the four starts below the database holds 3 coins, its newest copy 2, the next 1 and
    // the oldest 0. Damage to the database alone therefore gives 2, and damage to the newest copy
    // as well gives 1. With all three copies emptied too, the player starts anew with the welcome
    // coins and is told "lost" instead of "restored".
    for (auto& [what, damage, damagedCopies, coins, told] :
         {Case{"nothing", [](auto&) {}, 0, 3, ""},
          Case{"its head", [&](auto& file) { write(file, 0, "??"); }, 0, 2, "restored"},
          Case{"cut off", [](auto& file) { std::filesystem::resize_file(file, 5000); }, 0, 2, "restored"},
          Case{"emptied", empty, 0, 2, "restored"}, Case{"gone", remove, 0, 2, "restored"},
          Case{"emptied while it was in use", emptyAndKill, 0, 2, "restored"},
          Case{"a player's row", spoilText, 0, 2, "restored"}, Case{"the newest copy too", empty, 1, 1, "restored"},
          Case{"everything", empty, 3, WelcomeCoins(), "lost"}}) {
        for (const std::string& file : DatabaseFiles())
            std::filesystem::remove(file);
        // Each start keeps a copy of what the start before it has left, so the coins in a copy
        // tell which start it comes from.
        for (int64_t start = 0; start <= 3; ++start) {
            GameServer server({.database = database, .offersFeatures = false});
            auto guest = SignIn(server, "phone");
            server.Order("change", Json::Parse(fmt::format(R"({{"Coins": {}}})", start)));
            // Has to happen while the server runs, because the log is gone when it has closed the
            // database. Each start overwrites the log saved before.
            std::filesystem::copy_file(log, logOfTheKilled, std::filesystem::copy_options::overwrite_existing);
        }
        Log::Capture log;
        damage(database);
        for (int copy = 1; copy <= damagedCopies; ++copy)
            damage(fmt::format("{}.copy-{}", database, copy));
        // Starts twice on the same files: the first start tells the player what has happened, and
        // the second has the same coins but tells nothing, since the news is given once.
        for (std::string_view news : {told, std::string_view()}) {
            GameServer server({.database = database, .offersFeatures = false});
            auto guest = SignIn(server, "phone");
            EXPECT_EQ(guest->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), coins) << what;
            const JsonView popups =
                Ask(*guest, "GET_POPUPS", KeyValueObject().Put("trigger", "app_open_lobby"))["popups"];
            EXPECT_EQ(popups[0]["popup_name"].Text(), news) << what;
        }
        // The restored database and its copies hold players' data, so only their owner may read
        // and write them.
        for (const std::string& file : DatabaseFiles())
            EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600)) << file;
    }
}

TEST_F(GameServerTest, NoFileHoldsADeletedPlayerAndNobodyElseIsLost) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / "deletion";
    // The name under which a new copy is written. The second round puts a folder that is not empty
    // in its place, so the copy cannot be made and the deletion stops half way.
    const std::string file = (folder / "players.db").string(), unfinished = file + ".copy-new";
    const auto traces = [&] { return Tests::FilesWith({"Zoe Quist", "zoe@post.example", "1987-03-02"}, folder); };
    for (bool isCutShort : {false, true}) {
        fs::remove_all(folder);
        fs::create_directory(folder);
        std::unique_ptr<GameServer> server;
        const auto start = [&] {
            // The old server has to be gone before the new one opens the same file, and assigning
            // the new one directly would have both alive for a moment.
            server.reset();
            server = std::make_unique<GameServer>(Server::Settings{.database = file});
        };
        start();
        {
            auto zoe = SignIn(*server, "phone"), ann = SignIn(*server, "tablet");
            Ask(*zoe, "SEND_USER_EMAIL", KeyValueObject().Put("email", std::string("zoe@post.example")));
            Ask(*zoe, "EDIT_PROFILE",
                KeyValueObject().Put("name", std::string("Zoe Quist")).Put("b_day", std::string("1987-03-02")));
            // Zoe wins a leaderboard that is then finished, so her name also gets into the results
            // kept for Ann. Deleting only Zoe's own row would leave it there, which the check
            // below makes sure of.
            Order(*server, "leaderboard", R"({"score": 900000000})");
            Order(*server, "finishLeaderboard");
            Order(*server, "leaderboard", R"({"score": 1})");
            Order(*server, "lotteryDraw", R"({"place": 1})");
            Order(*server, "skip", R"({"seconds": 1})");
            Listen(*server);
            EXPECT_NE(ann->Last("GET_LEADERBOARD_SUMMARY").Write().find("Zoe Quist"), std::string::npos);
        }
        // These three starts bring her data into all the copies that are kept.
        for (int copy = 0; copy < 3; ++copy)
            start();
        fs::copy_file(file + ".copy-1", file + ".damaged-1");
        // The database, its three copies and the damaged one set aside make five files that have
        // to be cleaned.
        EXPECT_GE(traces().size(), 5u);

        Log::Capture log;
        auto zoe = SignIn(*server, "phone");
        if (isCutShort) fs::create_directories(unfinished + "/stands in the way");
        Ask(*zoe, "DELETE_USER_ACCOUNT");
        zoe.reset();
        if (isCutShort) {
            // The deletion could not finish, so there are still traces. Once the way is free, the
            // next start has to complete it without being asked again.
            EXPECT_FALSE(traces().empty());
            fs::remove_all(unfinished);
            start();
        }
        EXPECT_EQ(fmt::format("{}", fmt::join(traces(), ", ")), "") << isCutShort;
        // Empties the database so that the next start has to use a copy. The copy must not bring
        // Zoe back, but has to bring Ann and her results, in which Zoe is now a "Former player".
        server.reset();
        fs::resize_file(file, 0);
        start();
        EXPECT_NE(SignIn(*server, "phone")->Last("ZONE_LOGIN")["profile"]["name"].Text(), "Zoe Quist");
        auto ann = SignIn(*server, "tablet");
        const std::string results = ann->Last("GET_LEADERBOARD_SUMMARY").Write();
        EXPECT_NE(results.find("Former player"), std::string::npos) << results;
    }
}

TEST_F(GameServerTest, ResultsThatAnOlderVersionHasKeptLoseADeletedPlayersNames) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "older";
    std::filesystem::create_directory(folder);
    GameServer server({.database = (folder / "players.db").string()});
    auto ann = SignIn(server, "tablet");
    // Puts names into Ann's own data: one in a lottery result she has not been told yet, and three
    // in the results of a leaderboard.
    Order(server, "change", R"({"Features": {
        "lottery": {"Untold": [{"Place": 9, "TopPrize": 5, "TopName": "Zoe Quist", "TopAvatar": 3}]},
        "leaderboards.WEEKLY": {"Results": [[{"Player": 0, "Name": "Zoe before", "Score": 9, "Place": 1},
                                             {"Player": 0, "Name": "Greta", "Score": 8, "Place": 2},
                                             {"Player": 1, "Name": "Ann", "Score": 7, "Place": 3}]]}}})");
    auto zoe = SignIn(server, "phone");
    Ask(*zoe, "EDIT_PROFILE", KeyValueObject().Put("name", std::string("Zoe Quist")));
    Ask(*zoe, "DELETE_USER_ACCOUNT");
    EXPECT_EQ(fmt::format("{}", fmt::join(Tests::FilesWith({"Zoe"}, folder), ", ")), "");

    ann = SignIn(server, "tablet");
    const JsonView board = ann->Last("GET_LEADERBOARD_SUMMARY")["entries"];
    // The entry said "Zoe before", which is not the name Zoe had when she was deleted, and it
    // still has to go. Greta's entry also has 0 as its player and must keep its name.
    EXPECT_EQ(board[0]["name"].Text(), "Former player");
    EXPECT_EQ(board[1]["name"].Text(), "Greta");
    EXPECT_TRUE(board[2]["is_current_user"].Bool());
    Ask(*ann, "GET_LOTTERY_INFO");
    EXPECT_EQ(ann->Last("LOTTERY_FINISHED")["lotteryResults"]["topWinner"]["name"].Text(), "Former player");
}

TEST_F(GameServerTest, AFullDiskCostsNoCopyOfTheDatabase) {
    constexpr int64_t Large = 400'000; // bytes; a start itself writes some ten thousand
    auto start = [&] { return std::make_unique<GameServer>(Server::Settings{.database = database}); };
    auto server = start();
    auto guest = SignIn(*server, "phone");
    // The long name makes the database larger than 400,000 bytes, twice what the limit below
    // allows for a file, while the little that a start writes by itself still fits.
    Order(*server, "change", fmt::format(R"({{"Coins": 777, "Name": "{}"}})", std::string(Large, 'x')));
    // The client goes before the server that it is connected to.
    guest.reset();
    server.reset();
    // Started once while there is room, and ended at once, so that a good copy with the 777 coins
    // exists.
    start();
    {
        // Writing past the limit raises SIGXFSZ, which would end the process. When it is ignored,
        // the write fails with an error instead, as it does on a full disk.
        std::signal(SIGXFSZ, SIG_IGN);
        const Limit disk(RLIMIT_FSIZE, Large / 2);
        Log::Capture log;
        // Four starts are more than the three copies that are kept. If a copy that failed still
        // pushed the others along, the good one would be lost by the end. Each start has to give
        // exactly one warning.
        for (int i = 0; i < 4; ++i)
            start();
        EXPECT_EQ(log.Count(Log::Level::Warning), 4) << log.Text();
    }
    std::filesystem::resize_file(database, 0);
    server = start();
    EXPECT_EQ(SignIn(*server, "phone")->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 777);
}

TEST_F(GameServerTest, TwoGamesThatStartAtOnceShareOneDatabase) {
    for (int round = 0; round < 4; ++round) {
        for (const std::string& file : DatabaseFiles())
            std::filesystem::remove(file);
        // In rounds 1 and 3 an empty file is there already, in rounds 0 and 2 none. Both have to
        // count as a first start.
        if (round % 2) std::ofstream{database}; // of a first start that was broken off
        auto start = [&] { return std::make_unique<GameServer>(Server::Settings{.database = database}); };
        // launch::async gives each start its own thread. Without it the second could wait until
        // its result is asked for, and the two would never meet.
        auto first = std::async(std::launch::async, start), second = std::async(std::launch::async, start);
        const auto one = first.get(), other = second.get();
        auto guest = SignIn(*one, "phone");
        Order(*one, "change", R"({"Coins": 777})");
        guest = SignIn(*other, "phone");
        EXPECT_EQ(guest->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), 777);
        // Neither of the two may take the other's unfinished database for a damaged one, which
        // would give the player a message about it.
        EXPECT_FALSE(Ask(*guest, "GET_POPUPS", KeyValueObject().Put("trigger", "app_open_lobby"))["popups"].Exists());
    }
}

TEST_F(GameServerTest, LinksAndMergesAccounts) {
    GameServer server;
    const auto token = KeyValueObject().Put("fb_token", "secret");
    auto first = SignIn(server, "phone");
    const int64_t gift = ServerData("economy")["facebookBonus"].Integer();
    // The player sends the same token twice. It is linked both times, but pays only once, and a
    // token that is the player's own does not count as belonging to someone else.
    for (int64_t bonus : {gift, int64_t(0)}) { // the second time as after a lost answer
        EXPECT_FALSE(Ask(*first, "PROVIDER_CHECK", token)["is_exist"].Bool(true));
        EXPECT_EQ(Ask(*first, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 1);
        EXPECT_EQ(first->Last("PROVIDER_SIGN_UP")["coin_bonus"].Integer(), bonus);
    }
    // Without a token nothing is linked, which is action 3. Action 1 above is a new link, and
    // action 2 below a merge with the account that has the token already.
    EXPECT_EQ(Ask(*first, "PROVIDER_SIGN_UP")["action_type"].Integer(), 3);
    Order(server, "blast", R"({"picks": 2})");
    first.reset();

    auto second = SignIn(server, "tablet");
    Order(server, "blast", R"({"picks": 10})");
    EXPECT_TRUE(Ask(*second, "PROVIDER_CHECK", token)["is_exist"].Bool());
    EXPECT_EQ(Ask(*second, "PROVIDER_SIGN_UP", token)["action_type"].Integer(), 2);
    // The picks of both accounts are added: 2 + 10 = 12.
    EXPECT_EQ(Ask(*second, "GET_BLAST_DATA")["blastData"]["available_picks"].Integer(), 12);
    // The token and both devices now lead to the same account. It has one welcome gift and one
    // bonus, so merging does not add up the coins that every new player gets.
    for (auto& proof : {token, KeyValueObject().Put("device_id", "phone"), KeyValueObject().Put("device_id", "tablet")})
        EXPECT_EQ(SignIn(server, proof)->Last("ZONE_LOGIN")["profile"]["cash"].Integer(), WelcomeCoins() + gift);

    // Between two events of both, a guest's picks open the next one.
    second = SignIn(server, "tablet");
    Order(server, "blastEnd");
    second.reset();
    auto third = SignIn(server, "watch");
    Order(server, "blast", R"({"picks": 4})");
    Order(server, "blastEnd");
    // The guest merges after both events have ended, so the 4 picks have no open event to go to.
    // They join the 12 that are left over, and the next event adds its own first picks.
    Ask(*third, "PROVIDER_SIGN_UP", token);
    EXPECT_EQ(Ask(*third, "GET_BLAST_DATA")["blastData"]["available_picks"].Integer(),
              12 + 4 + ServerData("blast")["firstPicks"].Integer());
}

TEST_F(GameServerTest, PaysEachBonusOnce) {
    const JsonView hourly = ServerData("hourlybonus")["coins"];
    const int64_t first = hourly[0].Integer(), second = hourly[1].Integer(),
                  all = WelcomeCoins() + first + second + ServerData("store")["bonus"]["coins"].Integer();
    GameServer server;
    auto guest = SignIn(server, "phone");
    EXPECT_EQ(Ask(*guest, "COLLECT_HOURLY_BONUS")["coinBonus"].Integer(), first);
    // The default of -1 tells an answer of 0 coins from an answer without the field.
    EXPECT_EQ(Ask(*guest, "COLLECT_HOURLY_BONUS")["coinBonus"].Integer(-1), 0);
    // A little less than the full hour, because real seconds may pass between collecting and
    // asking.
    EXPECT_GT(guest->Last("COLLECT_HOURLY_BONUS")["timeToNextBonus"].Integer(), 3590);
    EXPECT_EQ(guest->Last("COLLECT_HOURLY_BONUS")["hb_count"].Integer(), 1);
    server.Order("skip", Json::Parse(R"({"seconds": 3600})"));
    EXPECT_EQ(Ask(*guest, "COLLECT_HOURLY_BONUS")["coinBonus"].Integer(), second);
    EXPECT_EQ(Ask(*guest, "COLLECT_STORE_BONUS")["totalCoins"].Integer(), all);
    // Asking again leaves the total as it is: the bonus was paid by the first request only.
    EXPECT_EQ(Ask(*guest, "COLLECT_STORE_BONUS")["totalCoins"].Integer(), all);
    EXPECT_FALSE(Ask(*guest, "COLLECT_BONUS", KeyValueObject().Put("key", "made up"))["success"].Bool(true));
    EXPECT_EQ(Coins(server), all);
}

TEST_F(GameServerTest, SpinsInTheRoomOfAMachine) {
    GameServer server;
    auto guest = SignIn(server, "phone"), other = SignIn(server, "tablet");
    auto spin = [&](int64_t bet) {
        return Ask(*guest, "SES_SPIN", KeyValueObject().Put("bet", bet).Put("slotId", 101));
    };
    // Settles the outcome of the next spin, so the balances below can be worked out exactly.
    auto end = [&](std::string_view round) { server.Order("round", Json::Parse(round)); };
    Order(server, "offer", R"({"room": false})");
    // The same bet is accepted further down, so it is the missing room that counts here.
    EXPECT_TRUE(spin(1000)["error"].Exists()) << "sits nowhere";
    EXPECT_FALSE(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 999))["m_info"].Exists());

    Ask(*other, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    JsonView joined = Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    EXPECT_EQ(joined["seat"].Integer(), 2);
    EXPECT_EQ(joined["m_info"]["recommendedBet"].Integer(), 1000);
    Listen(server);
    EXPECT_EQ(other->Last("ENTER_EXIT")["seat"].Integer(), 2);
    EXPECT_EQ(Ask(*guest, "ROOM_STATUS")["players"].Count(), 2u);

    EXPECT_TRUE(spin(1234)["error"].Exists()) << "no such bet";
    EXPECT_TRUE(spin(-1000)["error"].Exists());
    // None of the refused bets may have taken or given coins.
    EXPECT_EQ(Coins(server), WelcomeCoins());
    EXPECT_TRUE(spin(0)["error"].Exists()) << "no round is open";
    end(R"({"result": {"games": []}, "win": 5000})");
    // The bet of 1000 is taken and the win of 5000 is paid: 4000 more than before.
    EXPECT_EQ(spin(1000)["newBalance"].Integer(), WelcomeCoins() + 4000);
    EXPECT_FALSE(guest->Last("SES_SPIN")["error"].Exists());
    EXPECT_EQ(guest->Last("SES_SPIN")["rawSesData"].Text(), R"({"games":[]})");
    Listen(server);
    EXPECT_EQ(other->Last("PLAYER_SPIN")["win"].Integer(), 5000);

    // A held win survives the player, and is paid once.
    end(R"({"result": {}, "win": 100000, "held": true})");
    // Only the bet is taken, 4000 - 1000 = 3000. The held 100,000 stay out of the balance until
    // they are collected.
    EXPECT_EQ(spin(1000)["newBalance"].Integer(), WelcomeCoins() + 3000);
    guest = SignIn(server, "phone");
    EXPECT_EQ(guest->Last("ZONE_LOGIN")["room"]["slotId"].Integer(), 101);
    EXPECT_EQ(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101))["recovery_data"]["total_won"].Integer(),
              100'000);
    // Collected twice but paid once: 3000 + 100,000 = 103,000 above the welcome coins.
    for (int i = 0; i < 2; ++i)
        Ask(*guest, "COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", "MoonVault"));
    EXPECT_EQ(Ask(*guest, "GET_USER_PROFILE")["cash"].Integer(), WelcomeCoins() + 103'000);

    server.Order("levelUp");
    Listen(server);
    EXPECT_EQ(guest->Last("LVL_UP")["lvlUp"].Integer(), 2);
    EXPECT_EQ(guest->Last("PARSE_XP_UPDATE")["xp_percentage"].Integer(-1), 0);
    // The other player has already heard of an entry with the same command. Forgetting it makes
    // sure that the action found below belongs to the leaving.
    other->heard.clear();
    EXPECT_TRUE(Ask(*guest, "LEAVE_ROOM")["ok"].Bool());
    Listen(server);
    EXPECT_EQ(other->Last("ENTER_EXIT")["action"].Integer(), 1);
}

TEST_F(GameServerTest, NoLevelBringsMoreThanTwoPopups) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    int64_t tier = 1, cards = 0;
    for (int level = 2; level <= 40; ++level) {
        Order(server, "levelUp");
        Listen(server);
        JsonView news = guest->Last("LVL_UP");
        ASSERT_EQ(news["lvlUp"].Integer(), level);
        // Keeps the tier of the level before, as a rise in tier counts as a popup of its own.
        const int64_t tierBefore = std::exchange(tier, news["tier"].Integer());
        const bool hasCard = news["rewards"]["scratch_card_id"].Exists();
        cards += hasCard;
        // Adds four conditions as 0 or 1: the level's own popup, a mini game, a scratch card and a
        // new tier.
        EXPECT_LE(news["levels"][0]["popup"].Bool() + news["is_mini_game"].Bool() + hasCard + (tier > tierBefore), 2)
            << "level " << level;
    }
    // Over the 39 levels the tier rises just once, and the cards make sure that the limit is not
    // kept by giving nothing.
    EXPECT_EQ(tier, 2);
    EXPECT_EQ(cards, 8);
}

TEST_F(GameServerTest, FailsAsOrdered) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    // Commands() gives what was heard since it was last called, so this drops what came with the
    // login.
    guest->Commands();
    // An order spoils what comes next, so a request is sent at once, and two frames let both it
    // and its answer through.
    auto order = [&](std::string_view name, std::string_view parameters = "{}") {
        server.Order(name, Json::Parse(parameters));
        guest->client.Send("GET_RATE_US_BONUS");
        Frames(2);
    };
    order("twice");
    EXPECT_EQ(guest->Commands(), "GET_RATE_US_BONUS GET_RATE_US_BONUS");
    order("unreadable");
    EXPECT_EQ(guest->Commands(), "");
    guest = SignIn(server, "phone"); // the client hangs up on that
    order("answer", R"({"command": "GET_RATE_US_BONUS", "params": {"rate_us_bonus": "none"}})");
    EXPECT_EQ(guest->Last("GET_RATE_US_BONUS")["rate_us_bonus"].Text(), "none");
    guest->Commands();
    order("maintenance");
    // The notice of the maintenance comes before the answer, which is still given.
    EXPECT_EQ(guest->Commands(), "SEND_UM_STATUS GET_RATE_US_BONUS");
    order("lose");
    EXPECT_EQ(guest->Commands(), "");
    EXPECT_NE(guest->lost, "");
    for (auto [name, reason] : {std::pair{"kick", "kick"}, std::pair{"drop", ""}}) {
        guest = SignIn(server, "phone");
        server.Order(name);
        Listen(server);
        EXPECT_FALSE(guest->client.IsConnected()) << name;
        // A dropped connection comes without a reason from the server, so for that one only the
        // lost connection is checked.
        if (*reason) EXPECT_EQ(guest->lost, reason);
    }
    EXPECT_THROW(server.Order("dance"), std::invalid_argument);
}

TEST_F(GameServerTest, TheDiceTableTakesNoHigherBetsThanTheMachinesAndKnowsThePlayersSwitches) {
    GameServer server;
    Owner owner;
    auto guest = SignIn(server, "phone");
    auto ask = [&](std::string_view path, std::string_view roll) {
        // Asks for a new address each time and takes the ticket from behind its last equals sign.
        const std::string url(Ask(*guest, "GET_PROVIDERS_MACHINE_URL")["play_url"].Text());
        auto text = Http::Post(owner, server.Address() + std::string(path),
                               fmt::format(R"({{"ticket": "{}"{}}})", url.substr(url.rfind('=') + 1), roll));
        Frames(2);
        return Json::Parse(text.Value());
    };
    const std::string high = R"(, "field": "over", "bet": 25000)";
    EXPECT_EQ(ask("/tables/look", "")["bets"].Write(), "[1000,5000]");
    EXPECT_FALSE(ask("/tables/roll", high)["dice"].Exists());
    // Four levels more make level 5, where the table offers 25,000 as well. The same roll is
    // refused before and accepted after.
    Order(server, "levelUp", R"({"count": 4})");
    EXPECT_EQ(ask("/tables/look", "")["bets"].Write(), "[1000,5000,25000]");
    EXPECT_TRUE(ask("/tables/roll", high)["dice"].Exists());

    guest->client.Send("UPDATE_USER_PREFERENCES", KeyValueObject().Put("music", false));
    Frames(2);
    const Json switches = ask("/tables/switches", "");
    EXPECT_FALSE(switches["music"].Bool(true));
    // The player never touched this switch, so it has to arrive as on; the default of false would
    // show if it were missing.
    EXPECT_TRUE(switches["sound"].Bool(false));
}

TEST_F(GameServerTest, HandsOutItsFilesOnly) {
    GameServer server;
    Owner owner;
    // Gives an empty text for a request that failed, so the checks below can compare texts only.
    auto get = [&](std::string_view path) {
        auto text = Http::Get(owner, server.Address() + std::string(path));
        Frames(2);
        return text.HasValue() ? text.Value() : "";
    };
    // The first file names the address of the second, and that one holds the port and the links.
    // Each address has the server's own in front, which is cut off because get() adds it again.
    const std::string own = Json::Parse(get("/configs/global_config.txt"))["lumaveil"].Text().data();
    EXPECT_TRUE(own.starts_with(server.Address()));
    const Json config = Json::Parse(get(own.substr(server.Address().size())));
    EXPECT_EQ(config["SmartfoxPortMobile"].Integer(), server.Port());
    for (auto link : {"ProductionSupportUrl", "AndroidStoreUrl", "ResponsibleGamingUrl", "TermsUrl"})
        EXPECT_NE(get(config[link].Text().substr(server.Address().size())), "") << link;
    EXPECT_EQ(get("/ip"), "127.0.0.1");
    // Folders, a file that does not exist, ways out of the folder, also with their dots and
    // slashes encoded, and an escape that ends after its percent sign: none of them gives a file.
    for (auto path : {"/", "/configs", "/nothing.txt", "/%2e%2e/economy.json", "/configs/..%2f..%2f..%2feconomy.json",
                      "//etc/passwd", "/control/players%"})
        EXPECT_EQ(get(path), "") << path;
}

TEST_F(GameServerTest, AFinishedMissionHoldsTheChaserUpAndLosesNoSpin) {
    GameServer server;
    auto player = SignIn(server, "phone");
    Order(server, "levelUp", R"({"count": 4})");
    Order(server, "mission");
    Ask(*player, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
    // Plays a small round and tells whether there is a chaser mission after it.
    const auto spin = [&] {
        Order(server, "round", R"({"kind": "small"})");
        Ask(*player, "SES_SPIN", KeyValueObject().Put("bet", int64_t(2000)).Put("slotId", 101));
        return Ask(*player, "GET_CHASER_BONUS_INFO")["chaserBonusInfo"]["chaser_mission"].Exists();
    };
    const auto mission = [&](std::size_t place) {
        return Ask(*player, "GET_DAILY_RUSH_INFO")["dailyRushInfo"]["regular_missions"][place];
    };
    // The first mission is finished but not collected. Until it is, the chaser does not come, and
    // the next mission shows no progress.
    EXPECT_FALSE(spin());
    EXPECT_EQ(mission(1)["current_progress"].Integer(), 0) << "locked";
    Ask(*player, "COLLECT_DAILY_RUSH", KeyValueObject().Put("mission_id", mission(0)["id"].Integer()));
    // The spin made while this mission was locked is counted after all, as there was no other spin
    // since.
    EXPECT_GT(mission(1)["current_progress"].Integer(), 0);
    // With the finished mission collected, nothing holds the chaser up any more.
    EXPECT_TRUE(spin());
}

TEST_F(GameServerTest, TheBonusMissionsTimeStandsStillBehindAChaser) {
    // The clock stands still, so only the skip orders move the time and the seconds can be
    // compared exactly.
    GameServer server({.now = [] { return 1'800'000'000'000; }});
    auto player = SignIn(server, "phone");
    const auto timeLeft = [&] {
        return Ask(*player, "GET_DAILY_RUSH_INFO")["dailyRushInfo"]["bonus_mission"]["bonus_data"]["timeLimit"]
            .Integer();
    };
    timeLeft();
    Order(server, "missionDay"); // whose bonus mission has half an hour
    Order(server, "mission", R"({"count": 5, "collected": true})");
    Order(server, "skip", R"({"seconds": 600})");
    // 1800 seconds less the 600 skipped.
    EXPECT_EQ(timeLeft(), 1200);
    Order(server, "chaser", R"({"seconds": 1500})");
    EXPECT_EQ(timeLeft(), 0) << "none is told";
    Order(server, "skip", R"({"seconds": 1500})");
    // The 1500 seconds of the chaser have passed, but the mission still has its 1200: its time did
    // not run meanwhile.
    EXPECT_EQ(timeLeft(), 1200);
}

TEST_F(GameServerTest, TheSignUpBonusComesOnce) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    // Three different tokens, so it is the player, not the token, who gets the bonus only once.
    for (auto token : {"one", "two", "three"})
        Ask(*guest, "PROVIDER_SIGN_UP", KeyValueObject().Put("fb_token", token));
    EXPECT_EQ(guest->Last("PROVIDER_SIGN_UP")["coin_bonus"].Integer(-1), 0);
    EXPECT_EQ(Coins(server), WelcomeCoins() + ServerData("economy")["facebookBonus"].Integer());
}

TEST_F(GameServerTest, KeepsCustomParametersThatAreText) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    // "\xff" and "\xc3" are not valid UTF-8, one as a value and one as a name, and both pairs are
    // left out. The name "a" comes twice, and its later value stays.
    for (auto [name, value] : {std::pair{"a", "1"}, {"b", "2"}, {"c", "\xff"}, {"\xc3", "4"}, {"a", "ä"}})
        Ask(*guest, "UPDATE_CUSTOM_PARAM", KeyValueObject().Put("custom_param", name).Put("custom_value", value));
    EXPECT_EQ(server.Order("players")["players"][std::size_t(0)]["Features"]["custom_parameters"].Write(),
              R"({"a":"ä","b":"2"})");
    // What was sent must not have made the player's stored data unreadable.
    EXPECT_TRUE(SignIn(server, "phone")->Last("ZONE_LOGIN").Exists());
}

TEST_F(GameServerTest, ASlipInItsDataIsToldWithTheFilesName) {
    // The process number keeps test runs that happen at the same time out of each other's folder.
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("slip-{}", getpid());
    std::filesystem::create_directory(folder);
    // The wrong bracket stands in the second line, which is the line the log has to name.
    std::ofstream(folder / "economy.json") << "{\n]";
    Log::Capture log;
    GameServer server({.data = folder.string()});
    SignIn(server, "phone");
    EXPECT_TRUE(log.Has("a login failed: economy.json: line 2")) << log.Text();
    std::filesystem::remove_all(folder);
}

TEST_F(GameServerTest, OnlyAnnouncesAMachineWithoutItsBundle) {
    // Points the server to a folder without the machine's bundle. The lobby still shows the
    // machine, but as coming soon, and joining it gives no configuration to play with.
    GameServer server({.bundles = "tests/server"});
    auto guest = SignIn(server, "phone");
    EXPECT_EQ(guest->Last("ZONE_LOGIN")["lobbies"][0]["tiles_config"]["0"][0]["type"].Text(), "coming_soon");
    EXPECT_FALSE(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101))["slot_config"].Exists());
}

TEST_F(GameServerTest, WebPagesGiveNoOrders) {
    GameServer server;
    struct Case {
        std::string request, headers, status;
    };
    const std::string game = fmt::format("GET {}", ServerMessages::Path), upgrade(RawClient::Upgrade);
    for (auto& [request, headers, status] :
         {Case{"POST /control/kick", "Host: localhost:8470", "200"},
          Case{"GET /control/players", "Host: localhost", "200"},
          Case{"GET /control/players", "Host: 127.0.0.1", "403"}, // as a page of the server's own asks
          Case{"GET /tables/dice.html", "Host: 127.0.0.1", "200"},
          Case{"GET /tables/dice.html", "Host: localhost", "404"}, Case{"GET /control/kick", "Host: localhost", "405"},
          Case{"GET /control/players", "Host: evil.example", "403"},
          Case{"GET /control/players", "Host: localhost.evil.example", "403"},
          Case{"GET /control/players", "Host: localhost\r\nSec-Fetch-Site: cross-site", "403"},
          Case{"POST /control/kick", "Host: localhost\r\nOrigin: http://evil.example", "403"},
          Case{game, upgrade, "101"}, Case{game, upgrade + "\r\nOrigin: http://evil.example", ""}})
        EXPECT_EQ(RawClient(server.Port()).Status(request, headers), status) << request << " " << headers;
}

TEST_F(GameServerTest, OnlyPlayersMayBeSilent) {
    GameServer server({.longestSilence = 1});
    // Four stages of a connection: one logs in, one says nothing, one never ends its request,
    // since the empty line is missing, and one becomes a WebSocket but never logs in.
    RawClient player(server.Port()), mute(server.Port()), slow(server.Port()), stranger(server.Port());
    player.Login("phone");
    slow.Write("GET /privacy.txt HTTP/1.1\r\n");
    EXPECT_EQ(stranger.Status(fmt::format("GET {}", ServerMessages::Path), RawClient::Upgrade), "101");
    for (RawClient* silent : {&mute, &slow, &stranger})
        silent->WaitUntilHungUpOn();
    // The player has been as silent as the others since the login and is still there.
    EXPECT_EQ(server.Order("players")["players"].Count(), 1u);
}

TEST_F(GameServerTest, TheOldestSilentConnectionMakesRoomForANewOne) {
    GameServer server;
    RawClient player(server.Port());
    player.Login("phone");
    // A deque, because adding at its end leaves the others where they are. A vector would copy
    // them as it grows, and the destructors of the old ones would close sockets that are still
    // needed.
    std::deque<RawClient> silent;
    while (silent.size() < 300)
        silent.emplace_back(server.Port());
    EXPECT_EQ(silent.back().Status("GET /privacy.txt", "Host: localhost"), "200");
    // The first of the 300 had to go so that the last could be served. The player connected before
    // all of them but has logged in, and so is not counted among the silent.
    EXPECT_EQ(silent.front().Status("GET /privacy.txt", "Host: localhost"), "");
    EXPECT_EQ(server.Order("players")["players"].Count(), 1u);
}

TEST_F(GameServerTest, RestsWhileNoMoreConnectionsCanBeOpened) {
    GameServer server;
    // Its socket is opened now, before the limit, which would not allow it later.
    RawClient waiting(server.Port(), false);
    // Below what is open already, threads that other tests have left could no longer wait for it either.
    std::optional<Limit> files(std::in_place, RLIMIT_NOFILE, rlim_t(NextFile()));
    // The system completes the connection by itself, so this succeeds although the server has no
    // number left to accept it with.
    waiting.Connect();
    // clock() counts the processor time of the whole process, not the time that passes. A server
    // that tried again without a pause would use up most of the half second, so less than 0.1
    // shows that it rests.
    const std::clock_t before = std::clock();
    std::this_thread::sleep_for(500ms);
    const double busy = double(std::clock() - before) / CLOCKS_PER_SEC;
    files.reset();
    EXPECT_LT(busy, 0.1);
    // The connection that was waiting is accepted once files can be opened again, without being
    // made anew.
    EXPECT_EQ(waiting.Status("GET /privacy.txt", "Host: localhost"), "200");
}

TEST_F(GameServerTest, WhoPlaysCanOpenAMachineHoweverManyAreThere) {
    GameServer server;
    auto guest = SignIn(server, "phone");
    // Client and server sides are both in this process, so each further player takes two of these
    // 200 numbers.
    const Limit files(RLIMIT_NOFILE, rlim_t(NextFile() + 200));
    std::deque<RawClient> others;
    // Goes on until the server hangs up on a newcomer. It has to do so while some numbers are
    // left, since the guest who is already playing needs files for opening a machine.
    while (others.emplace_back(server.Port()).Login(fmt::format("{}", others.size()))) {
    }
    EXPECT_TRUE(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101))["slot_config"].Exists());
}

TEST_F(GameServerTest, DropsAClientThatLetsMessagesPileUp) {
    GameServer server;
    RawClient deaf(server.Port());
    deaf.Login("d");
    auto isThere = [&] { return server.Order("players")["players"].Count() > 0; };
    // Login() returns before the server has handled the message. Without this wait the loop below
    // might find no player and end at once.
    while (!isThere()) {
    }
    const Json news =
        Json::Parse(fmt::format(R"({{"command": "CHAT", "params": {{"text": "{}"}}}})", std::string(1 << 20, 'x')));
    int megabytes = 0;
    // Each push is a text of a megabyte that the client never reads. The server has to drop the
    // client well before the 50th, and the bound of 100 ends the test if it never does.
    for (; megabytes < 100 && isThere(); ++megabytes)
        server.Order("push", news);
    EXPECT_LT(megabytes, 50);
}
