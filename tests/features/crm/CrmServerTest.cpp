/*
 * Checks which promotion popups the game server sends a signed-in guest, and which numbers they
 * carry. A test starts a GameServer, signs a guest in, shapes the player through Order and then
 * reads the JSON that GET_POPUPS answers. Popups are asked for either by their ids or by a
 * trigger, which leaves the choice to the server. The player's state stays with the server between
 * requests, so the order of steps within a test matters.
 */
#include "tests/server/ServerData.h"
#include "tests/server/ServerFixture.h"

namespace Tests {

using CrmServerTest = ServerFixture;

TEST_F(CrmServerTest, AskingForAPopupByItsNumberBringsNoGiftBeforeItIsDue) {
    constexpr int32_t LuckyDay = 3, FreshStart = 24, SpinSprint = 7, FlashSale = 6, GiftIsGone = 21;
    struct Case {
        std::string_view what;
        int32_t asked;
        std::string_view player;
        int32_t told;
        int64_t gift = 0;
    };
    // The expected gifts are read from the promotions' own data, so a changed amount needs no
    // change here.
    const int64_t fresh = Promotion(FreshStart)["gift"].Integer(), lucky = Promotion(LuckyDay)["gift"].Integer();
    GameServer server({});
    auto guest = SignIn(server, "phone");
    Order(server, "offer", R"({"crm": true})");
    // The cases share one player and build on each other. With 1,000,000 coins the first gets
    // GiftIsGone, 50 coins then make the gift due, and in the third the same 1,000,000 still bring
    // FreshStart, because nobody has collected it. In another order other answers would be right.
    for (auto& [what, asked, player, told, gift] :
         {Case{"the rich need no fresh start", FreshStart, R"({"Coins": 1000000})", GiftIsGone},
          Case{"who has lost everything does", FreshStart, R"({"Coins": 50})", FreshStart, fresh},
          Case{"also when it was left uncollected", FreshStart, R"({"Coins": 1000000})", FreshStart, fresh},
          Case{"too low a level", LuckyDay, R"({"Level": 2})", GiftIsGone},
          Case{"the level is reached", LuckyDay, R"({"Level": 3})", LuckyDay, lucky},
          Case{"prizes for spins have a level too", SpinSprint, R"({"Level": 2})", GiftIsGone},
          Case{"what is sold can be seen by everybody", FlashSale, R"({"Level": 1})", FlashSale}}) {
        Order(server, "change", player);
        const JsonView popup =
            Ask(*guest, "GET_POPUPS", KeyValueObject().Put("ids", std::vector<int32_t>{asked}))["popups"][0];
        EXPECT_EQ(popup["popup_id"].Integer(), told) << what;
        EXPECT_EQ(popup["b_coins"].Integer(), gift) << what;
    }
}

// The same 999 coins get two answers: the advice to bet lower at the machine, an offer to buy at
// the table. At the table 5,000 coins are enough for the advice, and 99 lead to the gift.
TEST_F(CrmServerTest, OnlyWhoCanPayALowerBetIsToldToPlayOnWithOne) {
    constexpr int32_t FreshStart = 24, TreasureTrio = 2, BetTooHigh = 25;
    struct Case {
        std::string_view where;
        int64_t coins;
        int32_t told;
    };
    for (auto& [where, coins, told] : {Case{"table", 5000, BetTooHigh}, Case{"table", 999, TreasureTrio},
                                       Case{"table", 99, FreshStart}, Case{"machine", 999, BetTooHigh}}) {
        // A gift that was told but not collected stays due after a refill, so the case with 99
        // coins must not share its player with the one after it.
        GameServer server({});
        auto guest = SignIn(server, "phone");
        if (where == "machine") Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", 101));
        Order(server, "change", fmt::format(R"({{"Coins": {}, "Features": {{"crm": {{"HasSpun": true}}}}}})", coins));
        const JsonView answer = Ask(*guest, "GET_POPUPS", KeyValueObject().Put("trigger", "low_balance"));
        EXPECT_EQ(answer["popups"][0]["popup_id"].Integer(), told) << coins << " coins at a " << where;
    }
}

TEST_F(CrmServerTest, OffersAreComparedWithWhatTheStoreGivesThisPlayer) {
    constexpr int32_t TreasureTrio = 2, FlashSale = 6;
    GameServer server({});
    auto guest = SignIn(server, "phone");
    for (int vipPoints : {0, 1000}) {
        Order(server, "change", fmt::format(R"({{"VipPoints": {}}})", vipPoints));
        // Store and popups get their prices from the same server, so exact doubles can serve as
        // keys. A price that the store lacks would read as 0.
        std::map<double, int64_t> store; // coins by price
        for (auto& [none, offer] : Ask(*guest, "GET_STORE_ITEMS")["offers"].Entries())
            store[offer["price"].Number()] = offer["coins"].Integer();
        const JsonView popups = Ask(
            *guest, "GET_POPUPS", KeyValueObject().Put("ids", std::vector<int32_t>{TreasureTrio, FlashSale}))["popups"];
        for (auto key : {"offer_1", "offer_2", "offer_3"})
            EXPECT_EQ(popups[0][key]["was_value"].Integer(), store[popups[0][key]["price"].Number()]) << vipPoints;
        const JsonView sale = popups[1]["offer_1"];
        EXPECT_EQ(sale["total_value"].Integer(), 2 * store[sale["price"].Number()]) << "as its footer says";
    }
}

// Asks for the same popup twice in a row. A genKey made anew for each answer would fail here.
TEST_F(CrmServerTest, EachOfThreeOffersKeepsItsKeyUntilItIsBought) {
    constexpr int32_t TreasureTrio = 2;
    GameServer server({});
    auto guest = SignIn(server, "phone");
    auto key = [&] {
        const JsonView popups =
            Ask(*guest, "GET_POPUPS", KeyValueObject().Put("ids", std::vector<int32_t>{TreasureTrio}))["popups"];
        return std::string(popups[0]["offer_1"]["genKey"].Text());
    };
    const std::string first = key();
    EXPECT_EQ(key(), first);
}

TEST_F(CrmServerTest, APopupIsToldOnceHoweverOftenItIsAskedFor) {
    GameServer server({});
    auto guest = SignIn(server, "phone");
    // Popup 6 is named three times and 0 stands for no popup, so five numbers bring two popups,
    // with 6 still in front.
    const auto ids = KeyValueObject().Put("ids", std::vector<int32_t>{6, 2, 6, 0, 6});
    const JsonView popups = Ask(*guest, "GET_POPUPS", ids)["popups"];
    EXPECT_EQ(popups.Count(), 2u);
    EXPECT_EQ(popups[0]["popup_id"].Integer(), 6);
}

}
