/*
 * Brings the HUD to life in steps. Awake finds the texts and subscribes to the signals, Initialize
 * then takes wording, jackpots, messages and bets from the machine's definition, and LoadedLevel
 * puts the first texts on show. Leaving the level drops the registered overlays and stops the
 * jackpots.
 */
#include "engine/hud/HudManager.h"

#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/UI.h"
#include "runtime/assets/Assets.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(HudManager, Component, coinsNumber, turboLabelTextMesh, clientVersionTextMesh, serverVersionTextMesh,
       showJackpotPrizeAndProgress, showWinnerTextForCollections)
OPTIONAL_REFERENCES(HudManager, clientVersionTextMesh, serverVersionTextMesh, turboLabelTextMesh)

namespace {

struct PackageVersion {
    std::string version;
};
JSON_FIELDS(PackageVersion, Required("version", &PackageVersion::version))

}

void HudManager::Awake() {
    textManager = &Object().GetOrAdd<TextManager>();
    FindTexts();
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::LevelLoadedSignal>(*this, &HudManager::LoadedLevel);
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, &HudManager::OnCleanUp);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &HudManager::OnCleanUp);
    ListenToBets();
    ListenToTexts();
    ListenToMessages();
    ListenToJackpots();
}

// Two different exit signals lead here. Emptying the overlay map a second time changes nothing, so
// both may arrive for one exit.
void HudManager::OnCleanUp() {
    modeToOverlayElementsDict.clear();
    StopJackpots();
}

Routine HudManager::Initialize(Machine machine) {
    auto main = machine.sdf->root->Definition<SDF::SlotGameDefinition>("main");
    if (!main) throw std::runtime_error("the machine has no main game with reels");
    textManager->Initialize(*machine.sdf);
    jackpotConfigDict = machine.sdf->root->global_definitions.jackpot_list;
    InitializeMessages(*main);
    InitializeBets(*main);
    co_return;
}

void HudManager::LoadedLevel() {
    if (clientVersionTextMesh)
        if (auto package = Assets::LoadNow<Json>("PackageVersion"))
            clientVersionTextMesh->SetText(FromJson<PackageVersion>(*package).version);
    // RecoverFreeSpins may have run before the level was loaded. The main mode message would set
    // its restored counters back to zero, so it is skipped once, and the flag is cleared only
    // after both checks below.
    if (!recoveredMachine) DisplayMainModeSpinMessage();
    InitializeQualifyingBet();
    SignalHub::Global().Dispatch<Project::UI::UpdateCoinAmountTextSignal>();
    if (!recoveredMachine) OnSetWinAmount(0);
    recoveredMachine = false;
}

}
