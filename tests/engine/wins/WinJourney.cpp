// How a win looks.
#include "runtime/device/Files.h"
#include "tests/engine/wins/WinMachine.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {

class WinJourney : public Journey {
protected:
    WinJourney() {
        ExpectError("Missing localization"); // this machine has neither texts nor buttons
        // The copies are named a.webp to h.webp in the order of the list: the crown becomes a, the
        // wild h.
        char name = 'a';
        for (std::string picture : {"crown", "ruby", "emerald", "sapphire", "ace", "king", "queen", "wild"})
            machine.AddPicture(
                std::string(1, name++) + ".webp",
                Files::Read("content/moonvault/pictures/MoonVault/main/Symbols_Sprite/" + picture + ".webp"));
        machine.Load();
    }
    WinMachine machine{*this, R"("payline_duration": 1000, "payline_blink_on_time": 0,
        "scale_animation_big_scale_size": 1.14, "scale_animation_small_scale_size": 0.98, "scale_animation_big_scale_duration": 250,
        "scale_animation_small_scale_duration": 250, "scale_animation_loop_cycles": 2, "spine_animation_duration": 1000)"};
};

}

TEST_F(WinJourney, LinesGlowAndSymbolsPulse) {
    machine.Land("ABC DAF GAB CHE FGH", LineWins({{1, "***..", 500}, {4, "****.", 800}, {5, "***.."}}));
    machine.ShowWins();
    for (int i = 1; i <= 30; ++i) {
        Advance(0.1);
        // Ten pictures, 0.3 seconds apart, named 03 to 30; the leading zero keeps them in order
        // when sorted by name.
        if (i % 3 == 0) Snapshot(fmt::format("{:02}", i));
    }
    EXPECT_TRUE(machine.IsShowingWins());
}
