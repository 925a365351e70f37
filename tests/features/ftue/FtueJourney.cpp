/*
 * Leads a new player's guide from the welcome chest through the first spins to a free lobby, and
 * breaks it off by a restart and by lost connections. The order in SetUp only prepares the server;
 * a test starts the guide itself through the manager once the app runs. From then on each step
 * waits for the guide's line before it taps, because the line tells which step has been reached.
 */
#include "app/core/session/PlayerPrefs.h"
#include "app/features/ftue/FtueManager.h"
#include "tests/journeys/MachineJourney.h"

namespace Tests {

class FtueJourney : public RoadJourney {
protected:
    void SetUp() override { Order("ftue"); }
    // Only the beginning of the line is compared, so its wording may go on. Find comes before Read
    // because the bubble may not exist yet while waiting.
    void Hear(std::string_view side, std::string_view line) {
        const std::string bubble = fmt::format("Fairy/{}/Label", side);
        WaitUntil(line, [&] { return Find(bubble) && Read(bubble).starts_with(line); });
        Advance(0.6, 0.05);
    }
    void SpinAsShown() {
        Force("lose");
        Tap("StandIn/Spin");
        WaitUntilGone("FtueView/Canvas/Fairy");
    }
};

TEST_F(FtueJourney, IsStartedByNothing) {
    EnterLobby();
    EXPECT_FALSE(Get<App::IFtueManager>().IsActive());
}

TEST_F(FtueJourney, PlaysAllItsStepsAlsoAcrossARestart) {
    // Set before StartApp, so the app already starts with the approval in place.
    App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
    StartApp();
    Get<App::FtueManager>().Start();
    WaitToRead("FtueWelcomeBonus/Bubble/Label", "Welcome to Lumaveil! I'm Lily, and I've brought you something.");
    WaitFor("FtueWelcomeBonus/Hand");
    EXPECT_FALSE(Find("MoonVaultTile")) << "the guide leads the way there";
    Advance(0.5, 0.05);
    Picture("chest");
    Tap("FtueWelcomeBonus/Chest");
    WaitToRead("Bonus/Amount", "1,000,000");
    Advance(0.7, 0.05);
    Picture("bonus");

    Hear("Left", "Matching symbols");
    EXPECT_FALSE(CanTap("Spin"));
    CloseApp();
    StartApp();
    // The guide resumes at the line where it was closed, without a second call to Start.
    Hear("Left", "Matching symbols");
    TapAt({});
    Hear("Left", "Tap SPIN");
    Picture("spin");
    SpinAsShown();
    Hear("Left", "That's it!");
    SpinAsShown();
    // The limit is cut to a whole number because the sentence shows it without decimals.
    Hear("Right", fmt::format("You can bet up to {} coins", int64_t(Get<App::FtueManager>().MaxBet())));
    TapAt({});
    Hear("Right", "Bigger bets");
    Picture("bet");
    const int64_t bet = Session().GetSelectedBetValue();
    Tap("StandIn/MoreBet");
    Hear("Left", "I have a good feeling");
    EXPECT_GT(Session().GetSelectedBetValue(), bet);
    SpinAsShown();
    Hear("Left", "You're a natural");
    TapAt({});
    WaitUntil("the machine is the player's", [&] { return CanTap("Spin") && CanTap("HomeButton"); });
    EXPECT_FALSE(Get<App::IFtueManager>().IsActive());
    GoHome();
    EXPECT_TRUE(CanTap("MoonVaultTile"));
    WaitFor("Steps/Step1"); // the hourly bonus loads when the bar is first shown
    Picture("lobby");
}

TEST_F(FtueJourney, GoesOnAfterALostConnection) {
    App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
    StartApp();
    Get<App::FtueManager>().Start();
    // Waiting for the popup makes sure the app has noticed the loss before the server returns. It
    // is used once at the chest and once at the spin button.
    const auto reconnect = [this] {
        StopServer();
        WaitFor("ReconnectionPopup");
        StartServer();
        WaitUntilGone("ReconnectionPopup");
        Advance(1, 0.1);
    };
    WaitFor("FtueWelcomeBonus/Hand");
    reconnect();
    Tap("FtueWelcomeBonus/Chest");
    Hear("Left", "Matching symbols");
    TapAt({});
    Hear("Left", "Tap SPIN");
    reconnect();
    SpinAsShown();
    Hear("Left", "That's it!");
    // This time the connection goes during the spin itself, and the guide must still reach the
    // line about bets.
    Order("lose");
    SpinAsShown();
    Hear("Right", "You can bet up to");
    EXPECT_TRUE(Find("Bar/Spin"));
}

}
