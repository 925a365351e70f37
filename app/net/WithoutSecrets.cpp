/*
 * Copies a text and puts "..." in place of the values of secret keys. WithoutSecrets goes from
 * colon to colon, reads the key backwards from each, and measures the value with ClosingQuote or
 * EndOfBrackets. It scans instead of parsing, so broken or nested JSON and plain messages work
 * too.
 */
#include "app/net/WithoutSecrets.h"

#include <algorithm>
#include <array>

namespace App {

namespace {

constexpr std::string_view Hidden = "...";
// Compared whole and with case: "token" alone does not match, and each spelling needs its own
// entry.
constexpr std::array<std::string_view, 13> SecretKeys = {
    "auth_token", "authToken",     "fb_token", "apple_token", "password",  "receipt", "generatedKey",
    "email",      "email_address", "genKey",   "bonus_code",  "device_id", "imei"};

// The last letters of the keys above, for a quick refusal before the search. A new key that ends
// in another letter must add it here, or it is never found.
constexpr std::string_view LastLetters = "ndtylsei";

bool IsKeyLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

std::size_t CountSlashesBefore(std::string_view text, std::size_t position) {
    std::size_t count = 0;
    while (count < position && text[position - count - 1] == '\\')
        ++count;
    return count;
}

// The quote that closes the one at `quote`, or the end. In JSON inside a text, quotes stand behind slashes: 1 at the
// first level, 3 at the second...
std::size_t ClosingQuote(std::string_view text, std::size_t quote) {
    // With 1 slash the cycle is 4, so quotes behind 1, 5 or 9 slashes close, while 3 belong to a
    // deeper text. With none, an even count closes.
    const std::size_t slashes = CountSlashesBefore(text, quote), cycle = 2 * (slashes + 1);
    for (std::size_t end = text.find('"', quote + 1); end != text.npos; end = text.find('"', end + 1))
        if (CountSlashesBefore(text, end) % cycle == slashes) return end;
    return text.size();
}

// After the list or object that starts here.
std::size_t EndOfBrackets(std::string_view text, std::size_t start) {
    int depth = 0;
    for (std::size_t i = start; i < text.size(); ++i) {
        // Strings are jumped over, so that brackets inside them do not count.
        if (text[i] == '"')
            i = ClosingQuote(text, i);
        else if (text[i] == '{' || text[i] == '[')
            ++depth;
        else if ((text[i] == '}' || text[i] == ']') && --depth == 0)
            return i + 1;
    }
    return text.size();
}

}

std::string WithoutSecrets(std::string whole) {
    const std::string_view text = whole;
    std::string out;
    std::size_t copied = 0;
    for (std::size_t colon = text.find(':'); colon != text.npos; colon = text.find(':', colon + 1)) {
        // This colon lies inside a value that is already hidden.
        if (colon < copied) continue;
        std::size_t end = colon;
        while (end > copied && (text[end - 1] == '"' || text[end - 1] == '\\' || text[end - 1] == ' '))
            --end;
        if (end == copied || LastLetters.find(text[end - 1]) == LastLetters.npos) continue; // most keys end here
        std::size_t begin = end;
        while (begin > copied && IsKeyLetter(text[begin - 1]))
            --begin;
        if (std::find(SecretKeys.begin(), SecretKeys.end(), text.substr(begin, end - begin)) == SecretKeys.end())
            continue;

        const std::size_t start = text.find_first_not_of(' ', colon + 1);
        // The slashes before a nested quote go with the value. {"password":"abc","x":1} becomes
        // {"password":...,"x":1}.
        const std::size_t value = text.find_first_not_of('\\', start); // see ClosingQuote
        if (value == text.npos) break;
        out.append(text.substr(copied, start - copied)).append(Hidden);
        // Without a quote, slash or space between key and colon, all up to the line's end is
        // hidden.
        if (end == colon) // no JSON, but what a message says of this key
            copied = text.find('\n', value);
        else if (text[value] == '"')
            copied = ClosingQuote(text, value) + 1;
        else if (text[value] == '{' || text[value] == '[')
            copied = EndOfBrackets(text, value);
        else
            copied = text.find_first_of(",}]\n", value);
        // A search that finds no end gives npos, which would make the last substr throw; the rest
        // of the text is hidden instead.
        copied = std::min(copied, text.size());
    }
    if (copied == 0) return whole;
    return out.append(text.substr(copied));
}

}
