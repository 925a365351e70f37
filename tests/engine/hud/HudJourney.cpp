// How the HUD and its popups look over a machine.
#include "engine/core/api/Engine.h"
#include "engine/hud/popups/PopupManager.h"
#include "engine/hud/popups/SlotPopups.h"
#include "tests/engine/hud/HudMachine.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {

class HudJourney : public Journey {
protected:
    HudMachine machine{*this};
};

}

TEST_F(HudJourney, ALongPressOffersAutomaticSpins) {
    // Press and Release are used apart here, since Tap lets go after two frames, too soon for a
    // long press.
    machine.Press("Spin");
    Advance(1.1);
    Snapshot("opening");
    machine.Release("Spin");
    Advance(0.6);
    Snapshot("open");
    Tap("3");
    Advance(1.5);
    Snapshot("running");
    EXPECT_EQ(machine.TextOf("Count"), "5");
}

TEST_F(HudJourney, FreeSpins) {
    // The two free games win 250,000 + 1,000,000, which is the round's total, and their number
    // matches the `rounds` of the prize.
    machine.answers = {
        Round(1'250'000,
              Game(0, "main", R"("bonus_prizes": [{"game_type": "freespins", "game_name": "free", "rounds": 2}])") +
                  "," + Game(250'000, "free") + "," + Game(1'000'000, "free"))};
    Tap("Spin");
    for (auto* popup : {"FreeSpinsEnterPopup", "FreeSpinsWinSummaryPopup"}) {
        WaitFor(popup, 60);
        // Four pictures 0.1 apart catch the popup while it opens; the one after the loop shows it
        // at rest.
        for (int i = 1; i <= 4; ++i) {
            Advance(0.1);
            Snapshot(fmt::format("{}-{}", popup, i));
        }
        Advance(0.5);
        Snapshot(popup);
        Tap("Button");
    }
    // The controls of free spins have no "Spin", so finding it means that the main game is back.
    WaitFor("Spin");
}

TEST_F(HudJourney, FurtherFreeSpinsFlyToTheirCounter) {
    using namespace KVR::SlotEngine::Client;
    // Shows the popup directly, without a round that awards spins. The cast to a reference throws
    // if the engine holds another kind of manager.
    dynamic_cast<Popups::PopupManager&>(*Engine::Get().PopupManager).ShowPopup<Popups::FreeSpinsExtraPopup>();
    WaitFor("FreeSpinsExtraPopup");
    for (int i = 1; i <= 8; ++i) {
        Advance(0.25);
        Snapshot(fmt::format("{}", i));
    }
    WaitUntilGone("FreeSpinsExtraPopup");
}
