// How a spin looks: a strip of pictures, 100 ms apart.
#include "runtime/data/Json.h"
#include "runtime/device/Files.h"
#include "tests/engine/reels/ReelMachine.h"
#include "tests/journeys/Journey.h"

#include <fstream>
#include <sstream>

using namespace Tests;

namespace {

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream content;
    content << file.rdbuf();
    return content.str();
}

class SpinJourney : public Journey {
protected:
    SpinJourney() {
        char name = 'a';
        for (std::string picture : {"lion", "tiger", "fox", "owl", "ruby", "emerald", "cherry", "lemon"})
            machine.AddPicture(std::string(1, name++) + ".webp",
                               ReadFile("content/symbols/pictures/symbol/" + picture + ".webp"));
        machine.Load();
    }
    ReelMachine machine{*this};
};

}

TEST_F(SpinJourney, TheReelsStartAtOnceAndLandOneAfterTheOther) {
    Picture("00");
    machine.Spin();
    machine.Answer(LandOn("BCD EFG HAB CDE FGH"));
    const bool fine = std::getenv("FINE");
    if (fine) Advance(0.9);
    for (int i = 1; i <= 32; ++i) {
        Advance(fine ? 0.033 : 0.1);
        if (std::getenv("STRIP")) Picture(fmt::format("{:02}", i));
    }
    Picture("landed");
    EXPECT_EQ(machine.Shown(), "BCD EFG HAB CDE FGH");
}
