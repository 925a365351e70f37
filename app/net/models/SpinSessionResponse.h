// The server's answer to a spin. It also travels with the spin through the engine, as JSON, and back.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "engine/core/Records.h"
#include "runtime/data/NamedEnum.h"

#include <cstdint>

namespace App {

using KVR::SlotEngine::Client::WinTypes;
NAMED_ENUM(RoyalChestType, None, Bronze, Silver, Gold, Platinum, Diamond)

struct SpinSessionResponse_FreeSpinsData : BaseResponse {
    int64_t TotalFreespinsWinAmount = 0;
};

struct SpinSessionResponse_Jackpot : BaseResponse {
    int64_t Coins = 0;
    std::string Type;
};

struct SpinSessionResponseChestData : BaseResponse {
    std::string ChestId;
    RoyalChestType ChestType = RoyalChestType::None;
    std::string Theme;
    bool IsTrayFull = false;
};

struct SpinSessionResponse : BaseResponse {
    int64_t XpPercentage = 0;
    std::string RawEngineData; // the engine's spin result as JSON
    int64_t NewBalance = 0;
    int64_t TotalWinAmount = 0;
    std::string GameModeName;
    bool IsReadyToCollect = false;
    WinTypes WinType = WinTypes::None;
    int64_t BigWinThreshold = 0;
    std::optional<SpinSessionResponse_FreeSpinsData> FreespinsData; // while free spins run
    std::optional<SpinSessionResponse_Jackpot> JackpotWin;
    int64_t CurrentLotteryTickets = 0;
    std::optional<SpinSessionResponseChestData> ChestWin;
};

// A push: the win type of the next finished spin.
struct BonusWinTypeResponse : BaseResponse {
    WinTypes WinType = WinTypes::None;
};

}
