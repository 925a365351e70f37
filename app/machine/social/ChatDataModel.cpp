/*
 * Finds the words for an entry's Id among the known chat texts and, when the entry is chosen,
 * hands it to the panel above it.
 */
#include "app/machine/social/ChatDataModel.h"

#include "app/machine/social/SocialPanelManager.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(ChatDataModel, Component, Id, Value, AssetUrl, textField, Send)
OPTIONAL_REFERENCES(ChatDataModel, textField)

void ChatDataModel::Start() {
    const auto& texts = _socialDataManager->ChatTexts.Value();
    const auto text = std::find_if(texts.begin(), texts.end(), [this](auto& known) { return known.Id == Id; });
    Value = text == texts.end() ? "" : text->Value;
    // An unknown Id leaves Value empty, and the label then keeps its text.
    if (textField && !Value.empty()) textField->SetText(Value);
}

void ChatDataModel::Send() {
    Object().GetInParents<SocialPanelManager>()->SendChatMessage(*this);
}

}
