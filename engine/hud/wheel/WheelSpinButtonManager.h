// The wheel's own button lets the player start it before it starts by itself.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/definition/BonusGameDefinitions.h"
#include "engine/hud/SpinButton.h"
#include "engine/hud/SpriteManager.h"
#include "engine/reels/TurboSpeed.h"

namespace KVR::SlotEngine::Client {

class WheelSpinButtonManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    enum class WheelSpinState { IDLE, SPINNING };

    void SetSpinButton(WheelSpinButton& button);
    Routine DelaySpin(float seconds);
    void OnSpinButtonDown();
    void OnSpinButtonUp();
    void OnSpinButtonUpAsButton();
    void Reset();
    void Wear(SpriteName name);
    Asset<Sprite> TakeSprite(SpriteName name); // and remembers it as the last one, if it is there

    int spinStartDelay = 2000; // milliseconds, for definitions that name none

    Ref<WheelSpinButton> spinButton;
    WheelSpinState wheelSpinState = WheelSpinState::IDLE;
    std::shared_ptr<SDF::Root> _definition;
    SpriteTable buttonSprites;
    SpriteName lastSpriteName = SpriteName::SpinSpriteUp;
    TurboSpeed turboSpeed;
};

}
