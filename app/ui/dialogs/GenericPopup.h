// A title, a text and one button.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class IImageDownloadManager;

class GenericPopup : public Popup {
public:
    using Settings = GenericPopupSettings;

    void Init(std::shared_ptr<PopupSettings> settings) override;

private:
    // Listed by name in EXPOSE, so a rename has to be made there too.
    void OkButtonClick();
    void LoadBackground(const std::string& url);

    Injected<IImageDownloadManager> _imageDownloadManager;
    Ref<Text> m_Title, m_Content, m_OkButtonText;
    Ref<SceneObject> m_CloseButton;
    // LoadBackground's answer enables one of the two backgrounds and disables the other.
    Ref<Image> m_BackgroundImg, _backgroundRawImg, _picture;
    // Empty when the settings bring none.
    std::function<void()> m_ButtonClickHandler;
};

}
