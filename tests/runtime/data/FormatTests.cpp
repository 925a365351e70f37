/*
 * Checks the text that numbers and time spans become under a format, and how such texts fill
 * numbered places in a longer one. Two tests walk tables of value, format and expected text, and
 * name the format when a row fails. The last test hands whole and broken patterns to FormatText.
 */
#include "runtime/data/Format.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace std::chrono_literals;

TEST(Format, Numbers) {
    struct Case {
        FormatValue number;
        std::string_view format, shown;
    };
    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4. A negative number that
    // rounds to zero loses its sign. 9007199254740993 is 2^53 + 1, which a double cannot hold, so
    // that row fails if integers pass through floating point.
    for (auto& [number, format, shown] : {
             Case{1234567, "N0", "1,234,567"},
             Case{1234, "n", "1,234.00"},
             Case{-1234.5, "n", "-1,234.50"},
             Case{4.99, "N2", "4.99"},
             Case{int64_t(9007199254740993), "#,##0", "9,007,199,254,740,993"},
             Case{0, "#,##0", "0"},
             Case{1234.5, "#,##0.00", "1,234.50"},
             Case{-1234.5, "$#,##0", "-$1,234"},
             Case{0.5, "0.##", "0.5"},
             Case{12.0, "0.##", "12"},
             Case{0.25, "#.##", ".25"},
             Case{2.5, ",0.##", "2.5"},
             Case{2.5, "0", "2"},
             Case{3.5, "N0", "4"},
             Case{-0.2, "N0", "0"},
             Case{7, "D2", "07"},
             Case{123, "D2", "123"},
             Case{7, "000", "007"},
             Case{0.256, "0.0%", "25.6%"},
             Case{255, "X4", "00FF"},
             Case{3.0, "", "3"},
             Case{0.1f, "", "0.1"},
             Case{1e15, "", "1000000000000000"},
             Case{5, "'about' 0 \\0", "about 5 0"},
             Case{1.5, "N999999999", "1.500000000000000000000000000000"},
             Case{std::nan(""), "N0", "NaN"},
         })
        EXPECT_EQ(number.Format(format), shown) << format;
    // The first text of the culture groups the digits, the second marks the decimals.
    EXPECT_EQ(FormatNumber(1234567.5, "N1", Culture{".", ","}), "1.234.567,5");
}

TEST(Format, TimeSpans) {
    struct Case {
        TimeSpan span;
        std::string_view format, shown;
    };
    // With a format, hh holds just the hours within the day, so 26h shows 02 and the day is lost
    // unless d is asked for. The empty format keeps it, as 1.02:00:00.
    for (auto& [span, format, shown] : {
             Case{3725s, "hh\\:mm\\:ss", "01:02:05"},
             Case{29h + 3min, "d\\d\\:h\\h\\:m\\m", "1d:5h:3m"},
             Case{26h, "hh\\:mm\\:ss", "02:00:00"},
             Case{1500ms, "s\\.f", "1.5"},
             Case{26h, "", "1.02:00:00"},
             Case{-5s, "", "-00:00:05"},
         })
        EXPECT_EQ(FormatValue(span).Format(format), shown) << format;
}

TEST(Format, FillsText) {
    EXPECT_EQ(FormatText("COME BACK IN {0:hh\\:mm\\:ss}!", 90s), "COME BACK IN 00:01:30!");
    EXPECT_EQ(FormatText("{1}/{0:N0} {{x}}", 5000, "a"), "a/5,000 {x}");
    // A positive width pads on the left, a negative one on the right. It counts characters, not
    // bytes: "é" takes two bytes in UTF-8 but still gets two spaces to fill three places.
    EXPECT_EQ(FormatText("[{0,4}|{0,-4}|{1,3}]", 12, "é"), "[  12|12  |  é]");
    // A pattern with one bad place comes back whole and unchanged, without an exception.
    for (std::string_view broken : {"{", "}", "{0", "{5}", "{x}", "{-1}", "{0,99999999}", "{0 }", "a } b {"})
        EXPECT_EQ(FormatText(broken, 1), broken);
}
