// What the player is told when the server knows a newer version of the game.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/streams/Container.h"
#include "runtime/templates/Event.h"

namespace App {

class IBIManager;
struct IClientsManager;

// This version cannot play any more: the only way on is the store.
class ForceUpdatePopup : public Popup {
    void Start() override;
    void UpdateButtonClick();

    Injected<IBIManager> _biManager;
    Injected<IClientsManager> _clientsManager;
};

// The view of an update that can wait.
class SoftUpdate : public Component {
public:
    void StartIntroAnim();

private:
    void OpenStoreUpdate();
    // For its animations.
    void PlayRichAnim();
    void InvokeOnHidden() { _onHidden.Invoke(); }

    Injected<IBIManager> _biManager;
    Injected<IClientsManager> _clientsManager;
    Ref<Skeleton> richSpineAnim;
    Ref<SceneObject> fireworksParticle;
    Event<> _onHidden;
};

class SoftUpdatePopup : public Popup {
    void Start() override { _view->StartIntroAnim(); }

    Ref<SoftUpdate> _view;
};

}
