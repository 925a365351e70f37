/*
 * Posts pointer events to the window, lets frames run and compares what the objects have heard
 * with one string, so that order counts as much as number. Listen hangs handlers on an object that
 * append to heard, and Heard hands that text over and empties it for the next check. Places given
 * to Tap, Down, Move and Up count in pixels from the middle of the screen. Taps that should not
 * belong together need a pause such as Advance(1) between them, since quick ones in a row are tied
 * to what the first has pressed.
 */
#include "runtime/core/ObjectTree.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Layers.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/Collider.h"
#include "runtime/input/EventSystem.h"
#include "runtime/input/EventTrigger.h"
#include "runtime/input/Input.h"
#include "runtime/input/LateTaps.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/CanvasGroup.h"
#include "tests/runtime/ui/UiTest.h"

using namespace Tests;

namespace {

// Writes down the pointer events of objects: "a.Down a.Up".
class PointerTest : public UiTest {
public:
    // May be called again for the same object to hear more kinds, as the trigger is reused; naming
    // a kind twice would write it down twice. The handlers keep a reference to the object but a
    // copy of kind, which ends with the loop.
    EventTrigger& Listen(SceneObject& object, std::initializer_list<PointerEventKind> kinds) {
        auto& trigger = object.GetOrAdd<EventTrigger>();
        for (PointerEventKind kind : kinds)
            trigger.Add(kind, trigger, [this, &object, kind](const PointerEvent&) {
                heard += (heard.empty() ? "" : " ") + object.Name() + "." + std::string(EnumName(kind));
            });
        return trigger;
    }
    EventTrigger& AddUi(std::string name, Vec2 size, Vec2 position = {}, SceneObject* parent = nullptr) {
        SceneObject& object = Add(std::move(name), size, position, parent);
        object.Add<Image>();
        return Listen(object, Presses);
    }
    BoxCollider& AddSprite(std::string name, int order, Vec2 position = {}) {
        SceneObject& object = SceneObject::Create(std::move(name));
        object.SetPosition(position);
        object.Add<SpriteRenderer>().SetOrder(order);
        auto& collider = object.Add<BoxCollider>();
        collider.SetSize({1, 1});
        Listen(object, Presses);
        return collider;
    }
    std::string Heard() { return std::exchange(heard, ""); }

    static constexpr std::initializer_list<PointerEventKind> Presses = {PointerEventKind::Down, PointerEventKind::Up,
                                                                        PointerEventKind::Click};
    std::string heard;
};

}

TEST_F(PointerTest, CamerasDecideBeforeOrdersWhatIsDrawnAndTouched) {
    Show(R"({"children": [{"Camera": {"line": "Popups"}}, {"Camera": {"line": "Main"}}, {"Camera": {"line": "Ui"}}]})");
    // So high that the popup could not win by order: what puts it in front later can only be its
    // camera or its layer.
    canvas.SetOrder(1000);
    AddUi("lobby", {100, 100});
    auto& above = SceneObject::Create("above").Add<Canvas>();
    AddUi("popup", {100, 100}, {}, &above.Object());
    auto touched = [&] { return Advance(1), Tap({}), Heard(); }; // no tap is the last one's second
    EXPECT_EQ(touched(), "lobby.Down lobby.Up lobby.Click");

    above.SetCamera(Camera::All().back());
    EXPECT_EQ(touched(), "popup.Down popup.Up popup.Click");
    EXPECT_EQ(Renderer::Get().Collect().vertices, 8) << "each is drawn once";
    Camera::All().back()->SetEnabled(false);
    EXPECT_EQ(Renderer::Get().Collect().vertices, 4) << "no other camera draws it";

    above.SetCamera(nullptr);
    // The last camera is still off, so with no camera of its own the popup gets in front by its
    // layer alone.
    above.Object().SetLayer(LayerNamed("UI"));
    EXPECT_EQ(touched(), "popup.Down popup.Up popup.Click") << "what is below inherits the layer";
    EXPECT_EQ(Renderer::Get().Collect().vertices, 8);
}

TEST_F(PointerTest, WhatIsSeenOnTopIsTouched) {
    canvas.SetOrder(10);
    AddSprite("low", 1);
    auto& high = AddSprite("high", 2, {0.4f, 0});
    AddUi("button", {100, 100}, {200, 0});
    AddSprite("behind", 3, {2, 0});
    AddSprite("in front", 11, {2.4f, 0});

    struct Case {
        std::string_view what;
        Vec2 place;
        std::string_view heard;
    };
    // A unit is 100 pixels: "low" reaches from -50 to 50 and "high" from -10 to 90. At 170 the
    // button covers "behind", as 10 is above 3; at 230 "in front", which starts at 190, wins with
    // 11.
    for (auto& [what, place, expected] :
         {Case{"a sprite alone", {-30, 0}, "low.Down low.Up low.Click"},
          Case{"the upper of two sprites", {20, 0}, "high.Down high.Up high.Click"},
          Case{"the interface keeps touches from what is behind it", {170, 0}, "button.Down button.Up button.Click"},
          Case{"but not from what is in front of it", {230, 0}, "in front.Down in front.Up in front.Click"},
          Case{"nothing", {0, 300}, ""}}) {
        Tap(place);
        EXPECT_EQ(Heard(), expected) << what;
    }
    high.SetEnabled(false);
    Advance(1);
    Tap({20, 0});
    EXPECT_EQ(Heard(), "low.Down low.Up low.Click") << "the upper collider is off";
    high.SetEnabled(true);
    high.Get<SpriteRenderer>()->SetMaskMode(MaskMode::Inside);
    Tap({20, 0});
    EXPECT_EQ(Heard(), "low.Down low.Up low.Click") << "no mask shows the upper one";
}

TEST_F(PointerTest, ThePressedOneIsAlwaysReleased) {
    auto& sprite = AddSprite("sprite", 0);
    auto& button = AddUi("button", {100, 100}, {300, 0});

    Down({0, 0});
    sprite.SetEnabled(false);
    Up({0, 0});
    EXPECT_EQ(Heard(), "sprite.Down sprite.Up") << "its collider was switched off meanwhile";

    Down({300, 0});
    Move({500, 0});
    Up({500, 0});
    EXPECT_EQ(Heard(), "button.Down button.Up") << "dragged off";

    Down({340, 0});
    // The finger stays at 340 while the button shrinks and goes 200 up, which leaves nothing under
    // it. A press that has not moved still counts as a click then.
    button.Object().SetLocalScale(0.5f);
    button.Object().SetAnchoredPosition({300, 200});
    Up({340, 0});
    EXPECT_EQ(Heard(), "button.Down button.Up button.Click") << "it moved away from under a finger that rested";
    Down({300, 200});
    // Added last, so it lies on top of the button once that is back at {300, 0}; a covered button
    // gets its release but no click.
    AddUi("cover", {100, 100}, {300, 0});
    button.Object().SetAnchoredPosition({300, 0});
    Up({300, 200});
    EXPECT_EQ(Heard(), "button.Down button.Up") << "it moved below something else";
    button.Object().SetLocalScale(1);
    canvas.Object().Children().back()->DestroyNow();

    Down({300, 0});
    PostWindowEvent({.kind = Kind::FocusLost});
    // The lost focus already ends the press, which is why the later Up at the same place makes no
    // click.
    Frames();
    Up({300, 0});
    EXPECT_EQ(Heard(), "button.Down button.Up") << "the window lost the focus";

    // The button goes while its own event is being handed out, so the tap's release has nobody
    // left to go to.
    button.Add(PointerEventKind::Down, button, [&](const PointerEvent&) { button.Object().DestroyNow(); });
    Tap({300, 0});
    EXPECT_EQ(Heard(), "button.Down") << "destroyed by its own press";
}

TEST_F(PointerTest, ATapThatIsMeantForWhatHasGonePressesNothing) {
    AddUi("below", {400, 400});
    auto& popup = Add("popup", {400, 400});
    auto& group = popup.Add<CanvasGroup>();
    auto& button = AddUi("button", {200, 100}, {}, &popup);
    Tap({});
    Tap({10, 0});
    EXPECT_EQ(Heard(), "button.Down button.Up button.Click button.Down button.Up button.Click") << "it is still there";

    std::function<void()> onClick;
    // onClick is empty until it is set in the loop below, and an empty std::function throws when
    // called. The last two cases leave it empty, which works because they go by leave and do not
    // click the button.
    button.Add(PointerEventKind::Click, button, [&](const PointerEvent&) { onClick(); });
    auto close = [&] { group.SetBlocksTouches(false); }; // as a popup does while it shrinks
    auto tap = [&] { Tap({}); };
    Add("shield", {1000, 1000}, {}, &popup).Add<LateTaps>();
    auto leave = [&] { popup.SetActive(false); };
    struct Case {
        std::string_view what;
        std::function<void()> onClick, go;
        double later;
        Vec2 place;
        std::string_view touched;
    };
    // After a click, a second tap is swallowed at 0.1 seconds and 10 pixels away, but not at 0.55
    // seconds or 80 pixels away. What goes without a tap swallows even one 80 pixels off at 0.25
    // seconds, and no longer at 0.35.
    for (auto& [what, click, go, later, place, touched] :
         {Case{"the second of two quick taps", close, tap, 0.1, {10, 0}, ""},
          Case{"on what is hidden at once", [&] { popup.SetActive(false); }, tap, 0.1, {10, 0}, ""},
          Case{"another tap", close, tap, 0.55, {}, "below"},
          Case{"quickly, but elsewhere", close, tap, 0.1, {80, 0}, "below"},
          Case{"it has gone by itself", {}, leave, 0.25, {80, 0}, ""},
          Case{"longer ago", {}, leave, 0.35, {80, 0}, "below"}}) {
        onClick = click;
        go();
        Heard();
        Advance(later);
        Tap(place);
        EXPECT_EQ(Heard(), touched.empty() ? "" : fmt::format("{0}.Down {0}.Up {0}.Click", touched)) << what;
        // Both are set back, as a case may have used either way of closing; the second that
        // follows keeps the next case's tap from counting as this one's.
        popup.SetActive(true);
        group.SetBlocksTouches(true);
        Advance(1);
    }

    onClick = close;
    // Post runs no frame, so both taps are handled in the one below, before the closed popup could
    // be shown.
    for (auto kind : {Kind::PointerDown, Kind::PointerUp, Kind::PointerDown, Kind::PointerUp})
        Post(kind, {});
    Frames();
    EXPECT_EQ(Heard(), "button.Down button.Up button.Click") << "two taps in one slow frame";
    // A single frame that lasts two seconds. The tap after it is still swallowed, so the time
    // spent in that frame does not count as time in which the button was seen to be gone.
    Frames(1, 2);
    Tap({});
    EXPECT_EQ(Heard(), "") << "the frame that showed it gone took long";
}

// Whether that was a button, a tap beside something, or has opened something else. Who goes on for longer is heard.
TEST_F(PointerTest, AllQuickTapsInARowAreMeantForWhatTheFirstHasPressed) {
    Listen(AddUi("below", {400, 400}).Object(), {PointerEventKind::Enter});
    auto& button = AddUi("button", {200, 100});
    button.Add(PointerEventKind::Click, button, [&](const PointerEvent&) { button.Object().SetActive(false); });
    auto& shield = AddUi("shield", {1000, 1000});
    shield.Object().Add<LateTaps>();
    shield.Add(PointerEventKind::Down, shield, [&](const PointerEvent&) { shield.Object().SetActive(false); });
    auto& opener = AddUi("opener", {200, 100});
    auto& opened = AddUi("opened", {400, 400}).Object();
    opener.Add(PointerEventKind::Click, opener, [&](const PointerEvent&) { opened.SetActive(true); });
    for (EventTrigger* first : {&button, &shield, &opener})
        for (double pause : {0.2, 0.3, 0.4}) {
            SCOPED_TRACE(fmt::format("{} {}", first->Object().Name(), pause));
            for (EventTrigger* each : {&button, &shield, &opener})
                each->Object().SetActive(each == first);
            opened.SetActive(false);
            Advance(1);
            Heard();
            Tap({});
            EXPECT_TRUE(Heard().starts_with(first->Object().Name()));
            double seconds = 0;
            // Taps until something is heard, for about two seconds at most. With a pause of 0.2
            // that may be at 1.0 or 1.2, with 0.3 at 0.9 or 1.2 and with 0.4 only at 1.2, as each
            // tap before 0.85 has to be swallowed.
            for (std::string heard; heard.empty() && seconds < 2; heard = Heard()) {
                Advance(pause);
                seconds += pause;
                Tap({10, 0});
            }
            EXPECT_GT(seconds, 0.85);
            EXPECT_LT(seconds, 1.25);
        }
}

TEST_F(PointerTest, ASwitchHearsEachTapThoughItClosesWhatLiesBelowIt) {
    auto& shield = AddUi("shield", {1000, 1000}).Object();
    shield.Add<LateTaps>();
    auto& button = AddUi("switch", {200, 100});
    button.Add(PointerEventKind::Click, button, [&](const PointerEvent&) { shield.SetActive(!shield.IsActive()); });
    // The shield goes and comes back by turns. Pauses of 0.2 seconds make these quick taps in a
    // row, but the first has pressed the switch, which stays where it is, so each one counts.
    for (int tap = 0; tap < 5; ++tap, Advance(0.2)) {
        Tap({});
        EXPECT_EQ(Heard(), "switch.Down switch.Up switch.Click") << tap;
    }
}

TEST_F(PointerTest, DragsGoToTheOneThatFollowsThem) {
    auto& page = AddUi("page", {800, 400});
    Listen(page.Object(), {PointerEventKind::DragBegin, PointerEventKind::Drag, PointerEventKind::DragEnd});
    // Hears presses only, so a drag that starts on it goes on to its parent, the page.
    AddUi("item", {100, 100}, {}, &page.Object());
    std::vector<Vec2> places;
    page.Add(PointerEventKind::Drag, page, [&](const PointerEvent& event) {
        places.push_back(event.position - event.pressPosition);
        EXPECT_NEAR(event.worldDelta.x, event.delta.x / 100, 1e-5);
    });

    Down({0, 0});
    // Five pixels are still a tap; the fifty below make a drag, which releases the item without a
    // click.
    Move({5, 0});
    Up({5, 0});
    EXPECT_EQ(Heard(), "item.Down item.Up item.Click") << "a finger is never quite still";

    Down({0, 0});
    Move({50, 0});
    Move({80, 0});
    Up({80, 0});
    EXPECT_EQ(Heard(), "item.Down item.Up page.DragBegin page.Drag page.Drag page.DragEnd");
    EXPECT_EQ(places, (std::vector<Vec2>{{50, 0}, {80, 0}}));
}

TEST_F(PointerTest, GroupsCanvasesAndInputSystemsSwitchTouchesOff) {
    auto& panel = Add("panel", {400, 400});
    auto& group = panel.Add<CanvasGroup>();
    AddUi("button", {100, 100}, {}, &panel);
    AddSprite("behind", -1);
    auto& systems = SceneObject::Create("systems");
    struct Case {
        std::string_view what;
        std::function<void(bool)> set;
        std::string_view touched;
    };
    // set(true) takes the touches away and set(false) gives them back, hence the negations. The
    // last case adds the EventSystem when it first runs, so the cases before it do without this
    // one.
    for (auto& [what, set, touched] :
         {Case{"a group lets touches through", [&](bool on) { group.SetBlocksTouches(!on); }, "behind"},
          Case{"the canvas takes none", [&](bool on) { canvas.SetRaycaster(!on); }, "behind"},
          Case{"the group is hidden", [&](bool on) { panel.SetActive(!on); }, "behind"},
          Case{"no input system is active", [&](bool on) { systems.GetOrAdd<EventSystem>().SetEnabled(!on); }, ""}}) {
        set(true);
        Advance(1); // no tap is another one's second
        Tap({0, 0});
        std::string expected(touched);
        if (!touched.empty()) expected = fmt::format("{0}.Down {0}.Up {0}.Click", touched);
        EXPECT_EQ(Heard(), expected) << what;
        set(false);
        Advance(1);
        Tap({0, 0});
        EXPECT_EQ(Heard(), "button.Down button.Up button.Click") << "no longer: " << what;
    }
    EXPECT_EQ(EventSystem::Current(), systems.Get<EventSystem>());
}

TEST_F(PointerTest, PointersComeAndGo) {
    auto& panel = AddUi("panel", {400, 400}).Object();
    auto& item = AddUi("item", {100, 100}, {}, &panel).Object();
    for (SceneObject* object : {&panel, &item})
        Listen(*object, {PointerEventKind::Enter, PointerEventKind::Exit});
    Move({0, 0});
    EXPECT_EQ(Heard(), "item.Enter panel.Enter");
    EXPECT_TRUE(Input::IsOverUi());
    Move({100, 0});
    EXPECT_EQ(Heard(), "item.Exit");
    Move({300, 0});
    EXPECT_EQ(Heard(), "panel.Exit");
    EXPECT_FALSE(Input::IsOverUi());

    PostWindowEvent({.kind = Kind::PointerDown, .touch = true, .position = {960, 540}});
    Frames();
    PostWindowEvent({.kind = Kind::PointerUp, .touch = true, .position = {960, 540}});
    Frames();
    EXPECT_EQ(Heard(), "item.Down item.Enter panel.Enter item.Up item.Click item.Exit panel.Exit")
        << "a finger that is lifted is nowhere";
}

TEST_F(PointerTest, TheFramesInputCanBeRead) {
    struct Reader : Component {
        std::string seen;
        void LateUpdate() override {
            seen += Input::WentDown() ? "d" : "-";
            seen += Input::WentUp() ? "u" : "-";
            seen += Input::WentDown(Key::Escape) ? "e" : "-";
            seen += std::to_string(Input::TouchCount()) + " ";
        }
    };
    auto& reader = SceneObject::Create("reader").Add<Reader>();
    Down({10, 20});
    EXPECT_EQ(Input::PointerPosition(), (Vec2{970, 560}));
    PostWindowEvent({.kind = Kind::PointerDown, .pointer = 1});
    PostWindowEvent({.kind = Kind::KeyDown, .key = Key::Escape});
    Frames();
    Up({10, 20});
    Post(Kind::PointerDown, {});
    Post(Kind::PointerUp, {});
    Frames();
    // Each frame adds three marks and a count. The second finger, pointer 1, raises the count to 2
    // without a "d" and stays down, so 1 remains after the first is lifted; a press and a release
    // within one frame give both "d" and "u".
    EXPECT_EQ(reader.seen, "d--1 --e2 -u-1 du-1 ");
}
