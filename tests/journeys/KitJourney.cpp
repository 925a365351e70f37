/*
 * Starts a second win while the first is still being counted and checks the final sums.
 */
#include "runtime/text/Text.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {
using KitJourney = Journey;
}

TEST_F(KitJourney, ThePageOfAllPiecesCountsItsWins) {
    Show("kit/Everything");
    Advance(1);
    Picture("everything");
    // Leaves a failure picture even when the test passes, since WaitUntil takes it before
    // throwing.
    EXPECT_THROW(WaitFor("NoSuchThing", 0.1), std::runtime_error);

    Tap("Collect/Button"); // the first win is still being counted
    auto& balance = *WaitFor("Balance/Amount").Get<Text>();
    WaitUntil(
        "both wins are counted", [&] { return balance.GetText() == "73,250,000"; }, 5);
    EXPECT_EQ(WaitFor("Win/Amount").Get<Text>()->GetText(), "12,500,000");
}
