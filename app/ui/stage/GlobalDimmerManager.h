// A dark sheet over everything, to fade from one sight to another.
#pragma once

#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/stage/LastingView.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"

namespace App {

class GlobalDimmerView : public Component {
public:
    // Each starts from its beginning, and takes the place of a fade that runs.
    void AnimateDimmerIn(float seconds, std::function<void()> onComplete = nullptr);
    void AnimateDimmerOut(float seconds, std::function<void()> onComplete = nullptr);

    Ref<Runtime::Canvas> Canvas;
    Ref<Image> Dimmer;

private:
    void Fade(float from, float to, float seconds, std::function<void()> onComplete);

    TweenHandle _fade;
};

class GlobalDimmerManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    LastingView<GlobalDimmerView> View; // none until it is loaded

private:
    Injected<IAddressablesManager> _addressablesManager;
};

}
