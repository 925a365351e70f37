// For names from the server and from configuration, whose letters are ASCII.
#pragma once

#include <string>
#include <string_view>

namespace App {

inline std::string LowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
    return lower;
}

inline bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return LowerCase(a) == LowerCase(b);
}

}
