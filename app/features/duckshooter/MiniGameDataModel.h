// What a complete definition of a game has.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace App {

struct MiniGameDataModel {
    // The numeric defaults of 0 and the empty names fail here, so a definition must set them.
    // RewardType passes with its default, and FakePrizes may be empty, as it isn't checked.
    bool IsDataValid() const {
        auto isName = [](const std::string& text) { return text.size() >= 2; };
        return Multiplier >= 1 && !Prizes.empty() && Picks >= 1 && Items >= 1 && isName(Theme) && isName(TemplateId) &&
               isName(MiniGameId) && isName(RewardType);
    }

    double Multiplier = 0;
    std::vector<double> Prizes;
    int64_t Picks = 0;
    std::vector<double> FakePrizes;
    std::string Theme, TemplateId, MiniGameId;
    int64_t Items = 0;
    bool RevealMissedRewards = false;
    std::string RewardType = "coins";
};

}
