/*
 * Plays the pot game through the app's own screens and compares what they show with the player's
 * record on the server. A test enters the lobby, deals a game with a known row of pots, breaks
 * them one after the other, and ends by cashing out or by a strike with no further offer. Each
 * break waits until the manager allows one, since an earlier tap has no effect. Sums for a
 * cash-out are read while the game is still open, and the coin balance before the game starts, so
 * that the payment can be checked exactly once at the end.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/features/diro/DiroManager.h"
#include "app/features/inbox/InboxManager.h"
#include "app/lobby/scene/LobbyConfig.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/ui/audio/AudioView.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/device/PlatformScript.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundSource.h"
#include "tests/journeys/MachineJourney.h"

namespace Tests {

using App::NumberExtensions::FormatWithCommas;

class DiroJourney : public RoadJourney {
protected:
    // This replaces the inherited set-up with nothing, so each test enters the lobby itself, after
    // any orders that must come first.
    void SetUp() override {}

    // The letters stand for the pots in the order the tests break them. With "cmcs", pot 0 holds
    // coins, pot 1 a multiplier, pot 2 coins that are multiplied and pot 3 a strike. The text goes
    // into the JSON unescaped, so it must hold no quotes.
    void Deal(std::string_view pots, int board = 1) {
        Order("diro", fmt::format(R"({{"pots": "{}", "board": {}}})", pots, board));
    }
    void Begin() {
        Tap("DiroInfoPopup/Panel/Play");
        WaitUntilGone("DiroInfoPopup");
    }
    void WaitUntilReady() {
        WaitUntil("a pot may be broken", [&] { return Get<App::DiroManager>().ReadyToCollect.Value(); });
    }
    void Pick(int pot) {
        WaitUntilReady();
        Tap(fmt::format("Pot{}", pot));
    }
    // It returns when the clay has gone, which can be before the next pot may be broken; the next
    // Pick waits for that.
    void Break(int pot) {
        Pick(pot);
        WaitUntilGone(fmt::format("Pot{}/Clay", pot));
    }
    std::string Mood() { return WaitFor("Game/Diro").Get<Skeleton>()->Current(0)->Name(); }
    // This reads the first game in the player's record only, so the game being played has to be
    // that one.
    int64_t SumOnServer() {
        const Json player = PlayerOnServer();
        const JsonView games = player["Features"]["diro"];
        return games[games.KeyAt(0)]["Sum"].Integer();
    }
    // The first tap only brings up the tooltip, and the second confirms. Tests that need an order
    // or a picture in between tap for themselves.
    void CashOut() {
        WaitUntilReady();
        Tap("Game/CashOut");
        WaitFor("Game/Tooltip");
        Tap("Game/CashOut");
    }
    // The sum is compared as text, so 12500 has to appear as "12,500" before anything is tapped.
    // Afterwards the whole game screen must be gone.
    void Collect(int64_t sum) {
        WaitToRead("Summary/Panel/Amount", FormatWithCommas(sum));
        Advance(0.4, 0.1);
        Tap("Summary/Panel/Collect");
        WaitUntilGone("DiroScreen");
    }
};

TEST_F(DiroJourney, ALevelBringsALetterAndItsGameIsCashedOut) {
    Offer("inbox");
    Offer("diro");
    EnterLobby();
    Order("levelUp");
    Open();
    Spin("lose");
    WaitForTheEnd();
    GoHome();
    const auto& letters = Get<App::InboxManager>().InboxMessages();
    // It searches anew at each call, so the same lambda finds the letter now and shows at the end
    // that it has been removed.
    auto letter = [&] {
        return std::find_if(letters.begin(), letters.end(), [](auto& it) { return it.first.starts_with("diro"); });
    };
    ASSERT_NE(letter(), letters.end());
    const int64_t before = CoinsOnServer();
    Tap("InboxButton");
    WaitFor("Rows/Header");
    Advance(0.4, 0.05);
    Drag("Messages/List", {0, 400});
    Advance(1, 0.05);
    Picture("letter");
    Tap(letter()->first + "/Action");
    WaitFor("DiroInfoPopup");
    Advance(0.5, 0.1);
    Picture("rules");
    Begin();
    EXPECT_FALSE(Find("Tester"));
    Break(3);
    const int64_t sum = SumOnServer();
    WaitUntilReady();
    Tap("Game/CashOut");
    Advance(0.5, 0.1);
    Picture("tooltip");
    // Half a second after the first tap the button takes no other, so a hasty double tap doesn't
    // confirm.
    EXPECT_FALSE(CanTap("Game/CashOut"));
    Order("twice");
    Get<App::IUserSettingsDataManager>().MusicEnabled.Set(false);
    Tap("Game/CashOut");
    WaitFor("Summary/Panel/Amount");
    Advance(0.3);
    EXPECT_GT(Sound::Loudness(), 0.01f) << "coins are heard, also without music";
    Collect(sum);
    EXPECT_EQ(CoinsOnServer(), before + sum);
    EXPECT_EQ(letter(), letters.end());
}

TEST_F(DiroJourney, StrikesOutGoesOnForMoneyAndDeclinesTheNextOffer) {
    EnterLobby();
    const int64_t before = CoinsOnServer();
    Deal("cmcssss", 0);
    Begin();
    Break(0);
    Advance(0.25, 0.05);
    Snapshot("breaking");
    // Pot 0 is still breaking here, so this tap must be ignored. That is looked at only after the
    // next break, when a late effect would have shown.
    Tap("Pot9");
    Break(1);
    EXPECT_TRUE(Find("Pot9/Clay")) << "it was too early";
    Advance(2.5, 0.05);
    EXPECT_EQ(Mood(), "happy");
    EXPECT_EQ(Read("Pot1/Multiplier"), "x2");
    Snapshot("sun");
    Break(2);
    Advance(3.2, 0.1);
    EXPECT_TRUE(Find("Rung1/Lit"));
    EXPECT_EQ(Read("Pot2/Times"), "x2");
    const int64_t sum = SumOnServer();
    EXPECT_EQ(Read("Total/Amount"), FormatWithCommas(sum));
    Break(3);
    Advance(2.1, 0.05);
    EXPECT_EQ(Mood(), "suprise");
    Snapshot("storm");
    // The first strike takes a tenth, rounded down, from the sum. With 1,005 that is 100, leaving
    // 905; writing it as sum * 9 / 10 would give 904 and fail.
    WaitToRead("Total/Amount", FormatWithCommas(sum - sum / 10));
    EXPECT_EQ(Read("Mark/Filled/Penalty"), "-10%");
    Picture("board");
    Break(4);
    // Read between the second and third strikes, because the purchase below must bring back
    // exactly this sum.
    const int64_t beforeTheLast = SumOnServer();
    Break(5);

    WaitToRead("Offer/Panel/Buy/Label", "FOR ONLY $0.99");
    Advance(0.5, 0.1);
    Picture("offer");
    Order("answer", R"({"command": "GET_DIRO_BONUS"})"); // what it has bought is told only when it asks again
    Tap("Offer/Panel/Buy");
    WaitUntilGone("DiroScreen/Offer", 2);
    WaitToRead("Total/Amount", FormatWithCommas(beforeTheLast));
    EXPECT_EQ(Read("Mark/Empty/Penalty"), "-50%");
    Break(6);
    WaitToRead("Offer/Panel/Buy/Label", "FOR ONLY $1.99");
    // The strike has already been taken off here, so declining the offer must pay this sum
    // unchanged.
    const int64_t left = SumOnServer();
    EXPECT_FALSE(Find("Missed"));
    Advance(0.4, 0.1);
    Tap("Offer/Panel/Decline");
    WaitFor("Missed");
    Picture("missed");
    WaitFor("DiroScreen/Summary");
    Advance(0.7, 0.1);
    Picture("summary");
    Collect(left);
    EXPECT_EQ(CoinsOnServer(), before + left);
}

TEST_F(DiroJourney, OnlyAPaidPurchaseGoesOnAndTheLastStrikeCashesOut) {
    EnterLobby();
    const int64_t before = CoinsOnServer();
    Deal("csssss");
    Begin();
    // Pot 0 gives coins and pots 1 to 3 are strikes, so the loop ends at the first offer.
    for (int pot = 0; pot < 4; ++pot)
        Break(pot);
    Advance(5, 0.2);
    PlatformScript::Get().purchaseFault = PurchaseFault::Cancelled;
    Tap("Offer/Panel/Buy");
    Tap("PurchaseCanceledPopup/Panel/Content/Go/Button");
    WaitUntilGone("PurchaseCanceledPopup");
    // A cancelled purchase must leave the offer open at its first price.
    EXPECT_EQ(Read("Offer/Panel/Buy/Label"), "FOR ONLY $0.99");

    // The fault has to be cleared before the next tap on Buy, which is meant to go through.
    PlatformScript::Get().purchaseFault.reset();
    Order("withhold"); // the verdict comes when nobody waits for it any more
    Tap("Offer/Panel/Buy");
    Advance(2, 0.1);
    Skip(26s);
    Tap("GenericPopup/Panel/Content/Go/Button");
    Order("calm");
    WaitUntilGone("DiroScreen/Offer", 3);
    Break(4);
    Advance(5, 0.2);
    Tap("Offer/Panel/Buy");
    Order("lose"); // and this one goes with the connection
    // Two strikes have been bought off, and this one brings no third offer: the summary appears
    // without a tap on the cash-out button.
    Break(5);
    WaitFor("DiroScreen/Summary");
    // The server has paid by the time the summary shows, so the amount can be taken from the
    // balance before Collect is tapped.
    const int64_t sum = CoinsOnServer() - before;
    EXPECT_GT(sum, 0);
    Collect(sum);
    EXPECT_EQ(Requests("CASH_OUT_DIRO_BONUS"), 1);
}

TEST_F(DiroJourney, GoesOnAfterEveryBreakAndPaysOnce) {
    EnterLobby();
    // The Tester panel used below exists only after this order; the first test expects it to be
    // absent.
    Order("tester");
    const int64_t before = CoinsOnServer();
    Deal("cmcc");
    Begin();
    WaitUntilReady();
    Order("lose");
    Break(0);
    WaitToRead("Total/Amount", FormatWithCommas(SumOnServer()));
    // The app is told that the break failed although the server carried it out, and the multiplier
    // must light up all the same.
    Order("answer", R"({"command": "COLLECT_DIRO_BONUS_ITEM", "params": {"error": "out of order"}})");
    Break(1);
    WaitFor("Rung1/Lit");
    WaitUntilReady();
    Order("drop");
    Tap("Pot2"); // it never arrives
    Break(2);

    CloseApp();
    EnterLobby();
    Skip(10s);
    // The multiplier broken before the restart is back, and the rules popup is not shown a second
    // time.
    WaitToRead("Pot1/Multiplier", "x2");
    EXPECT_FALSE(Find("DiroInfoPopup"));
    Tap("Tester/Peek");
    EXPECT_EQ(WaitFor("Tester/Dots").ChildCount(), 27);
    Advance(0.5, 0.1);
    Picture("taken-up");
    const int64_t sum = SumOnServer();
    WaitUntilReady();
    Tap("Game/CashOut");
    // The order goes between the two taps so that it meets the request to cash out, which is why
    // CashOut() isn't used here.
    Order("lose");
    Tap("Game/CashOut");
    Collect(sum);
    EXPECT_EQ(CoinsOnServer(), before + sum);
}

TEST_F(DiroJourney, IsPlayedOverAMachineAndFromAPromotion) {
    EnterLobby();
    Open();
    // With "open" false the game is dealt but doesn't appear, so the machine service can be asked
    // to show it by its id.
    const Json dealt = Order("diro", R"({"pots": "c", "open": false})");
    Get<App::ISlotMachineInterruptService>().ShowDiroWhenSlotEngineIdle(std::string(dealt["id"].Text()));
    Begin();
    Break(0);
    const int64_t sum = SumOnServer();
    CashOut();
    Collect(sum);
    ExpectServersBalance();
    Spin("lose");
    WaitForTheEnd();

    Owner listener;
    bool isMachineMuted = false;
    // The subscription keeps the latest value, so the test can see the machine muted during the
    // game and released after it.
    Get<App::ISlotMachineManager>().ForceMuteAudio().Subscribe(listener, [&](bool muted) { isMachineMuted = muted; });
    Order("popup", R"({"id": 22})");
    WaitFor("RegularOffer/Board");
    Advance(0.5, 0.1);
    Picture("promotion");
    Tap("RegularOffer/Board/Go/Button");
    Begin();
    WaitUntilReady();
    EXPECT_TRUE(isMachineMuted);
    const auto music = [this] { return Get<App::IAudioManager>().View().MainMusic->MusicSource->Clip(); };
    const auto ownMusic = music();
    Order("lose"); // the machine closes behind the pots
    Break(0);
    const int64_t second = SumOnServer();
    WaitUntilReady();
    EXPECT_EQ(music(), ownMusic);
    CashOut();
    Collect(second);
    // The machine has closed in the meantime, so the lobby's music must follow the game's own.
    EXPECT_EQ(music(), Get<App::LobbyConfig>().Music);
    EXPECT_FALSE(isMachineMuted);
}

TEST_F(DiroJourney, GamesThatWaitAtOnceComeOneAfterTheOther) {
    EnterLobby();
    const Json first = Order("diro", R"({"pots": "c", "open": false})");
    for (int game = 1; game < 3; ++game)
        Order("diro", R"({"pots": "c", "open": false})");
    CloseApp();
    EnterLobby();
    Get<App::DiroManager>().OpenDiro(first["id"].Text()); // by its letter, before the others come by themselves
    for (int game = 0; game < 3; ++game) {
        Begin();
        // Ten seconds give the waiting games time to push in, and the break that follows works
        // only if the first is still in front.
        if (game == 0) Advance(10, 0.1);
        Break(0);
        const int64_t sum = SumOnServer();
        CashOut();
        Collect(sum);
    }
}

TEST_F(DiroJourney, LocksNobodyIn) {
    EnterLobby();
    const int64_t before = CoinsOnServer();
    Order("diro", R"({"open": false})");
    Order("push", R"({"command": "GET_DIRO_BONUS", "params": {"theme": 1, "max_strikes": 3}})"); // nobody's game
    Advance(2, 0.1);
    EXPECT_FALSE(Find("DiroScreen"));

    Deal("c");
    Begin();
    WaitUntilReady();
    Order("withhold");
    Tap("Pot0");
    // With the answer withheld, the screen must close by itself within this limit. Once the server
    // is calm, CashOut finds the same game open again.
    WaitUntilGone("DiroScreen", 35);
    Order("calm");
    CashOut();
    WaitFor("DiroScreen/Summary");
    Collect(CoinsOnServer() - before);
}

}
