/*
 * Checks how records are read from JSON and written back through tables that tie keys to members.
 * The models come first, with their tables below them; the tests then read whole documents, read
 * over filled objects, compare error messages and write the results. Two models also have an
 * AfterRead hook, which runs once the members of the table are filled. The last test covers
 * OrderedMap, the map that one of the models uses to keep members in document order.
 */
#include "runtime/data/JsonFields.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Models {

// LAST follows SOFT_UPDATE = 5 and so is 6. The tests read these by name and write them as
// numbers.
NAMED_ENUM(Update, NO_UPDATE, FORCE_UPDATE, SOFT_UPDATE = 5, LAST)

NAMED_ENUM(GameType, UNDEFINED, SLOT, PICKEM = 7)
WIRE_NAMES(GameType, "undefined", "slot", "pick'em")

struct BaseResponse {
    virtual ~BaseResponse() = default;
    std::optional<std::string> Error;
};
struct Mode {
    // The initial values are what remains when a member is absent or null, so the tests below rely
    // on 30 and '.'.
    int64_t Interval = 30;
    char Sign = '.';
    int Read = 0; // how often the hook ran
    // This hook takes no argument, while the one of GameMode takes the JSON; both forms are
    // called.
    void AfterRead() { ++Read; }
};
struct Response : BaseResponse {
    double Cash = 0;
    int32_t Count = 0;
    float Rate = 0;
    bool Tester = false;
    std::string Name;
    Update Needed = Update::NO_UPDATE;
    std::optional<int64_t> Time;
    std::optional<std::vector<std::string>> Stuck;
    std::shared_ptr<Mode> Shared;
    std::vector<Mode> Modes;
    std::vector<bool> Flags;
    // Starts with one strip so that a test can tell three outcomes apart: kept when the key is
    // absent, replaced when it is present, or wrongly appended to.
    std::vector<std::vector<int32_t>> Strips{{1}};
    OrderedMap<std::string, std::vector<Mode>> Boxes;
    std::map<int32_t, double> Bets;
    std::unordered_map<Update, std::string> Texts;
    Json Raw;
    std::deque<Json> Queue;
};

// A model may use one that is listed further down.
JSON_FIELDS_DERIVED(Response, BaseResponse, Required("cash", &Response::Cash), Optional("count", &Response::Count),
                    Optional("rate", &Response::Rate), Optional("is_test_user", &Response::Tester),
                    Optional("name", &Response::Name), Optional("update", &Response::Needed),
                    Optional("time", &Response::Time), Optional("stuck", &Response::Stuck),
                    Optional("shared", &Response::Shared), Optional("modes", &Response::Modes),
                    Optional("flags", &Response::Flags), Optional("strips", &Response::Strips),
                    Optional("boxes", &Response::Boxes), Optional("bets", &Response::Bets),
                    Optional("texts", &Response::Texts), Optional("raw", &Response::Raw),
                    Optional("queue", &Response::Queue))
JSON_FIELDS(BaseResponse, Optional("error", &BaseResponse::Error))
JSON_FIELDS(Mode, Optional("interval", &Mode::Interval), Optional("sign", &Mode::Sign))

}
using namespace Models;

TEST(JsonFields, ReadsEveryKindOfMember) {
    // Many values here deliberately differ in kind from their member: the text "12.5" for a
    // double, 3.0 for an integer, 1 for a bool and 77 for a string. The unknown key at the end
    // must be skipped without an error.
    auto response = FromJson<Response>(Json::Parse(R"({
        "error": "", "cash": "12.5", "count": 3.0, "rate": 0.1, "is_test_user": 1, "name": 77, "update": "LAST",
        "time": 0, "stuck": [], "shared": {"interval": 5, "sign": "+"}, "modes": [{}, null, {"interval": null}],
        "flags": [true, false], "strips": [[1, 2], []], "boxes": {"z": [{}], "a": []}, "bets": {"10": 1.5, "-2": 3},
        "texts": {"1": "one", "SOFT_UPDATE": "five"}, "raw": {"any": [1]}, "queue": [{"id": 1}, 2], "unknown": {}
    })"));
    EXPECT_EQ(response.Error, "");
    EXPECT_EQ(response.Cash, 12.5);
    EXPECT_EQ(response.Count, 3);
    EXPECT_EQ(response.Rate, 0.1f);
    EXPECT_TRUE(response.Tester);
    EXPECT_EQ(response.Name, "77");
    EXPECT_EQ(response.Needed, Update::LAST);
    // A zero that was sent is a value, so the optional must be filled and not left empty.
    EXPECT_EQ(response.Time, 0);
    EXPECT_TRUE(response.Stuck && response.Stuck->empty());
    EXPECT_EQ(response.Shared->Sign, '+');
    EXPECT_EQ(response.Shared->Read, 1);
    // The null between the two objects still counts as an element; dropping it would shift the
    // indexes of those after it.
    ASSERT_EQ(response.Modes.size(), 3u);
    EXPECT_EQ(response.Modes[2].Interval, 30);
    EXPECT_EQ(response.Flags, (std::vector{true, false}));
    EXPECT_EQ(response.Strips, (std::vector<std::vector<int32_t>>{{1, 2}, {}}));
    // "z" came before "a" in the text; a sorted map would put "a" first.
    EXPECT_EQ(response.Boxes.begin()->first, "z");
    EXPECT_EQ(response.Bets.at(-2), 3);
    // Enumeration keys may be names or numbers in the same object, as "SOFT_UPDATE" and "1" are
    // here.
    EXPECT_EQ(response.Texts.at(Update::SOFT_UPDATE), "five");
    EXPECT_EQ(response.Raw.View().Write(), R"({"any":[1]})");
    EXPECT_EQ(response.Queue.front()["id"].Integer(), 1);

    Response filled;
    filled.Name = "kept";
    filled.Shared = std::make_shared<Mode>(Mode{7, '-'});
    // A second owner of the same Mode shows whether reading fills the existing object or puts a
    // new one in its place. It must be filled: the sign changes to '*' for both owners, and the
    // interval that the JSON leaves out stays 7.
    auto shared = filled.Shared;
    ReadJson(filled, Json::Parse(R"({"cash": 1, "name": null, "shared": {"sign": "*"}})"));
    EXPECT_EQ(filled.Name, "kept");
    EXPECT_EQ(shared->Sign, '*');
    EXPECT_EQ(shared->Interval, 7);
    // Absent keys leave optional members without a value, and Strips with its initial element.
    EXPECT_FALSE(filled.Time || filled.Stuck || filled.Error);
    EXPECT_EQ(filled.Strips.size(), 1u);
}

TEST(JsonFields, AWrongOrMissingMemberRejectsEverything) {
    struct Case {
        std::string_view text, message;
    };
    // A message starts with the path to the wrong value, through keys and indexes, as in
    // boxes.a[1].sign. For a required member null is the same as absent. The count 3000000000 is a
    // whole number but exceeds the 2147483647 that int32_t can hold.
    for (auto& [text, message] : {
             Case{R"({})", "cash: missing"},
             Case{R"({"cash": null})", "cash: missing"},
             Case{R"([])", "expected an object, found []"},
             Case{R"({"cash": "much"})", "cash: expected a number, found \"much\""},
             Case{R"({"cash": 1, "count": 3000000000})", "count: expected a smaller number, found 3000000000"},
             Case{R"({"cash": 1, "count": 1.5})", "count: expected a whole number, found 1.5"},
             Case{R"({"cash": 1, "name": {}})", "name: expected text, found {}"},
             Case{R"({"cash": 1, "update": "NEVER"})",
                  "update: expected one of NO_UPDATE, FORCE_UPDATE, SOFT_UPDATE, LAST, found \"NEVER\""},
             Case{R"({"cash": 1, "boxes": {"a": [{}, {"sign": "ab"}]}})",
                  "boxes.a[1].sign: expected one character, found \"ab\""},
             Case{R"({"cash": 1, "bets": {"x": 1}})", "bets.x: expected a whole number, found \"x\""},
         })
        try {
            FromJson<Response>(Json::Parse(text));
            // Ends the whole test, so the rows after a wrongly accepted text are not tried.
            FAIL() << text;
        } catch (const JsonError& error) {
            // The message is a string_view, so this compares the characters and not two pointers.
            EXPECT_EQ(error.what(), message);
        }
}

TEST(JsonFields, WritesWithOrWithoutEmptyMembers) {
    Response response;
    response.Cash = 4.99;
    response.Rate = 0.1f;
    response.Needed = Update::SOFT_UPDATE;
    // The initial strip has to go, or it would be written as a member that is not empty.
    response.Strips = {};
    response.Boxes["b"] = {Mode{}};
    // Creates an entry with an empty list. By default that is left out as well, inside the map
    // just as at the top level.
    response.Boxes["a"];
    // Empty texts, lists, maps, optionals and pointers are left out, but 0 and false are written.
    // The rate appears as 0.1 and not with the extra digits that a float shows when widened to a
    // double.
    EXPECT_EQ(ToJson(response).View().Write(), R"({"cash":4.99,"count":0,"rate":0.1,"is_test_user":false,"update":5,)"
                                               R"("boxes":{"b":[{"interval":30,"sign":"."}]}})");
    Json all = ToJson(response, JsonMembers::All);
    // 17 members of Response and one of BaseResponse. Adding a field to either table changes this
    // number.
    EXPECT_EQ(all.View().Count(), 18u);
    EXPECT_TRUE(all["error"].IsNull());
    EXPECT_TRUE(all["stuck"].IsNull());
    EXPECT_EQ(all["bets"].Write(), "{}");
}

namespace Models {

struct Definition {
    // The virtual destructor makes the class polymorphic, which the dynamic_cast in the test below
    // requires.
    virtual ~Definition() = default;
    // Starts at 0 and not empty, so that a null in the JSON, which clears it, can be told from an
    // absent key, which leaves 0.
    std::optional<int> Coins = 0;
};
struct SlotDefinition : Definition {
    std::vector<char> Anchors;
};
// Game has no entry in the table, so reading fills it through the hook alone, and it does not
// appear in the written JSON.
struct GameMode {
    GameType Type = GameType::UNDEFINED;
    std::map<GameType, int> Counts;
    std::shared_ptr<Definition> Game;
    // The class of the definition depends on the type.
    void AfterRead(JsonView json) {
        // Relies on Type having been read already. For other types Game is left as it was.
        if (Type != GameType::SLOT) return;
        auto slot = std::make_shared<SlotDefinition>();
        // Reading into the derived class fills its own members and those of Definition, because
        // its table names that base.
        ReadJson(*slot, json["game_definition"]);
        Game = slot;
    }
};
JSON_FIELDS(Definition, Optional("coins", &Definition::Coins))
JSON_FIELDS_DERIVED(SlotDefinition, Definition, Optional("reel_anchors", &SlotDefinition::Anchors))
JSON_FIELDS(GameMode, Required("type", &GameMode::Type), Optional("counts", &GameMode::Counts))

}

TEST(JsonFields, EnumerationsHaveTextsOfTheirOwnAndRecordsReadWhatTablesCannotSay) {
    auto mode = FromJson<GameMode>(Json::Parse(
        R"({"type": "slot", "counts": {"pick'em": 2}, "game_definition": {"coins": null, "reel_anchors": ["T", "C"]}})"));
    auto& slot = dynamic_cast<SlotDefinition&>(*mode.Game);
    EXPECT_EQ(slot.Anchors, (std::vector{'T', 'C'}));
    EXPECT_EQ(slot.Coins, std::nullopt);
    EXPECT_EQ(SlotDefinition().Coins, 0);
    // The game is missing here although it was read, since the table does not list it.
    EXPECT_EQ(ToJson(mode).View().Write(), R"({"type":"slot","counts":{"pick'em":2}})");
    EXPECT_EQ(FromJson<GameMode>(Json::Parse(R"({"type": 7})")).Type, GameType::PICKEM);
    // The texts given with WIRE_NAMES replace the names in the code: "slot" is accepted and "SLOT"
    // is not. Numbers still work, as the 7 above shows.
    EXPECT_THROW(FromJson<GameMode>(Json::Parse(R"({"type": "SLOT"})")), JsonError);
}

TEST(JsonFields, EveryRecordInsideAModelHasItsOwnTable) {
    // A table may mention a record listed further down, so a forgotten table would otherwise show
    // only in use. Members whose type is no record have a null pointer here and pass.
    for (const RecordInfo* record : RecordInfo::All())
        for (const RecordField& field : record->OwnFields())
            EXPECT_TRUE(!field.type->record || field.type->record->IsDefined()) << record->Name() << "." << field.key;
}

TEST(OrderedMap, KeepsTheOrderOfArrival) {
    OrderedMap<std::string, int> map{{"b", 1}, {"a", 2}, {"c", 3}};
    // This reference must stay valid while "b", which stands before "a", is erased and added
    // again.
    int& value = map["a"];
    // Assigning to a key that exists keeps its place; erasing it and adding it again moves it to
    // the end. The order is therefore a, c, b.
    map["b"] = 4;
    map.erase("b");
    map["b"] = 5;
    auto copy = map;
    // Written after the copy was made: the map shows 6 while the copy keeps 2.
    value = 6;
    std::string order;
    for (auto& [key, number] : map)
        order += key + std::to_string(number);
    EXPECT_EQ(order, "a6c3b5");
    EXPECT_EQ(copy.at("a"), 2);
    EXPECT_FALSE(copy.contains("x"));
    EXPECT_THROW(copy.at("x"), std::out_of_range);
    // Still three entries, so the failed lookups of "x" have added none.
    EXPECT_EQ(std::exchange(copy, {}).size(), 3u);
}
