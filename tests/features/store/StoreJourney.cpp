/*
 * Plays the store as a player uses it, in the lobby and at a machine, and holds each result
 * against the server's balance. Most tests buy the pack in Line5: the device's store takes the
 * payment and keeps a receipt, the server is asked for its verdict, and only then is the purchase
 * closed and the receipt gone. Orders to the server and faults in the device's store break this
 * path at chosen points. What must hold throughout is that a payment is credited once and that the
 * store can go on selling.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/features/ads/CollectAdRewardResponse.h"
#include "app/features/purchases/IPurchaseManager.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/features/store/PurchaseReceiptPopup.h"
#include "app/lobby/scene/ILobbyStateController.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/StoreDataManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/data/Settings.h"
#include "runtime/device/PlatformScript.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace Tests {

using App::NumberExtensions::FormatWithCommas;

// The helpers leave the game in a known state: the store open with its prices shown, the store
// closed, or a purchase paid for but without a verdict.
class StoreJourney : public RoadJourney {
protected:
    const int64_t SmallestOffer = PackCoins(1.99), Gift = ServerData("store")["bonus"]["coins"].Integer();

    // Waits for the device's store first, because the prices come from there and a label could
    // otherwise still be without one.
    void OpenStore() {
        WaitUntil("the device's store is ready", [] { return Store::Get().Find("pack.199"); });
        Tap("StoreButton");
        WaitToRead("Line5/Buy/Label", "$1.99");
    }
    void CloseStore() {
        Tap("StoreScreen/Close");
        WaitUntilGone("StoreScreen");
    }
    void Collect() {
        Tap("Go/Collect");
        WaitUntilGone("PurchaseSuccessPopup");
    }
    // Leaves the store open and the purchase too: the receipt stays with the device's store and
    // its key stays pending. The wrong answer must be ordered before the tap, and the 26 seconds
    // outlast the wait for a verdict.
    void BuyWithoutAVerdict() {
        OpenStore();
        Order("answer", R"({"command": "VERIFY_PURCHASING", "params": {"error": "out of order"}})");
        Tap("Line5/Buy");
        WaitUntil("it is paid", IsPaid);
        Advance(0.5, 0.1);
        Skip(26s);
        Tap("GenericPopup/Panel/Content/Go/Button");
    }
    // True from the payment until the purchase is closed, so waiting for its opposite means
    // waiting for the close. The product must be known to the device's store, as the result of
    // Find is used unchecked.
    static bool IsPaid() { return !Store::Get().Find("pack.199")->receipt.empty(); }
};

TEST_F(StoreJourney, SellsCoinsAndGivesItsBonus) {
    const int64_t before = CoinsOnServer();
    OpenStore();
    EXPECT_EQ(Read("Line0/Coins"), FormatWithCommas(PackCoins(99.99)));
    EXPECT_EQ(Read("Rank/Name"), "Bronze");
    Advance(0.5, 0.1);
    Picture("store");

    // The request for the bonus is ordered "twice", yet the purse may show the gift only once.
    Order("twice");
    Tap("Ready/Collect");
    WaitFor("Bonus/Collected");
    Advance(0.5);
    Snapshot("bonus");
    WaitFor("Bonus/ComeBack");
    EXPECT_EQ(Read("Purse/Amount"), FormatWithCommas(before + Gift));
    Picture("come-back");
    // Five seconds beyond the four hours, after which the bonus can be collected again.
    Skip(4h + 5s);
    WaitFor("Ready/Collect");

    Tap("Line5/Buy");
    // Read while the purchase is in progress, as it is the pending key. The end of the test looks
    // for it in the log.
    const std::string key = App::PurchaseEvents::PendingKey("pack.199");
    // Tries to close the store during the purchase, and the store has to stay.
    Get<App::IScreenManager>().CloseCurrentActiveScreen(false);
    Advance(0.3);
    EXPECT_TRUE(Find("StoreScreen")) << "not in the middle of a purchase";
    Picture("in-progress");
    WaitToRead("Content/Amount", FormatWithCommas(SmallestOffer));
    Advance(0.6, 0.1);
    Picture("success");
    EXPECT_FALSE(Find("Content/Plus"));
    Tap("PurchaseSuccessPopup/Panel/Close"); // no coins fly, and none are lost
    WaitToRead("Purse/Amount", FormatWithCommas(before + Gift + SmallestOffer));
    Advance(0.5, 0.1);

    Tap("Line5/Buy"); // the same offer, with a new key
    Collect();
    CloseStore();
    EXPECT_EQ(CoinsOnServer(), before + Gift + 2 * SmallestOffer);
    EXPECT_TRUE(log.Has("purchase_success"));
    // Without a key the next check would prove nothing about the log, so the test stops here.
    ASSERT_FALSE(key.empty());
    EXPECT_FALSE(log.Has(key));
    EXPECT_FALSE(log.Has("pack.199-")) << "a receipt";
}

TEST_F(StoreJourney, OffersTheConsolationOnlyToThoseWhoLeaveWithoutBuying) {
    Offer("crm");
    // Sets up a player who has already spun, so that only the purchase decides whether the offer
    // comes.
    Order("change", R"({"Features": {"crm": {"HasSpun": true}}})");
    OpenStore();
    Tap("Line5/Buy");
    Collect();
    // Gives the offer time to appear, here with the store open and below after it is closed,
    // before its absence is taken as proof.
    Advance(3, 0.1);
    CloseStore();
    Advance(3, 0.1);
    EXPECT_FALSE(Find("PictureOffer"));

    OpenStore();
    CloseStore();
    WaitFor("PictureOffer");
}

TEST_F(StoreJourney, OpensOnceAndSellsNothingToAHastyFinger) {
    // Both calls come before another frame runs, like a double tap. Only one store may open.
    for (int tap = 0; tap < 2; ++tap)
        Container::Current()->Resolve<App::ILobbyStateController>().OpenStore.Execute();
    // Taps the place of the button as soon as it exists, while the store is still coming in,
    // without waiting for it to be ready for taps as Tap would.
    TapAt(WaitFor("Line5/Buy").Position().XY() * PixelsPerUnit);
    Advance(0.5);
    EXPECT_FALSE(Find("PurchaseInProgressPopup"));
    CloseStore();
    EXPECT_FALSE(Get<App::IScreenManager>().IsProcessingScreen("StoreScreen")) << "a second one";
}

TEST_F(StoreJourney, SellsToAPlayerAtAMachine) {
    Open();
    OpenStore();
    Tap("Ready/Collect");
    WaitFor("Bonus/ComeBack");
    Tap("Line5/Buy");
    Collect();
    CloseStore();
    ExpectServersBalance();
    Spin("small");
    WaitForTheEnd();
}

// There the balance does not listen to the server's word unasked.
TEST_F(StoreJourney, CreditsAtAMachineWhatCameLateOrOverANewConnection) {
    // The first half delivers a verdict during a spin, the second loses one on the way. Both must
    // end with the machine's balance equal to the server's.
    Open();
    BuyWithoutAVerdict();
    CloseStore();
    Spin("small");
    WaitUntil("it spins", [this] { return IsSpinning(); });
    // Sends the verdict unasked, with the pending key, so that the game can match it to the open
    // purchase. The message about it has to wait until the reels have stopped.
    Order("push", fmt::format(R"({{"command": "VERIFY_PURCHASING", "params":
                                  {{"success": true, "productId": "pack.199", "feature": "store",
                                    "generatedKey": "{}"}}}})",
                              App::PurchaseEvents::PendingKey("pack.199")));
    Advance(0.5, 0.1);
    EXPECT_FALSE(Find("GenericPopup")) << "over the reels";
    WaitForTheEnd();
    Tap("GenericPopup/Panel/Content/Go/Button");
    ExpectServersBalance();

    OpenStore();
    Tap("Line5/Buy");
    Advance(0.3, 0.1);
    // Ordered after the tap and a short pause, so that it hits the verification. The thanks must
    // come all the same.
    Order("lose");
    Collect();
    CloseStore();
}

TEST_F(StoreJourney, NeverTakesMoneyForAnOfferThatIsSold) {
    const int64_t before = CoinsOnServer();
    BuyWithoutAVerdict();
    CloseStore();
    OpenStore(); // with a new key for that product
    Tap("Line5/Buy");
    // Tapping the pack again does not pay again: the first receipt is settled, and the purse grows
    // by one pack only.
    WaitUntil(
        "the first purchase is closed", [] { return !IsPaid(); }, 5);
    WaitToRead("Purse/Amount", FormatWithCommas(WelcomeCoins() + SmallestOffer));
    EXPECT_FALSE(Find("PurchaseCanceledPopup"));
    Advance(0.5, 0.1);

    // A copy, taken before the purchase, since the store replaces the key of an offer once it is
    // sold.
    const auto sold = Get<App::IStoreDataManager>().StoreData.Value().back();
    Tap("Line5/Buy");
    Collect();
    CloseStore();
    // Goes past the store's buttons, which would no longer offer the old key, and asks the
    // purchase manager directly.
    Get<App::IPurchaseManager>().Buy({.ProductId = sold.ProductID, .GeneratedKey = sold.Signature});
    WaitFor("PurchaseCanceledPopup", 5);
    // One request went unanswered, one settled it, and one was for the second pack. The attempt
    // with the sold key must not send a fourth.
    EXPECT_EQ(Requests("VERIFY_PURCHASING"), 3);
    EXPECT_EQ(CoinsOnServer(), before + 2 * SmallestOffer);
}

TEST_F(StoreJourney, RefusesAnOfferThatCanGetNoVerdict) {
    BuyWithoutAVerdict();
    CloseStore();
    const std::string open = App::PurchaseEvents::PendingKey("pack.199");
    // The open purchase supplies a key that is real but belongs to pack.199. Neither that nor a
    // missing key may let pack.499 reach the payment, which its empty receipt confirms.
    for (auto& [what, key] : {std::pair{"an offer without a key", std::string()}, {"another product's key", open}}) {
        SCOPED_TRACE(what);
        Get<App::IPurchaseManager>().Buy({.ProductId = "pack.499", .GeneratedKey = key});
        Tap("PurchaseCanceledPopup/Panel/Content/Go/Button");
        // The next round waits for the same popup, so the old one has to be gone or it would be
        // tapped again.
        WaitUntil("no popup is left", [this] { return !Get<App::IPopupManager>().IsWaitingPopup(); });
        EXPECT_TRUE(Store::Get().Find("pack.499")->receipt.empty());
    }
    // The refusals must not have touched the purchase that was open before them: it can still be
    // settled, for one pack.
    OpenStore();
    Tap("Line5/Buy");
    WaitToRead("Purse/Amount", FormatWithCommas(WelcomeCoins() + SmallestOffer));
    CloseStore();
}

TEST_F(StoreJourney, GoesOnSellingInANewTierAfterItsOffersWereLost) {
    Order("answer", R"({"command": "GET_STORE_ITEMS", "params": {"error": "out of order"}})");
    OpenStore();
    Tap("Line2/Buy");
    Tap("PurchaseSuccessPopup/Panel/Close");
    WaitToRead("TierUpPopup/Frame/Content/Ribbon", "SILVER");
    Tap("Continue");
    // The offers now carry the quarter that Silver adds, so the store shows the amounts of the new
    // tier and not those from before the purchase.
    WaitToRead("Line5/Coins", FormatWithCommas(SmallestOffer * 5 / 4));
    EXPECT_EQ(Read("Rank/Name"), "Silver");

    Tap("Line5/Buy");
    // The loss is ordered only once the thanks can be closed. Earlier it could hit the
    // verification instead of what the game sends afterwards.
    WaitUntil("the thanks can be closed", [this] { return CanTap("PurchaseSuccessPopup/Panel/Close"); });
    Order("lose");
    Tap("PurchaseSuccessPopup/Panel/Close");
    Advance(3, 0.1);
    Tap("Line5/Buy");
    Collect();
    CloseStore();
}

// Three failures in the same open store: the device cancels, the server refuses, and the verdict
// fails to come. Only the last has taken money that must still be credited.
TEST_F(StoreJourney, StaysOpenForBusinessAfterAPurchaseThatFails) {
    const int64_t before = CoinsOnServer();
    OpenStore();

    PlatformScript::Get().purchaseFault = PurchaseFault::Cancelled;
    Tap("Line5/Buy");
    WaitFor("PurchaseCanceledPopup");
    Advance(0.5, 0.1);
    Picture("canceled");
    Tap("PurchaseCanceledPopup/Panel/Content/Go/Button");
    // The fault stays set until it is reset, and the purchases below need a device that pays.
    PlatformScript::Get().purchaseFault.reset();

    Order("refusePurchase");
    Tap("Line5/Buy");
    Tap("OopsPopup/Panel/Content/Go/Button");
    EXPECT_FALSE(IsPaid()) << "a refused purchase is confirmed too";
    EXPECT_EQ(CoinsOnServer(), before);

    Order("answer", R"({"command": "VERIFY_PURCHASING", "params": {"error": "out of order"}})");
    Tap("Line5/Buy");
    WaitUntil("it is paid", IsPaid);
    Advance(0.5, 0.1);
    Skip(26s);
    WaitFor("GenericPopup");
    Advance(0.5, 0.1);
    Picture("overdue");
    Tap("GenericPopup/Panel/Content/Go/Button");
    Tap("Line5/Buy"); // asks again, with what was paid
    Collect();
    CloseStore();
    // One pack, though Line5 was tapped four times: the last tap used the receipt that was already
    // there.
    EXPECT_EQ(CoinsOnServer(), before + SmallestOffer);
}

TEST_F(StoreJourney, CreditsWhatWasPaidOnceWhereverItBreaks) {
    // In the order in which a purchase passes through them. The comparisons with Verified below
    // rely on it.
    enum Step { Tapped, PaidUnseen, Paid, Booked, Verified, Flying };
    enum Break { Quit, Drop, Twice };
    struct Case {
        Step step;
        Break how;
        // False for a single case: the app is closed right after the tap and the device then
        // cancels, so nothing was paid.
        bool isCredited = true;
    };
    // All cases run in one game, each starting from the balance that the last one left. For
    // example, Booked with Quit loses the answer, waits for the payment and two more frames,
    // closes the app and expects the pack in the next game.
    for (auto [step, how, isCredited] :
         {Case{Tapped, Quit, false}, Case{PaidUnseen, Quit}, Case{Paid, Quit}, Case{Booked, Quit}, Case{Verified, Quit},
          Case{Flying, Quit}, Case{Tapped, Drop}, Case{Booked, Drop}, Case{Flying, Drop}, Case{Paid, Twice}}) {
        SCOPED_TRACE(fmt::format("step {}, break {}", int(step), int(how)));
        Order("change", R"({"VipPoints": 0})"); // no new tier gets in the way
        const int64_t before = CoinsOnServer();
        OpenStore();
        if (step == Paid && how == Quit) Order("answer", R"({"command": "VERIFY_PURCHASING"})"); // it never arrives
        Tap("Line5/Buy");
        Advance(0.3, 0.1); // analytics are through: the next command is the verification
        if (step == Booked) Order("lose");
        if (how == Twice) Order("twice");
        if (step == Paid || step == Booked) WaitUntil("it is paid", IsPaid);
        if (step == Paid || step == Booked) Frames(2);
        if (step >= Verified) WaitFor("PurchaseSuccessPopup");
        if (step == Flying) Tap("Go/Collect");

        if (how == Quit) {
            CloseApp();
            // Set while the app is closed, so the device's store cancels with nobody listening.
            // PaidUnseen takes the same path without the fault, and there the payment goes
            // through.
            if (step == Tapped) PlatformScript::Get().purchaseFault = PurchaseFault::Cancelled;
            Advance(0.5, 0.1); // the device's store goes on without the app
            PlatformScript::Get().purchaseFault.reset();
            EnterLobby();
            Advance(1, 0.1);                                                                // and is made ready again
            // From Verified on the player has already seen the thanks, so the next game has
            // nothing to announce.
            if (isCredited && step < Verified) Tap("GenericPopup/Panel/Content/Go/Button"); // it has arrived
        } else {
            // Booked has already had its answer lost, which breaks the purchase without a drop.
            if (how == Drop && step != Booked) Order("drop");
            // In the step Flying the button was tapped above, and the popup only has to disappear.
            if (step != Flying) Collect();
            WaitUntilGone("PurchaseSuccessPopup");
            WaitUntil("the player is back", [this] { return Get<App::SmartfoxConnectionState>().IsLoggedIn(); });
            CloseStore();
        }
        WaitUntil("the purchase is closed", [] { return !IsPaid(); });
        ExpectServersBalance();
        // Stops at the first wrong balance, since the cases after it start from what this one
        // leaves behind.
        ASSERT_EQ(CoinsOnServer() - before, isCredited ? SmallestOffer : 0);
        EXPECT_FALSE(Settings::Protected().Has("PlayerPrefsKeyReceipt"));
    }
}

TEST_F(StoreJourney, SendsReceiptsToAnAddressAndPaysForAnAd) {
    auto& popups = Get<App::IPopupManager>();
    OpenStore();
    Tap("Line5/Buy");
    Tap("PurchaseSuccessPopup/Panel/Content/Receipt");
    Tap("Request/Email");
    // The ending is one letter short, which must keep the button from being tapped. The two
    // letters typed below are added to it and make the address complete.
    Type("robin@example.c");
    Frames(2);
    EXPECT_FALSE(CanTap("Request/Receive"));
    Picture("receipt");
    Type("om");
    Tap("Request/Receive");
    WaitFor("Success/Message");
    EXPECT_NE(Read("Success/Message").find("robin@example.com"), std::string::npos);
    Picture("receipt-sent");
    Tap("Success/Ok");
    Collect();
    Tap("Line5/Buy");
    WaitFor("Go/Collect");
    EXPECT_FALSE(Find("Content/Receipt")) << "the address is known";
    Collect();
    CloseStore();

    auto ad = std::make_shared<App::CollectAdRewardsPopupSettings>();
    // With an error in the answer the popup gives way to a general message. The reward below takes
    // the usual path.
    ad->Rewards.ErrorMessage = "That reward has expired.";
    popups.ShowPopup("CollectAdRewardsPopup", ad);
    Tap("GenericPopup/Panel/Content/Go/Button");
    WaitUntil("no popup is left", [&] { return !popups.IsWaitingPopup(); });

    ad = std::make_shared<App::CollectAdRewardsPopupSettings>();
    ad->Rewards.Rewards = App::Rewards{.Coins = 25'000};
    // The popup only tells of a reward that the server has booked already, so the server's balance
    // is raised by the same 25,000 beforehand.
    Order("change", fmt::format(R"({{"Coins": {}}})", CoinsOnServer() + 25'000));
    popups.ShowPopup("CollectAdRewardsPopup", ad);
    WaitToRead("Content/Message", "25,000");
    Advance(0.5, 0.1);
    Picture("ad");
    Tap("CollectAdRewardsPopup/Panel/Content/Go/Button");
    WaitUntilGone("CollectAdRewardsPopup");
}

// The shortest address that passes has two characters before the sign, three in the domain and two
// in the ending, and the refused ones include each of these cut by one. A dash is accepted in the
// name but not in the domain.
TEST(ReceiptAddress, NeedsANameADomainAndAnEnding) {
    for (auto address : {"ab@cde.fg", "a-b@cde.fg.!"})
        EXPECT_TRUE(App::PurchaseReceiptPopup::IsValidAddress(address)) << address;
    for (auto address : {"", "a@cde.fg", "ab@cd.fg", "ab@cde.f", "ab@c-de.fg", "ab@cde", "ab@cd@cde.fg"})
        EXPECT_FALSE(App::PurchaseReceiptPopup::IsValidAddress(address)) << address;
}

}
