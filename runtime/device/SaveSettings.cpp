#include "runtime/core/Async.h"
#include "runtime/core/World.h"
#include "runtime/data/Settings.h"

namespace Runtime {

// Phones end games without a word: what a frame has changed is saved at its end, by a worker, as a disk may hold it up
// for many frames.
static const bool savesSettings = [] {
    Settings::saveSoon = [](Settings& settings) {
        if (!World::Exists()) return;
        World::Get().AtFrameEnd([&settings] {
            if (auto save = settings.SavingElsewhere())
                RunOnWorker("save the settings", std::move(save), [](const std::exception_ptr&) {});
        });
    };
    return true;
}();

}
