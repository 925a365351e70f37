/*
 * Matches each listed text with a label among the children by object name and overrides only the
 * style, font or colour that the entry sets.
 */
#include "engine/hud/popups/TextConfigurator.h"

#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(TextConfigurator, Component)

void TextConfigurator::Init(const std::vector<PopupTextData>& texts) {
    auto labels = Object().GetAllInChildren<Text>();
    for (auto& text : texts) {
        auto found = std::find_if(labels.begin(), labels.end(),
                                  [&text](Text* label) { return label->Object().Name() == text.ObjectName; });
        // Entries without a label are skipped. If several labels share the name, only the first
        // found is changed.
        if (found == labels.end()) continue;
        if (!text.FontMaterial.empty()) (*found)->SetStyle(text.FontMaterial);
        if (!text.Font.empty()) (*found)->SetFont(text.Font);
        if (text.Color != Color::Clear()) (*found)->SetColor(text.Color);
    }
}

}
