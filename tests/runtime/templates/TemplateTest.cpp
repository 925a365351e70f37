/*
 * Template texts are read, copied into live objects and checked against what the copies hold, how
 * their handlers run and which messages come out. View and Panel expose fields and methods of many
 * types to the reader, and their calls and woken members record what happened to them. Read parses
 * a text into a Template and gathers faults in problems; Instantiate then makes a live copy, on
 * which the checks look at references, inheritance from other templates, event handlers and
 * waking. The last classes declare what they need from animations, and MissingAnimations is held
 * against those declarations.
 */
#include "runtime/templates/Template.h"
#include "runtime/data/JsonFields.h"
#include "runtime/draw/Layers.h"
#include "runtime/templates/AnimationNeeds.h"
#include "runtime/templates/Expose.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

using namespace Tests;

namespace {

// Angry = 5 makes Wild 6, so a value differs from its place in the list. Texts and EnumName use
// the names, and a lookup by position would give a wrong mood here.
NAMED_ENUM(Mood, Calm, Angry = 5, Wild)

class Closeable { // found by interface
public:
    // The virtual destructor makes the class polymorphic, which Follow and the tests need to
    // dynamic_cast from a Closeable to a Component or Panel that it does not derive from.
    virtual ~Closeable() = default;
};

struct Reward {
    int Coins = 0;
    Ref<SceneObject> Icon;
    std::vector<Ref<SceneObject>> Sparks;
};
// Every member is Optional because the texts leave some out: the reward "a" is an empty object and
// m_Bonus gives an icon alone.
JSON_FIELDS(Reward, Optional("coins", &Reward::Coins), Optional("icon", &Reward::Icon),
            Optional("sparks", &Reward::Sparks))

class View : public Component {
public:
    // Handlers append here in the order they run, so comparing the whole vector checks both which
    // ran and in what order. It is not exposed, and a copy of a live object starts with an empty
    // one.
    std::vector<std::string> calls;

protected:
    // Texts write this as "speed", without the leading underscore, while fields with the prefix m_
    // keep it in their names.
    float _speed = 1;
    void Close() { calls.push_back("Close"); }
};

class Panel : public View, public Closeable {
public:
    const std::string& Title() const { return m_Title; }
    Event<> onOpen;
    Event<bool> onToggle;

    std::string m_Title = "default";
    Ref<SceneObject> m_Icon;
    Ref<Closeable> m_Other;
    std::vector<Ref<View>> m_Views;
    OrderedMap<std::string, Reward> m_Rewards;
    std::optional<Reward> m_Bonus;
    Mood m_Mood = Mood::Calm;
    Color m_Color;
    Easing m_Ease;
    Vec2 m_Offset;
    Vec3 m_Place;
    Curve m_Curve;
    ValueOrCurve m_Rate;
    Gradient m_Tint;
    const ClassInfo* m_Next = nullptr;
    // Counts the runs of Awake, which tells a template or an inactive copy (0) from a copy that
    // has been switched on (1).
    int woken = 0;

private:
    void Awake() override { ++woken; }
    // A coroutine among the handlers: its entry must stand between those of its neighbours, so the
    // event has to start it in turn.
    Routine Play(int times) {
        calls.push_back("Play " + std::to_string(times));
        co_return;
    }
    void SetMood(Mood mood) { calls.push_back("SetMood " + std::string(EnumName(mood))); }
    // A const method with a reference parameter, to show that handlers can bind to that shape too.
    // The const_cast is valid because the panels themselves are not const. It adds nothing to
    // calls, so the test looks at Title() instead.
    void SetTitle(const std::string& title) const { const_cast<Panel*>(this)->m_Title = title; }
    void Toggle(bool on) { calls.push_back(on ? "on" : "off"); }
    void Point(SceneObject* at) { calls.push_back("Point " + at->Name()); }
    // Closeable knows nothing of components, so this casts across to the other base of the same
    // object. The reference form throws std::bad_cast if the object is no Component.
    void Follow(Closeable& other) { calls.push_back("Follow " + dynamic_cast<Component&>(other).Object().Name()); }
    void Throw() { throw std::runtime_error("thrown by a handler"); }
};

// The second argument is the base class, and a class lists just its own members. Panel still finds
// Close through View: the fault test below gets "Close takes no value" for Panel.Close. Protected
// and private members may be listed.
EXPOSE(View, Component, _speed, Close)
EXPOSE(Panel, View, onOpen, onToggle, m_Title, m_Icon, m_Other, m_Views, m_Rewards, m_Bonus, m_Mood, m_Color, m_Ease,
       m_Offset, m_Place, m_Curve, m_Rate, m_Tint, m_Next, Play, SetMood, SetTitle, Toggle, Point, Follow, Throw)

class Player : public Component, public AnimationSource {
    // True when the needed name is a beginning of "show". The trigger "show" is found at 0, while
    // "OnShow" and "Idle" are not found and count as lacking.
    bool Has(const AnimationNeed& need) const override { return std::string_view("show").find(need.name) == 0; }
};
EXPOSE(Player, Component)

class Animated : public Component {
    Ref<Player> _player;
};
class Indicator : public Animated {};
EXPOSE(Animated, Component, _player)
EXPOSE(Indicator, Animated)
ANIMATION_NEEDS(Animated, "_player", Trigger("show"), Call("OnShow"))
ANIMATION_NEEDS(Indicator, "", State("Idle"))

struct TemplateTest : WorldTest {
    // Filled while a Template is constructed. Tests that expect a clean text compare it with an
    // empty vector, and loops over faults must clear it for each case.
    std::vector<std::string> problems;

    // The last part of the key becomes the name of a root that gives none: "popups/Test" makes an
    // object called "Test".
    Template Read(std::string_view text, std::string key = "popups/Test") {
        return Template(std::move(key), Json::Parse(text, true), problems);
    }
};

}

TEST_F(TemplateTest, ReadsObjectsAndFieldsOfEveryKind) {
    Template view = Read(R"({
        "active": false, "tag": "popup", "layer": "Popups", "position": [1, 2], "rotation": 90, "scale": 2,
        "Panel": { "speed": 0.5, "m_Title": "Hello", "m_Icon": "#Inner/Icon", "m_Other": "#", "m_Views": ["#Inner", "#"],
                   "m_Rewards": { "z": { "coins": 3, "icon": "#Inner/Icon", "sparks": ["#Inner"] }, "a": {} },
                   "m_Bonus": { "icon": "#" }, "m_Mood": "Wild", "m_Color": "#ff000080", "m_Ease": "InBack",
                   "m_Offset": [3, 4], "m_Place": 2 },
        "children": [
            { "name": "Inner", "rect": { "anchor": "stretchTop", "margin": [10, 20, 0, 0], "position": [5, -30] },
              "View": [{}, { "enabled": false, "speed": 3 }], // a comment
              "children": [{ "name": "Icon" }] }]
    })");
    EXPECT_EQ(problems, std::vector<std::string>());

    SceneObject& copy = Instantiate(view);
    EXPECT_EQ(copy.Name(), "Test");
    EXPECT_EQ(copy.Tag(), "popup");
    EXPECT_EQ(copy.Layer(), LayerNamed("Popups"));
    EXPECT_EQ(copy.Position(), Vec3(1, 2));
    EXPECT_EQ(copy.Rotation(), 90);
    EXPECT_EQ(copy.LocalScale(), Vec3(2, 2, 2));
    EXPECT_FALSE(copy.IsActive());

    auto& panel = *copy.Get<Panel>();
    auto& inner = copy.Child(0);
    EXPECT_EQ(panel.m_Title, "Hello");
    // References are paths from the root of the template, and "#" alone is the root. They must
    // lead to objects of this copy, not to those of the template it was made from.
    EXPECT_EQ(panel.m_Icon.Get(), &inner.Child(0));
    // Found on the root through its interface, since Closeable itself is not a component class.
    EXPECT_EQ(panel.m_Other.Get(), &panel);
    ASSERT_EQ(panel.m_Views.size(), 2u);
    // Inner has two Views and the reference takes the first, as Get does. The next entry finds the
    // root's Panel because it derives from View.
    EXPECT_EQ(panel.m_Views[0].Get(), inner.Get<View>());
    EXPECT_EQ(panel.m_Views[1].Get(), &panel);
    // The map keeps the order of the text, so "z" comes first although "a" would sort before it.
    EXPECT_EQ(panel.m_Rewards.begin()->second.Icon.Get(), &inner.Child(0));
    EXPECT_EQ(panel.m_Rewards.at("z").Sparks.at(0).Get(), &inner);
    EXPECT_EQ(panel.m_Bonus->Icon.Get(), &copy);
    EXPECT_EQ(panel.m_Mood, Mood::Wild);
    EXPECT_EQ(panel.m_Color, (Color{1, 0, 0, 128 / 255.0f}));
    EXPECT_EQ(panel.m_Ease.ease, Ease::InBack);
    EXPECT_EQ(panel.m_Offset, (Vec2{3, 4}));
    EXPECT_EQ(panel.m_Place, Vec3(2, 2, 2));

    // An array under a component's name adds one component per entry, in order.
    auto views = inner.GetAll<View>();
    ASSERT_EQ(views.size(), 2u);
    EXPECT_FALSE(views[1]->IsEnabled());
    // The margins 10 and 20 at the sides turn into a width of -30 relative to the stretched
    // anchors. The text gives no height, so 100 is the default.
    EXPECT_EQ(inner.Rect(), (RectLayout{{0, 1}, {1, 1}, {0.5f, 0.5f}, {5, -30}, {-30, 100}}));

    // Neither the template nor the copy has woken yet: the copy starts inactive by its text, and
    // Awake waits until it is switched on.
    EXPECT_EQ(view.Root().Get<Panel>()->woken, 0);
    EXPECT_EQ(panel.woken, 0);
    copy.SetActive(true);
    EXPECT_EQ(panel.woken, 1);
}

TEST_F(TemplateTest, FieldsOfValuesReadWhatTheyWrite) {
    struct Case {
        std::string_view field, text, written;
    };
    // One panel serves all cases. Each sets the field it reads back, so nothing left by an earlier
    // case matters.
    auto& panel = SceneObject::Create("panel").Add<Panel>();
    // The written form is the full one: [1, 2] gains z = 0 and a colour gains its alpha. Curve
    // keys without tangents get them from their neighbours: for (0,0), (1,4), (2,2) the ends take
    // the slopes 4 and -2, and the middle takes (2 - 0) / (2 - 0) = 1. A single key has no
    // neighbour and gets 0.
    for (auto& [name, text, written] : {
             Case{"m_Place", "[1, 2]", "[1.0,2.0,0.0]"},
             Case{"m_Color", "\"#FFCC00\"", "\"#ffcc00ff\""},
             Case{"m_Ease", "\"OutBounce\"", "\"OutBounce\""},
             Case{"m_Ease", "[[0, 0, 0, 2], [1, 1, 0, 0]]", "[[0.0,0.0,0.0,2.0],[1.0,1.0,0.0,0.0]]"},
             Case{"m_Curve", "[[0, 0], [1, 4], [2, 2]]", "[[0.0,0.0,4.0,4.0],[1.0,4.0,1.0,1.0],[2.0,2.0,-2.0,-2.0]]"},
             Case{"m_Rate", "0.1", "0.1"},
             Case{"m_Rate", "[1, 2]", "[1.0,2.0]"},
             Case{"m_Rate", "[[0, 1]]", "[[0.0,1.0,0.0,0.0]]"},
             Case{"m_Tint", R"([[0, "#ffffff"], [1, "#ffffff00"]])", R"([[0.0,"#ffffffff"],[1.0,"#ffffff00"]])"},
             Case{"m_Next", "\"View\"", "\"View\""},
         }) {
        const FieldInfo* field = panel.Class().Field(name);
        field->Set(panel, Json::Parse(text));
        Json json;
        field->type->write(field->In(panel), json, JsonMembers::OmitEmpty);
        EXPECT_EQ(json.View().Write(), written) << name;
    }
}

TEST_F(TemplateTest, LoadedTemplatesCanBeChangedBeforeTheyAreCopied) {
    Template view = Read(R"({ "Panel": {}, "children": [{ "name": "Title" }] })");
    view.Root().Get<Panel>()->m_Title = "changed";
    // This object lies outside the template, so the copy must keep pointing at it, whereas
    // references inside the template are turned towards the copy.
    view.Root().Get<Panel>()->m_Icon = &SceneObject::Create("elsewhere");
    view.Root().Child(0).Add<View>();
    view.Root().Child(0).SetActive(false);

    SceneObject& copy = Instantiate(view);
    EXPECT_EQ(copy.Get<Panel>()->m_Title, "changed");
    EXPECT_EQ(copy.Get<Panel>()->m_Icon->Name(), "elsewhere");
    EXPECT_TRUE(copy.Child(0).Get<View>());
    EXPECT_FALSE(copy.Child(0).IsActive());

    // By name, as texts are filled from equally named children.
    auto& panel = *copy.Get<Panel>();
    const FieldInfo* title = panel.Class().Field("m_Title");
    title->Set(panel, Json::Of("by name"));
    EXPECT_EQ(*title->As<std::string>(panel), "by name");
    // Asking for the wrong type gives null, while setting a value of the wrong kind throws, so a
    // caller can probe a field before using it.
    EXPECT_FALSE(title->As<int>(panel));
    EXPECT_THROW(title->Set(panel, Json::Array()), JsonError);
}

TEST_F(TemplateTest, StartsFromOtherTemplatesAndChangesThem) {
    TestBundles bundles;
    // The path under templates, without ".json", is the key that "use" and template fields name.
    bundles.Add("test/templates/pieces/Switch.json",
                R"({ "name": "Switch", "View": { "speed": 7 }, "Panel": { "m_Icon": "#Knob" },
                                   "children": [{ "name": "Knob", "children": [{ "name": "Light" }] }] })");
    bundles.Add("test/templates/items/Row.json", R"({ "Panel": { "m_Title": "a row" } })");
    bundles.Add("test/templates/Loop.json", R"({ "children": [{ "use": "Loop" }] })");
    bundles.Use();
    SceneObject* copy;
    {
        // The inner scope destroys the outer template before the checks, so whatever the copy
        // still needs must be held by the copy itself.
        Template view = Read(R"({
            "use": "pieces/Switch", "name": "Sound", "Panel": { "m_Title": "Sound", "m_Other": "items/Row" },
            "at": { "Knob/Light": { "View": {}, "active": false } },
            "children": [{ "use": "pieces/Switch", "Panel": { "m_Icon": "#Switch/Knob/Light" } }, { "use": "items/Row" }]
        })");
        EXPECT_EQ(problems, std::vector<std::string>());
        copy = &Instantiate(view);
    }
    EXPECT_EQ(copy->Name(), "Sound");
    auto& panel = *copy->Get<Panel>();
    EXPECT_EQ(copy->Components().size(), 3u); // two, and what keeps the row's template
    // "#Knob" was written in the used template and leads to the Knob of this copy, though the
    // outer text changed other fields of the same Panel.
    EXPECT_EQ(panel.m_Icon.Get(), copy->Find("Knob"));
    EXPECT_TRUE(copy->Find("Knob/Light")->Get<View>());
    EXPECT_FALSE(copy->Find("Knob/Light")->IsActive());
    // A path in the outer text starts at the outer root, even when it stands on a child that uses
    // another template. Hence it has to begin with "Switch".
    EXPECT_EQ(copy->Find("Switch")->Get<Panel>()->m_Icon.Get(), copy->Find("Switch/Knob/Light"));
    // New children follow those of the used template: Knob, then Switch, then Row. Row gets its
    // name from its key, as neither text names it.
    EXPECT_EQ(copy->Child(2).Name(), "Row");

    // A field's template lives on with the copy.
    auto& row = dynamic_cast<Panel&>(*panel.m_Other);
    EXPECT_EQ(Instantiate(row).m_Title, "a row");
    EXPECT_EQ(row.woken, 0);

    Log::Capture log;
    // The template still loads with its one child; the use of itself is logged instead of being
    // followed without end.
    EXPECT_EQ(Assets::LoadNow<Template>("Loop")->Root().ChildCount(), 1);
    EXPECT_TRUE(log.Has("template Loop # use: the template \"Loop\" contains itself")) << log.Text();
}

TEST_F(TemplateTest, HandlersRunInOrderOnTheCopy) {
    Template view = Read(R"({
        "Panel": {},
        "children": [
            { "name": "Button", "Panel": {
                "onOpen": [ "View.Close", { "call": "Panel.Throw" }, { "call": "Panel.Play", "with": 2 },
                            { "call": "Panel.SetMood", "with": "Angry" }, { "call": "Panel.SetTitle", "with": "new" },
                            { "call": "Panel.Point", "with": "#Button" }, { "call": "Panel.Follow", "with": "#", "on": "#" },
                            { "call": "Object.SetActive", "on": "#Button", "with": false } ],
                "onToggle": [ "Panel.Toggle", { "call": "Panel.Toggle", "with": true } ] } }]
    })");
    EXPECT_EQ(problems, std::vector<std::string>());
    SceneObject& copy = Instantiate(view);
    auto& button = *copy.Child(0).Get<Panel>();
    int listened = 0;
    // A listener from code joins the handlers of the text. It must run once although one handler
    // throws and another switches the object off.
    button.onOpen.Add(button, [&] { ++listened; });
    Log::Capture log;
    button.onOpen.Invoke();
    button.onToggle.Invoke(false);
    // Without "on" a handler acts on the button itself. Throw leaves no entry and does not stop
    // Play after it. Toggle takes the event's value when it has no "with", so Invoke(false) gives
    // "off" and then "on" from the fixed true.
    EXPECT_EQ(button.calls,
              (std::vector<std::string>{"Close", "Play 2", "SetMood Angry", "Point Button", "off", "on"}));
    // "on": "#" sends this call to the root, so it is missing from the button's list.
    EXPECT_EQ(copy.Get<Panel>()->calls, std::vector<std::string>{"Follow Test"});
    EXPECT_EQ(button.Title(), "new");
    EXPECT_FALSE(copy.Child(0).IsActive());
    EXPECT_EQ(listened, 1);
    EXPECT_TRUE(log.Has("thrown by a handler"));

    // Copying a live object carries the handlers of the text along and points them at the new
    // copy, whose own root records the call.
    SceneObject& second = Instantiate(copy);
    second.Child(0).Get<Panel>()->onOpen.Invoke();
    EXPECT_EQ(listened, 1); // what code has added is not copied
    EXPECT_EQ(second.Get<Panel>()->calls, std::vector<std::string>{"Follow Test"});
    button.onOpen.RemoveAll();
    button.onOpen.Invoke();
    EXPECT_EQ(listened, 1);
}

TEST_F(TemplateTest, TellsEveryFaultAndKeepsTheRest) {
    struct Case {
        std::string_view text, problem;
    };
    for (auto& [text, problem] : {
             Case{R"({ "Painting": {} })", "Painting: unknown component"},
             Case{R"({ "colour": 1 })", "colour: unknown"},
             Case{R"({ "rect": { "width": 1 } })", "rect.width: unknown"},
             Case{R"({ "rect": { "anchor": "upper" } })",
                  "rect.anchor: expected an anchor like \"topLeft\" or [0, 1], found \"upper\""},
             Case{R"({ "Panel": { "m_Name": 1 } })", "Panel.m_Name: unknown field"},
             Case{R"({ "Panel": { "m_Offset": [1] } })", "Panel.m_Offset: expected [x, y], found [1]"},
             Case{R"({ "Panel": { "m_Icon": "#Gone" } })", "Panel.m_Icon: no object \"#Gone\""},
             Case{R"({ "Panel": { "m_Icon": "gone" } })", "Panel.m_Icon: no template \"gone\""},
             Case{R"({ "Panel": { "m_Views": ["#Child"] } })", "Panel.m_Views[0]: no View on \"#Child\""},
             Case{R"({ "Panel": { "onOpen": "Panel.Gone" } })", "Panel.onOpen: Panel exposes no method \"Gone\""},
             Case{R"({ "Panel": { "onOpen": "Gone.Close" } })", "Panel.onOpen: unknown component \"Gone\""},
             Case{R"({ "Panel": { "onOpen": "Panel.Play" } })", "Panel.onOpen: Panel.Play needs a value \"with\""},
             Case{R"({ "Panel": { "onOpen": { "call": "Panel.Close", "with": 1 } } })",
                  "Panel.onOpen.with: Close takes no value"},
             Case{R"({ "View": { "enabled": [] } })", "View.enabled: expected true or false, found []"},
             Case{R"({ "use": "gone" })", "use: no template \"gone\""},
             Case{R"({ "at": { "Gone": {} } })", "at: no object \"Gone\""},
         }) {
        problems.clear();
        Json json = Json::Parse(text);
        // Each text gets a child, which "#Child" can name and which must survive the fault beside
        // it.
        json.Set("children", Json::Parse(R"([{ "name": "Child" }])"));
        Template view("t", json, problems);
        // Exactly one message per fault: a bad member must neither stop the reading nor cause
        // further messages. ASSERT guards the access to problems[0].
        ASSERT_EQ(problems.size(), 1u) << text;
        EXPECT_EQ(problems[0], "t # " + std::string(problem));
        EXPECT_EQ(view.Root().ChildCount(), 1);
    }
    problems.clear();
    Read(R"({ "children": [{ "name": "A", "children": [{ "name": "B", "Panel": { "x": 1 } }] }] })", "popups/P");
    // A message holds the key, the path of the object and the path within it. For the root the
    // object's path is a bare "#".
    EXPECT_EQ(problems.at(0), "popups/P #A/B Panel.x: unknown field");

    // A root that is no object leaves nothing to keep, so this throws instead of adding a problem.
    EXPECT_THROW(Read("[]"), JsonError);
}

TEST_F(TemplateTest, TellsWhatAnimationsLack) {
    Template view = Read(R"({
        "Player": {}, "Animated": { "player": "#" },
        "children": [{ "name": "Icon", "Indicator": { "player": "#" } }]
    })");
    EXPECT_EQ(problems, std::vector<std::string>());
    // Player has the trigger "show", so just the call is missing for Animated. Indicator reports
    // its own need first and then those it inherits, which is why "OnShow" appears for it too.
    EXPECT_EQ(MissingAnimations(view.Root()),
              (std::vector<std::string>{"# Animated: no event of the animations calls \"OnShow\"",
                                        "#Icon Indicator: has no animations to wait for",
                                        "#Icon Indicator: no event of the animations calls \"OnShow\""}));
}
