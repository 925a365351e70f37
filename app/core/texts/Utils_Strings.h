// What a text is made of.
#pragma once

#include <string_view>

namespace App::Utils_Strings {

inline bool isStringContainsOnlyAllowedChars(std::string_view text, std::string_view allowed) { // and not empty
    return !text.empty() && text.find_first_not_of(allowed) == text.npos;
}

inline bool isHex(std::string_view text) {
    return text.find_first_not_of("0123456789ABCDEFabcdef") == text.npos;
}

}
