/*
 * Fills the menu's categories with named actions. A window button is an ordinary action that calls
 * Toggle, and all window buttons share one last opened window, so opening one closes the one
 * before it.
 */
#include "app/features/tester/menu/TestToolLayout.h"

namespace App {

void TestToolLayout::AddButton(const std::string& category, const std::string& name, std::function<void()> action,
                               bool onlyInMachine) {
    TestToolCategory& buttons = Layout[category];
    if (buttons.contains(name)) throw std::invalid_argument("Duplicated button key");
    buttons[name] = {std::move(action), onlyInMachine};
}

void TestToolLayout::AddButton(const std::string& category, const std::string& name, SceneObject& window,
                               bool onlyInMachine) {
    AddButton(category, name, Bound(*this, [this, window = Ref(&window)] { Toggle(*window); }), onlyInMachine);
}

void TestToolLayout::Toggle(SceneObject& window) {
    // Must be read before the next line closes the last window. Otherwise a second click on the
    // same button would find it inactive and open it again.
    const bool wasOpen = _lastOpenedWindow.Get() == &window && window.IsActive();
    if (_lastOpenedWindow) _lastOpenedWindow->SetActive(false);
    _lastOpenedWindow = wasOpen ? nullptr : &window;
    window.SetActive(!wasOpen);
}

}
