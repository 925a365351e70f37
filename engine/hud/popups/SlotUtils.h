// What belongs to a jackpot, which events name by the place of the HUD that shows it.
#pragma once

#include "engine/core/Records.h"

#include <functional>

namespace KVR::SlotEngine::Client::SlotUtils {

std::string GetCollectionFlyingObjectName(TextLocationId jackpot); // "minor", "jackpot3"; "" for other places
std::string GetJackpotPopupName(TextLocationId jackpot);           // "MinorJackpotPopupModel"; "" for other places
bool IsJackpotPopupName(std::string_view modelName);

inline constexpr const char* GenericJackpotPopupModel = "GenericJackpotPopupModel";
// Asks for the model of the jackpot that an event names, or the generic one.
void GetPopupModel(int gameId, const std::string& eventName, const std::function<void()>& onFail);

}
