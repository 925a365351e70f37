/*
 * Checks the loading views, the crown, the dimmer and the toasts by moving test time and looking
 * up views in the scene by name. Requests to show, fill and hide go through one loading manager,
 * and views appear some frames later, so many cases are about what happens in between. A fill
 * asked for early waits for its view, and hiding drops both the view and the fill. The wait for
 * each check is chosen to fall clearly before or after a change.
 */
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/GlobalDimmerManager.h"
#include "app/ui/toasts/ToastManager.h"
#include "runtime/ui/Slider.h"
#include "tests/app/ui/StageTest.h"

namespace {

using namespace App;
using Tests::TestBundles;

class LoadingTest : public Tests::StageTest {
protected:
    // Owls gets a background 16 wide, which tells it from the usual one of 1920. The toast Dark
    // asks for a dimmer.
    LoadingTest()
        : StageTest({{"owls/pictures/Owls/Sprites/Loading/Owls_loading_bg.svg", TestBundles::Square(16)},
                     {"owls/templates/Toasts/Dark.json", R"({ "rect": {}, "ToastBase": { "hasDimmer": true } })"}}) {}

    static bool IsSeen(std::string_view view) { return Scene::FindByName(view); }
    static float Bar() { return Scene::FindByName("Bar")->Get<Slider>()->FillAmount(); }

    ILoadingManager& loading = Get<ILoadingManager>();
};

}

TEST_F(LoadingTest, TheBarFillsOnceTheViewIsUpAndALaterFillGoesOnFromThere) {
    std::string heard;
    // This fill waits for the view, so 5 of its 10 s bring the bar to half of 0.2. The later fill
    // replaces it, and "first" is not heard.
    loading.FillToMaxProgress(0.2f, 10, [&] { heard += "first "; });
    loading.ShowLoading({.OnComplete = [&] { heard += "up "; }});
    loading.ShowLoading(LoadingViewType::AllInLoading);
    Advance(5);
    EXPECT_TRUE(IsSeen("LoadingView") && !IsSeen("AllInLoadingView"));
    EXPECT_NEAR(Bar(), 0.1, 0.01);
    loading.FillToMaxProgress(1, 1, [&] { heard += "full"; });
    Advance(0.5);
    // The new fill starts from 0.1 and covers the remaining 0.9 in a second, so after half of it
    // the bar is at 0.1 + 0.45 = 0.55.
    EXPECT_NEAR(Bar(), 0.55, 0.03);
    Advance(10);
    EXPECT_EQ(heard, "up full");
}

TEST_F(LoadingTest, AFillFromBeforeTheViewDoesNotReplaceOneThatCameWithIt) {
    bool isFull = false;
    loading.FillToMaxProgress(0.7f, 2);
    // The callback runs when the view is up, which is also when the waiting fill to 0.7 would
    // start. The fill to 1 must win.
    loading.ShowLoading({.OnComplete = [&] { loading.FillToMaxProgress(1, 1, [&] { isFull = true; }); }});
    Advance(5);
    EXPECT_TRUE(isFull);
    EXPECT_EQ(Bar(), 1);
}

TEST_F(LoadingTest, HidingEndsWhatIsUnderWay) {
    loading.ShowLoading(LoadingViewType::Default);
    loading.FillToMaxProgress(1, 1, [] { ADD_FAILURE() << "the load was given up"; });
    loading.HideLoading();
    Advance(2);
    EXPECT_FALSE(IsSeen("LoadingView")) << "it was still on its way";

    loading.ShowLoading(LoadingViewType::Default);
    loading.FillToMaxProgress(1, 1, [] { ADD_FAILURE() << "the load was given up"; });
    Advance(0.5);
    loading.HideLoading();
    Advance(2);
    EXPECT_FALSE(IsSeen("LoadingView") || loading.Visible.Value());
    EXPECT_EQ(loading.Progress.Value(), 0);
}

TEST_F(LoadingTest, AMachineShowsItsOwnPictureIfItHasOne) {
    // Bats has no picture and falls back to the usual view. Owls comes again after it, to show
    // that the fallback does not stick.
    for (auto [machine, view, width] : {std::tuple{"Owls", "SlotLoadingWithBgView", 16},
                                        {"Bats", "LoadingView", 1920},
                                        {"Owls", "SlotLoadingWithBgView", 16}}) {
        loading.ShowLoading({.Type = LoadingViewType::SlotLoadingWithBg, .MachineName = machine});
        Frames(10);
        ASSERT_TRUE(IsSeen(view)) << machine;
        EXPECT_EQ(Scene::FindByName(view)->Find("Background")->Get<Image>()->GetSprite()->size.x, width);
        loading.HideLoading();
        Frames();
    }
}

TEST_F(LoadingTest, AMachineThatWasAnnouncedShowsItsPictureAtOnce) {
    loading.PreloadSlotLoadingBg("Owls");
    // The picture loads in these frames, before the view is asked for.
    Frames(10);
    loading.ShowLoading({.Type = LoadingViewType::SlotLoadingWithBg, .MachineName = "Owls"});
    Frames();
    EXPECT_TRUE(IsSeen("SlotLoadingWithBgView"));
}

TEST_F(LoadingTest, TheCrownStaysWhileAnyoneWantsItButNotForEver) {
    struct Step {
        std::string_view what;
        int displays, removals;
        double seconds;
        bool isSeen;
    };
    // The steps build on one another, so a crown left by one is still there in the next. The
    // removal too many must not count against later displays. One forgotten display lasts more
    // than 9 s and less than 11; two last more than 11 and less than 21.
    for (auto [what, displays, removals, seconds, isSeen] : {
             Step{"over before it has loaded", 1, 1, 1, false},
             Step{"one of two is done", 2, 1, 1, true},
             Step{"both, and one too many", 0, 2, 1, false},
             Step{"forgotten", 1, 0, 9, true},
             Step{"for too long", 0, 0, 2, false},
             Step{"forgotten twice", 2, 0, 11, true},
             Step{"for twice as long", 0, 0, 10, false},
         }) {
        for (int i = 0; i < displays + removals; ++i)
            i < displays ? loading.DisplayCrownLoading() : loading.RemoveCrownLoading();
        Advance(seconds, 0.1);
        EXPECT_EQ(IsSeen("CrownLoadingView"), isSeen) << what;
        EXPECT_EQ(loading.CrownLoadingVisible.Value(), isSeen) << what;
    }
}

TEST_F(LoadingTest, TheDimmerFadesOutFromFullAlsoWhileItFadesIn) {
    Frames(5);
    GlobalDimmerView& view = *Get<GlobalDimmerManager>().View;
    view.AnimateDimmerIn(1, [] { ADD_FAILURE() << "it was stopped"; });
    Advance(0.2);
    view.AnimateDimmerOut(1);
    // The fade in had reached about a fifth. Fading out starts from full at once and drops the
    // callback of the fade it stopped.
    EXPECT_EQ(view.Dimmer->Alpha(), 1);
    Advance(1.1);
    EXPECT_FALSE(IsSeen("Sheet"));
}

TEST_F(LoadingTest, ToastsDimTheGameUntilTheLastHasGone) {
    auto& toasts = Get<IToastManager>();
    ToastBase& first = toasts.ShowFromResources("Dark");
    Advance(1);
    toasts.ShowFromResources("Dark");
    first.OnPointerClick({});
    Advance(2.5);
    EXPECT_EQ(Scene::FindAllByType<ToastBase>().size(), 1u);
    // One toast has gone and the other is still up, so the dimmer must stay until that one leaves
    // as well.
    EXPECT_TRUE(toasts.View->Dimmer->IsEnabled());
    Advance(1);
    EXPECT_FALSE(Scene::FindByType<ToastBase>() || toasts.View->Dimmer->IsEnabled());
}
