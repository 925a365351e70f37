// A scratch card as the server deals it: three rows of three symbols, a prize for each row, and a multiplier.
#pragma once

#include "app/net/models/BaseResponse.h"

#include <vector>

namespace App {

struct ScratchCardResponse : BaseResponse {
    std::string Uuid;
    double TotalReward = 0, MaxWin = 0, BonusMultiplier = 0;
    std::vector<std::string> ScratchCardCodes; // a letter each, row by row
    std::vector<double> PrizeList;
    std::vector<bool> SelectedPrizeList; // the rows that win
};

struct HourlyScratchCardResponse : ScratchCardResponse {}; // the same, as the fifth hourly bonus
struct CollectScratchCardBonusResponse : BaseResponse {};

struct ScratchCardData : ScratchCardResponse {
    static constexpr int Rows = 3, Columns = 3;

    explicit ScratchCardData(const ScratchCardResponse& response); // logs what is wrong with it

    double SelectedPrizes() const; // their sum
    int Symbol(int cell) const;    // from 0

    bool IsDataValid = false;

private:
    std::string_view FailedCheck() const;
    bool HasItsTotal() const;
};

}
