/*
 * Fills a one-button popup from its settings and closes it when the button is clicked. Init sets
 * texts, picture and handler, and starts a download when a background address is given. The answer
 * to that download decides which of two background images is on.
 */
#include "app/ui/dialogs/GenericPopup.h"

#include "app/core/shortcuts/Views.h"
#include "app/ui/ViewSample.h"
#include "app/ui/images/IImageDownloadManager.h"

namespace App {

EXPOSE(GenericPopup, Popup, m_Title, m_Content, m_OkButtonText, m_CloseButton, m_BackgroundImg, _backgroundRawImg,
       _picture, OkButtonClick)

void GenericPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    // Settings of another type leave the popup's own texts, and the button then only closes it.
    if (!own) return;
    m_Title->SetText(own->Title);
    m_Content->SetText(own->Content);
    m_OkButtonText->SetText(own->OkButtonText);
    m_CloseButton->SetActive(own->HasCloseButton);
    ImageExtensions::SetImageFromAddressables(*_picture, own->Picture);
    m_ButtonClickHandler = own->OkButtonClickHandler;
    if (!own->BackgroundImgURL.empty()) LoadBackground(own->BackgroundImgURL);
}

// Its own background stays until the other one has come.
void GenericPopup::LoadBackground(const std::string& url) {
    // Bound to the popup, since the answer may come after it has gone.
    _imageDownloadManager->LoadImage(url, _backgroundRawImg, Bound(*this, [this](const std::string& loaded) {
                                         // An empty name brings back the popup's own background;
                                         // any other shows the loaded one instead.
                                         m_BackgroundImg->SetEnabled(loaded.empty());
                                         _backgroundRawImg->SetEnabled(!loaded.empty());
                                     }));
}

void GenericPopup::OkButtonClick() {
    // The handler is called before the popup starts to close.
    if (m_ButtonClickHandler) Guarded(this, "the handler of its button", m_ButtonClickHandler);
    ClosePopup();
}

namespace {

const ViewSample sample("GenericPopup", [](Container& services) {
    auto settings = std::make_shared<GenericPopup::Settings>();
    settings->Title = "OOPS";
    settings->Content = "It seems that your bonus has already expired.";
    settings->OkButtonText = "OK";
    settings->HasCloseButton = true;
    services.Resolve<IPopupManager>().ShowPopup("GenericPopup", settings);
});

}

}
