/*
 * Small views that follow the machine's session and switch objects, masks, markers and texts to
 * match. Most subscribe to a state of the controller in Start and apply each value as it comes.
 * The progress bar and the mask first wait for the machine's UI to be visible. The text
 * configurator stands apart: it is handed its models through Init and applies them once to the
 * texts below it.
 */
#include "app/machine/hud/FeatureViews.h"

#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Tween.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/text/Text.h"

namespace App {

JSON_FIELDS(JackpotPanel, JSON_KEYS(JackpotPanel, Type, Objects))

EXPOSE(EnableInRespins, Component, gameObjects, spriteRenderers, texts, enable)
EXPOSE(HideInEndlessFreeSpins, Component)
EXPOSE(FreeSpinsForegroundElements, Component, endlessObjects, nonEndlessObjects)
EXPOSE(JackpotFeature, Component, panels, isReversed)
EXPOSE(MachineCustomMask, Component)
EXPOSE(ProgressBarView, Component, _locationId, IsHorizontal, StartPos, EndPos, MovingObject, ProgressText)
OPTIONAL_REFERENCES(ProgressBarView, ProgressText)
EXPOSE(OldTextConfigurator, Component)

namespace {

constexpr float MarkerSeconds = 0.5f;

void SetActive(const std::vector<Ref<SceneObject>>& objects, bool active) {
    for (auto& object : objects)
        object->SetActive(active);
}

}

void EnableInRespins::Start() {
    if (gameObjects.empty() && spriteRenderers.empty() && texts.empty()) gameObjects = {&Object()};
    _slotEngineController->RespinHandler.IsInRespins.Subscribe(*this, [this](bool isInRespins) {
        // With `enable` set, the targets show when isInRespins is true; without it, they show when
        // it is false.
        const bool isShown = enable == isInRespins;
        SetActive(gameObjects, isShown);
        for (auto& renderer : spriteRenderers)
            renderer->SetEnabled(isShown);
        for (auto& text : texts)
            text->SetEnabled(isShown);
    });
}

void HideInEndlessFreeSpins::Start() {
    _slotEngineController->IsEndlessFreeSpins.Subscribe(*this,
                                                        [this](bool isEndless) { Object().SetActive(!isEndless); });
}

void FreeSpinsForegroundElements::Start() {
    _slotEngineController->IsEndlessFreeSpins.Subscribe(*this, [this](bool isEndless) {
        SetActive(endlessObjects, isEndless);
        SetActive(nonEndlessObjects, !isEndless);
    });
}

void JackpotFeature::Awake() {
    _slotEngineController->OnFeatureStateChange.Subscribe(*this, &JackpotFeature::OnFeatureStateChange);
}

void JackpotFeature::OnFeatureStateChange(const SlotEngineController::FeatureState& state) {
    auto& [prize, qualifies] = state;
    // The states of other features arrive here too, and some carry no prize at all.
    if (!prize.bonus_prize || prize.bonus_prize->game_type != FeatureName) return;
    // Panels are matched by the spelling of their JackpotType, so renaming a value such as
    // collect_minor_jackpot breaks the match. The search ends at the first panel of that type.
    // With isReversed set, a bet that does not qualify gives true and shows the objects.
    for (auto& panel : panels)
        if (EnumName(panel.Type) == prize.collection_id) return SetActive(panel.Objects, isReversed != qualifies);
}

void MachineCustomMask::Start() {
    When(
        *this, [this] { return _slotEngineController->UIVisible(); },
        [this] { _slotEngineController->SlotEngineAPI().SetVisibilityIdsActive("SymbolMask", false); });
}

void ProgressBarView::Start() {
    When(
        *this, [this] { return _slotEngineController->UIVisible() && Object().IsActiveInHierarchy(); },
        [this] {
            // A null dictionary is filtered out here, because the handler dereferences it
            // unchecked.
            _slotEngineController->CollectionDictionary.WhereNotNull().Subscribe(
                *this, [this](const auto& collections) { OnCollections(*collections); });
        });
}

void ProgressBarView::OnCollections(const SlotEngineController::Collections& collections) {
    auto own = collections.find(_locationId);
    if (own == collections.end()) return;
    // The target must be set first: SetProgress compares the level with it and divides by it.
    SetTarget(own->second.targetCollecton);
    SetProgress(own->second.totalCollected);
}

// In the marker's parent's terms, since the machine is scaled with the screen.
void ProgressBarView::SetProgress(int level) {
    // A full bar reads as an empty one: 10 of 10 becomes "0/10" with the marker at the start. With
    // a target of 0, a level of 0 counts as full as well, which keeps it from the division below.
    const bool isFull = level >= _targetSteps;
    if (isFull) level = 0;
    if (ProgressText) ProgressText->SetText(fmt::format("{}/{}", level, _targetSteps));

    const Affine toParent = MovingObject->Parent()->ToLocal();
    const Vec2 start = toParent.Apply(StartPos->Position().XY()), end = toParent.Apply(EndPos->Position().XY());
    // From 0 to 200, level 3 of 10 puts the marker at 60.
    const Vec2 reached = isFull ? start : start + (end - start) * (float(level) / float(_targetSteps));
    // Only the coordinate along the bar is replaced; the other two stay as the template has them.
    Vec3 place = MovingObject->LocalPosition();
    (IsHorizontal ? place.x : place.y) = IsHorizontal ? reached.x : reached.y;
    // A move still under way would go on pulling the marker towards the former level.
    Tween::StopAll(*MovingObject);
    // The exchange stands first so that the flag is set even when the bar is full. The first
    // placing jumps, later ones glide, and a full bar jumps back to its start.
    if (std::exchange(_initialDone, true) && !isFull)
        Tween::MoveLocal(*MovingObject, place, MarkerSeconds);
    else
        MovingObject->SetLocalPosition(place);
}

void OldTextConfigurator::Init(const std::vector<TextModel>& models) {
    const auto texts = Object().GetAllInChildren<Text>();
    for (auto& model : models) {
        // Names need not be unique: only the first text found with the name is changed, and a
        // model without a match is skipped.
        auto found = std::ranges::find_if(texts, [&](Text* text) { return text->Object().Name() == model.ObjectName; });
        if (found == texts.end()) continue;
        Text& text = **found;
        if (!model.Font.empty()) text.SetFont(model.Font);
        if (!model.FontMaterial.empty()) text.SetStyle(model.FontMaterial);
        // A text that is fully clear keeps its colour, so that it does not appear just because its
        // font was set.
        if (text.GetColor() != Color::Clear()) text.SetColor(model.Color);
    }
}

}
