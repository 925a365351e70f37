// How popups come and go.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/core/Ease.h"
#include "runtime/core/Math.h"
#include "runtime/data/NamedEnum.h"

#include <functional>

namespace KVR::SlotEngine::Client::Popups {

using namespace Runtime;

class Popup;

// External: an object that the popup's model names covers the change, such as a curtain.
NAMED_ENUM(PopupTransitionAnimationType, None, Scale, Fade, Move, External)

struct PopupTransitionAnimationData {
    PopupTransitionAnimationType Type = PopupTransitionAnimationType::None;
    PopupTransitionAnimationType AdditionalType = PopupTransitionAnimationType::None; // together with External
    float Duration = 0;                                                               // seconds
    Easing Ease = Runtime::Ease::Linear;
    Vec3 ShiftedPosition; // where Move comes from and goes to
};

// On the root of an external transition's template.
class PopupExternalAnimation : public Component {
public:
    // `activate`: the popup is covered, and can appear or vanish.
    virtual void Animate(bool show, float duration, std::function<void()> activate, std::function<void()> whenDone);
};

}
