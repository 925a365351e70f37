// Buys wherever something is sold, and reads afterwards what the server has booked, whatever became of its verdict.
#include "app/features/diro/DiroManager.h"
#include "runtime/data/JsonFields.h"
#include "runtime/device/Store.h"
#include "tests/journeys/MachineJourney.h"

namespace Tests {

NAMED_ENUM(Verdict, Comes, IsLost, IsLostWithTheGame, ComesToTheNextGame)
constexpr Verdict Verdicts[] = {Verdict::Comes, Verdict::IsLost, Verdict::IsLostWithTheGame,
                                Verdict::ComesToTheNextGame};

std::string NameOf(const testing::TestParamInfo<Verdict>& verdict) {
    return std::string(EnumName(verdict.param));
}

class PurchaseJourney : public RoadJourney, public testing::WithParamInterface<Verdict> {
protected:
    void SetUp() override {
        EnterLobby();
        WaitUntil("the device's store is ready", [] { return Store::Get().Find("pack.199"); });
        Order("change", R"({"VipPoints": 90})"); // the next pack brings Silver
    }

    void Buy(std::string_view button) {
        WaitUntil("it can be bought", [&] { return CanTap(button); });
        if (GetParam() == Verdict::ComesToTheNextGame) Order("answer", R"({"command": "VERIFY_PURCHASING"})");
        Tap(button);
        if (GetParam() == Verdict::Comes) return;
        Advance(0.3, 0.1); // analytics are through: the next command is the verification
        if (GetParam() != Verdict::ComesToTheNextGame) Order("lose");
        if (GetParam() == Verdict::IsLost) return;
        WaitUntil("it is paid", [] { return IsPaid(); });
        Frames(3);
        CloseApp();
        EnterLobby();
    }
    static bool IsPaid() {
        return std::ranges::any_of(std::array{"pack.99", "pack.199", "pack.299", "pack.999"},
                                   [](auto id) { return !Store::Get().Find(id)->receipt.empty(); });
    }
    bool IsGameNew() const { return GetParam() >= Verdict::IsLostWithTheGame; }

    void Collect() {
        if (IsGameNew()) return;
        Tap("PurchaseSuccessPopup/Panel/Content/Go/Collect");
        WaitUntilGone("PurchaseSuccessPopup");
    }
    void Break(int pot) {
        WaitUntil("a pot may be broken", [&] { return Get<App::DiroManager>().ReadyToCollect.Value(); });
        Tap(fmt::format("Pot{}", pot));
        WaitUntilGone(fmt::format("Pot{}/Clay", pot));
    }
    void ReachSilver() {
        WaitToRead("TierUpPopup/Frame/Content/Ribbon", "SILVER");
        Tap("Continue");
        WaitUntilGone("TierUpPopup");
    }
    void ExpectTheServersStatus() {
        ExpectServersBalance();
        Tap("VipButton");
        WaitToRead("Way/Points", std::to_string(PlayerOnServer()["VipPoints"].Integer()), 1);
        EXPECT_EQ(Read("Progress/Tier"), "Silver");
        Tap("VIPBenefitsPopup/Frame/Panel/Close");
        WaitUntilGone("VIPBenefitsPopup");
        Advance(2, 0.1);
        EXPECT_FALSE(Find("TierUpPopup")) << "once";
    }
};

TEST_P(PurchaseJourney, TheStore) {
    Tap("StoreButton");
    Buy("Line5/Buy");
    Collect();
    ReachSilver();
    if (IsGameNew()) Tap("StoreButton");
    WaitToRead("Line5/Coins", "1,250,000");
    Tap("StoreScreen/Close");
    WaitUntilGone("StoreScreen");
    ExpectTheServersStatus();
}

TEST_P(PurchaseJourney, APromotion) {
    Order("popup", R"({"id": 10})");
    Buy("Board/Go/Button");
    Collect();
    ReachSilver();
    ExpectTheServersStatus();
}

TEST_P(PurchaseJourney, TheWheelOfTavrens) {
    Offer("wot");
    Order("wot", R"({"day": 11, "missed": 2})");
    Buy("Missed/Keep");
    WaitFor("Claim/Collect");
    EXPECT_FALSE(Find("WOTScreen/Missed"));
}

TEST_P(PurchaseJourney, Blast) {
    Offer("blast");
    Order("popup", R"({"id": 30})");
    Buy("Board/Go/Button");
    Collect();
    ReachSilver();
    ExpectTheServersStatus();
    WaitToRead("BlastButton/Badge", "9+");
}

TEST_P(PurchaseJourney, Diro) {
    Order("diro", R"({"pots": "csss", "board": 1})");
    Tap("DiroInfoPopup/Panel/Play");
    for (int pot = 0; pot < 4; ++pot)
        Break(pot);
    Buy("Offer/Panel/Buy");
    if (IsGameNew()) Skip(10s);
    WaitFor("DiroScreen");
    WaitUntilGone("DiroScreen/Offer");
    Break(4);
}

INSTANTIATE_TEST_SUITE_P(, PurchaseJourney, testing::ValuesIn(Verdicts), NameOf);

}
