/*
 * Checks the typed key-value objects, their binary form and their JSON form. Everything() builds
 * the sample that most tests share; it goes through Encode and Decode, is read by kind, and is
 * compared with one fixed JSON text. KeyValueBytes offers the encoded bytes as JSON and must agree
 * with the decoded object. The later tests feed in repeated keys, cut, nested and altered bytes,
 * which must end in a WireError or in the same result both ways.
 */
#include "runtime/data/KeyValueObject.h"

#include "runtime/core/Log.h"

#include <gtest/gtest.h>

#include <random>

using namespace Runtime;
using namespace std::literals;

namespace {

// Holds twelve entries of different kinds. Order and number matter: EverythingAsJson repeats them
// in this order, and a test below expects 11 after removing one.
KeyValueObject Everything() {
    KeyValueObject inner;
    inner.Put("name", "offer").Put("price", 4.99);
    KeyValueObject object;
    // The text has a zero byte in the middle, so its length of 9 is given explicitly; from a plain
    // literal it would end after "with".
    object.Put("none", KeyValue())
        .Put("flag", true)
        .Put("small", 7)
        .Put("big", int64_t(1) << 40)
        .Put("text", std::string("with\0zero", 9))
        .Put("flags", std::vector{true, false})
        .Put("ids", std::vector{1, -2})
        .Put("coins", std::vector<int64_t>{5})
        .Put("bets", std::vector{0.5, 2.0})
        .Put("triggers", std::vector<std::string>{"LOBBY", ""})
        .Put("popups", KeyValueArray{inner, "text", 3, KeyValueArray{}})
        .Put("popup", inner);
    return object;
}

}

TEST(KeyValueObject, SurvivesTheWireWithItsKinds) {
    KeyValueObject object = Everything();
    EXPECT_EQ(Decode(Encode(object)), object);
    EXPECT_EQ(Decode(Encode({})), KeyValueObject());
    // Putting an existing key replaces its value, so just the removal changes the number of
    // entries, from 12 to 11.
    object.Put("small", 8).Remove("big");
    EXPECT_EQ(*object.Get<int32_t>("small"), 8);
    EXPECT_EQ(object.Entries().size(), 11u);
}

TEST(KeyValueObject, ReadsOnlyTheExactKind) {
    KeyValueObject object = Everything();
    Log::Capture log;
    int64_t whole = 1;
    // An int may be read into an int64_t, since no value is lost. An absent key that is not
    // mandatory returns false without logging an error.
    EXPECT_TRUE(object.Read("small", whole));
    EXPECT_EQ(whole, 7);
    EXPECT_FALSE(object.Read("absent", whole));
    EXPECT_EQ(log.Count(Log::Level::Error), 0);

    int32_t small = 1;
    double decimal = 1;
    // The opposite direction is refused even where the number might fit, and so is int to double.
    // The third argument makes an absent key an error in the log.
    EXPECT_FALSE(object.Read("big", small));
    EXPECT_FALSE(object.Read("small", decimal));
    EXPECT_FALSE(object.Read("absent", small, true));
    // Both targets still hold their initial 1, so a failed read leaves them alone.
    EXPECT_EQ(small + decimal, 2);
    EXPECT_TRUE(log.Has("Could not convert key 'big' from type 'long' to type 'int'!"));
    EXPECT_TRUE(log.Has("Mandatory key 'absent' was not found!"));
}

constexpr std::string_view EverythingAsJson =
    R"({"none":null,"flag":true,"small":7,"big":1099511627776,"text":"with\u0000zero","flags":[true,false],)"
    R"("ids":[1,-2],"coins":[5],"bets":[0.5,2.0],"triggers":["LOBBY",""],)"
    R"("popups":[{"name":"offer","price":4.99},"text",3,[]],"popup":{"name":"offer","price":4.99}})";

TEST(KeyValueObject, ConvertsToAndFromJson) {
    EXPECT_EQ(Everything().ToJson().View().Write(), EverythingAsJson);
    // The form of a JSON number decides its kind: 5 becomes an int, 5000000000 is too large for
    // that and becomes an int64_t, and 5.0 stays a double although it is whole.
    auto read = KeyValueObject::FromJson(Json::Parse(R"({"a": 5, "b": 5000000000, "c": 5.0, "d": [{"e": null}]})"));
    EXPECT_EQ(*read.Get<int32_t>("a"), 5);
    EXPECT_EQ(*read.Get<int64_t>("b"), 5000000000);
    EXPECT_EQ(*read.Get<double>("c"), 5.0);
    EXPECT_EQ(read.Get<KeyValueArray>("d")->size(), 1u);
    EXPECT_THROW(KeyValueObject::FromJson(Json::Parse("[]")), JsonError);
}

TEST(KeyValueBytes, ReadAsJsonFromWhereTheyLie) {
    const KeyValueBytes message(Everything());
    const JsonView json = message;
    EXPECT_EQ(json.Write(), EverythingAsJson);
    EXPECT_EQ(json["ids"][1].Integer(), -2);
    // Stored as the decimal 2.0, yet it can be read as an integer because it is whole.
    EXPECT_EQ(json["bets"][1].TryInteger(), 2);
    EXPECT_EQ(json["popups"][0]["price"].Number(), 4.99);
    // The array has four elements, so index 4 is just past the end. That, like a key looked up in
    // a text, gives a value that does not exist instead of an error.
    EXPECT_FALSE(json["popups"][4].Exists());
    EXPECT_FALSE(json["text"]["price"].Exists());
    EXPECT_EQ(JsonView(KeyValueBytes()).Write(), "{}");
    EXPECT_EQ(message.Inner("popup").Read(), *Everything().Get<KeyValueObject>("popup"));
    // Asking for the inner object of an entry of another kind gives an empty object.
    EXPECT_TRUE(message.Inner("text").Read().IsEmpty());

    // The two ends of 64 bits would be rounded if they went through a double.
    for (auto number : {std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max()})
        EXPECT_EQ(JsonView(KeyValueBytes(KeyValueObject().Put("n", number)))["n"].TryInteger(), number);

    // Each level puts "b" after the nested object, so the reader must find its way back behind "a"
    // 60 times. A level adds 12 characters and the innermost {} two, 722 in all.
    KeyValueObject deep;
    for (int i = 0; i < 60; ++i)
        deep = KeyValueObject().Put("a", std::move(deep)).Put("b", 1);
    EXPECT_EQ(JsonView(KeyValueBytes(deep)).Write().size(), 60 * R"({"a":,"b":1})"sv.size() + 2);
}

TEST(KeyValueBytes, OfEqualKeysTheLastOneCounts) {
    auto inner = [](std::string_view key) { return KeyValueObject().Put(key, 1); };
    // An encoded object starts with four bytes for the number of entries, lowest byte first.
    // Cutting them off the second object and setting the first count to 2 makes one object with
    // "a" twice, which Put cannot build. The later value replaces the earlier one whole; the two
    // are not merged.
    std::string twice =
        Encode(KeyValueObject().Put("a", inner("x"))) + Encode(KeyValueObject().Put("a", inner("y"))).substr(4);
    twice[0] = 2;
    EXPECT_EQ(JsonView(KeyValueBytes(twice)).Write(), R"({"a":{"y":1}})");
}

TEST(KeyValueObject, BytesFromAnybodyDoNoHarm) {
    const std::string good = Encode(Everything());
    // Cutting the bytes at any length must be noticed, and so must a single byte too many.
    for (std::size_t length = 0; length < good.size(); ++length)
        EXPECT_THROW(Decode(good.substr(0, length)), WireError) << length;
    EXPECT_THROW(Decode(good + '\0'), WireError);

    // Builds 100,000 objects inside each other from 9 bytes per level. Decoding has to give up
    // with an error before the depth exhausts the stack.
    std::string nested(4, '\0');
    nested[0] = 1;
    for (int i = 0; i < 100'000; ++i)
        nested += std::string("\0\0\0\0\x0C\x01\0\0\0", 9); // an empty key, then an object with one entry
    EXPECT_THROW(Decode(nested), WireError);

    // 1 MB of keys, each twice.
    std::vector<KeyValueObject::Entry> entries;
    // The numbers from 0 to 39,999 share 20,000 keys. Key "7" gets 7 and later 20,007, and the
    // last one must win.
    for (int i = 0; i < 40'000; ++i)
        entries.push_back({std::to_string(i % 20'000), i});
    auto large = Decode(Encode(KeyValueObject::FromEntries(std::move(entries))));
    EXPECT_EQ(large.Entries().size(), 20'000u);
    EXPECT_EQ(*large.Get<int32_t>("7"), 20'007);

    // A fixed seed makes the 2000 altered messages the same in each run.
    std::mt19937 random(3);
    for (int i = 0; i < 2000; ++i) {
        std::string bytes = good;
        for (int changes = 0; changes < 3; ++changes)
            bytes[random() % bytes.size()] = char(random());
        try {
            auto object = Decode(bytes);
            // Compares bytes and not objects, which also works when changed bytes form a NaN, a
            // number unequal to itself.
            EXPECT_EQ(Encode(Decode(Encode(object))), Encode(object));
            const KeyValueBytes same(bytes);
            EXPECT_EQ(Encode(same.Read()), Encode(object));
            // Reading in place and decoding first must give the same JSON, also for altered bytes
            // that still decode.
            EXPECT_EQ(JsonView(same).Write(), object.ToJson().View().Write());
        } catch (const WireError&) {
            EXPECT_THROW(KeyValueBytes{bytes}, WireError);
        }
    }
}
