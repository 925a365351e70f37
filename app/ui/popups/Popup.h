// The base of the app's popups, on the root of their templates. PopupManager shows them. The template
// "widgets/Popup" is the frame to start from.
#pragma once

#include "app/ui/popups/IPopupManager.h"
#include "app/ui/stage/Covers.h"
#include "runtime/core/Component.h"
#include "runtime/core/Tween.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Property.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

NAMED_ENUM(PopupAnimationType, None, Scale, Fade)
struct PopupAnimationData {
    PopupAnimationType Type = PopupAnimationType::None;
    float Duration = 0; // seconds
};

class Popup : public Component {
public:
    const std::string& Name() const { return Object().Name(); }

    // Overrides read what their own settings bring, and call this.
    virtual void Init(std::shared_ptr<PopupSettings> settings);
    virtual void Show(std::function<void()> onComplete = nullptr);
    virtual void Hide(std::function<void()> onComplete = nullptr);
    virtual void ClosePopup() { Hide(); } // for buttons

    bool IsHiding() const { return !_whenHidden.empty(); }
    bool HasDimmer() const { return _hasDimmer; }
    float DimmerAlpha() const { return _dimmerAlpha; }
    bool CanInterruptSpin() const { return _canInterruptSpin; }
    bool DestroyAfterHide() const { return _destroyAfterHide; }
    bool UnloadAfterHide() const { return _unloadAfterHide; }

    Command<> OnShow, OnHide; // OnHide: it has gone
    Property<bool> IsVisible; // false as soon as it begins to go

protected:
    void Awake() override; // overrides call it

    // For a popup that is read at length: the machine's room waits for the player, until it goes at the latest.
    void KeepRoomAlive(bool keep = true);

    Ref<CanvasGroup> _canvasGroup; // what fades
    Ref<SceneObject> _container;   // what grows and shrinks
    PopupAnimationData _showAnimation, _hideAnimation;
    Asset<SoundClip> _showSound, _hideSound;
    bool _hasDimmer = true;
    float _dimmerAlpha = 0.8f;
    bool _canInterruptSpin = false;
    bool _destroyAfterHide = true, _unloadAfterHide = true;
    std::shared_ptr<PopupSettings> _popupSettings;

private:
    void TakeOverFrame();
    void Animate(const PopupAnimationData& animation, bool show, std::function<void()> onComplete);
    void TakeTouches(bool takes);
    void OnHidden();

    Cover _cover;
    bool _keepsRoomAlive = false;
    Vec3 _startScale;
    Ref<CanvasGroup> _touchGuard;
    TweenHandle _animation;
    std::vector<std::function<void()>> _whenHidden; // not empty while it hides
};

}
