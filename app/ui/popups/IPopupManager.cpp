/*
 * Builds the one-call ways to show a popup on the virtual ShowPopup: ShowOops and ShowNote fill in
 * settings, and ShowOnce drops a request that is already being processed.
 */
#include "app/ui/popups/IPopupManager.h"

namespace App {

void IPopupManager::ShowOnce(std::string_view popup, std::shared_ptr<PopupSettings> settings) {
    if (!settings) settings = std::make_shared<PopupSettings>();
    // With a message the text is compared, otherwise the class: two notes with the same content
    // but different titles give one popup while the first is there.
    if (IsProcessingPopup(popup, settings->Message())) return;
    settings->ForceDefaultPresenter = true;
    ShowPopup(popup, std::move(settings));
}

void IPopupManager::ShowOops(std::string_view content, std::string_view button) {
    auto settings = std::make_shared<OopsPopupSettings>();
    settings->PopupContent = content;
    settings->ButtonText = button;
    ShowOnce("OopsPopup", settings);
}

void IPopupManager::ShowNote(std::string_view title, std::string_view content, std::string_view button,
                             std::string_view picture) {
    auto settings = std::make_shared<GenericPopupSettings>();
    settings->Title = title;
    settings->Content = content;
    settings->OkButtonText = button;
    settings->Picture = picture;
    ShowOnce("GenericPopup", settings);
}

}
