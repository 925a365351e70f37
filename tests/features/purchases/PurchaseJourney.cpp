// Buys wherever something is sold, and reads afterwards what the server has booked, whatever became of its verdict.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/diro/DiroManager.h"
#include "runtime/data/JsonFields.h"
#include "runtime/device/Store.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

namespace Tests {

// The order counts: IsGameNew compares with >=, so the verdicts from IsLostWithTheGame on are
// those where the app is started again.
NAMED_ENUM(Verdict, Comes, IsLost, IsLostWithTheGame, ComesToTheNextGame)
constexpr Verdict Verdicts[] = {Verdict::Comes, Verdict::IsLost, Verdict::IsLostWithTheGame,
                                Verdict::ComesToTheNextGame};

// Gives each test the name of its verdict instead of an index. GoogleTest needs these names to be
// unique and made of letters, digits or underscores.
std::string NameOf(const testing::TestParamInfo<Verdict>& verdict) {
    return std::string(EnumName(verdict.param));
}

// Runs each journey once per verdict. The steps after a purchase differ only by IsGameNew, while
// the coins, points and tier expected at the end are the same for all four.
class PurchaseJourney : public RoadJourney, public testing::WithParamInterface<Verdict> {
protected:
    bool IsGameNew() const { return GetParam() >= Verdict::IsLostWithTheGame; }

    // Returns in the state that the verdict leaves behind: in the running game for the first two,
    // in a freshly entered lobby for the others. The pause before "lose" matters, since the order
    // would otherwise hit a command sent ahead of the verification.
    void Buy(std::string_view button) {
        WaitUntil("the device's store is ready", [] { return Store::Get().Find("pack.199"); });
        Tap(button);
        if (GetParam() == Verdict::Comes) return;
        Advance(0.3, 0.1); // analytics are through: the next command is the verification
        if (GetParam() != Verdict::ComesToTheNextGame) Order("lose");
        // Gives the verification time to go out and lose its answer before the app is closed.
        // ComesToTheNextGame skips both this and the loss.
        if (GetParam() == Verdict::IsLostWithTheGame) Advance(0.3, 0.1);
        if (!IsGameNew()) return;
        CloseApp();
        Advance(0.5, 0.1); // the device's store goes on without the app
        EnterLobby();
    }

    // The pack's points are the last that the tier needs.
    void BuyPack(std::string_view button, int64_t pointsBefore, std::string_view tier) {
        Order("change", fmt::format(R"({{"VipPoints": {}}})", pointsBefore));
        Buy(button);
        // A new game knows nothing of the popup that was due in the old one, so the purchase is
        // announced by a general message instead of the thanks.
        if (IsGameNew()) {
            WaitToRead("GenericPopup/Panel/Content/Message", "Your last purchase has arrived. Enjoy!");
            Tap("GenericPopup/Panel/Content/Go/Button");
        } else {
            Tap("PurchaseSuccessPopup/Panel/Content/Go/Collect");
            WaitUntilGone("PurchaseSuccessPopup");
        }
        WaitToRead("TierUpPopup/Frame/Content/Ribbon", tier);
        Tap("Continue");
        WaitUntilGone("TierUpPopup");
    }
    // Compares the card with the server's own points, then waits two seconds to see that the new
    // tier is not celebrated a second time.
    void ExpectServersClubCard(std::string_view tier) {
        ExpectServersBalance();
        Tap("VipButton");
        const int64_t points = PlayerOnServer()["VipPoints"].Integer();
        WaitToRead("Way/Points", App::NumberExtensions::FormatWithCommas(double(points)), 1);
        EXPECT_EQ(Read("Progress/Tier"), tier);
        Tap("VIPBenefitsPopup/Frame/Panel/Close");
        WaitUntilGone("VIPBenefitsPopup");
        Advance(2, 0.1);
        EXPECT_FALSE(Find("TierUpPopup")) << "once";
    }

    void Break(int pot) {
        WaitUntil("a pot may be broken", [&] { return Get<App::DiroManager>().ReadyToCollect.Value(); });
        Tap(fmt::format("Pot{}", pot));
        WaitUntilGone(fmt::format("Pot{}/Clay", pot));
    }
};

// Climbs three tiers with three purchases. Each starts from points set just below the next tier,
// such as 90 for Silver, so a pack whose points are not booked brings no tier popup.
TEST_P(PurchaseJourney, APackBringsItsCoinsItsPointsAndANewTierOnce) {
    Tap("StoreButton");
    BuyPack("Line5/Buy", 90, "SILVER");
    // After a restart the player stands in the lobby, and the store has to be opened again to read
    // its new amounts.
    if (IsGameNew()) Tap("StoreButton");
    // Silver adds a quarter to a pack: 1,000 coins would become 1,250. Multiplying before dividing
    // keeps the integer division from cutting the factor down to 1.
    WaitToRead("Line5/Coins", App::NumberExtensions::FormatWithCommas(PackCoins(1.99) * 5 / 4));
    Tap("StoreScreen/Close");
    WaitUntilGone("StoreScreen");
    ExpectServersClubCard("Silver");

    Order("popup", R"({"id": 10})");
    BuyPack("Board/Go/Button", 900, "GOLD");
    ExpectServersClubCard("Gold");

    Offer("blast");
    Order("popup", R"({"id": 30})");
    BuyPack("Board/Go/Button", 4990, "PLATINUM");
    ExpectServersClubCard("Platinum");
    EXPECT_EQ(Read("BlastButton/Badge"), "9+");
}

// Covers two games that sell their own continuation. The first must resume on the same day, the
// second on the same board.
TEST_P(PurchaseJourney, AGameGoesOnWhereItWasBoughtBack) {
    Offer("wot");
    Order("wot", R"({"day": 11, "missed": 2})");
    Buy("Missed/Keep");
    WaitFor("Claim/Collect");
    EXPECT_TRUE(Find("Day4/Today"));
    EXPECT_FALSE(Find("WOTScreen/Missed"));
    CloseApp();
    // Switched off before the next lobby, so that the first game does not get in the way of the
    // second.
    Order("offer", R"({"wot": false})");
    EnterLobby();

    Order("diro", R"({"pots": "csss", "board": 1})");
    Tap("DiroInfoPopup/Panel/Play");
    // Breaking the four pots leads to the offer. That pot 4 can be broken after the purchase shows
    // that the game goes on.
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
