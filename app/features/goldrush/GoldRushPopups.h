// What the end of a board brings: its reward, or the news that its time is over.
#pragma once

#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/toasts/ToastBase.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

class GoldRushRewardPopupBase : public Popup {
public:
    struct Settings : PopupSettings {
        double RewardValue = 0;
        // Changed through the shared settings: the button calls Fly on it and hiding calls Credit.
        PendingCoins Coins; // of that reward
        // May be empty. It runs after the coins have started to fly and is the place to hide the
        // popup, as the button does not.
        std::function<void()> OnButtonClick;
    };

    void Init(std::shared_ptr<PopupSettings> settings) override;
    void ClosePopup() override;

private:
    void Collect(Settings& settings);

    Injected<IAudioManager> _audioManager;
    Ref<Animator> _animator;
    // Its length delays the hiding; the animator state that is played is always "Hide", whatever
    // clip is named here.
    std::string _hideClip = "Hide";
    Ref<Text> _rewardValueText;
    Ref<SceneObject> _coinsFlyPoint;
    Ref<Button> _button;
    Asset<SoundClip> _buttonClickClip, _musicClip, _coinsSound;
};

// Adds nothing to its base, but gives the popup a type of its own, under which it is exposed.
class GoldRushLevelUpPopup : public GoldRushRewardPopupBase {};
class GoldRushGrandPrizePopup : public GoldRushRewardPopupBase {};

class GoldRushTimeEndedToast : public ToastBase {
public:
    void Show(std::function<void()> onComplete = nullptr) override;

private:
    Injected<IAudioManager> _audioManager;
    Asset<SoundClip> _showClip;
};

}
