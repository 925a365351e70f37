/*
 * Starts the whole application context against a local web peer and checks that its services
 * resolve, become ready and log no complaint about a dependency.
 */
#include "app/core/start/ProjectContext.h"

#include "app/core/config/ClientsManager.h"
#include "app/core/config/ConfigsManager.h"
#include "app/core/events/EventsManager.h"
#include "app/core/session/SessionModel.h"
#include "app/net/data/BalanceManager.h"
#include "runtime/assets/Assets.h"
#include "tests/Fixture.h"
#include "tests/runtime/net/WebPeer.h"

namespace {

using namespace App;

struct ProjectContextTest : Tests::WorldTest {
    ProjectContextTest() { Assets::AddBundles(Assets::ContentFolder()); }

    Log::Capture log;
    Tests::WebPeer host;
};

}

TEST_F(ProjectContextTest, EveryServiceStartsAndFindsWhatItNeeds) {
    ProjectContext app({.StaticAssets = host.Address("")});
    Frames(30);
    EXPECT_TRUE(app.Services().Resolve<IConfigsManager>().IsReady.Value());
    EXPECT_EQ(app.Services().Resolve<IBalanceManager>().CurrentBalance().Value(), 0);
    EXPECT_EQ(&app.Services().Resolve<EventsManager>(), &EventsManager::Instance());
    EXPECT_EQ(Container::Current(), &app.Services()) << "what is copied before a scene is loaded is injected from it";
    EXPECT_FALSE(log.Has("Initialize of")) << log.Text();
    EXPECT_FALSE(log.Has("needs")) << log.Text();

    // Thirty frames are too short for the warning about a slow start. After eleven more seconds it
    // must come and name what is being waited for.
    EXPECT_FALSE(log.Has("The start waits for"));
    Advance(11);
    EXPECT_TRUE(log.Has("The start waits for: the configuration of its servers")) << log.Text();
}
