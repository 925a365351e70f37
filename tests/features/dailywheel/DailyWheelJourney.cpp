// The daily wheel, from the bottom bar to its coins.
#include "app/core/texts/NumberExtensions.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "runtime/sound/Sound.h"
#include "tests/journeys/AppJourney.h"

using namespace App;
using namespace std::chrono_literals;

namespace {

class DailyWheelJourney : public Tests::AppJourney {
protected:
    DailyWheelJourney() { EnterLobby(); }

    // It returns with the screen open and one second gone since the spin button was found. The
    // tests read CoinsOnServer before they tap that button, so opening alone must pay nothing.
    void Open() {
        Tap("DailyWheelButton");
        WaitFor("Wheel/Spin");
        Advance(1);
    }
    // The commas have to go first because stoll stops at the first character that is no digit:
    // "1,250" would be read as 1, while "1250" gives 1250. A text that doesn't begin with a number
    // makes stoll throw.
    int64_t Amount(std::string_view path) {
        std::string digits = Read(path);
        std::erase(digits, ',');
        return std::stoll(digits);
    }
    // The slice that won is found by position alone: it is the label with the greatest y, and its
    // x must lie within 0.01 of the middle. The wheel needs at least one slice_text_ label, since
    // the result of max_element is dereferenced without a check.
    int64_t UnderThePointer(const std::string& wheel) {
        const auto slices = WaitFor(wheel).FindAll([](SceneObject& o) { return o.Name().starts_with("slice_text_"); });
        const SceneObject& top = **std::max_element(slices.begin(), slices.end(),
                                                    [](auto* a, auto* b) { return a->Position().y < b->Position().y; });
        EXPECT_NEAR(top.Position().x, 0, 0.01) << wheel << " rests in the middle of its slice";
        return Amount(wheel + "/" + top.Name());
    }
    // What the wheels show is what the server has paid.
    void CollectWhatIsShown(int64_t before, std::string_view picture = {}) {
        WaitFor("Result/Collect");
        Advance(0.6);
        if (!picture.empty()) Picture(picture);
        // The field is raised before the comparison, because the boost bar already counts the gems
        // of this spin.
        gems += UnderThePointer("Wheel/Gems");
        EXPECT_EQ(Read("DailySpinScreen/Boost/Value"), fmt::format("{} / 100", gems));
        EXPECT_EQ(Amount("Result/Wheel/Amount"), UnderThePointer("Wheel/Coins"));
        const int64_t total = Amount("Result/Total");
        EXPECT_EQ(total,
                  Amount("Result/Wheel/Amount") + Amount("Result/Boost/Amount") + Amount("Result/Streak/Amount"));
        // The caller must have read before ahead of the spin, or the win would be counted twice
        // here.
        EXPECT_EQ(CoinsOnServer(), before + total);
        // Multiplying first keeps the integer division from losing the share: 1,000 of 10,000
        // gives 100,000 / 10,000 = 10, whereas 1,000 / 10,000 would be 0.
        streakPercent = Amount("Result/Streak/Amount") * 100 / Amount("Result/Wheel/Amount");
        Tap("Result/Collect");
        WaitUntilGone("DailySpinScreen");
        ExpectServersBalance();
    }

    // gems must equal what the boost bar holds before a spin is collected. It grows from 0 with
    // each CollectWhatIsShown, so a test whose earlier spins bypassed that method has to set it.
    int64_t gems = 0, streakPercent = 0;
};

TEST_F(DailyWheelJourney, IsReadyAfterANightInWhichTheComputerSlept) {
    Get<IUserSettingsDataManager>().MusicEnabled.Set(false);
    Open();
    const int64_t before = CoinsOnServer();
    Tap("Wheel/Spin");
    WaitFor("Stopped");
    Advance(0.2);
    EXPECT_GT(Sound::Loudness(), 0.01f) << "it has stopped";
    WaitFor("Result/Total");
    Advance(0.5);
    EXPECT_GT(Sound::Loudness(), 0.01f) << "it counts, also without music";
    CollectWhatIsShown(before);
    EXPECT_TRUE(Read("DailyWheelButton/Timer").starts_with("19:59:"));
    SetClock(20h);
    WaitFor("DailyWheelButton/Wheel", 2);
}

TEST_F(DailyWheelJourney, StopsOnWhatIsPaidAndRestsForTheDay) {
    // Each pair is the pause before a spin and the streak bonus expected from it. Pauses of 20 and
    // 21 hours lift it to 10 and 20 percent; 49 hours is longer than the 48 the streak lasts, so
    // it falls back to 0. The percentages 10 and 20 also single out a round below, which 0 could
    // not do.
    for (auto [pause, percent] : {std::pair{0h, 0}, {20h, 10}, {21h, 20}, {49h, 0}}) {
        Skip(pause);
        WaitFor("DailyWheelButton/Wheel");
        const int64_t before = CoinsOnServer();
        Open();
        if (percent == 20) Picture("ready");
        if (percent == 10) Order("twice");
        Tap("Wheel/Spin");
        Advance(1.5);
        EXPECT_FALSE(Find("DailySpinScreen/Close"));
        if (percent == 20) Snapshot("spinning");
        CollectWhatIsShown(before, percent == 20 ? "result" : "");
        EXPECT_EQ(streakPercent, percent);
        WaitFor("DailyWheelButton/Timer");
    }
    EXPECT_TRUE(Read("DailyWheelButton/Timer/Label").starts_with("19:59:"));
    Picture("lobby");
    const int64_t before = CoinsOnServer();
    Open();
    EXPECT_TRUE(Read("Streak/Value").starts_with("47:59:"));
    Snapshot("resting");
    // Tapping a resting wheel must neither pay nor lock the screen: the close button still works
    // two seconds later.
    Tap("Wheel/Spin");
    Advance(2);
    Tap("DailySpinScreen/Close");
    WaitUntilGone("DailySpinScreen");
    EXPECT_EQ(CoinsOnServer(), before);
}

TEST_F(DailyWheelJourney, AnAnswerThatIsWrongOrLostCostsNoCoinAndPaysNoneTwice) {
    for (auto answer : {R"({"error": "out of order"})", R"({"cash_winning_index": 16, "total_cash_win": 5})"}) {
        Open();
        Order("answer", fmt::format(R"({{"command": "SPIN_HOURLY_WHEEL", "params": {}}})", answer));
        Tap("Wheel/Spin");
        Advance(1);
        Tap("DailySpinScreen/Close");
        WaitUntilGone("DailySpinScreen");
        ExpectServersBalance(); // it has paid all the same
        // No time is skipped in this test, so this order is what lets the wheel be spun again.
        Order("dailyWheel");
    }
    const int64_t before = CoinsOnServer();
    Open();
    // The spoiled spins above never went through CollectWhatIsShown, so the field is still 0 and
    // takes its value from the header before the next spin.
    gems = Amount("Header/Gems/Count");
    Order("lose");
    Tap("Wheel/Spin");
    CollectWhatIsShown(before);
}

}
