// What a tile shows, and where a tap on it leads.
#include "app/features/lottery/ILotteryController.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/lobby/tiles/SEMachineItem.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "tests/app/lobby/LobbyJourney.h"
#include "tests/runtime/assets/TestBundles.h"

namespace Tests {
namespace {

// Used both as a scene path by itself and as the start of a longer one. A string_view does not
// join a literal with +, so the longer path is built from a std::string.
constexpr std::string_view Opening = "LobbyMachineOpeningAnimationPopup";

// The favorite is looked for after CloseApp and a second EnterLobby, so it has to be kept beyond
// the running app and not just in the lobby's memory.
TEST_F(LobbyJourney, ATileOpensItsMachineWhichIsAFavoriteFromThenOn) {
    EnterLobby();
    Tap("MoonVaultTile");
    WaitFor(Opening);
    Advance(0.85);
    Picture("opening");
    WaitForMachine();
    EXPECT_FALSE(Find(Opening));
    EXPECT_FALSE(Find("AllPanel"));
    EXPECT_FALSE(Find("Background/City"));
    // Taken before the first tap, because the button is on its way out afterwards and could no
    // longer be asked for its place. TapAt wants pixels, hence the factor.
    const Vec2 home = WaitFor("HomeButton").Position().XY() * PixelsPerUnit;
    TapAt(home);
    // The second tap falls on the same spot while the lobby is coming back. It must not reach the
    // player's picture, which takes the button's place there.
    TapAt(home);
    WaitUntilGone("HomeButton");
    EXPECT_TRUE(Find("Background/City"));

    // A popup opened by mistake needs time to appear. Checked at once, the next expectation would
    // pass without proving anything.
    Advance(1);
    EXPECT_FALSE(Find("PlayerInfoPopup")) << "the picture has come into the button's place";
    CloseApp();
    EnterLobby();
    Tap("FavoritesTab");
    WaitFor("FavoritesPanel");
    Tap("MoonVaultTile");
    WaitForMachine();
}

TEST_F(LobbyJourney, ALockedTileTellsItsLevelAndDownloadsOnceItIsOpen) {
    // MoonVault asks for level 3. CinderOrchard stands before it because the lobby fetches its
    // first machine by itself, and MoonVault must still be without its download when the lock
    // goes.
    LayOut({Lobby(
        "All", {{Big(102, "CinderOrchard")},
                {Big(101, "MoonVault", 3)},
                {Small(104, "Tidewhisper", 9), R"({"id": 105, "clientName": "FuseGulch", "type": "coming_soon"})"}})});
    Assets::ClearDownloaded();
    EnterLobby();
    // Nothing has been downloaded, yet a locked tile does not offer the download: the lock comes
    // first.
    EXPECT_FALSE(Find("MoonVaultTile/Content/Download"));
    Tap("FuseGulchTile");
    WaitToRead("FuseGulchTile/Content/Soon/Hint/Label", "Very soon!");
    Tap("MoonVaultTile");
    WaitToRead("MoonVaultTile/Content/Locked/Hint/Label", "Level 3");
    Advance(0.25);
    // The remainder folds the angle into -180 to 180, so a swing to either side counts. A rotation
    // of 350 becomes -10, and its size of 10 passes the limit of 5.
    EXPECT_GT(std::abs(std::remainder(WaitFor("Locked/Lock").Rotation(), 360)), 5) << "the lock swings";
    Picture("locked");
    WaitUntilGone("Locked/Hint", 3);
    EXPECT_FALSE(Find(Opening));

    // Nothing but the level changes here. The tile on screen has to drop its lock and put up the
    // download mark by itself, without the lobby being entered again.
    Get<App::IPlayerProfileManager>().Level.Set(3);
    WaitUntilGone("MoonVaultTile/Content/Locked");
    WaitFor("MoonVaultTile/Content/Download");
    Picture("unlocked");
    Tap("MoonVaultTile");
    // The limit is short on purpose: the tap has to be answered by the loading view at once.
    WaitFor("MoonVaultTile/Content/Loading", 0.1);
    WaitForMachine();
    GoHome();
    EXPECT_FALSE(Find("MoonVaultTile/Content/Download"));
    EXPECT_FALSE(Find("MoonVaultTile/Content/Loading"));
}

TEST_F(LobbyJourney, ATileShowsItsDownloadAndTheLotterysPrize) {
    LayOut({Lobby("All", {{Big(101, "MoonVault")}, {Big(102, "CinderOrchard")}, {Small(103, "Wyrmhoard")}})});
    EnterLobby();
    auto lottery = std::make_shared<App::LotteryData>();
    // The lottery finds its tile by this name, which equals the tile's client name. MoonVault is
    // not in the list and so has to stay without a prize.
    lottery->Machines.emplace_back().Name = "Wyrmhoard";
    Get<App::ILotteryDataManager>().LotteryData.Set(lottery);
    Get<App::ILotteryController>().IsLotteryActive.Set(true);
    Get<App::ILotteryController>().CurrentReward.Set(12'345'678);
    EXPECT_EQ(Read("WyrmhoardTile/Content/Lottery/Amount"), "12,345,678");
    EXPECT_FALSE(Find("MoonVaultTile/Content/Lottery"));

    auto& downloads = Get<App::IMachineDownloadManager>();
    // Start and failure of this download are raised by hand, so the test decides how long the
    // loading view stays.
    downloads.OnStartMachineDownloading.Execute("CinderOrchard");
    WaitFor("CinderOrchardTile/Content/Loading");
    WaitFor("MoonVaultTile").Get<App::SEMachineItem>()->Components().JackpotRewardPoolPanel->Init(1000);
    // The shown amount starts below the one handed in: 1000 given reads 800 at first.
    EXPECT_EQ(Read("MoonVaultTile/Content/Jackpot/Amount"), "800");
    Frames(); // the bottom bar makes room for the lottery
    Picture("panels");

    downloads.OnMachineDownloadFailed.Execute("CinderOrchard");
    EXPECT_FALSE(Find("CinderOrchardTile/Content/Loading"));
    EXPECT_TRUE(Find("CinderOrchardTile/Content/Download")) << "to try again";
    // Ending the lottery has to clear the prize even though its data and the current reward are
    // still set.
    Get<App::ILotteryController>().IsLotteryActive.Set(false);
    EXPECT_FALSE(Find("WyrmhoardTile/Content/Lottery"));
}

TEST_F(LobbyJourney, EveryTileOfAMachineFollowsItsDownload) {
    // Kept in one variable so that both categories list the very same machine and thus have a tile
    // each for one download.
    const std::vector<std::string> machine{Big(102, "CinderOrchard")};
    LayOut({Lobby("All", {{Big(101, "MoonVault")}, machine}), Lobby("Jackpots", {machine})});
    Assets::ClearDownloaded();
    EnterLobby();
    auto& downloads = Get<App::IMachineDownloadManager>();
    // The lobby's own first download is waited out, so the progress read below belongs to a
    // download that the test has started.
    WaitUntil("the first machine has come", [&] { return downloads.IsDownloadComplete("MoonVault"); });
    downloads.StartDownloading("CinderOrchard");
    // The download begins while the first category is open. The Jackpots tile is therefore looked
    // at after the start, and then the All tile once more on the way back.
    for (auto tab : {"JackpotsTab", "AllTab"}) {
        Tap(tab);
        // Read after the tab is open. Waiting until the progress has passed this value shows that
        // the tile goes on following it, and does not keep the number it came up with.
        const float before = downloads.DownloadProgress("CinderOrchard");
        WaitUntil("more has come", [&] { return downloads.DownloadProgress("CinderOrchard") > before; });
        // The cast cuts the fraction off and does not round: a progress of 41.9 has to read "41%".
        EXPECT_EQ(Read("CinderOrchardTile/Content/Loading"),
                  fmt::format("{}%", int(downloads.DownloadProgress("CinderOrchard"))));
    }
}

TEST_F(LobbyJourney, AMachineAskedForWaitsForThePopupAndOpensOnceThoughItIsListedOften) {
    EnterLobby();
    Get<App::IPopupManager>().ShowPopup("UnderConstructionPopup");
    WaitFor("UnderConstructionPopup");
    // The request comes in under an open popup. It has to be kept, not dropped, since nobody asks
    // again before the popup is hidden.
    Get<App::ILobbyStateController>().GoToMachine.Execute(101);
    Advance(2);
    EXPECT_FALSE(Find(Opening));

    Get<App::IPopupManager>().HideAll();
    WaitFor(Opening);
    // Asked a second time while the first opening is on screen. If this request were stored like
    // the one before, it would open the machine again after the way home.
    Get<App::ILobbyStateController>().GoToMachine.Execute(101);
    WaitForMachine();
    GoHome();
    // Time for a leftover request to show itself. The tile must also be free for taps again, so no
    // hidden opening may still hold the lobby.
    Advance(3);
    EXPECT_FALSE(Find(Opening));
    EXPECT_TRUE(CanTap("MoonVaultTile"));
}

TEST_F(LobbyJourney, AnOpeningOutlivesItsCategory) {
    LayOut({Lobby("All", {{Big(101, "MoonVault")}})});
    EnterLobby();
    // Laid out after the lobby was entered, so the tiles on screen still follow the old list. The
    // changed list arrives with the next login and makes the lobby build its strip again.
    LayOut({Lobby("All", {{Big(101, "MoonVault")}, {Big(102, "CinderOrchard")}})});
    // The Ref becomes empty when its object is destroyed, and that is how the test sees below that
    // the tapped tile is gone.
    const Ref<SceneObject> tile = &WaitFor("MoonVaultTile");
    Tap("MoonVaultTile");
    WaitFor(Opening);
    Order("drop");
    WaitUntil("the new login has built the strip anew", [&] { return !tile; });
    // A precondition of the test: had the machine been entered before the strip was rebuilt, the
    // opening would not have had to outlive anything.
    ASSERT_FALSE(Get<App::ISlotMachineManager>().IsInMachine().Value());
    WaitForMachine();
}

TEST_F(LobbyJourney, ADownloadOpensNothingOverAGameThatWasStartedMeanwhile) {
    Offer("providers");
    LayOut({Lobby("All", {{Big(101, "MoonVault")}, {Big(102, "CinderOrchard")}})});
    Assets::ClearDownloaded();
    EnterLobby();
    auto& downloads = Get<App::IMachineDownloadManager>();
    WaitUntil("the first machine has come", [&] { return downloads.IsDownloadComplete("MoonVault"); });
    Order("withhold"); // the table stays at its loading view
    Owner watching;
    // Subscribed after MoonVault has arrived, so it is the tap on CinderOrchard that sets it off.
    // The other game then starts in the same moment in which the download begins.
    downloads.OnStartMachineDownloading.Subscribe(watching, [this] { Get<App::IProvidersManager>().OpenLiveDealer(); });
    Tap("CinderOrchardTile");
    WaitUntil("it has come", [&] { return downloads.IsDownloadComplete("CinderOrchard"); });
    // The comma runs one frame of 0.1 after each of the 40 checks, so an opening that shows itself
    // only briefly is caught too. The assertion ends the test at the first one.
    for (int frame = 0; frame < 40; ++frame, Frames(1, 0.1))
        ASSERT_FALSE(Find(Opening));
    // The missing popup alone would not tell whether the machine had been asked for behind the
    // other game. The log has to be free of the request as well.
    EXPECT_EQ(log.Text().find("JOIN_ROOM"), std::string::npos);
    // The other game is still at its loading view when the test ends, so the closing comparison
    // with the server's balance is left out.
    endsWithServersBalance = false;
}

TEST_F(LobbyJourney, ATileTakesTheBestIconThatIsThere) {
    TestBundles icons;
    icons.Add("icons/pictures/bone.svg", TestBundles::Square(200));
    icons.Add("icons/skeletons/SpineMachineIcons/Bones/animation.json",
              R"({"slots": {"face": {"sprite": "bone"}}, "animations": {"animation": {"length": 1}}})");
    // Bones has a still picture besides its skeleton. The skeleton has to win, and the still must
    // not even be created beneath it.
    icons.Add("icons/pictures/velmoraicons/Bones.svg", TestBundles::Square(8));
    icons.Add("icons/pictures/BigMachineIcons/Still.svg", TestBundles::Square(380, "green"));
    // The path is made from the provider and the client name: "Acme" and "Red Fox" lead to
    // acmeicons/acme_redfox, in lower case and without the space.
    icons.Add("icons/pictures/acmeicons/acme_redfox.svg",
              R"(<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><path d="M0 0h300v200H0z"/></svg>)");
    icons.Use();
    LayOut({Lobby("All", {{Big(101, "MoonVault")},
                          {Small(2, "Bones"),
                           R"({"id": 3, "clientName": "Red Fox", "provider": "Acme", "providerMachineId": "3"})"},
                          {Big(4, "Still")}})});
    EnterLobby();
    Advance(0.5);
    EXPECT_TRUE(Find("MoonVaultTile/Content/Icon/unityanimation"));
    EXPECT_TRUE(Find("BonesTile/Content/Skeleton"));
    EXPECT_FALSE(Find("BonesTile/Content/Still/Picture"));
    EXPECT_EQ(WaitFor("StillTile/Content/Still/Picture").Size(), (Vec2{380, 380}));
    // The picture of 300 by 200 is enlarged by 1.3 to 390 by 260, so its proportions stay as they
    // are.
    EXPECT_EQ(WaitFor("Red FoxTile/Content/Still/Picture").Size(), (Vec2{390, 260}));
    EXPECT_FALSE(Find("Placeholder"));
    Picture("icons");

    // Declared before the owner of the subscription, because locals are destroyed in reverse order
    // and the handler writes to this flag by reference.
    bool hasStarted = false;
    Owner watching;
    // The |= keeps the flag once it is set, so a start that is taken back again would still be
    // noticed.
    Get<App::ISlotMachineManager>().IsInMachine().Subscribe(watching, [&](bool is) { hasStarted |= is; });
    Tap("BonesTile");
    WaitFor(std::string(Opening) + "/Skeleton");
    // The start is held between two bounds: not yet 1.5 seconds after the skeleton has appeared,
    // but by 1.8 seconds.
    Advance(1.5);
    EXPECT_FALSE(hasStarted);
    Advance(0.3);
    EXPECT_TRUE(hasStarted);
}

TEST_F(LobbyJourney, AGameThatDoesNotStartGivesTheLobbyBack) {
    LayOut(
        {Lobby("All", {{Big(101, "MoonVault")},
                       {R"({"id": 7, "clientName": "No Table", "provider": "Nobody", "providerMachineId": "7"})"}})});
    EnterLobby();
    // Announced before the tap, since the error is logged while the unknown provider is being
    // opened.
    ExpectError("Provider not found, opening with fallback");
    Order("withhold"); // its address never comes
    Tap("No TableTile");
    WaitFor(Opening);
    WaitUntilGone(Opening, 9);
    WaitFor("OopsPopup");
    // Takes back the order to withhold, as the machine opened next needs its answers.
    Order("calm");
    Get<App::IPopupManager>().HideAll();
    // A normal machine has to open after the failure, which shows that the failed start has left
    // nothing locked.
    Tap("MoonVaultTile");
    WaitForMachine();
}

}
}
