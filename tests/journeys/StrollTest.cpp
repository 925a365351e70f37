// A new player who taps whatever is on the screen, with every feature on. `./test stroll 30 7` strolls for as many
// minutes, with another seed.
#include "app/ui/loading/ILoadingManager.h"
#include "tests/journeys/RandomPlay.h"

using namespace Tests;

namespace {

class Stroll : public RandomPlay {
protected:
    Stroll() : RandomPlay(Setting("STROLL_SEED", 1)) {}
    void SetUp() override {
        OfferAllFeatures();
        ReadLog();
        StartApp();
    }

    void Step() {
        if (random.Chance(0.02)) return Fault();
        if (random.Chance(0.04)) {
            ReturnToTheLobby();
            if (random.Chance(0.5) && TapAny([](const std::string& path) { return path.ends_with("Tile"); })) Live(4);
            return;
        }
        if (random.Chance(0.01) && !IsLoading()) {
            const auto hours = std::chrono::hours(std::array{1, 4, 21, 50}[Any(4)]);
            end += std::chrono::duration<double>(hours).count();
            return Sleep(hours);
        }
        if (random.Chance(0.75) && TapAny([](const std::string& path) { return path.ends_with("Bar/Spin"); }))
            return Live(3);
        TapAny();
    }

    // A load's time-out would run out with the hours, though a device that sleeps stops the game's clock.
    bool IsLoading() {
        auto& loading = Get<App::ILoadingManager>();
        return loading.Visible.Value() || loading.CrownLoadingVisible.Value();
    }

    double end = 0; // game time; skipped hours do not count
};

}

TEST_F(Stroll, NoCoinIsLostOrMadeAndNobodyIsLockedIn) {
    for (end = Time::Now() + 60.0 * Setting("STROLL_MINUTES", 3); Time::Now() < end;) {
        Step();
        Live(random.Between(0.1f, 1.5f));
        if (HasFailure()) return;
    }

    ExpectToSpin();
}
