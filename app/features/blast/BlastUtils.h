// The event's countdown, where it shares its place with the event's name.
#pragma once

#include <cstdint>
#include <string>

namespace App::BlastUtils {

std::string GetTimerText(int64_t seconds);
// Whether it is shown again now: the more often, the less is left. Both are seconds left.
bool IsTimeToShowTimer(int64_t seconds, int64_t lastShownSeconds);

}
