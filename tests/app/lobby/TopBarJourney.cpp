// The bar over lobby and machine, and the way home.
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/tophud/ITopHudView.h"
#include "app/lobby/tophud/StoreButton.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/templates/Template.h"
#include "tests/app/lobby/LobbyJourney.h"

namespace Tests {
namespace {

constexpr std::string_view Balance = "BalancePanel/Balance";

TEST_F(LobbyJourney, TheMenuFitsWhereThePlayerIs) {
    EnterLobby();
    Tap("MenuButton");
    Advance(0.5);
    Tap("Menu/Music/Switch");
    // The switch acts on the stored setting directly; the menu does not have to be closed first.
    EXPECT_FALSE(Get<App::IUserSettingsDataManager>().MusicEnabled.Value());
    EXPECT_FALSE(Find("Menu/Paytable") || Find("Menu/BackToLobby") || Find("HomeButton"));
    // A tap beside the menu has to close it, as the lobby's menu is not left through an entry of
    // its own here.
    TapAt({0, -500});
    WaitUntilGone("Menu", 1);

    Tap("MoonVaultTile");
    WaitForMachine();
    Tap("MenuButton");
    Advance(0.5);
    Picture("menu");
    Tap("Menu/Paytable");
    WaitUntilGone("Menu", 1);
    Tap("Return");
    // The paytable lies over the machine, so the menu button is tapped again only after its way
    // back has gone.
    WaitUntilGone("Return");
    Tap("MenuButton");
    Advance(0.5);
    Tap("Menu/BackToLobby");
    WaitFor("AllPanel");
}

TEST_F(LobbyJourney, TheBalanceRollsAndEndsOnTheNewestAmount) {
    EnterLobby();
    auto& balance = Get<App::IBalanceManager>();
    balance.ModifyBalance(500.5, "test");
    Advance(0.25);
    // From 1,000,000 to 1,000,500.50 the roll is half way after 0.25 seconds, at about 1,000,250.
    // The margin of 20 allows for the length of a frame.
    EXPECT_NEAR(double(CoinsOnScreen().value_or(0)), 1'000'250, 20) << "in whole coins";
    Advance(0.3);
    // At 0.55 seconds the roll is over. The cents appear with the final amount, while a whole
    // amount is written without them, as below.
    EXPECT_EQ(Read(Balance), "1,000,500.50");

    // This takes the balance to exactly 0. The two frames after it let the roll downwards begin,
    // so the next change arrives in the middle of it and must not be overwritten by its end.
    balance.ModifyBalance(-1'000'500.5, "test");
    Frames(2);
    balance.ModifyBalance(1'000'000, "test"); // shown at once, while the roll to nothing is under way
    Advance(1);
    EXPECT_EQ(Read(Balance), "1,000,000");
}

// With all that later features put into it.
TEST_F(LobbyJourney, AFullBarCoversNothing) {
    EnterLobby();
    auto& bar = Get<App::ITopHudView>();
    bar.SetStoreButton(Assets::LoadNow<Template>("StoreButton")->Root());
    bar.SetWhatsHotButton(Assets::LoadNow<Template>("WhatsHotButton")->Root());
    bar.HomeButton->SetActive(true);
    // The loop has no step of its own: each new button becomes a child of the icons and so raises
    // the count. Icons that are already there are counted too.
    for (SceneObject& icons = WaitFor("Right/Icons"); icons.ChildCount() < 2;)
        Instantiate(*Assets::LoadNow<Template>("lobby/BarButton"), {&icons}).SetSize({96, 100});
    Get<App::IPlayerProfileManager>().XPPercentage.Set(0.75f);
    Get<App::FloatingBalanceManager>().GiveCoins({}, 0).Show();

    // One second is left until the bonus. The badge must be missing now and come by itself once
    // the time has run out.
    bar.StoreButton->UpdateBonusState(1);
    EXPECT_FALSE(Find("StoreButton/Bonus"));
    Advance(1.5);
    EXPECT_TRUE(Find("StoreButton/Bonus"));
    Picture("bar");

    // The parts are listed from left to right, and each must begin no further left than the one
    // before it ended. If one ends at 2.5, the next may begin at 2.5 but not at 2.4.
    float edge = -100;
    for (auto part : {"HomeButton", "ProfilePhoto", "BalancePanel", "WhatsHotButton", "StoreButton", "LevelPanel",
                      "Right/Icons", "MenuButton"}) {
        const Box place = WaitFor(part).WorldRect();
        EXPECT_GE(place.min.x, edge) << part;
        edge = place.max.x;
    }
}

}
}
