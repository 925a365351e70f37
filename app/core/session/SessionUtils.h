// What the game server and the support team are told of this device and build.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Scenes.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/device/Device.h"

namespace App {

struct SessionModel;

NAMED_ENUM(eOsTypes, Ios, Android, Mac, Windows)

namespace OV_SessionUtils {

std::string OsVersion(std::string_view system = Device::GetFacts().system); // "13" of "Android OS 13 (API 33)"
std::string OsType();                                                       // "ANDROID"
std::string DeviceType(std::string_view kind = Device::GetFacts().kind);    // "PHONE", "DESKTOP"...
std::string TimeZone(int minutesFromUtc = Device::MinutesFromUtc());        // "+0200", in whole hours
std::string operationSysDesktop(std::string_view system = Device::GetFacts().system); // "MAC" or "WINDOWS"

// The support page's address with what helps to answer the player.
std::string GetSupportPageUrlWithUserData(std::string_view supportPage, int64_t userId);
void ContactSupport(std::string_view supportPage, int64_t userId);

// From the login's scene the lobby waits for Activate; any other scene comes as soon as it is loaded. The session
// learns of it once the scene is there.
SceneLoad LoadScene(Owner& owner, SessionModel& session, std::string_view scene, SceneMode mode = SceneMode::Single);

}

}
