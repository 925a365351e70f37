/*
 * Runs real game servers on a clock that the tests move by hand, and checks what falls due: a
 * daily job, players' alarms, the time that counts as skipped and the days that count as missed. A
 * test sets the switches and the clock, then lets the server work through Listen or Ask, and reads
 * what the guest heard. The job, alarms and commands below are shared by the whole program, so
 * atomics switch them. Reading a guest's Commands empties its list, so the order of checks
 * matters.
 */
#include "server/core/Schedule.h"
#include "tests/server/ServerFixture.h"

#include <atomic>

namespace Server {
namespace {

// These stand in every server of the tests, so they do nothing unless they are switched on.
std::atomic<bool> ticks = false, isBroken = false;
// How many of the coming NextTick calls still throw.
std::atomic<int> slips = 0;

int64_t NextTick(Game& game, int64_t after) {
    // At zero the first comparison stops the decrement, so the counter doesn't fall while no slip
    // is wanted. With 1, one call throws and the next gives a time again.
    if (slips > 0 && slips-- > 0) throw std::runtime_error("a broken calendar");
    return ticks ? Every<Day>(game, after) : Never;
}
void Tick(Game& game) {
    if (isBroken) throw std::runtime_error("a broken spring");
    // The count is kept by the game and not in a global, so it goes on after a restart on the same
    // database. A broken Tick throws before this and counts nothing.
    game.Remember("ticks", game.Recall<int>("ticks") + 1);
    game.ActForEverybodyThere([](Request& request) {
        request.Push("TICK",
                     KeyValueObject().Put("at", request.game.Now()).Put("count", request.game.Recall<int>("ticks")));
    });
}
void SetAlarm(Request& request) {
    request.player.Alarms[request.Text("name")] = request.game.Now() + Hour;
}
void Ring(Request& request) {
    request.Push("RING");
}
void Fail(Request& request) {
    // Changed before the throw, so that a test can see whether a failing alarm leaves half its
    // work behind.
    request.player.Coins = 0;
    throw std::runtime_error("a broken bell");
}
void PayTwice(Request& request) {
    ++request.player.Coins;
    request.game.ActFor(request.player.Id, [](Request& again) { ++again.player.Coins; });
}

const Jobs jobs{{"test_tick", NextTick, Tick}};
const Alarms alarms{{"test_ring", Ring}, {"test_fail", Fail}};
const Commands commands{{"TEST_SET_ALARM", SetAlarm}, {"TEST_PAY_TWICE", PayTwice}};

struct ScheduleTest : Tests::ServerFixture {
    // The switch outlives a test, so it goes off here, also when the test has failed.
    ~ScheduleTest() override { ticks = false; }

    // Half a day from midnight on both sides: 12 hours more is exactly the start of day 20'001.
    static constexpr int64_t Noon = 20'000 * Day + 12 * Hour;
    std::atomic<int64_t> now = Noon;
    // The tests count in seconds and the server asks for milliseconds. The lambda reads the
    // fixture's clock, so a server has to end before the fixture does.
    const Settings settings{.database = database, .now = [this] { return now * 1000; }, .offersFeatures = false};
};

TEST_F(ScheduleTest, AJobKeepsEachOfItsTimesOnce) {
    ticks = true;
    {
        GameServer server(settings);
        auto guest = SignIn(server, "phone");
        guest->Commands();
        // One second short of midnight nothing may tick; the next second brings the tick.
        now += 12 * Hour - 1;
        Listen(server);
        EXPECT_EQ(guest->Commands(), "");
        now += 1;
        Listen(server);
        EXPECT_EQ(guest->Commands(), "TICK");
        // From 20'001 at 00:00 this leads to 20'003 at 05:00, over two midnights. Both are made up
        // for, and the last says midnight, not 05:00.
        Order(server, "skip", R"({"days": 2, "hours": 5})");
        Listen(server);
        EXPECT_EQ(guest->Last("TICK")["at"].Integer(), 20'003 * Day) << "at its own time";
        EXPECT_EQ(guest->Commands(), "TICK TICK");
    }
    now += Day; // while the server is down
    GameServer server(settings);
    EXPECT_EQ(server.SkippedSeconds(), 2 * Day + 5 * Hour);
    auto guest = SignIn(server, "phone");
    EXPECT_EQ(Ask(*guest, "GET_USER_PROFILE")["ts"].Integer(), 20'004 * Day + 5 * Hour);
    now += Day;
    Listen(server);
    // The midnights of days 20'001 to 20'005, the fourth of which passed while no server ran.
    EXPECT_EQ(guest->Last("TICK")["count"].Integer(), 5);
    EXPECT_THROW(Order(server, "skip", R"({"hours": -1})"), std::invalid_argument);
}

TEST_F(ScheduleTest, NothingWaitsForADateThatWasWrong) {
    for (bool restarts : {false, true}) {
        std::optional<GameServer> server(settings);
        auto guest = SignIn(*server, "phone");
        now += 365 * Day;
        // The alarm is set for a year and an hour ahead of the right time, yet it has to ring an
        // hour after the clock is set right.
        Ask(*guest, "TEST_SET_ALARM", KeyValueObject().Put("name", "test_ring"));
        // Ended before the clock goes back, so this server can't notice the change; the next one
        // has only the database to go by.
        if (restarts) server.reset();
        now -= 365 * Day;
        if (restarts) server.emplace(settings), guest = SignIn(*server, "phone");
        Listen(*server);
        guest->Commands();
        now += Hour - 1;
        Listen(*server);
        EXPECT_EQ(guest->Commands(), "") << restarts;
        now += 1;
        Listen(*server);
        EXPECT_EQ(guest->Commands(), "RING") << restarts;
    }
}

TEST_F(ScheduleTest, AClockThatWasWrongMovesTheTimeOnlyUntilTheRightOneHasCaughtUp) {
    std::optional<GameServer> server;
    // Starts a server while the clock is off by this much and lets it run for the given time. The
    // requests before and after the correction give it both readings. In the end the clock has
    // moved only by the time.
    auto runWhileWrong = [&](int64_t by, int64_t time) { // the clock is set right while the server runs
        now += by;
        server.emplace(settings);
        auto guest = SignIn(*server, "phone");
        now += time;
        Ask(*guest, "GET_USER_PROFILE");
        now -= by;
        Ask(*guest, "GET_USER_PROFILE");
    };
    runWhileWrong(0, Minute);
    runWhileWrong(-365 * Day, Day);
    EXPECT_LT(server->SkippedSeconds(), Minute) << "no year was missed";
    // Five starts, each two hours ahead, must not add up to ten hours.
    for (int start = 0; start < 5; ++start) {
        runWhileWrong(2 * Hour, Minute);
        EXPECT_LE(server->SkippedSeconds(), 2 * Hour);
    }
    server.reset();
    // A day is more than the two hours that the game was ahead, so nothing is left of them.
    now += Day;
    server.emplace(settings);
    EXPECT_EQ(server->SkippedSeconds(), 0);

    Order(*server, "skip", R"({"days": 3})");
    runWhileWrong(365 * Day, Minute);
    server.reset();
    now += Day;
    server.emplace(settings);
    // The 3 days that were ordered and the 365 of the wrong clock. Unlike the two hours above, so
    // long a lead stays as skipped time.
    EXPECT_EQ(server->SkippedSeconds(), 368 * Day) << "nothing waits for that date";
}

TEST_F(ScheduleTest, OnlyDaysThatTheClockCanTellAreMissed) {
    struct Evening {
        double day, error; // of the computer's clock, in days
    };
    struct Case {
        std::vector<Evening> evenings;
        int missed; // on the last one
    };
    Settings whole = settings;
    whole.offersFeatures = true;
    // From day 0 to day 3, two days lie between. Evenings at 0.4 and 1.6 begin at 21:36 and at
    // 02:24 two dates later, but only 28.8 hours apart, so the date between them is not missed.
    for (const Case& is : std::vector<Case>{{{{0, 0}, {1, 0}}, 0},
                                            {{{0, 0}, {3, 0}}, 2},
                                            {{{0.4, 0}, {1.6, 0}}, 0}, // one begins before midnight, the next after it
                                            {{{0, 0}, {1, -1}, {2, 0}}, 0},
                                            {{{0, 0}, {1, 1}, {2, 0}}, 0},
                                            {{{0, 0}, {1, -365}, {2, 0}}, 0},
                                            {{{0, 0}, {1, 365}, {2, 0}}, 0},
                                            {{{0, 0}, {1, -365}, {2, -365}, {3, 0}}, 0},
                                            {{{0, 0}, {1, -365}, {2, -366}, {3, -367}, {4, 0}}, 0},
                                            {{{0, 0}, {1, -365}, {2, 0}, {5, 0}}, 2},
                                            {{{0, 0}, {1, 365}, {2, 0}, {5, 0}}, 2},
                                            {{{0, 0}, {0.03, 0}, {3, 0}}, 2}}) { // it was minutes ahead
        std::string trace;
        // Each case begins with a new player. The last server has ended by now, as it lives only
        // for one evening.
        for (const std::string& file : DatabaseFiles())
            std::filesystem::remove(file);
        int64_t missed = 0, streak = 0;
        for (auto [day, error] : is.evenings) {
            now = Noon + std::llround((day + error) * Day);
            GameServer server(whole);
            auto guest = SignIn(server, "phone");
            const Json login(Ask(*guest, "ZONE_LOGIN"));
            // Read before this evening's collecting and spinning. Each evening overwrites it, so
            // the last one is compared.
            missed = login["wot_data"]["purchaseOffer"]["missedDays"].Integer();
            streak = Ask(*guest, "GET_HOURLY_WHEEL")["hourly_streak_bonus_index"].Integer();
            Ask(*guest, "COLLECT_WOT");
            Ask(*guest, "SPIN_HOURLY_WHEEL");
            trace += fmt::format("day {} {:+}: {} missed, streak {}\n", day, error, missed, streak);
            // The hour is seen by the server too. In the last case the next evening starts at 0.03
            // days, 43 minutes, so the clock falls back by 17 minutes, which must not excuse the
            // two days missed later.
            now += Hour;
            Ask(*guest, "GET_USER_PROFILE");
        }
        EXPECT_EQ(missed, is.missed) << trace;
        EXPECT_EQ(streak > 0, is.missed == 0) << trace;
    }
}

TEST_F(ScheduleTest, AClockThatIsSetRightExcusesAsMuchAsItWasWrong) {
    Settings whole = settings;
    whole.offersFeatures = true;
    whole.database.clear();
    for (auto [error, dayAfterwards] : {std::pair(Minute, 1), std::pair(3 * Day, 2)}) {
        GameServer server(whole);
        auto guest = SignIn(server, "phone");
        Ask(*guest, "COLLECT_WOT");
        now += 4 * Day;
        EXPECT_EQ(Ask(*guest, "ZONE_LOGIN")["wot_data"]["purchaseOffer"]["missedDays"].Integer(), 3);
        now -= error;
        // Four days seemed to pass. A minute less still leaves days missed, so the row starts
        // again at 1; three days less leaves one day, so it goes on to 2.
        EXPECT_EQ(Ask(*guest, "WOT_RESET")["consecutiveDayOfMonth"].Integer(), dayAfterwards) << error;
    }
}

TEST_F(ScheduleTest, WhoPlaysOnWithoutANewLoginMissesNoDay) {
    Settings whole = settings;
    whole.offersFeatures = true;
    GameServer server(whole);
    auto guest = SignIn(server, "phone");
    const auto machine = KeyValueObject().Put("slotId", 101).Put("bet", int64_t(1000));
    Ask(*guest, "ZONE_LOGIN");
    for (int missed : {0, 2}) {
        Ask(*guest, "COLLECT_WOT");
        for (int day = 0; day < 3; ++day) {
            now += Day;
            // In the second round nobody plays for three days, and the two between collecting and
            // the login are missed.
            if (missed) continue;
            Ask(*guest, "JOIN_ROOM", machine);
            Ask(*guest, "SES_SPIN", machine);
        }
        EXPECT_EQ(Ask(*guest, "ZONE_LOGIN")["wot_data"]["purchaseOffer"]["missedDays"].Integer(), missed);
    }
}

TEST_F(ScheduleTest, AJobThatCannotTellItsTimeOnceHoldsUpNothing) {
    ticks = true;
    GameServer server(settings);
    auto guest = SignIn(server, "phone");
    Ask(*guest, "TEST_SET_ALARM", KeyValueObject().Put("name", "test_ring"));
    Log::Capture log;
    // Set only now, so that signing in doesn't use up the slip.
    slips = 1;
    now += Hour;
    Listen(server);
    EXPECT_EQ(guest->Commands(), "RING");
    EXPECT_TRUE(log.Has("test_tick"));
    now += Day;
    Listen(server);
    EXPECT_EQ(guest->Commands(), "TICK");
}

TEST_F(ScheduleTest, AJobThatFailsIsTriedAgainAMinuteLater) {
    ticks = isBroken = true;
    GameServer server(settings);
    auto guest = SignIn(server, "phone");
    Log::Capture log;
    now += Day;
    for (int i = 0; i < 3; ++i)
        Ask(*guest, "GET_USER_PROFILE");
    // Three requests while the job is due, but one error: it isn't tried again with each of them.
    EXPECT_EQ(log.Count(Log::Level::Error), 1) << log.Text();
    isBroken = false;
    now += Minute + 1;
    Listen(server);
    EXPECT_EQ(guest->Last("TICK")["at"].Integer(), 20'001 * Day) << "at its own time";
}

TEST_F(ScheduleTest, TwoGamesOnOneDatabaseKeepATimeOnce) {
    ticks = true;
    GameServer one(settings), other(settings);
    auto guest = SignIn(one, "phone");
    SignIn(other, "tablet");
    now += Day;
    one.Settle();
    other.Settle();
    now += Day;
    Listen(one);
    // Both games passed the first midnight and one the second. Were the first kept twice, this
    // would be 3.
    EXPECT_EQ(guest->Last("TICK")["count"].Integer(), 2);
}

TEST_F(ScheduleTest, TheOlderOfTwoGamesTakesNoTimeBack) {
    std::optional<GameServer> older(settings), newer(settings);
    Order(*newer, "skip", R"({"days": 5})");
    newer.reset();
    // Ends last, so that what it knew before the skip could overwrite the newer game's five days.
    older.reset();
    EXPECT_EQ(GameServer(settings).SkippedSeconds(), 5 * Day);
}

TEST_F(ScheduleTest, AnAlarmRingsInTheGameThatIsPlayed) {
    GameServer one(settings), other(settings);
    const auto alarm = KeyValueObject().Put("name", "test_ring");
    auto left = SignIn(one, "phone");
    Ask(*left, "TEST_SET_ALARM", alarm);
    auto guest = SignIn(other, "phone");
    for (int ring = 0; ring < 2; ++ring) {
        now += Hour;
        Listen(other);
        EXPECT_TRUE(guest->Last("RING").Exists()) << ring;
        // Ask also empties what the guest heard, so the second round needs a RING of its own.
        Ask(*guest, "TEST_SET_ALARM", alarm);
        Listen(one); // which still waits for the alarm before
    }
}

TEST_F(ScheduleTest, AnAlarmRingsOnceAlsoForWhoWasAway) {
    GameServer server(settings);
    auto guest = SignIn(server, "phone");
    for (auto name : {"test_fail", "test_ring"})
        Ask(*guest, "TEST_SET_ALARM", KeyValueObject().Put("name", name));
    Log::Capture log;
    now += Hour;
    Listen(server);
    // Both alarms were due in the same hour, and the one that throws doesn't keep the other from
    // ringing.
    EXPECT_EQ(guest->Commands(), "RING");
    EXPECT_EQ(Coins(server), 1'000'000) << "what fails changes nothing";

    Ask(*guest, "TEST_SET_ALARM", KeyValueObject().Put("name", "test_ring"));
    server.Order("kick");
    Listen(server);
    now += Day;
    // Each round is a new login. The first brings the alarm that fell due meanwhile, the second
    // must not bring it again.
    for (bool rings : {true, false})
        EXPECT_EQ(SignIn(server, "phone")->Last("RING").Exists(), rings);
}

TEST_F(ScheduleTest, WhatARequestWouldUndoIsRefusedWithIt) {
    GameServer server(settings);
    auto guest = SignIn(server, "phone");
    const int64_t before = Coins(server);
    Log::Capture log;
    Ask(*guest, "TEST_PAY_TWICE");
    // Neither the request's own coin nor the one paid through ActFor is kept.
    EXPECT_EQ(Coins(server), before);
    EXPECT_TRUE(log.Has("TEST_PAY_TWICE failed"));
}

}
}
