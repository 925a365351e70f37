/*
 * Takes bonus codes from notifications and a missed bonus from each login, and turns them into
 * requests to the server. The handler parses a notification and leaves its code with the manager,
 * which keeps it until RequestBonus sends it. While a missed bonus with a popup is held, that one
 * is asked for and the code stays stored.
 */
#include "app/features/bonuscodes/BonusManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "runtime/device/Device.h"
#include "runtime/device/Notifications.h"

namespace App {

REGISTER_SERVICE(App, BonusManager, IBonusManager)
REGISTER_SERVICE(App, BrazeNotificationsHandler)

void BonusManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(*this, &BonusManager::OnLogin);
}

void BonusManager::RequestBonus() {
    // Set even when nothing is waiting, so that a code that comes afterwards can be requested by
    // RequestLateCode.
    _wasAsked = true;
    if (HasMissedPopup()) {
        const auto id = int32_t(_missed->PopupId);
        _requestService->GetPopupsByIds({&id, 1});
    } else if (!_freshBonusKey.empty()) {
        // The key is emptied as it is sent, so a second call does not ask for the same code again.
        _requestService->RequestDeepLinkBonus(std::exchange(_freshBonusKey, {}));
    }
}

// Behind a missed bonus it is asked for when that is collected.
void BonusManager::RequestLateCode() {
    if (_wasAsked && !HasMissedPopup()) RequestBonus();
}

void BonusManager::OnLogin(const ZoneLoginResponse& login) {
    // Cleared first: a login that reports no missed bonus also removes the one held before.
    _missed.reset();
    if (const auto& missed = login.MissedBonusPopup; missed && !missed->BonusId.empty())
        _missed = MissedBonus{missed->BonusId, missed->BonusValue, missed->PopupId};
}

// Neither the device's id nor a code goes into the log: whoever reads it could use them.
void BrazeNotificationsHandler::Initialize() {
    Notifications::Identify(Device::GetFacts().id);
    Notifications::OnReceived().Subscribe(*this, &BrazeNotificationsHandler::PushNotificationReceivedCallback);
    Notifications::OnOpened().Subscribe(*this, &BrazeNotificationsHandler::PushNotificationOpenedCallback);
}

void BrazeNotificationsHandler::PushNotificationReceivedCallback(const std::string& notification) {
    Log::Info("Push Notification received");
    ReadBonusCode(notification);
}

void BrazeNotificationsHandler::PushNotificationOpenedCallback(const std::string& notification) {
    Log::Info("Push Notification opened");
    ReadBonusCode(notification);
}

void BrazeNotificationsHandler::ReadBonusCode(const std::string& notification) {
    try {
        const std::string code(Json::Parse(notification)["extras"]["bonus_code"].Text());
        // An empty code must not overwrite one that is still waiting.
        if (!code.empty()) _bonusManager->SetBonusAvailable(code);
    } catch (const JsonError&) {
        Log::Warning("A notification cannot be read");
    }
}

}
