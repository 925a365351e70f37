// What the player sees while something loads.
#pragma once

#include "app/Runtime.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"
#include "runtime/ui/Slider.h"

namespace App {

// Declares the components that the loading manager and the templates' animations drive. Progress
// passes from the view to its bar and on to the slider. The crown calls back to the manager, which
// is why its interface is declared here.
class ILoadingManager;

// A bar under a word whose dots come and go.
class LoadingBar : public Component {
public:
    void SetProgress(float progress) { _progressBar->SetFillAmount(progress); }

private:
    void OnEnable() override;
    // OnEnable starts a new timer each time, so the old one ends here and no text changes while
    // the bar is disabled.
    void OnDisable() override { _dots.Stop(); }

    Ref<Text> _loadingText;
    Ref<Slider> _progressBar;
    bool _animateLoadingText = true;
    std::string _loadingTextSuffix = "LOADING";
    TimerHandle _dots;
};

class LoadingView : public Component {
public:
    void SetProgress(float progress) { _loadingBar->SetProgress(progress); }
    // Destroys the whole object, so the view cannot be shown again; the next loading creates a new
    // one.
    void Hide() { Object().Destroy(); }

private:
    Ref<LoadingBar> _loadingBar;
};

// Being a LoadingView, it is moved and hidden like the plain one; the manager looks for this type
// only to set the background.
class SlotLoadingWithBgView : public LoadingView {
public:
    void SetBackground(Asset<Sprite> picture) { _bg->SetSprite(std::move(picture)); }

private:
    Ref<Image> _bg;
};

class CrownLoaderView : public Component {
public:
    // For the template's animations.
    void HideLoader();
    void TriggerEndAnimation() { _crownAnimator->SetBool("EndAnim", true); }

private:
    Ref<Animator> _crownAnimator;
    Injected<ILoadingManager> _loadingManager;
};

// Turns clockwise, in jumps.
class CircleLoader : public Component {
public:
    void SetActive(bool active) { Object().SetActive(active); }

private:
    // A circle shown again waits a full interval before its first jump.
    void OnEnable() override { _frames = 0; }
    void Update() override;

    // Counted in frames, not in seconds, so the speed follows the frame rate.
    int _frameInterval = 5;
    float _step = 30; // degrees
    int _frames = 0;
};

}
