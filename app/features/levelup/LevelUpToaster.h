// Tells a new level from below the top bar, while the player spins on.
#pragma once

#include "app/net/models/ProfileResponses.h"
#include "runtime/animation/Animator.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"

namespace App {

class IAudioManager;

class LevelUpToaster : public Component {
public:
    // Call it before the animation starts, since it also activates the object.
    void SetLevelData(const LevelData& level);
    void PlayIntro();
    // `onComplete` runs after the show time unless Hide or another Show comes first.
    void Show(std::function<void()> onComplete);
    void Hide();
    void RebindAnimator() { _animator->Rebind(); }
    void ShowBenefits();

    bool IsVisible() const { return _isVisible; }
    SceneObject& Panel() const { return *_benefitsPanel; }

private:
    Injected<IAudioManager> _audioManager;

    std::vector<Ref<SceneObject>> _benefitIconsPanel1, _benefitIconsPanel2; // daily, hourly, scratch, store
    Ref<SceneObject> _benefitsPanel, _iconsPanel1, _iconsPanel2;
    Ref<Animator> _animator;
    Ref<Text> _levelText, _vipText, _coinsText;
    Asset<SoundClip> _sound;

    // Kept from SetLevelData for ShowBenefits.
    LevelData _levelData;
    TimerHandle _completion;
    // Set by Show and cleared by Hide alone; the end of the timer does not change it.
    bool _isVisible = false;
};

}
