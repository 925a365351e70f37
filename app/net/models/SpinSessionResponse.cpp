/*
 * Maps the answer to a spin, with its free spins, jackpot and chest, and the push that carries a
 * win type. The same keys matter beyond the network, because the answer also passes through the
 * engine as JSON and is read again.
 */
#include "app/net/models/SpinSessionResponse.h"

#include "runtime/data/JsonFields.h"

namespace App {

using FreeSpins = SpinSessionResponse_FreeSpinsData;
JSON_FIELDS_DERIVED(FreeSpins, BaseResponse, Optional("totalFreeSpinsWinAmount", &FreeSpins::TotalFreespinsWinAmount))

using Jackpot = SpinSessionResponse_Jackpot;
JSON_FIELDS_DERIVED(Jackpot, BaseResponse, Optional("coins", &Jackpot::Coins), Optional("type", &Jackpot::Type))

using Chest = SpinSessionResponseChestData;
// Even this inner record derives from BaseResponse, hence the derived form of the macro.
JSON_FIELDS_DERIVED(Chest, BaseResponse, Optional("chest_id", &Chest::ChestId),
                    Optional("chest_type", &Chest::ChestType), Optional("royal_chest_bg", &Chest::Theme),
                    Optional("is_tray_full", &Chest::IsTrayFull))

using Spin = SpinSessionResponse;
// "rawSesData" is a string with JSON inside, so the engine's result takes a second parse.
JSON_FIELDS_DERIVED(Spin, BaseResponse, Optional("xpPercentage", &Spin::XpPercentage),
                    Optional("rawSesData", &Spin::RawEngineData), Optional("newBalance", &Spin::NewBalance),
                    Optional("totalWinAmount", &Spin::TotalWinAmount), Optional("gameModeName", &Spin::GameModeName),
                    Optional("ready_to_collect", &Spin::IsReadyToCollect), Optional("winType", &Spin::WinType),
                    Optional("bigWinThreshold", &Spin::BigWinThreshold),
                    Optional("freeSpinsData", &Spin::FreespinsData), Optional("jackpot_won", &Spin::JackpotWin),
                    Optional("newTotalTickets", &Spin::CurrentLotteryTickets), Optional("chest", &Spin::ChestWin))

JSON_FIELDS_DERIVED(BonusWinTypeResponse, BaseResponse, Optional("winType", &BonusWinTypeResponse::WinType))

}
