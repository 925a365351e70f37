// Chests from the spin that wins them to the coins in the balance.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/royalchests/RoyalChestsConfigs.h"
#include "app/features/royalchests/RoyalChestsWinController.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

using namespace App;
using namespace std::chrono_literals;

namespace {

// Starts with the feature offered and the lobby entered, but with the chests still locked. A test
// calls Unlock first if it needs the slots.
class RoyalChestsJourney : public Tests::RoadJourney {
protected:
    void SetUp() override {
        Offer("royalchests");
        EnterLobby();
    }
    // Raises the level and restarts the app, so the coins of that level are in the balance before
    // a test starts to count. It ends in the lobby, with the tray open to chests.
    void Unlock() {
        WaitToRead("Locked/Level", "Unlocks lv. 2");
        Order("levelUp");
        WaitFor("Tray/Slots/Slot4");
        CloseApp(); // outside a machine a level's coins come with the next login
        StartApp();
        WaitFor("Chests/Tray");
        EXPECT_FALSE(Find("Chests/Locked")) << "from the lobby's first frame on";
        WaitFor("Tray/Slots/Slot4");
    }
    // Needs an opened chest, or one about to open. It returns only when the popup is gone and the
    // balance shown agrees with the server's.
    void Collect() {
        WaitFor("Panel/Go");
        Advance(0.4);
        Tap("Go/Collect");
        WaitUntilGone("RoyalChestsOpenPopup");
        ExpectServersBalance();
    }
    // The chest has to be ordered before the spin that wins it. The spin itself is told to lose,
    // so no win of its own mixes with the chest.
    void Win(int type) {
        Order("chestWin", fmt::format(R"({{"type": {}}})", type));
        Spin("lose");
        WaitForTheEnd();
    }
};

TEST_F(RoyalChestsJourney, InTheLobbyOneUnlocksAtATimeAndEachPaysOnce) {
    Picture("locked");
    Unlock();
    // 90,000 seconds are 25 hours, hence the label "25h" and a timer that reads 24:59:59 one
    // second after it starts. The second chest names no time and gets the 30 minutes of its type.
    Order("chest", R"({"type": 5, "coins": 850000, "seconds": 90000})");
    Order("chest", R"({"type": 2, "coins": 40000})");
    Order("chest", R"({"type": 4})");
    WaitToRead("Slot1/Activate/Label", "25h");
    WaitToRead("Slot2/Activate/Label", "30m");
    Tap("Slot4/Empty");
    Tap("Content/Next");
    Tap("Content/Previous");
    // The amount comes from the server's data, so the text is checked against the bet that is
    // really asked for.
    const std::string leastBet =
        NumberExtensions::FormatWithCommas(Tests::ServerData("royalchests")["minBet"].Integer());
    EXPECT_NE(Read("Page1/Message").find("a bet of " + leastBet), std::string::npos);
    Picture("info");
    Tap("Panel/Close");
    Tap("Slot1/Activate");
    WaitToRead("Slot1/Timer/Left", "24:59:59");
    EXPECT_FALSE(CanTap("Slot2/Activate"));
    Picture("tray");
    // Ends the timer that is running. Slot 2 can then be activated although the chest in slot 1
    // has not been opened yet.
    Order("chestTimer");
    Tap("Slot2/Activate");
    WaitFor("Slot2/Timer");
    const int64_t before = CoinsOnServer();
    // Both the opening and the collecting are ordered "twice", and still the balance may grow by
    // 850,000 only once.
    Order("twice");
    Tap("Slot1/Open");
    WaitToRead("Prize/Amount", "850,000");
    Advance(0.5);
    Picture("open");
    Order("twice");
    Collect();
    EXPECT_EQ(CoinsOnServer(), before + 850'000);
    EXPECT_TRUE(Find("Slot1/Empty"));

    // Opened, and left: it waits in its slot. Then the answer to its collect is lost.
    Skip(30min);
    // Holds the answers back until "calm". The 11 seconds are long enough for the slot to stop
    // waiting and take another tap.
    Order("withhold");
    Tap("Slot2/Open");
    Advance(0.2);
    Skip(11s);
    Tap("Slot2/Open"); // nothing came, so it can be tapped again
    Order("calm");
    WaitFor("RoyalChestsOpenPopup");
    // The app is closed with the chest open but not collected. The chest must still be in its slot
    // afterwards, with the same 40,000 coins.
    CloseApp();
    EnterLobby();
    Tap("Slot2/Open");
    WaitToRead("Prize/Amount", "40,000");
    Order("lose");
    Collect();
    // Counts both chests from the same start: 850,000 and 40,000. The lost answer must neither
    // swallow the second nor book it twice.
    EXPECT_EQ(CoinsOnServer(), before + 890'000);
    WaitFor("Slot2/Empty");

    Order("chest", R"({"seconds": 1})");
    Tap("Slot1/Activate");
    Tap("Slot1/Open");
    WaitFor("RoyalChestsOpenPopup");
    // Even when the collect is answered with an error, the popup must close, the balance must
    // match the server's and the slot must become empty.
    Order("answer", R"({"command": "COLLECT_ROYAL_CHEST", "params": {"error": "out of order"}})");
    Collect();
    WaitFor("Slot1/Empty");
}

// Follows one tray through a whole visit, and the slots depend on what came before: the chest
// ordered here takes slot 1, so the first one won goes to slot 2.
TEST_F(RoyalChestsJourney, AMachineOffersWhatItsSpinsWin) {
    Open();
    Advance(3, 0.1);
    EXPECT_FALSE(Find("MachineTray") || Find("WinArea")) << "no spin wins a chest yet";
    GoHome();
    Unlock();
    Order("chest", R"({"type": 2})");
    Open();
    WaitFor("MachineTray");
    WaitFor("Cards/Panel");
    Advance(0.5);
    Picture("machine");
    Win(3);
    EXPECT_FALSE(Find("MachineTray"));
    WaitFor("Cards/Won");
    Advance(0.5);
    Picture("won");
    Tap("Won/Accept");
    Tap("Item2/Activate");
    WaitFor("Item2/Timer");
    // Slot 2 has the only timer that may run, so the chest in slot 1 cannot be started beside it.
    EXPECT_FALSE(Find("Item1/Activate"));
    WaitFor("Cards/Countdown");
    GoHome();
    Open();
    WaitFor("Cards/Panel");
    WaitUntilGone("Cards/Panel");
    GoHome();
    Open();
    WaitFor("Cards/Countdown", 4); // also when that card has told all
    Advance(0.5);
    Picture("countdown");
    Order("chestTimer");
    WaitFor("Tooltip/Claim");
    Advance(0.4);
    Picture("ready");
    EXPECT_TRUE(Find("WinArea/Ready"));
    Tap("Tooltip/Claim");
    Tap("Item2/Claim");
    Collect();
    EXPECT_FALSE(Find("Item2/Place/Chest"));
    EXPECT_FALSE(Find("WinArea/Ready"));

    // Skipping gives the chest away and keeps slot 2 free. The next one won is left alone until it
    // is accepted without a tap, and it lands in that slot.
    Win(1);
    WaitFor("Cards/Won");
    Advance(0.5);
    Tap("Won/Skip");
    WaitUntilGone("Cards/Won");
    Win(4);
    WaitFor("Item2/Place/Chest", 13); // accepted by itself, into the slot that the skipped one has left

    // Leaving the machine while the card still asks must not lose the chest: it is found in slot 3
    // of the lobby.
    Win(5);
    WaitFor("Cards/Won");
    GoHome();
    WaitToRead("Slot3/Activate/Label", "12h");

    // Fills slot 4, the last one free, so that the next win finds no room.
    Order("chest");
    Open();
    Win(1);
    // Find comes first because the tooltip may not be there yet, and its text is read only once it
    // is.
    WaitUntil("the tray is said to be full",
              [this] { return Find("Tooltip/Info") && Read("Tooltip/Info").find("full!") != std::string::npos; });
    Tap("WinArea");
    Advance(0.4);
    Tap("MachineTray/Body/Slots/Slot4/Activate");
    WaitFor("MachineTray/Body/Slots/Slot4/Timer");

    // Paid, but the answer says otherwise: also beside the reels the balance catches up.
    Order("chestTimer");
    WaitFor("Indicator/Icon/Body/Badge");
    Tap("MachineTray/Body/Slots/Slot4/Open");
    WaitFor("RoyalChestsOpenPopup");
    Order("answer", R"({"command": "COLLECT_ROYAL_CHEST", "params": {"error": "out of order"}})");
    Collect();
    EXPECT_FALSE(Find("Indicator/Icon/Body/Badge"));

    EXPECT_TRUE(Find("MachineTray"));
    // Holds back the answer to leaving the seat, so the check on the tray runs while the machine
    // is being left and not after the lobby has come.
    Order("withhold");
    Tap("HomeButton");
    EXPECT_FALSE(Find("MachineTray")) << "it goes with the machine, also while the server has not let the seat go";
    Order("calm");
    WaitForTheLobby();
}

TEST_F(RoyalChestsJourney, TheTrayLeavesTheWinOfAnUnfinishedRoundInSight) {
    Unlock();
    Open();
    WaitFor("MachineTray/Body");
    Spin("free_spins");
    ClosePopup("won");
    // Taken in the middle of the round, after the popup for the free spins. What the server adds
    // from here on is what the recovered machine must show as its win.
    const int64_t coins = CoinsOnServer();
    CloseApp();
    EnterLobby();
    Open();
    ClosePopup("recovered");
    ExpectServersBalance();
    Advance(5, 0.1);
    // The tray stays folded away after a recovery, for it would cover that amount. A tap on the
    // win area brings it back.
    EXPECT_FALSE(Find("MachineTray/Body"));
    EXPECT_EQ(Read("bbBottomText"), NumberExtensions::FormatWithCommas(CoinsOnServer() - coins));
    Tap("WinArea");
    WaitFor("MachineTray/Body");
}

TEST_F(RoyalChestsJourney, TwoThatAreClaimedAtOnceOpenOneAfterTheOther) {
    Unlock();
    auto getReady = [this] {
        for (int slot : {1, 2}) {
            // The slot's number is set before four zeros, so slot 1 holds 10,000 coins and slot 2
            // holds 20,000. The doubled braces are fmt's way of writing a single one.
            Order("chest", fmt::format(R"({{"type": {0}, "coins": {0}0000}})", slot));
            Tap(fmt::format("Slot{}/Activate", slot));
            WaitFor(fmt::format("Slot{}/Timer", slot));
            // Has to come before the next slot's turn, since a second chest cannot be activated
            // while a timer runs.
            Order("chestTimer");
            WaitFor(fmt::format("Slot{}/Open", slot));
        }
    };
    const int64_t before = CoinsOnServer();
    auto claimBoth = [this](const std::string& first, const std::string& second) {
        // With the answers held back, both taps are made before either chest opens. After "calm"
        // the popups must come one by one, in the order of the taps.
        Order("withhold");
        Tap(first);
        Tap(second);
        Order("calm");
        for (auto coins : {"10,000", "20,000"}) {
            WaitToRead("Prize/Amount", coins);
            Advance(0.5);
            Tap("Go/Collect");
        }
        WaitUntilGone("RoyalChestsOpenPopup");
        ExpectServersBalance();
    };
    getReady();
    claimBoth("Slot1/Open", "Slot2/Open");
    EXPECT_EQ(CoinsOnServer(), before + 30'000);

    getReady();
    Open();
    claimBoth("Item1/Claim", "Item2/Claim");
    // Still counted from the first balance: 30,000 from the lobby and 30,000 from the machine.
    EXPECT_EQ(CoinsOnServer(), before + 60'000);
}

// Clears the list of chests just as the picture for one of them arrives. Beyond the wait at the
// end nothing is compared: the test is that the late picture does no harm to a slot that is gone.
TEST_F(RoyalChestsJourney, APictureThatComesAfterItsSlotWasRebuiltIsNotMissed) {
    Unlock();
    Open();
    auto& manager = Get<RoyalChestsManager>();
    manager.RoyalChestsData.Clear(); // the lobby's slots are new, and nobody has seen them
    const auto chest = std::make_shared<RoyalChestData>();
    chest->Type = RoyalChestType::Diamond;
    chest->State = RoyalChestState::ACCEPTED;
    Owner listener;
    bool isRebuilt = false;
    // Asked for before the chest is added, so this callback is already waiting when the slot asks
    // for the same picture.
    Get<IAddressablesManager>()
        .GetViewAsset(manager.TypeConfig().GetPrefabSetting(chest->Type, "")->ChestAddressableName)
        .Then(listener, [&](auto&) {
            manager.RoyalChestsData.Clear();
            isRebuilt = true;
        });
    manager.RoyalChestsData.Add(chest); // its picture comes in the same frame
    // Also keeps the listener and the flag alive until the callback, which holds the flag by
    // reference, has run.
    WaitUntil("the slots are new", [&] { return isRebuilt; });
}

TEST_F(RoyalChestsJourney, TheWinPopupFliesItsChestIntoTheMachinesTray) {
    Unlock();
    Open();
    Owner listener;
    std::optional<SpinSessionResponseChestData> won;
    // Subscribed before the spin, or the response would be missed. The popup below needs the id,
    // type and theme from it.
    Get<RoyalChestsManager>().OnWinChestResponse.Subscribe(listener, [&](const decltype(won)& chest) { won = chest; });
    Win(4);
    WaitFor("Cards/Won");
    // Shown by hand for the chest that the card already offers. Accepting it here must fill slot 1
    // and take the card away too.
    Get<RoyalChestsWinController>().ShowWinPopup(won->ChestType, won->ChestId, won->Theme);
    WaitFor("Tray/MachineTray");
    Advance(0.6);
    Picture("popup");
    Tap("Buttons/Accept");
    WaitUntilGone("RoyalChestsWinPopup");
    WaitToRead("MachineTray/Body/Slots/Slot1/Activate/Label", "8h");
    EXPECT_FALSE(Find("Cards/Won"));
}

TEST(RoyalChestsConfig, AChestHasTheLookOfItsThemeOrElseOfItsType) {
    using enum RoyalChestType;
    // One type has two looks, one without a theme and one for "winter". "summer" has no entry and
    // falls back to "plain", and a type without any entry yields nothing.
    const RoyalChestsTypeConfig config{nullptr, {{Gold, "", "plain", nullptr}, {Gold, "winter", "snowy", nullptr}}};
    for (auto [theme, look] : {std::pair{"winter", "snowy"}, {"summer", "plain"}, {"", "plain"}})
        EXPECT_EQ(config.GetPrefabSetting(Gold, theme)->ChestAddressableName, look) << theme;
    EXPECT_FALSE(config.GetPrefabSetting(None, ""));
}

}
