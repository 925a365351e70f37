#include "app/lobby/tophud/MenuPanel.h"

#include "runtime/draw/Camera.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(MenuPanel, Component, _container, _clickCheckTransforms, SoundToggle, MusicToggle, PaytableButton,
       BackToLobbyButton, SettingsButton, AboutButton, HelpButton, RateUsButton)

namespace {

constexpr float ScaleSeconds = 0.25f;

}

void MenuPanel::Show() {
    _container->SetActive(true);
    SetVisible(true, Ease::OutBack);
}

void MenuPanel::Hide() {
    SetVisible(false, Ease::InBack).OnComplete([this] { _container->SetActive(false); });
}

TweenHandle MenuPanel::SetVisible(bool visible, Ease ease) {
    _isVisible = visible;
    _stateController->IsMenuOpen.Set(visible);
    Tween::StopAll(*_container);
    return Tween::Scale(*_container, visible ? 1.0f : 0.0f, ScaleSeconds).SetEase(ease);
}

void MenuPanel::Update() {
    if (!_isVisible || !Input::WentDown()) return;
    const View view = Camera::MainView();
    const auto isTouched = [&](auto& area) { return view.IsInRectangle(*area, Input::PointerPosition()); };
    if (std::none_of(_clickCheckTransforms.begin(), _clickCheckTransforms.end(), isTouched)) Hide();
}

}
