// An app that shows nothing: tests override what they want to hear of.
#pragma once

#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"

namespace Tests {

using namespace App;

// Takes every order and does nothing: GetPopup finds no popup and nothing is ever on its way.
// Settings are dropped as well, so no OnShow or OnHide is called from here.
struct NoPopups : IPopupManager {
    void ShowPopup(std::string_view, std::shared_ptr<PopupSettings>) override {}
    Popup* GetPopup(std::string_view) const override { return nullptr; }
    bool IsProcessingPopup(std::string_view, std::string_view) const override { return false; }
    void HidePopup(std::string_view) override {}
    void HideAll() override {}
    void SetPresenter(PopupPresenter) override {}
};

// A screen asked for never comes: its init callback is not called, no name is active or
// processing, and the active definition stays null, which callers must expect.
struct NoScreens : IScreenManager {
    void DisplayScreen(std::string_view, std::string_view, std::function<void(ScreenBase&)>) override {}
    void ReplaceActiveScreen(std::string_view, std::string_view) override {}
    void CloseScreen(std::shared_ptr<ScreenDefinition>, bool) override {}
    std::shared_ptr<ScreenDefinition> ActiveScreenDefinition() const override { return nullptr; }
    bool IsActive(std::string_view) const override { return false; }
    bool IsProcessingScreen(std::string_view) const override { return false; }
};

}
