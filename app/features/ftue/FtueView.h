// The overlay of the first-time experience: a dimmer, a blocker, the fairy and her hand, and one lifted object.
#pragma once

#include "app/features/tutorials/OverlayParts.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Tween.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"

namespace App {

class IAudioManager;

class FtueHand : public TutorialHand {};

// Whether the bubble is visible is read from its object's active state, so there is no separate
// flag to keep in step.
class FtueDialogBubble : public Component {
public:
    void Show(std::string_view text); // an empty one does nothing
    void Hide() { Object().SetActive(false); }
    bool IsVisible() const { return Object().IsActive(); }

private:
    Ref<Animator> _animator;
    Ref<Text> _text;
    Asset<SoundClip> _sound;
    Injected<IAudioManager> _audioManager;
};

// A position or a scale of zero leaves hers as it is.
class FtueFairy : public Component {
public:
    void Show(std::string text, Vec2 position, Vec3 scale, bool looksLeft);
    // When there is nowhere to fly, onComplete runs before this returns; otherwise it runs at the
    // end of the flight.
    void MoveToPosition(Vec2 position, Vec3 scale, bool looksLeft, std::function<void()> onComplete, float duration);
    void Hide();
    void HideDialogBubbles();
    void SetSpeech(std::string_view text, bool looksLeft);
    // A target with a smaller x is to her left: from x 200 to x 50 she looks left. With an equal x
    // she looks right.
    void SetDirection(Vec2 position) { SetLook(position.x < Object().AnchoredPosition().x); }
    // The graphic faces left at scale 1 and is mirrored at -1. Only _graphic is flipped, so the
    // scale that Show gives her own object is kept.
    void SetLook(bool left) { _graphic->SetLocalScale({left ? 1.0f : -1.0f, 1, 1}); }

private:
    Ref<Animator> _animator;
    Ref<SceneObject> _graphic;
    Ref<FtueDialogBubble> _leftBubble, _rightBubble;
    TweenHandle _flight;
};

class FtueView : public Component {
public:
    FtueFairy& Fairy() const { return *_fairy; }
    FtueHand& Hand() const { return *_hand; }
    // While this is true, the step handler neither shows an entry nor counts a tap.
    bool IsGivingWay() const { return _canvas->Get<GivesWay>()->IsAway(); }

    void SetActive(bool active);
    void SetDimmerEnabled(bool enabled) { _dimmer->SetEnabled(enabled); }
    void SetColliderBlockerActive(bool active) { _colliderBlocker->SetActive(active); }
    void ShowFairyDialog(std::string text, Vec2 position, Vec3 scale, bool looksLeft);

    void BringObject(SceneObject& object);
    void PointOnBroughtObject(float delay);
    void ResetBroughtObject();

private:
    void LateUpdate() override;

    Ref<Canvas> _canvas;
    Ref<SceneObject> _worldContainer, _uiContainer, _colliderBlocker;
    Ref<FtueFairy> _fairy;
    Ref<FtueHand> _hand;
    Ref<Image> _dimmer;

    // Set by BringObject and emptied by ResetBroughtObject; the former layers below mean something
    // only while this is set.
    Ref<SceneObject> _brought;
    Ref<StandIn> _standIn;
    int _formerLayer = 0;
    std::string _formerSortingLayer;
};

}
