// What players read, where a number is put into it.
#pragma once

#include <fmt/format.h>

#include <cstdint>
#include <string>
#include <string_view>

namespace Server {

// "{}" becomes the number: "Spin 1,000 times", "Win 250K coins". What ends with its plural ends with "time" for 1.
inline std::string WithNumber(std::string_view text, int64_t number) {
    std::string told(text);
    const auto at = told.find("{}");
    if (at == told.npos) return told;
    if (number == 1 && told.ends_with('s')) told.pop_back();
    return told.replace(at, 2,
                        number >= 1'000'000 ? fmt::format("{:g}M", double(number) / 1e6)
                        : number >= 10'000  ? fmt::format("{:g}K", double(number) / 1e3)
                        : number >= 1000    ? fmt::format("{},{:03}", number / 1000, number % 1000)
                                            : std::to_string(number));
}

}
