/*
 * Keeps a table of labels keyed by location name and writes a prize's value into the matching
 * label as text or sprite. Awake fills the table from the numbered children and, once the manager
 * signals that it is ready, registers this component for its mode; other locations can be added
 * later. Every request to show a value looks its label up first and does nothing if there is none.
 * Texts made from a prefab last until the component is disabled, and are then made anew when
 * needed.
 */
#include "engine/hud/pickem/PickemMatchGameOverlayElements.h"

#include "engine/core/ModeData.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/reels/Reel.h"
#include "engine/wins/audio/LowerCase.h"
#include "runtime/data/NumberText.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(PickemMatchGameOverlayElements, Component, spritePrizeValues, spritePrizeValuesMissed, pickedTextPrefab,
       unpickedTextPrefab)
OPTIONAL_REFERENCES(PickemMatchGameOverlayElements, pickedTextPrefab, unpickedTextPrefab)

void PickemMatchGameOverlayElements::Awake() {
    for (auto* child : Object().Children())
        if (TextToInteger(child->Name()))
            prizeObjects[child->Name()] = {child, child->GetInChildren<SpriteRenderer>(true),
                                           child->GetInChildren<Text>(true)};
    // Registration waits for this signal because the manager fills its table of modes just before
    // sending it, and drops a registration for a mode that is not in the table.
    auto& game = GameHubOf(*this);
    game.AddListener<Project::PickemMatch::PickemMatchManagerInitializedSignal>(*this, [this, &game] {
        game.Dispatch<Project::PickemMatch::RegisterOverlayElementsSignal>(ModeData::Of(*this), *this);
    });
}

void PickemMatchGameOverlayElements::OnEnable() {
    // Labels must start hidden: ShowMissedValues takes an active part to be the value of a pick
    // and leaves it alone.
    for (auto& [location, label] : prizeObjects) {
        if (label.spritePrize) label.spritePrize->Object().SetActive(false);
        if (label.textPrize) label.textPrize->Object().SetActive(false);
    }
}

void PickemMatchGameOverlayElements::OnDisable() {
    for (auto& made : std::exchange(instantiatedPrefabs, {})) {
        if (!made) continue;
        // References into the copy are cleared before it is destroyed, so that ShowText finds no
        // text and instantiates a new one next time. Labels with a text of their own keep it.
        for (auto& [location, label] : prizeObjects)
            if (label.textPrize && label.textPrize->Object().IsChildOf(*made)) label.textPrize = nullptr;
        made->Destroy();
    }
}

void PickemMatchGameOverlayElements::AddLocation(SceneObject& location) {
    auto& label = prizeObjects[location.Name()];
    // An empty rootObj marks an entry that was just created, so a label found by Awake is kept.
    // The new entry has no sprite renderer, so only texts can appear on it.
    if (!label.rootObj) label = {&location, {}, {}};
}

PickemMatchGameOverlayElements::PrizeObject* PickemMatchGameOverlayElements::Find(const std::string& location) {
    // Uses find, since operator[] would add an entry for an unknown name and raise
    // GetPrizeLocationCount.
    auto found = prizeObjects.find(location);
    return found == prizeObjects.end() || !found->second.rootObj ? nullptr : &found->second;
}

void PickemMatchGameOverlayElements::ShowTextValuePrize(const std::string& location, const std::string& text) {
    if (auto* label = Find(location)) ShowText(*label, text, pickedTextPrefab);
}

void PickemMatchGameOverlayElements::ShowSpriteValuePrize(const std::string& location, const std::string& spriteName) {
    if (auto* label = Find(location)) ShowSprite(*label, spriteName, spritePrizeValues);
}

void PickemMatchGameOverlayElements::ShowMissedValues(const ByLocation& texts, const ByLocation& sprites) {
    auto isShown = [](auto& part) { return part && part->Object().IsActive(); };
    for (auto& [location, name] : sprites)
        if (auto* label = Find(location); label && !isShown(label->spritePrize))
            ShowSprite(*label, name, spritePrizeValuesMissed);
    for (auto& [location, text] : texts)
        if (auto* label = Find(location); label && !isShown(label->textPrize))
            ShowText(*label, text, unpickedTextPrefab);
}

void PickemMatchGameOverlayElements::ShowText(PrizeObject& label, const std::string& text,
                                              const Ref<SceneObject>& prefab) {
    // The prefab matters only for the first text of a label; later calls reuse that text,
    // whichever prefab they pass.
    if (!label.textPrize && prefab) {
        auto place = label.rootObj->Position();
        auto& made = Instantiate(*prefab, {label.rootObj.Get(), &place});
        instantiatedPrefabs.push_back(&made);
        label.textPrize = made.GetInChildren<Text>(true);
    }
    if (!label.textPrize) return;
    label.textPrize->SetText(text);
    label.textPrize->Object().SetActive(true);
}

void PickemMatchGameOverlayElements::ShowSprite(PrizeObject& label, const std::string& name,
                                                const std::vector<Asset<Sprite>>& sprites) {
    if (!label.spritePrize) return;
    // Names match regardless of case and the first match wins. Without a match the sprite is
    // cleared.
    auto found = std::find_if(sprites.begin(), sprites.end(),
                              [&](auto& sprite) { return sprite && LowerCase(sprite->name) == LowerCase(name); });
    label.spritePrize->SetSprite(found == sprites.end() ? nullptr : *found);
    label.spritePrize->Object().SetActive(true);
}

}
