/*
 * Checks the JSON tree: parsing text, writing it back, looking values up with a fallback, and
 * changing or merging trees. Most tests go from text to tree and compare the text written from it,
 * so a failure may lie in the reader or the writer. The last test covers JsonDocument, whose
 * values have to be copied into a Json to outlive it.
 */
#include "runtime/data/Json.h"

#include <gtest/gtest.h>

#include <random>

using namespace Runtime;

TEST(Json, WritesWhatItReads) {
    struct Case {
        std::string_view what, text, written;
    };
    for (auto& [what, text, written] : {
             Case{"decimals without an exponent", "[4.99, 5.0, 1e3, 0.1, -0.5]", "[4.99,5.0,1000.0,0.1,-0.5]"},
             Case{"the ends of 64 bits", "[9223372036854775807,-9223372036854775808]",
                  "[9223372036854775807,-9223372036854775808]"},
             Case{"members in the document's order", R"({"z":1,"a":{"y":null,"b":true}})",
                  R"({"z":1,"a":{"y":null,"b":true}})"},
             Case{"escapes", R"("a\"\\\n\u0001\u00e9/")", "\"a\\\"\\\\\\n\\u0001\xC3\xA9/\""},
             Case{"a byte order mark", "\xEF\xBB\xBF{ }", "{}"},
             Case{"white space around", " \n[ ]\n ", "[]"},
         })
        EXPECT_EQ(Json::Parse(text).View().Write(), written) << what;
}

TEST(Json, KeepsEveryDecimalExactly) {
    // The fixed seed gives the same 20,000 numbers in each run, so a failure can be repeated.
    std::mt19937_64 random(7);
    for (int i = 0; i < 20'000; ++i) {
        // Amounts from 0 to 999,999,999.99 with two decimals. The comparison is exact: the written
        // text needs enough digits to lead back to the same double.
        double balance = double(random() % 100'000'000'000) / 100;
        EXPECT_EQ(Json::Parse(Json::Of(balance).View().Write()).View().Number(), balance);
    }
}

TEST(Json, RejectsBrokenTextWithItsPlace) {
    for (std::string_view text : {"", "{", "{\"a\":}", "[1,]", "{} x", "\"\xFF\"", "nul", "01", "{\"a\":1", "[1e999]"})
        EXPECT_THROW(Json::Parse(text), JsonError) << text;
    // The depth of nesting is limited: 200 levels must pass and 300 must fail with an ordinary
    // error.
    EXPECT_THROW(Json::Parse(std::string(300, '[') + std::string(300, ']')), JsonError);
    EXPECT_NO_THROW(Json::Parse(std::string(200, '[') + std::string(200, ']')));

    EXPECT_THROW(Json::Parse("[1] // one"), JsonError);
    // Comments are accepted when the second argument is true, and are an error without it, as the
    // line above shows.
    EXPECT_EQ(Json::Parse("/* all */ [1, // one\n 2] // end", true).View().Count(), 2u);
    try {
        Json::Parse("{\n  \"a\": 1,\n  oops\n}");
        FAIL();
    } catch (const JsonError& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("line 3, column ")) << error.what();
    }
}

TEST(Json, ReadsNumbersFromTextAndWholeDecimals) {
    Json json =
        Json::Parse(R"({"a": "12", "b": 5.0, "c": "4.5", "d": 5.5, "e": "x", "f": 1e30, "A": 1, "dup": 1, "dup": 2})");
    // The argument is the fallback. Text holding a number and whole decimals convert, but 5.5 is
    // not rounded and 1e30 does not fit 64 bits, so both give -1. Looking inside a missing member
    // is allowed and gives the fallback too. Of equal keys the last one counts.
    EXPECT_EQ(json["a"].Integer(-1), 12);
    EXPECT_EQ(json["b"].Integer(-1), 5);
    EXPECT_EQ(json["c"].Number(-1), 4.5);
    EXPECT_EQ(json["d"].Integer(-1), -1);
    EXPECT_EQ(json["e"].Number(-1), -1);
    EXPECT_EQ(json["f"].Integer(-1), -1);
    EXPECT_EQ(json["missing"]["deeper"].Integer(-1), -1);
    EXPECT_EQ(json["dup"].Integer(), 2);
    EXPECT_EQ(json["A"].Integer(), 1);
}

TEST(Json, ChangesTreesInPlace) {
    Json json = Json::Parse(R"({"a": 1, "b": {"x": 1}, "c": 3})");
    // The copy must be independent: its text below still has "a" and the old "b".
    Json copy = json;
    json.Remove("a");
    // Replacing a value keeps the place of its key, while a new key goes to the end.
    json.Set("b", Json::Of(int64_t(2)));
    json.Set("d", Json::Array());
    EXPECT_EQ(json.View().Write(), R"({"b":2,"c":3,"d":[]})");

    // Merging goes down into objects found on both sides and adds just what is absent: "x" stays 1
    // and "y" arrives. The 3 in "c" is not replaced by an object, and a null counts as a member to
    // add.
    copy.MergeMissing(Json::Parse(R"({"b": {"x": 9, "y": 2}, "c": {"z": 1}, "e": null})"));
    EXPECT_EQ(copy.View().Write(), R"({"a":1,"b":{"x":1,"y":2},"c":3,"e":null})");
    EXPECT_THROW(Json::Of(true).Set("a", {}), JsonError);
}

TEST(Json, WhatIsTakenFromADocumentOutlivesIt) {
    Json kept;
    {
        JsonDocument document(R"({"a": {"b": [1, "a text that needs memory of its own"]}})");
        // Has to copy the text as well, because the document is gone at the end of this block.
        kept = Json(document["a"]);
    }
    EXPECT_EQ(kept.View().Write(), R"({"b":[1,"a text that needs memory of its own"]})");
    EXPECT_THROW(JsonDocument("{"), JsonError);
}
