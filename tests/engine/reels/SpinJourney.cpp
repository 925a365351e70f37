// How a spin looks: a strip of pictures, 100 ms apart.
#include "runtime/data/Json.h"
#include "runtime/device/Files.h"
#include "tests/engine/reels/ReelMachine.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {

class SpinJourney : public Journey {
protected:
    SpinJourney() {
        ExpectError("Missing localization"); // this machine has neither texts nor buttons
        char name = 'a';
        for (std::string picture : {"lion", "tiger", "fox", "owl", "ruby", "emerald", "cherry", "lemon"})
            machine.AddPicture(std::string(1, name++) + ".webp",
                               Files::Read("content/symbols/pictures/symbol/" + picture + ".webp"));
        machine.Load();
    }
    ReelMachine machine{*this};
};

}

// STRIP=100 leaves a picture every 100 ms.
TEST_F(SpinJourney, TheReelsStartAtOnceAndLandOneAfterTheOther) {
    Snapshot("before");
    machine.Spin();
    machine.Answer(LandOn("BCD EFG HAB CDE FGH"));
    const char* strip = std::getenv("STRIP");
    const double step = strip ? std::atof(strip) / 1000 : 0.8;
    for (int i = 0; i * step < 3.2; ++i) {
        Advance(step);
        Snapshot(fmt::format("{:02}", i));
    }
    EXPECT_EQ(machine.Shown(), "BCD EFG HAB CDE FGH");
}
