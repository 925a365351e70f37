// Linking and merging accounts, signing out and in again. The platform's answers come from PlatformScript.
#include "app/core/session/PlayerPrefs.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/accounts/AppleSignInService.h"
#include "app/net/accounts/IFacebookService.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/device/Device.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/draw/Renderer.h"
#include "runtime/net/ServerClient.h"
#include "tests/journeys/AppJourney.h"
#include "tests/server/ServerData.h"

#include <regex>

using namespace App;
using NumberExtensions::FormatWithCommas;
using Tests::AppJourney, Tests::WelcomeCoins;

namespace {

// Serves as the sign that the lobby is there and as the place where the coins are read.
constexpr std::string_view Lobby = "BalancePanel/Balance";

class AccountJourney : public Tests::AppJourney {
protected:
    // Each test of this class starts in the lobby as a new guest. Tests that need offers before
    // the first login use AppJourney directly.
    AccountJourney() {
        EnterLobby();
        WaitUntilGone("AppLoadingScreen");
        Advance(1);
    }
    // The extra half second lets the popup settle before it is pictured or tapped; without a name
    // no picture is taken.
    void See(std::string_view popup, std::string_view picture = {}) {
        WaitFor(popup);
        Advance(0.5);
        if (!picture.empty()) Picture(picture);
    }
    void Open(std::string_view popup, std::string_view picture = {}) {
        Get<IPopupManager>().ShowPopup(popup);
        See(popup, picture);
    }
    void SignOut() {
        Open("SettingsPopup", "settings");
        Order("popup", R"({"id": 6})"); // an offer for this player, which must not come to the next one
        Tap("SettingsPopup/Panel/SignOut");
        See("SignOutPopup", "sign-out");
        Tap("SignOutPopup/Panel/Content/Go/Button");
        // The check for layers runs at every poll, so a moment with nothing drawn between the two
        // screens fails the test as well.
        WaitUntil("another player can sign in", [this] {
            EXPECT_GE(Renderer::Get().Layers(), 1) << "there is always something to see";
            return Find("GuestButton") != nullptr;
        });
        WaitUntilGone("SignOutPopup");
    }
    // Needs the sign-in buttons on the screen, so it follows a SignOut or another logout.
    void SignIn(std::string_view button) {
        Tap(button);
        WaitFor(Lobby);
        WaitUntilGone("AppLoadingScreen");
    }
    void Restart() {
        CloseApp();
        EnterLobby();
        WaitUntilGone("AppLoadingScreen");
    }
    void WaitForNoPopup() {
        WaitUntil("every popup has gone", [this] { return !Get<IPopupManager>().IsWaitingPopup(); });
    }
    // 0 while nobody is signed in, which is how the tests tell that no login has come by itself.
    int64_t Player() { return Get<IServerConnection>().UserId(); }
    // The fault is not used up by one call: it meets every provider's sign-in until Mend clears
    // it.
    static void Break(PlatformCall call) {
        PlatformScript::Get().faults.emplace(call, AsyncError(AsyncError::Kind::Cancelled, "closed by the player"));
    }
    static void Mend() { PlatformScript::Get().faults.clear(); }
    bool HasSignedUp() { return log.Has("PROVIDER_SIGN_UP"); }

    const int64_t Bonus = Tests::ServerData("economy")["facebookBonus"].Integer();
};

}

TEST_F(AccountJourney, AGuestConnectsFacebookAndGetsTheGift) {
    const int64_t guest = Player();
    Open("FacebookPopup", "invitation");
    EXPECT_EQ(Read("FacebookPopup/Panel/Content/Headline"), FormatWithCommas(Bonus) + " COINS");
    // The first attempt is closed by the player. The popup about the issue takes the invitation's
    // place, and its own button tries again once the fault has gone.
    Break(PlatformCall::SignIn);
    Tap("FacebookPopup/Panel/Content/Go/Button");
    See("FbSignInIssuePopup", "issue");
    EXPECT_FALSE(Find("FacebookPopup"));
    Mend();
    Tap("FbSignInIssuePopup/Panel/Content/Go/Button");
    // The gift comes on top of the welcome coins. The later connection in this test is offered
    // without coins, because the bonus was already paid.
    WaitToRead(Lobby, FormatWithCommas(WelcomeCoins() + Bonus));
    WaitForNoPopup();

    Restart();
    // The link has not made a new player: the guest's number stays, and Facebook leads to the same
    // one after signing out.
    EXPECT_EQ(Player(), guest);
    SignOut();
    // Long enough for a login that was still under way to arrive; the player must stay at 0.
    Advance(10, 0.1);
    EXPECT_EQ(Player(), 0) << "the new login of the link does not come a second time";
    Picture("signed-out");
    SignIn("FacebookButton");
    EXPECT_EQ(Player(), guest);
    SignOut();
    SignIn("GuestButton");
    Open("FacebookPopup");
    EXPECT_EQ(Read("FacebookPopup/Panel/Content/Headline"), "KEEP YOUR COINS");
    Tap("FacebookPopup/Panel/Content/Go/Button");
    WaitUntil("they are connected again, without a question",
              [] { return PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToFacebook); });
    WaitForNoPopup();
    EXPECT_EQ(Player(), guest);
    // The token is a secret of the account and must not be written to the log at any point of the
    // journey.
    EXPECT_FALSE(log.Has(PlatformScript::Get().accounts[AccountProvider::Facebook].token));
}

TEST_F(AccountJourney, WhoSignsOutWhileTheServerIsAwayChoosesWhenItIsBack) {
    ExpectError("127.0.0.1"); // of downloads that are under way
    const int64_t guest = Player();
    // Opens a machine for this player, so that its lock can tell the next player apart.
    Order("levelUp", R"({"count": 9})");
    WaitUntilGone("TidewhisperTile/Content/Locked");
    Open("SignOutPopup");
    StopServer();
    // Both changes are made while the server is down and belong to the player who is leaving. The
    // checks at the end make sure that neither reaches the one who signs in next.
    Get<IRequestService>().SendExtensionRequest(ServerCommands::EditProfile, KeyValueObject().Put("name", "Zoe"));
    Get<IUserSettingsDataManager>().HapticFeedbackEnabled.Set(false);
    Tap("SignOutPopup/Panel/Content/Go/Button");
    WaitFor("GuestButton");
    WaitToRead("StartupNotice/Panel", "NO CONNECTION");
    StartServer();
    WaitUntilGone("StartupNotice/Panel");
    Advance(5, 0.1);
    // Neither the server's return nor a lost connection may sign anybody in: the choice is still
    // the player's.
    Order("drop");
    Advance(5, 0.1);
    EXPECT_EQ(Player(), 0);
    SignIn("FacebookButton");
    EXPECT_NE(Player(), guest);
    EXPECT_TRUE(Find("TidewhisperTile/Content/Locked")) << "another player, another level";
    Advance(1);
    EXPECT_NE(PlayerOnServer()["Name"].Text(), "Zoe") << "that was the other one's";
    EXPECT_TRUE(Get<IUserSettingsDataManager>().HapticFeedbackEnabled.Value()) << "so was that";
}

// Three players are prepared, the guest, one with Apple and one with Facebook. The guest is then
// asked twice whether to merge, declines the first time and agrees the second.
TEST_F(AccountJourney, TwoGamesAreMergedOnlyWhenThePlayerSaysSo) {
    const int64_t guest = Player();
    SignOut();
    SignIn("IosButton");
    const int64_t apple = Player();
    EXPECT_NE(apple, guest);
    // A card that is left behind is paid at the next login.
    Order("change", R"({"Features": {"scratchcard": {"old": {"Codes": "aaabbcccd", "Prizes": [700, 0, 0]}}}})");
    SignOut();
    SignIn("FacebookButton");
    // The larger balance wins the first offer: 800,000,000,000,000 against the guest's 1,000,000,
    // which would stay behind.
    Order("change", R"({"Coins": 800000000000000})");
    SignOut();
    SignIn("GuestButton");
    EXPECT_EQ(Player(), guest);

    Open("FacebookPopup");
    Tap("FacebookPopup/Panel/Content/Go/Button");
    See("MergeAccountsPopup/Panel/Facebook", "merge-facebook");
    EXPECT_EQ(Read("Panel/Facebook/Text"), "This game joins your Facebook game for good.\n"
                                           "You go on with 800,000,000,000,000 coins; 1,000,000 stay behind.");
    // Declining must leave the guest as before, so that the offer from Apple below starts from an
    // unmerged game.
    Tap("Buttons/GoBack");
    WaitForNoPopup();

    // Now the guest has the larger balance. The merged game gets 1,250,000 plus the 700 of the
    // card left with the Apple player, 1,250,700 in all, while that player's 1,000,000 stay
    // behind.
    Order("change", R"({"Coins": 1250000})");
    Get<AppleSignInService>().Login();
    See("MergeAccountsPopup/Panel/Apple", "merge-apple");
    EXPECT_TRUE(Read("Panel/Apple/Text").ends_with("\nYou go on with 1,250,700 coins; 1,000,000 stay behind."));
    EXPECT_FALSE(Find("MergeAccountsPopup/Panel/Facebook"));
    // The question has been shown, but nothing may have been sent to link the accounts before
    // Connect is tapped.
    EXPECT_FALSE(HasSignedUp());
    Tap("Buttons/Connect");
    WaitToRead(Lobby, "1,250,700");
    WaitForNoPopup();
    // The coins came from the guest, but the player who remains is Apple's, also after a restart.
    EXPECT_EQ(Player(), apple);
    Restart();
    EXPECT_EQ(Player(), apple);
}

TEST_F(AccountJourney, AMergePaysTheBonusOnceAndIsNotLostWhenItsAnswerIsLate) {
    // Expects a Facebook account that already has a game of its own; otherwise the link would go
    // through without the question.
    auto connect = [this] {
        Open("FacebookPopup");
        Tap("FacebookPopup/Panel/Content/Go/Button");
        See("MergeAccountsPopup/Panel/Facebook");
    };
    SignOut();
    SignIn("FacebookButton");
    const int64_t account = Player();
    SignOut();
    SignIn("GuestButton");
    connect();
    Picture("merge-with-bonus");
    EXPECT_EQ(Read("MergeAccountsPopup/Panel/Facebook/Bonus"), FormatWithCommas(Bonus) + " coins on top!");
    // The answers are held back before the merge is confirmed. The merged game must come without
    // them, and no popup may call it a failure in the meantime.
    Order("withhold");
    Tap("Buttons/Connect");
    WaitUntil("the merged game comes", [&] {
        EXPECT_FALSE(Find("FbSignInIssuePopup")) << "nobody knows yet";
        return Player() == account;
    });
    Order("calm");
    // Both games had the welcome coins. One of the two amounts goes on, and the bonus is added to
    // it.
    WaitToRead(Lobby, FormatWithCommas(WelcomeCoins() + Bonus));
    WaitForNoPopup();
    EXPECT_EQ(Player(), account);

    Open("SettingsPopup");
    EXPECT_TRUE(Find("Facebook/Connected"));
    Get<IPopupManager>().HideAll();
    WaitForNoPopup();

    SignOut();
    // A third player joins the same Facebook account. Its bonus is spent, so the balance stays
    // where the first merge left it.
    SignIn("IosButton");
    connect();
    Picture("merge-without-bonus");
    EXPECT_EQ(Read("MergeAccountsPopup/Panel/Facebook/Bonus"), "You've already received the bonus for connecting.");
    Tap("Buttons/Connect");
    WaitToRead(Lobby, FormatWithCommas(WelcomeCoins() + Bonus));
}

TEST_F(AccountJourney, WhoseConnectionToFacebookIsAnsweredByNobodyIsConnectedAllTheSame) {
    // First the app finds out while the connection lasts, then after it has been dropped.
    for (bool dropsToo : {false, true}) {
        Open("FacebookPopup");
        // The answer comes under a command the app does not wait for, so the link is made without
        // the app being told.
        Order("answer", R"({"command": "PROVIDER_SIGN_UP", "as": "LOST"})");
        Tap("FacebookPopup/Panel/Content/Go/Button");
        WaitUntil("it has asked", [this] { return HasSignedUp(); });
        Advance(1);
        if (dropsToo) Order("drop");
        WaitUntil("they are connected", [] { return PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToFacebook); });
        // The same amount in both rounds: connecting the same guest again pays no second bonus.
        WaitToRead(Lobby, "1,500,000");
        WaitForNoPopup();
        SignOut();
        SignIn("GuestButton");
    }
}

TEST_F(AccountJourney, ATierThatCameWhileSomebodyElsePlayedIsCelebrated) {
    // The points arrive just before the logout, so the new tier has not been celebrated. Another
    // player signs in and out, and the guest's next login must still bring the popup.
    Order("change", R"({"VipPoints": 100})");
    Get<IFacebookService>().RequestLogout(true);
    WaitFor("GuestButton");
    SignIn("FacebookButton");
    SignOut();
    SignIn("GuestButton");
    WaitToRead("TierUpPopup/Frame/Content/Ribbon", "SILVER");
}

// Each case spoils one answer of the server and names the popup that has to follow. Afterwards the
// player is the same guest, with no trace of Apple in the preferences or the session.
TEST_F(AccountJourney, ALinkThatFailsLeavesTheGuestAsBefore) {
    struct Case {
        std::string_view what, order, parameters, popup;
    };
    const int64_t guest = Player();
    for (auto& [what, order, parameters, popup] : {
             Case{"no check", "answer", R"({"command": "PROVIDER_CHECK", "params": {"success": false}})", "OopsPopup"},
             Case{"refused", "answer", R"({"command": "PROVIDER_SIGN_UP", "params": {"action_type": 7}})", "OopsPopup"},
             Case{"taken", "answer", R"({"command": "PROVIDER_SIGN_UP", "params": {"action_type": 8}})",
                  "GenericPopup"},
             Case{"only Facebook's answer", "answer",
                  R"({"command": "PROVIDER_SIGN_UP", "params": {"action_type": 1}})", "OopsPopup"},
         }) {
        SCOPED_TRACE(what);
        // Every case signs in with a token of its own, so that none meets the account of the case
        // before.
        PlatformScript::Get().accounts[AccountProvider::Apple].token = what;
        Order(order, parameters);
        Get<AppleSignInService>().Login();
        See(popup);
        // Cleared before the next round, where a popup left open would be taken for the new
        // case's.
        Get<IPopupManager>().HideAll();
        WaitForNoPopup();
        EXPECT_EQ(Player(), guest);
        EXPECT_FALSE(PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::LoggedToApple));
        EXPECT_EQ(Get<SessionModel>().AppleToken, "");
    }
}

TEST_F(AccountJourney, AProviderThatSaysNoLeadsBackToTheButtons) {
    const int64_t guest = Player();
    SignOut();
    // One fault for both buttons: Facebook has a popup of its own for it, Apple shows the general
    // one. After either the buttons can be used again.
    Break(PlatformCall::SignIn);
    Tap("FacebookButton");
    See("FbSignInIssuePopup");
    Tap("FbSignInIssuePopup/Panel/Close");
    WaitForNoPopup();
    Tap("IosButton");
    See("OopsPopup", "apple-failed");
    Get<IPopupManager>().HideAll();
    Mend();
    SignIn("IosButton");

    Accounts::SignOut(AccountProvider::Apple); // revoked in the system's settings
    // At the next start the app must notice that Apple's sign-in is gone, fall back to the guest
    // of this device and forget the token.
    Restart();
    EXPECT_EQ(Player(), guest);
    EXPECT_EQ(PlayerPrefsHelper::Get<std::string>(PlayerPrefsKey::AppleToken), "");
}

TEST_F(AppJourney, WhoseGameWasDeletedOnAnotherDeviceIsWelcomedAnew) {
    Offer("tutorials");
    EnterLobby();
    Tap("WelcomeStep/Collect");
    WaitUntilGone("WelcomeStep");
    ServerClient other;
    other.Connect("127.0.0.1", GameServer().Port());
    WaitUntil("the other device is connected", [&] { return other.IsConnected(); });
    // The same device id makes the second client the same guest, so the app is told about a double
    // session.
    other.Login("Lumaveil", KeyValueObject().Put("device_id", Device::GetFacts().id));
    WaitFor("DoubleSessionPopup");
    other.Send("DELETE_USER_ACCOUNT");
    // The server must have finished the deletion before the app signs in again; otherwise it could
    // still find the old game.
    GameServer().Settle();
    Tap("DoubleSessionPopup/Panel/Content/Go/Button");
    WaitUntilGone("DoubleSessionPopup");
    // The welcome is paid out a second time, which shows that the new login has created a new
    // player.
    Tap("WelcomeStep/Collect");
    WaitUntilGone("WelcomeStep");
}

TEST_F(AppJourney, WhoSignsInAfterSomebodyElseFindsAFreshStart) {
    // Describes the lobby as text: the balance, what can be seen and which machines are locked.
    // Two players who see the same thing give equal strings.
    auto seen = [this] {
        WaitFor(Lobby);
        WaitUntilGone("AppLoadingScreen");
        Advance(5, 0.1);
        // Takes out what differs between equal players: "Guest123", "5,000,000" and "12:34:56"
        // each become "...", while a plain "20" stays and is compared. The balance is read
        // separately and is not masked.
        static const std::regex different("Guest[0-9]+|[0-9]+[:,][0-9:,]+"); // names, jackpots, what is left of a time
        std::string all = Read(Lobby) + std::regex_replace(WhatIsThere(), different, "...");
        for (auto machine : {"MoonVault", "OwlwickHollow", "Tidewhisper", "FuseGulch", "CinderOrchard", "Wyrmhoard"})
            all += Find(fmt::format("{}Tile/Content/Locked", machine)) ? ", locked" : ", open";
        return all;
    };
    OfferAllFeatures();
    EnterLobby();
    const std::string fresh = seen();
    Picture("first");

    // The first player is inside a machine when the orders arrive, so that its state has to be
    // cleared away as well.
    Get<ISlotMachineManager>().EnterIntoFirstMachine();
    WaitFor("HomeButton");
    // As many features as possible are brought into use, so that anything the app keeps beyond the
    // logout shows up in the comparison.
    for (auto [order, parameters] : {std::pair{"levelUp", R"({"count": 9})"},
                                     {"tierUp", "{}"},
                                     {"chest", "{}"},
                                     {"mission", R"({"count": 2})"},
                                     {"goldRush", R"({"level": 10, "points": 450})"},
                                     {"challengeComplete", "{}"},
                                     {"chaser", R"({"left": 0})"},
                                     {"blast", R"({"picks": 5})"},
                                     {"lotteryTickets", R"({"count": 20})"},
                                     {"inbox", R"({"kind": "gift"})"},
                                     {"miniGame", "{}"},
                                     {"diro", "{}"},
                                     {"scratchCard", "{}"},
                                     {"wot", "{}"},
                                     {"popup", R"({"id": 10})"},
                                     {"popup", R"({"id": 6})"}})
        Order(order, parameters);
    Advance(5, 0.1);
    Picture("used");
    Order("popup", R"({"id": 6})"); // on its way
    Get<IFacebookService>().RequestLogout(true);
    WaitFor("GuestButton");
    Advance(10, 0.1);
    Picture("signed-out");
    Tap("FacebookButton");
    // The second player must see the very text that the first one saw when new.
    EXPECT_EQ(seen(), fresh);
    Picture("second");
    endsWithServersBalance = false; // of the first player
}
