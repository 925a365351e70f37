// Popups, by the name of their class, which is also the key of their template.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace App {

struct PopupSettings {
    virtual ~PopupSettings() = default;
};

// "GenericPopup": a title, a text and one button.
struct GenericPopupSettings : PopupSettings {
    std::string Title, Content, OkButtonText;
    std::function<void()> OkButtonClickHandler; // none: the button only closes
};

// "OopsPopup": something failed; its button closes the machine too.
struct OopsPopupSettings : PopupSettings {
    std::string PopupContent, ButtonText, UserID;
};

class IPopupManager {
public:
    virtual ~IPopupManager() = default;
    virtual void ShowPopup(std::string_view popup, std::shared_ptr<PopupSettings> settings = nullptr) = 0;
};

class IActivePopup {
public:
    virtual ~IActivePopup() = default;
    virtual void HideActivePopup() = 0; // if there is one
};

}
