/*
 * Collects named conditions and, while some are false, lists those in one repeated warning.
 */
#include "app/core/start/StartupWatch.h"

#include "runtime/core/Log.h"
#include "runtime/core/Repeat.h"

namespace App {

void StartupWatch::WaitFor(std::string what, std::function<bool()> isThere) {
    _gates.push_back({std::move(what), std::move(isThere)});
    if (!_timer.IsRunning())
        _timer = Repeat(
            *this, Patience, [this] { Look(); }, TimeKind::Real);
}

void StartupWatch::Look() {
    std::string closed;
    for (auto& gate : _gates)
        if (!gate.isOpen()) closed += (closed.empty() ? "" : ", ") + gate.what;
    // The gates stay in the list: a later WaitFor starts the timer again, and all of them are
    // asked anew.
    if (closed.empty())
        _timer.Stop();
    else
        Log::Warning("the game cannot start yet, it waits for {}", closed);
}

}
