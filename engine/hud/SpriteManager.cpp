/*
 * Builds one table with an entry for each sprite name and dispatches it as a whole. That happens
 * when the machine is initialized and again on each change of the localization, so a listener can
 * replace all of its pictures at once.
 */
#include "engine/hud/SpriteManager.h"

#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/signals/Localization.h"
#include "runtime/data/JsonFields.h"
#include "runtime/draw/Sprite.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

JSON_FIELDS(SpriteManager::SpriteNameToSprite, Required("key", &SpriteManager::SpriteNameToSprite::key),
            Required("value", &SpriteManager::SpriteNameToSprite::value))
EXPOSE(SpriteManager, Component, spriteNameToSprite)

void SpriteManager::Awake() {
    SignalHub::Global().AddListener<Project::Localization::ChangedSignal>(*this, &SpriteManager::UpdateSprites);
}

Routine SpriteManager::Initialize(Machine machine) {
    // Has to come before the update, which looks up the localized pictures under this name.
    gameName = machine.assetPath;
    UpdateSprites();
    co_return;
}

void SpriteManager::UpdateSprites() {
    for (auto& entry : EnumEntries(SpriteName{})) {
        auto name = SpriteName(entry.value);
        // An entry of the template wins over the localized picture, and the first one wins when a
        // key occurs twice.
        auto pair = std::find_if(spriteNameToSprite.begin(), spriteNameToSprite.end(),
                                 [name](auto& candidate) { return candidate.key == name; });
        sprites[name] = pair != spriteNameToSprite.end()
                            ? pair->value
                            : LocalizationManager::Instance().GetLocalizedSprite(gameName, std::string(entry.name));
    }
    SignalHub::Global().Dispatch<Project::Localization::SpritesChangedSignal>(sprites);
}

}
