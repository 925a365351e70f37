#include "app/core/EventsManager.h"
#include "app/core/NotificationNames.h"
#include "app/core/TestPublisher.h"
#include "app/features/duckshooter/DuckShooterEvents.h"
#include "tests/Fixture.h"

namespace App {
struct SpinEndModel {};
}

namespace {

using namespace App;
using Tests::WorldTest;

struct BusTest : WorldTest {
    EventsManager& bus = EventsManager::Instance();
};

}

TEST_F(BusTest, OneNameReachesOnlySubscribersOfItsPayloadType) {
    Log::Capture log;
    auto& publisher = SceneObject::Create("Publisher");
    publisher.Add<TestPublisher>();
    auto& listener = SceneObject::Create("Texts");
    listener.Add<TestListener>();

    Advance(2.5);
    EXPECT_EQ(log.Text(), "Texts Event By Name with data => test\nTexts Event By Name with data => test\n");
    listener.SetActive(false);
    Advance(2);
    EXPECT_EQ(log.Count(Log::Level::Info), 2) << "hidden, it no longer listens";
}

TEST_F(BusTest, SpinEndListenersHearNothingBeforeTheSpinIsRequested) {
    auto& object = SceneObject::Create("Feature");
    int ended = 0;
    bus.Subscribe(NotificationNames::OnUserSpinEnded, object, [&ended] { ++ended; });

    bus.Publish(NotificationNames::OnUserSpinEnded_BeforeRequest, false);
    EXPECT_EQ(ended, 0);
    bus.Publish(NotificationNames::OnUserSpinEnded, SpinEndModel());
    EXPECT_EQ(ended, 1);
    object.DestroyNow();
    bus.Publish(NotificationNames::OnUserSpinEnded, SpinEndModel());
    EXPECT_EQ(ended, 1) << "subscriptions go with their object";
}
