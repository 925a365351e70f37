/*
 * Plays rounds at one machine with the steps of RoundsJourney, and checks how soon free spins
 * follow each other and what stands at the bet while and after they are summed up.
 */
#include "tests/machines/RoundsJourney.h"

using namespace Tests;

namespace {

class MoonVaultJourney : public RoundsJourney {
protected:
    MoonVaultJourney() : RoundsJourney("MoonVault") {}
};

}

TEST_F(MoonVaultJourney, PlaysItsKindsAndGoesOnAfterARestart) {
    for (auto kind : {"five_of_a_kind", "lose", "free_spins"})
        Play(kind);
    PlayWithRestart("free_spins", [this] { return gamesShown == 3; });
    Play("small");
}

TEST_F(MoonVaultJourney, FreeSpinsGoOnSoonAfterAWin) {
    Begin("free_spins");
    double since = Time::Now(), longest = 0;
    PlayUntil("the last free spin is over", [&, games = 0]() mutable {
        // The wait for the first game is left out; later gaps count with the popups between them.
        if (gamesShown > 1 && gamesShown != games) longest = std::max(longest, Time::Now() - since);
        if (std::exchange(games, gamesShown) != gamesShown) since = Time::Now();
        return !IsSpinning();
    });
    EXPECT_LT(longest, 6);
    Finish();
}

TEST_F(MoonVaultJourney, TheCountOfFreeSpinsStaysBehindTheirSummary) {
    const std::string bet = Read("bbBetAmountText");
    Begin("free_spins");
    PlayUntil("the summary is there", [this] { return Find("Content/Total") != nullptr; });
    Advance(0.5, 0.05);
    // The round's first game is no free spin: 11 games read as "10 / 10".
    EXPECT_EQ(Read("bbBetAmountText"), fmt::format("{0} / {0}", gamesShown - 1));
    Finish();
    WaitToRead("bbBetAmountText", bet);
}
