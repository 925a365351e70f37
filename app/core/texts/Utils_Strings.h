// What a text is made of.
#pragma once

#include <algorithm>
#include <string_view>

namespace App::Utils_Strings {

inline bool isStringContainsOnlyAllowedChars(std::string_view text, std::string_view allowed) { // and not empty
    return !text.empty() && text.find_first_not_of(allowed) == text.npos;
}

inline std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view Spaces = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(Spaces), text.size()));
    return text.substr(0, text.find_last_not_of(Spaces) + 1);
}

inline bool isHex(std::string_view text) {
    return text.find_first_not_of("0123456789ABCDEFabcdef") == text.npos;
}

}
