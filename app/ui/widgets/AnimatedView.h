// A view that its animator shows and hides; the kit's controller "View" will do. While it moves it takes no orders.
#pragma once

#include "app/core/views/BaseView.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Command.h"
#include "runtime/ui/Button.h"

namespace App {

class AnimatedView : public BaseView {
public:
    static constexpr std::string_view DefaultShowTrigger = "show", DefaultHideTrigger = "hide";

    void Show() override;
    void Hide() override;
    virtual void Toggle() { IsVisible.Value() ? Hide() : Show(); }
    void HideWithDelay(float seconds); // instead of an earlier delay

    // The animations call these at their ends.
    virtual void OnShow();
    virtual void OnHide();

    Property<bool> IsVisible, IsAnimating;
    Command<> OnShown, OnHidden;

protected:
    virtual std::string_view ShowTrigger() const { return DefaultShowTrigger; }
    virtual std::string_view HideTrigger() const { return DefaultHideTrigger; }
    void Start() override; // overrides of these two call them
    void OnDisable() override;

    Ref<Animator> _animator;
    Ref<Button> _hideButton;      // may be left out
    bool _defaultVisible = false; // it is there from the start, and its object stays active

private:
    TimerHandle _delayedHide;
};

}
