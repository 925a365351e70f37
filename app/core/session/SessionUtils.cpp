/*
 * Brings the device's facts into the few forms that the server and the support page take, and
 * loads scenes on behalf of the session. The text functions work on their arguments, whose
 * defaults come from the device, so they can be called with any other text.
 * GetSupportPageUrlWithUserData combines several of them into the address that ContactSupport
 * opens.
 */
#include "app/core/session/SessionUtils.h"

#include "app/core/config/AppConfig.h"
#include "app/core/session/SessionModel.h"
#include "runtime/core/Log.h"
#include "runtime/net/Http.h"

namespace App {

namespace {

// Changes only a to z; other bytes, such as those of UTF-8 letters, stay as they are.
std::string UpperCase(std::string_view text) {
    std::string upper(text);
    for (char& letter : upper)
        if (letter >= 'a' && letter <= 'z') letter = char(letter - 'a' + 'A');
    return upper;
}

}

std::string OV_SessionUtils::OsVersion(std::string_view system) {
    constexpr std::string_view Prefix = "Android OS ";
    if (auto found = system.find(Prefix); found != system.npos) system.remove_prefix(found + Prefix.size());
    // What is left is cut at its first space: "13 (API 33)" gives "13". Without a space, find
    // returns npos and the whole text stays.
    return std::string(system.substr(0, system.find(' ')));
}

std::string OV_SessionUtils::OsType() {
#if defined(__ANDROID__)
    constexpr eOsTypes type = eOsTypes::Android;
#elif defined(__APPLE__)
    constexpr eOsTypes type = eOsTypes::Mac;
#else
    constexpr eOsTypes type = eOsTypes::Windows; // what the server calls every other desktop
#endif
    return UpperCase(EnumName(type));
}

std::string OV_SessionUtils::DeviceType(std::string_view kind) {
    const std::string type = UpperCase(kind);
    return type == "HANDHELD" ? "PHONE" : type;
}

std::string OV_SessionUtils::TimeZone(int minutesFromUtc) {
    // The division drops the minutes towards zero: 330 gives "+0500", -210 gives "-0300" and -30
    // gives "+0000".
    const int hours = minutesFromUtc / 60;
    return fmt::format("{}{:02}00", hours < 0 ? '-' : '+', std::abs(hours));
}

std::string OV_SessionUtils::operationSysDesktop(std::string_view system) {
    return UpperCase(system).find("MAC") != std::string::npos ? "MAC" : "WINDOWS";
}

std::string OV_SessionUtils::GetSupportPageUrlWithUserData(std::string_view supportPage, int64_t userId) {
    std::string url = fmt::format("{}/p:{}", supportPage, userId);
    // The parts carry no labels, so only their order tells them apart.
    for (const std::string& fact :
         {std::string(AppConfig::AppVersion), OsType(), Scenes::ActiveName(), Device::GetFacts().model, OsVersion()})
        url += "/" + Http::Escape(fact);
    Log::Info("Open Support Page. Link: {}", url);
    return url;
}

void OV_SessionUtils::ContactSupport(std::string_view supportPage, int64_t userId) {
    Device::OpenUrl(GetSupportPageUrlWithUserData(supportPage, userId));
}

SceneLoad OV_SessionUtils::LoadScene(Owner& owner, SessionModel& session, std::string_view scene, SceneMode mode) {
    const bool waits = Scenes::ActiveName().find("Login") != std::string::npos && scene.find("MainLobby") != scene.npos;
    SceneLoad load = Scenes::Load(scene, mode, !waits);
    // The session is held by reference and must still exist when the load is done.
    load.Done().Then(
        owner, [&session](const std::string&) { session.IsLobbyLoaded = true; },
        [](const AsyncError& error) { Log::Error("the scene cannot be loaded: {}", error.what()); });
    return load;
}

}
