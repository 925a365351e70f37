// What the app remembers on the device between runs.
//
//     PlayerPrefsHelper::Set(PlayerPrefsKey::LoggedIn, true);
//     bool music = PlayerPrefsHelper::Get(PlayerPrefsKey::MusicVolume, true);
#pragma once

#include "app/Runtime.h"
#include "runtime/data/JsonFields.h"
#include "runtime/data/Settings.h"

namespace App {

// Values are stored under the key's name, not its number. The order here can change, but a renamed
// key loses what is stored under its old name.
NAMED_ENUM(PlayerPrefsKey, FacebookToken, FacebookID, ServerToken, ServerUsername, ServerPassword, MusicVolume,
           EffectsVolume, PrivacyApproved, LoadedMachines, LoadedBonusScene, LoadedGemClubScene, SpinCounter,
           SpinCounterDate, LoginDayCounter, GemClubFirstTimer, SeenBCTVTutorial, LoggedToFacebook, LoggedToApple,
           AppleId, AppleToken, AppleUserName, FirstLogIn, FirstTimeDeposit, LoggedIn, AuthToken, DeviceID,
           ConnectionLostTime, ServerEnvironmentAddress, ServerEnvironmentName, PurchaseTransactionID, PurchaseProof,
           PurchasePaypalIsLive, PurchaseProductID, PurchaseGeneratedKey, PurchaseWasMade, PurchaseRecoveryMade,
           FullScreen, SpeedSpin, promoPush, bonusPush, MaxBetWarningShowTime, LastMachineClientName,
           LastMachineServerName, LastMachineServerID, ServerEnvironment, AskedNotificationsPermissionCount,
           NotificationsPermissionsAllowed, RecoveryRepository, HapticFeedbackEnabled, KnownTier, UnreadLotteryPrizes)

namespace PlayerPrefsHelper {

Settings& StoreOf(PlayerPrefsKey key); // credentials lie in protected storage
void LogUnreadable(PlayerPrefsKey key, const std::type_info& type, const std::exception& error);

// The type of the value alone chooses the format: bool and float become a decimal, int32_t and
// enumerations an integer, text stays as it is, and the rest, int64_t among them, becomes JSON.
// Get chooses by its own T, so a key must be read with the type it was written with.
template <class T>
void Set(PlayerPrefsKey key, const T& value) {
    Settings& store = StoreOf(key);
    const std::string_view name = EnumName(key);
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, float>)
        store.SetDecimal(name, float(value));
    else if constexpr (std::is_same_v<T, int32_t> || std::is_enum_v<T>)
        store.SetInteger(name, int32_t(value));
    else if constexpr (std::is_convertible_v<const T&, std::string_view>)
        store.SetText(name, value);
    else
        store.SetText(name, ToJson(value).View().Write());
}

// The fallback where nothing, or nothing readable, is stored.
template <class T>
T Get(PlayerPrefsKey key, const T& fallback = {}) {
    Settings& store = StoreOf(key);
    const std::string_view name = EnumName(key);
    if constexpr (std::is_same_v<T, bool>) {
        // Set writes true as 1, so any other number reads as false.
        return store.Decimal(name, fallback) == 1;
    } else if constexpr (std::is_same_v<T, float>) {
        return store.Decimal(name, fallback);
    } else if constexpr (std::is_same_v<T, int32_t> || std::is_enum_v<T>) {
        // Enumerations are stored by number and converted back without a range check. Renumbering
        // a stored enumeration changes what old values mean.
        return T(store.Integer(name, int32_t(fallback)));
    } else if constexpr (std::is_same_v<T, std::string>) {
        std::string text = store.Text(name, fallback);
        return text == "\"\"" ? fallback : text; // an empty text as JSON
    } else {
        const std::string text = store.Text(name);
        // JSON is never an empty text, so an empty one means that nothing is stored.
        if (text.empty()) return fallback;
        try {
            // Both steps can throw, for malformed JSON and for JSON that does not fit T. Either
            // way the caller gets the fallback, and the stored text stays until the next Set.
            return FromJson<T>(Json::Parse(text));
        } catch (const std::exception& error) {
            LogUnreadable(key, typeid(T), error);
            return fallback;
        }
    }
}

}

// The same for keys of a view's own. They tell how far the player has come, and go with the account.
namespace PlayerPrefsUtils {

// The formats differ from those of Set above: a bool is an integer here, and a std::string is
// written as JSON, with its quotes. Values of the two namespaces are therefore not
// interchangeable. RecoveryRepository and UnreadLotteryPrizes lie in the same store, so a view's
// key must not have either name.
template <class T>
void Save(std::string_view key, const T& value) {
    if constexpr (std::is_same_v<T, int32_t> || std::is_same_v<T, bool>)
        Settings::OfAccount().SetInteger(key, value);
    else if constexpr (std::is_same_v<T, float>)
        Settings::OfAccount().SetDecimal(key, value);
    else
        Settings::OfAccount().SetText(key, ToJson(value).View().Write());
}

// A new value where nothing is stored. Throws a JsonError when what is stored cannot be read.
template <class T>
T Load(std::string_view key) {
    // T must be the type given to Save, as it chooses the format again. Unlike Get, nothing is
    // caught here: a caller that reads JSON has to be ready for the exception.
    if constexpr (std::is_same_v<T, int32_t>)
        return Settings::OfAccount().Integer(key);
    else if constexpr (std::is_same_v<T, bool>)
        return Settings::OfAccount().Integer(key) == 1;
    else if constexpr (std::is_same_v<T, float>)
        return Settings::OfAccount().Decimal(key);
    else if (const std::string text = Settings::OfAccount().Text(key); !text.empty())
        return FromJson<T>(Json::Parse(text));
    else
        return T();
}

}

}
