// The hash that tells a bundle's files apart and shows whether one arrived whole: SHA-256 in lower-case hexadecimal.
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
