// Bundles on their way from the local server to a device that has none.
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/assets/Bundles.h"
#include "runtime/device/Files.h"
#include "tests/journeys/AppJourney.h"

#include <fstream>

using namespace Tests;
using namespace App;

using DownloadsJourney = AppJourney;

TEST_F(DownloadsJourney, AMachineGoesOnWhereTheServerLeftIt) {
    const std::string key = Bundles::KeyOf("moonvault");
    EnterLobby();
    // The lobby fetches this very machine by itself, so the test lets it finish and then clears
    // it, or the two downloads would mix.
    WaitUntil("the lobby has fetched its first machine", [&] { return Assets::DownloadSize(key) == 0; });
    Advance(1);
    Assets::ClearDownloaded(key);
    const int64_t size = Assets::DownloadSize(key);
    // Large enough that the server can be stopped midway.
    ASSERT_GT(size, 1'000'000);

    AddressableData& machine = *Get<IAddressablesManager>().GetAddressableFromConfig(key);
    machine.ShowDownloading = true;
    machine.DownloadingInfo = "Moon Vault";
    std::vector<bool> told;
    Get<IAddressablesManager>().DownloadBundle(machine.Name, {}, [&](bool isHere) { told.push_back(isHere); });
    // DownloadSize tells what is still to come: of 3,000,000 bytes, fewer than 2,000,000 are left.
    WaitUntil("a third has come", [&] { return Assets::DownloadSize(key) < size * 2 / 3; });
    EXPECT_TRUE(Read("AssetDownloadView/Card/Info").starts_with("Moon Vault "));

    ExpectError("127.0.0.1");
    StopServer();
    WaitUntilGone("AssetDownloadView");
    const int64_t left = Assets::DownloadSize(key);
    // What had arrived is kept, and the rest is still to come.
    EXPECT_TRUE(left > 0 && left < size) << left;
    StartServer();
    // One request is answered twice: false when the server is gone, and true once it is back,
    // without being asked again.
    WaitUntil("it has come after all", [&] { return told.size() == 2; });
    EXPECT_EQ(told, (std::vector{false, true}));

    EXPECT_EQ(Assets::DownloadSize(key), 0);
}

TEST_F(DownloadsJourney, WhoWaitsForAScreenReadsHowFarItIs) {
    const std::string key = Bundles::KeyOf("leaderboards");
    Offer("leaderboards");
    EnterLobby();
    Advance(1);
    Assets::ClearDownloaded(key);
    Tap("LeaderboardsButton");
    // Goes frame by frame, for at most 30, since a download from a local server leaves the view
    // little time.
    for (int frame = 0; frame < 30 && !Find("AssetDownloadView"); ++frame)
        Frames(1, Time::MaxDelta);
    Frames();
    EXPECT_TRUE(Read("AssetDownloadView/Card/Info").starts_with("Downloading "));
    Snapshot("waiting");
    WaitFor("LeaderboardsMainScreen");
    EXPECT_FALSE(Find("AssetDownloadView"));
}

TEST_F(DownloadsJourney, WhatWasDamagedBetweenTwoStartsComesAgain) {
    EnterLobby();
    CloseApp();
    // Spoils the first byte of each cached file while the app is closed. A comparison of sizes
    // would not notice, so the next start has to look further than that.
    for (auto& file : std::filesystem::directory_iterator(Files::CacheFolder() + "/bundles"))
        std::fstream(file.path(), std::ios::in | std::ios::out | std::ios::binary).put('X'); // its size stays
    EnterLobby();
    EXPECT_TRUE(log.Has("is damaged, and comes again"));
    Tap("MoonVaultTile");
    WaitUntil("the machine is open", [this] { return CanTap("Spin"); });
}
