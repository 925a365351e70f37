/*
 * Drives the tutorial's overlay: a fairy who appears or flies to a spot and speaks from one of two
 * bubbles, and a scene object lifted onto the overlay's layer with a hand that follows it. A line
 * for a fairy already on screen waits for the end of her flight. A lifted object is only borrowed:
 * BringObject notes its layers, and ResetBroughtObject puts it back, also when the view is hidden
 * or another object is brought.
 */
#include "app/features/ftue/FtueView.h"

#include "app/ui/audio/IAudioManager.h"
#include "runtime/draw/Layers.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(FtueHand, TutorialHand)
EXPOSE(FtueDialogBubble, Component, _animator, _text, _sound)
EXPOSE(FtueFairy, Component, _animator, _graphic, _leftBubble, _rightBubble)
EXPOSE(FtueView, Component, _canvas, _worldContainer, _uiContainer, _colliderBlocker, _fairy, _hand, _dimmer)

namespace {

constexpr const char* OverlayLayer = "FTUE"; // for cameras, and for sorting
constexpr float FlightSeconds = 2, ScaleSeconds = 1;

}

void FtueDialogBubble::Show(std::string_view text) {
    if (text.empty()) return;
    // Read before the object is switched on, because the change animation is meant for a bubble
    // that was already open.
    const bool wasVisible = IsVisible();
    Object().SetActive(true);
    _audioManager->PlayOneShot(_sound);
    _text->SetText(text);
    if (wasVisible) _animator->Play("BubbleChangeText");
}

void FtueFairy::Show(std::string text, Vec2 position, Vec3 scale, bool looksLeft) {
    if (Object().IsActive()) {
        HideDialogBubbles();
        return MoveToPosition(
            position, scale, looksLeft, [=, this] { SetSpeech(text, looksLeft); }, FlightSeconds);
    }
    Object().SetActive(true);
    if (position != Vec2{}) Object().SetAnchoredPosition(position);
    if (scale != Vec3{}) Object().SetLocalScale(scale);
    SetLook(looksLeft);
    SetSpeech(text, looksLeft);
}

void FtueFairy::MoveToPosition(Vec2 position, Vec3 scale, bool looksLeft, std::function<void()> onComplete,
                               float duration) {
    _flight.Stop();
    if (scale != Vec3{}) Tween::Scale(Object(), scale, ScaleSeconds);
    // A target no more than one unit away counts as reached: from (100, 50) to (100.5, 50) the
    // distance is 0.5, so the callback runs at once and she does not fly.
    if (position == Vec2{} || (position - Object().AnchoredPosition()).Length() <= 1) return onComplete();
    SetDirection(position);
    _animator->SetTrigger("Fly");
    _flight = Tween::MoveAnchored(Object(), position, duration).OnComplete([=, this] {
        SetLook(looksLeft);
        _animator->Rebind();
        onComplete();
    });
}

void FtueFairy::Hide() {
    // Stopped before HideDialogBubbles, whose Complete would otherwise finish the flight and speak
    // its line just as she vanishes.
    _flight.Stop();
    HideDialogBubbles();
    Object().SetActive(false);
}

void FtueFairy::HideDialogBubbles() {
    _flight.Complete(); // a line that is still on its way would come too late
    _leftBubble->Hide();
    _rightBubble->Hide();
}

void FtueFairy::SetSpeech(std::string_view text, bool looksLeft) {
    _animator->SetTrigger("Speech");
    (looksLeft ? _leftBubble : _rightBubble)->Show(text);
    (looksLeft ? _rightBubble : _leftBubble)->Hide();
}

void FtueView::SetActive(bool active) {
    _canvas->Object().SetActive(active);
    if (active) return;
    _hand->Hide();
    ResetBroughtObject();
}

void FtueView::ShowFairyDialog(std::string text, Vec2 position, Vec3 scale, bool looksLeft) {
    SetActive(true);
    _fairy->Show(std::move(text), position, scale, looksLeft);
}

void FtueView::BringObject(SceneObject& object) {
    // The former layers have room for one object only, so the one before goes back before they are
    // overwritten.
    ResetBroughtObject();
    SetActive(true);
    _brought = &object;
    _formerLayer = object.Layer();
    // An object with a rect goes into the UI container, any other into the world container.
    _standIn = &StandIn::Lift(object, object.HasRect() ? *_uiContainer : *_worldContainer);
    object.SetLayer(LayerNamed(OverlayLayer));
    if (auto* renderer = object.Get<SpriteRenderer>()) {
        _formerSortingLayer = renderer->SortingLayerName();
        renderer->SetSortingLayer(OverlayLayer);
    }
}

void FtueView::PointOnBroughtObject(float delay) {
    if (_brought) _hand->Show(_brought->Position(), delay);
}

void FtueView::ResetBroughtObject() {
    // Both fields are emptied as they are read, so a second call finds nothing to put back.
    if (auto standIn = std::exchange(_standIn, {})) standIn->PutBack();
    const auto object = std::exchange(_brought, {});
    if (!object) return;
    object->SetLayer(_formerLayer);
    if (auto* renderer = object->Get<SpriteRenderer>()) renderer->SetSortingLayer(_formerSortingLayer);
}

void FtueView::LateUpdate() {
    // Done every frame, so that the hand stays on an object that moves.
    if (_brought) _hand->Object().SetPosition(_brought->Position());
}

}
