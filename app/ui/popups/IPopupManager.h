// Popups, by the name of their class, which is also the key of their template.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

namespace Runtime {
class Camera;
}

namespace App {

class Popup;

enum class PopupOrder {
    OnTopOfOpenPopup,
    BehindOfOpenPopup, // it comes when those before it have gone
    SeparatePopup      // shown at once, beside the others
};

// What a popup is shown with. Popups that want to know more derive their own.
struct PopupSettings {
    virtual ~PopupSettings() = default;

    App::PopupOrder PopupOrder = PopupOrder::OnTopOfOpenPopup;
    bool HideActivePopup = false, HideOtherPopups = false; // before it comes
    bool ForceDefaultPresenter = false;                    // at once, also during a spin
    std::function<void(Popup&)> OnLoaded;
    std::function<void()> OnShow;
    std::function<void()> OnHide; // once it has gone, or could not be shown at all

    // Of a popup that serves for many messages, what tells one from another.
    virtual std::string_view Message() const { return {}; }
};

// "GenericPopup": a title, a text and one button.
struct GenericPopupSettings : PopupSettings {
    std::string Title, Content, OkButtonText;
    std::string BackgroundImgURL; // empty: its own
    std::string Picture;          // beside the text; empty: a megaphone
    bool HasCloseButton = false;
    std::function<void()> OkButtonClickHandler; // none: the button only closes

    std::string_view Message() const override { return Content; }
};

// "OopsPopup": something failed; its button closes the machine too, and support finds the player by the id on it.
struct OopsPopupSettings : PopupSettings {
    std::string PopupContent, ButtonText;

    std::string_view Message() const override { return PopupContent; }
};

// Decides when a popup that is ready comes: it calls `show` then, or never.
using PopupPresenter = std::function<void(Popup& popup, std::function<void()> show)>;

// Popups count as waiting from the moment they have their place until they are hidden, also while another one is in
// front. Separate ones never do.
class IPopupManager {
public:
    virtual ~IPopupManager() = default;
    virtual void ShowPopup(std::string_view popup, std::shared_ptr<PopupSettings> settings = nullptr) = 0;
    // For buttons, which may be tapped twice, and for news that may come twice. It comes at once, also during a round.
    void ShowOnce(std::string_view popup, std::shared_ptr<PopupSettings> settings = nullptr);
    // What went wrong, and what else the player should know. Both come at once, also during a spin.
    void ShowOops(std::string_view content, std::string_view button = "OK");
    void ShowNote(std::string_view title, std::string_view content, std::string_view button = "OK",
                  std::string_view picture = {});
    // The first waiting one of exactly that class, or of any; none when there is none.
    virtual Popup* GetPopup(std::string_view popup = {}) const = 0;
    bool IsWaitingPopup(std::string_view popup = {}) const { return GetPopup(popup); }
    // It loads, waits or is shown; with a message, one that says the same.
    virtual bool IsProcessingPopup(std::string_view popup, std::string_view message = {}) const = 0;
    virtual void HidePopup(std::string_view popup) = 0; // or stops its load
    void HidePopups(std::initializer_list<std::string_view> popups) {
        for (auto popup : popups)
            HidePopup(popup);
    }
    virtual void HideAll() = 0;
    virtual void SetPresenter(PopupPresenter presenter) = 0;
    void SetDefaultPresenter() { SetPresenter(nullptr); } // every popup comes at once
};

// The one that came last, while it is there.
class IActivePopup {
public:
    virtual ~IActivePopup() = default;
    virtual Popup* ActivePopup() const = 0;
    bool IsActivePopup() const { return ActivePopup(); }
    virtual void HideActivePopup() = 0; // if there is one
};

struct IPopupVisibilityEvents {
    Command<Popup*> OnPopupShow, OnPopupHide;
};

class IPopupDimmer {
public:
    virtual ~IPopupDimmer() = default;
    virtual void SetDimmerActive(bool active) = 0; // the active popup may keep it
};

class IPopupsCamera {
public:
    virtual ~IPopupsCamera() = default;
    virtual Runtime::Camera* Camera() const = 0;
    virtual Runtime::Camera* CameraVfx() const = 0;
};

class ILoadingPopups {
public:
    virtual ~ILoadingPopups() = default;
    virtual bool HasLoadingPopup(std::string_view popup = {}) const = 0; // of that class, or any
};

}
