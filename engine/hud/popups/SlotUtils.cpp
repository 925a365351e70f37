/*
 * Leads from the name in an event to the popup model that is asked for. The event name becomes a
 * TextLocationId, this a short name such as "minor" or "jackpot3", and this the name of a model.
 * An empty string means "no jackpot" along the whole path, and GetPopupModel sends it on together
 * with the generic model's name and the caller's failure callback.
 */
#include "engine/hud/popups/SlotUtils.h"

#include "engine/core/signals/API.h"

namespace KVR::SlotEngine::Client::SlotUtils {

namespace {

std::string InLowerCase(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return text;
}

// The numbered jackpots are known by their exact names only, minor and major in any case.
std::optional<TextLocationId> FindJackpot(const std::string& eventName) {
    if (InLowerCase(eventName) == "major_jackpot_balance") return TextLocationId::MAJOR_JACKPOT_BALANCE;
    if (InLowerCase(eventName) == "minor_jackpot_balance") return TextLocationId::MINOR_JACKPOT_BALANCE;
    auto place = EnumFromName<TextLocationId>(eventName);
    // An unknown name gives an empty optional, which compares less than any place and so fails the
    // first test.
    bool isNumbered = place >= TextLocationId::JACKPOT_1_BALANCE && place <= TextLocationId::JACKPOT_8_BALANCE;
    return isNumbered ? place : std::nullopt;
}

}

std::string GetCollectionFlyingObjectName(TextLocationId jackpot) {
    switch (jackpot) {
    case TextLocationId::MINOR_JACKPOT_COLLECTION:
    case TextLocationId::MINOR_JACKPOT_BALANCE:
        return "minor";
    case TextLocationId::MAJOR_JACKPOT_COLLECTION:
    case TextLocationId::MAJOR_JACKPOT_BALANCE:
        return "major";
    default: {
        // JACKPOT_3_BALANCE lies 2 after JACKPOT_1_BALANCE, so it gives 2 + 1 = 3 and "jackpot3".
        // This needs the eight balance places to stay consecutive in the enum.
        int number = int(jackpot) - int(TextLocationId::JACKPOT_1_BALANCE) + 1;
        return number >= 1 && number <= 8 ? "jackpot" + std::to_string(number) : "";
    }
    }
}

std::string GetJackpotPopupName(TextLocationId jackpot) {
    auto name = GetCollectionFlyingObjectName(jackpot);
    if (name.empty()) return name;
    name[0] = char(std::toupper(name[0]));
    // "minor" becomes "MinorJackpotPopupModel", while "jackpot3" already holds the word and
    // becomes "Jackpot3PopupModel".
    return name + (name.starts_with("Jackpot") ? "PopupModel" : "JackpotPopupModel");
}

bool IsJackpotPopupName(std::string_view modelName) {
    // Places without a jackpot give "" below, so an empty name would match them if it got that
    // far.
    if (modelName.empty()) return false;
    auto places = EnumEntries(TextLocationId{});
    return modelName == GenericJackpotPopupModel || std::any_of(places.begin(), places.end(), [&](auto& place) {
               return GetJackpotPopupName(TextLocationId(place.value)) == modelName;
           });
}

void GetPopupModel(int gameId, const std::string& eventName, const std::function<void()>& onFail) {
    auto jackpot = FindJackpot(eventName);
    SignalHub::Global().Dispatch<Project::API::GetPopupModelWithFallbackSignal>(
        gameId, jackpot ? GetJackpotPopupName(*jackpot) : "", std::string(GenericJackpotPopupModel), onFail);
}

}
