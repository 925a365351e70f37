/*
 * Hangs an indicator into the right rail of a real, fully loaded machine and checks when its
 * button can be tapped.
 */
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "runtime/templates/Template.h"
#include "tests/journeys/AppJourney.h"

using namespace App;

struct IndicatorsJourney : Tests::AppJourney {};

TEST_F(IndicatorsJourney, ADrivenIndicatorCannotBeTappedWhileTheMachinePlays) {
    EnterLobby();
    Tap("MoonVaultTile");
    WaitUntil("the machine stands",
              [&] { return Get<ISlotMachineManager>().HasMachineFullyFinishedLoading().Value(); });
    Instantiate(*Assets::LoadNow<Template>("FeatureMachineIndicator"), {&WaitFor("RightRail")});
    Tap("Indicator/Button");
    // One flag is raised at a time and lowered again, so each must block the button by itself and
    // release it afterwards. The three stand for automatic spins, a running game and a hidden
    // interface.
    for (auto* busy : {&Get<SlotEngineController>().IsAutoSpin, &Get<ISlotMachineManager>().IsGamePlaying(),
                       &Get<ISlotMachineManager>().HideUI()}) {
        busy->Set(true);
        EXPECT_FALSE(CanTap("Indicator/Button"));
        busy->Set(false);
        EXPECT_TRUE(CanTap("Indicator/Button"));
    }
}
