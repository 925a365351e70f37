/*
 * Plays the welcome tutorial in the whole app against a local server: a first step that hands out
 * a bonus, then one that points to a machine's tile. The tests leave it in different ways, by
 * playing, skipping, restarting, signing out or losing the connection. Nearly all end in the same
 * check, that the lobby is free again and the server has noted the tutorial as done. While the
 * second step is up, it holds the tile's content outside the tile, so each way out must also put
 * that back.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/features/tutorials/ITutorialsManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "runtime/draw/Camera.h"
#include "tests/journeys/AppJourney.h"
#include "tests/server/ServerData.h"

namespace Tests {

class OnboardingJourney : public AppJourney {
protected:
    const int64_t StartCoins = WelcomeCoins(), Bonus = ServerData("tutorials")["tutorials"][0]["b_coins"].Integer();

    // Offered in the constructor, ahead of any start of the app, so the first sign-in already
    // finds the tutorial.
    OnboardingJourney() { Offer("tutorials"); }
    App::ITutorialsManager& Tutorials() { return Get<App::ITutorialsManager>(); }
    void CollectBonus() {
        Tap("WelcomeStep/Collect");
        WaitFor("PlayStep");
        ExpectServersBalance();
        EXPECT_EQ(CoinsOnScreen(), StartCoins + Bonus);
    }
    // While the reconnection popup is up, the step must have let go of the lobby: no dimmer, and
    // the tile's content back in its tile. The tutorial is offered again once the server is back,
    // before the app has reconnected to it.
    void LoseConnection() {
        StopServer();
        WaitFor("ReconnectionPopup");
        EXPECT_FALSE(Find("TutorialsView/Canvas/Dimmer"));
        EXPECT_TRUE(Find("MoonVaultTile/Content"));
        StartServer();
        Offer("tutorials");
        WaitUntilGone("ReconnectionPopup");
    }
    void ExpectFreeLobby() {
        WaitUntil("the tutorial is over", [&] { return !Tutorials().IsActiveTutorial().Value(); });
        WaitUntil("the lobby takes taps", [&] { return CanTap("MoonVaultTile"); });
        // Being somewhere in the tile is not enough: the content has to be the first child again,
        // or it would be drawn in another order than before.
        EXPECT_EQ(Find("MoonVaultTile")->Child(0).Name(), "Content");
        WaitUntil("the server knows", [&] { return PlayerOnServer()["Features"]["tutorials"]["welcome"].Bool(); });
    }
};

TEST_F(OnboardingJourney, GreetsAndLeadsToTheFirstMachine) {
    StartApp();
    Tap("Frame/Approve");
    // The button's place is kept because the button goes away with the popup, while the loop keeps
    // tapping that spot. No such tap may reach the lobby behind.
    const Vec2 button = Sight::MiddleOf(WaitFor("Frame/Approve"));
    for (; Find("PrivacyPopup"); Advance(0.1)) {
        EXPECT_FALSE(CanTap("MoonVaultTile")) << "behind the curtains";
        TapOn(button); // impatiently
    }
    WaitToRead("WelcomeStep/Amount", App::NumberExtensions::FormatWithCommas(Bonus));
    Advance(1.5, 0.03);
    EXPECT_EQ(CoinsOnScreen(), StartCoins);
    Picture("welcome");
    CollectBonus();
    Advance(1, 0.03);
    Picture("hand");
    EXPECT_FALSE(CanTap("StoreButton"));
    Tap("PlayStep/Tile");
    WaitUntil("the machine is open", [&] { return CanTap("Spin"); });
    Tap("HomeButton");
    ExpectFreeLobby();
}

TEST_F(OnboardingJourney, ItsHintStandsBesideTheMachineOnEveryScreen) {
    Offer("promoboxes"); // which take the room left of the machine
    EnterLobby();
    CollectBonus();
    // 4:3, 16:9 and 21:9, all at the same height, so only the room beside the machine changes.
    for (Vec2 size : {Vec2{1440, 1080}, {1920, 1080}, {2520, 1080}}) {
        SCOPED_TRACE(size.x);
        Screen::SetSize(size);
        Advance(0.5, 0.1);
        const Box hint = WaitFor("Speech/Bubble").WorldRect(), screen = Camera::MainView().WorldBounds();
        // If both opposite corners are inside, the whole bubble is.
        EXPECT_TRUE(screen.Contains(hint.min) && screen.Contains(hint.max));
        EXPECT_FALSE(hint.Overlaps(WaitFor("PlayStep/Tile").WorldRect()));
    }
}

TEST_F(OnboardingJourney, CanBeSkippedAndNeverComesTwice) {
    EnterLobby();
    CollectBonus();
    Tap("PlayStep/Skip");
    ExpectFreeLobby();
    CloseApp();
    EnterLobby();
    EXPECT_FALSE(Tutorials().Check(App::TutorialFeatureId::on_boarding));
}

TEST_F(OnboardingJourney, ASkipOverAConnectionThatHasDiedWithoutAWordIsToldAgain) {
    Offer("wot");
    EnterLobby();
    CollectBonus();
    // The stall far outlasts the 25 seconds waited below, so the skip gets no answer before the
    // connection is dropped. The server can learn of it only if it is sent again after the
    // reconnection.
    Order("stall", R"({"seconds": 600})");
    world.waitsForPending = false; // the clock would wait for the answers
    Tap("PlayStep/Skip");
    Advance(25, 0.1);
    Order("drop");
    world.waitsForPending = true;
    ExpectFreeLobby();
    Tap("MoonVaultTile");
    WaitUntil("the machine is open", [&] { return CanTap("Spin"); });
    Tap("HomeButton");
    WaitFor("WOTScreen"); // the day's first
}

TEST_F(OnboardingJourney, ALostConnectionEndsTheStepAndPutsEverythingBack) {
    EnterLobby();
    // Nobody taps Collect here, and the bonus is booked all the same. The first loss therefore
    // leads on to the play step, and the second one ends the tutorial. The final balance shows
    // that the bonus was paid once.
    WaitUntil("the bonus is booked", [&] { return Tutorials().IsBonusCollected().Value(); });
    LoseConnection();
    WaitFor("PlayStep");
    EXPECT_FALSE(Find("MoonVaultTile/Content"));
    LoseConnection();
    ExpectFreeLobby();
    EXPECT_EQ(CoinsOnServer(), StartCoins + Bonus);
}

TEST_F(OnboardingJourney, NothingOfItCoversTheLoginWhenThePlayerHasToSignOut) {
    EnterLobby();
    WaitFor("WelcomeStep/Collect");
    Order("push", R"({"command": "RESTRICTED_REGION"})");
    Tap("RegionalBanScreen/Panel/Restart");
    Tap("GuestButton");
    // The welcome step is not repeated after the new sign-in; the guest goes on with the play
    // step.
    Tap("PlayStep/Skip");
    ExpectFreeLobby();
}

TEST_F(OnboardingJourney, ARestartInItsLastStepEndsIt) {
    EnterLobby();
    CollectBonus();
    CloseApp();
    EnterLobby();
    ExpectFreeLobby();
}

}
