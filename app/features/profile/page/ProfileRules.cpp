/*
 * Decides which names and mail addresses a player may enter, and compares texts whatever their
 * letter case. The checks read UTF-8 byte by byte, not letter by letter, so an accented letter
 * counts as two. A name is valid when RefusedSign finds nothing in it; an address is cut at its
 * last @, and each side goes to helpers of its own. Nothing is stored between calls.
 */
#include "app/features/profile/page/ProfileRules.h"

#include "app/core/texts/LetterCase.h"

#include <algorithm>

namespace App::ProfileRules {

namespace {

constexpr char AccentedLead = '\xC3'; // in UTF-8, of U+00C0 to U+00FF

bool IsAmong(char c, std::string_view signs) {
    return signs.find(c) != signs.npos;
}
bool IsSmall(char c) {
    return c >= 'a' && c <= 'z';
}
bool IsSmallOrDigit(char c) {
    return IsSmall(c) || (c >= '0' && c <= '9');
}
bool IsLetterOrDigit(char c) {
    return IsSmallOrDigit(c) || (c >= 'A' && c <= 'Z');
}

// A backslash takes the next byte with it, and that byte must be a quote, a carriage return or a
// backslash; these three may not stand alone. So "a\"b" passes, "a\b" does not, and neither does
// "a\", whose backslash has nothing left to escape.
bool IsQuoted(std::string_view text) {
    if (text.size() < 2 || text.front() != '"' || text.back() != '"') return false;
    const std::string_view inner = text.substr(1, text.size() - 2);
    for (std::size_t i = 0; i < inner.size(); ++i) {
        const bool isEscape = inner[i] == '\\';
        if (isEscape && ++i == inner.size()) return false;
        if (IsAmong(inner[i], "\"\r\\") != isEscape) return false;
    }
    return true;
}

bool IsDotted(std::string_view text) {
    return !text.starts_with('.') && !text.ends_with('.') && text.find("..") == text.npos &&
           std::ranges::all_of(text, [](char c) { return IsSmallOrDigit(c) || IsAmong(c, "-!#$%&'*+/=?^_`{|}~."); });
}

// The first and last byte must be a small letter or a digit. Between them capitals pass too, as
// does any byte with its top bit set, which lets in letters beyond ASCII.
bool IsHost(std::string_view text) {
    return text.size() >= 2 && IsSmallOrDigit(text.front()) && IsSmallOrDigit(text.back()) &&
           std::ranges::all_of(text, [](char c) { return IsLetterOrDigit(c) || IsAmong(c, "_.-") || (c & 0x80); });
}

bool IsEnding(std::string_view text) {
    return text.size() >= 2 && IsSmall(text.front()) && IsSmall(text.back()) &&
           std::ranges::all_of(text, [](char c) { return IsSmall(c) || c == '.'; });
}

// Without the sign this gives the whole text, while Behind gives an empty one.
std::string_view Before(std::string_view text, char sign) {
    return text.substr(0, text.find(sign));
}
std::string_view Behind(std::string_view text, char sign) {
    return IsAmong(sign, text) ? text.substr(text.find(sign) + 1) : "";
}

std::string Small(std::string_view text) {
    // The second byte of a capital from U+00C0 to U+00DE lies 0x20 below that of its small letter:
    // É is C3 89 and é is C3 A9. 0x97 is the multiplication sign, which has no small form.
    constexpr int First = 0x80, Times = 0x97, Last = 0x9E, ToSmall = 0x20;
    std::string small = LowerCase(text);
    for (std::size_t i = 1; i < small.size(); ++i)
        if (const int c = uint8_t(small[i]); small[i - 1] == AccentedLead && c >= First && c <= Last && c != Times)
            small[i] = char(c + ToSmall);
    return small;
}

}

std::string_view RefusedSign(std::string_view name) {
    for (std::size_t i = 0; i < name.size(); ++i) {
        // The lead byte and the one behind it pass as a pair; a lead byte that ends the name is
        // refused.
        if (name[i] == AccentedLead && i + 1 < name.size()) {
            ++i;
        } else if (!IsLetterOrDigit(name[i]) && !IsAmong(name[i], "._-!@#$%^&~= ")) {
            // Takes the continuation bytes along, so that the caller can show a whole sign: for €
            // it gets E2 82 AC, not a broken first byte. The result is a view into the name and
            // lives no longer than it.
            std::size_t end = i + 1;
            while (end < name.size() && (name[end] & 0xC0) == 0x80)
                ++end;
            return name.substr(i, end - i);
        }
    }
    return {};
}

bool IsValidName(std::string_view name) {
    return !name.empty() && RefusedSign(name).empty();
}

bool IsValidMail(std::string_view address) {
    // The last @ is the border, since a quoted user may hold others.
    const std::size_t at = address.rfind('@');
    if (at == address.npos) return false;
    const std::string_view user = address.substr(0, at), domain = address.substr(at + 1);
    if (!IsQuoted(user) && !IsDotted(user)) return false;
    // Host and ending may both contain dots, so each dot is tried as the border. In mail.site2.com
    // the first leaves "site2.com", refused for its digit; the second leaves "mail.site2" and
    // "com", which pass.
    for (std::size_t dot = domain.find('.'); dot != domain.npos; dot = domain.find('.', dot + 1))
        if (IsHost(domain.substr(0, dot)) && IsEnding(domain.substr(dot + 1))) return true;
    return false;
}

bool IsMailWorthSending(std::string_view address) {
    const std::string_view domain = Before(Behind(address, '@'), '@');
    return Before(address, '@').size() >= 3 && Before(domain, '.').size() >= 3 &&
           Before(Behind(domain, '.'), '.').size() >= 2;
}

bool IsSameText(std::string_view a, std::string_view b) {
    return Small(a) == Small(b);
}

}
