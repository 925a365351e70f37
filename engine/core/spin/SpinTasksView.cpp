/*
 * Rewrites the text on its object at each update from the barrier of the SignalManager: first the
 * jobs that wait, then what is outstanding, with its age in seconds and its count.
 */
#include "engine/core/spin/SpinTasksView.h"

#include "engine/core/ModeData.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SpinTasksView, Component)
EXPOSE(ModeData, Component, mode)

void SpinTasksView::Update() {
    // Without an object of this tag the text stays as it was.
    if (!Scene::FindByTag("SignalManager")) return;
    auto& barrier = SignalManager::Get().Barrier();
    std::string shown;
    for (auto job : barrier.WaitingJobs())
        shown += ShortName(job) + " waits\n";
    for (auto& [type, count, since] : barrier.Outstanding())
        shown += fmt::format("{:5.1f} s  {} x{}\n", Time::Now() - since, ShortName(type), count);
    Get<Text>()->SetText(shown);
}

}
