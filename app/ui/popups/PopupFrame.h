// What the template "widgets/Popup" brings to the popup that uses it: how it comes and goes, its sounds, and a close
// button that works. What the popup's own fields say goes first.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/ui/Button.h"

namespace App {

class PopupFrame : public Component {
public:
    Ref<SceneObject> Panel;
    Ref<Button> CloseButton;
    PopupAnimationData ShowAnimation, HideAnimation;
    Asset<SoundClip> ShowSound, HideSound;
};

}
