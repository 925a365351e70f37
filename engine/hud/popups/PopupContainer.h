// What all popups of a machine share: the place where they appear, the dimmer behind them and their sound.
#pragma once

#include "runtime/sound/SoundSource.h"
#include "runtime/ui/Canvas.h"

namespace KVR::SlotEngine::Client::Popups {

using namespace Runtime;

class PopupContainer : public Component {
public:
    void SetCamera(Camera* camera);

    void PlaySound(const Asset<SoundClip>& clip, bool muteOthers); // mutes the machine meanwhile
    void StopSound(const Asset<SoundClip>& clip);                  // unless another one has taken its place

    Ref<SceneObject> Transform, Dimmer, AnimationCanvas;

protected:
    void Awake() override;

private:
    void UnMuteOthers();

    Ref<SoundSource> AudioSource;
    Ref<Canvas> DimmerCanvas;
    TimerHandle _unmuting;
    bool _othersMuted = false;
};

}
