/*
 * Sends messages through SignalHub, EventBus and Event, and reads who was called, and in which
 * order, from a string the listeners append to. A hub calls listeners in the order they were
 * added, logs an exception and goes on. The bus calls the newest subscriber first and lets an
 * exception out to the publisher, which ends that publication. Listeners are registered together
 * with an Owner and end with it, even in the middle of a delivery.
 */
#include "runtime/core/Log.h"
#include "runtime/core/Owner.h"
#include "runtime/streams/EventBus.h"
#include "runtime/streams/SignalHub.h"
#include "runtime/templates/Event.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Machine::Hud {
class SpinSignal : public Signal<> {};
class SetModeSignal : public Signal<std::string, int> {};
// The reference and the callback are the ways for a listener to answer, since a dispatch returns
// no value.
class GetReelsSignal : public Signal<std::string, std::vector<int>&, std::function<void(int)>> {};
class CleanUpSignal : public Signal<> {};
}
using namespace Machine::Hud;

namespace {

// Being an Owner, a Part ends its registrations when it is destroyed. It holds only a reference to
// the log, so the string must be declared before the parts.
class Part : public Owner {
public:
    Part(std::string name, std::string& log) : name(std::move(name)), log(log) {}
    void Hear() { log += name; }
    void HearMode(const std::string& mode, int count) { log += name + ":" + mode + std::to_string(count); }
    void HearText(const std::string& text) { log += name + "'" + text; }
    void HearFlag(bool flag) { log += name + (flag ? "+" : "-"); }
    void Throw() { throw std::runtime_error(name + " broke"); }

    std::string name;
    std::string& log;
};

}

TEST(Signals, ListenersAreCalledInOrderWithTheirObjects) {
    std::string log;
    SignalHub hub, other;
    Part a("a", log), b("b", log), broken("c", log);
    auto gone = std::make_unique<Part>("gone", log);
    Log::Capture capture;
    hub.Dispatch<SpinSignal>(); // nobody there

    hub.AddListener<SpinSignal>(a, &Part::Hear);
    hub.AddListener<SpinSignal>(broken, &Part::Throw);
    hub.AddListener<SpinSignal>(*gone, &Part::Hear);
    hub.AddListener<SpinSignal>(b, &Part::Hear);
    hub.AddListener<SpinSignal>(a, &Part::Hear);
    gone.reset();
    hub.Dispatch<SpinSignal>();
    other.Dispatch<SpinSignal>();
    // The first a, then c, which throws and is only logged, then b and the second a. The destroyed
    // part is skipped, and the dispatch on the other hub reaches nobody, as hubs share no
    // listeners.
    EXPECT_EQ(log, "aba");
    EXPECT_TRUE(capture.Has("c broke"));

    log.clear();
    // The earlier of the two registrations goes, which leaves b before a.
    hub.RemoveListener<SpinSignal>(a, &Part::Hear);  // one of the two
    hub.RemoveListener<SpinSignal>(a, &Part::Throw); // never added
    hub.Dispatch<SpinSignal>();
    EXPECT_EQ(log, "ba");

    log.clear();
    hub.AddListener<SetModeSignal>(b, &Part::HearMode);
    hub.AddListener<SetModeSignal>(a, &Part::Hear); // without the parameters
    hub.Dispatch<SetModeSignal>("main", 3);
    EXPECT_EQ(log, "b:main3a");
}

TEST(Signals, AreAnsweredInsideTheDispatch) {
    std::string log;
    SignalHub hub;
    Part grid("grid", log);
    // "main" has four letters, so the vector becomes five fours. The listener runs inside
    // Dispatch, so the vector and the count are ready as soon as it returns.
    hub.AddListener<GetReelsSignal>(grid, [](const std::string& mode, std::vector<int>& reels, const auto& answer) {
        reels.assign(5, int(mode.size()));
        answer(5);
    });
    std::vector<int> reels;
    int count = 0;
    hub.Dispatch<GetReelsSignal>("main", reels, [&](int answered) { count = answered; });
    EXPECT_EQ(reels, std::vector<int>(5, 4));
    EXPECT_EQ(count, 5);
}

TEST(Signals, ListenersMayChangeInsideADispatch) {
    std::string log;
    auto hub = std::make_unique<SignalHub>();
    Part a("a", log), b("b", log), late("l", log);
    auto dying = std::make_unique<Part>("d", log);
    Log::Capture capture;
    auto change = [&] {
        hub->RemoveListener<SpinSignal>(b, &Part::Hear);
        for (int i = 0; i < 50; ++i) // the list moves in memory under the running listener
            hub->AddListener<SpinSignal>(late, &Part::Hear);
        dying.reset();
    };
    // The second listener changes the list in mid-dispatch. It removes b and destroys dying, both
    // still ahead, and neither is called any more. The 50 added registrations wait for a later
    // dispatch. Its own captures must stay usable after the list has moved, because it goes on to
    // write and to throw, and "]" is reached all the same.
    hub->AddListener<SpinSignal>(a, [&log] { log += "["; });
    hub->AddListener<SpinSignal>(a, [&change, &a] {
        change();
        a.Hear();
        a.Throw();
    });
    hub->AddListener<SpinSignal>(b, &Part::Hear);
    hub->AddListener<SpinSignal>(*dying, &Part::Hear);
    hub->AddListener<SpinSignal>(a, [&log] { log += "]"; });
    hub->Dispatch<SpinSignal>();
    EXPECT_EQ(log, "[a]");
    EXPECT_TRUE(capture.Has("a broke"));
    hub->Get<SpinSignal>().RemoveAll(late);
    // Left are the three lambdas registered with a. Listener b was removed, the dying part ended
    // its own, and RemoveAll took all 50 of late.
    EXPECT_EQ(hub->Get<SpinSignal>().ListenerCount(), 3);

    log.clear();
    // The first listener destroys the hub that is calling it. Its captures must last until it
    // returns, its exception is still logged, and the listener after it is not called.
    hub->AddListener<CleanUpSignal>(a, [&hub, &b] {
        hub.reset();
        b.Throw();
    });
    hub->AddListener<CleanUpSignal>(a, &Part::Hear);
    hub->Dispatch<CleanUpSignal>();
    EXPECT_EQ(log, "") << "the hub went with the first listener";
    EXPECT_TRUE(capture.Has("b broke"));
}

TEST(Signals, TypesAreFoundByTheirFullNames) {
    // The name is the namespace path with dots in place of the double colons. A type looked up by
    // that text equals the one taken from the class and, as the map below needs, has the same
    // hash.
    auto named = SignalType::Named("Machine.Hud.CleanUpSignal");
    EXPECT_EQ(SignalType::Of<SpinSignal>().Name(), "Machine.Hud.SpinSignal");
    EXPECT_EQ(SignalType::Of<CleanUpSignal>(), named);
    std::unordered_map<SignalType, int> tasks{{SignalType::Of<CleanUpSignal>(), 2}};
    EXPECT_EQ(tasks[named], 2);
    EXPECT_EQ(tasks.count(SignalType::Of<SpinSignal>()), 0u);
}

namespace {
// These three share one name and differ only in payload type, so a bus that matched by name alone
// would mix them up.
constexpr BusEvent<> Opened{"Opened"};
constexpr BusEvent<std::string> Words{"Opened"};
constexpr BusEvent<bool> Flag{"Opened"};
}

TEST(EventBusTest, ReachesExactlyTheSubscribersOfNameAndPayload) {
    std::string log;
    EventBus bus;
    Part a("a", log), b("b", log), c("c", log);
    bus.Publish(Opened);
    for (Part* part : {&a, &b, &c})
        bus.Subscribe(Opened, *part, &Part::Hear);
    bus.Subscribe(Words, a, &Part::HearText);
    bus.Subscribe(Flag, b, &Part::HearFlag);

    struct Case {
        std::string_view what;
        std::function<void()> does;
        std::string_view hears;
    };
    // The cases build on one another. Subscribing a again puts it in front, so "cba" becomes
    // "acba"; one Unsubscribe then drops both of its entries, unlike RemoveListener on a hub.
    // UnsubscribeAll(b) ends its subscription to Flag as well, so publishing the flag adds nothing
    // to "c".
    for (auto& [what, does, hears] : {
             Case{"newest first", [&] { bus.Publish(Opened); }, "cba"},
             Case{"a text", [&] { bus.Publish(Words, "t"); }, "a't"},
             Case{"a flag", [&] { bus.Publish(Flag, true); }, "b+"},
             Case{"subscribed again",
                  [&] {
                      bus.Subscribe(Opened, a, &Part::Hear);
                      bus.Publish(Opened);
                  },
                  "acba"},
             Case{"one unsubscribe removes both",
                  [&] {
                      bus.Unsubscribe(Opened, a, &Part::Hear);
                      bus.Publish(Opened);
                  },
                  "cb"},
             Case{"everything of one",
                  [&] {
                      bus.UnsubscribeAll(b);
                      bus.Publish(Opened);
                      bus.Publish(Flag, true);
                  },
                  "c"},
         }) {
        log.clear();
        does();
        EXPECT_EQ(log, hears) << what;
    }
}

TEST(EventBusTest, AnExceptionEndsThePublicationAndReachesThePublisher) {
    std::string log;
    EventBus bus;
    Part old("old", log), broken("broken", log), fresh("new", log);
    bool ran = false;
    // Delivery starts with the newest subscriber: fresh hears the text, then broken throws.
    // Neither old nor the command, which comes after the subscribers, gets its turn.
    bus.MapCommand(Words, [&](const std::string&) { ran = true; });
    bus.Subscribe(Words, old, &Part::HearText);
    bus.Subscribe(Words, broken, &Part::Throw);
    bus.Subscribe(Words, fresh, &Part::HearText);
    EXPECT_THROW(bus.Publish(Words, "!"), std::runtime_error);
    EXPECT_EQ(log, "new'!");
    EXPECT_FALSE(ran);

    bus.Unsubscribe(Words, broken, &Part::Throw); // the bus is whole again
    bus.Publish(Words, "?");
    // The log was not cleared, so it still begins with the text from the failed publication.
    EXPECT_EQ(log, "new'!new'?old'?");
    EXPECT_TRUE(ran);
}

TEST(EventBusTest, ACommandRunsAfterTheSubscribersAndNeedsAPayload) {
    std::string log;
    EventBus bus;
    Part a("a", log), late("late", log);
    bus.MapCommand(Words, [&](const std::string& text) { log += "command " + text; });
    bus.Subscribe(Words, a, [&] {
        log += "a ";
        // As the newest subscriber, late would stand first in line, yet it does not hear the
        // publication during which it joined.
        bus.Subscribe(Words, late, &Part::Hear); // joins the next publication
    });
    bus.Publish(Words, "x");
    // Same name but no payload, so the command mapped for a text does not run and the log stays as
    // it was.
    bus.Publish(Opened);
    EXPECT_EQ(log, "a command x");
}

TEST(Listeners, EndWhenTheirOwnerEndsWhatItOwns) {
    constexpr BusEvent<> Shown{"Shown"};
    std::string log;
    SignalHub hub;
    EventBus bus;
    Event<> click;
    Part part("a", log);
    auto listen = [&] {
        hub.AddListener<SpinSignal>(part, &Part::Hear);
        bus.Subscribe(Shown, part, &Part::Hear);
        click.Add(part, [&] { part.Hear(); });
    };
    auto heard = [&] {
        hub.Dispatch<SpinSignal>();
        bus.Publish(Shown);
        click.Invoke();
        // Returns what was heard and empties the log in one step, so each call reports only its
        // own round.
        return std::exchange(log, {});
    };
    listen();
    // Ends the registrations while the part itself lives on and can register again.
    part.EndOwned();
    EXPECT_EQ(hub.Get<SpinSignal>().ListenerCount(), 0);
    EXPECT_EQ(heard(), "");
    listen();
    // One letter from each of hub, bus and event. A registration left over from the first round
    // would add another.
    EXPECT_EQ(heard(), "aaa") << "each once, when it listens again";
}
