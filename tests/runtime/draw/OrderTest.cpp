// What is drawn over what, and in how few calls.
#include "DrawTest.h"
#include "runtime/draw/DrawListData.h"

namespace Tests {

namespace {

// Shared by the probes of a test; Drawn empties it before each collection.
std::string drawn;

// Writes its object's name when it is drawn.
class Probe : public Drawable {
public:
    // Empty, and yet a probe is drawn: bounds without any extent do not keep Draw from being
    // called.
    Box LocalBounds() const override { return {}; }

protected:
    void Draw(DrawList&) override { drawn += Object().Name() + " "; }
};

class Independent : public DrawScope {
    const Group* SortsAsGroup() const override { return &_group; }
    // Order 5 is compared with the outermost things and not within the enclosing groups. Below,
    // "coin" therefore comes after a whole group of order 4, though inside "inner" it would have
    // come before "deep" with its 500.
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
    Probe& Add(std::string name, int order = 0, SceneObject* parent = nullptr, std::string layer = {}) {
        auto& probe = SceneObject::Create(std::move(name), parent).Add<Probe>();
        probe.SetOrder(order);
        probe.SetSortingLayer(std::move(layer));
        return probe;
    }
    // Collect calls Draw on what is visible, in the order of drawing, so the names come out in
    // that order.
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
    // The layer outranks the order: "e" comes first despite its huge order, since "Background"
    // lies below the default layer, and "d" comes last in spite of -5. Orders of this size must
    // not spill over into the comparison of layers.
    Add("e", 2'000'000'000, nullptr, "Background");
    EXPECT_EQ(Drawn(), "e c a b d ");

    below.Object().SetParent(nullptr);
    // With equal order the place in the tree decides, so "b" now precedes "a".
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
    // Orders inside a group count only there: -100 does not bring "low" below "under", nor does
    // 100 lift "high" above "over".
    Add("low", -100, &group.Object());
    auto& inner = SceneObject::Create("inner", &group.Object()).Add<SortingGroup>();
    // The inner group takes part with its own order 0, between -100 and 100, so the 500 of "deep"
    // does not count outside it.
    Add("deep", 500, &inner.Object());
    Add("high", 100, &group.Object());
    Add("over", 3);
    EXPECT_EQ(Drawn(), "under low deep high over ");

    group.SetOrder(4);
    EXPECT_EQ(Drawn(), "under over low deep high ");
    auto& flying = SceneObject::Create("flying", &inner.Object()).Add<Independent>();
    Add("coin", 0, &flying.Object());
    EXPECT_EQ(Drawn(), "under over low deep high coin ");
    // Without the inner group "deep" is compared directly with its neighbours in the outer one,
    // and its 500 now puts it after "high".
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

TEST_F(OrderTest, OneThatThrowsLeavesTheOthersDrawn) {
    class Broken : public Drawable {
        Box LocalBounds() const override { return {}; }
        void Draw(DrawList& list) override {
            // Three quads are requested and left unfilled before the throw. The collection has to
            // go on with "b" after that.
            list.Quads({}, 3);
            throw std::runtime_error("no picture");
        }
    };
    Add("a");
    SceneObject::Create("broken").Add<Broken>();
    Add("b");
    Log::Capture log;
    EXPECT_EQ(Drawn(), "a b ");
    EXPECT_TRUE(log.Has("broken") && log.Has("no picture")) << log.Text();
}

TEST_F(OrderTest, OneCallForEightPagesAndOneMask) {
    auto page = Plain(), other = Plain();
    for (int i = 0; i < 50; ++i)
        AddSprite(page, Red, {float(i), 0});
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 1);
    // Seven new textures and the first make eight pages, which still fit into one call, additive
    // effect included. The ninth, `other`, needs a second.
    for (int i = 0; i < 7; ++i)
        AddSprite(Plain(), Red).SetEffect(Effect::Additive);
    AddSprite(page, Red);
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 1);
    auto& last = AddSprite(other, Red);
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 2);
    // Back to eight pages, so that the calls counted next come from the mask alone.
    last.SetSprite(page);
    last.SetMaskMode(MaskMode::Inside);
    SceneObject::Create("mask").Add<SpriteMask>().SetSprite(page);
    EXPECT_EQ(Renderer::Get().Collect().drawCalls, 4) << "mask, unmasked, masked, end of the mask";
}

// A rectangle's quads are cut where the mask's edge runs, and their picture with them; nothing else changes.
TEST(DrawListTest, CutsQuadsAtARectangle) {
    const Box clip{{0, 0}, {2, 2}};
    struct Case {
        std::string_view what;
        Box quad;
        bool mirrored;
        Box expected, uv; // none: left out
    };
    // An example: the quad from x = -1 to 1 is cut at 0, halfway, so its picture starts at u =
    // 0.5. The one across a corner reaches from 1 to 5 by 1 to 3 and ends at 2 both ways, which
    // leaves a quarter of u and half of v.
    for (auto& [what, quad, mirrored, expected, uv] :
         {Case{"inside", {{0, 0}, {1, 1}}, false, {{0, 0}, {1, 1}}, {{0, 0}, {1, 1}}},
          Case{"outside", {{3, 0}, {4, 1}}, false, {}, {}},
          Case{"across the left edge", {{-1, 0}, {1, 1}}, false, {{0, 0}, {1, 1}}, {{0.5f, 0}, {1, 1}}},
          Case{"across a corner", {{1, 1}, {5, 3}}, false, {{1, 1}, {2, 2}}, {{0, 0}, {0.25f, 0.5f}}},
          Case{"mirrored", {{-1, 0}, {1, 1}}, true, {{0, 0}, {1, 1}}, {{0, 0}, {0.5f, 1}}},
          Case{"larger on all sides", {{-2, -2}, {6, 6}}, false, {{0, 0}, {2, 2}}, {{0.25f, 0.25f}, {0.5f, 0.5f}}}}) {
        DrawList::Data data;
        DrawList list(data);
        data.clip = &clip;
        auto corners = list.Quads({}, 1);
        // Mirroring swaps the sides but keeps u = 0 on the first corner. After the cut at x = 0
        // the half from u = 0 to 0.5 remains, instead of 0.5 to 1.
        float left = mirrored ? quad.max.x : quad.min.x, right = mirrored ? quad.min.x : quad.max.x;
        corners[0] = {left, quad.min.y, 0, 0, ~0u, 0};
        corners[1] = {right, quad.min.y, 1, 0, ~0u, 0};
        corners[2] = {right, quad.max.y, 1, 1, ~0u, 0};
        corners[3] = {left, quad.max.y, 0, 1, ~0u, 0};
        data.Finish();
        // Both boxes start empty and grow with each vertex. If everything was cut away they stay
        // empty, like the expected ones, and no call may be left either.
        Box found, foundUv;
        for (std::size_t i = 0; i < data.vertices.Size(); ++i) {
            const Vertex& vertex = data.vertices.Data()[i];
            found.Include(Vec2{vertex.x, vertex.y});
            foundUv.Include(Vec2{vertex.u, vertex.v});
        }
        EXPECT_EQ(found, expected) << what;
        EXPECT_EQ(foundUv, uv) << what;
        EXPECT_EQ(data.calls.size(), expected.IsEmpty() ? 0 : 1) << what;
    }
}

}
