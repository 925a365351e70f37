// What ./play --show opens.
#include "game/Show.h"
#include "tests/journeys/MachineJourney.h"

namespace {

using namespace Tests;

struct ShowJourney : RoadJourney {};

TEST_F(ShowJourney, AMachineOpensWhateverLevelItTakes) {
    ASSERT_TRUE(ShowView(Get<Container>(), GameServer(), "OwlwickHollow"));
    WaitForTheMachine();
    endsWithServersBalance = false; // the levels' coins come with the next login
}

}
