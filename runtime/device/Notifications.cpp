/*
 * Keeps the permission as a number in the plain settings and takes everything else from
 * PlatformScript. Ask stores the scripted reply through AllowNotifications, which writes the entry
 * that AreAllowed reads, so both ways of changing it agree.
 */
#include "runtime/device/Notifications.h"

#include "runtime/data/Settings.h"
#include "runtime/device/PlatformScript.h"

namespace Runtime {

namespace {

constexpr std::string_view AllowedSetting = "Notifications.Allowed";

}

void PlatformScript::AllowNotifications(bool on) {
    Settings::Plain().SetInteger(AllowedSetting, on);
}

namespace Notifications {

bool AreAllowed() {
    return Settings::Plain().Integer(AllowedSetting) != 0;
}

Async<NotificationPermission> Ask() {
    return PlatformScript::Get().Answer(PlatformCall::AskForNotifications, [] {
        const bool agrees = PlatformScript::Get().agreesToNotifications;
        PlatformScript::AllowNotifications(agrees);
        return agrees ? NotificationPermission::Allowed : NotificationPermission::Denied;
    });
}

bool OpenAppSettings() {
    auto& visit = PlatformScript::Get().onSettingsPage;
    // Runs before the return, so a permission that the visit changes already holds when the caller
    // asks AreAllowed.
    if (visit) visit();
    return bool(visit);
}

void Identify(std::string) {} // nobody sends anything here

const Observable<std::string>& OnReceived() {
    return PlatformScript::Get().notificationReceived;
}
const Observable<std::string>& OnOpened() {
    return PlatformScript::Get().notificationOpened;
}

}

}
