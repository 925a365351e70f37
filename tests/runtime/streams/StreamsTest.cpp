/*
 * Feeds values through properties, subjects, operators, timers and collections, and compares what
 * subscribers receive, in order, as a line of text. Heard is the usual subscriber: From attaches
 * it to a stream, Write appends a value and Take hands over the text and starts anew. StreamsTest
 * owns a world whose clock moves only through Frames, so delays can be checked frame by frame. The
 * early tests fix what happens when a handler sets values, subscribes, unsubscribes, throws or
 * destroys the stream that is calling it. Tables of cases then cover the operators and sources.
 */
#include "runtime/streams/Streams.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"
#include "runtime/streams/Collections.h"
#include "runtime/streams/Command.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace Runtime;

namespace {

// Writes what arrives.
class Heard : public Owner {
public:
    // The subscription belongs to this object and ends with it. The returned handle may be dropped
    // without ending anything, as many calls below do.
    template <class T>
    Subscription From(const Observable<T>& stream) {
        return stream.Subscribe(*this, [this](const T& value) { Write(value); });
    }
    // Picks the form at compile time: a pair becomes "2-4", a list of numbers "[12]", anything
    // else goes out as it is. A string also has size() and a front() that takes + 1, so it is
    // excluded by name to keep it from being written as a list.
    template <class T>
    void Write(const T& value) {
        if constexpr (requires { value.first; })
            Text() << value.first << "-" << value.second;
        else if constexpr (requires {
                               value.size();
                               value.front() + 1;
                           } && !std::is_convertible_v<T, std::string_view>) {
            Text() << "[";
            for (auto& item : value)
                _text << item;
            _text << "]";
        } else
            Text() << value;
    }
    // Swapping in a new stream also resets the write position, so the next text starts without a
    // space.
    std::string Take() { return std::exchange(_text, std::ostringstream()).str(); }

private:
    // Puts a space before each entry except the first, when the write position is still 0.
    std::ostream& Text() { return _text.tellp() ? _text << " " : _text; }
    std::ostringstream _text;
};

class StreamsTest : public testing::Test {
protected:
    void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) {
            // The clock moves before the frame runs, so the frame already sees the new time.
            time->Advance(seconds);
            world.RunFrame();
        }
    }
    std::shared_ptr<TestTime> time = std::make_shared<TestTime>();
    // Uses time in its initialiser and so must be declared after it. Heard comes last and is
    // destroyed first, which ends its subscriptions while the world still exists.
    World world{time};
    Heard heard;
};

}

TEST_F(StreamsTest, PropertyGivesTheCurrentValueThenChanges) {
    Property<int> level(1);
    heard.From(level);
    level.Set(1);
    level.Set(2);
    level.SetAndNotify(2);
    // The 1 arrives on subscribing and setting it again is no change. SetAndNotify tells
    // subscribers even though the value is equal.
    EXPECT_EQ(heard.Take(), "1 2 2");

    auto chest = std::make_shared<std::string>("gold");
    Property<std::shared_ptr<std::string>> chests(chest);
    int changes = 0;
    chests.Subscribe(heard, [&] { ++changes; });
    chests.Set(chest);
    // The one call so far came from subscribing. Shared pointers compare by address, so setting
    // the same pointer is silent while an equal string in another object counts.
    EXPECT_EQ(changes, 1) << "the same object";
    chests.Set(std::make_shared<std::string>("gold"));
    EXPECT_EQ(changes, 2) << "an equal one, but another";
    chests.Set(nullptr);
    chests.Set(nullptr);
    // Going to null is a change; null after null is not.
    EXPECT_EQ(changes, 3);

    struct Opaque {};
    Property<std::vector<Opaque>> opaque; // no ==: every set is a change
    opaque.Subscribe(heard, [&] { ++changes; });
    opaque.Set({});
    EXPECT_EQ(changes, 5);
}

// A subscriber that sets the next value must not leave later subscribers with the older one.
TEST_F(StreamsTest, NestedSettingKeepsTheOrderForEverySubscriber) {
    Property<int> state(0);
    Heard first, last;
    first.From(state);
    int seenAfterSet = 0;
    // Where holds back the initial 0, so this handler runs only for 1. At that moment last has
    // heard just the 0. The nested Set(2) delivers the pending 1 to it and then the 2, before
    // returning.
    state.Where([](int value) { return value == 1; }).Subscribe(heard, [&] {
        EXPECT_EQ(state.Value(), 1);
        state.Set(2);
        EXPECT_EQ(last.Take(), "0 1 2") << "everybody was told before the setter returned";
        seenAfterSet = state.Value();
    });
    last.From(state);
    state.Set(1);
    EXPECT_EQ(seenAfterSet, 2);
    EXPECT_EQ(first.Take(), "0 1 2");
    // The handler already took the text, so anything here would be a value delivered twice.
    EXPECT_EQ(last.Take(), "");
}

TEST_F(StreamsTest, SubscribersMayComeAndGoInsideANotification) {
    Subject<int> subject;
    Heard late;
    auto leaving = std::make_unique<Heard>();
    Subscription self;
    // The handler drops its own subscription and still runs to its end. The notification of 1 then
    // skips leaving, which is gone, and late, which has only just joined, and reaches heard's
    // second subscription. That makes "1 1", and the 2 arrives once.
    self = subject.Subscribe(heard, [&](int value) {
        self.Dispose();
        leaving.reset(); // hears nothing of this one
        late.From(subject);
        heard.Write(value);
    });
    leaving->From(subject);
    heard.From(subject);
    subject.OnNext(1);
    subject.OnNext(2);
    EXPECT_EQ(heard.Take(), "1 1 2");
    EXPECT_EQ(late.Take(), "2") << "joins the next notification";
    EXPECT_FALSE(self.IsActive());
}

TEST_F(StreamsTest, AStreamMayGoInsideItsOwnNotification) {
    auto text = std::make_unique<Property<std::string>>("a long text that lives on the heap");
    Heard after;
    // Skip(1) passes over the value given on subscribing. The new value arrives by reference and
    // is read after the property is gone, so it must be kept alive until the handler returns. The
    // texts are too long to be stored inside the string object itself.
    auto subscription = text->Skip(1).Subscribe(heard, [&](const std::string& value) {
        text.reset();
        heard.Write(value);
    });
    after.From(*text);
    after.Take();
    text->Set("another long text that lives on the heap");
    EXPECT_EQ(heard.Take(), "another long text that lives on the heap");
    EXPECT_EQ(after.Take(), "");
    EXPECT_FALSE(subscription.IsActive());
}

// What a subscriber's object holds must live until its handler returns.
TEST_F(StreamsTest, ASubscriberMayReleaseItself) {
    Property<int> level(0);
    auto view = MakeOwner<Heard>();
    level.Skip(1).Subscribe(*view, [&view, self = view.get()](int value) {
        view.reset();
        self->Write(value);
    });
    level.Set(1);
    // Nobody is left to hear this. Had the subscription outlived the view, the handler would write
    // through a dead pointer.
    level.Set(2);
    EXPECT_FALSE(view);
}

TEST_F(StreamsTest, AnExceptionIsLoggedAndTheOthersHear) {
    Subject<int> subject;
    Log::Capture log;
    subject.Subscribe(heard, [](int) { throw std::runtime_error("first one"); });
    // Here the operator throws, not the handler. Both kinds are logged and OnNext returns
    // normally, so the subscriber added last still hears both values.
    subject.Select([](int) -> int { throw std::runtime_error("second one"); }).Subscribe(heard, [](int) {});
    heard.From(subject);
    subject.OnNext(1);
    subject.OnNext(2);
    EXPECT_EQ(heard.Take(), "1 2");
    EXPECT_TRUE(log.Has("first one"));
    EXPECT_TRUE(log.Has("second one"));
}

TEST_F(StreamsTest, Operators) {
    using Stream = Observable<int>;
    struct Case {
        std::string_view what;
        std::function<void(Heard&, const Stream&)> subscribe;
        std::string_view hears; // of 1 1 2 3 4
    };
    auto isEven = [](int value) { return value % 2 == 0; };
    // Combine pairs the latest value of each side and says nothing until both have one. The 4
    // reaches the plain side first and gives "4-2", then the even side and gives "4-4". Merge
    // passes on the single 1 from Take and the even numbers as they come.
    for (auto& [what, subscribe, hears] : {
             Case{"where", [&](auto& to, auto& in) { to.From(in.Where(isEven)); }, "2 4"},
             Case{"select", [](auto& to, auto& in) { to.From(in.Select([](int i) { return i * 0.5; })); },
                  "0.5 0.5 1 1.5 2"},
             Case{"equals", [](auto& to, auto& in) { to.From(in.WhereEquals(1)); }, "1 1"},
             Case{"not equals", [](auto& to, auto& in) { to.From(in.WhereNotEquals(1)); }, "2 3 4"},
             Case{"not null",
                  [](auto& to, auto& in) {
                      to.From(in.Select([](int i) { return i > 2 ? "text" : nullptr; }).WhereNotNull());
                  },
                  "text text"},
             Case{"first", [&](auto& to, auto& in) { to.From(in.First(isEven)); }, "2"},
             Case{"first without a match", [](auto& to, auto& in) { to.From(in.FirstEquals(7)); }, ""},
             Case{"take", [](auto& to, auto& in) { to.From(in.Take(3)); }, "1 1 2"},
             Case{"skip", [](auto& to, auto& in) { to.From(in.Skip(3)); }, "3 4"},
             Case{"merge", [&](auto& to, auto& in) { to.From(in.Where(isEven).Merge(in.Take(1))); }, "1 2 4"},
             Case{"combine", [&](auto& to, auto& in) { to.From(in.CombineLatest(in.Where(isEven))); },
                  "2-2 3-2 4-2 4-4"},
         }) {
        Subject<int> source;
        Heard to;
        // A subject has no current value to give on subscribing, so the subscription must exist
        // before the first value is sent.
        subscribe(to, source);
        for (int value : {1, 1, 2, 3, 4})
            source.OnNext(value);
        EXPECT_EQ(to.Take(), hears) << what;
    }
}

TEST_F(StreamsTest, FirstAndTakeEndTheSubscriptionBeforeTheyTell) {
    Property<int> level(5);
    // The property gives its 5 while Subscribe is still running, and the handler then sets 6. Only
    // because the subscription has ended before the handler is called does the 6 not come back to
    // it, and the returned handle is inactive from the start.
    auto subscription = level.First().Subscribe(heard, [&](int value) {
        heard.Write(value);
        level.Set(6); // would arrive again
    });
    EXPECT_EQ(heard.Take(), "5");
    EXPECT_FALSE(subscription.IsActive());
    EXPECT_FALSE(level.Take(1).Subscribe(heard, [] {}).IsActive());
}

TEST_F(StreamsTest, TimeOperators) {
    struct Case {
        std::string_view what;
        std::function<void(Heard&, const Observable<int>&)> subscribe;
        std::vector<std::string_view> hears; // in each frame of 0.1 s; 1 2 come before the 1st, 3 before the 4th
    };
    // With a throttle of 0.25 s the 1 passes and the 2 falls into its window; the 3 comes 0.3 s
    // later and passes again. Waits of 0.15 s end between two frames, so their results appear in
    // the second one, at 0.2 s.
    for (auto& [what, subscribe, hears] : {
             Case{"throttle",
                  [](auto& to, auto& in) { to.From(in.ThrottleFirst(0.25)); },
                  {"1", "", "", "3", "", "", ""}},
             Case{"group",
                  [](auto& to, auto& in) { to.From(in.GroupUntilSilence(0.15)); },
                  {"", "[12]", "", "", "[3]", "", ""}},
             Case{"delay", [](auto& to, auto& in) { to.From(in.Delay(0.15)); }, {"", "1 2", "", "", "3", "", ""}},
             Case{"delay frames",
                  [](auto& to, auto& in) { to.From(in.DelayFrames(2)); },
                  {"", "1 2", "", "", "3", "", ""}},
         }) {
        Subject<int> source;
        Heard to;
        Frames(1);
        subscribe(to, source);
        for (std::size_t frame = 0; frame < hears.size(); ++frame) {
            if (frame == 0) source.OnNext(1), source.OnNext(2);
            if (frame == 3) source.OnNext(3);
            Frames(1);
            EXPECT_EQ(to.Take(), hears[frame]) << what << " frame " << frame;
        }
    }
}

TEST_F(StreamsTest, Sources) {
    float watched = 1;
    struct Case {
        std::string_view what;
        std::function<void(Heard&)> subscribe;
        std::vector<std::string_view> hears; // at once, then in each frame of 0.1 s
    };
    int64_t frame = Time::FrameCount();
    // Reads frame by reference. It is set again for each case, so the numbers count from the frame
    // in which that case subscribed.
    auto number = [&](int64_t value) { return value - frame; };
    for (auto& [what, subscribe, hears] : {
             Case{"timer",
                  [](auto& to) { to.From(Streams::Timer(0.15).Select([](Unit) { return "now"; })); },
                  {"", "", "now", ""}},
             Case{"every frame", [&](auto& to) { to.From(Streams::EveryFrame().Select(number)); }, {"", "1", "2", "3"}},
             Case{"next frame", [&](auto& to) { to.From(Streams::NextFrame().Select(number)); }, {"", "1", "", ""}},
             Case{"watched", [&](auto& to) { to.From(Streams::Watch([&] { return watched; })); }, {"1", "", "2", ""}},
         }) {
        Heard to;
        // The case before left this at 2.
        watched = 1;
        frame = Time::FrameCount();
        subscribe(to);
        for (std::size_t i = 0; i < hears.size(); ++i) {
            // Set before the frame runs, so that frame is the one to report the change. Entry 0 is
            // checked without running a frame and shows what arrives during Subscribe itself.
            if (i == 2) watched = 2;
            if (i > 0) Frames(1);
            EXPECT_EQ(to.Take(), hears[i]) << what << " frame " << i;
        }
    }
}

TEST_F(StreamsTest, CollectionsSayWhatChanged) {
    auto listen = [&](auto& collection) {
        collection.OnReset().Subscribe(heard, [&] { heard.Write("reset"); });
        collection.OnAdd().Subscribe(heard, [&](auto& c) { heard.Write(fmt::format("+{}:{}", c.key, c.value)); });
        collection.OnRemove().Subscribe(heard, [&](auto& c) { heard.Write(fmt::format("-{}:{}", c.key, c.value)); });
        collection.OnReplace().Subscribe(heard,
                                         [&](auto& c) { heard.Write(fmt::format("{}:{}>{}", c.key, c.old, c.value)); });
    };
    ObservableList<std::string> chests;
    listen(chests);
    // Filling the list is told as one reset, not as an addition for each item.
    chests.Reset({"gold", "iron"});
    chests.Add("wood");
    chests.Insert(0, "royal");
    // The insertion moved "gold" from 0 to 1, so that is what gets replaced. "iron" is then
    // removed from index 2, where it had moved.
    chests.Replace(1, "tin");
    EXPECT_TRUE(chests.Remove("iron"));
    EXPECT_FALSE(chests.Remove("iron"));
    // Three items are left, so 3 is one past the last index. Neither this nor the failed removal
    // above tells subscribers anything.
    EXPECT_THROW(chests.RemoveAt(3), std::out_of_range);
    EXPECT_EQ(heard.Take(), "reset +2:wood +0:royal 1:gold>tin -2:iron");
    EXPECT_EQ(std::vector<std::string>(chests.begin(), chests.end()),
              (std::vector<std::string>{"royal", "tin", "wood"}));
}
