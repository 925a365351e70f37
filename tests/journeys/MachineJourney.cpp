#include "tests/journeys/MachineJourney.h"

#include "engine/core/signals/Slot.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/Reel.h"

namespace Tests {

using namespace KVR::SlotEngine::Client;

namespace {

constexpr int64_t MoonVault = 101;

}

MachineJourney::MachineJourney(uint64_t seed) : server({.seed = seed}) {
    Assets::AddBundles(Assets::ContentFolder());
    visit = std::make_unique<MachineVisit>("127.0.0.1", server.Port(), "phone", MoonVault);
    WaitUntil("the machine is loaded", [this] { return visit->IsLoaded(); });
    Advance(0.2);
}

void MachineJourney::Force(std::string_view kind) {
    server.Order("round", Json::Parse(fmt::format(R"({{"kind": "{}"}})", kind)));
}

void MachineJourney::WaitForTheEnd(double seconds) {
    WaitUntil(
        "the spin is over", [this] { return !visit->IsSpinning(); }, seconds);
}

void MachineJourney::ClosePopup(std::string_view picture) {
    WaitFor("Go/Button", 300);
    Advance(0.6); // it pops up
    Picture(picture);
    Tap("Go/Button");
    WaitUntilGone("Go/Button");
}

std::string MachineJourney::Shown(const std::string& mode) const {
    std::string shown;
    SignalManager::Get().GetSignalHub(0).Dispatch<Project::Slot::GetGridManagerSignal>([&](GridManager& grid) {
        for (auto& reel : grid.GetFrameData(mode)->reels) {
            shown += shown.empty() ? "" : " ";
            for (auto& symbol : reel->GetVisibleSymbols())
                shown += symbol->Name();
        }
    });
    return shown;
}

std::string MachineJourney::Answered(std::size_t game) const {
    std::string symbols;
    for (auto& reel : visit->Result()->game_results.at(game)->final_reel_symbols)
        symbols += (symbols.empty() ? "" : " ") + reel.substr(1);
    return symbols;
}

}
