#include "runtime/draw/Camera.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/text/Text.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

// "STRIP=1" leaves a picture every tenth of a second, to see how it feels.
TEST_F(MachineJourney, Spins) {
    Picture("opened");
    for (auto kind : {"lose", "small", "anticipation"}) {
        Force(kind);
        const int64_t coins = visit->Coins();
        Tap("Bar/Spin");
        if (std::getenv("STRIP"))
            for (int i = 0; i < 50; ++i) {
                Advance(0.1);
                Picture(fmt::format("{}-{:02}", kind, i));
            }
        WaitForTheEnd();
        Advance(0.3);
        Picture(kind);
        EXPECT_EQ(Shown("main"), Answered(0));
        EXPECT_EQ(visit->Coins(), coins - 1000 + visit->Result()->total_coins_won);
    }
}

TEST_F(MachineJourney, StopsEarly) {
    auto seconds = [&](bool stops) {
        Force("lose");
        Tap("Bar/Spin");
        const double start = Time::Now();
        Advance(0.3);
        if (stops) Tap("Bar/Spin");
        WaitForTheEnd();
        Advance(1);
        EXPECT_EQ(Shown("main"), Answered(0));
        return Time::Now() - start;
    };
    const double whole = seconds(false);
    EXPECT_LT(seconds(true), whole - 0.5);
}

TEST_F(MachineJourney, Bets) {
    auto bet = [&] { return Find("bbBetAmountText")->Get<Text>()->GetText(); };
    EXPECT_EQ(bet(), "1,000");
    Tap("MoreBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "2,000");
    Force("lose");
    Tap("Bar/Spin");
    WaitForTheEnd();
    EXPECT_EQ(visit->Coins(), 1'000'000 - 2000);
    Advance(1);
    for (int i = 0; i < 6; ++i)
        Tap("LessBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "100") << "there is nothing below";
}

// On phones, tablets and screens in between, also after a change.
TEST_F(MachineJourney, KeepsItsControlsAtTheScreensSides) {
    constexpr Vec2 rim{0.05f, 0.05f}; // the pictures' clear edge
    for (Vec2 size : {Vec2{2400, 1080}, Vec2{1440, 1080}, Vec2{1920, 1080}}) {
        Screen::SetSize(size);
        Advance(0.2);
        Picture(fmt::format("{}", size.x));
        const Box screen = Camera::MainView().WorldBounds();
        for (auto [name, furthest] : {std::pair{"Bar/Info", 0.3f}, {"Bar/Coins", 1.2f}, {"Bar/Spin", 0.3f}}) {
            const Box place = Find(name)->Get<SpriteRenderer>()->WorldBounds();
            const float toSide = std::min(place.min.x - screen.min.x, screen.max.x - place.max.x);
            EXPECT_TRUE(screen.Contains(place.min + rim) && screen.Contains(place.max - rim))
                << name << " at " << size.x;
            EXPECT_LT(toSide, furthest) << name << " at " << size.x;
        }
    }
}

TEST_F(MachineJourney, CelebratesEachSizeOfWin) {
    for (auto kind : {"small", "medium", "big", "mega", "legendary"}) {
        Force(kind);
        Tap("Bar/Spin");
        WaitForTheEnd();
        Advance(2);
        Picture(kind);
        for (int i = 0; i < 2; ++i) { // the first tap shows the whole amount
            TapAt({0, 0});
            Advance(1.2);
        }
        Picture(std::string(kind) + "-over");
        EXPECT_EQ(Shown("main"), Answered(0));
    }
}

TEST_F(MachineJourney, SpinsByItself) {
    Force("small");
    Tap("Bar/Spin");
    WaitForTheEnd();
    Advance(6);                // its lines still show
    Drag("Bar/Spin", {}, 1.5); // held down
    Advance(0.5);
    Picture("choices");
    Tap("Choices/4");
    for (int i = 0; i < 3; ++i) {
        WaitUntil("the next spin has begun", [this] { return visit->IsSpinning(); });
        if (i == 1) Picture("running");
        WaitForTheEnd();
    }
    Tap("Bar/Spin"); // no more
    WaitForTheEnd();
    Advance(20);
    EXPECT_FALSE(visit->IsSpinning());
}

// Free spins are won, and won again while they run.
TEST_F(MachineJourney, PlaysFreeSpinsToTheirEnd) {
    Force("retrigger");
    Tap("Bar/Spin");
    ClosePopup("won");
    Advance(2.5);
    Picture("running");
    ClosePopup("summary");
    Advance(5);
    Picture("after");
    EXPECT_FALSE(visit->IsSpinning());
    EXPECT_EQ(visit->Coins(), 1'000'000 - 1000 + visit->Result()->total_coins_won);
    EXPECT_EQ(Shown("main"), Answered(0));
    EXPECT_EQ(Shown("freespins"), Answered(Games() - 1));
}

TEST_F(MachineJourney, SaysSoWhenFreeSpinsWinNothing) {
    auto game = [](std::string_view mode, std::string_view more) {
        return fmt::format(
            R"({{"type": "slot", "game_mode_name": "{}", "reel_symbols": ["AFKQ", "JFTE", "BFCA", "KQJT", "ECRB"],
            "final_reel_symbols": ["AFKQ", "JFTE", "BFCA", "KQJT", "ECRB"], "reel_stop_times": [100, 200, 300, 400, 500],
            "win_results": [{{}}]{}}})",
            mode, more);
    };
    constexpr auto award = R"(, "bonus_prizes": [{"game_type": "freespins", "game_name": "freespins", "rounds": 1}])";
    server.Order("round", Json::Parse(fmt::format(
                              R"({{"held": true, "result": {{"total_bet": 1000, "game_results": [{}, {}]}}}})",
                              game("main", award), game("freespins", R"(, "is_free_spin": true)"))));
    Tap("Bar/Spin");
    ClosePopup("won");
    ClosePopup("nothing");
    Advance(3);
    EXPECT_TRUE(CanTap("Bar/Spin"));
    EXPECT_EQ(visit->Coins(), 1'000'000 - 1000);
}

TEST_F(MachineJourney, ShowsItsPaytable) {
    Tap("Bar/Info");
    for (int page = 1; page <= 3; ++page) {
        Advance(0.2);
        Picture(fmt::format("{}", page));
        Tap("Paytable/Right");
    }
    Tap("Paytable/Close");
    Advance(0.2);
    EXPECT_TRUE(CanTap("Bar/Spin"));
}

// The server may know more than this machine's bundle.
TEST_F(MachineJourney, PlaysOnWithoutWhatItLacks) {
    server.Order("round",
                 Json::Parse(R"({"win": 500, "result": {"total_coins_won": 500, "total_bet": 1000, "game_results": [{
        "type": "slot", "game_mode_name": "main", "reel_symbols": ["ZAZA", "AZKQ", "ZJTE", "QQQQ", "RZBC"],
        "final_reel_symbols": ["ZAZA", "AZKQ", "ZJTE", "QQQQ", "RZBC"], "coins_won": 500,
        "winning_symbols": ["AZA", "...", "...", "...", "..."], "winning_paylines": [1, 77],
        "payline_winning_symbols": {"1": "**...", "77": "*****"}, "bigwin_animation": {"animation": "Nothing"},
        "animations": [{"animation": "Nowhere", "event_name": "KVR.SlotEngine.Client.Project.UI.DisplayWinsSignal"}],
        "expansions": [{"reel": 2, "animation": "Missing", "clip": "none", "added_symbol": "Z"}],
        "win_results": [{"coins_won": 500, "winning_symbols": ["AZA", "...", "...", "...", "..."], "winning_paylines": [1],
                         "grid_win_animation_names": ["Unknown"]}]}]}})"));
    Tap("Bar/Spin");
    WaitForTheEnd();
    Advance(6);
    for (auto lacking : {"symbol Z", "'Missing'", "paylineIdx 76"})
        EXPECT_TRUE(log.Has(lacking)) << lacking;
    Force("lose");
    Tap("Bar/Spin");
    WaitForTheEnd();
    EXPECT_EQ(Shown("main"), Answered(0));
}
