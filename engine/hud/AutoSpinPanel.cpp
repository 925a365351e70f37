/*
 * Slides the mask of the panel between its starting height and an end mark, and starts automatic
 * spins once a number is chosen. Open and Close only set the direction; Update moves the mask and
 * switches the component off when hiding ends. A choice closes the panel first, and a routine then
 * waits until the component is off and the engine is ready before it shows the count and sends the
 * spin signal. Later counter updates change the number or clear it at zero.
 */
#include "engine/hud/AutoSpinPanel.h"

#include "engine/core/ModeData.h"
#include "engine/core/api/Engine.h"
#include "engine/core/signals/SpinButtonManager.h"
#include "runtime/core/Motion.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(AutoSpinPanel, Component, panelStyle, autoSpinMask, endMaskPosition, maskedObjects, autoSpinCountPanel,
       autoSpinLabels, autoSpinCountText, fRevealSpeed, OnTapBeside)
OPTIONAL_REFERENCES(AutoSpinPanel, autoSpinLabels)

namespace {

constexpr double ClosedCheck = 0.1; // seconds

void SetActive(const Ref<SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
}

}

// Each game mode has a panel of its own.
template <class S, class F>
void AutoSpinPanel::ListenInOwnMode(F method) {
    // The modes are compared when a signal arrives, not when the listener is added, so registering
    // once in Awake is enough even if the shown mode changes later.
    SignalHub::Global().AddListener<S>(*this, [this, method](auto... arguments) -> void {
        if (ShownMode() == ModeData::Of(*this)) (this->*method)(arguments...);
    });
}

void AutoSpinPanel::Awake() {
    ListenInOwnMode<Project::AutoSpin::AutoSpinPanelOpenSignal>(&AutoSpinPanel::Open);
    ListenInOwnMode<Project::AutoSpin::AutoSpinPanelCloseSignal>(&AutoSpinPanel::Close);
    ListenInOwnMode<Project::AutoSpin::AutoSpinButtonPressedSignal>(&AutoSpinPanel::OnAutoSpinButtonPressed);
    ListenInOwnMode<Project::AutoSpin::AutoSpinCounterUpdateSignal>(&AutoSpinPanel::OnCounterUpdate);
    SetActive(autoSpinLabels, false);
    SetActive(autoSpinCountPanel, false);
    // Hiding brings the mask back to this height, so it has to be read before Update first moves
    // the mask.
    startingMaskPos = autoSpinMask->LocalPosition().y;
    SetActiveAndEnabled(false);
}

void AutoSpinPanel::SetActiveAndEnabled(bool active) {
    for (auto& part : {endMaskPosition, autoSpinMask, maskedObjects})
        part->SetActive(active);
    SetEnabled(active);
}

void AutoSpinPanel::Open() {
    panelState = PanelStates::SHOWING;
    SetActiveAndEnabled(true);
}

void AutoSpinPanel::Close() {
    panelState = PanelStates::HIDING;
    // The component is off once the panel has closed, and Update has to run for the hiding to end.
    // If the mask is already at its start, the next Update finishes at once.
    SetEnabled(true);
}

// The spin button then closes the panel.
void AutoSpinPanel::OnTapBeside() {
    SignalHub::Global().Dispatch<Project::SpinButtonManager::SpinButtonDownEvent>();
    SignalHub::Global().Dispatch<Project::SpinButtonManager::SpinButtonUpEvent>();
}

void AutoSpinPanel::Update() {
    // A fully opened panel rests in this state with the component still on, so IsEnabled stays
    // true until hiding has ended.
    if (panelState == PanelStates::INACTIVE) return;
    const bool isShowing = panelState == PanelStates::SHOWING;
    const float end = isShowing ? endMaskPosition->LocalPosition().y : startingMaskPos;
    Vec3 place = autoSpinMask->LocalPosition();
    place.y = MoveTowards(place.y, end, fRevealSpeed * Time::Delta());
    autoSpinMask->SetLocalPosition(place);
    // The exact comparison relies on MoveTowards landing on the end itself. At speed 4 and a frame
    // of 0.02 s, a step is at most 0.08 units.
    if (place.y != end) return;
    if (isShowing)
        panelState = PanelStates::INACTIVE;
    else
        SetActiveAndEnabled(false);
}

void AutoSpinPanel::OnAutoSpinButtonPressed(int count) {
    if (IsEnabled() && panelState == PanelStates::HIDING) return; // a quick second tap, or one after a tap beside it
    Close();
    StartRoutine(StartWhenClosed(count));
}

Routine AutoSpinPanel::StartWhenClosed(int count) {
    while (IsEnabled() || !Engine::Get().CanAutoSpin())
        co_await Seconds(ClosedCheck);
    ShowCount(count);
    SignalHub::Global().Dispatch<Project::AutoSpin::AutoSpinSignal>(count);
}

void AutoSpinPanel::OnCounterUpdate(int count) {
    // A negative count is still shown: ShowCount takes its label from LabelOf, which returns the
    // bonus text for it.
    if (count != 0 && autoSpinCountText) {
        ShowCount(count);
        return;
    }
    SetActive(autoSpinLabels, false);
    SetActive(autoSpinCountPanel, false);
}

void AutoSpinPanel::ShowCount(int count) {
    SetActive(autoSpinLabels, true);
    if (!autoSpinCountText) return;
    auto* choices = Get<AutoSpinTextToSprite>();
    auto label = choices ? choices->LabelOf(count) : std::to_string(count);
    if (panelStyle == PanelStyle::POPUP)
        SetActive(autoSpinCountPanel, true);
    else
        label = "AUTO SPIN " + label;
    autoSpinCountText->SetText(label);
}

}
