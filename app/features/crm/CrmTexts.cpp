/*
 * Turns raw server texts into what popups need: display texts, id lists, asset keys, file paths
 * and a check of mail addresses. The functions keep no state, and several rest on Split, whose
 * pieces are views into the caller's text.
 */
#include "app/features/crm/CrmTexts.h"

#include "app/core/texts/NumberTexts.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/ui/images/PictureFiles.h"
#include "runtime/data/Settings.h"

#include <charconv>

namespace App::CrmTexts {

namespace {

// Gives one piece more than there are separators, so the result is never empty: "12,14" gives two,
// "" gives one empty piece. The pieces are valid as long as the text they point into.
std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        pieces.push_back(text.substr(0, end));
    pieces.push_back(text);
    return pieces;
}

std::string_view WithoutLeading(std::string_view text, std::string_view letters) {
    // The min turns "nothing else found" into an empty result; substr would throw on npos.
    return text.substr(std::min(text.find_first_not_of(letters), text.size()));
}

}

std::string TimeLeft(int64_t seconds) {
    // Whole days, rounded down: 950400 seconds are "11 days left", while 863999 are still under
    // ten days and are shown in hours.
    if (const int64_t days = seconds / 86400; days >= 10) return fmt::format("{} days left", days);
    return Utils_TimeFormatting::ToHours(seconds);
}

std::string Footer(std::string_view text) {
    const auto lines = Split(text, '/');
    // "Terms/nApply" splits into "Terms" and "nApply", and the n goes with the slash. Pieces after
    // the second are dropped.
    return lines.size() == 1 ? std::string(text) : fmt::format("{}\n{}", lines[0], WithoutLeading(lines[1], "n"));
}

std::optional<std::vector<int32_t>> PopupIds(std::string_view list) {
    std::vector<int32_t> ids;
    for (std::string_view piece : Split(list, ',')) {
        piece = Utils_Strings::Trimmed(piece);
        const auto [end, error] = std::from_chars(piece.begin(), piece.end(), ids.emplace_back());
        // The number must fill the whole piece, so "12a", an empty piece and a value beyond 32
        // bits each reject the list.
        if (error != std::errc() || end != piece.end()) return std::nullopt;
    }
    return ids;
}

std::string MachineKey(std::string_view name) {
    constexpr std::string_view HighRoller = "_HR";
    const std::size_t mark = name.find(HighRoller);
    // "Gold_HR" becomes "MachineGold"; a name without the mark is returned unchanged.
    return mark == name.npos ? std::string(name) : "Machine" + std::string(name).erase(mark, HighRoller.size());
}

bool IsMailAddress(std::string_view text) {
    const auto halves = Split(text, '@');
    if (halves.size() < 2) return false;
    const auto domain = Split(halves[1], '.');
    return domain.size() >= 2 && halves[0].size() > 2 && domain[0].size() > 2 && domain[1].size() > 1;
}

std::string VideoPath(std::string_view url) {
    if (!Utils_Strings::IsWebAddress(url) || PictureFiles::GetAssetPath(url).empty()) return {};
    return Settings::Folder() + "/videos/" + PictureFiles::GetAssetName(url);
}

}
