/*
 * Chooses the store for each key and logs values that cannot be read. Set and Get both come
 * through StoreOf, so a key that is moved to another store no longer finds its earlier value.
 */
#include "app/core/session/PlayerPrefs.h"

#include "runtime/core/ClassInfo.h"
#include "runtime/core/Log.h"

namespace App::PlayerPrefsHelper {

namespace {

// This list also decides what LogUnreadable hides. A new key for a secret has to be added here, or
// its text goes to plain storage and, when unreadable, into the log.
bool IsProtected(PlayerPrefsKey key) {
    switch (key) {
    case PlayerPrefsKey::FacebookToken:
    case PlayerPrefsKey::ServerToken:
    case PlayerPrefsKey::ServerPassword:
    case PlayerPrefsKey::AppleToken:
    case PlayerPrefsKey::AuthToken:
    case PlayerPrefsKey::PurchaseProof:
    case PlayerPrefsKey::PurchaseGeneratedKey:
        return true;
    default:
        return false;
    }
}

}

Settings& StoreOf(PlayerPrefsKey key) {
    if (key == PlayerPrefsKey::RecoveryRepository || key == PlayerPrefsKey::UnreadLotteryPrizes)
        return Settings::OfAccount();
    return IsProtected(key) ? Settings::Protected() : Settings::Plain();
}

void LogUnreadable(PlayerPrefsKey key, const std::type_info& type, const std::exception& error) {
    Log::Error("Exception while deserializing object of type '{}'. Exception message: {}. \r\nInput string: '{}'. ",
               ClassInfo::NameOf(type), error.what(),
               IsProtected(key) ? "(protected)" : StoreOf(key).Text(EnumName(key)));
}

}
