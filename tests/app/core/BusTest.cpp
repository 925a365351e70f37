/*
 * Lets a publisher send named events to a listener while time passes, and reads from the log what
 * arrived.
 */
#include "app/stock/TestPublisher.h"
#include "tests/Fixture.h"

namespace {

using namespace App;

struct BusTest : Tests::WorldTest {};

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
    // Long enough for more events, so a count still at 2 shows that hiding ended the subscription.
    Advance(2);
    EXPECT_EQ(log.Count(Log::Level::Info), 2) << "hidden, it no longer listens";
}
