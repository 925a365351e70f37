/*
 * Creates views from templates and checks which container fills their injected fields. The scene
 * container is a child of the project container and is set as the current one, so it serves when a
 * call names no other. Views made at once are returned to the caller, while later ones arrive
 * through a callback some frames on, provided that their owner still exists.
 */
#include "app/core/views/PrefabFactory.h"

#include "runtime/streams/Container.h"
#include "runtime/templates/Expose.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

namespace {

using namespace App;

struct Theme {
    std::string name;
};
struct ThemedView : Component {
    Injected<Theme> theme;
};
EXPOSE(ThemedView, Component)

struct PrefabFactoryTest : Tests::WorldTest {
    PrefabFactoryTest() {
        project.Bind<Theme>(Theme{"project"});
        scene.Bind<Theme>(Theme{"scene"});
        Container::SetCurrent(&scene);
        bundles.Add("one/templates/Views/Themed.json", R"({ "ThemedView": {} })");
        bundles.Add("one/templates/Views/Bare.json", R"({ "children": [{ "name": "Child" }] })");
        bundles.Use();
    }
    // The current container is a bare pointer to a member, so it must be cleared before that
    // member goes.
    ~PrefabFactoryTest() override { Container::SetCurrent(nullptr); }

    Container project, scene{&project};
    Tests::TestBundles bundles;
    SceneObject& parent = SceneObject::Create("Parent");
};

}

TEST_F(PrefabFactoryTest, ViewsAreInjectedFromTheSceneOrTheNamedContainer) {
    EXPECT_EQ(PrefabFactory::Create<ThemedView>("Views/Themed", {&parent})->theme->name, "scene");
    // No parent is named here, so the count below stays at one.
    EXPECT_EQ(PrefabFactory::Create<ThemedView>("Views/Themed", {.container = &project})->theme->name, "project");
    EXPECT_EQ(parent.ChildCount(), 1);
    EXPECT_FALSE(PrefabFactory::Create<ThemedView>("Views/Bare", {&parent}));
    EXPECT_EQ(parent.ChildCount(), 2) << "made, though it lacks the component";
    Log::Capture log;
    EXPECT_THROW(PrefabFactory::Create("Views/Missing"), AsyncError);
}

TEST_F(PrefabFactoryTest, LaterViewsComeOnceAndOnlyWhileTheyAreWanted) {
    int made = 0;
    auto create = [&](std::string_view key) {
        PrefabFactory::CreateAsync<ThemedView>(parent, key, &parent, [&](ThemedView* view) {
            ++made;
            EXPECT_EQ(view->theme->name, "scene");
        });
    };
    create("Views/Themed");
    EXPECT_EQ(made, 0);
    Frames(5);
    EXPECT_EQ(made, 1);

    Log::Capture log;
    create("Views/Missing");
    create("Views/Themed");
    // Both requests are still open when their owner goes, so neither the missing view nor the good
    // one may call back.
    parent.DestroyNow();
    Frames(5);
    EXPECT_EQ(made, 1);
}
