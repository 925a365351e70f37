// An indicator that its feature drives itself: two buttons, a bar, a badge, and tooltips that slide out. The template
// "FeatureMachineIndicator" is the look to start from.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

class FeatureMachineIndicatorBadge : public Component {
public:
    void SetActive(bool active) { Object().SetActive(active); }
    void SetValue(int value);

private:
    Ref<Text> _text;
};

// Hidden, it stands its own width to the right.
class FeatureMachineTooltip : public Component {
public:
    void Show();
    void Hide();
    void Toggle() { _isVisible ? Hide() : Show(); }
    bool IsVisible() const { return _isVisible; }

    float AutoHideTime = 0; // seconds after it is shown; 0: it stays
    Command<> OnHide;       // it begins to go

private:
    SceneObject& Sliding() const { return _rectTransform ? *_rectTransform : Object(); }
    TweenHandle SlideTo(float x);

    Ref<SceneObject> _rectTransform; // none: its own object
    float _showX = 0;
    bool _isVisible = false;
    TweenHandle _slide;
    TimerHandle _autoHide;
};

class FeatureMachineIndicator : public Component {
public:
    bool IsActive() const { return Object().IsActive(); }
    virtual void SetActive(bool active) { Object().SetActive(active); }
    bool IsIndicatorEnabled() const { return _isIndicatorEnabled; }
    virtual void SetEnable(bool enable); // off it is grey, and can still be tapped
    virtual void SetInfo(std::string_view text) { _infoText->SetText(text); }
    virtual void SetProgress(float progress);

    const std::vector<Ref<FeatureMachineTooltip>>& Tooltips() const { return _tooltips; }
    // The first of exactly that class, or none.
    template <class T>
    T* GetTooltip() const {
        return static_cast<T*>(GetTooltip(typeid(T)));
    }
    template <class T>
    void SetCurrentTooltip() {
        CurrentTooltip = GetTooltip<T>();
    }
    // In the place of all others.
    template <class T>
    void ShowTooltip() {
        ShowTooltip(GetTooltip<T>());
    }
    void ShowTooltip(FeatureMachineTooltip* tooltip);

    Ref<FeatureMachineTooltip> CurrentTooltip;
    Command<> OnInfoButtonClick, OnClick;
    Command<> OnTripleClick; // after three or more quick ones, each of which was a click too

protected:
    void Start() override; // overrides call it

    Ref<FeatureMachineIndicatorBadge> _badge;
    Ref<Button> _infoButton;

private:
    FeatureMachineTooltip* GetTooltip(const std::type_info& type) const;

    std::vector<Ref<FeatureMachineTooltip>> _tooltips;
    Ref<SceneObject> _progressTransform; // behind a mask; at x 0 it is out of sight
    Ref<Button> _button;
    std::vector<Ref<Drawable>> _graphicsToDisable;
    Ref<Text> _infoText;
    bool _isIndicatorEnabled = false;
    TweenHandle _progress;
};

}
