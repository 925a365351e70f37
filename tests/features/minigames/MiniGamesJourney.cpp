/*
 * Plays the duck shooting game from its arrival to its payment, and checks how it shares the
 * screen with popups, the store, machines and the inbox. The server keeps an open game with its
 * prizes and pays when the client collects it after the last shot, so the tests read a game's
 * worth while it is open and compare balances afterwards. A test commonly waits for the gun,
 * shoots and watches the end, in that order, because shots before the gun is ready do not count.
 * Further tests break the connection, restart the app or push games that cannot be played, to see
 * that a game pays once and holds nobody up.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/features/duckshooter/AwardSystem.h"
#include "app/features/inbox/InboxManager.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/ui/audio/AudioView.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/sound/SoundSource.h"
#include "tests/journeys/MachineJourney.h"

namespace {

using namespace Tests;
using App::NumberExtensions::FormatWithCommas;

constexpr double Step = 0.05; // seconds a frame, while the player only watches

class MiniGamesJourney : public RoadJourney {
protected:
    void SetUp() override {
        Offer("minigames");
        EnterLobby();
    }
    App::IMiniGamesManager& Manager() { return Get<App::IMiniGamesManager>(); }
    Json OpenGames() { return Json(PlayerOnServer()["Features"]["minigames"]["Open"]); }
    // Returns a Json of its own, since games ends with this call, and an empty one if no game is
    // open.
    Json FirstGame() {
        const Json games = OpenGames();
        for (auto& [id, game] : games.View().Entries())
            return Json(game);
        return {};
    }
    // What the server should pay: prizes of 100 and 200 with a multiplier of 2 make 600. The
    // amounts under "Missed" do not count. It has to be asked while the game is open.
    static int64_t Worth(JsonView game) {
        int64_t sum = 0;
        for (auto& [none, prize] : game["Prizes"].Entries())
            sum += prize.Integer() * game["Multiplier"].Integer();
        return sum;
    }
    // Pushes a game to the client alone. The server does not know it and will refuse to pay for
    // it.
    void Tell(std::string_view game) {
        Order("push", fmt::format(R"({{"command": "GET_MINI_GAME_DATA", "params": {{"mini_game_data": {}}}}})", game));
    }

    // The gun comes a while after the booth, and a tap before that is lost.
    void WaitForTheGun() {
        WaitFor("Funfair");
        Advance(1.5, Step);
    }
    // The pause lets the shot finish, because a second tap during a shot is ignored.
    void Shoot(int duck) {
        Tap(fmt::format("Ducks/{}/Duck", duck));
        Advance(0.8, Step);
    }
    // The number of shots also names the ducks, counting down to 1, so each shot has a fresh
    // target.
    void ShootAll() {
        WaitForTheGun();
        for (int shots = std::stoi(Read("Shots/Count")); shots > 0; --shots)
            Shoot(shots);
    }
    // Gives the game up to 300 steps of a tenth, or 30 seconds, to close. Directly afterwards the
    // lobby's tile must not take a tap yet, or a late shot would open a machine; the last half
    // second lets that pass.
    void WatchTheEnd() {
        for (int tenths = 0; tenths < 300 && Find("MiniGameScreen"); ++tenths)
            Advance(0.1, 0.1);
        ASSERT_FALSE(Find("MiniGameScreen"));
        EXPECT_FALSE(CanTap("MoonVaultTile")) << "by a shot that comes too late";
        Advance(0.5);
    }
};

TEST_F(MiniGamesJourney, ThreeShotsAreMultipliedAndPaidOnce) {
    const int64_t before = CoinsOnServer();
    // Asks anew at each call, so the clip in the lobby, in the game and afterwards can be
    // compared.
    const auto music = [this] { return Get<App::IAudioManager>().View().MainMusic->MusicSource->Clip(); };
    const auto lobbyMusic = music();
    Order("miniGame", R"({"kind": 3, "multiplier": 2})");
    WaitFor("Funfair");
    // Copied while the game is open, as the prizes are still needed for the checks after it has
    // been paid.
    const Json game = FirstGame();
    EXPECT_NE(music(), lobbyMusic);
    Advance(0.7, Step);
    Snapshot("curtain");
    Tap("Ducks/6/Duck");
    EXPECT_EQ(Read("Shots/Count"), "3") << "the gun has not come yet";
    Advance(1.3, Step);
    EXPECT_TRUE(Find("Flags/Idle"));
    Picture("ready");

    Tap("Ducks/1/Duck");
    Tap("Ducks/4/Duck");
    EXPECT_EQ(Read("Shots/Count"), "2") << "one shot at a time";
    Advance(0.2, Step);
    Snapshot("aim");
    Advance(0.45, Step);
    Snapshot("splash");
    Advance(1.2, Step);
    // Prizes go by the order of the shots and not by the duck: the first shot shows Prizes[0] on
    // duck 1, the second Prizes[1] on duck 7. A duck that was not hit shows a missed prize.
    EXPECT_EQ(Read("1/WonPrize"), FormatWithCommas(game["Prizes"][0].Number()));
    Picture("prize");
    EXPECT_EQ(Read("Shots/Name"), "SHOTS");
    Shoot(7);
    EXPECT_EQ(Read("Shots/Name"), "SHOT");
    Snapshot("splash-front");
    Shoot(3);
    Advance(1.6, Step);
    EXPECT_EQ(Read("6/Duck/MissedPrize"), FormatWithCommas(game["Missed"][0].Number()));
    Picture("missed");
    Advance(0.9, Step);
    Snapshot("multiplier");
    // The multiplier is still at work, and the game is collected after it.
    EXPECT_EQ(Requests("COLLECT_MINI_GAME"), 0);
    Order("twice");
    Advance(0.6, Step);
    // The amount is climbing to its double at this moment, so it passes through values that need
    // rounding.
    EXPECT_EQ(Read("7/WonPrize").find('.'), std::string::npos) << "it counts whole coins";
    Advance(1.3, Step);
    EXPECT_EQ(Read("7/WonPrize"), FormatWithCommas(2 * game["Prizes"][1].Number()));
    Snapshot("coins");
    Advance(2.8, Step);
    Picture("won");
    WatchTheEnd();
    EXPECT_EQ(Requests("COLLECT_MINI_GAME"), 1);
    EXPECT_EQ(CoinsOnServer(), before + Worth(game));
    EXPECT_EQ(music(), lobbyMusic);
}

TEST_F(MiniGamesJourney, TheFifthLevelBringsOneInTheMachineAndTheInboxAnother) {
    Offer("levelup");
    Open();
    // Leaves the player just short of the fifth level, so that a small spin is enough to reach it.
    Order("change", R"({"Level": 4, "Xp": 1199})");
    Spin("small");
    WaitFor("LevelUpPopup");
    Advance(3, Step);
    Picture("level");
    Tap("Collect");
    ShootAll();
    WatchTheEnd();
    ExpectServersBalance();

    Offer("inbox");
    Spin("small"); // the machine is free again
    WaitUntil("it spins", [this] { return IsSpinning(); });
    WaitForTheEnd();
    // Gives the id of the game's message, or an empty text when there is none. It looks again at
    // each call, so it also shows that the message has gone after the game.
    const auto letter = [this] {
        for (auto& [id, message] : Get<App::InboxManager>().InboxMessages())
            if (id.starts_with("funfair")) return id;
        return std::string();
    };
    ASSERT_NE(letter(), "");
    Tap("InboxButton");
    WaitFor("Rows/Header");
    Advance(0.5, Step);
    // The message may lie further down the list, so it is dragged at most four times until the
    // button can be tapped.
    for (int drags = 0; drags < 4 && !CanTap(letter() + "/Action"); ++drags) {
        Drag("Messages/List", {0, 250});
        Advance(1, Step);
    }
    Picture("inbox");
    Tap(letter() + "/Action");
    ShootAll();
    WatchTheEnd();
    EXPECT_EQ(letter(), "");
    // One for the level's game and one for the letter's.
    EXPECT_EQ(Requests("COLLECT_MINI_GAME"), 2);
}

TEST_F(MiniGamesJourney, ACardToScratchWaitsForTheEndOfTheGame) {
    Order("miniGame");
    WaitForTheGun();
    Order("scratchCard");
    Advance(1, Step);
    EXPECT_FALSE(Find("ScratchCardPopup"));
    ShootAll();
    WatchTheEnd();
    WaitFor("ScratchCardPopup");
}

TEST_F(MiniGamesJourney, AGameWaitsForACardThatComesAtTheSameTime) {
    Order("popup", R"({"id": 6})");
    WaitFor("SingleOffer/Board/Close");
    // The card and the game both wait behind the offer. The card goes first, and the game must
    // hold back until it has been scratched and collected.
    Order("scratchCard");
    Order("miniGame");
    Advance(2, Step);
    Tap("SingleOffer/Board/Close"); // for which both have waited
    WaitFor("ScratchCardPopup");
    Advance(2, Step);
    EXPECT_FALSE(Find("MiniGameScreen"));
    Tap("ScratchAll");
    Tap("Summary/Collect");
    WaitFor("MiniGameScreen");
}

TEST_F(MiniGamesJourney, EachPurchaseOfAPackBringsAGameOfItsOwn) {
    for (int purchase = 0; purchase < 2; ++purchase) {
        const int64_t before = CoinsOnServer();
        Order("popup", R"({"id": 12})");
        WaitFor("BenefitsOffer/Board/Go/Button");
        const std::string coins(Read("Top/Coins/Big/Label"));
        Tap("BenefitsOffer/Board/Go/Button");
        // The two purchases leave the popup in different ways, by its button and by its cross, and
        // both must lead to the game.
        Tap(purchase == 0 ? "Go/Collect" : "PurchaseSuccessPopup/Panel/Close");
        WaitFor("Funfair");
        // Read before the shots, because the game is no longer open once it is paid.
        const int64_t worth = Worth(FirstGame());
        EXPECT_EQ(Read("Multiplier/Factor"), "x2");
        ShootAll();
        WatchTheEnd();
        ExpectServersBalance();
        // Takes the game's worth out of the gain, so that the pack's own coins remain: a gain of
        // 700 with a game worth 200 must have shown 500 on the offer.
        EXPECT_EQ(App::NumberExtensions::FormatWithCommas(CoinsOnServer() - before - worth), coins);
        if (purchase == 0) Tap("Continue"); // its points have brought a tier
    }
}

TEST_F(MiniGamesJourney, TheStoreGoesOnSellingWhileABoughtGameWaitsForItsEnd) {
    Tap("StoreButton");
    WaitFor("StoreScreen/Close");
    // The pack is bought over the open store. Its game must not cover the store, so another line
    // can be bought before the store is closed and the game comes.
    Order("popup", R"({"id": 12})");
    Tap("BenefitsOffer/Board/Go/Button");
    Tap("PurchaseSuccessPopup/Panel/Close");
    Advance(1, Step);
    Tap("Line5/Buy");
    Tap("Go/Collect");
    Tap("Continue"); // a new tier
    Tap("StoreScreen/Close");
    WaitFor("Funfair");
}

TEST_F(MiniGamesJourney, AGameOutlivesTheAppAndTheConnectionAndPaysOnce) {
    const int64_t before = CoinsOnServer();
    Order("miniGame", R"({"kind": 2, "multiplier": 1})");
    WaitForTheGun();
    const int64_t worth = Worth(FirstGame());
    // A multiplier of 1 changes nothing and is not shown.
    EXPECT_FALSE(Find("Booth/Multiplier"));
    Shoot(1);
    CloseApp();
    StartApp();
    WaitForTheGun();
    // The shot from before the restart is not kept, so the game needs both of its shots again.
    Shoot(5);
    Order("lose"); // the server pays, and its answer goes with the connection
    Shoot(2);
    WatchTheEnd();
    // The first collect was paid but its answer was lost, so the client asks a second time. The
    // balance below shows that this pays nothing more.
    EXPECT_EQ(Requests("COLLECT_MINI_GAME"), 2);
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before + worth);

    Order("miniGame", R"({"kind": 1, "multiplier": 1})");
    WaitForTheGun();
    const int64_t second = Worth(FirstGame());
    Tap("Ducks/1/Duck");
    Order("drop"); // the collect never arrives
    WatchTheEnd();
    ExpectServersBalance();
    EXPECT_EQ(CoinsOnServer(), before + worth + second);
    EXPECT_FALSE(Manager().IsMinigameActive());
}

TEST_F(MiniGamesJourney, AnUnplayedGameComesAtAReconnectionWithNoReelsBehindIt) {
    Open();
    const auto music = [this] { return Get<App::IAudioManager>().View().MainMusic->MusicSource->Clip(); };
    Order("miniGame", R"({"kind": 1, "multiplier": 1})");
    WaitForTheGun();
    const auto ownMusic = music();
    // Closes the game without a shot. It stays open at the server, which is why the reconnection
    // brings it back.
    Get<App::IScreenManager>().CloseCurrentActiveScreen();
    Spin("lose");
    WaitUntil("it spins", [this] { return IsSpinning(); });
    Order("drop");
    WaitForTheGun();
    EXPECT_FALSE(Find("SpinButton"));
    EXPECT_EQ(music(), ownMusic);
    Shoot(1);
    WatchTheEnd();
    EXPECT_NE(music(), ownMusic);
}

TEST_F(MiniGamesJourney, WhatCannotBePlayedOrPaidHoldsNobody) {
    const int64_t before = CoinsOnServer();
    Owner listener;
    std::string completed;
    Manager().OnMinigameCompleted.Subscribe(listener, [&](const std::string& id) { completed += id; });
    ExpectError("Can't find template with Id circus");
    ExpectError("Pick up number");
    ExpectError("no prizes");
    ExpectError("more picks than targets");
    ExpectError("no such game");
    // Each of these lacks something: b has an unknown template, c no picks, d no prizes, and e
    // more picks than there are ducks. Game a is not told at all. Only f can be played.
    Tell(R"({"miniGameId": "b", "templateId": "circus", "picks": 1, "prizes": [5]})");
    Tell(R"({"miniGameId": "c", "templateId": "funfair", "picks": 0, "prizes": [5]})");
    Tell(R"({"miniGameId": "d", "templateId": "funfair", "picks": 1})");
    Tell(R"({"miniGameId": "e", "templateId": "funfair", "picks": 8, "prizes": [5]})");
    Tell(R"({"miniGameId": "f", "templateId": "funfair", "picks": 1, "prizes": [1001], "multiplier": 1.5})");
    for (const char* id : {"a", "b", "c", "d", "e", "f"}) // the server knows none of them
        Manager().ActivateMiniGameWhenFetched(id);
    Advance(10, 0.1);
    // The ids are joined in the order of completion, so this also shows that none was given up
    // twice.
    WaitUntil("five are given up", [&] { return completed == "abcde"; });
    ShootAll();
    Advance(4.5, Step);
    // 1001 times 1.5 is 1501.5, and the fraction is dropped.
    EXPECT_EQ(Read("WonPrize"), "1,501");
    EXPECT_FALSE(Find("MissedPrize"));
    WatchTheEnd();
    EXPECT_EQ(CoinsOnScreen(), before) << "a refused collect pays nothing";
    Advance(0.1);
    Manager().FetchMiniGamesAndActivateWhenReady({"f"});
    // The first f came from playing the game and the second from asking for it again.
    EXPECT_EQ(completed, "abcdeff") << "what was played completes at once";

    Order("miniGame", R"({"kind": 1, "multiplier": 1})");
    WaitForTheGun();
    Get<App::IScreenManager>().CloseCurrentActiveScreen();
    WaitUntil("the game is let go", [this] { return !Manager().IsMinigameActive(); });
    Order("drop"); // the next login brings it back
    WaitForTheGun();
    // Here the game has to end on the screen before the server is calm again, and still be paid.
    Order("withhold");
    Shoot(1);
    WatchTheEnd();
    Order("calm");
    EXPECT_GT(CoinsOnServer(), before);
}

TEST_F(Journey, TheDuckShootersAwardsFlyAndGo) {
    Show("duckshooter/Funfair");
    auto& awards = *WaitFor("Funfair").Get<App::AwardSystemInvoker>();
    SceneObject& booth = WaitFor("Booth");
    const int parts = booth.ChildCount();
    struct Case {
        std::string_view reward;
        int amount, items;
    };
    // An amount of 0 still brings ten coins and 50 brings no more than twenty. A negative amount
    // or an unknown reward brings none.
    for (auto [reward, amount, items] : {Case{"coins", 0, 10}, {"coins", 50, 20}, {"coins", -1, 0}, {"gems", 5, 0}}) {
        const float seconds = awards.InvokeReward(reward, nullptr, amount);
        EXPECT_EQ(booth.ChildCount() - parts, items) << reward << amount;
        // InvokeReward returns how long its items fly, and after that time the booth must have its
        // old number of children again.
        Advance(seconds, 0.1);
        EXPECT_EQ(booth.ChildCount(), parts) << reward << amount;
    }
}

}
