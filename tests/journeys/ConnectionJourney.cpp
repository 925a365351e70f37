// The connection goes while the player is in the lobby or at a machine; what waits for a spin.
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/SlotMachineInterruptService.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/device/Device.h"
#include "runtime/net/ServerClient.h"
#include "tests/journeys/AppJourney.h"

using namespace App;

namespace {

// The tile also serves as the sign that the lobby can be used.
constexpr std::string_view Tile = "MoonVaultTile", SpinButton = "Spin";

// Each journey starts in the lobby and, as none here turns it off, ends with the comparison of
// balances in TearDown.
class ConnectionJourney : public Tests::AppJourney {
protected:
    ConnectionJourney() { EnterLobby(); }

    ISlotMachineManager& Machines() { return Get<ISlotMachineManager>(); }
    bool IsLoggedIn() { return Get<SmartfoxConnectionState>().IsLoggedIn(); }
    void OpenMachine() {
        Tap(Tile);
        WaitUntil("the machine is open", [this] { return CanTap(SpinButton); });
        Advance(0.5);
    }
    // All three are needed: the app can be logged in while still in a machine, and the tile can be
    // there but covered by a popup. Just after a drop the old state may still hold, so let some
    // time pass first.
    void WaitForLobby() {
        WaitUntil("the player is in the lobby",
                  [this] { return IsLoggedIn() && !Machines().IsInMachine().Value() && CanTap(Tile); });
    }
    // Wait for true before false: ahead of the first turn of the reels, "is over" would hold at
    // once.
    void WaitForSpin(bool isPlaying) {
        WaitUntil(isPlaying ? "the reels turn" : "the spin is over",
                  [&] { return Machines().IsGamePlaying().Value() == isPlaying; });
    }
    void Answer(std::string_view popup) {
        Tap(fmt::format("{}/Panel/Content/Go/Button", popup));
        WaitUntilGone(popup);
    }
};

}

TEST_F(ConnectionJourney, OnlyALossThatLastsIsToldAndItEndsByItself) {
    // Changed before the losses and read again at the end, to see that signing in again does not
    // bring the old value back.
    Get<IUserSettingsDataManager>().PromoPush.Set(false);
    auto& isReconnecting = Get<IConnectionManager>().LostHandler().IsReconnecting();
    Owner owner;
    bool wasTold = false;
    // A subscription also notes a change that comes and goes between two looks at the value.
    isReconnecting.WhereEquals(true).Subscribe(owner, [&] { wasTold = true; });
    // The server keeps running here, so the app can connect again within the four seconds without
    // a word to the player.
    Order("drop");
    Advance(4, 0.1);
    EXPECT_FALSE(wasTold);

    ExpectError("Failed to connect"); // by bundles that are still being downloaded
    // Open before the loss, so that the reconnection popup has something beneath it that must
    // still be there afterwards.
    Get<IPopupManager>().ShowPopup("SignOutPopup");
    StopServer();
    WaitFor("ReconnectionPopup");
    Advance(0.5);
    Picture("lost");
    // Remembered while the button exists, for the touch that comes after it has gone.
    const Vec2 button = Find("ReconnectionPopup/Panel/Content/Go/Button")->WorldRect().Center() * PixelsPerUnit;
    Tap("ReconnectionPopup/Panel/Content/Go/Button");
    EXPECT_EQ(Read("Panel/Connecting"), "CONNECTING...");
    Picture("connecting");
    // With the server still down the attempt fails, and the button comes back for another.
    WaitFor("ReconnectionPopup/Panel/Content/Go/Button", 11);
    StartServer();
    WaitUntilGone("ReconnectionPopup", 3);
    // The touch now meets whatever lies beneath. It must not sign the player out: the popup below
    // can still be closed, and the lobby is there.
    TapAt(button); // a moment too late
    Advance(1, 0.1);
    Tap("SignOutPopup/Panel/Close");
    WaitForLobby();
    EXPECT_FALSE(isReconnecting.Value());
    EXPECT_FALSE(Get<IUserSettingsDataManager>().PromoPush.Value());
}

TEST_F(ConnectionJourney, ASecondDeviceTakesOverUntilThePlayerTakesItBack) {
    OpenMachine();
    Order("wot", R"({"day": 3})"); // which waits for the lobby
    ServerClient other;
    other.Connect("127.0.0.1", GameServer().Port());
    WaitUntil("the other device is connected", [&] { return other.IsConnected(); });
    // The same device id makes this the same player for the server, which ends the app's session.
    other.Login("Lumaveil", KeyValueObject().Put("device_id", Device::GetFacts().id));
    WaitFor("DoubleSessionPopup");
    // Time enough for the app to connect again by itself, which would throw the other device out.
    Advance(10, 0.1);
    Picture("kicked");
    EXPECT_TRUE(other.IsConnected()) << "the two do not throw each other out in turns";
    other.Send("COLLECT_WOT");
    // The server has to handle the collecting before the player takes the session back; otherwise
    // the reward could still be open.
    GameServer().Settle();
    Answer("DoubleSessionPopup");
    WaitForLobby();
    EXPECT_FALSE(other.IsConnected());
    Advance(2, 0.1);
    EXPECT_FALSE(Find("Claim/Collect")) << "it was collected there";
    ExpectServersBalance();
}

// Whether the answer arrives unreadable or not at all, the server has already booked the round,
// and the app must catch up with it.
TEST_F(ConnectionJourney, ASpinWhoseAnswerNeverComesEndsInTheLobbyWithItsCoins) {
    ExpectError("cannot be read");
    for (auto fault : {"unreadable", "lose"}) {
        SCOPED_TRACE(fault);
        OpenMachine();
        const int64_t before = CoinsOnServer();
        Order("round", R"({"kind": "medium"})");
        Owner owner;
        // Ordered only once play has begun, so that the fault meets this spin and not an earlier
        // message.
        Machines().IsGamePlaying().FirstEquals(true).Subscribe(owner, [&] { Order(fault); });
        Tap(SpinButton);
        WaitForLobby();
        // The win exceeds the bet, so a higher balance shows that the round counted.
        EXPECT_GT(CoinsOnServer(), before);
        ExpectServersBalance();
    }
}

TEST_F(ConnectionJourney, AMachineThatIsStillLoadingIsGivenUp) {
    Tap(Tile);
    // The moment between the seat and the finished machine: the drop comes while loading is still
    // under way.
    WaitUntil("the seat is taken", [this] { return Machines().IsSeatTaken().Value(); });
    Order("drop");
    // The app must notice the loss first, or the wait for the lobby could be met by the state
    // before it.
    Advance(0.5);
    WaitForLobby();

    ExpectError("127.0.0.1"); // of a download that is under way
    Tap(Tile);
    StopServer();
    Advance(30, 0.1); // longer than a seat is waited for
    EXPECT_FALSE(Find("OopsPopup")) << "there is a popup for that already";
    StartServer();
    WaitForLobby();
    // A machine given up twice must still open normally.
    OpenMachine();
}

TEST_F(ConnectionJourney, AnIdlePlayerIsAskedAndSpinsFromThePopup) {
    constexpr std::string_view Warning = R"({"command": "WARN_INACTIVE_USER"})";
    OpenMachine();
    Order("push", Warning);
    WaitFor("StillPlayingPopup");
    Advance(0.5);
    Picture("still-playing");
    // Ordered before the popup is answered, because the answer itself starts the spin.
    Order("round", R"({"kind": "lose"})");
    Answer("StillPlayingPopup");
    WaitForSpin(true);
    WaitForSpin(false);

    Order("push", Warning);
    WaitFor("StillPlayingPopup");
    Advance(0.5);
    // Comes while the warning is still open and unanswered; the other popup has to appear all the
    // same.
    Order("push", R"({"command": "KICK_TO_LOBBY"})");
    WaitFor("WelcomeBackPopup");
    Advance(0.5);
    Picture("welcome-back");
    Answer("WelcomeBackPopup");
    WaitForLobby();
}

// Three things queue up during one spin: a popup that closes itself, one that waits for a touch,
// and an event. Each may begin only when the one before it is over.
TEST_F(ConnectionJourney, PopupsWaitForTheSpinAndHoldTheMachineOneByOne) {
    OpenMachine();
    Order("round", R"({"kind": "lose"})");
    Tap(SpinButton);
    WaitForSpin(true);
    auto skipped = std::make_shared<PopupSettings>();
    // Closes itself a tenth of a second after loading, so it takes its turn without a touch.
    skipped->OnLoaded = [](Popup& popup) { After(popup, 0.1, [&popup] { popup.Hide(); }); };
    Get<IPopupManager>().ShowPopup("SignOutPopup", skipped);
    Advance(0.2);
    Get<IPopupManager>().ShowPopup("FbConnectFailurePopup");
    Advance(0.2);
    bool hasRun = false, isOver = false;
    // The first function runs when its turn comes; the second is asked whether the event is over,
    // and holds the machine until it says so.
    Get<ISlotMachineInterruptService>().RunEventWhenSlotEngineIdle(
        "The next", [&] { hasRun = true; }, [&] { return isOver; });
    EXPECT_FALSE(Find("FbConnectFailurePopup"));

    WaitFor("FbConnectFailurePopup");
    EXPECT_FALSE(Machines().IsGamePlaying().Value());
    Advance(1);
    // The first popup has come and gone, while the open second one still keeps the event back.
    EXPECT_FALSE(hasRun || Find("SignOutPopup"));
    Tap("FbConnectFailurePopup/Panel/Close");
    WaitUntil("the next one runs", [&] { return hasRun; });
    // Asks for a spin without the button while the event holds the machine. The reels must stay
    // still.
    EventsManager::Instance().Publish(NotificationNames::SpinInMachine);
    Advance(0.5);
    EXPECT_FALSE(Machines().IsGamePlaying().Value());

    isOver = true;
    Order("round", R"({"kind": "lose"})");
    Advance(0.2);
    Tap(SpinButton);
    WaitForSpin(true);
    WaitForSpin(false);
}

TEST_F(ConnectionJourney, MiniGamesComeOneAfterTheOtherAndNoneHoldsTheMachineForEver) {
    // Stands in for the real manager and writes down what it is asked: the number of ids for a
    // fetch, the id for a start. "2a" thus means that two were fetched and then "a" was started.
    struct MiniGames : IMiniGamesManager {
        bool IsMinigameActive() const override { return isActive; }
        void FetchMiniGamesAndActivateWhenReady(std::vector<std::string>) override {}
        void FetchMiniGames(std::vector<std::string> ids) override { asked += std::to_string(ids.size()); }
        void ActivateMiniGameWhenFetched(std::string id) override { asked += id; }
        void CompleteGame(std::string id) override { OnMinigameCompleted.Execute(id); }
        std::string asked;
        bool isActive = true;
    } games;
    OpenMachine();
    Container services(&Get<Container>());
    services.BindInstance<IMiniGamesManager>(games);
    const auto interrupts = services.Make<SlotMachineInterruptService>();
    interrupts->ShowMiniGamesWhenSlotEngineIdle({"a", "b"});
    // Longer than the 31 seconds after which the machine is let go below: a game that is active
    // may hold it for as long as it lasts.
    Advance(40, 0.25);
    EXPECT_EQ(games.asked, "2a");
    EXPECT_FALSE(CanTap(SpinButton));

    // The second is asked for as soon as the first completes, but never becomes active. After 31
    // seconds the spin button must work again.
    games.isActive = false; // the second one never opens
    games.CompleteGame("a");
    Frames(2);
    EXPECT_EQ(games.asked, "2ab");
    Advance(31, 0.25);
    Tap(SpinButton);
    WaitForSpin(true);
    Order("drop");
    WaitForLobby();
}

TEST_F(ConnectionJourney, WhatIsCollectedAsItGoesComesWithTheNextOne) {
    // The order with its parameters brings the reward, way is tapped to reach it, collect takes it
    // and leave closes what remains. An empty way or leave means that no tap is needed.
    struct Reward {
        std::string_view order, parameters, way, collect, leave;
    };
    // The server offers no feature unasked, so the two that are used below must be offered first.
    Offer("dailyrush");
    Offer("chaser");
    for (auto& [order, parameters, way, collect, leave] : {
             Reward{"calm", "{}", "StoreButton", "Bonus/Ready/Collect", "StoreScreen/Close"},
             {"inbox", "{}", "InboxButton", "Action", "Panel/Close"},
             {"scratchCard", "{}", "ScratchAll", "Summary/Collect", ""},
             {"popup", R"({"id": 3})", "", "SegmentedBonus/Board/Go/Button", ""},
             {"wot", R"({"day": 3})", "", "Claim/Collect", "Right/Done"},
             {"chaser", R"({"left": 0})", Tile, "Chaser/Indicator/Claim", ""},
         }) {
        SCOPED_TRACE(collect);
        // Read before the reward is ordered, so that any payment shows as a rise.
        const int64_t before = CoinsOnServer();
        Order(order, parameters);
        if (!way.empty()) Tap(way);
        // The tap ends without a connection, so the request can only reach the server once the app
        // has connected again. Payment must follow within three seconds.
        TapAsTheConnectionDrops(collect);
        WaitUntil(
            "it is paid", [&] { return CoinsOnServer() > before; }, 3);
        ExpectServersBalance();
        if (!leave.empty()) Tap(leave);
        EXPECT_FALSE(Find("GenericPopup")) << "nothing went wrong";
    }
}
