/*
 * Keeps one free spin button for each mode and passes mouse signals on to the button of the mode
 * on show, together with the matching sprite. The name of the last sprite found is shared by all
 * modes, so buttons that register later, or a new sprite table, get the picture that fits the
 * present state. A completed press goes to the SignalManager as a stop.
 */
#include "engine/hud/FreeSpinButtonManager.h"

#include "engine/core/api/Engine.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(FreeSpinButtonManager, Component)

void FreeSpinButtonManager::Awake() {
    namespace Events = Project::FreeSpinButtonManager;
    auto& hub = SignalHub::Global();
    hub.AddListener<Events::SetSpinButtonEvent>(*this, &FreeSpinButtonManager::SetSpinButton);
    hub.AddListener<Events::SpinButtonDownEvent>(*this, [this] {
        // The sprite is taken before the button is looked up, so its name is remembered even when
        // the shown mode has no button.
        auto sprite = TakeSprite(SpriteName::StopSpinningSpriteDown);
        if (auto* button = Current()) button->SetMouseDown(sprite);
    });
    hub.AddListener<Events::SpinButtonUpEvent>(*this, [this] {
        auto sprite = TakeSprite(SpriteName::StopSpinningSpriteUp);
        if (auto* button = Current()) button->SetMouseUp(sprite);
    });
    hub.AddListener<Events::SpinButtonUpAsButtonEvent>(*this, [] { SignalManager::Get().OnStopPressed(); });
    hub.AddListener<Project::Localization::SpritesChangedSignal>(*this, &FreeSpinButtonManager::OnSpritesChanged);
}

void FreeSpinButtonManager::SetSpinButton(const std::string& mode, FreeSpinButton& button) {
    modeToSpinButtons[mode] = &button;
    // Registration and the sprite table may come in either order: OnSpritesChanged repeats this
    // for the buttons already known.
    button.SetMouseUpSprite(FindSprite(buttonSprites, lastSpriteName));
}

void FreeSpinButtonManager::OnSpritesChanged(const SpriteTable& sprites) {
    buttonSprites = sprites;
    for (auto& [mode, button] : modeToSpinButtons)
        if (button) button->SetMouseUpSprite(FindSprite(buttonSprites, lastSpriteName));
}

Asset<Sprite> FreeSpinButtonManager::TakeSprite(SpriteName name) {
    auto sprite = FindSprite(buttonSprites, name);
    // A name missing from the table leaves the last one in place, though the caller still gets the
    // empty result.
    if (sprite) lastSpriteName = name;
    return sprite;
}

FreeSpinButton* FreeSpinButtonManager::Current() const {
    auto found = modeToSpinButtons.find(ShownMode());
    return found == modeToSpinButtons.end() ? nullptr : found->second.Get();
}

}
