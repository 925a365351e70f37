/*
 * Pins down how numbers, times and texts are written for the player, as tables of calls and wanted
 * results. The formatters differ on purpose in the tables: some cut digits off and others round
 * up, and each has its own threshold and suffixes. Cases therefore sit in pairs just below and at
 * a limit, and a change to one formatter should not be copied to another without a look at its
 * rows.
 */
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/core/texts/Utils_Strings.h"

#include <gtest/gtest.h>

using namespace App;

namespace {

struct Shown {
    std::string is, wanted;
};
void Check(std::initializer_list<Shown> cases) {
    for (auto& [is, wanted] : cases)
        EXPECT_EQ(is, wanted);
}

}

TEST(FormattingTest, CoinAmounts) {
    using namespace NumberExtensions;
    // With no suffix after K, larger numbers stay in thousands: 2,500,000 becomes "2500K".
    constexpr std::string_view few[] = {"", "K"};
    // Digits are cut, not rounded: 1,159,999 gives 1.15M, yet an exact 1,160,000 must not slip to
    // 1.15M through floating point. The second argument is the amount from which a number is
    // shortened, compared with its sign: -1,500 lies above -10,000 and becomes "-1.5K", but with
    // the default it stays "-1,500".
    Check({
        {FormatWithCommas(1234.0), "1,234"},
        {FormatWithCommas(1234.5), "1,234.50"},
        {FormatWithCommas(2.0, FormattingOption::ForceDecimals), "2.00"},
        {FormatWithCommas(0.0), "0"},
        {FormatWithCommas(1'234'567), "1,234,567"},
        {FormatWithThousandsSuffix(999), "999"},
        {FormatWithThousandsSuffix(999.5, 100), "999.5"},
        {FormatWithThousandsSuffix(1'234'567), "1.23M"},
        {FormatWithThousandsSuffix(1'159'999), "1.15M"},
        {FormatWithThousandsSuffix(1'160'000), "1.16M"},
        {FormatWithThousandsSuffix(2'000'000), "2M"},
        {FormatWithThousandsSuffix(999'999), "999.99K"},
        {FormatWithThousandsSuffix(9'999, 10'000), "9,999"},
        {FormatWithThousandsSuffix(1.5e15), "1.5Qa"},
        {FormatWithThousandsSuffix(2.5e20), "250Qi"},
        {FormatWithThousandsSuffix(2'500'000, 1000, few), "2500K"},
        {FormatWithThousandsSuffix(-1500, -10'000), "-1.5K"},
        {FormatWithThousandsSuffix(-1500), "-1,500"},
    });
}

TEST(FormattingTest, ShortNumbers) {
    using namespace OV_NumberToStringUtils;
    using namespace Utils_SeparateThousands;
    // The last argument lifts numbers that are just short of a limit: 99,999 + 1 reaches 100,000
    // and shows as 100K, while 99,998 stays as it is. The type counts as well: 2e12 as a float
    // gives "2,000B", as an integer "2T".
    auto mission = [](float value) { return ShortenThousands(value, 1e5, 1e6, 1e9, 1e12, 1); };
    auto points = [](int64_t value) { return ShortenThousands(value, 1e3, 1e6, 1e9, 1e12, 1); };
    // ToRoundedStringFormat rounds 999,999 up to 1M, whereas ShortFormRounded, despite its name,
    // cuts it to 999K and 1,999 to 1.9K.
    Check({
        {ToRoundedStringFormat(999, 1000), "999"},
        {ToRoundedStringFormat(1000, 1000), "1K"},
        {ToRoundedStringFormat(9'999, 10'000), "9,999"},
        {ToRoundedStringFormat(9'999, 10'000, true), "9999"},
        {ToRoundedStringFormat(1'500, 0), "1.5K"},
        {ToRoundedStringFormat(999'999, 0), "1M"},
        {ToRoundedStringFormat(999'999'999'999'999, 0), "1Q"},
        {ToRoundedStringFormat(1'000'000'000'000'000, 0), "1Q"},
        {ToRoundedStringFormat(1'230, 0, true), "1.2K"},
        {ToRoundedStringFormat(12'350, 0, true), "12K"},
        {ToRoundedStringFormat(123'456, 0, true), "123K"},
        {ToRoundedStringFormat(1'234'567'000'000'000'000, 0, true), "1,234Q"},

        {SeparateThousands(1234), "1,234"},
        {SeparateThousands(1234.5), "1,234.5"},
        {SeparateThousands(0.05), "0.05"},

        {mission(99'998), "99,998"},
        {mission(99'999), "100K"},
        {mission(1'234'567), "1.23M"},
        {mission(2e12f), "2,000B"},
        {points(998), "998"},
        {points(999), "1K"},
        {points(2'000'000'000'000), "2T"},

        {ShortFormRounded(999), "999"},
        {ShortFormRounded(1000), "1.0K"},
        {ShortFormRounded(1999), "1.9K"},
        {ShortFormRounded(10'000), "10K"},
        {ShortFormRounded(999'999), "999K"},
        {ShortFormRounded(1'234'567), "1.2M"},
        {ShortFormRounded(99'999, 100'000), "99999"},
        {ShortFormRounded(std::numeric_limits<int64_t>::max()), "9.2P"},
    });
    // Only a value within 1 of the round number moves: 9,999 does, but 99,998 is 2 short of
    // 100,000.
    EXPECT_EQ(RoundFromValueBy(9'999, 10'000, 1), 10'000);
    EXPECT_EQ(RoundFromValueBy(999, 10'000, 1), 999);
    EXPECT_EQ(RoundFromValueBy(99'998, 10'000, 1), 99'998);
}

TEST(FormattingTest, TimeLeft) {
    auto countdown = [](double seconds) {
        return OV_NumberToStringUtils::ParseTimerCountDownToText(seconds, "ENDS IN: ", "0.55");
    };
    // 3,725 seconds are 1 hour, 2 minutes and 5 seconds. Parts of a second are dropped, so
    // 86,399.9 is still a clock time; from 86,400 on, days are shown. Time that has run out stays
    // at zero. Only the clock form gets the fixed letter width.
    Check({
        {Utils_TimeFormatting::ToDaytime(3'725), "01:02:05"},
        {Utils_TimeFormatting::ToDaytime(86'399.9), "23:59:59"},
        {Utils_TimeFormatting::ToDaytime(86'400), "1 DAY"},
        {Utils_TimeFormatting::ToDaytime(-3), "00:00:00"},
        {countdown(86'400), "ENDS IN: 1 DAY"},
        {countdown(172'800), "ENDS IN: 2 DAYS"},
        {countdown(59), "ENDS IN: <mspace=0.55em>00:00:59</mspace>"},
    });
}

TEST(FormattingTest, WhatATextIsMadeOf) {
    using namespace Utils_Strings;
    // The two checks disagree about an empty text: it is not made of digits, but passes as
    // hexadecimal. The first entry names its type so that the others can be plain braces.
    for (auto& [text, isDigits, isHexadecimal] :
         {std::tuple{"", false, true}, {"0129", true, true}, {"0aF9", false, true}, {"0x1", false, false}}) {
        EXPECT_EQ(isStringContainsOnlyAllowedChars(text, "0123456789"), isDigits) << text;
        EXPECT_EQ(isHex(text), isHexadecimal) << text;
    }
}
