// The pictures of the HUD's buttons: the template's, or the machine's localised ones. They are handed to the buttons'
// managers whenever they change.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/Records.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

using SpriteTable = OrderedMap<SpriteName, Asset<Sprite>>;

inline Asset<Sprite> FindSprite(const SpriteTable& sprites, SpriteName name) { // none when there is none
    auto found = sprites.find(name);
    return found == sprites.end() ? nullptr : found->second;
}

class SpriteManager : public Component, public MachinePart {
public:
    struct SpriteNameToSprite {
        SpriteName key = SpriteName::SpinSpriteUp;
        Asset<Sprite> value;
    };

    Routine Initialize(Machine machine) override;
    const SpriteTable& GetSprites() const { return sprites; }

protected:
    void Awake() override;

private:
    void UpdateSprites();

    std::vector<SpriteNameToSprite> spriteNameToSprite;
    std::string gameName;
    SpriteTable sprites;
};

}
