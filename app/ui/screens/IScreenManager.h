// Full screens, by the name of their class.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Ref.h"
#include "runtime/streams/Command.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace App {

class ScreenBase;
struct ScreenDefinition;

class IScreenManager {
public:
    virtual ~IScreenManager() = default;

    // Once no other screen is open, in the order asked for; an open one may be asked for again. Throws when the
    // configuration does not know the screen. With a theme, in its look if there is one. `prepare` gives the new screen
    // its parameters.
    virtual void DisplayScreen(std::string_view screen, std::string_view theme = {},
                               std::function<void(ScreenBase&)> prepare = nullptr) = 0;
    // For buttons, which may be tapped twice: not when it is open or yet to come.
    void DisplayOnce(std::string_view screen) {
        if (!IsProcessingScreen(screen)) DisplayScreen(screen);
    }
    // At once; the open screen stays until this one is shown.
    virtual void ReplaceActiveScreen(std::string_view screen, std::string_view theme = {}) = 0;
    void CloseCurrentActiveScreen(bool forceClose = true) {
        if (auto active = ActiveScreenDefinition()) CloseScreen(active, forceClose);
    }
    virtual void CloseScreen(std::shared_ptr<ScreenDefinition> screen, bool forceClose = false) = 0;

    virtual std::shared_ptr<ScreenDefinition> ActiveScreenDefinition() const = 0; // loading or shown; or none
    virtual bool IsActive(std::string_view screen) const = 0; // it is there, or one that derives from it; "": any
    bool IsOpenScreen() const { return IsActive({}); }
    virtual bool IsProcessingScreen(std::string_view screen) const = 0; // active or yet to come

    // With the screen's class: it begins to load, is shown, is gone.
    Command<std::string> ScreenOpening, ScreenOpened, ScreenClosed;
};

}
