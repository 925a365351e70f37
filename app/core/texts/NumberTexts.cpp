/*
 * Turns amounts into short texts with a letter for their size, and seconds into countdowns.
 * ToRoundedStringFormat and Shorten divide as doubles and round to two decimals through
 * WithFewDecimals, while ShortFormRounded divides integers and cuts. Countdowns show whole days
 * from one day on, and hours, minutes and seconds below that.
 */
#include "app/core/texts/NumberTexts.h"

#include "app/core/shortcuts/Saturating.h"
#include "runtime/data/Format.h"

#include <algorithm>

namespace App {

using namespace Runtime;

namespace {

constexpr double Day = 86'400;
constexpr double LargestRounded = 1e12;

struct Unit {
    double size;
    std::string_view letter;
};

// Two decimals at most, "1.50" as "1.5".
std::string WithFewDecimals(double value) {
    std::string text = FormatNumber(value, "N2");
    if (text.ends_with(".00"))
        text.resize(text.size() - 3);
    else if (text.ends_with('0'))
        text.pop_back();
    return text;
}

}

std::string OV_NumberToStringUtils::ToRoundedStringFormat(int64_t number, int64_t threshold, bool shortForm) {
    static constexpr Unit Units[] = {{1e3, "K"}, {1e6, "M"}, {1e9, "B"}, {1e12, "T"}, {1e15, "Q"}};

    if (number < threshold && shortForm) return std::to_string(number);
    if (number < threshold || number < 1000) return FormatNumber(number, "N0");
    // The search leaves out the last unit, which is then what it returns when no other fits, so
    // the pointer can be read in any case.
    auto* unit = std::find_if(std::begin(Units), std::end(Units) - 1,
                              [&](const Unit& each) { return double(number) < each.size * 1000; });
    std::string text = WithFewDecimals(double(number) / unit->size);
    // 999,999 divided by 1,000 rounds to "1,000", which becomes "1M" instead of "1,000K". The last
    // unit has no next one and keeps its number.
    if (text == "1,000" && unit + 1 != std::end(Units)) return "1" + std::string(unit[1].letter);
    if (shortForm) {
        // Keeps three characters, or the whole part if that is longer: "1.23" becomes "1.2", and
        // "12.34" becomes "12." and then loses its point.
        text.resize(std::min(text.size(), std::max<std::size_t>(3, std::min(text.find('.'), text.size()))));
        if (text.ends_with('.')) text.pop_back();
    }
    return text + std::string(unit->letter);
}

std::string OV_NumberToStringUtils::ParseTimerCountDownToText(double seconds, std::string_view prefix,
                                                              std::string_view monospaceWidth) {
    if (seconds >= Day) return std::string(prefix) + Utils_TimeFormatting::ToDaytime(seconds);
    return FormatText("{0}<mspace={1}em>{2}</mspace>", prefix, monospaceWidth,
                      Utils_TimeFormatting::ToHours(Saturating::Whole(seconds)));
}

std::string Utils_SeparateThousands::SeparateThousands(double value) {
    return WithFewDecimals(value);
}

double Utils_SeparateThousands::RoundFromValueBy(double value, double threshold, double amount) {
    // Lifts a value that is just short of a power of ten: with a threshold of 10,000 and an amount
    // of 1, 9,999.5 becomes 10,000.
    for (double power = 1e3; power <= LargestRounded; power *= 10)
        if (threshold <= power && power - amount <= value && value < power) return power;
    return value;
}

std::string Utils_SeparateThousands::Shorten(double value, double k, double m, double b, double t, double round) {
    constexpr double LeastRounded = 10'000;
    const struct {
        Unit unit;
        // A caller's limit can delay a letter but not bring it below its unit's size: with k at
        // 50,000, 20,000 stays "20,000". The limits for K and M stop at the next unit's size.
        double from;
    } steps[] = {{{1e12, "T"}, std::max(t, 1e12)},
                 {{1e9, "B"}, std::max(b, 1e9)},
                 {{1e6, "M"}, std::clamp(m, 1e6, 1e9)},
                 {{1e3, "K"}, std::clamp(k, 1e3, 1e6)}};
    for (auto& [unit, from] : steps)
        if (value >= from - round)
            return SeparateThousands(RoundFromValueBy(value / unit.size, LeastRounded, round)) +
                   std::string(unit.letter);
    return SeparateThousands(RoundFromValueBy(value, LeastRounded, round));
}

std::string Utils_SeparateThousands::ShortFormRounded(int64_t value, int64_t threshold) {
    if (value < std::max<int64_t>(threshold, 1000)) return std::to_string(value);
    const char* letter = "KMBTQPS";
    // The check above leaves at least 1,000, so K is the least letter. The greatest int64_t is
    // divided five times here, which ends at P, inside the string.
    for (; value > 999'999; value /= 1000)
        ++letter;
    // 1,290,000 arrives as 1,290 with M, giving 1 and 2, so "1.2M". From 10 on the tenth is
    // dropped: 12,900 is "12K".
    const int64_t whole = value / 1000, tenth = value % 1000 / 100;
    return whole >= 10 ? FormatText("{0}{1}", whole, *letter) : FormatText("{0}.{1}{2}", whole, tenth, *letter);
}

std::string Utils_TimeFormatting::ToHours(int64_t seconds) {
    seconds = std::max<int64_t>(seconds, 0);
    // Hours are not wrapped at a day: 90,061 seconds give "25:01:01".
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

std::string Utils_TimeFormatting::ToDaytime(double seconds) {
    if (seconds < Day) return ToHours(Saturating::Whole(seconds));
    // Part of a day is cut, so a day and a half is "1 DAY".
    const auto days = Saturating::Whole(seconds / Day);
    return fmt::format("{}{}", days, days == 1 ? " DAY" : " DAYS");
}

}
