/*
 * Shows the multiplier of a game result during free spins if it is above 1, and hides the panel at
 * other results and in other modes.
 */
#include "engine/hud/widgets/FreeSpinMultiplierPanel.h"

#include "engine/core/api/Engine.h"
#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/reels/Reel.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(FreeSpinMultiplierPanel, Component, _multiplierText)

namespace {

bool IsInFreeSpins() {
    return ShownMode().find("freespin") != std::string::npos;
}

}

void FreeSpinMultiplierPanel::Awake() {
    SignalHub::Global().AddListener<Project::UI::SetSpinModeSignal>(*this, [this] {
        // A new mode can only hide the panel; showing it waits for the next result.
        if (!IsInFreeSpins()) Object().SetActive(false);
    });
    GameHubOf(*this).AddListener<Project::Slot::GameResultSignal>(*this, [this](const GameResultPtr& result) {
        int multiplier = result->multiplier.value_or(0);
        // A missing multiplier counts as 0 and hides the panel, as 1 does.
        Object().SetActive(multiplier > 1 && IsInFreeSpins());
        if (_multiplierText) _multiplierText->SetText(fmt::format("x{}", multiplier));
    });
    Object().SetActive(false);
}

}
