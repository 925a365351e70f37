/*
 * Reads a card from JSON and checks it once, on construction, leaving the verdict in IsDataValid.
 * The checks run in order: the sizes come first because the later ones index the lists by row and
 * cell.
 */
#include "app/features/scratchcard/ScratchCardData.h"

namespace App {

using Card = ScratchCardResponse;
// A field missing from the JSON keeps its default, such as a total of 0, and the card then fails
// the first check.
JSON_FIELDS_DERIVED(Card, BaseResponse, Optional("uuid", &Card::Uuid), Optional("totalReward", &Card::TotalReward),
                    Optional("scratchCardCodes", &Card::ScratchCardCodes), Optional("prizeList", &Card::PrizeList),
                    Optional("maxWin", &Card::MaxWin), Optional("bonusMultiplier", &Card::BonusMultiplier),
                    Optional("selectedPrizeList", &Card::SelectedPrizeList))

ScratchCardData::ScratchCardData(const ScratchCardResponse& response) : ScratchCardResponse(response) {
    const std::string_view failed = FailedCheck();
    IsDataValid = failed.empty();
    if (!IsDataValid) Log::Error("ScratchCard: the check for {} failed", failed);
}

std::string_view ScratchCardData::FailedCheck() const {
    if (TotalReward < 1 || MaxWin < 1 || BonusMultiplier < 1 || ScratchCardCodes.size() != Rows * Columns ||
        PrizeList.size() != Rows || SelectedPrizeList.size() != Rows)
        return "data integrity";
    if (*std::min_element(PrizeList.begin(), PrizeList.end()) < 1) return "validity of prize amounts";
    // Each prize is at least 1 by now, so a sum of 0 means that no row wins.
    if (SelectedPrizes() == 0) return "validity of selected prizes";
    for (const std::string& code : ScratchCardCodes)
        if (code.size() != 1 || code.find_first_not_of("aAbBcCdDeEfFgGhHiIjJ") != code.npos)
            return "validity of scratch card codes";
    return HasItsTotal() ? "" : "validity of total reward";
}

bool ScratchCardData::HasItsTotal() const {
    for (int row = 0; row < Rows; ++row) {
        const auto first = ScratchCardCodes.begin() + row * Columns;
        // Only winning rows must hold three equal codes. The comparison is exact, so "a" and "A"
        // differ here although Symbol gives 0 for both.
        if (SelectedPrizeList[row] && std::count(first, first + Columns, *first) != Columns) return false;
    }
    // Fractions are dropped: prizes of 45 with a multiplier of 1.5 make 67.5, so the total must be
    // 67.
    return TotalReward == std::trunc(SelectedPrizes() * BonusMultiplier);
}

double ScratchCardData::SelectedPrizes() const {
    double sum = 0;
    for (int row = 0; row < Rows; ++row)
        if (SelectedPrizeList[row]) sum += PrizeList[row];
    return sum;
}

int ScratchCardData::Symbol(int cell) const {
    return std::tolower(ScratchCardCodes[cell][0]) - 'a';
}

}
