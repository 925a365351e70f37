// The button of free spins always stops: the reels, or the wins on show.
#pragma once

#include "engine/hud/SpinButton.h"
#include "engine/hud/SpriteManager.h"

#include <map>

namespace KVR::SlotEngine::Client {

class FreeSpinButtonManager : public Component {
protected:
    void Awake() override;

private:
    void SetSpinButton(const std::string& mode, FreeSpinButton& button);
    void OnSpritesChanged(const SpriteTable& sprites);
    Asset<Sprite> TakeSprite(SpriteName name); // and remembers it as the last one, if it is there
    FreeSpinButton* Current() const;

    std::map<std::string, Ref<FreeSpinButton>> modeToSpinButtons;
    SpriteTable buttonSprites;
    SpriteName lastSpriteName = SpriteName::StopSpinningSpriteUp;
};

}
