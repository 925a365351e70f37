/*
 * Tests loading, replacing, stacking and unloading scenes, which are templates under "scenes" or
 * "machines". Small components and services write what happens to them into one shared list, and
 * Happened takes the list and empties it, so each check sees only the steps since the last one.
 * The colour of a lamp shows which container an object was served from: the project's is grey, and
 * the installer of the Login scene binds a red one. The last test checks that a template's
 * pictures are loaded before the template counts as done.
 */
#include "runtime/assets/Scenes.h"

#include "runtime/assets/AssetLoader.h"
#include "runtime/assets/Config.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/streams/Installer.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

using namespace Runtime;

namespace {

struct Trophies {
    Asset<Sprite> First;
};
JSON_FIELDS(Trophies, Required("first", &Trophies::First))

}

template <>
struct Runtime::AssetType<Trophies> : ConfigAsset<Trophies> {};

namespace {

class Cabinet : public Component {
public:
    // Leads to a picture in two steps, through the configuration, which the last test follows.
    Asset<Trophies> trophies;
};
EXPOSE(Cabinet, Component, trophies)

std::vector<std::string> events;

struct Lamp {
    std::string color;
};
// Shows when a container starts and ends its services: after the scene's objects have woken, and
// before the next scene's objects wake.
struct Keeper : IInitializable, IDisposable {
    void Initialize() override { events.push_back("initialize"); }
    void Dispose() override { events.push_back("dispose"); }
};

class LampInstaller : public Installer {
public:
    // Exposed below, so a template can set it; it has to be filled in before InstallBindings reads
    // it.
    std::string color;

private:
    void InstallBindings(Container& container) override {
        container.Bind<Lamp>(Lamp{color});
        container.Bind<Keeper>();
    }
};
EXPOSE(LampInstaller, Installer, color)

class Guest : public Component {
    void Awake() override {
        // Reads the lamp in Awake already, so injection must come before the hook.
        events.push_back(fmt::format("{} {}{}", Object().Name(), _lamp->color, Object().Parent() ? " inside" : ""));
    }
    // Comes from the scene's container where that binds a lamp, otherwise from the project's.
    Injected<Lamp> _lamp;
};
EXPOSE(Guest, Component)

class ScenesTest : public Tests::WorldTest {
protected:
    ScenesTest() {
        // The list is global and would still hold the events of the test before.
        events.clear();
        Container::SetCurrent(&project);
        project.Bind<Lamp>(Lamp{"grey"});
        bundles.Add("one/templates/scenes/Login.json", R"({
            "LampInstaller": {"color": "red"},
            "children": [{"name": "First", "Guest": {}}, {"name": "Hidden", "active": false, "Guest": {}},
                         {"name": "Second", "Guest": {}, "children": [{"name": "Third", "Guest": {}}]}]})");
        bundles.Add("one/templates/scenes/Lobby.json", R"({"children": [{"name": "Desk", "Guest": {}}]})");
        bundles.Add("one/templates/machines/Machine1.json", R"({"children": [{"name": "Reels"}]})");
        bundles.Use();
    }
    // The container is a member and dies with the fixture, so the global pointer to it is cleared
    // first.
    ~ScenesTest() override { Container::SetCurrent(nullptr); }

    // Events since the last call.
    std::vector<std::string> Happened() { return std::exchange(events, {}); }

    Container project;
    Tests::TestBundles bundles;
};

using Events = std::vector<std::string>;

TEST_F(ScenesTest, ASceneReplacesTheOneBefore) {
    Owner owner;
    Scenes::OnActiveChanged().Subscribe(owner, [](const std::string& name) { events.push_back("now " + name); });
    Scenes::Load("Login");
    // Load only starts the work; the scene becomes active some frames later.
    EXPECT_EQ(Scenes::ActiveName(), "");
    Frames(6);
    // "Hidden" is missing because inactive objects do not wake.
    EXPECT_EQ(Happened(), (Events{"First red", "Second red", "Third red inside", "initialize", "now Login"}));
    EXPECT_EQ(Scenes::ActiveName(), "Login");
    // Moving an object to the top does not take it out of its scene: "First" goes with Login,
    // while "Survivor" was asked to stay.
    Scene::FindByName("First")->SetParent(nullptr);
    Scene::KeepAlive(SceneObject::Create("Survivor"));
    // Made by code and without a parent, it still gets the red lamp of the active scene.
    SceneObject::Create("Late").Add<Guest>();
    EXPECT_EQ(Happened(), Events{"Late red"});

    // With false the scene loads completely but waits for Activate, and the old one stays active
    // until then.
    SceneLoad lobby = Scenes::Load("Lobby", SceneMode::Single, false);
    Frames(10);
    EXPECT_TRUE(lobby.IsLoaded());
    EXPECT_EQ(lobby.Progress(), 1);
    EXPECT_EQ(Scenes::ActiveName(), "Login");
    lobby.Activate();
    Frames(3);
    // The old scene is cleared away before the new one wakes. Lobby has no installer, so its lamp
    // is the project's grey one.
    EXPECT_EQ(Happened(), (Events{"dispose", "Desk grey", "now Lobby"}));
    EXPECT_EQ(lobby.Done().Value(), "Lobby");
    EXPECT_FALSE(Scene::FindByName("First"));
    EXPECT_TRUE(Scene::FindByName("Survivor"));
    EXPECT_EQ(Scenes::LoadedNames(), Events{"Lobby"});

    Scenes::Reload();
    Frames(6);
    EXPECT_EQ(Happened(), (Events{"Desk grey", "now Lobby"}));
}

TEST_F(ScenesTest, MachinesLoadOnTop) {
    Scenes::Load("Login");
    // The scene's name is the last part of its key, "Machine1".
    Scenes::Load("machines/Machine1", SceneMode::Additive);
    Frames(6);
    EXPECT_EQ(Scenes::ActiveName(), "Login");
    EXPECT_EQ(Scenes::LoadedNames(), (Events{"Login", "Machine1"}));
    Scenes::Unload("Machine1");
    // Checked without a frame in between, as Unload takes effect inside the call.
    EXPECT_FALSE(Scene::FindByName("Reels"));
    EXPECT_TRUE(Scene::FindByName("First"));
    EXPECT_EQ(Scenes::LoadedCount(), 1);

    auto missing = Scenes::Load("Nowhere").Done();
    Frames(4);
    EXPECT_EQ(AsAsyncError(missing.Error()).kind, AsyncError::Kind::Missing);
    EXPECT_EQ(Scenes::ActiveName(), "Login");
}

// A template brings its pictures along, also those of the templates and the configuration that it uses: they are there
// before it is made.
TEST_F(ScenesTest, TemplatesWaitForTheirPictures) {
    bundles.Add("two/pictures/teststar.svg", Tests::TestBundles::Square(10));
    bundles.Add("two/templates/Badge.json", R"({"SpriteRenderer": {"sprite": "teststar"}})");
    bundles.Add("two/templates/Card.json", R"({"children": [{"use": "Badge"}]})");
    bundles.Add("three/pictures/testcup.svg", Tests::TestBundles::Square(12));
    bundles.Add("three/data/TestTrophies.json", R"({"first": "testcup"})");
    bundles.Add("three/templates/Hall.json", R"({"Cabinet": {"trophies": "TestTrophies"}})");
    // The constructor has packed and registered its bundles already. Add marks them as unpacked,
    // so this packs again and brings in "two" and "three".
    bundles.Use();
    auto pages = [] { return AssetLoader::Get().FilesAskedOf(*AssetReader::Of<Texture>()).size(); };
    auto load = [&](std::string_view key) {
        const std::size_t before = pages();
        bool isAhead = false;
        auto loading = Assets::Load<Template>(key);
        for (int i = 0; i < 20 && !loading.IsDone(); ++i) {
            EXPECT_LT(loading.Progress(), 1);
            // Texture files must be asked for while the template is still loading. If they were
            // asked for only when it is used, the count would not rise in this loop.
            isAhead = pages() > before;
            Frames();
        }
        EXPECT_TRUE(isAhead) << key;
        return loading.Value();
    };
    EXPECT_EQ(load("Card")->Root().GetInChildren<SpriteRenderer>()->GetSprite()->name, "teststar");
    EXPECT_EQ(load("Hall")->Root().Get<Cabinet>()->trophies->First->name, "testcup");
}

}
