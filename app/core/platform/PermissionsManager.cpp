/*
 * Keeps three places in step with the system's notification permission: the stored value,
 * PermissionsDecided and the game server. Initialize and each return of the focus compare the
 * system with the stored value, and a difference goes to Decide, as does the answer to the
 * question. Decide updates all three, the server through Report.
 */
#include "app/core/platform/PermissionsManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/device/Device.h"
#include "runtime/device/Notifications.h"

namespace App {

REGISTER_SERVICE(App, PermissionsManager)

namespace {

constexpr int32_t MostQuestions = 2;

}

void PermissionsManager::Initialize() {
    // This report goes out whether or not anything has changed; FollowSystem adds one only for a
    // difference. Before the login, that second report replaces the first.
    Report(Notifications::AreAllowed());
    FollowSystem();
    Device::OnFocus().WhereEquals(true).Subscribe(*this, [this] { FollowSystem(); });
}

void PermissionsManager::FollowSystem() {
    const bool isAllowed = Notifications::AreAllowed();
    InnerLog(*this, "Checked if notifications are enabled Android: {}", isAllowed);
    // Where nothing is stored yet, Get returns false: a permission that is off then decides
    // nothing, while one that is on does.
    if (isAllowed != PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::NotificationsPermissionsAllowed)) Decide(isAllowed);
}

void PermissionsManager::AskForNotificationPermissionFromPopup() {
    const auto asked = PlayerPrefsHelper::Get<int32_t>(PlayerPrefsKey::AskedNotificationsPermissionCount);
    if (asked >= MostQuestions) {
        InnerLog(*this, "Showed notification permission native Android popup twice already");
        InnerLog(*this, "Opening Android app settings");
        // What the player changes there comes in through FollowSystem when the focus returns.
        Notifications::OpenAppSettings();
        return;
    }
    InnerLog(*this, "Asking user for notification permission (on Android 13+)");
    Notifications::Ask().Then(
        *this,
        [this, asked](NotificationPermission answer) {
            InnerLog(*this, "Notification permission status : {}", EnumName(answer));
            // Counted only once an answer arrives, so a failed question does not use up one of the
            // two. Counts of 0 and 1 ask; 2 leads to the settings page.
            PlayerPrefsHelper::Set(PlayerPrefsKey::AskedNotificationsPermissionCount, asked + 1);
            Decide(answer == NotificationPermission::Allowed);
        },
        [](const AsyncError& error) { Log::Error("PermissionsManager: {}", error.what()); });
}

void PermissionsManager::Decide(bool isAllowed) {
    InnerLog(*this, "Notification permission granted Android : {}", isAllowed);
    PermissionsDecided.Set(true);
    PlayerPrefsHelper::Set(PlayerPrefsKey::NotificationsPermissionsAllowed, isAllowed);
    Report(isAllowed);
}

// Before the login, the latest word waits for it.
void PermissionsManager::Report(bool isAllowed) {
    auto send = [this, isAllowed] {
        _requestService->SendExtensionRequest(
            ServerCommands::UpdateCustomParam,
            std::move(KeyValueObject().Put("custom_param", "isNotificationsOn").Put("custom_value", isAllowed)));
    };
    // Needed in both cases: otherwise an older value that still waits for the login could be sent
    // after the newer one.
    _report.Stop();
    if (_state->IsLoggedIn())
        send();
    else
        _report = When(
            *this, [this] { return _state->IsLoggedIn(); }, send);
}

}
