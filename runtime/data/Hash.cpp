/*
 * Writes the SHA-256 digest of the bytes as 64 hexadecimal digits, the high half of each byte
 * first; empty input has a digest too.
 */
#include "runtime/data/Hash.h"

#include <openssl/sha.h>

#include <array>

namespace Runtime {

std::string HashOf(std::span<const std::byte> bytes) {
    std::array<unsigned char, SHA256_DIGEST_LENGTH> digest;
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest.data());
    std::string text;
    for (unsigned char byte : digest)
        for (int digit : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[digit];
    return text;
}

}
