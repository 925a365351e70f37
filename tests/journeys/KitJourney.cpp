#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {
using KitJourney = Journey;
}

TEST_F(KitJourney, ThePageOfAllPiecesIsDrawn) {
    Show("kit/Everything");
    Advance(1);
    Picture("everything");
    EXPECT_THROW(WaitFor("NoSuchThing", 0.1), std::runtime_error);
}
