// Long play by somebody who taps everywhere. `./test soak 2000 7` plays as many spins, with another seed.
#include "app/net/data/BalanceManager.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Random.h"
#include "tests/journeys/MachineJourney.h"

#include <sanitizer/allocator_interface.h>

using namespace Tests;
using KVR::SlotEngine::Client::SignalManager;

namespace {

int Setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

const int Spins = Setting("SOAK_SPINS", 40);
const int Visits = Setting("SOAK_VISITS", 6);
const int Seed = Setting("SOAK_SEED", 1);
constexpr std::array Kinds{"lose",      "small",      "medium",    "big",         "mega",
                           "legendary", "free_spins", "retrigger", "anticipation"};

class Soak : public MachineJourney {
protected:
    Soak() : MachineJourney(uint64_t(Seed)) {}
    void SetUp() override {
        MachineJourney::SetUp();
        Order("change", R"({"Xp": -1000000000})"); // a new level would bring coins and popups of its own
    }

    // Each kind of round once, then mostly what chance brings.
    void MaybeForce(int spin) {
        if (spin < int(Kinds.size()))
            Force(Kinds[std::size_t(spin)]);
        else if (random.Chance(0.4))
            Force(Kinds[std::size_t(random.Whole(0, int64_t(Kinds.size()) - 1))]);
    }
    void MaybeBetOtherwise() {
        const bool isRich = CoinsOnServer() > 500'000;
        for (auto [button, chance] : {std::pair{"MoreBet", isRich ? 0.2 : 0.0}, {"LessBet", isRich ? 0.2 : 1.0}})
            if (random.Chance(chance) && CanTap(button)) Tap(button);
    }
    // Stops reels, skips wins, closes popups, or only watches.
    void Act() {
        if (CanTap("Go/Button"))
            Tap("Go/Button");
        else if (random.Chance(0.3) && CanTap("Bar/Stop"))
            Tap("Bar/Stop");
        else if (random.Chance(0.1))
            TapAt({0, 0});
        Advance(random.Between(0.05f, 1));
    }
    bool IsAtRest() {
        return !IsSpinning() && !Find("Go/Button") && !Find("Bar/Stop") && CanTap("Bar/Spin") &&
               SignalManager::Get().State() == KVR::SlotEngine::Client::SignalManagerState::IDLE;
    }

    Random random{uint64_t(Seed)};
};

}

TEST_F(Soak, ReelsShowWhatTheServerSays) {
    std::size_t memory = 0;
    for (int spin = 0; spin < Spins; ++spin) {
        Log::Capture lines; // of this spin: kept, they would count as memory
        MaybeForce(spin);
        MaybeBetOtherwise();
        Tap("Bar/Spin");
        if (random.Chance(0.3) && CanTap("Bar/Spin")) Tap("Bar/Spin"); // at once again: stops
        for (int i = 0; !IsAtRest(); ++i) {
            ASSERT_LT(i, 2000) << "spin " << spin << " waits for " << SignalManager::Get().Barrier().Describe();
            Act();
        }
        ASSERT_EQ(Shown("main"), Answered(0)) << "spin " << spin;
        ASSERT_EQ(Get<App::IBalanceManager>().CurrentBalance().Value(), CoinsOnServer()) << "spin " << spin;
        ASSERT_EQ(lines.Count(Log::Level::Error), 0) << lines.Text();
        if (spin == std::max(Spins / 3, int(Kinds.size()))) memory = __sanitizer_get_current_allocated_bytes();
    }
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), memory + 500'000);
}

// `./test Visits` with SOAK_VISITS=50 for the long run.
TEST_F(Soak, VisitsLeaveNothingBehind) {
    std::size_t memory = 0;
    for (int visit = 1; visit <= Visits; ++visit) {
        {
            Log::Capture lines;
            Spin("lose");
            WaitForTheEnd();
            GoHome();
            Open();
            ASSERT_EQ(lines.Count(Log::Level::Error), 0) << lines.Text();
        }
        if (visit == std::min(Visits / 2, 5)) memory = __sanitizer_get_current_allocated_bytes();
    }
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), memory + 100'000);
}
