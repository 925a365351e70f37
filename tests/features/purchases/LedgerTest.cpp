/*
 * Plays purchases straight against a game server, without the app, and checks what each one books.
 * A test signs in a player, reads an offer's generatedKey, sends it back in VERIFY_PURCHASING with
 * a made-up receipt, and compares the coins before and after. Receipts are the product's name and
 * a tail, as in "pack.199-a", so two tails are two payments for one product. Order steers the
 * server itself, for example to skip days or to refuse a purchase.
 */
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

namespace Tests {

using LedgerTest = ServerFixture;

// The cases share one server and build on each other, so their order matters: a key must be paid
// for before it can be asked about again or be used up.
TEST_F(LedgerTest, GrantsAnOfferOnceAndOnlyForAReceiptOfItsOwn) {
    GameServer server({});
    auto guest = SignIn(server, "phone");
    const Json offers(Ask(*guest, "GET_STORE_ITEMS")["offers"]);
    // Reads from the offers fetched at the start, so key(0) stays the first key told even after a
    // purchase has put a new one in its place.
    auto key = [&](int offer) { return std::string(offers.View()[offer]["generatedKey"].Text()); };
    EXPECT_EQ(Ask(*guest, "GET_STORE_ITEMS")["offers"][0]["generatedKey"].Text(), key(0)) << "until it is bought";

    struct Case {
        std::string_view what;
        std::string key, receipt;
        bool success;
        // The coins that this one case adds, not a running total. "Asked again" therefore expects
        // success with 0 coins.
        int64_t paid = 0;
        bool isRefusalForced = false;
    };
    for (auto& [what, key, receipt, success, paid, isRefusalForced] : {
             Case{"a key that was never issued", "guess", "pack.199-a", false},
             Case{"no receipt", key(0), "", false},
             Case{"the receipt of a cheaper product", key(5), "pack.199-b", false},
             Case{"paid", key(0), "pack.199-c", true, PackCoins(1.99)},
             Case{"asked again", key(0), "pack.199-c", true},
             Case{"a key that is used up", key(0), "pack.199-d", false},
             Case{"refused on purpose", key(1), "pack.499-e", false, 0, true},
             Case{"and asked again", key(1), "pack.499-e", false},
             Case{"paid anew", key(1), "pack.499-f", true, PackCoins(4.99)},
         }) {
        // Only one case orders the refusal, yet the next one sends the same receipt and is still
        // refused. The key is not used up by that: with receipt "pack.499-f" it pays.
        if (isRefusalForced) Order(server, "refusePurchase");
        const int64_t before = Coins(server);
        JsonView answer =
            Ask(*guest, "VERIFY_PURCHASING", KeyValueObject().Put("receipt", receipt).Put("generatedKey", key));
        EXPECT_EQ(answer["success"].Write(), success ? "true" : "false") << what;
        EXPECT_EQ(answer["generatedKey"].Text(), key) << what;
        EXPECT_EQ(Coins(server) - before, paid) << what;
    }
    // The points of the two cases that paid, 1.99 and 4.99. A repeated or refused request that
    // booked points would raise the sum.
    EXPECT_EQ(Order(server, "players")["players"][0]["VipPoints"].Integer(), 70);

    const std::string newKey(Ask(*guest, "GET_STORE_ITEMS")["offers"][0]["generatedKey"].Text());
    EXPECT_NE(newKey, key(0));
    // This receipt has already paid for key(0), so a fresh key for the same offer must not let it
    // pay again.
    auto again = KeyValueObject().Put("receipt", "pack.199-c").Put("generatedKey", newKey);
    EXPECT_EQ(Ask(*guest, "VERIFY_PURCHASING", again)["success"].Write(), "false") << "a receipt pays for one key";

    Ask(*guest, "DELETE_USER_ACCOUNT");
    guest = SignIn(server, "phone");
    // Read after the new sign-in, because the account that paid has been deleted and its balance
    // says nothing about this one.
    const int64_t before = Coins(server);
    const std::string another(Ask(*guest, "GET_STORE_ITEMS")["offers"][0]["generatedKey"].Text());
    // One key was told to the deleted account and one to the new one. The receipt is spent for
    // both.
    for (auto& known : {newKey, another})
        Ask(*guest, "VERIFY_PURCHASING", KeyValueObject().Put("receipt", "pack.199-c").Put("generatedKey", known));
    EXPECT_EQ(Coins(server), before) << "also when the account that paid is gone";
}

// Asking for the offers on day 150 tells the same key and starts its term anew. It is then still
// good 170 days later, on day 320 after it was first told, while the next key fails after 200
// days.
TEST_F(LedgerTest, AnOfferIsGoodForHalfAYearAfterItWasLastTold) {
    GameServer server({});
    auto guest = SignIn(server, "phone");
    const auto key = [&] { return std::string(Ask(*guest, "GET_STORE_ITEMS")["offers"][0]["generatedKey"].Text()); };
    const std::string first = key();
    Order(server, "skip", R"({"days": 150})");
    EXPECT_EQ(key(), first);
    for (auto [days, isGood] : {std::pair(170, true), {200, false}}) {
        const std::string told = key();
        Order(server, "skip", fmt::format(R"({{"days": {}}})", days));
        // The key is part of the receipt, so each round brings a new one and a refusal can only
        // come from the age of the key.
        const auto receipt = KeyValueObject().Put("generatedKey", told).Put("receipt", "pack.199-" + told);
        EXPECT_EQ(Ask(*guest, "VERIFY_PURCHASING", receipt)["success"].Bool(), isGood) << days;
    }
}

TEST_F(LedgerTest, AProgressThatWasGivenUpBeforeItsReceiptCameIsWorthItsCoins) {
    GameServer server({});
    auto guest = SignIn(server, "phone");
    Order(server, "wot", R"({"day": 11, "missed": 2})");
    Listen(server);
    // The key has to be read before the next line, which gives up the progress that this offer
    // would have kept.
    const std::string key(guest->Last("WOT_RESET")["purchaseOffer"]["offer"]["generatedKey"].Text());
    Ask(*guest, "WOT_RESET");
    const int64_t before = Coins(server);
    // The same receipt is sent twice, and the worth of the progress may be added only once.
    for (int time = 0; time < 2; ++time)
        Ask(*guest, "VERIFY_PURCHASING",
            KeyValueObject().Put("receipt", std::string("pack.199-a")).Put("generatedKey", key));
    EXPECT_EQ(Coins(server), before + ServerData("wot")["keepProgress"][1]["worth"].Integer());
}

TEST_F(LedgerTest, APurchaseIsItsBuyersWhoeverBringsTheReceipt) {
    for (int merges : {0, 1, 2}) { // in which the buyer has become another player since
        SCOPED_TRACE(merges);
        GameServer server({});
        auto buyer = SignIn(server, "phone");
        const std::string key(Ask(*buyer, "GET_STORE_ITEMS")["offers"][0]["generatedKey"].Text());
        // Each round creates an account of its own and then signs the buyer up with that account's
        // token, so with two merges the buyer changes twice after the key was told.
        for (int i = 0; i < merges; ++i) {
            const auto account = KeyValueObject().Put("apple_token", std::to_string(i));
            SignIn(server, account);
            Ask(*buyer, "PROVIDER_SIGN_UP", account);
        }
        auto next = SignIn(server, "tablet");
        // Player 0 is the buyer and player 1 the one who brings the receipt. The pack is already
        // counted in the expected sum, so the same check holds for the first call, which pays, and
        // for the second, which must not.
        const int64_t bought = Coins(server, 0) + PackCoins(1.99), before = Coins(server, 1);
        auto verify = [&] {
            auto receipt = KeyValueObject().Put("receipt", std::string("pack.199-a")).Put("generatedKey", key);
            const Json verdict(Ask(*next, "VERIFY_PURCHASING", receipt));
            EXPECT_TRUE(verdict["success"].Bool()) << "it need not be kept";
            EXPECT_EQ(verdict["feature"].Text(), "") << "nothing of this player's has changed";
            EXPECT_EQ(Coins(server, 0), bought);
            EXPECT_EQ(Coins(server, 1), before);
        };
        verify();
        Listen(server);
        EXPECT_EQ(buyer->Last("GET_USER_PROFILE")["cash"].Number(), bought) << "the player reads it at once";
        verify();
    }
}

}
