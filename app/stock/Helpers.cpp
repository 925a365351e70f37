/*
 * Small wrappers over the input, colour, network and clock calls of the runtime. The network check
 * runs as a routine and reports through its callback; the others answer at once.
 */
#include "app/stock/Helpers.h"

#include "runtime/device/Device.h"
#include "runtime/input/Input.h"
#include "runtime/net/Http.h"
#include "runtime/text/TextStyle.h"

namespace App::Helpers {

namespace {

Routine Probe(std::string address, std::function<void(bool)> onResult, double timeout) {
    // The request's owner lives in the coroutine's frame and goes when that does.
    Owner request;
    bool isAvailable = Device::IsNetworkReachable();
    try {
        // Without a network no request is made, and the answer is false.
        if (isAvailable) co_await Http::Get(request, address, {.timeout = timeout});
    } catch (const AsyncError&) {
        isAvailable = false;
    }
    // Outside the try, so that an error thrown by the callback is not taken for a failed request.
    onResult(isAvailable);
}

}

void InvokeOnEnterPress(const std::function<void()>& action) {
    if (action && Input::IsDown(Key::Enter)) action();
}

void InvokeOnEnterUp(const std::function<void()>& action) {
    if (action && Input::WentUp(Key::Enter)) action();
}

Color GetColorFromHex(std::string_view text) {
    const auto color = ParseColor(text.find('#') == text.npos ? "#" + std::string(text) : std::string(text));
    // If the text with "#" added is no colour, it is tried again as it was given.
    return color.value_or(ParseColor(text).value_or(Color::Clear()));
}

RoutineHandle CheckInternetConnection(Owner& owner, std::string probe, std::function<void(bool)> onResult,
                                      double timeoutSeconds) {
    return StartRoutine(owner, Probe(std::move(probe), std::move(onResult), timeoutSeconds));
}

Utc ConvertLocalDateTimeToUTC(Utc local) {
    const std::chrono::minutes offset(Device::MinutesFromUtc());
    if (local < Time::UtcNow() + offset) return Time::UtcNow();
    // The cast cuts towards zero: 330 minutes count as 5 hours.
    return local - std::chrono::duration_cast<std::chrono::hours>(offset);
}

Utc ConvertUTCToLocal(Utc time) {
    const int minutes = Device::MinutesFromUtc();
    // Rounds the size of the offset up and puts the sign back below: -210 minutes become 4 hours
    // to take away.
    const auto hours = std::chrono::ceil<std::chrono::hours>(std::chrono::minutes(std::abs(minutes)));
    return minutes < 0 ? time - hours : time + hours;
}

}
