// Long play by somebody who taps everywhere. `./test soak 2000 7` plays as many spins, with another seed.
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/responses/SpinSessionBaseResponseService.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/assets/AssetLoader.h"
#include "runtime/core/Random.h"
#include "runtime/draw/Sprite.h"
#include "tests/journeys/RandomPlay.h"
#include "tests/machines/RoundsJourney.h"

#include <sanitizer/allocator_interface.h>

using namespace Tests;
using KVR::SlotEngine::Client::SignalManager;

namespace {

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
        LoadBuiltInPictures();
    }
    // They stay once they have been shown: the first popup with a red ribbon would count as memory that is lost.
    void LoadBuiltInPictures() {
        for (auto& bundle : AssetLoader::Get().GetCatalogue().Bundles())
            for (auto& entry : bundle->entries)
                if (bundle->name == "kit" && entry.type == AssetType<Sprite>::Name) Assets::LoadNow<Sprite>(entry.key);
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

class SoakOfAllMachines : public RoundsJourney {
protected:
    SoakOfAllMachines() : RoundsJourney("MoonVault", uint64_t(Seed)) {}

    // An impatient player stops the reels now and then.
    void Step() override {
        if (random.Chance(0.02) && CanTap("Bar/Stop")) Tap("Bar/Stop");
        RoundsJourney::Step();
    }
    std::vector<App::MachinePtr> Machines() {
        auto machines = Get<App::IMachineDataManager>().LobbyMachines().Value();
        std::erase_if(machines,
                      [](auto& machine) { return machine->IsComingSoon() || !machine->IsNotProviderMachine(); });
        return machines;
    }
    std::size_t Any(std::size_t count) { return std::size_t(random.Whole(0, int64_t(count) - 1)); }

    // The machine's own, in any order. Wins of a single game, which all machines know, come by themselves.
    std::vector<std::string> KindsOf(const App::MachineData& machine) {
        const Json listed = Order("kinds", fmt::format(R"({{"slotId": {}}})", machine.Id));
        auto kinds = FromJson<std::vector<std::string>>(listed["kinds"]);
        kinds.erase(kinds.begin(), std::ranges::find(kinds, "legendary") + 1);
        random.Shuffle(kinds);
        return kinds;
    }

    Random random{uint64_t(Seed)};
};

class SoakWithFaults : public RandomPlay {
protected:
    SoakWithFaults() : RandomPlay(Seed) {}

    bool IsSeated() { return Get<App::ISlotMachineManager>().HasMachineFullyFinishedLoading().Value(); }
    bool CanSpin() {
        return IsSeated() && !IsSpinning() && Session().SlotEngineAPI().IsIdle() &&
               !Session().IsReadyToCollect.Value() && CanTap("Bar/Spin");
    }
    bool IsInAFeature() {
        auto& session = Session();
        return session.FreeSpinsHandler.IsInFreeSpins.Value() || session.RespinHandler.IsInRespins.Value() ||
               session.ChoicesHandler.IsInChoices.Value() || session.PickemHandler.IsInPickem.Value() ||
               session.WheelHandler.IsInWheel.Value();
    }
    // Stops reels, chooses, picks and closes popups, until the next bet could be made or the machine has gone.
    void PlayOut(const std::function<bool()>& isEnough = [] { return false; }) {
        ActUntil(
            "the round is over", [&] { return CanSpin() || !IsSeated() || isEnough(); },
            [this] {
                TapAny([](const std::string& path) {
                    return path.find("TopHud") == path.npos &&
                           (path.find("Bar/") == path.npos || path.ends_with("Bar/Stop"));
                });
            });
    }
    void FailOrLeave() {
        if (!random.Chance(0.3) || !CanTap("HomeButton")) return Fault();
        Note("leaves");
        Tap("HomeButton");
    }
    void SitDownSomewhere() {
        do {
            ReturnToTheLobby();
            const auto& machines = Get<App::IMachineDataManager>().LobbyMachines().Value();
            const App::MachinePtr chosen = machines[Any(machines.size())];
            if (chosen->IsComingSoon() || !chosen->IsNotProviderMachine()) continue;
            kinds = Order("kinds", fmt::format(R"({{"slotId": {}}})", chosen->Id));
            Order("round", R"({"forget": true})"); // a kind that a spell has put off is not for this machine
            Note("opens " + chosen->ClientName);
            Get<App::ISlotMachineManager>().StartMachine(chosen);
            for (double end = Time::RealNow() + 10; !IsSeated() && Time::RealNow() < end;)
                Live(0.25);
            Live(1);
            PlayOut(); // what it has kept of the last visit
        } while (!CanSpin());
    }
    // What the server's answers say that it took and paid, until they stop being heard.
    void KeepBook(Owner& book, int64_t& change) {
        Get<App::SpinSessionBaseResponseService>().OnReceived().Subscribe(
            book, [&change, isFirst = true](const App::SpinSessionResponse& response) mutable {
                if (response.RawEngineData.empty()) return;
                const Json answer = Json::Parse(response.RawEngineData);
                change += answer["total_coins_won"].Integer() -
                          (std::exchange(isFirst, false) ? answer["total_bet"].Integer() : 0);
            });
    }

    Json kinds; // of rounds that the open machine can be told to play
};

}

TEST_F(Soak, ReelsShowWhatTheServerSays) {
    constexpr int Some = 10; // spins of which the least counts: sounds that still ring take memory too
    const int early = std::max(Spins / 3, int(Kinds.size()));
    std::size_t memoryEarly = SIZE_MAX, memoryLate = SIZE_MAX;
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
        const std::size_t memory = __sanitizer_get_current_allocated_bytes();
        if (spin >= early && spin < early + Some) memoryEarly = std::min(memoryEarly, memory);
        if (spin >= Spins - Some) memoryLate = std::min(memoryLate, memory);
    }
    EXPECT_LT(memoryLate, memoryEarly + 500'000);
}

TEST_F(SoakOfAllMachines, ReelsWinsAndBalanceAreTheServers) {
    constexpr int RoundsAtOne = 4;
    std::vector<std::string> kinds; // another one each time: what a bonus leaves behind may show in the next
    for (int round = 0; round < Setting("SOAK_SPINS", 8); ++round) {
        if (round % RoundsAtOne == 0) {
            const auto machines = Machines();
            const App::MachinePtr machine = machines[Any(machines.size())];
            MoveTo(machine->ClientName);
            Order("round", R"({"forget": true})"); // a kind that a spell has put off is not for this machine
            kinds = KindsOf(*machine);
        }
        std::string kind;
        if (random.Chance(0.8) && !kinds.empty()) kind = std::move(kinds.back()), kinds.pop_back();
        choice = int(random.Whole(1, 3));
        SCOPED_TRACE(fmt::format("seed {}, round {}, {}", Seed, round, kind));
        const int asked = Requests("SES_SPIN");
        Begin(kind);
        const double restart = random.Chance(0.1) ? Time::Now() + random.Between(0, 40) : 0;
        const auto isRestartDue = [&] { // with an answer that gets lost, nobody could tell what was won
            return restart > 0 && Time::Now() > restart && Requests("SES_SPIN") == asked + int(answers.size());
        };
        PlayUntil("the round is over", [&] { return IsAtRest() || isRestartDue(); });
        IsAtRest() ? Finish() : GoOnAfterARestart();
        if (HasFailure()) return;
    }
}

TEST_F(SoakWithFaults, NoBetIsTakenTwiceNoWinIsLostAndEveryWaitEnds) {
    Order("change", R"({"Level": 14, "Xp": -1000000000, "Coins": 1000000000})");
    CloseApp();
    EnterLobby();
    ReadLog();
    for (int spin = 0; spin < Setting("SOAK_SPINS", 8); ++spin) {
        if (!CanSpin() || random.Chance(0.1)) SitDownSomewhere();
        const int64_t before = CoinsOnServer();
        const int paidBefore = paidSpins;
        int64_t change = 0;
        Owner book;
        KeepBook(book, change);
        enum { Early, Soon, InAFeature, Never };
        const auto fault = random.Chance(0.4) ? Any(Never) : Never;
        if (JsonView own = kinds["kinds"]; fault == InAFeature || (fault == Never && random.Chance(0.5)))
            Force(own[Any(own.Count())].Text());
        if (fault == Never) Order("calm"); // a fault that no answer has met yet
        if (fault == Early) SpoilAnAnswer();
        for (int taps = 0; taps < 4 && paidSpins == paidBefore && CanTap("Bar/Spin");
             ++taps) { // one may end a celebration
            Tap("Bar/Spin");
            Live(0.5);
        }
        if (fault == InAFeature) PlayOut([this] { return IsInAFeature(); });
        if (fault == Soon || fault == InAFeature) {
            Live(random.Between(0, 3));
            FailOrLeave();
        }
        PlayOut();
        ASSERT_LE(paidSpins, paidBefore + 1) << Story();
        if (fault == Never && CanSpin()) {
            ASSERT_EQ(CoinsOnServer(), before + change) << Story();
            ExpectBalanceAtRest();
        }
        if (HasFailure()) return;
    }
    ReturnToTheLobby();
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
