// The Wheel of Tavrens, from the login's data to the coins in the balance.
#include "app/core/texts/NumberExtensions.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/stage/Turns.h"
#include "runtime/device/Store.h"
#include "runtime/ui/Dropdown.h"
#include "runtime/ui/TextInput.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

using namespace App;
using namespace std::chrono_literals;
using NumberExtensions::FormatWithCommas, NumberExtensions::FormatWithThousandsSuffix;
using Tests::ServerData;

namespace {

// 0.25 of game time a frame, so the 160 frames of HurryTo add up to 40.
constexpr double LongFrame = 0.25;

class WOTJourney : public Tests::RoadJourney {
protected:
    // Replaces the inherited step by nothing, so each test calls EnterLobby itself and can make
    // its offers before the login.
    void SetUp() override {}

    // In long frames, until one of them can be tapped.
    std::string HurryTo(std::initializer_list<std::string_view> buttons) {
        // The order of the names is their rank: when two can be tapped in the same frame, the
        // earlier one is returned. It is returned untapped, and the caller decides what to do with
        // it.
        for (int frame = 0; frame < 160; ++frame, Frames(1, LongFrame))
            for (std::string_view button : buttons)
                if (CanTap(button)) return std::string(button);
        // After 160 frames in vain the first button is tapped all the same, which leaves the
        // complaint to Tap, and the empty result matches no button's name.
        Tap(*buttons.begin());
        return {};
    }
    void HurryAndTap(std::string_view button) {
        HurryTo({button});
        Frames(2, LongFrame); // it may still be on its way in
        Tap(button);
    }

    // Plays what is left of the day; it says what it has met.
    std::string Finish() {
        std::string met;
        for (std::string next; next != "Right/Done" && !HasFailure();) {
            // "Right/Done" stands first so that it wins over whatever else can be tapped in that
            // frame and ends the loop.
            next = HurryTo({"Right/Done", "Info/Panel/Close", "Claim/Collect", "Present/Open", "Wheel/Spin",
                            "Result/Shown/Body/Collect"});
            // One word with a trailing space for each gift and spin, in the order they came: a
            // seventh day with both gives "gift spin ", and a plain day gives an empty string.
            met += next == "Present/Open" ? "gift " : next == "Wheel/Spin" ? "spin " : "";
            if (next == "Right/Done") EXPECT_EQ(CoinsOnScreen(), CoinsOnServer()) << "what flew is what was booked";
            Tap(next);
        }
        Advance(0.75, LongFrame);
        return met;
    }

    // The app stays open with its screens; the new login is what brings the data of a day that has
    // begun since, so tests call this after Skip(24h).
    void SignInAgain() {
        Order("drop");
        Advance(1, LongFrame);
    }
    void Day(std::string_view terms) { Order("wot", terms); }

    // Names match by their ending, and the distance is flat, without z. At least one object must
    // match, because the result of the search is dereferenced unchecked.
    static SceneObject& Nearest(SceneObject& among, Vec3 place, std::string_view name) {
        auto all = among.FindAll([name](SceneObject& object) { return object.Name().ends_with(name); });
        auto distance = [place](SceneObject* object) {
            return std::hypot(object->Position().x - place.x, object->Position().y - place.y);
        };
        return **std::ranges::min_element(all, {}, distance);
    }
    // Days count from 1 and the list from 0, so Reward(7) reads entry 6. The day must be one of
    // the week, not of the streak: for day 11 the tests ask for Reward(4).
    static int64_t Reward(std::size_t day) { return ServerData("wot")["days"][day - 1]["coins"].Integer(); }
    static int64_t Jackpot() { return ServerData("wot")["jackpot"].Integer(); }
    // What a new player owns. The expected balances are this plus the rewards, so a test that uses
    // it must account for everything else that pays.
    const int64_t Start = ServerData("economy")["welcome"]["coins"].Integer();

    // Reads the amount that lies nearest to the pointer. The strip or wheel must have come to rest
    // before the call: a centre more than 0.01 beside the pointer fails the test.
    std::string AtThePointer(std::string_view among, std::string_view pointer) {
        const Vec3 place = WaitFor(pointer).Position();
        SceneObject& amount = Nearest(WaitFor(among), place, "Coins");
        EXPECT_NEAR(amount.Position().x, place.x, 0.01) << among << " rests in the middle";
        return amount.Get<Text>()->GetText();
    }
};

TEST_F(WOTJourney, TheSeventhDayPaysItsRewardItsGiftAndWhatTheWheelStopsOn) {
    EnterLobby();
    // The wedge is worth 120,000 x 2. The strip that assigns it shows "120K", the wheel that is
    // unlocked afterwards "240K", and 240,000 are booked in the end.
    Day(R"({"day": 7, "wedge": {"coins": 120000, "multiplier": 2}, "win": 7})");
    HurryTo({"Claim/Collect"});
    EXPECT_TRUE(Find("Day6/Tick"));
    EXPECT_FALSE(Find("Day7/Tick"));
    EXPECT_FALSE(CanTap("Wheel/Spin"));
    Picture("week");
    // Given before the claim, and yet the balance at the end counts the day's reward a single
    // time.
    Order("twice");
    Tap("Claim/Collect");
    WaitToRead("Daily/Shown/Body/Rewards/BigReward/Amount", FormatWithThousandsSuffix(double(Reward(7))));
    Advance(0.6, LongFrame);
    Picture("daily");
    HurryTo({"Present/Open"});
    EXPECT_TRUE(Find("Day7/Tick"));
    EXPECT_EQ(CoinsOnScreen(), Start + Reward(7)) << "the gift's coins wait for the gift";
    Picture("gift");
    Tap("Present/Open");
    Advance(1.8, LongFrame);
    Picture("opened");
    WaitFor("Frame/Halo");
    Advance(0.5, LongFrame);
    EXPECT_EQ(AtThePointer("Strip", "Machine/Pointer"), "120K");
    Snapshot("lottery");
    HurryTo({"Wheel/Spin"});
    EXPECT_EQ(AtThePointer("Wedges", "Wheel/Pointer"), "240K");
    Picture("unlocked");
    Tap("Wheel/Spin");
    HurryTo({"Result/Shown/Body/Collect"});
    EXPECT_EQ(Read("Winner/Slice/Prize/Coins"), "240,000");
    Picture("won");
    Finish();
    // Four sources and nothing else: the welcome, the day's reward, the gift of day 7 and the
    // doubled wedge.
    EXPECT_EQ(CoinsOnServer(), Start + Reward(7) + ServerData("wot")["gifts"]["7"]["coins"].Integer() + 240'000);
    EXPECT_EQ(PlayerOnServer()["VipPoints"].Integer(), 45);
    // The comma closes the event's name. Without it "weekly_spin" would also be found in
    // "weekly_spin_collect", and a missing event could pass unnoticed.
    for (auto event : {"show", "daily_claim", "daily_collect", "land_on_gift", "gift_show", "gift_open",
                       "wedge_assigned", "unlock_weekly_spin", "weekly_spin", "weekly_spin_collect"})
        EXPECT_TRUE(log.Has(fmt::format("wheel_of_tavrens.{},", event))) << event;
}

TEST_F(WOTJourney, ACardToScratchDoesNotLieOnTheWheelThatOpens) {
    EnterLobby();
    Advance(3, 0.05);
    Day(R"({"day": 1})");
    // A few frames for the day to get ahead, so that the card arrives while the wheel is on its
    // way.
    Frames(3);
    Order("scratchCard");
    const auto isThere = [this](std::string_view view) { return Find(view) != nullptr; };
    // Either may win. What counts is that after some more time the second has not joined the
    // first: two bools that differ mean exactly one view.
    WaitUntil("one of them comes", [&] { return isThere("ScratchCardPopup") || isThere("Claim/Collect"); });
    Advance(3, 0.05);
    EXPECT_NE(isThere("ScratchCardPopup"), isThere("Claim/Collect"));
}

TEST_F(WOTJourney, ASpinThatWasLeftWaitsForTheDayAndIsPaidAfterIt) {
    Offer("wot");
    EnterLobby();
    // The offer makes the login bring a day of its own; it is played to its end so that it does
    // not mix with the days ordered below.
    Finish();
    // The flag tells a wedge with coins from the jackpot, since each shows its prize in another
    // place.
    for (auto [terms, wedge] : {std::pair{R"({"day": 14, "win": 2, "wedge": {"coins": 1000, "multiplier": 2}})", true},
                                {R"({"day": 14, "win": 7, "wedge": {"jackpot": true}})", false}}) {
        Day(terms);
        HurryAndTap("Claim/Collect");
        WaitFor("Daily/Shown");
        // The app ends after the claim and before the spin, so the wheel has to be offered again
        // by the next login.
        CloseApp();
        EnterLobby();
        // Taken after the new login, so that the difference holds what the spin has paid and not
        // the reward claimed before the app was closed.
        const int64_t before = CoinsOnServer();
        // Ordered just before the tap on the wheel; the spin must reach its result and be paid in
        // spite of it.
        if (wedge) Order("lose");
        HurryAndTap("Wheel/Spin");
        HurryTo({"Result/Shown/Body/Collect"});
        const auto won = double(CoinsOnServer() - before);
        if (wedge) EXPECT_EQ(AtThePointer("Wedges", "Wheel/Pointer"), NumberExtensions::FormatWithThousandsSuffix(won));
        if (!wedge) EXPECT_EQ(Read("Body/Jackpot/Amount"), FormatWithCommas(Jackpot()));
        if (!wedge) Picture("jackpot");
        Finish();
    }
    // This time the spin is left for a whole day. The next login pays the 77,000 without a tap,
    // and Finish meets the gift of day 15 but no wheel.
    Day(R"({"day": 14, "win": 7, "wedge": {"coins": 77000}})");
    HurryAndTap("Claim/Collect");
    WaitFor("Daily/Shown");
    const int64_t before = CoinsOnServer();
    CloseApp();
    Skip(24h);
    EnterLobby();
    EXPECT_EQ(CoinsOnServer(), before + 77'000);
    EXPECT_EQ(Finish(), "gift ");
}

TEST_F(WOTJourney, AMissedDayIsBoughtBackOrGivenUp) {
    EnterLobby();
    // The label below shows a price of the device's store, so the pack has to be known before the
    // view opens.
    WaitUntil("the device's store is ready", [] { return Store::Get().Find("pack.199"); });
    // Day 11 of a streak is the fourth of its second week, 11 = 7 + 4, hence Day4 and Reward(4)
    // once the streak has been kept.
    Day(R"({"day": 11, "missed": 2})");
    HurryTo({"Missed/Keep"});
    EXPECT_EQ(Read("Missed/Keep/Label"), "KEEP IT FOR $1.99");
    EXPECT_FALSE(Find("Claim"));
    Picture("missed");
    Tap("GiveUp");
    Advance(0.5, LongFrame);
    Picture("sure");
    // GiveUp asks once more, and Keep in that question still saves the streak: the claim that
    // follows is for Day4 and not for Day1.
    Tap("Sure/Panel/Keep");
    HurryTo({"Claim/Collect"});
    EXPECT_TRUE(Find("Day4/Today"));
    Finish();
    // Keeping the streak costs money and adds no coins; the day's reward is all that comes on top.
    EXPECT_EQ(CoinsOnServer(), Start + Reward(4));

    Get<IRequestService>().SendWotMissedDaysRequest(1);
    Advance(2, LongFrame);
    EXPECT_FALSE(Find("WOTScreen")) << "for testers only";
    // The same request as before is obeyed after this order, which shows that the refusal depended
    // on the player and not on the request.
    Order("tester");
    Get<IRequestService>().SendWotMissedDaysRequest(1);
    HurryAndTap("GiveUp");
    // Close in this question confirms the giving up, so the streak starts again at Day1.
    HurryAndTap("Sure/Panel/Close");
    WaitFor("Day1/Today", 5); // at once, although it is the third view in a row
    Finish();
    Get<IRequestService>().SendWotResetTimeRequest();
    WaitFor("Day2/Today");
}

TEST_F(WOTJourney, AProgressThatIsPaidForIsKeptAlsoWhenTheGameEndsAndTheNextDayComes) {
    Offer("wot");
    EnterLobby();
    Finish();
    WaitUntil("the device's store is ready", [] { return Store::Get().Find("pack.199"); });
    Day(R"({"day": 11, "missed": 1})");
    HurryAndTap("Missed/Keep");
    // Closed right after the tap that buys, before the app has shown the day. The purchase must be
    // honoured at the next login, with Day4 to claim and no second question.
    CloseApp();
    Skip(24h);    // the device's store goes on without the app
    EnterLobby(); // with an offer at another price
    HurryTo({"Claim/Collect"});
    EXPECT_TRUE(Find("Day4/Today"));
    EXPECT_FALSE(Find("WOTScreen/Missed"));
    Finish();
}

TEST_F(WOTJourney, WhoGivesUpDaysThatOnlyAWrongClockHasMissedGoesOn) {
    Offer("wot");
    EnterLobby();
    Finish();
    CloseApp();
    SetClock(24h * 365);
    EnterLobby();
    HurryTo({"Missed/Keep"});
    // The clock goes back while the question is open, so the answer is judged by another time than
    // the one that raised it. Day2 follows the day already played; a real gap would lead to Day1.
    SetClock(-24h * 364);
    Tap("GiveUp");
    HurryAndTap("Sure/Panel/Close");
    WaitFor("Day2/Today", 5);
    Finish();
}

TEST_F(WOTJourney, AClaimThatFailsIsMadeAgainAndPaysOnce) {
    Offer("wot");
    EnterLobby();
    // The rules open by themselves on the first day of the first streak and have to be closed
    // before anything else is tapped.
    HurryTo({"Info/Panel/Close"});
    Tap("Info/Panel/Close");
    Advance(0.5, LongFrame);
    Picture("first");
    Tap("Help");
    Advance(0.5, LongFrame);
    Picture("rules");
    Tap("Turn");
    Picture("more-rules");
    Tap("Info/Panel/Close");
    // The server answers the claim with an error. The screen must then offer its Close button,
    // show no reward and allow another claim.
    Order("answer", R"({"command": "COLLECT_WOT", "params": {"error": "out of order"}})");
    Tap("Claim/Collect");
    WaitFor("WOTScreen/Close");
    EXPECT_FALSE(Find("Daily/Shown"));
    // The second claim meets trouble of another kind; Finish must still get through, and the
    // balance holds Reward(1) once.
    Order("lose");
    Tap("Claim/Collect");
    Finish();
    EXPECT_EQ(CoinsOnServer(), Start + Reward(1));
    // Stops ten minutes before midnight: at 9:00 it skips 14 h 50 min, to 23:50. A login on the
    // same day must not open the wheel again.
    Skip(24h - TimeOfDay - 10min);
    SignInAgain();
    Advance(3, LongFrame);
    EXPECT_FALSE(Find("WOTScreen")) << "the day is not over";

    // A picture that cannot be had keeps nobody from the reward; data without today's wedge opens nothing.
    ExpectError("the wedges do not fit");
    Order("push", R"({"command": "WOT_RESET", "params": {"jackpot": {}, "currentDayOfTheWeek": 2}})");
    Advance(1, LongFrame);
    EXPECT_FALSE(Find("WOTScreen"));
    // Doubled braces come out of fmt::format as single ones; the server's address is the one value
    // put in. Here day 1 has its wedge, while the push before named day 2 without any.
    Order("push", fmt::format(R"({{"command": "WOT_RESET", "params": {{"jackpot": {{}}, "currentDayOfTheWeek": 1,
        "collectedWheelWedges": [{{"dayNumber": 1}}], "giftIcons": [{{"rewardDay": 5, "giftIconDefault": "{}/no.png"}}]}}}})",
                              GameServer().Address()));
    Finish();
}

TEST_F(WOTJourney, AScreenLeftOpenOvernightMakesWayForTheNewDay) {
    EnterLobby();
    Offer("wot");
    // The offer came after the login to the lobby, so this order brings the first day, and the
    // offer takes effect at SignInAgain.
    Day(R"({"day": 3})");
    HurryTo({"Claim/Collect"});
    Skip(24h);
    SignInAgain();
    // The button belongs to yesterday's screen. Its day was not claimed in time, so it gives way
    // to the question about the missed day.
    HurryAndTap("Claim/Collect");
    WaitFor("Missed/Keep");
}

TEST_F(WOTJourney, TheNextDayComesAlsoWhenTheLastOneWasLeftOpenOvernight) {
    EnterLobby();
    Offer("wot");
    Day(R"({"day": 3})");
    HurryAndTap("Claim/Collect");
    HurryTo({"Right/Done"});
    Skip(24h);
    SignInAgain();
    // Day 3 was claimed before the night, so nothing is missed: closing its last view leads
    // straight to Day4.
    Tap("Right/Done");
    WaitFor("Day4/Today");
    Finish();
}

TEST_F(WOTJourney, ADayThatIsToldTwiceWhileItsScreenWaitsIsPlayedOnce) {
    EnterLobby();
    Offer("wot");
    Tap("StoreButton");
    WaitFor("StoreScreen");
    // Told here for the first time while the store covers the lobby, and again by the login below.
    // Both must end in one showing.
    Day(R"({"day": 3})");
    Frames(10);
    Get<Turns>().Take(Turns::MostInARow); // as after other news
    SignInAgain();
    Tap("StoreScreen/Close");
    Finish();
    // Twice the pause, so that a second showing would have had its chance to appear.
    Advance(2 * Turns::FreeMoment, LongFrame);
    EXPECT_FALSE(Find("WOTScreen"));
}

TEST_F(WOTJourney, ItWaitsUntilTheMachineIsLeftAndPaysByTheTier) {
    EnterLobby();
    Open();
    // At this many points the tier doubles the day's reward and the jackpot, both on the screen
    // and in the balance.
    Order("change", R"({"VipPoints": 1000})");
    Day(R"({"day": 6})");
    // Time enough for the wheel to come if the open machine did not hold it back.
    Advance(3, LongFrame);
    EXPECT_FALSE(Find("WOTScreen"));
    Tap("HomeButton");
    WaitToRead("Day6/Rewards/Reward/Amount", FormatWithThousandsSuffix(2.0 * double(Reward(6))));
    EXPECT_EQ(Read("Board/Jackpot/Amount"), FormatWithCommas(2 * Jackpot()));
    Finish();
    EXPECT_EQ(CoinsOnServer(), Start + 2 * Reward(6));
}

TEST_F(WOTJourney, WhatIsTappedWhileItComesWaitsForItsEnd) {
    EnterLobby();
    // Each pair names what is tapped and a button of the view it opens.
    for (auto [tapped, opens] :
         {std::pair{"DailyWheelButton", "DailySpinScreen/Close"}, {"MoonVaultTile", "Bar/Spin"}}) {
        SCOPED_TRACE(tapped);
        Day(R"({"day": 3})");
        Frames(5); // it is on its way
        Tap(tapped);
        Advance(3, LongFrame);
        EXPECT_TRUE(CanTap("Claim/Collect"));
        EXPECT_FALSE(Find(opens));
        Finish();
        // Nothing is tapped a second time: the earlier tap was kept and opens its view once the
        // wheel has finished.
        HurryAndTap(opens);
        Advance(1, LongFrame);
    }
}

TEST_F(WOTJourney, TheTestingPanelPlaysAPresetWithoutTheApp) {
    // This test signs nobody in, so there is no balance on a server to compare with at the end.
    endsWithServersBalance = false;
    Show("WOTTestingPanel");
    Frames(2);
    Picture("panel");
    ExpectError("deserialization error");
    WaitFor("Json").Get<TextInput>()->SetValue("no JSON");
    Tap("Controls/Open");
    Frames(5);
    EXPECT_FALSE(Find("WOTScreen"));
    // Choosing a preset replaces the unreadable text, and the same button now opens the screen.
    WaitFor("Presets").Get<Dropdown>()->SetValue(1);
    Tap("Controls/Open");
    for (auto button : {"Claim/Collect", "Present/Open", "Wheel/Spin"})
        HurryAndTap(button);
    HurryTo({"Result/Shown/Body/Collect"});
    EXPECT_EQ(Read("Body/Jackpot/Amount"), "5,000,000");
    Press(Key::Escape);
    WaitFor("Controls");
    EXPECT_FALSE(Find("WOTScreen"));
}

// The other timed rewards, each taken as fast as it lets itself.
class TimedRewardsJourney : public WOTJourney {
protected:
    // Waits up to 80 frames, 20 of game time, until the reward's screen has gone and the coins
    // shown have caught up with the server's; checked earlier, coins still in flight would look
    // like a mismatch.
    void ExpectPaid(std::string_view reward, const std::function<void()>& take) {
        const int64_t before = CoinsOnServer();
        take();
        for (int frame = 0; frame < 80 && (Find("ScreenCanvasFrame") || CoinsOnScreen() != CoinsOnServer()); ++frame)
            Frames(1, LongFrame);
        EXPECT_GT(CoinsOnServer(), before) << reward;
        EXPECT_EQ(CoinsOnScreen(), CoinsOnServer()) << reward;
    }
    void TapAll(std::initializer_list<std::string_view> buttons) {
        for (std::string_view button : buttons)
            HurryAndTap(button);
        Frames(2, LongFrame);
    }
    void ShootDucks() {
        HurryTo({"Ducks/1/Duck"});
        Advance(1.5, LongFrame);
        // One shot a duck, from the highest number down: with 3 shots it taps ducks 3, 2 and 1.
        // The count is read once, before the first shot lowers it.
        for (int left = std::stoi(Read("Shots/Count")); left > 0; --left, Advance(1, LongFrame))
            Tap(fmt::format("Ducks/{}/Duck", left));
    }
};

TEST_F(TimedRewardsJourney, ThirtyFiveDaysWithOneMissed) {
    constexpr int MissedDay = 12, FirstWithChests = 21;
    Offer("wot");
    EnterLobby();
    // day follows the calendar and streak the days played. The missed day skips the body but still
    // lets 24 hours pass, so day 13 is played as streak 12 and day 35 as streak 34.
    for (int day = 1, streak = 1; day <= 35 && !HasFailure(); ++day, Skip(24h)) {
        SCOPED_TRACE(fmt::format("day {}", day));
        if (day == MissedDay) continue;
        if (day == FirstWithChests) {
            Order("levelUp");
            CloseApp();
            // A new server knows none of the earlier offers, so both are made again before the
            // login.
            StopServer();
            StartServer();
            Offer("wot");
            Offer("royalchests");
            EnterLobby();
        } else if (day > 1) {
            SignInAgain();
        }
        if (day == MissedDay + 1) HurryAndTap("Missed/Keep");

        // Turns the streak into 1 to 7: streak 12 gives 11 % 7 + 1 = 5, and streak 14 gives 7, a
        // day with the wheel.
        const int weekday = (streak - 1) % 7 + 1;
        // Of these, streak 7 alone is also a seventh weekday; 15 and 22 fall on the first and 30
        // on the second, so they bring a gift without a spin.
        const bool hasGift = streak == 7 || streak == 15 || streak == 22 || streak == 30;
        HurryTo({"Claim/Collect", "Info/Panel/Close", "Beat/Continue"});
        if (Find("TierUpPopup")) { // the streak that was bought has brought a new one
            Advance(1, LongFrame);
            Tap("Beat/Continue");
            WaitUntilGone("TierUpPopup");
            HurryTo({"Claim/Collect", "Info/Panel/Close"});
        }
        EXPECT_EQ(Find("WOTScreen/Info") != nullptr, streak == 1);
        EXPECT_TRUE(Find(fmt::format("Day{}/Today", weekday)));
        EXPECT_EQ(Finish(), std::string(hasGift ? "gift " : "") + (weekday == 7 ? "spin " : ""));
        if (weekday == 5 || streak == 30) ExpectPaid("the mini game", [&] { ShootDucks(); });
        ++streak;

        Frames(10, LongFrame);
        if (Find("TierUpPopup")) { // of this day's points
            HurryAndTap("Beat/Continue");
            WaitUntilGone("TierUpPopup");
        }
        ExpectPaid("the daily wheel", [&] { TapAll({"DailyWheelButton", "Wheel/Spin", "Result/Collect"}); });
        if (day < FirstWithChests) {
            // The missed day took no bonus, so one is subtracted after it: cards come on days 5,
            // 10 and 16, since 16 - 1 = 15.
            const bool isCard = (day - (day > MissedDay)) % 5 == 0;
            ExpectPaid("the hourly bonus", [&] {
                TapAll({"HourlyBonus/Ready/Collect"});
                if (isCard) TapAll({"ScratchAll", "Summary/Collect"});
            });
        } else {
            // A chest is opened on the day after its activation, so the first day with chests has
            // none to collect.
            if (day > FirstWithChests) ExpectPaid("yesterday's chest", [&] { TapAll({"Slot1/Open", "Go/Collect"}); });
            HurryTo({"Slot1/Empty"});
            // Runs through types 1 to 5: day 21 gives 2, day 24 gives 5 and day 25 starts again at
            // 1.
            Order("chest", fmt::format(R"({{"type": {}}})", day % 5 + 1));
            TapAll({"Slot1/Activate"});
        }
    }
}

}
