// The bar across the top of the screen, in the lobby and over a machine. Both are bound in the lobby's scene.
#pragma once

#include "app/lobby/scene/LobbyViewBehavior.h"

#include <functional>

namespace App {

class BalancePanel;
class HudButton;
class LevelPanel;
class MenuPanel;
class ProfilePhoto;
class StoreButton;

class ITopHudView : public LobbyViewBehavior {
public:
    virtual void SetInteractable(bool interactable) = 0; // the whole bar
    virtual void MoveOut(std::function<void()> onComplete = nullptr) = 0;
    virtual void MoveIn(std::function<void()> onComplete = nullptr) = 0;
    // Each takes the place of the one before it.
    virtual void SetStoreButton(const SceneObject& original) = 0;
    virtual void SetWhatsHotButton(const SceneObject& original) = 0;

    Ref<App::BalancePanel> BalancePanel;
    Ref<App::LevelPanel> LevelPanel;
    Ref<App::ProfilePhoto> ProfilePhoto;
    Ref<App::MenuPanel> MenuPanel;
    Ref<HudButton> MenuButton, HomeButton;
    Ref<HudButton> WhatsHotButton;                 // none until it is loaded
    Ref<App::StoreButton> StoreButton;             // likewise
    float StoreButtonNotInteractableDuration = 10; // seconds
};

class ITopHudController {
public:
    virtual ~ITopHudController() = default;
    virtual ITopHudView& View() const = 0;
};

}
