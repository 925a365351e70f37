/*
 * Delivers finished texts to where they are seen. Version texts are set directly, tips travel on
 * as signals, and the remaining locations go to the overlays of the mode on show. Overlays
 * register themselves under their mode, and those of "main" stand in for a mode that has none. The
 * turbo label is looked up by tag and may turn up only with a later overlay.
 */
#include "engine/core/api/Engine.h"
#include "engine/core/signals/BetTip.h"
#include "engine/core/signals/MaxBetTip.h"
#include "engine/core/signals/UI.h"
#include "engine/hud/HudManager.h"

namespace KVR::SlotEngine::Client {

void HudManager::ListenToTexts() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::UI::DisplayTextSignal>(*this, &HudManager::OnDisplayText);
    hub.AddListener<Project::UI::RefreshTextSignal>(*this, &HudManager::OnRefreshText);
    hub.AddListener<Project::UI::RegisterOverlayElementsSignal>(*this, &HudManager::RegisterOverlayElements);
    hub.AddListener<Project::UI::SetSpinModeSignal>(*this, &HudManager::OnSetSpinMode);
    hub.AddListener<Project::UI::TurboButtonPressedSignal>(*this, &HudManager::OnUpdateTurboSpeed);
}

void HudManager::FindTexts() {
    auto texts = Object().GetAllInChildren<Text>(true);
    auto find = [&texts](Ref<Text>& text, std::string_view tag) {
        // A reference that is already set is kept, which makes it harmless to call FindTexts again
        // for each new overlay.
        if (text) return;
        auto tagged = std::find_if(texts.begin(), texts.end(), [tag](auto* one) { return one->Object().Tag() == tag; });
        if (tagged != texts.end()) text = *tagged;
    };
    find(turboLabelTextMesh, "TurboButton");
    find(clientVersionTextMesh, "ClientVersion");
    find(serverVersionTextMesh, "ServerVersion");
}

void HudManager::OnDisplayText(TextLocationId location, const std::string& text) {
    auto& hub = SignalHub::Global();
    auto setText = [&text](const Ref<Text>& place) {
        if (place) place->SetText(text);
    };
    switch (location) {
    case TextLocationId::CLIENT_VERSION:
        return setText(clientVersionTextMesh);
    case TextLocationId::SERVER_VERSION:
        return setText(serverVersionTextMesh);
    case TextLocationId::BET_TIP1:
        return hub.Dispatch<Project::BetTip::BetToolTip1Signal>(text);
    case TextLocationId::BET_TIP2:
        return hub.Dispatch<Project::BetTip::BetToolTip2Signal>(text);
    case TextLocationId::MAX_BET_TIP1:
        return hub.Dispatch<Project::MaxBetTip::MaxBetToolTip1Signal>(text);
    case TextLocationId::MAX_BET_TIP2:
        return hub.Dispatch<Project::MaxBetTip::MaxBetToolTip2Signal>(text);
    case TextLocationId::MAX_BET_TIP3:
        return hub.Dispatch<Project::MaxBetTip::MaxBetToolTip3Signal>(text);
    default:
        for (auto& overlay : ShownOverlays())
            if (overlay) overlay->SetText(location, text);
    }
}

void HudManager::OnRefreshText(TextLocationId location, const std::string& text) {
    // Without overlays a refresh is dropped altogether, even for locations that do not need one.
    if (ShownOverlays().empty()) return;
    auto setRefreshMode = [this](bool on) {
        for (auto& overlay : ShownOverlays())
            if (overlay) overlay->SetRefreshMode(on);
    };
    // Refresh mode has to surround the delivery: while it is on, an overlay leaves bottom bar
    // lines that are empty as they are. It must be off again afterwards, or the next ordinary
    // message could not fill an empty line.
    setRefreshMode(true);
    OnDisplayText(location, text);
    setRefreshMode(false);
}

void HudManager::RegisterOverlayElements(OverlayElements& elements, const std::string& mode) {
    auto& own = modeToOverlayElementsDict[mode];
    // Overlays that no longer exist are removed before the new one joins, so the list does not
    // grow with dead references.
    std::erase_if(own, [](auto& overlay) { return !overlay; });
    own.push_back(&elements);
    FindTexts(); // a mode's controls come after the HUD, and may bring the turbo button
    if (turboIndex < 0) OnUpdateTurboSpeed();
}

HudManager::Overlays& HudManager::ShownOverlays() {
    auto own = modeToOverlayElementsDict.find(ShownMode());
    // The result is a reference, so something must exist to refer to. Looking up "main" creates an
    // empty list when there is none, and callers then loop over nothing.
    return own == modeToOverlayElementsDict.end() ? modeToOverlayElementsDict["main"] : own->second;
}

void HudManager::OnSetSpinMode() {
    if (currentFreeSpinNumber > 0) ShowBet();
}

void HudManager::OnUpdateTurboSpeed() {
    if (!turboLabelTextMesh || turboOptions.empty()) return;
    // The index wraps around: with three options it runs 0, 1, 2 and back to 0. From the starting
    // value of -1 it reaches 0.
    turboIndex = (turboIndex + 1) % int(turboOptions.size());
    float speed = turboOptions[std::size_t(turboIndex)];
    turboLabelTextMesh->SetText("Turbo Value:" + FormatNumber(speed, "0.0"));
    SignalHub::Global().Dispatch<Project::UI::SetMachineTurboSpeedSignal>(speed);
}

}
