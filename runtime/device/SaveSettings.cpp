#include "runtime/core/World.h"
#include "runtime/data/Settings.h"

namespace Runtime {

// Phones end games without a word: what a frame has changed is saved at its end.
static const bool savesSettings = [] {
    Settings::saveSoon = [](Settings& settings) {
        if (World::Exists()) World::Get().AtFrameEnd([&settings] { settings.Save(); });
    };
    return true;
}();

}
