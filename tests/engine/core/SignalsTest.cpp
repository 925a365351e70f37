/*
 * Checks two small building blocks of the engine. Listeners with counters are attached to separate
 * hubs, and a dispatch must raise just the counter registered for that signal type on that hub.
 * The random helpers are fed empty, single and five-element lists, and their results are compared
 * by content, size and uniqueness.
 */
#include "engine/core/RandomPicks.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/APITester.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/AutoSpin.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/BetTip.h"
#include "engine/core/signals/DeviceManager.h"
#include "engine/core/signals/FreeSpinButtonManager.h"
#include "engine/core/signals/Game.h"
#include "engine/core/signals/Job.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/MaxBetTip.h"
#include "engine/core/signals/Paytable.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/SlotMenu.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/TextManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/signals/Wheel.h"
#include "engine/core/signals/WheelSpinButtonManager.h"
#include "tests/Fixture.h"

#include <set>

using namespace Tests;
using namespace KVR::SlotEngine::Client;

namespace {

struct Listener : Owner {
    void Hear() { ++heard; }
    int heard = 0;
};

}

TEST(SlotSignals, OfOneShortNameAreApartByAreaAndByHub) {
    Listener ui, slot, otherGame;
    SignalHub global, game, second;
    // Both signals are called DisplayWinsSignal and differ by namespace alone, so a type key built
    // from the short name would raise both counters.
    global.AddListener<Project::UI::DisplayWinsSignal>(ui, &Listener::Hear);
    global.AddListener<Project::Slot::DisplayWinsSignal>(slot, &Listener::Hear);
    second.AddListener<Project::Slot::DisplayWinsSignal>(otherGame, &Listener::Hear);

    global.Dispatch<Project::UI::DisplayWinsSignal>();
    // Nobody listens on this hub. The slot listener sits on another hub and must stay at 0.
    game.Dispatch<Project::Slot::DisplayWinsSignal>();
    EXPECT_EQ(ui.heard, 1);
    EXPECT_EQ(slot.heard, 0);
    second.Dispatch<Project::Slot::DisplayWinsSignal>();
    EXPECT_EQ(otherGame.heard, 1);

    // As text events of slot definitions write them.
    EXPECT_EQ(SignalType::Named("KVR.SlotEngine.Client.Project.UI.DisplayWinsSignal"),
              SignalType::Of<Project::UI::DisplayWinsSignal>());
    EXPECT_NE(SignalType::Of<Project::Job::DisplayWinsSignal>(), SignalType::Of<Project::Wheel::DisplayWinsSignal>());
}

TEST(RandomPicks, ComeFromTheListAndUniqueOnesDoNotRepeat) {
    EXPECT_EQ(RandomElement(std::vector<int>{}), std::nullopt);
    EXPECT_EQ(RandomElement(std::vector{7}), 7);
    // Picks are made with repetition, so one element can fill four places. An empty list gives an
    // empty result however many are asked for.
    EXPECT_EQ(RandomElements(std::vector{7}, 4), (std::vector{7, 7, 7, 7}));
    EXPECT_TRUE(RandomElements(std::vector<int>{}, 4).empty());

    const std::vector five{1, 2, 3, 4, 5};
    for (int round = 0; round < 50; ++round) {
        auto three = RandomUniqueElements(five, 3);
        // A set drops duplicates, so three distinct picks leave a size of 3.
        EXPECT_EQ(std::set(three.begin(), three.end()).size(), 3u);
        for (int pick : three)
            EXPECT_TRUE(std::count(five.begin(), five.end(), pick));
    }
    // Asking for 9 of 5 is cut to the length of the list, as unique picks run out there.
    EXPECT_EQ(RandomUniqueElements(five, 9).size(), 5u);
}
