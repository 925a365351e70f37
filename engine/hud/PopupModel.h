// A machine's description of one of its popups: pictures, sounds and texts. Its object carries the name under which it
// is asked for. The template's own component is used, not a copy.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/draw/Sprite.h"
#include "runtime/sound/SoundClip.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class PopupModel : public Component {
public:
    // Fills in the numbers of the spin that is played.
    virtual void SetData(int /*gameId*/) {}

    Asset<Sprite> backgroundImg, buttonImg, buttonPressedImg; // none: the popup's own
    Asset<SoundClip> Sound;                                   // when it opens
    Asset<SoundClip> winningSound;                            // for an app that shows the popup itself
    bool MuteSlotAudio = false;                               // while that plays
    bool OverrideTemplate = false;                            // the popup is the machine's own too
    Ref<SceneObject> ExternalAnimation;                       // brings it and takes it away
};

}
