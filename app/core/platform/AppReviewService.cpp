/*
 * Preparing stores a form, and displaying starts a routine that looks for it once a frame and then
 * shows it. Both calls stop a running wait first, so two forms are not awaited at once.
 */
#include "app/core/platform/AppReviewService.h"

#include "app/core/start/Services.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, AppReviewService)

namespace {

constexpr double LongestAbsence = 120; // seconds: players who come back later do not expect the form any more

void LogError(const AsyncError& error) {
    Log::Error("Store review - error - {}", error.what());
}

}

void AppReviewService::PrepareReview() {
    _waiting.Stop();
    Reviews::Prepare().Then(
        *this,
        [this](const Reviews::Form& form) {
            _form = form;
            Log::Info("Store review - review preparation successful");
        },
        LogError);
}

void AppReviewService::DisplayReviewForm() {
    _waiting.Stop();
    _waiting = StartRoutine(*this, ShowWhenPrepared());
}

Routine AppReviewService::ShowWhenPrepared() {
    do {
        const double before = Time::RealNow();
        co_await NextFrame();
        // Measured between two frames, not over the whole wait: slow preparation alone does not
        // end it. A form that has already come is kept for a later call.
        if (Time::RealNow() - before > LongestAbsence) {
            Log::Warning("Store review - the player was away for too long");
            co_return;
        }
    } while (!_form);
    // Leaves _form empty, so the next display waits for a new preparation.
    Reviews::Show(std::exchange(_form, nullptr))
        .Then(
            *this, [](bool) { Log::Info("Store review - review showing PROBABLY successful (no way to know)"); },
            LogError);
}

}
