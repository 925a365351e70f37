/*
 * Plays a slot machine through its own controls against the local server and compares what the
 * screen shows with what the server answered. A test that needs a certain outcome orders it with
 * Force before the tap that spins, because an order counts for the next spin. WaitForTheEnd then
 * lets the round finish, after which the shared result holds its answer for Shown, Answered and
 * the coin checks to be compared with. Where the screen could hide a spin too many, the requests
 * that the app has sent are counted instead.
 */
#include "runtime/draw/Camera.h"
#include "runtime/draw/SpriteMask.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;

// "STRIP=1" leaves a picture every tenth of a second, to see how it feels.
TEST_F(MachineJourney, Spins) {
    Picture("opened");
    for (auto kind : {"lose", "small", "anticipation"}) {
        Force(kind);
        // Read anew for each kind and before the tap, since the rounds before have already changed
        // the balance.
        const int64_t coins = CoinsOnServer();
        Tap("Bar/Spin");
        if (std::getenv("STRIP"))
            for (int i = 0; i < 50; ++i) {
                Advance(0.1);
                // Two digits keep the pictures in order when sorted by name: "lose-09" comes
                // before "lose-10".
                Snapshot(fmt::format("{}-{:02}", kind, i));
            }
        // The list holds plain literals, so the string_view is what makes this compare the text
        // and not two addresses.
        if (kind == std::string_view("anticipation")) {
            WaitFor("Anticipation/Comet");
            Advance(0.5);
            Snapshot("teasing");
        }
        WaitForTheEnd();
        EXPECT_FALSE(Find("Anticipation/Comet"));
        Advance(0.3);
        Picture(kind);
        EXPECT_EQ(Shown("main"), Answered(0));
        ExpectServersBalance();
        // With 1,000,000 coins before a losing round this expects 999,000: the bet of 1000 is gone
        // and the win is 0.
        EXPECT_EQ(CoinsOnScreen(), coins - 1000 + result->total_coins_won);
    }
}

// Times the same losing spin twice, once left alone and once with a second tap after 0.3 seconds.
// The second run must be more than half a second shorter: if the whole takes 4.0 seconds, it has
// to stay below 3.5.
TEST_F(MachineJourney, StopsEarly) {
    auto leverRings = [] { // for so many seconds
        // Finds the lever's sound by the name of its clip and tells how far it has played. A
        // source with that clip must exist by then, as the search result is used directly, so call
        // this only after a tap on the button.
        auto sources = Scene::FindAllByType<SoundSource>();
        auto isLever = [](SoundSource* source) { return source->Clip() && source->Clip()->name == "buttonrelease"; };
        return (*std::ranges::find_if(sources, isLever))->Position();
    };
    auto seconds = [&](bool stops) {
        Force("lose");
        Tap("Bar/Spin");
        const double start = Time::Now();
        Advance(0.3);
        if (stops) {
            Tap("Bar/Spin");
            Frames(2);
            // The first tap was 0.3 seconds and two frames ago. Had the second tap started the
            // sound again, its position would be back near zero.
            EXPECT_GT(leverRings(), 0.3f) << "it is pulled once";
        }
        WaitForTheEnd();
        // This second is part of both measurements, so it drops out when they are compared.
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
    // The new bet has to reach the server and not just the label: 2000 coins are gone, and not the
    // 1000 of the first bet.
    EXPECT_EQ(CoinsOnServer(), 1'000'000 - 2000);
    Advance(1);
    for (int i = 0; i < 4; ++i)
        Tap("LessBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "100");
    EXPECT_FALSE(CanTap("LessBet")) << "there is nothing below";

    // The first tap only chooses the highest bet. It takes another one, when that bet is already
    // chosen, to spin.
    Tap("MaxBet");
    Advance(0.5);
    Picture("max");
    EXPECT_EQ(bet(), "10,000");
    EXPECT_TRUE(CanTap("LessBet"));
    EXPECT_FALSE(CanTap("MoreBet"));
    Force("lose");
    Tap("MaxBet"); // again: spins
    WaitForTheEnd();
    Advance(1);
    // There would be two of these if the first tap on MaxBet had spun as well.
    EXPECT_EQ(Requests(R"("bet":10000)"), 1);
    EXPECT_FALSE(CanTap("MoreBet")) << "also after a spin";
    GoHome();
}

// With every place of the screen taken, on phones, tablets and what lies between, also after a change.
TEST_F(MachineJourney, KeepsClearOfTheBarAndTheRails) {
    // The scene owns the boxes. They are measured again at each size, because the places that hold
    // them may move.
    std::vector<SceneObject*> taken;
    // Fills a place with a box of a given size, in its parent's layer. The strong colour makes it
    // easy to tell from the machine in the snapshots.
    auto take = [&](std::string_view place, Vec2 size) {
        SceneObject& box = SceneObject::Create("Box", &WaitFor(place));
        box.SetLayer(box.Parent()->Layer());
        box.SetRect({.sizeDelta = size});
        box.Add<Image>().SetColor({1, 0, 1, 0.8f});
        taken.push_back(&box);
    };
    for (auto rail : {"Edges/LeftRail", "Edges/RightRail"})
        for (int i = 0; i < 3; ++i)
            take(rail, {170, 170});
    take("Edges/Social", {170, 240});
    Drag("Bar/Spin", {}, 1.1); // the choices of automatic spins are buttons too
    Advance(0.5);

    for (Vec2 size : {Vec2{3840, 1080}, Vec2{2520, 1080}, Vec2{2340, 1080}, Vec2{1440, 1080}, Vec2{1728, 1080},
                      Vec2{2220, 1080}, Vec2{1920, 1080}}) {
        Screen::SetSize(size);
        Advance(0.2);
        Snapshot(fmt::format("{}", size.x));
        const Box screen = Camera::MainView().WorldBounds();
        // The world length of one pixel of a 1920 by 1080 layout. The smaller ratio counts: at
        // 2520 by 1080 the height decides, at 1440 by 1080 the width does, with three quarters of
        // what the height would give.
        const float pixel = std::min(screen.Width() / 1920, screen.Height() / 1080);
        std::vector<Box> covers{{{screen.min.x, screen.max.y - 120 * pixel}, screen.max}}; // the top bar
        auto isFree = [&](const Box& place) {
            return std::ranges::none_of(covers, [&](const Box& cover) { return cover.Overlaps(place); });
        };
        for (SceneObject* box : taken) {
            // Each box is tested before it joins the covers, so it meets the top bar and the boxes
            // before it but never itself. The third box of the left rail, for example, is held
            // against the bar and two boxes.
            EXPECT_TRUE(isFree(box->WorldRect())) << box->Path() << " at " << size.x;
            covers.push_back(box->WorldRect());
        }
        auto boundsOf = [&](std::string_view name) { return WaitFor(name).Get<SpriteRenderer>()->WorldBounds(); };
        for (auto name : {"ReelFrameOverlay", "ReelFrameOverlay/Logo", "Bar/Info", "LessBet", "Bar/Spin", "Choices"}) {
            constexpr Vec2 rim{0.05f, 0.05f}; // the pictures' clear edge
            const Box place{boundsOf(name).min + rim, boundsOf(name).max - rim};
            EXPECT_TRUE(isFree(place)) << name << " at " << size.x;
            // Two opposite corners are enough, since these boxes are not turned.
            EXPECT_TRUE(screen.Contains(place.min) && screen.Contains(place.max)) << name << " at " << size.x;
        }
        EXPECT_FALSE(boundsOf("Bar/Spin").Overlaps(boundsOf("ReelFrameOverlay"))) << size.x;
        // Without this a layout could pass by shrinking the reels until nothing overlaps any more.
        EXPECT_GT(boundsOf("ReelFrameOverlay").Height(), 700 * pixel) << "the reels are small at " << size.x;
        EXPECT_LT(screen.max.x - boundsOf("Bar/Spin").max.x, 0.4f) << "it keeps to the side at " << size.x;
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
        // The taps on the celebration must not have changed what stands on the reels.
        EXPECT_EQ(Shown("main"), Answered(0));
    }
}

TEST_F(MachineJourney, SpinsByItself) {
    Force("small");
    Tap("Bar/Spin");
    WaitForTheEnd();
    Advance(6); // its lines still show
    const Vec2 button = Sight::MiddleOf(WaitFor("Bar/Spin"));
    // Separate events in place of Drag keep the finger down for as long as the choices need to
    // appear.
    PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = button});
    WaitFor("Choices");
    Frames(1, 0.3); // until a player lets go; on a slow machine
    PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = button});
    Frames(3, 0.3);
    Picture("choices");
    // What lies outside the mask is not drawn, so the first and the fourth choice must have their
    // middles within it even when the frames are as long as 0.3 seconds.
    const Box seen = WaitFor("Choices/Mask").Get<SpriteMask>()->WorldBounds();
    for (auto choice : {"Choices/1", "Choices/4"})
        EXPECT_TRUE(seen.Contains(WaitFor(choice).Get<SpriteRenderer>()->WorldBounds().Center())) << choice;
    Tap("Choices/4");
    for (int i = 0; i < 3; ++i) {
        // Between two automatic spins IsSpinning is false. Each spin is therefore awaited from its
        // beginning, or one end could be counted twice.
        WaitUntil("the next spin has begun", [this] { return IsSpinning(); });
        WaitForTheEnd();
        if (i == 1) Picture("running");
    }
    Tap("Bar/Spin"); // no more
    WaitForTheEnd();
    // Long enough for another spin to begin if the tap had not ended the row.
    Advance(20);
    EXPECT_FALSE(IsSpinning());
}

TEST_F(MachineJourney, SpinsUntilABonusComesOrSomethingCoversIt) {
    // The outcomes are used up in this order. The first row takes "small", "big" and "free_spins",
    // the second takes one "lose", and the last one remains for a spin that should not come.
    for (auto kind : {"small", "big", "free_spins", "lose", "lose"})
        Force(kind);
    auto chooseUntilBonus = [this] {
        Drag("Bar/Spin", {}, 1.1);
        Advance(0.5);
        Picture("choices");
        Tap("Choices/1");
        WaitUntil("it has begun", [this] { return IsSpinning(); });
    };
    chooseUntilBonus();
    Advance(1);
    Picture("running");
    ClosePopup("won");
    ClosePopup("summary");
    Advance(15);
    // Three paid spins, the third of which brought the bonus that ends the row. The comma in the
    // text keeps a bet of 10000 from matching.
    EXPECT_EQ(Requests(R"("bet":1000,)"), 3);

    chooseUntilBonus();
    Tap("MenuButton");
    Tap("Menu/Settings");
    Tap("SettingsPopup/Panel/Close");
    Advance(15);
    // Just the spin that ran when the settings covered the machine has been added.
    EXPECT_EQ(Requests(R"("bet":1000,)"), 4);
    EXPECT_TRUE(CanTap("Bar/Spin"));
}

// The reels follow once they stand.
TEST_F(MachineJourney, ControlsFitAnotherShapeOfTheScreenAtOnce) {
    auto expectControls = [this] {
        // Two frames in which no time passes: a control that glides to its new place would still
        // be at the old one and fail.
        Frames(2, 0);
        const Box screen = Camera::MainView().WorldBounds();
        const Box sky = Scene::FindAllByTag("Background").front()->Get<SpriteRenderer>()->WorldBounds();
        EXPECT_TRUE(sky.Width() > screen.Width() * 0.99f && sky.Height() > screen.Height() * 0.99f);
        for (auto button : {"Bar/Info", "Bar/LessBet", "Bar/MoreBet", "Bar/MaxBet", "Bar/Spin"}) {
            const Box picture = WaitFor(button).Get<SpriteRenderer>()->WorldBounds();
            const Box box = Box::Around(picture.Center(), picture.Size() * 0.98f); // without its soft rim
            EXPECT_TRUE(screen.Contains(box.min) && screen.Contains(box.max)) << button;
            for (auto place : {"Edges/Social", "Edges/RightRail"})
                EXPECT_FALSE(box.Overlaps(WaitFor(place).WorldRect())) << button << ", " << place;
        }
    };
    for (Vec2 size : {Vec2{1440, 1080}, {2520, 1080}, {2880, 810}}) {
        SCOPED_TRACE(size.x);
        Spin("lose");
        Advance(0.5);
        Screen::SetSize(size);
        expectControls();
        // Shows that the controls were measured while the reels still turned. They are measured
        // again below, once the reels have followed.
        EXPECT_TRUE(IsSpinning());
        WaitForTheEnd();
        Advance(1);
        expectControls();
    }
    Tap("Bar/Info");
    Tap("Paytable/Close");
}

TEST_F(MachineJourney, SpinsWithoutEndAfterALongHold) {
    for (int i = 0; i < 4; ++i)
        Force("lose");
    Drag("Bar/Spin", {}, 2);
    // Held for 2 seconds rather than 1.1, the button starts a row at once, without a choice to
    // tap.
    WaitUntil("it has spun three times", [this] { return Requests("SES_SPIN") == 3; });
    WaitForTheEnd();
    Picture("running");
    EXPECT_EQ(WaitFor("Bar/Spin").Get<SpriteRenderer>()->GetSprite()->name, "auto");
    Tap("Bar/Spin");
    Advance(8);
    // A fourth spin may have begun before the tap that ends the row, a fifth may not.
    EXPECT_LE(Requests("SES_SPIN"), 4);
    EXPECT_EQ(WaitFor("Bar/Spin").Get<SpriteRenderer>()->GetSprite()->name, "spin");
}

TEST_F(MachineJourney, AHoldEndsBelowWhatCoversTheMachine) {
    const Vec2 finger = Sight::MiddleOf(WaitFor("Bar/Spin"));
    PostWindowEvent({.kind = WindowEvent::Kind::PointerDown, .position = finger});
    Advance(0.3);
    Order("popup", R"({"id": 6})");
    // Together with the 0.3 seconds before the popup, this is longer than either hold that the
    // other tests use to start automatic spins.
    Advance(3);
    PostWindowEvent({.kind = WindowEvent::Kind::PointerUp, .position = finger});
    Tap("Close");
    Advance(2);
    EXPECT_EQ(Requests("SES_SPIN"), 0);
    EXPECT_EQ(WaitFor("Bar/Spin").Get<SpriteRenderer>()->GetSprite()->name, "spin");
    Spin("lose");
    WaitForTheEnd();
    EXPECT_EQ(Requests("SES_SPIN"), 1);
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
    EXPECT_FALSE(IsSpinning());
    // One bet pays for the whole round, and the total holds the wins of all its games, also of the
    // free spins won on the way.
    EXPECT_EQ(CoinsOnServer(), 1'000'000 - 1000 + result->total_coins_won);
    EXPECT_EQ(Shown("main"), Answered(0));
    // Games count from 0, so of nine games the last is number 8. The windows of the free spins
    // must still show it when the main reels are back.
    EXPECT_EQ(Shown("freespins"), Answered(Games() - 1));
}

TEST_F(MachineJourney, SaysSoWhenFreeSpinsWinNothing) {
    // Writes one game of a round as JSON. Doubled braces come out as single ones, and the two
    // single pairs take the mode and whatever else is to follow. The text for the latter is no
    // format itself and has plain braces.
    auto game = [](std::string_view mode, std::string_view more) {
        return fmt::format(
            R"({{"type": "slot", "game_mode_name": "{}", "reel_symbols": ["AFKQ", "JFTE", "BFCA", "KQJT", "ECRB"],
            "final_reel_symbols": ["AFKQ", "JFTE", "BFCA", "KQJT", "ECRB"], "reel_stop_times": [100, 200, 300, 400, 500],
            "win_results": [{{}}]{}}})",
            mode, more);
    };
    constexpr auto award = R"(, "bonus_prizes": [{"game_type": "freespins", "game_name": "freespins", "rounds": 1}])";
    // The main game awards one free spin and the second game is that spin. Neither brings coins,
    // so "nothing" has to come where "summary" would.
    Order("round", fmt::format(R"({{"held": true, "result": {{"total_bet": 1000, "game_results": [{}, {}]}}}})",
                               game("main", award), game("freespins", R"(, "is_free_spin": true)")));
    Tap("Bar/Spin");
    ClosePopup("won");
    ClosePopup("nothing");
    Advance(3);
    EXPECT_TRUE(CanTap("Bar/Spin"));
    EXPECT_EQ(CoinsOnServer(), 1'000'000 - 1000);
}

TEST_F(MachineJourney, ShowsItsPaytable) {
    Tap("Bar/Info");
    for (int page = 1; page <= 3; ++page) {
        Advance(0.2);
        Picture(fmt::format("{}", page));
        // Tapped after the third page too, so the button must still answer there.
        Tap("Paytable/Right");
    }
    Tap("Paytable/Close");
    Advance(0.2);
    EXPECT_TRUE(CanTap("Bar/Spin"));

    Tap("MenuButton");
    Advance(1);
    Tap("Menu/Paytable");
    WaitFor("PaytablePopup");
    Advance(0.6);
    Picture("from-the-menu");
}

// The server may know more than this machine's bundle.
TEST_F(MachineJourney, PlaysOnWithoutWhatItLacks) {
    Order("round", R"({"win": 500, "result": {"total_coins_won": 500, "total_bet": 1000, "game_results": [{
        "type": "slot", "game_mode_name": "main", "reel_symbols": ["ZAZA", "AZKQ", "ZJTE", "QQQQ", "RZBC"],
        "final_reel_symbols": ["ZAZA", "AZKQ", "ZJTE", "QQQQ", "RZBC"], "coins_won": 500,
        "winning_symbols": ["AZA", "...", "...", "...", "..."], "winning_paylines": [1, 77],
        "payline_winning_symbols": {"1": "**...", "77": "*****"}, "bigwin_animation": {"animation": "Nothing"},
        "animations": [{"animation": "Nowhere", "event_name": "KVR.SlotEngine.Client.Project.UI.DisplayWinsSignal"}],
        "expansions": [{"reel": 2, "animation": "Missing", "clip": "none", "added_symbol": "Z"}],
        "win_results": [{"coins_won": 500, "winning_symbols": ["AZA", "...", "...", "...", "..."], "winning_paylines": [1],
                         "grid_win_animation_names": ["Unknown"]}]}]}})");
    ExpectError("");
    Tap("Bar/Spin");
    WaitForTheEnd();
    Advance(6);
    for (auto lacking : {"Z in main", "'Missing'", "paylineIdx 76"})
        EXPECT_TRUE(log.Has(lacking)) << lacking;
    // An ordinary round must follow and show the right symbols, with nothing left over from the
    // one before.
    Force("lose");
    Tap("Bar/Spin");
    WaitForTheEnd();
    EXPECT_EQ(Shown("main"), Answered(0));
}
