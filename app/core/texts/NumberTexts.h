// Short forms of numbers for missions, wheels, offers and old labels. Coin amounts use NumberExtensions.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

namespace App {

namespace OV_NumberToStringUtils {

// "12.35M", rounded; the short form has at most three characters before the letter: "12M". Below the threshold the
// number itself, in short form without commas.
std::string ToRoundedStringFormat(int64_t number, int64_t threshold, bool shortForm = false);
// "ENDS IN: 2 DAYS", or the hours, minutes and seconds, each digit as wide as the others.
std::string ParseTimerCountDownToText(double seconds, std::string_view prefix, std::string_view monospaceWidth);

}

namespace Utils_SeparateThousands {

std::string SeparateThousands(double value); // "1,234.5"
// A value that lies less than `amount` below 1,000, 10,000, 100,000... becomes that.
double RoundFromValueBy(double value, double threshold, double amount);

std::string Shorten(double value, double k, double m, double b, double t, double round);
// "1.23M" from the threshold of each letter on, which `round` lowers a little. Decimals stop at B.
template <class T>
std::string ShortenThousands(T value, double k, double m, double b, double t, double round) {
    constexpr double Never = 1e300;
    return Shorten(double(value), k, m, b, std::is_floating_point_v<T> ? Never : t, round);
}

// "1.2K", "12K": cut. Below the threshold the plain digits.
std::string ShortFormRounded(int64_t value, int64_t threshold = 1000);

}

namespace Utils_TimeFormatting {

std::string ToHours(int64_t seconds);  // "01:02:05", also beyond a day: "49:30:15"
std::string ToDaytime(double seconds); // the same; from a day on the days alone: "2 DAYS"

}

}
