/*
 * Opens and closes the menu by scaling its container. Both ways go through SetVisible, which
 * changes the flag, the shield and the shared state at once, before the animation ends.
 */
#include "app/lobby/tophud/MenuPanel.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(MenuPanel, Component, _container, _shield, SoundToggle, MusicToggle, PaytableButton, BackToLobbyButton,
       SettingsButton, AboutButton, HelpButton, RateUsButton, Hide)

namespace {

constexpr float ScaleSeconds = 0.25f;

}

void MenuPanel::Show() {
    _container->SetActive(true);
    SetVisible(true, Ease::OutBack);
}

void MenuPanel::Hide() {
    // The container is switched off only after it has shrunk, or the closing would not be seen.
    SetVisible(false, Ease::InBack).OnComplete([this] { _container->SetActive(false); });
}

TweenHandle MenuPanel::SetVisible(bool visible, Ease ease) {
    _isVisible = visible;
    _shield->SetActive(visible);
    _stateController->IsMenuOpen.Set(visible);
    Tween::StopAll(*_container);
    return Tween::Scale(*_container, visible ? 1.0f : 0.0f, ScaleSeconds).SetEase(ease);
}

}
