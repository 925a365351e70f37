// What a text is made of.
#pragma once

#include <algorithm>
#include <string>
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

// The JSON as the only member of a new object; as it is without a name.
inline std::string AddPropertyNameToJson(std::string_view json, std::string_view name) {
    return name.empty() ? std::string(json) : "{\"" + std::string(name) + "\":" + std::string(json) + "}";
}

inline bool isHex(std::string_view text) {
    return text.find_first_not_of("0123456789ABCDEFabcdef") == text.npos;
}

inline bool IsWebAddress(std::string_view text) {
    return text.starts_with("http://") || text.starts_with("https://");
}

}
