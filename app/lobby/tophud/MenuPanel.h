// The menu that drops from the top bar. A tap anywhere else closes it, and does no more.
#pragma once

#include "app/lobby/scene/ILobbyStateController.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Toggle.h"

namespace App {

class MenuPanel : public Component {
public:
    bool IsVisible() const { return _isVisible; }
    void Show();
    void Hide();
    void Toggle() { _isVisible ? Hide() : Show(); }

    Ref<Runtime::Toggle> SoundToggle, MusicToggle;
    Ref<Button> PaytableButton, BackToLobbyButton, SettingsButton, AboutButton, HelpButton, RateUsButton;

private:
    TweenHandle SetVisible(bool visible, Ease ease);

    Injected<ILobbyStateController> _stateController;

    Ref<SceneObject> _container, _shield;
    bool _isVisible = false;
};

}
