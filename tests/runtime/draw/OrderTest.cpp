// What is drawn over what, and in how few calls.
#include "DrawTest.h"

namespace Tests {

namespace {

std::string drawn;

// Writes its object's name when it is drawn.
class Probe : public Drawable {
public:
    Box LocalBounds() const override { return {}; }

protected:
    void Draw(DrawList&) override { drawn += Object().Name() + " "; }
};

class Independent : public DrawScope {
    const Group* SortsAsGroup() const override { return &_group; }
    Group _group{SortingLayer({}), 5, true};
};

class Fading : public DrawScope {
public:
    float alpha = 1;

protected:
    Color ScopeTint() const override { return Color::White().WithAlpha(alpha); }
};

class OrderTest : public DrawTest {
public:
    OrderTest() { SetSortingLayers({"back", "Default", "front"}); }

    Probe& Add(std::string name, int order = 0, SceneObject* parent = nullptr, std::string layer = {}) {
        auto& probe = SceneObject::Create(std::move(name), parent).Add<Probe>();
        probe.SetOrder(order);
        probe.SetSortingLayer(std::move(layer));
        return probe;
    }
    std::string Drawn() {
        drawn.clear();
        Renderer::Get().Collect();
        return drawn;
    }
};

}

TEST_F(OrderTest, SortsByLayerThenOrderThenPlaceInTheTree) {
    auto& first = Add("a");
    auto& below = Add("b", 0, &first.Object());
    Add("c", -2'000'000'000);
    Add("d", -5, nullptr, "front");
    Add("e", 2'000'000'000, nullptr, "back");
    EXPECT_EQ(Drawn(), "e c a b d ");

    below.Object().SetParent(nullptr);
    below.Object().SetAsFirstSibling();
    EXPECT_EQ(Drawn(), "e c b a d ");
    first.Object().SetActive(false);
    EXPECT_EQ(Drawn(), "e c b d ");
    first.Object().SetActive(true);
    first.SetOrder(1);
    below.Object().Destroy();
    EXPECT_EQ(Drawn(), "e c a d ") << "what was destroyed is skipped at once";
}

TEST_F(OrderTest, GroupsAreDrawnAsOneThing) {
    Add("under", 1);
    auto& group = SceneObject::Create("group").Add<SortingGroup>();
    group.SetOrder(2);
    Add("low", -100, &group.Object());
    auto& inner = SceneObject::Create("inner", &group.Object()).Add<SortingGroup>();
    Add("deep", 500, &inner.Object());
    Add("high", 100, &group.Object());
    Add("over", 3);
    EXPECT_EQ(Drawn(), "under low deep high over ");

    group.SetOrder(4);
    EXPECT_EQ(Drawn(), "under over low deep high ");
    auto& flying = SceneObject::Create("flying", &inner.Object()).Add<Independent>();
    Add("coin", 0, &flying.Object());
    EXPECT_EQ(Drawn(), "under over low deep high coin ");
    inner.SetEnabled(false);
    EXPECT_EQ(Drawn(), "under over low high deep coin ");
}

TEST_F(OrderTest, WhatFadedOutIsNotDrawn) {
    auto& scope = SceneObject::Create("scope").Add<Fading>();
    Add("a", 0, &scope.Object());
    EXPECT_EQ(Drawn(), "a ");
    scope.alpha = 0;
    EXPECT_EQ(Drawn(), "");
}

TEST_F(OrderTest, OneCallAPageAndMask) {
    auto page = Plain(), other = Plain();
    for (int i = 0; i < 50; ++i)
        AddSprite(page, Red, {float(i), 0});
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 1);
    auto& last = AddSprite(other, Red);
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 2);
    last.SetSprite(page);
    last.SetMaskMode(MaskMode::Inside);
    SceneObject::Create("mask").Add<SpriteMask>().SetSprite(page);
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 4) << "mask, unmasked, masked, end of the mask";
}

}
