/*
 * Covers number shortening, the filling of placeholders and the handling of broken input. The text
 * table is set through a static call in the fixture's constructor, and the manager instance then
 * answers from it.
 */
#include "engine/core/loading/LocalizationManager.h"

#include "tests/Fixture.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;

TEST(Localization, CutsLargeNumbersShort) {
    struct Case {
        int64_t value, least;
        std::string_view shown;
    };
    // Digits are cut, not rounded: 999'999 gives 999.99K and never 1000K, and trailing zeros
    // vanish, so 1'500'000 is 1.5M. A value below `least`, such as 9999 against 10000, is written
    // in full.
    for (auto& [value, least, shown] :
         {Case{0, 0, "0"}, Case{999, 0, "999"}, Case{1234, 0, "1.23K"}, Case{999'999, 0, "999.99K"},
          Case{1'000'000, 0, "1M"}, Case{1'500'000, 0, "1.5M"}, Case{12'345'678, 0, "12.34M"},
          Case{9999, 10000, "9999"}, Case{std::numeric_limits<int64_t>::max(), 0, "9.22Qi"}})
        EXPECT_EQ(LocalizationManager::BigLongToString(value, least), shown);
}

class LocalizationTest : public WorldTest {
protected:
    LocalizationTest() {
        // The last two texts are faulty on purpose: one asks for an argument that is not passed,
        // the other never closes its brace.
        LocalizationManager::SetLocalizationData(Culture::Invariant(), "en", R"({
            "PLAIN": "{0} as it stands", "WON": "You won {0}!", "WHO": "{0} won {1}", "TWICE": "{0} of {1}, {2}",
            "TURNED": "{1} for {0}", "BROKEN": "{0} and {7}", "OPEN": "{0"})");
    }
    LocalizationManager& texts = SceneObject::Create("engine").Add<LocalizationManager>();
    Log::Capture log;
};

TEST_F(LocalizationTest, FillsTextsAndShortensTheirNumbers) {
    struct Case {
        std::string id;
        std::vector<FormatValue> arguments;
        SDF::ShortenedNumberText shortened;
        std::string_view text;
    };
    // Positions to shorten count from 1 while placeholders count from 0: {2} shortens the argument
    // of {1}. They follow the argument, not its place in the text, as "TURNED" shows. Without
    // arguments the text is returned unformatted. Shortening a word such as "Ann" is an error, and
    // an unknown id gets its own marker.
    for (auto& [id, arguments, shortened, text] : std::vector<Case>{
             {"PLAIN", {}, {}, "{0} as it stands"},
             {"WON", {1'500'000}, {"", {1}, 1000}, "You won 1.5M!"},
             {"WON", {1'500'000}, {"", {1}, 2'000'000}, "You won 1500000!"},
             {"WHO", {"Ann", 25000}, {"", {2}, 0}, "Ann won 25K"},
             {"TWICE", {25000, 70000, "well"}, {"", {1, 2}, 0}, "25K of 70K, well"},
             {"TURNED", {25000, 70000}, {"", {1}, 0}, "70000 for 25K"},
             {"WON", {"Ann"}, {"", {1}, 0}, "<ERROR WON>"},
             {"BROKEN", {1}, {}, "<ERROR BROKEN>"},
             {"OPEN", {1}, {}, "<ERROR OPEN>"},
             {"NONE", {1}, {}, "<XXX NONE>"},
         })
        EXPECT_EQ(texts.GetLocalizedString(id, arguments, &shortened), text);
}

TEST_F(LocalizationTest, KeepsItsTableWhenANewOneIsBroken) {
    // The JSON breaks off after the key. The failure is logged and the table set by the
    // constructor goes on answering.
    LocalizationManager::SetLocalizationData(Culture::Invariant(), "de", R"({"PLAIN": )");
    EXPECT_TRUE(log.Has("Failed to parse localization JSON for language de"));
    EXPECT_EQ(texts.GetLocalizedString("PLAIN"), "{0} as it stands");
}
