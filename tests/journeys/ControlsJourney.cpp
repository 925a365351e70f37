/*
 * Works the controls of one kit scene with taps, drags and typing, then reads from each what it
 * now holds. The gestures come first and the checks after them, with 1.2 seconds between to
 * settle. The dropdown follows alone, because its open list has to be tapped at a fixed place.
 */
#include "runtime/ui/Dropdown.h"
#include "runtime/ui/ScrollView.h"
#include "runtime/ui/Slider.h"
#include "runtime/ui/TextInput.h"
#include "runtime/ui/Toggle.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {
using ControlsJourney = Journey;
}

TEST_F(ControlsJourney, EveryControlAnswersThePlayer) {
    Show("kit/Controls");
    Advance(0.5);
    Picture("at rest");
    Tap("Switch");
    Drag("Track/Handle", {-120, 0});
    Drag("Rows/Row3", {0, 260});
    Tap("Tabs/New");
    Tap("Name");
    Type("Queen of spins");
    Advance(1.2);
    Picture("used");
    EXPECT_FALSE(Find("Switch")->Get<Toggle>()->IsOn());
    EXPECT_LT(Find("Volume")->Get<Slider>()->Value(), 0.4f);
    EXPECT_LT(Find("List")->Get<ScrollView>()->NormalizedPosition().y, 0.5f);
    EXPECT_EQ(Find("Tabs")->Get<ToggleGroup>()->Selected()->Object().Name(), "New");
    EXPECT_EQ(Find("Name")->Get<TextInput>()->Value(), "Queen of spins");

    Tap("Machine");
    Advance(0.2);
    Picture("list");
    TapAt({340, -240});
    auto& machine = *Find("Machine")->Get<Dropdown>();
    EXPECT_EQ(machine.SelectedText(), "Dragon gold");

    machine.SetOptions({"1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12"});
    // Options count from zero, so 9 selects "10". A list opened at its top would have another row
    // under the tap.
    machine.SetValue(9);
    Tap("Machine");
    Advance(0.2);
    Picture("long list");
    TapAt({340, -390});
    EXPECT_EQ(machine.SelectedText(), "10") << "a long list scrolls to what is selected";
}
