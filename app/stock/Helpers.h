// Files, keys, the network and the time zone, each in one call.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Routine.h"
#include "runtime/data/JsonFields.h"
#include "runtime/data/Settings.h"

namespace App::Helpers {

template <class T>
void SaveData(const T& data, const std::string& path) { // throws
    WriteFileSafely(path, ToJson(data).View().Write());
}

void InvokeOnEnterPress(const std::function<void()>& action); // while it is held
void InvokeOnEnterUp(const std::function<void()>& action);

Color GetColorFromHex(std::string_view text); // "#" may be left out; a clear black for what is no colour

// Whether that address answers. Stopping the handle cancels it.
RoutineHandle CheckInternetConnection(Owner& owner, std::string probe, std::function<void(bool)> onResult,
                                      double timeoutSeconds = 10);

// By whole hours. Local times are held as if they were UTC.
Utc ConvertLocalDateTimeToUTC(Utc local); // now, for a time that has passed
Utc ConvertUTCToLocal(Utc time);

}
