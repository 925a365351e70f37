// The hash that tells a bundle's files apart and shows whether one arrived whole: SHA-256 in lower-case hexadecimal.
#pragma once

#include <openssl/sha.h>

#include <array>
#include <cstddef>
#include <span>
#include <string>

namespace Runtime {

inline std::string HashOf(std::span<const std::byte> bytes) {
    std::array<unsigned char, SHA256_DIGEST_LENGTH> digest;
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest.data());
    std::string text;
    for (unsigned char byte : digest)
        for (int digit : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[digit];
    return text;
}
inline std::string HashOf(std::string_view text) {
    return HashOf(std::as_bytes(std::span(text)));
}

}
