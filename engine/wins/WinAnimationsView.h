// Where celebrations are shown, above everything else of the machine.
#pragma once

#include "engine/wins/WinAnimation.h"
#include "engine/wins/WinAnimationsAudioHandler.h"

namespace KVR::SlotEngine::Client::Animations::Win {

class WinAnimationsView : public Component {
public:
    void Add(const Template& animation);                                    // stays hidden
    WinAnimation* Find(WinAnimationType type, const std::string& id) const; // "": any of its type
    WinAnimationsAudioHandler& AudioHandler() { return Object().GetOrAdd<WinAnimationsAudioHandler>(); }

    // Those that nothing else takes; its EventTrigger hears them. Large wins take all until they are out of sight.
    void TakeTaps(bool take) { _taps->SetActive(take); }

private:
    Ref<SceneObject> _container, _taps;
    std::vector<Ref<WinAnimation>> _animations;
};

}
