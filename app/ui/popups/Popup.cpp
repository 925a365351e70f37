/*
 * Runs a popup through its life: Awake settles what is animated, Init takes the settings, Show and
 * Hide play sound and animation, and OnHidden tells those who wait, then destroys or deactivates
 * the object. The list _whenHidden is both callback queue and state: while it has an entry, the
 * popup is hiding. An animation may complete within the call that starts it, so the state is set
 * before Animate.
 */
#include "app/ui/popups/Popup.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/ui/popups/PopupFrame.h"
#include "runtime/core/Clock.h"
#include "runtime/data/JsonFields.h"
#include "runtime/input/LateTaps.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Canvas.h"

namespace App {

namespace {

void Play(const Asset<SoundClip>& sound) {
    if (sound) EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent, {sound});
}

}

JSON_FIELDS(PopupAnimationData, JSON_KEYS(PopupAnimationData, Type, Duration))
EXPOSE(Popup, Component, _canvasGroup, _container, _showAnimation, _hideAnimation, _hasDimmer, _dimmerAlpha,
       _canInterruptSpin, _destroyAfterHide, _unloadAfterHide, _showSound, _hideSound, ClosePopup)
OPTIONAL_REFERENCES(Popup, _canvasGroup, _container)
EXPOSE(PopupFrame, Component, Panel, CloseButton, ShowAnimation, HideAnimation, ShowSound, HideSound)

void Popup::Awake() {
    TakeOverFrame();
    // Comes after the frame, whose panel goes first. A root with a canvas and children animates
    // its first child, any other root itself.
    if (!_container) _container = Get<Canvas>() && Object().ChildCount() > 0 ? &Object().Child(0) : &Object();
    _startScale = _container->LocalScale();
}

void Popup::TakeOverFrame() {
    const auto* frame = Get<PopupFrame>();
    if (!frame) return;
    if (!_container) _container = frame->Panel;
    // None counts as unset, so a popup left at None takes the frame's type and duration together.
    if (_showAnimation.Type == PopupAnimationType::None) _showAnimation = frame->ShowAnimation;
    if (_hideAnimation.Type == PopupAnimationType::None) _hideAnimation = frame->HideAnimation;
    if (!_showSound) _showSound = frame->ShowSound;
    if (!_hideSound) _hideSound = frame->HideSound;
    // A handler that is already on the button keeps this one from being added.
    if (frame->CloseButton->onClick.IsEmpty()) frame->CloseButton->onClick.Add(*this, [this] { ClosePopup(); });
}

void Popup::Init(std::shared_ptr<PopupSettings> settings) {
    if (!settings) return;
    _popupSettings = std::move(settings);
    if (_popupSettings->OnLoaded) _popupSettings->OnLoaded(*this);
}

void Popup::Show(std::function<void()> onComplete) {
    _animation.Complete();
    Object().SetActive(true);
    _cover.Lay(*this, CoverKind::Popup, Class().Name());
    Play(_showSound);
    if (_popupSettings && _popupSettings->OnShow) _popupSettings->OnShow();
    OnShow.Execute();
    IsVisible.Set(true);
    TakeTouches(false);
    Animate(_showAnimation, true, [this, onComplete = std::move(onComplete)] {
        // This can run after Hide has begun, and must not give the touches back then.
        if (!IsHiding()) TakeTouches(true);
        if (onComplete) onComplete();
    });
}

void Popup::Hide(std::function<void()> onComplete) {
    // Pushed even when empty, as the entry itself marks the popup as hiding.
    _whenHidden.push_back(std::move(onComplete));
    if (_whenHidden.size() > 1) return; // a second tap on its button
    KeepRoomAlive(false);
    _animation.Complete();
    IsVisible.Set(false);
    if (!Object().IsActive()) return OnHidden(); // it was never seen
    TakeTouches(false);
    Play(_hideSound);
    Animate(_hideAnimation, false, [this] { OnHidden(); });
}

void Popup::KeepRoomAlive(bool keep) {
    keep = keep && !IsHiding();
    // Publishes changes only: two calls in a row with true send one event.
    if (std::exchange(_keepsRoomAlive, keep) == keep) return;
    EventsManager::Instance().Publish(NotificationNames::OnRoomKeepAlive, keep);
}

// Not while it comes or goes: such a tap was meant for something else, or is a second one.
void Popup::TakeTouches(bool takes) {
    if (!_touchGuard && _container) _touchGuard = &_container->Add<CanvasGroup>();
    if (_touchGuard) _touchGuard->SetBlocksTouches(takes);
}

void Popup::OnHidden() {
    if (Object().IsActive()) LateTaps::Expect(Object());
    _cover.Lift();
    // By index and with a copy of each callback, since an added one may move the vector's storage.
    for (std::size_t i = 0; i < _whenHidden.size(); ++i) // they may add others
        if (auto whenHidden = _whenHidden[i]) whenHidden();
    if (_popupSettings && _popupSettings->OnHide) _popupSettings->OnHide();
    OnHide.Execute();
    if (_destroyAfterHide) return Object().Destroy(Time::Delta());
    Object().SetActive(false);
    // Emptied last, so that a Hide from the callbacks above starts no second round; a popup that
    // is kept can then be shown and hidden again.
    _whenHidden.clear();
}

void Popup::Animate(const PopupAnimationData& animation, bool show, std::function<void()> onComplete) {
    if (animation.Type == PopupAnimationType::Scale) {
        _container->SetLocalScale(show ? Vec3() : _startScale);
        // Uses the scale found in Awake: a container at 0.9 grows from 0 to 0.9 and later shrinks
        // from 0.9 to 0.
        _animation = Tween::Scale(*_container, show ? _startScale : Vec3(), animation.Duration);
        _animation.SetEase(show ? Ease::OutBack : Ease::InBack);
    } else if (animation.Type == PopupAnimationType::Fade && _canvasGroup) {
        _canvasGroup->SetAlpha(show ? 0 : 1);
        _animation = Tween::Fade(*_canvasGroup, show ? 1 : 0, animation.Duration);
    } else {
        // No animation, or Fade without a _canvasGroup: completes within this call.
        if (onComplete) onComplete();
        return;
    }
    _animation.OnComplete(std::move(onComplete));
}

}
