// Numbers and time spans as players read them. The formats come from data at run time: "N0", "#,##0.00", "hh\:mm\:ss",
// "Win {0:N0} of {1}".
#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace Runtime {

// How a language writes numbers.
struct Culture {
    std::string group = ",", decimal = ".";

    static const Culture& Invariant();
    static const Culture& Device();
};

using TimeSpan = std::chrono::duration<double>; // seconds

// What a format can show. A float shows the digits that it was written with.
class FormatValue {
public:
    FormatValue(bool flag) : _value(flag ? "True" : "False") {}
    FormatValue(char character) : _value(std::string(1, character)) {}
    FormatValue(const char* text) : _value(text) {}
    FormatValue(std::string_view text) : _value(std::string(text)) {}
    FormatValue(const std::string& text) : _value(text) {}
    FormatValue(float number);
    FormatValue(double number) : _value(number) {}
    template <class T>
        requires std::is_integral_v<T>
    FormatValue(T number) : _value(int64_t(number)) {}
    template <class R, class P>
    FormatValue(std::chrono::duration<R, P> span) : _value(TimeSpan(span)) {}

    // Standard formats: N, F, D, P, X with a number of digits. Others are patterns of '#', '0', ',' and '.', with other
    // characters as they stand. Without one, numbers show their shortest digits. Halves round to the even neighbour.
    // Spans of time: "hh\:mm\:ss", "d\d\:h\h\:m\m". Hours are those of the day; without a format "1.02:03:04".
    std::string Format(std::string_view format = {}, const Culture& culture = Culture::Invariant()) const;

private:
    std::variant<std::string, int64_t, double, TimeSpan> _value;
};

// "N0", "#,##0", "D2"...
inline std::string FormatNumber(FormatValue number, std::string_view format = {},
                                const Culture& culture = Culture::Invariant()) {
    return number.Format(format, culture);
}

// Fills "{0}", "{1:N0}" and "{0,8}" (at least so wide; negative: text to the left); "{{" is a brace. Such text comes
// from servers and translators: a place that names no value stays as it is written.
std::string FillText(std::string_view text, std::span<const FormatValue> values,
                     const Culture& culture = Culture::Invariant());
template <class... A>
std::string FormatText(std::string_view text, const A&... values) {
    const FormatValue all[] = {FormatValue(values)..., FormatValue("")};
    return FillText(text, std::span(all, sizeof...(A)));
}
template <class... A>
std::string FormatTextIn(const Culture& culture, std::string_view text, const A&... values) {
    const FormatValue all[] = {FormatValue(values)..., FormatValue("")};
    return FillText(text, std::span(all, sizeof...(A)), culture);
}

}
