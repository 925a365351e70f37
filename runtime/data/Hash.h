// SHA-256 in lower-case hexadecimal: it tells files apart, shows whether one arrived whole, and stands for secrets.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace Runtime {

std::string HashOf(std::span<const std::byte> bytes);
inline std::string HashOf(std::string_view text) {
    return HashOf(std::as_bytes(std::span(text)));
}

}
