/*
 * Words the event's countdown and decides when it takes its place again.
 */
#include "app/features/blast/BlastUtils.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberTexts.h"

namespace App {

namespace {

constexpr int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;

}

std::string BlastUtils::GetTimerText(int64_t seconds) {
    if (seconds < Day) return fmt::format("<mspace=13>{}</mspace>", Utils_TimeFormatting::ToDaytime(double(seconds)));
    // Days are cut, not rounded: 172,799 seconds give "1 Day", 172,800 give "2 Days".
    return seconds < 2 * Day ? "1 Day" : fmt::format("{} Days", seconds / Day);
}

bool BlastUtils::IsTimeToShowTimer(int64_t seconds, int64_t lastShownSeconds) {
    // The seconds left count down, so the time passed is the last value minus the present one.
    const int64_t since = Saturating::Difference(lastShownSeconds, seconds);
    if (seconds >= Hour) return seconds == Hour;
    // Last shown at 3,600, it comes again at 3,004, when 596 seconds have passed.
    if (seconds >= 10 * Minute) return since > 595;
    if (seconds >= Minute) return since > 54;
    // In the last 15 seconds it is shown at every call.
    return seconds < 16 || since > 9;
}

}
