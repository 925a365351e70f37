// What lies over a tile's picture: its lock, its download, the prizes that can be won in it.
#pragma once

#include "app/lobby/tiles/ResponsivePendulum.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class TilePanel : public Component {
public:
    void SetActive(bool active) { Object().SetActive(active); }
    bool IsActive() const { return Object().IsActive(); }
};

class LockedPanel : public TilePanel {
public:
    void SetInfo(std::string_view text) { _lockedInfoText->SetText(text); }
    void SetInfoActive(bool active); // the hint goes by itself, with its animation

private:
    Ref<SceneObject> _lockedInfoObject;
    Ref<Text> _lockedInfoText;
    Ref<Animator> _infoAnimator;
    Asset<AnimationClip> _infoAnimationClip;
    Ref<ResponsivePendulum> _responsivePendulum; // none where nothing hangs
};

class LoadingPanel : public TilePanel {
public:
    void SetProgress(float percent);

private:
    Ref<Image> _loadingImage;
    Ref<Text> _text;
};

class LotteryRewardPoolPanel : public TilePanel {
public:
    void SetValue(int64_t coins);

private:
    Ref<Text> _text;
};

class JackpotRewardPoolPanel : public TilePanel {
public:
    void Init(int64_t poolsSum); // counts up to it, slowly
    void SetAmount(int64_t coins);

protected:
    void OnEnable() override { CountUp(); }
    void OnDisable() override { _count.Stop(); }

private:
    void CountUp();

    Ref<Text> _text;
    std::optional<int64_t> _poolsSum;
    int64_t _currentReward = 0;
    TweenHandle _count;
};

class SlotItemComponents : public Component {
public:
    Ref<Image> DownloadImage;
    Ref<App::LoadingPanel> LoadingPanel;
    Ref<App::LockedPanel> LockedPanel;
    Ref<App::LockedPanel> ComingSoonPanel; // in the lock's place, for a machine that is only announced
    Ref<App::LotteryRewardPoolPanel> LotteryRewardPoolPanel;
    Ref<App::JackpotRewardPoolPanel> JackpotRewardPoolPanel;
};

}
