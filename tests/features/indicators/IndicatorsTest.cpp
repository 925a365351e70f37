/*
 * Tests the handler behind a machine's indicator, and the indicator component that is driven
 * directly, on a bare stage without a server. The Mission template builds a slot whose installer
 * binds a stub bet, a session and the Mission handler; the fixture then resolves that handler from
 * the slot's container. Tests call Update by hand, move time on with Seen or Advance, and judge by
 * the texts on the slot and by what Mission has written into heard.
 */
#include "app/core/views/PrefabFactory.h"
#include "app/features/indicators/BaseIndicatorHandler.h"
#include "app/features/indicators/FeatureMachineIndicator.h"
#include "app/features/indicators/IndicatorsInstaller.h"
#include "app/machine/ISlotMachineManager.h"
#include "tests/app/ui/StageTest.h"

namespace {

using namespace App;

struct Bet : IBetService {
    const Property<double>& CurrentBet() const override { return bet; }
    double MinBet() const override { return 0; }
    double MaxBet() const override { return 0; }
    // Begins below the 200,000 that Mission asks for, so the hint is due on the first visit.
    Property<double> bet{1000};
};

// The using lines open the handler's inner calls to the tests, and heard keeps the order in which
// its hooks were called.
struct Mission : BaseIndicatorHandlerImplementation {
    using BaseIndicatorHandlerImplementation::HideIndicator, BaseIndicatorHandlerImplementation::SetLockedState,
        BaseIndicatorHandlerImplementation::SetTimer, BaseIndicatorHandlerImplementation::ShowTooltip;
    double MinBet() const override { return 200'000; }
    void ProcessClickIdle() override { heard += "tap "; }
    void OnTimeUpFinished() override { heard += "over "; }
    std::string heard;
};

class MissionInstaller : public IndicatorsInstaller {
    void InstallBindings(Container& container) override {
        container.Bind<Bet>().As<IBetService, Bet>();
        SceneObject& session = SceneObject::Create("Session");
        // The object stays inactive, as the tests need the controller's properties and not a
        // running session.
        session.SetActive(false);
        container.BindInstance(session.Add<SlotEngineController>());
        BindHandler<Mission>(container);
    }
};
// Lets the templates below name these classes as components.
EXPOSE(MissionInstaller, IndicatorsInstaller)

struct HintTooltip : FeatureMachineTooltip {};
// Derives from HintTooltip so that a search by base class would find it; the last test shows that
// it must not.
struct PrizeTooltip : HintTooltip {};
EXPOSE(HintTooltip, FeatureMachineTooltip)
EXPOSE(PrizeTooltip, HintTooltip)

class IndicatorsTest : public Tests::StageTest {
protected:
    IndicatorsTest()
        : StageTest({{"one/templates/Mission.json", R"({"use": "IndicatorSlot", "MissionInstaller": {}})"},
                     {"one/templates/Driven.json", R"({"rect": {}, "Button": {}, "Text": {},
            "FeatureMachineIndicatorBadge": {"text": "#"},
            "FeatureMachineIndicator": {"button": "#", "infoButton": "#", "tooltips": ["#Prize"]},
            "children": [{"name": "Prize", "use": "FeatureMachineTooltip", "PrizeTooltip": {"AutoHideTime": 2}}]})"}}) {
        Frames(10);
    }

    // Becoming active has no effect of its own here until Update is run.
    void Enter() {
        mission.IsActive = true;
        mission.Update.Execute();
    }
    // Goes straight to the press handler, past any test of what lies under the pointer, so that
    // the handler's state alone decides.
    void Tap() { static_cast<PressHandler*>(Scene::FindByType<IndicatorView>())->OnPointerClick({}); }
    // Every text that is shown, after some time.
    std::string Seen(double seconds) {
        // Time moves first and adds up over calls: Seen(1) followed by Seen(2) looks at the first
        // and the third second.
        Advance(seconds);
        std::string seen = slot.FindByName("Lock") ? "lock " : "";
        for (Text* text : slot.GetAllInChildren<Text>())
            if (!text->GetText().empty()) seen += text->GetText() + " ";
        return seen;
    }

    // These three depend on each other in this order, and on the templates that the base class has
    // been given before.
    SceneObject& slot = PrefabFactory::Create("Mission");
    Container& services = slot.Get<Installer>()->GetContainer();
    Mission& mission = services.Resolve<Mission>();
};

}

TEST_F(IndicatorsTest, TheLeastBetIsToldOnEnteringAndOnceWhenTheBetIsLow) {
    // The hint is due on the return from Playing to Idle. The second look makes sure that it also
    // goes away.
    auto spin = [&](double bet) {
        services.Resolve<Bet>().bet.Set(bet);
        Get<IStateManager>().SetMachineState(MachineState::Playing);
        Get<IStateManager>().SetMachineState(MachineState::Idle);
        const std::string seen = Seen(1);
        EXPECT_EQ(Seen(2), "");
        return seen;
    };
    Enter();
    EXPECT_EQ(Seen(1.5), "Min. Bet 200k ");
    EXPECT_EQ(Seen(2), "");
    // A low bet is told once and then kept quiet. A spin at 200,000 is silent too but arms the
    // hint again, so the next 1,000 is told.
    EXPECT_EQ(spin(1000), "Min. Bet 200k ");
    EXPECT_EQ(spin(1000), "");
    EXPECT_EQ(spin(200'000), "");
    EXPECT_EQ(spin(1000), "Min. Bet 200k ");
    mission.HideIndicator();
    Enter();
    EXPECT_EQ(Seen(1.5), "Min. Bet 200k ") << "a new visit";
}

TEST_F(IndicatorsTest, ATapDropsTheTooltipOrReachesTheFeature) {
    Enter();
    Advance(1.5);
    // Of the three taps just one may reach the feature: the first is spent on the tooltip, the
    // second counts, and the third falls into free spins.
    Tap();
    mission.Update.Execute();
    EXPECT_EQ(Seen(0.6), "") << "an update does not bring it back";
    Tap();
    services.Resolve<SlotEngineController>().FreeSpinsHandler.IsInFreeSpins.Set(true);
    Tap();
    EXPECT_EQ(mission.heard, "tap ");
}

TEST_F(IndicatorsTest, ItGoesOnWhenItsAnimationNeverEnds) {
    Enter();
    Advance(1.5);
    // Stops the animation while the tooltip is up, so its end is never reported and the handler
    // has to go on by time.
    slot.GetInChildren<Animator>()->SetEnabled(false);
    Advance(2);
    ASSERT_EQ(mission.State, IndicatorState::Tooltip) << "it waits for the tooltip to go";
    Advance(2);
    Tap();
    EXPECT_EQ(mission.heard, "tap ");
}

TEST_F(IndicatorsTest, ALockHoldsWhateverWasUnderWay) {
    mission.SetLockedState();
    Enter();
    EXPECT_EQ(Seen(5), "lock ") << "locked before it was shown";
    Tap();
    EXPECT_EQ(mission.heard, "");
    for (double after : {0.5, 1.1}) { // while the tooltip is shown, and while it goes
        // Undoes the lock by hand, so each round starts from an idle indicator.
        mission.State = IndicatorState::Idle;
        mission.Update.Execute();
        EXPECT_EQ(Seen(1), "");
        mission.ShowTooltip(1, "Hello");
        Advance(after);
        mission.SetLockedState();
        EXPECT_EQ(Seen(3), "lock ") << after;
        EXPECT_EQ(mission.State, IndicatorState::Disabled);
    }
}

TEST_F(IndicatorsTest, TheCountdownRunsOut) {
    Enter();
    Advance(4);
    struct Case {
        double timer, seconds;
        std::string_view seen;
    };
    // The cases build on each other. 300,000 seconds are 3.47 days and read as 3; 60 less half a
    // second is cut down to 59. A timer of -1 leaves the running countdown alone, so 58 goes on to
    // 57. With half a second left, the time already counts as up.
    for (auto [timer, seconds, seen] :
         {Case{300'000, 0.5, "3 Days "}, Case{86'401, 0.5, "1 Day "}, Case{60, 0.5, "<mspace=0.55em>00:00:59 "},
          Case{60, 1, "<mspace=0.55em>00:00:58 "}, Case{-1, 1, "<mspace=0.55em>00:00:57 "},
          Case{3, 2.5, "TIME'S UP ! "}}) {
        mission.SetTimer(timer);
        mission.Update.Execute();
        EXPECT_EQ(Seen(seconds), seen);
    }
    Advance(3);
    EXPECT_EQ(mission.heard, "over ");
    // The same length as the timer that ran out, which must still start a new countdown.
    mission.SetTimer(3);
    mission.IsNotificationBadgeActive = false;
    mission.Update.Execute();
    EXPECT_EQ(Seen(0.5), "<mspace=0.55em>00:00:02 ") << "the next day's is as long";
}

TEST_F(IndicatorsTest, ADrivenIndicatorCountsClicksAndSlidesItsTooltips) {
    auto& indicator = *PrefabFactory::Create<FeatureMachineIndicator>("Driven");
    std::string heard;
    indicator.OnTripleClick.Subscribe(indicator, [&] { heard += "!"; });
    Frames();
    // Two clicks are too few, and four still count as one triple click. The mark comes after the
    // sixth dot, so it is told when the clicking has stopped and not at the third click.
    for (int clicks : {2, 4}) {
        for (int i = 0; i < clicks; ++i) {
            indicator.Get<Button>()->Click();
            heard += ".";
            Advance(0.1);
        }
        Advance(0.3);
    }
    EXPECT_EQ(heard, "......!");

    // At one second the tooltip has slid to its place at 0; at 2.5 its AutoHideTime of 2 is over
    // and it is gone.
    indicator.ShowTooltip<PrizeTooltip>();
    Advance(1);
    EXPECT_EQ(Scene::FindByName("Prize")->AnchoredPosition().x, 0);
    Advance(1.5);
    EXPECT_FALSE(Scene::FindByName("Prize"));
    indicator.ShowTooltip<HintTooltip>();
    EXPECT_FALSE(indicator.CurrentTooltip) << "only that very class counts";

    for (auto [value, shown] : {std::pair{99, "99"}, {100, "99+"}}) {
        indicator.Get<FeatureMachineIndicatorBadge>()->SetValue(value);
        EXPECT_EQ(indicator.Get<Text>()->GetText(), shown);
    }
}
