/*
 * Fills the panel's buttons with spin counts when the machine is initialized, and turns a count
 * into its label. The counts come from the machine's main definition, or from a default list if
 * that has none.
 */
#include "engine/hud/AutoSpinTextToSprite.h"

#include "engine/core/loading/SlotDefinitionFile.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(AutoSpinTextToSprite, Component, enableSpinUntilBonus, bonusText, autoSpinButtons, labels)

std::string AutoSpinTextToSprite::LabelOf(int count) const {
    if (count > 0) return std::to_string(count);
    std::string text = bonusText;
    // The text holds a backslash and an n as two characters; each pass turns one such pair into a
    // real line break, so "Until\nSpecial Feature" takes two lines.
    for (std::size_t at; (at = text.find("\\n")) != text.npos;)
        text.replace(at, 2, "\n");
    return text;
}

std::vector<int> AutoSpinTextToSprite::OptionsOf(const SlotDefinitionFile& sdf) const {
    auto main = sdf.root->Definition<SDF::SlotGameDefinition>("main");
    if (main && !main->autospin_quantity_options.empty()) return main->autospin_quantity_options;
    std::vector<int> options{200, 100, 50, 25};
    // At the front, the -1 survives when the list is cut to the number of buttons.
    if (enableSpinUntilBonus) options.insert(options.begin(), -1);
    return options;
}

// The last buttons show them; those before are not needed.
Routine AutoSpinTextToSprite::Initialize(Machine machine) {
    auto options = OptionsOf(*machine.sdf);
    auto room = std::min(autoSpinButtons.size(), labels.size());
    if (options.size() > room) {
        Log::Error("Error: AutoSpinButton received {} autospinQuantityOptions, Gui doesnt support more than {}",
                   options.size(), room);
        options.resize(room);
    }
    // The cut above keeps this unsigned subtraction from wrapping. With 6 buttons and 4 options,
    // buttons 0 and 1 are hidden and button 2 gets option 0.
    auto unused = room - options.size();
    for (std::size_t i = 0; i < room; ++i) {
        auto& button = *autoSpinButtons[i];
        button.Object().SetActive(i >= unused);
        if (i < unused) continue;
        button.autoSpinValue = options[i - unused];
        labels[i]->SetText(LabelOf(button.autoSpinValue));
    }
    co_return;
}

}
