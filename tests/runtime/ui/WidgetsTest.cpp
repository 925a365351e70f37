/*
 * Uses the widgets as a player would, by tapping, dragging and typing at places on the screen, and
 * checks both what they show and what they tell their listeners. Most tests collect the calls of a
 * listener in a counter, a list or a text, so that a call too many or in the wrong order fails as
 * well as a missing one. Where a test runs through a table of cases, these share the widget.
 */
#include "runtime/device/Device.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Dropdown.h"
#include "runtime/ui/Slider.h"
#include "runtime/ui/TextInput.h"
#include "runtime/ui/Toggle.h"
#include "tests/runtime/ui/UiTest.h"

using namespace Tests;

namespace {

using WidgetsTest = UiTest;

}

TEST_F(WidgetsTest, ButtonsClickOnlyWhenTheyCanBeUsed) {
    auto& panel = Add("panel", {600, 400});
    auto& group = panel.Add<CanvasGroup>();
    auto& button = AddPicture<Button>("button", {200, 100}, {}, &panel);
    int clicks = 0;
    button.onClick.Add(button, [&] { ++clicks; });
    struct Case {
        std::string_view what;
        std::function<void(bool)> set;
    };
    // Each set(true) puts one obstacle in the way and set(false) takes it away again, so every
    // case starts with a usable button and tests its own obstacle alone.
    for (auto& [what, set] : {Case{"not interactable", [&](bool on) { button.SetInteractable(!on); }},
                              Case{"disabled", [&](bool on) { button.SetEnabled(!on); }},
                              Case{"its group is not interactable", [&](bool on) { group.SetInteractable(!on); }}}) {
        set(true);
        Tap({0, 0});
        EXPECT_EQ(clicks, 0) << what;
        set(false);
        Tap({0, 0});
        // Reads the count and sets it back to 0 for the next case.
        EXPECT_EQ(std::exchange(clicks, 0), 1) << "no longer " << what;
    }
    button.onClick.RemoveAll();
    Tap({0, 0});
    EXPECT_EQ(clicks, 0) << "listeners can be replaced";
}

TEST_F(WidgetsTest, ButtonsAnswerThePressAtOnceAndKeepTheirSize) {
    auto& button = AddPicture<Button>("button", {200, 100});
    int clicks = 0;
    button.onClick.Add(button, [&] { ++clicks; });
    button.Object().SetLocalScale(2);
    // At scale 2 the button reaches 200 to the side and 100 up, so this point is only 2 inside its
    // corner. As soon as the button shrinks, the finger is outside of what is drawn, and the
    // release must still count as a click.
    const Vec2 edge{198, 98};
    Down(edge);
    EXPECT_LT(button.Object().LocalScale().x, 2) << "in the frame of the press";
    Advance(0.3);
    Up(edge);
    EXPECT_EQ(clicks, 1) << "it has shrunk below the finger";
    // The second press comes while the button may still be returning from the first. If it took
    // the scale of that moment for the usual one, the button would not come back to exactly 2.
    Tap({0, 0});
    Tap({0, 0});
    Advance(0.5);
    EXPECT_EQ(button.Object().LocalScale().x, 2);
    Down({0, 0});
    Frames(3);
    // No frame runs between hiding and checking: the scale has to be restored by the hiding
    // itself, since a hidden button could not finish its movement.
    button.Object().SetActive(false);
    EXPECT_EQ(button.Object().LocalScale().x, 2) << "hidden while pressed";
}

TEST_F(WidgetsTest, OneToggleOfAGroupIsOn) {
    auto& page = Show(R"({ "rect": { "size": [900, 300] }, "ToggleGroup": {}, "children": [
        { "name": "a", "rect": { "position": [-300, 0] }, "Image": {}, "Toggle": { "on": true, "group": "#", "shownOn": "#a/mark" },
          "children": [ { "name": "mark", "rect": {} } ] },
        { "name": "b", "rect": {}, "Image": {}, "Toggle": { "group": "#", "shownOn": "#b/mark" },
          "children": [ { "name": "mark", "rect": {} } ] },
        { "name": "c", "rect": { "position": [300, 0] }, "Image": {}, "Toggle": { "group": "#" } } ] })");
    // Listeners are added only after this frame, so what the toggles do at their start is not in
    // the text that is compared.
    Frames();
    std::string heard;
    for (auto name : {"a", "b", "c"}) {
        auto& toggle = *page.Find(name)->Get<Toggle>();
        // The name is captured by value because the loop variable changes, while the text is
        // shared by all three listeners.
        toggle.onValueChanged.Add(toggle, [&heard, name](bool on) { heard += std::string(name) + (on ? "+ " : "- "); });
    }
    EXPECT_TRUE(page.Find("a/mark")->IsActive());
    EXPECT_FALSE(page.Find("b/mark")->IsActive());
    Tap({0, 0});
    EXPECT_FALSE(page.Find("a/mark")->IsActive());
    EXPECT_TRUE(page.Find("b/mark")->IsActive());
    Tap({0, 0});
    Tap({300, 0});
    // The tap on b turns a off before b goes on. The second tap on b adds nothing, and the tap on
    // c gives the last two entries. Within a group the old one is told first.
    EXPECT_EQ(heard, "a- b+ b- c+ ") << "the selected one stays on when tapped";
    // A tap cannot leave the group without a selection, but this call can.
    page.Get<ToggleGroup>()->SetAllOff();
    EXPECT_EQ(page.Get<ToggleGroup>()->Selected(), nullptr);
}

TEST_F(WidgetsTest, SlidersFollowTheFinger) {
    auto& slider =
        *Show(
             R"({ "rect": { "size": [400, 60] }, "Image": {}, "Slider": { "most": 10, "whole": true, "handle": "#handle", "fill": "#fill" },
        "children": [ { "name": "fill", "rect": { "anchor": "stretch" } }, { "name": "handle", "rect": { "size": [40, 40] } } ] })")
             .Get<Slider>();
    std::vector<float> values;
    slider.onValueChanged.Add(slider, [&](float value) { values.push_back(value); });
    // The slider runs from -200 to 200, so 40 of its width make one step. The moves end at about
    // -103, -7 and 90, which is 2.4, 4.8 and 7.25 and rounds to 2, 5 and 7. The press at the left
    // end leaves the value at 0 and so tells nothing. The finger leaves the slider's height of 60
    // on its way, which must not end the drag.
    Drag({-200, 0}, {90, 50}, 3);
    EXPECT_EQ(values, (std::vector<float>{2, 5, 7})) << "whole numbers, each told once";
    // 7 of 10 is 280 of the width of 400, and the handle's centre is as far from the left end:
    // -200 + 280 = 80.
    EXPECT_NEAR(slider.Object().Find("fill")->Size().x, 280, 0.1);
    EXPECT_NEAR(slider.Object().Find("handle")->LocalPosition().x, 80, 0.1);
    slider.SetValue(99);
    EXPECT_EQ(slider.Value(), 10);
}

TEST_F(WidgetsTest, TextIsTyped) {
    auto& input =
        *Show(
             R"({ "rect": { "size": [600, 80] }, "Image": {}, "TextInput": { "text": "#text", "placeholder": "#hint", "limit": 12 },
        "children": [ { "name": "text", "rect": { "anchor": "stretch" }, "Text": { "align": "Left" } }, { "name": "hint", "rect": {} } ] })")
             .Get<TextInput>();
    SceneObject& hint = *input.Object().Find("hint");
    std::string heard;
    input.onSubmit.Add(input, [&](std::string text) { heard += "submit " + text + " "; });
    input.onFocus.Add(input, [&] { heard += "focus "; });
    input.onBlur.Add(input, [&] { heard += "blur "; });
    // Text and keys are separate events, as a keyboard gives them, and each is followed by a frame
    // so that the next one finds its effect.
    auto type = [&](std::string text) { PostWindowEvent({.kind = Kind::Text, .text = std::move(text)}), Frames(); };
    auto press = [&](Key key, bool shift = false, bool control = false) {
        PostWindowEvent({.kind = Kind::KeyDown, .key = key, .shift = shift, .control = control});
        Frames();
    };
    type("nobody listens");
    EXPECT_EQ(input.Value(), "");
    EXPECT_TRUE(hint.IsActive());

    Tap({0, 0});
    type("Zoë <b>");
    // The field shows what was typed as it is: something that looks like markup stays text.
    EXPECT_EQ(input.Object().Find("text")->Get<Text>()->GetText(), "Zoë <b>");
    EXPECT_FALSE(hint.IsActive());
    struct Case {
        std::string_view what;
        std::function<void()> act;
        std::string_view value;
    };
    // The cases build on each other's text, caret and selection, so their order matters. "Zoë"
    // loses a letter of two bytes at once. With the caret between Z and o, a typed "-" gives
    // "Z-o", and Delete then takes the o. Home with shift selects all of "Z-", and the line break
    // in what replaces it is dropped.
    for (auto& [what, act, value] :
         {Case{"whole characters go", [&] { input.SetValue("Zoë"), press(Key::Backspace); }, "Zo"},
          Case{"at the caret", [&] { press(Key::Left), type("-"), press(Key::Delete); }, "Z-"},
          Case{"what is selected is replaced", [&] { press(Key::Home, true), type("ab\ncd"); }, "abcd"},
          Case{"cut and pasted",
               [&] {
                   // Selects all and cuts it, which leaves the field empty, types an x and pastes
                   // the cut "abcd" twice, which makes 9 characters. In the next case 3 of the 6
                   // letters fit the limit of 12, though each takes two bytes: characters are
                   // counted, not bytes.
                   press(Key::A, false, true), press(Key::X, false, true), type("x"), press(Key::V, false, true),
                       press(Key::V, false, true);
               },
               "xabcdabcd"},
          Case{"no longer than its limit", [&] { type("éééééé"); }, "xabcdabcdééé"}}) {
        act();
        EXPECT_EQ(input.Value(), value) << what;
    }
    input.SetValue("done");
    press(Key::Enter);
    Tap({0, 0});
    Tap({0, 300});
    // Enter submits and also takes the focus away, so the next tap gives a second "focus". The tap
    // at 300 is outside the field, which blurs it without a submit.
    EXPECT_EQ(heard, "focus submit done blur focus blur ");
}

TEST_F(WidgetsTest, DropdownsOpenAboveEverything) {
    auto& dropdown = *Show(R"({ "rect": { "size": [300, 60] }, "Image": {}, "RectMask": {},
        "Dropdown": { "options": ["Reg", "Big", "Free"], "caption": "#caption", "list": "#list", "item": "#list/item" },
        "children": [ { "name": "caption", "rect": {}, "Text": {} },
          { "name": "list", "rect": { "position": [0, -200], "size": [300, 300] }, "Image": {}, "VerticalLayout": {},
            "children": [ { "name": "item", "rect": { "size": [300, 100] }, "Image": {}, "Button": {},
              "children": [ { "name": "label", "rect": {}, "Text": {} } ] } ] } ] })")
                          .Get<Dropdown>();
    std::vector<int> values;
    dropdown.onValueChanged.Add(dropdown, [&](int value) { values.push_back(value); });
    auto& caption = *dropdown.Object().Find("caption")->Get<Text>();
    Frames();
    EXPECT_EQ(caption.GetText(), "Reg");
    AddPicture<Button>("in front", {1000, 1000});
    // The dropdown is the canvas's first child. It is moved behind the large button in the order
    // of siblings, since the button, added later, covers the same place.
    canvas.Object().Child(0).SetAsLastSibling();

    Tap({0, 0});
    ASSERT_TRUE(dropdown.IsOpen());
    // The open list reaches from -50 down to -350, outside the dropdown's own RectMask. Its three
    // items are 100 high each, so -200 is the middle of the second, "Big".
    Tap({0, -200});
    EXPECT_EQ(caption.GetText(), "Big");
    EXPECT_FALSE(dropdown.IsOpen());
    Tap({0, 0});
    // 700 is beside the list and also beside the large button, which ends at 500.
    Tap({700, 0});
    EXPECT_FALSE(dropdown.IsOpen()) << "a tap beside the list closes it";
    dropdown.SetValue(-1);
    EXPECT_EQ(caption.GetText(), "");
    // Opening the list and closing it without a choice tells nothing, while -1, which stands for
    // no option, is told like any other change.
    EXPECT_EQ(values, (std::vector<int>{1, -1}));
}
