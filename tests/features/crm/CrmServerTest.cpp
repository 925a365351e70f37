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
    GameServer server({});
    auto guest = SignIn(server, "phone");
    Order(server, "offer", R"({"crm": true})");
    for (auto& [what, asked, player, told, gift] :
         {Case{"the rich need no fresh start", FreshStart, R"({"Coins": 1000000})", GiftIsGone},
          Case{"who has lost everything does", FreshStart, R"({"Coins": 50})", FreshStart, 50'000},
          Case{"also when it was left uncollected", FreshStart, R"({"Coins": 1000000})", FreshStart, 50'000},
          Case{"too low a level", LuckyDay, R"({"Level": 2})", GiftIsGone},
          Case{"the level is reached", LuckyDay, R"({"Level": 3})", LuckyDay, 50'000},
          Case{"prizes for spins have a level too", SpinSprint, R"({"Level": 2})", GiftIsGone},
          Case{"what is sold can be seen by everybody", FlashSale, R"({"Level": 1})", FlashSale}}) {
        Order(server, "change", player);
        const JsonView popup =
            Ask(*guest, "GET_POPUPS", KeyValueObject().Put("ids", std::vector<int32_t>{asked}))["popups"][0];
        EXPECT_EQ(popup["popup_id"].Integer(), told) << what;
        EXPECT_EQ(popup["b_coins"].Integer(), gift) << what;
    }
}

}
