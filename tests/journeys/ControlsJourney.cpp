#include "runtime/text/Text.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {
using ControlsJourney = Journey;
}

TEST_F(ControlsJourney, EveryControlAnswersThePlayer) {
    Show("kit/Controls");
    Advance(0.5);
    Picture("at rest");
    Tap("Buttons/Switch");
    Drag("Track/Handle", {-120, 0});
    Drag("Rows/Row3", {0, 260});
    Tap("Tabs/New");
    Tap("Name");
    Picture("empty field");
    Type("Queen of spins");
    Advance(1.2);
    Picture("used");
    Tap("Machine");
    Advance(0.2);
    Picture("list");
    TapAt({340, -38}); // between the options
    TapAt({340, -264});
    EXPECT_EQ(WaitFor("Machine/Caption").Get<Text>()->GetText(), "Dragon gold");
}
