// Offers the machine's numbers of automatic spins on the buttons of the panel.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/hud/HudButtons.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

class AutoSpinTextToSprite : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;
    std::string LabelOf(int count) const; // below 1: until a special feature

private:
    std::vector<int> OptionsOf(const SlotDefinitionFile& sdf) const;

    bool enableSpinUntilBonus = true; // among the default options
    std::string bonusText = "Until\\nSpecial Feature";
    std::vector<Ref<AutoSpinButton>> autoSpinButtons;
    std::vector<Ref<Text>> labels; // of the buttons, in their order
};

}
