/*
 * Plays the FuseGulch machine on the screen: dynamite, giant symbols, diamond patterns, banners
 * for five and six of a kind, and a pick game on two levels. The expected places and sums are
 * taken from the games in the server's first answer, and Cell turns a reel and a row into a point
 * of the scene. Most tests stop a round halfway with PlayUntil, look or tap, and then let Finish
 * bring it to its end before the next one begins.
 */
#include "app/machine/ISlotMachineManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/draw/SpriteRenderer.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

// A place and not a name, because the tests tap here while a banner or the pick game has the
// screen.
constexpr Vec2 SpinButton{808, -412};

class FuseGulchJourney : public RoundsJourney {
protected:
    FuseGulchJourney() : RoundsJourney("FuseGulch") {}

    JsonView Game(std::size_t index) const { return answers.front()["game_results"][index]; }

    // Searches below the engine only, and gives null when there is no engine or nothing blows up.
    SceneObject* Explosion() { // an indicator has the same name
        SceneObject* engine = Find("Session/Engine");
        return engine ? engine->FindByName("Blast") : nullptr;
    }

    // Where a reel and a row meet, both counted from 1.
    Vec2 Cell(float reel, float row) {
        const Box window = WaitFor("ReelFrameOverlay/Reels").Get<SpriteRenderer>()->WorldBounds();
        // The window holds six reels and four rows, with y growing upwards. Reel 1, row 1 lies
        // 2.5/6 of the width left of the middle and 1.5/4 of the height above it; halves are
        // allowed, so 3.5 and 2.5 give the middle itself.
        return window.Center() + window.Size() * Vec2{(reel - 3.5f) / 6, (2.5f - row) / 4};
    }
    void ExpectAt(const SceneObject& object, Vec2 place) {
        EXPECT_NEAR(object.Position().x, place.x, 0.1) << object.Name();
        EXPECT_NEAR(object.Position().y, place.y, 0.1) << object.Name();
    }

    // Leaves the round open with the banner on the screen; the caller has to end it.
    void SpinUntilBanner(std::string_view kind, std::string_view banner) {
        Begin(kind);
        PlayUntil("the banner is there", [&] { return Find(banner) != nullptr; });
    }
    bool IsHeldByBanner() { return Session().XofAKindHandler.IsAnimating.Value(); }
};

}

TEST_F(FuseGulchJourney, DropsBlastsAndJoinsSymbols) {
    Picture("opened");
    Play("lose");

    Begin("exploding_wilds");
    PlayUntil("the dynamite blows", [this] { return Explosion() != nullptr; });
    JsonView explosion = Game(0)["explosions"][0];
    ExpectAt(*Explosion(), Cell(float(explosion["x"].Integer()), float(explosion["y"].Integer())));
    Finish();

    // One picture stands for the whole block while it wins.
    Begin("big_symbol");
    PlayUntil("its wins are shown", [this] { return !IsSpinning(); });
    Advance(0.3);
    JsonView block = Game(0)["symbol_animations"][0];
    // From the first cell to the middle of the block it is half of the scale less one: a block of
    // 3 that starts at reel 2, row 1 has its middle at reel 3, row 2.
    const float half = float(block["x_scale"].Integer() - 1) / 2;
    const Vec2 middle = Cell(float(block["reel_index"].Integer()) + half, float(block["offset"].Integer()) + half);
    const float row = Cell(1, 1).y - Cell(1, 2).y;
    // The points tried lie 0.7 of a row above and below the middle. A picture of one cell reaches
    // only about half a row, so just one that spans the block contains both.
    EXPECT_TRUE(std::ranges::any_of(WaitFor("FuseGulchSlot").GetAllInChildren<Skeleton>(), [&](Skeleton* symbol) {
        const Box bounds = symbol->WorldBounds();
        return symbol->Object().IsActiveInHierarchy() && symbol->Get<KVR::SlotEngine::Client::SymbolHelper>() &&
               bounds.Contains(middle + Vec2{row, row} * 0.7f) && bounds.Contains(middle - Vec2{row, row} * 0.7f);
    }));
    Snapshot("giant");
    Finish();

    Begin("mega");
    PlayUntil("the carts roll", [this] { return Find("GoldRush") != nullptr; });
    Advance(1.1);
    Snapshot("gold-rush");
    Finish();

    LeafThroughThePaytable(5);
}

TEST_F(FuseGulchJourney, DrawsADiamondAroundItsBags) {
    // A pattern round may bring only patterns without an animation, so up to twelve are played
    // until one draws a diamond.
    for (int rounds = 0; rounds < 12; ++rounds) {
        Begin("pattern");
        for (auto& [index, win] : Game(0)["win_results"].Entries()) {
            const std::string name(win["grid_win_animation_names"][0].Text());
            if (name.empty()) continue;
            PlayUntil("the diamond is there", [&] { return Find(name) != nullptr; });
            // Its first bag is the left one.
            for (int reel = 1; reel <= 4; ++reel)
                if (auto row = win["winning_grid_pattern_groups"][0][std::size_t(reel - 1)].Text().find('G');
                    row != std::string::npos) {
                    ExpectAt(*Find(name), Cell(float(reel + 1), float(row + 1)));
                    Finish();
                    PlayUntil("the celebration is over", [this] { return !Session().IsWinAnimating(); });
                    return Snapshot("diamond");
                }
        }
        Finish();
    }
    FAIL() << "only diagonals";
}

TEST_F(FuseGulchJourney, CelebratesFiveAndSixOfAKind) {
    SpinUntilBanner("six_of_a_kind", "SixOfAKind");
    EXPECT_FALSE(Find("FiveOfAKind"));
    EXPECT_TRUE(Find("SixOfAKind/Symbol/Picture")) << "what has won";
    const int requests = Requests("SES_SPIN");
    Advance(0.4);
    // After 0.4 seconds the tap must neither close the banner nor reach the button beneath it and
    // spin.
    TapAt(SpinButton);
    Advance(0.3);
    EXPECT_TRUE(IsHeldByBanner()) << "too early to tap it away";
    EXPECT_EQ(Requests("SES_SPIN"), requests);
    EXPECT_FALSE(Session().IsWinAnimating());
    Snapshot("six");
    // By now, 0.7 seconds in, a tap anywhere closes it. The machine is let go at once, and the
    // picture is gone a little later.
    TapAt({});
    EXPECT_FALSE(IsHeldByBanner());
    Advance(0.6);
    EXPECT_FALSE(Find("SixOfAKind"));
    Finish();

    SpinUntilBanner("five_of_a_kind", "FiveOfAKind");
    // Left alone, the banner still holds the machine after 1.8 seconds and has let go by 2.1.
    Advance(1.8);
    EXPECT_TRUE(IsHeldByBanner());
    Snapshot("five");
    Advance(0.3);
    EXPECT_FALSE(IsHeldByBanner());
    Finish();

    Begin("five_of_a_kind");
    // Automatic spins shorten the banner, which is over after 1.1 seconds here. The switch is
    // turned off again before Finish, so that no further spins follow.
    Session().IsAutoSpin.Set(true);
    PlayUntil("the banner is there", [this] { return IsHeldByBanner(); });
    Advance(1.1);
    EXPECT_FALSE(IsHeldByBanner()) << "in fast automatic spins";
    Session().IsAutoSpin.Set(false);
    Finish();

    SpinUntilBanner("six_of_a_kind", "SixOfAKind");
    // Closes the machine under its banner: the banner must go with it, and the next machine must
    // still be able to show its own.
    Get<App::ISlotMachineManager>().CloseMachine().Execute();
    WaitForTheLobby();
    EXPECT_FALSE(Find("SixOfAKind"));
    Open("MoonVault");
    Spin("five_of_a_kind");
    WaitFor("FiveOfAKind");
}

TEST_F(FuseGulchJourney, DigsOnTwoLevels) {
    for (auto kind : {"pickem_picks", "pickem_multiplier", "pickem_win_all"}) {
        SCOPED_TRACE(kind);
        Play(kind);
        EXPECT_EQ(std::ranges::count(popups, "PickemEnterPopup", &SeenPopup::name), 1);
        EXPECT_EQ(std::ranges::count(popups, "PickemSummaryPopup", &SeenPopup::name), 1);
        EXPECT_EQ(SummedUp(), BonusWin());
    }

    // The second level counts on from the first one's total.
    Begin("pickem_level_two");
    PlayUntil("a boulder is cracked", [this] { return picks == 1; });
    const int requests = Requests("SES_SPIN");
    // The button must not start a spin while the pick game is open.
    TapAt(SpinButton);
    Advance(1.5);
    EXPECT_EQ(Requests("SES_SPIN"), requests);
    Picture("boulders");
    // The boards differ in size, and the mine is known by having a place 12 but no 13.
    PlayUntil("the mine is open", [this] { return Find("Board/12") && !Find("Board/13"); });
    Advance(1.5);
    // Before any pick on this level, the plate already shows what the first one has won.
    WaitToRead("Win/Plate/Amount", Written(Game(1)["coins_won"].Integer()));
    WaitToRead("Picks/Plate/Amount", "3");
    Picture("mine");
    PlayUntil("the carts are open", [this] { return Find("MissedPick") != nullptr; });
    Advance(1);
    Snapshot("carts");
    Finish();
    EXPECT_EQ(SummedUp(), BonusWin());
    Play("small");
}

TEST_F(FuseGulchJourney, GoesOnAfterARestart) {
    PlayWithRestart("exploding_wilds", [this] { return Explosion() != nullptr; });
    PlayWithRestart("pickem", [this] { return picks == 2; });
    // The restart falls into the second level, when the first one has been shown and the reels
    // before it.
    PlayWithRestart("pickem_level_two", [this] { return gamesShown == 2; });
    EXPECT_EQ(popups.size(), 1) << "one summary for both levels";
    EXPECT_EQ(SummedUp(), BonusWin());
    Play("pickem");
}
