#include "app/machine/ISlotMachineManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/draw/SpriteRenderer.h"
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

class FuseGulchJourney : public RoundsJourney {
protected:
    FuseGulchJourney() : RoundsJourney("FuseGulch") {}

    JsonView Game(std::size_t index) const { return answers.front()["game_results"][index]; }

    // Where a reel and a row meet, both counted from 1.
    Vec2 Cell(float reel, float row) {
        const Box window = WaitFor("ReelFrameOverlay/Reels").Get<SpriteRenderer>()->WorldBounds();
        return window.Center() + window.Size() * Vec2{(reel - 3.5f) / 6, (2.5f - row) / 4};
    }
    void ExpectAt(const SceneObject& object, Vec2 place) {
        EXPECT_NEAR(object.Position().x, place.x, 0.1) << object.Name();
        EXPECT_NEAR(object.Position().y, place.y, 0.1) << object.Name();
    }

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
    PlayUntil("the dynamite blows", [this] { return Find("Blast") != nullptr; });
    JsonView explosion = Game(0)["explosions"][0];
    ExpectAt(*Find("Blast"), Cell(float(explosion["x"].Integer()), float(explosion["y"].Integer())));
    Finish();

    Play("big_symbol");
    Play("big");

    LeafThroughThePaytable(5);
}

TEST_F(FuseGulchJourney, DrawsADiamondAroundItsBags) {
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
                    return Finish();
                }
        }
        Finish();
    }
    FAIL() << "only diagonals";
}

TEST_F(FuseGulchJourney, CelebratesFiveAndSixOfAKind) {
    SpinUntilBanner("six_of_a_kind", "SixOfAKind");
    EXPECT_FALSE(Find("FiveOfAKind"));
    const int requests = Requests("SES_SPIN");
    Advance(0.4);
    TapAt({808, -412}); // the spin button
    Advance(0.3);
    EXPECT_TRUE(IsHeldByBanner()) << "too early to tap it away";
    EXPECT_EQ(Requests("SES_SPIN"), requests);
    EXPECT_FALSE(Session().IsWinAnimating());
    Snapshot("six");
    TapAt({});
    EXPECT_FALSE(IsHeldByBanner());
    Advance(0.6);
    EXPECT_FALSE(Find("SixOfAKind"));
    Finish();

    SpinUntilBanner("five_of_a_kind", "FiveOfAKind");
    Advance(1.8);
    EXPECT_TRUE(IsHeldByBanner());
    Snapshot("five");
    Advance(0.3);
    EXPECT_FALSE(IsHeldByBanner());
    Finish();

    SpinUntilBanner("six_of_a_kind", "SixOfAKind");
    Get<App::ISlotMachineManager>().CloseMachine().Execute();
    WaitForTheLobby();
    EXPECT_FALSE(Find("SixOfAKind"));
    Open("MoonVault");
    Spin("five_of_a_kind");
    WaitFor("FiveOfAKind");
}

TEST_F(FuseGulchJourney, DigsOnTwoLevels) {
    for (auto kind : {"pickem_picks", "pickem_multiplier", "pickem_win_all", "pickem_level_two"}) {
        SCOPED_TRACE(kind);
        Play(kind);
        EXPECT_EQ(std::ranges::count(popups, "PickemEnterPopup", &SeenPopup::name), 1);
        EXPECT_EQ(std::ranges::count(popups, "PickemSummaryPopup", &SeenPopup::name), 1);
        EXPECT_EQ(SummedUp(), BonusWin());
    }
    Play("small");
}

TEST_F(FuseGulchJourney, GoesOnAfterARestart) {
    PlayWithRestart("exploding_wilds", [this] { return Find("Blast") != nullptr; });
    PlayWithRestart("pickem", [this] { return picks == 2; });
    PlayWithRestart("pickem_level_two", [this] { return gamesShown == 2; });
    Play("pickem");
}
