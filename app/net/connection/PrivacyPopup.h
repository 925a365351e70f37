// Asks a new player to agree to the terms. Then the curtains open, and the game begins.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Container.h"

namespace App {

class IBIManager;
struct IClientsManager;

class PrivacyPopup : public Popup {
public:
    Subject<bool> PrivacyApproved; // once

    void OnPositiveButtonClick();
    void PrivacyPolicyButtonClick();
    void TermsOfUseButtonClick();

private:
    void Start() override;
    void OnCurtainsOpened() { ClosePopup(); } // by the animation

    Ref<Animator> _animator;
    Injected<IBIManager> _biManager;
    Injected<IClientsManager> _clientsManager;
    bool _approved = false;
};

}
