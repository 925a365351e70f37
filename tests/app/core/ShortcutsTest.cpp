/*
 * Exercises small helpers for colours, numbers, lists, pools, layouts and images, mostly at the
 * edges of their input. Most calls are checked at once; the ones that load a picture or lock a
 * button need time to pass before their result can be seen.
 */
#include "app/core/shortcuts/Lists.h"
#include "app/core/shortcuts/Numbers.h"
#include "app/core/shortcuts/ObjectPool.h"
#include "app/core/shortcuts/Views.h"
#include "app/stock/Colors.h"
#include "app/stock/Positions.h"
#include "app/stock/Transformations.h"
#include "tests/Fixture.h"

using namespace App;
using ShortcutsTest = Tests::WorldTest;

TEST_F(ShortcutsTest, ColorsComeFromTextsOfSixOrEightDigits) {
    // The clear colour doubles as the answer for a text or number that cannot be read.
    const Color orange = Utils_Colors::getColorFromDecimal(255, 128, 0), none = Color::Clear();
    // Spaces around the text and a leading # are ignored. Of nine digits the first eight count,
    // while seven are refused, as are three.
    for (auto [text, color] : {std::pair{" #ff8000 ", orange},
                               {"FF8000", orange},
                               {"FF8000FF1", orange},
                               {"00000080", Utils_Colors::getColorFromDecimal(0, 0, 0, 128)},
                               {"#FFF", none},
                               {"GG0000", none},
                               {"FF80001", none},
                               {"  ", none}})
        EXPECT_EQ(Utils_Colors::getColorFromHex(text), color) << text;
    EXPECT_EQ(Utils_Colors::getColorFromDecimal(256, 0, 0), none);
}

TEST_F(ShortcutsTest, NumbersAndListsKeepToTheirEnds) {
    // Ties go to the even neighbour: 2.5 becomes 2 but 3.5 becomes 4, and 0.125, which a float
    // holds exactly, becomes 0.12.
    for (auto [value, digits, rounded] :
         {std::tuple{2.5f, 0, 2.0f}, {3.5f, 0, 4}, {1.2345f, 2, 1.23f}, {0.125f, 2, 0.12f}})
        EXPECT_FLOAT_EQ(Utils_SimpleMathShortcuts::LimitToDigitsNumber(value, digits), rounded);
    // The ends may be given in reverse; half of the way from 5 to 1 is still 3.
    EXPECT_EQ((ClampedFloat{5, 1}.GetClampedValueByPercent(0.5f)), 3);
    EXPECT_EQ((ClampedFloat{2, 2}.GetClampedPercentOfValue(2)), 1) << "an empty range divides nothing";

    const std::vector list{'a', 'b', 'c'};
    // Both directions wrap around the ends. An item that is not in the list gives the last one as
    // previous and the first one as next.
    for (auto [item, previous, next] : {std::tuple{'a', 'c', 'b'}, {'c', 'b', 'a'}, {'x', 'c', 'a'}}) {
        EXPECT_EQ(Util_ListsIterations::PreviousTo(list, item), previous);
        EXPECT_EQ(Util_ListsIterations::NextTo(list, item), next);
    }
}

TEST_F(ShortcutsTest, APoolGrowsOnlyWhenNothingIsFree) {
    SceneObject& original = SceneObject::Create("Coin");
    std::vector<Ref<SceneObject>> pool;
    auto pick = [&] { return &Utils_ObjectPooling::PickObjectFromPool(pool, original); };
    SceneObject *first = pick(), *second = pick();
    second->SetActive(false);
    // One entry is now destroyed and the other switched off. The next pick must skip the dead one,
    // take the idle one and switch it on, or the pick after it would return the same object again.
    // The pool ends with two entries, so the dead one takes no room.
    first->DestroyNow();
    EXPECT_EQ(pick(), second);
    EXPECT_NE(pick(), second);
    EXPECT_EQ(pool.size(), 2u);
}

TEST_F(ShortcutsTest, PlacesAreSavedAndPutBackInParts) {
    using namespace Utils_RectTransformation;
    SceneObject& object = SceneObject::Create("Panel");
    object.SetRect({.anchoredPosition = {1, 2}, .sizeDelta = {30, 40}});
    const RectTransformation saved = GetRectTransformation(object);
    SetRectTransformation(object, {});
    // Only the listed vectors are put back: the anchored position returns, while the size stays at
    // the zero set just before.
    SetRectTransformation(object, saved, DefaultListedVectors);
    EXPECT_EQ(object.Rect(), (RectLayout{.anchoredPosition = {1, 2}}));
    // Reset clears the other axis, so the y of 2 becomes 0.
    Utils_Positions::SetAnchoredPositionX(object, 5, OtherAxes::Reset);
    EXPECT_EQ(object.AnchoredPosition(), (Vec2{5, 0}));
}

TEST_F(ShortcutsTest, ImagesAndButtonsComeBackByThemselves) {
    Log::Capture log;
    auto &found = SceneObject::Create("Found").Add<Image>(), &lost = SceneObject::Create("Lost").Add<Image>();
    auto& button = found.Object().Add<Button>();
    // The image is hidden while it loads and must return to this alpha, not to 1. The one whose
    // picture cannot be found stays hidden, and its object's name is logged.
    found.SetAlpha(0.5f);
    ImageExtensions::SetImageFromAddressables(found, "close");
    ImageExtensions::SetImageFromAddressables(lost, "nowhere");
    ButtonExtensions::DisableInteractibilityByDuration(button, 1);
    EXPECT_EQ(found.Alpha(), 0);
    // The button is locked for one second, so 0.9 s is just before the end and the next 0.2 s just
    // after it.
    Advance(0.9);
    EXPECT_TRUE(found.GetSprite() && found.Alpha() == 0.5f);
    EXPECT_TRUE(lost.Alpha() == 0 && log.Has("error addressable image - Lost"));
    EXPECT_FALSE(button.IsInteractable());
    Advance(0.2);
    EXPECT_TRUE(button.IsInteractable());
}
