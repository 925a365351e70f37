/*
 * Runs the game together with the server it carries inside, and checks how both start and end. The
 * first test signs in, moves the clock they share and compares the addresses chosen for different
 * hosts; the second ends the game while objects that destroy each other are still in the scene.
 */
#include "game/LocalServer.h"
#include "game/Client.h"

#include "app/core/start/ProjectContext.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "tests/Fixture.h"

#include <thread>

namespace {

using namespace App;

// Two of these that point at each other make the destruction of either reach into that of the
// other.
struct Companion : Component {
    void OnDestroy() override {
        if (other) other->DestroyNow();
    }
    Ref<SceneObject> other;
};

struct LocalServerTest : Tests::WorldTest {
    LocalServerTest() { Settings::DeleteEverything(); }
    ~LocalServerTest() override { Device::SetNetworkReachable(std::nullopt); }

    Log::Capture log;
};

}

TEST_F(LocalServerTest, TheGameSignsInToTheServerInsideIt) {
    Assets::AddBundles(Assets::ContentFolder());
    LocalServer server;
    ProjectContext app(server.Hosts());
    auto& state = app.Services().Resolve<SmartfoxConnectionState>();
    // Game time and real time both pass: at most 1000 rounds with 5 ms of sleep each, about 5
    // seconds.
    for (int i = 0; i < 1000 && !state.IsLoggedIn(); ++i) {
        Frames(1, 0.1);
        std::this_thread::sleep_for(std::chrono::milliseconds(5)); // its answers take their time
    }
    EXPECT_TRUE(state.IsLoggedIn()) << log.Text();

    const Utc before = Time::UtcNow();
    server.Inside()->Order("skip", Json::Parse(R"({"hours": 2})"));
    Frames();
    EXPECT_EQ(std::chrono::round<std::chrono::hours>(Time::UtcNow() - before).count(), 2) << "one clock";

    // Given the port of a running server, it starts none of its own.
    LocalServer same(fmt::format("localhost:{}", server.Inside()->Port()));
    EXPECT_FALSE(same.Inside());
    EXPECT_EQ(same.Hosts().StaticAssets, fmt::format("http://localhost:{}", server.Inside()->Port()));
    EXPECT_EQ(LocalServer("game.example").Hosts().StaticAssets, "https://game.example");
}

TEST_F(LocalServerTest, AnObjectMayTakeOthersAlongWhenTheGameEnds) {
    Assets::AddBundles(Assets::ContentFolder());
    std::optional<Client> client(std::in_place, HostsConfig());
    SceneObject &one = SceneObject::Create("One"), &other = SceneObject::Create("Other");
    one.Add<Companion>().other = &other;
    other.Add<Companion>().other = &one;
    client.reset();
    EXPECT_TRUE(Scene::Roots().empty());
}
