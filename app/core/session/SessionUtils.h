// What the game server and the support team are told of this device and build.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/device/Device.h"

namespace App {

NAMED_ENUM(eOsTypes, Ios, Android, Mac, Windows)

namespace OV_SessionUtils {

std::string OsVersion(std::string_view system = Device::GetFacts().system); // "13" of "Android OS 13 (API 33)"
std::string OsType();                                                       // "ANDROID"
std::string DeviceType(std::string_view kind = Device::GetFacts().kind);    // "PHONE", "DESKTOP"...
std::string TimeZone(int minutesFromUtc = Device::MinutesFromUtc());        // "+0200", in whole hours

// The support page's address with what helps to answer the player.
std::string GetSupportPageUrlWithUserData(std::string_view supportPage, int64_t userId);
void ContactSupport(std::string_view supportPage, int64_t userId);

}

}
