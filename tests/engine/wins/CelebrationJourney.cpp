// How the celebrations of wins look.
#include "engine/core/api/Engine.h"
#include "tests/engine/wins/WinMachine.h"
#include "tests/journeys/Journey.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;

namespace {

class CelebrationJourney : public Journey {
protected:
    CelebrationJourney() {
        ExpectError("Missing localization"); // this machine has neither texts nor buttons
        machine.Load();
    }
    WinMachine machine{*this};
};

}

TEST_F(CelebrationJourney, TheLargerTheWinTheGreaterTheParty) {
    auto& wins = *Engine::Get().WinAnimationsController;
    int64_t amount = 1250;
    for (auto type :
         {WinTypes::SmallWin, WinTypes::MediumWin, WinTypes::BigWin, WinTypes::MegaWin, WinTypes::LegendaryWin}) {
        // The amount grows before it is passed on: 15,000, then 180,000, up to 311,040,000 for the
        // last, so each picture holds a longer number. The tier is given outright and does not
        // follow from the amount and the bet.
        wins.OnSpinEnd(amount *= 12, type, 500);
        EXPECT_TRUE(wins.IsAnimating());
        WaitFor("Amount");
        // The steps add up: 0.4 and then 0.8 more make the 1.2 seconds that the second label
        // names.
        for (float seconds : {0.4f, 0.8f}) {
            Advance(seconds);
            Snapshot(fmt::format("{} after {:.1f}", EnumName(type), seconds == 0.4f ? 0.4f : 1.2f));
        }
        WaitUntil("the celebration ends", [&] { return !wins.IsAnimating(); });
        Advance(0.5);
    }
    Snapshot("Over");
}

TEST_F(CelebrationJourney, ATapShowsTheResultAndTheNextOneEndsIt) {
    auto& wins = *Engine::Get().WinAnimationsController;
    bool isOver = false;
    wins.OnFinishedAnimating.Subscribe(machine.Listener(), [&] { isOver = true; });
    // The first tap only stops the animation and leaves the result standing. The listener hears of
    // the end after the second tap, so IsAnimating() being false does not mean that the
    // celebration is over.
    wins.OnSpinEnd(120'000, WinTypes::BigWin, 500);
    Advance(0.3);
    TapAt({0, 0});
    Frames();
    EXPECT_FALSE(wins.IsAnimating());
    EXPECT_FALSE(isOver);
    Snapshot("Result");
    TapAt({0, 0});
    Frames();
    EXPECT_TRUE(isOver);
}
