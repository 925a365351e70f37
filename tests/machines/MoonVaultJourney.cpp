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
