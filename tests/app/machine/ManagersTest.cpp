// The managers around a machine, in the running app.
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/access/IMachineLockManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/PromoBoxDataManager.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;
using namespace App;

using MachineManagersJourney = RoadJourney;

// The steps build on one another: each one changes a single thing and leaves the rest as the steps
// before have set it, so their order is part of the test.
TEST_F(MachineManagersJourney, TheWayOutIsOpenUnlessReelsTurnOrALockIsHeld) {
    auto& machine = Get<ISlotMachineManager>();
    auto& guard = Get<PreventMachineExitService>();
    auto provider = [&](ProviderMachineState state) { Get<IProvidersManager>().MachineState.Set(state); };
    struct Step {
        std::string_view what;
        std::function<void()> happens;
        MachineState state;
        bool canExit;
    };
    using enum MachineState;
    // Reels and locks close the way out independently. When the lock goes, the turning reels still
    // hold the player; when the round ends first, the state remains Playing until the reels stop.
    // A provider's Results also take precedence over a bet, which alone would give GameStarted.
    for (auto& [what, happens, state, canExit] : {
             Step{"a bet", [&] { machine.IsGamePlaying().Set(true); }, GameStarted, true},
             Step{"a lock", [&] { guard.Lock("reward", true); }, GameStarted, false},
             Step{"reels turn", [&] { machine.IsReelSpinning().Set(true); }, Playing, false},
             Step{"the lock goes", [&] { guard.Lock("reward", false); }, Playing, false},
             Step{"the round ends first", [&] { machine.IsGamePlaying().Set(false); }, Playing, false},
             Step{"reels stop", [&] { machine.IsReelSpinning().Set(false); }, Idle, true},
             Step{"a provider's round", [&] { provider(ProviderMachineState::Running); }, Playing, false},
             Step{"its results", [&] { provider(ProviderMachineState::Results); }, Results, true},
             Step{"a bet meanwhile", [&] { machine.IsGamePlaying().Set(true); }, Results, true},
         }) {
        // The state is read directly after the change, with no frame in between, so the managers
        // have to follow at once.
        happens();
        EXPECT_EQ(Get<IStateManager>().MachineCurrentState().Value(), state) << what;
        EXPECT_EQ(guard.CanExitMachine.Value(), canExit) << what;
    }
}

TEST_F(MachineManagersJourney, MachinesOpenByLevelOrByAPromoBox) {
    auto& locks = Get<IMachineLockManager>();
    auto& machines = Get<IMachineDataManager>().LobbyMachines().Value();
    for (auto& machine : machines)
        EXPECT_EQ(locks.IsLocked(machine->Id), machine->Level > 1) << machine->ClientName;

    Owner listener;
    std::vector<int64_t> unlocked;
    locks.OnMachineUnlocked.Subscribe(listener, [&](int64_t id) { unlocked.push_back(id); });
    PromoBoxes boxes;
    // One id passes. "9002x" is not a number to its end, "9003" comes with 1 in place of 3, and
    // the second "9001" must not be announced again.
    boxes["lobby"] = {{"", 3, "9001"}, {"", 3, "9002x"}, {"", 1, "9003"}, {"", 3, "9001"}};
    Get<IPromoBoxDataManager>().PromoBoxData.Set(boxes);
    EXPECT_EQ(unlocked, std::vector<int64_t>{9001});

    endsWithServersBalance = false; // the server knows nothing of this level
    Get<IPlayerProfileManager>().Level.Set(1000);
    for (auto& machine : machines)
        EXPECT_FALSE(locks.IsLocked(machine->Id)) << machine->ClientName;
    // This id is not among the lobby's machines, which have all just been found open. Even level
    // 1000 does not unlock it, and its box did not either.
    EXPECT_TRUE(locks.IsLocked(9003));
}

TEST_F(MachineManagersJourney, OnlyADownloadThatIsAloneOpensItsMachine) {
    auto& downloads = Get<IMachineDownloadManager>();
    int opened = 0;
    // The callback stands for opening the machine, so the counter tells how many requests have led
    // that far.
    auto start = [&](const std::string& machine) { downloads.StartDownloading(machine, nullptr, [&] { ++opened; }); };
    auto waitForAll = [&] { // also those that the lobby starts by itself
        auto machines = Get<IMachineDataManager>().LobbyMachines().Value();
        WaitUntil("the downloads are over", [&] {
            // "Unknown" is asked about separately, as it is not in the lobby's list and the search
            // through the machines would miss it.
            return !downloads.IsDownloading("Unknown") && std::ranges::none_of(machines, [&](auto& machine) {
                return downloads.IsDownloading(machine->ClientName);
            });
        });
    };
    ExpectError("Unknown");
    waitForAll();
    // Called after the lobby's own downloads are over, so that they do not count towards the
    // requests made below.
    downloads.AbortSingleRequestLaunch();

    start("Unknown");
    waitForAll();
    EXPECT_FALSE(downloads.IsDownloadComplete("Unknown"));
    EXPECT_EQ(opened, 0) << "it has failed";

    // MoonVault is removed first, so that its download is still under way when the second request
    // comes. The two requests follow each other without a frame between them.
    Assets::ClearDownloaded("MoonVault");
    start("MoonVault");
    start("Unknown");
    waitForAll();
    EXPECT_TRUE(downloads.IsDownloadComplete("MoonVault"));
    EXPECT_EQ(opened, 0) << "the player has asked for two";

    // The machine is already there this time, and a single request still has to open it. The
    // earlier double request must not count against it.
    start("MoonVault");
    waitForAll();
    EXPECT_EQ(opened, 1);
}
