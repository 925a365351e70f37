/*
 * Tests the life of objects and components: when their hooks run, what hooks may do to the tree,
 * when destroyed things are freed, and how copies, searches and fixed steps behave. Most tests use
 * a recorder component that writes each hook into a shared list and then calls a function that the
 * test may set, so that a test can act from inside of a hook. Take joins the list into one line
 * and empties it, and comparing that line checks both which hooks ran and in which order.
 */
#include "runtime/core/ObjectTree.h"
#include "tests/Fixture.h"

using namespace Tests;

namespace {

// Writes its hooks into a shared list, as "name.Hook", and does what a test asks for inside of one.
struct Recorder : Component {
    static inline std::vector<std::string> calls;
    // Called for each hook of each recorder, so the function itself has to pick the object and the
    // hook it wants.
    static inline std::function<void(Recorder&, std::string_view)> react;

    static std::string Take() {
        std::string text;
        for (auto& call : std::exchange(calls, {}))
            text += (text.empty() ? "" : " ") + call;
        return text;
    }
    // Counts real destruction of the component, which can come later than OnDestroy.
    ~Recorder() override { ++freed; }
    void Record(std::string_view hook) {
        calls.push_back(Object().Name() + "." + std::string(hook));
        // Must stay the last statement: the function may destroy this component, so nothing of it
        // may be used afterwards.
        if (react) react(*this, hook);
    }
    void Awake() override { Record("Awake"); }
    void OnEnable() override { Record("OnEnable"); }
    void Start() override { Record("Start"); }
    void Update() override { Record("Update"); }
    void LateUpdate() override { Record("LateUpdate"); }
    void OnDisable() override { Record("OnDisable"); }
    void OnDestroy() override { Record("OnDestroy"); }
    static inline int freed = 0;
};

class ObjectTreeTest : public WorldTest {
public:
    ObjectTreeTest() {
        // The static members outlive a test. A function left here would refer to local variables
        // of a test that is over.
        Recorder::react = nullptr;
        Recorder::calls.clear();
        Recorder::freed = 0;
    }
    // A hidden parent with two children, each with a recorder.
    SceneObject& Family() {
        auto& parent = SceneObject::Create("parent");
        // Hidden before anything is added, so no hook runs while the family is built. Showing the
        // parent later wakes all three.
        parent.SetActive(false);
        parent.Add<Recorder>();
        for (auto name : {"first", "second"})
            SceneObject::Create(name, &parent).Add<Recorder>();
        EXPECT_EQ(Recorder::Take(), "");
        return parent;
    }
};

}

TEST_F(ObjectTreeTest, HooksFollowActivity) {
    auto& parent = Family();
    Recorder::react = [&](Recorder& self, std::string_view hook) {
        // Runs while the parent is waking and before the turn of "first", which must then be
        // passed over.
        if (hook == "Awake" && &self.Object() == &parent) parent.Find("first")->SetActive(false);
    };
    parent.SetActive(true);
    EXPECT_EQ(Recorder::Take(), "parent.Awake parent.OnEnable second.Awake second.OnEnable")
        << "what an Awake hides does not wake";
    parent.SetActive(false);
    EXPECT_EQ(Recorder::Take(), "parent.OnDisable second.OnDisable");
    Frames();
    EXPECT_EQ(Recorder::Take(), "") << "hidden before its first frame: no Start yet";

    // Shown for the second time: OnEnable comes again but Awake does not.
    parent.SetActive(true);
    // Only switches off this one component. The object stays active, so its child gets its Start
    // and Update while the parent gets neither.
    parent.Get<Recorder>()->SetEnabled(false);
    Frames();
    EXPECT_EQ(Recorder::Take(), "parent.OnEnable second.OnEnable parent.OnDisable second.Start second.Update "
                                "second.LateUpdate");
    EXPECT_TRUE(parent.IsActiveInHierarchy());
    EXPECT_FALSE(parent.Get<Recorder>()->IsActiveAndEnabled());

    parent.Find("first")->DestroyNow();
    EXPECT_EQ(Recorder::Take(), "") << "it never woke";
    parent.DestroyNow();
    // The parent's recorder was disabled already and gets no second OnDisable. The whole tree is
    // disabled before the first OnDestroy, which goes to the parent.
    EXPECT_EQ(Recorder::Take(), "second.OnDisable parent.OnDestroy second.OnDestroy");
    EXPECT_EQ(Recorder::freed, 3);
}

TEST_F(ObjectTreeTest, OneThatStartsOthersStartsThemInTheSameFrame) {
    auto& parent = SceneObject::Create("parent");
    parent.Add<Recorder>();
    Recorder::react = [&](Recorder& self, std::string_view hook) {
        // The limit of two children lets Start and Update add one each; without it every Update
        // would add another.
        if (&self.Object() == &parent && (hook == "Start" || hook == "Update") && parent.ChildCount() < 2)
            SceneObject::Create("from" + std::string(hook), &parent).Add<Recorder>();
    };
    Recorder::Take();
    Frames();
    // The child made in Start joins the whole frame. The one made in Update wakes at once, but its
    // Start has to wait for the next frame.
    EXPECT_EQ(Recorder::Take(), "parent.Start fromStart.Awake fromStart.OnEnable fromStart.Start parent.Update "
                                "fromUpdate.Awake fromUpdate.OnEnable fromStart.Update parent.LateUpdate "
                                "fromStart.LateUpdate");
}

// Every hook may do anything to its own object, its parent and its siblings. Whatever happens, each component gets
// matching hooks, is freed once, and nothing freed is touched (the sanitizer watches).
TEST_F(ObjectTreeTest, HooksMayChangeTheTree) {
    struct Action {
        std::string_view what;
        std::function<void(Recorder&)> act;
    };
    const Action actions[] = {
        {"hide itself", [](Recorder& self) { self.Object().SetActive(false); }},
        {"hide and show itself", [](Recorder& self) { self.Object().SetActive(false), self.Object().SetActive(true); }},
        {"disable itself", [](Recorder& self) { self.SetEnabled(false); }},
        {"destroy itself", [](Recorder& self) { self.Object().Destroy(); }},
        {"destroy itself now", [](Recorder& self) { self.Object().DestroyNow(); }},
        {"remove the component now", [](Recorder& self) { self.DestroyNow(); }},
        {"hide the parent", [](Recorder& self) { self.Object().Root().SetActive(false); }},
        {"destroy the parent now", [](Recorder& self) { self.Object().Root().DestroyNow(); }},
        {"destroy the siblings now",
         [](Recorder& self) {
             // Child 0 may be the acting object itself. The loop then goes on using self, so the
             // memory must last until the hook returns.
             while (self.Object().Root().ChildCount() > 0)
                 self.Object().Root().Child(0).DestroyNow();
         }},
        {"leave the parent", [](Recorder& self) { self.Object().SetParent(nullptr); }},
        {"add to itself", [](Recorder& self) { SceneObject::Create("added", &self.Object()).Add<Recorder>(); }},
        {"destroy the scene", [](Recorder&) { Scene::Clear(); }},
    };
    // Twelve actions in seven hooks of two objects make 168 runs, each with a new family.
    for (auto& [what, act] : actions)
        for (std::string_view when : {"Awake", "OnEnable", "Start", "Update", "LateUpdate", "OnDisable", "OnDestroy"})
            for (std::string_view who : {"parent", "first"}) {
                SCOPED_TRACE(testing::Message() << who << " in " << when << ": " << what);
                Log::Capture log; // a destroyed object takes no children: that is an error, and a harmless one
                Recorder::freed = 0;
                auto& parent = Family();
                // The action may destroy the parent, so later steps ask this Ref and not the plain
                // reference.
                Ref<SceneObject> alive = &parent;
                int reactions = 0;
                Recorder::react = [&](Recorder& self, std::string_view hook) {
                    // Acts only the first time. Hiding and showing itself in OnEnable, for
                    // example, would otherwise call the same hook without end.
                    if (hook == when && self.Object().Name() == who && ++reactions == 1) act(self);
                };
                parent.SetActive(true);
                // The steps from here give each hook its chance: frames for Start and the updates,
                // hiding for OnDisable, and clearing the scene for OnDestroy.
                Frames(2);
                if (alive) alive->SetActive(false);
                Frames();
                Scene::Clear();
                Frames();
                EXPECT_EQ(Scene::Roots().size(), 0u);
                std::map<std::string, int> count;
                for (auto& call : std::exchange(Recorder::calls, {}))
                    ++count[call];
                for (std::string name : {"parent", "first", "second"}) {
                    // Holds for a component that never woke too, with 0 on both sides. A surplus
                    // on one side would be a hook that was skipped or came twice.
                    EXPECT_EQ(count[name + ".OnEnable"], count[name + ".OnDisable"]) << name;
                    EXPECT_EQ(count[name + ".Awake"], count[name + ".OnDestroy"]) << name;
                    EXPECT_LE(count[name + ".Start"], 1) << name;
                }
                // Three belong to the family; an action that adds an object makes it four.
                EXPECT_GE(Recorder::freed, 3);
            }
}

TEST_F(ObjectTreeTest, DestroyedObjectsStayUntilTheFrameEnds) {
    auto& parent = SceneObject::Create("parent");
    auto& child = SceneObject::Create("child", &parent);
    auto& grandchild = SceneObject::Create("grandchild", &child);
    Ref<SceneObject> ref = &child;
    // The Ref is used as a key, so its place in the order must not change when the object dies.
    std::map<Ref<SceneObject>, int> byObject{{ref, 7}};

    child.Destroy();
    // Destroy marks the child and everything below it, but leaves both in the tree until the end
    // of the frame.
    EXPECT_TRUE(ref && grandchild.IsDestroying() && !parent.IsDestroying());
    EXPECT_EQ(parent.ChildCount(), 1);
    Ref<SceneObject> saved = &grandchild;
    // Moving it below a living parent before the frame ends saves it. It is the one child that is
    // counted afterwards.
    grandchild.SetParent(&parent);
    EXPECT_FALSE(grandchild.IsDestroying());
    Frames();
    EXPECT_EQ(parent.ChildCount(), 1);
    EXPECT_TRUE(saved);
    EXPECT_FALSE(ref);
    // A Ref to a dead object throws instead of reaching freed memory, and so does an empty one at
    // the end.
    EXPECT_THROW(ref->Name(), DestroyedError);
    EXPECT_EQ(byObject[ref], 7) << "still a key";
    EXPECT_NE(ref, saved);

    saved->Destroy(0.5f);
    Advance(0.4);
    // With a delay the object is not even marked until the time is up: 0.4 of the 0.5 seconds have
    // passed here.
    EXPECT_TRUE(saved && !saved->IsDestroying());
    Advance(0.1);
    EXPECT_FALSE(saved);
    EXPECT_THROW(Ref<SceneObject>()->Name(), DestroyedError);
}

TEST_F(ObjectTreeTest, AnExceptionIsLoggedWithThePathAndTheFrameGoesOn) {
    auto& parent = Family();
    Recorder::react = [](Recorder& self, std::string_view hook) {
        // Fails in each hook of "first", so the checks below also show that an error in Awake does
        // not keep the later hooks from running.
        if (self.Object().Name() == "first") throw std::runtime_error("no " + std::string(hook));
    };
    Log::Capture log;
    parent.SetActive(true);
    Frames();
    parent.DestroyNow();
    for (auto hook : {"Awake", "OnEnable", "Start", "Update", "LateUpdate", "OnDisable", "OnDestroy"})
        EXPECT_TRUE(log.Has("parent/first (Recorder), " + std::string(hook) + ": no " + hook)) << log.Text();
    // The sibling comes after the failing object and still gets its one update of the frame.
    EXPECT_EQ(std::count(Recorder::calls.begin(), Recorder::calls.end(), "second.Update"), 1);
    EXPECT_EQ(Recorder::freed, 3);
}

TEST_F(ObjectTreeTest, CopiesWakeWhenTheyAreWhole) {
    auto& original = ObjectTree::CreateTemplate("popup");
    original.Add<Recorder>();
    auto& hidden = SceneObject::Create("hidden", &original);
    hidden.SetActive(false);
    hidden.Add<Recorder>().SetEnabled(false);
    hidden.Add<Recorder>();
    // The second recorder of the hidden object; the first one is disabled. Both facts must survive
    // copying.
    auto& second = *hidden.GetAll<Recorder>()[1];
    hidden.SetTag("tag");
    original.SetLocalScale(2);

    auto& parent = SceneObject::Create("parent");
    parent.SetPosition({10, 0});
    // Checked inside of the hooks: by the first Awake the copy must already have its parent, its
    // place and its children.
    Recorder::react = [&](Recorder& self, std::string_view) {
        EXPECT_EQ(self.Object().Parent(), &parent);
        EXPECT_EQ(self.Object().Position(), Vec3(1, 2, 3));
        EXPECT_NE(self.Object().Find("hidden"), nullptr);
    };
    Vec3 place{1, 2, 3};
    // The place is meant in the world: with the parent at x = 10, the copy still stands at x = 1.
    auto& copy = Instantiate(original, {&parent, &place, 90});
    EXPECT_EQ(Recorder::Take(), "popup.Awake popup.OnEnable");
    EXPECT_EQ(copy.Name(), "popup");
    EXPECT_FLOAT_EQ(copy.Rotation(), 90);
    auto& hiddenCopy = copy.Child(0);
    EXPECT_FALSE(hiddenCopy.IsActive());
    EXPECT_EQ(hiddenCopy.Tag(), "tag");
    EXPECT_FALSE(hiddenCopy.Get<Recorder>()->IsEnabled());

    Recorder::react = nullptr;
    hiddenCopy.SetActive(true);
    EXPECT_EQ(Recorder::Take(), "hidden.Awake hidden.Awake hidden.OnEnable") << "awake though disabled";
    // Copying one component copies its object with both recorders and returns the matching one.
    // The copy is inactive like its original, so nothing wakes.
    EXPECT_EQ(Instantiate(second, {&copy}).Object().GetAll<Recorder>().size(), 2u) << "a component copies its object";
    EXPECT_EQ(Recorder::Take(), "");

    Ref<SceneObject> root = &original;
    original.DestroyNow();
    EXPECT_FALSE(root);
    EXPECT_EQ(Recorder::Take(), "") << "templates never wake";
}

TEST_F(ObjectTreeTest, Searches) {
    auto& parent = Family();
    auto& first = *parent.Find("first");
    first.SetTag("here");
    // The parent is hidden, and a search for components does not go below a hidden start unless it
    // is asked to. The search by tag further down does.
    EXPECT_EQ(parent.GetInChildren<Recorder>(), nullptr) << "its own flag counts";
    EXPECT_EQ(parent.GetAllInChildren<Recorder>(true).size(), 3u);
    EXPECT_EQ(Scene::FindByTag("here"), nullptr) << "hidden";
    EXPECT_EQ(parent.FindByTag("here"), &first) << "whatever the state of the start";
    first.SetActive(false);
    EXPECT_EQ(parent.FindByTag("here"), nullptr);
    EXPECT_EQ(parent.FindByTag("here", true), &first);
    first.SetActive(true);
    parent.SetActive(true);
    EXPECT_EQ(Scene::FindByTag("here"), &first);
    // A tag has to match as a whole; the beginning of one is not enough.
    EXPECT_EQ(Scene::FindByTag("her"), nullptr);
    EXPECT_EQ(Scene::FindAllByType<Recorder>().size(), 3u);
    // The search upwards starts with the object itself.
    EXPECT_EQ(first.GetInParents<Recorder>(), first.Get<Recorder>());
    auto& deep = SceneObject::Create("deep", &first);
    EXPECT_EQ(deep.GetInParents<Recorder>(), first.Get<Recorder>());
    // Find follows a path from the parent, while FindByName looks for the bare name at any depth.
    EXPECT_EQ(parent.Find("first/deep"), &deep);
    EXPECT_EQ(parent.FindByName("deep"), &deep);
    EXPECT_EQ(deep.Path(), "parent/first/deep");

    auto order = [&] {
        std::string names;
        for (SceneObject* child : parent.Children())
            names += child->Name()[0];
        return names;
    };
    SceneObject::Create("third", &parent);
    // An index outside of the range is brought to the nearest end: 9 puts "third" last and -3 puts
    // it first.
    for (auto [index, expected] : {std::pair{0, "tfs"}, {1, "fts"}, {9, "fst"}, {-3, "tfs"}}) {
        parent.Find("third")->SetSiblingIndex(index);
        EXPECT_EQ(order(), expected) << index;
    }
    // "deep" lies below the parent, so this would close a circle.
    EXPECT_THROW(parent.SetParent(&deep), std::logic_error);
    EXPECT_THROW(parent.Child(3), std::out_of_range);
}

TEST_F(ObjectTreeTest, FixedStepsComeAsOftenAsTheirTimeHasPassed) {
    struct Stepper : Component {
        void FixedUpdate() override { ++steps; }
        int steps = 0;
    };
    auto& stepper = SceneObject::Create("stepper").Add<Stepper>();
    Time::SetFixedStep(0.01f);
    Frames(3, 0.025);
    // Each frame holds two whole steps of 0.01 and leaves 0.005 over. The rest is carried on,
    // which makes 7 steps; dropping it would give 6.
    EXPECT_EQ(stepper.steps, 7) << "0.075 s";
    Time::SetScale(0);
    Frames(3);
    EXPECT_EQ(stepper.steps, 7) << "game time stands still";
}
