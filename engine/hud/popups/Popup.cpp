/*
 * Takes a popup from its settings through showing and hiding to its destruction. Init must come
 * before Show, Hide and OnClick, which read the settings and the manager it stores. Hide runs the
 * hide animation, and OnHidden then tells the settings' owner, stops the sound, informs the
 * manager and destroys the object. _isHiding is never reset, so a popup that has begun to close
 * cannot be shown again.
 */
#include "engine/hud/popups/Popup.h"

#include "engine/hud/popups/PopupManager.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Canvas.h"

namespace KVR::SlotEngine::Client::Popups {

EXPOSE_AS("Engine.Popup", Popup, Component, _showAnimation, _hideAnimation, _hasDimmer, _dimmerAlpha, CanvasGroup,
          Container, HideFromScene)
OPTIONAL_REFERENCES(Popup, CanvasGroup, Container)

void Popup::Awake() {
    // The object itself moves if its root has a Canvas or it has no children; otherwise its first
    // child does.
    if (!Container)
        Container = Object().Root().Get<Canvas>() || Object().ChildCount() == 0 ? &Object() : &Object().Child(0);
    if (auto* parent = Object().Parent(); !CanvasGroup && parent) {
        CanvasGroup = parent->Get<Runtime::CanvasGroup>();
        if (!CanvasGroup) Log::Warning("Popup: Couldn't get popup CanvasGroup: {} has none", parent->Path());
    }
    MoveOnly(*Container);
}

void Popup::MoveOnly(SceneObject& part) {
    Container = &part;
    // The scale at this moment counts as the start scale, so call this before an animation has
    // changed it.
    StartScale = part.LocalScale();
}

void Popup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    _popupManager = &manager;
    _popupSettings = std::move(settings);
    if (_popupSettings->OnLoaded) _popupSettings->OnLoaded(*this);
    auto& model = _popupSettings->Model;
    if (model && model->Sound) manager.Container()->PlaySound(model->Sound, model->MuteSlotAudio);
}

void Popup::Show() {
    if (_isHiding) return; // it has just been closed below another one
    _isVisible = true;
    Object().SetActive(true);
    if (_popupSettings->OnShow) _popupSettings->OnShow();
    Animate(_showAnimation, _showAnimation.Type, true, nullptr);
}

void Popup::Hide() {
    if (std::exchange(_isHiding, true)) return; // a second tap
    _isVisible = false;
    // A show animation that is still running would pull the same part the other way.
    Tween::StopAll(*Container);
    Animate(_hideAnimation, _hideAnimation.Type, false, Bound(*this, &Popup::OnHidden));
}

void Popup::OnClick() {
    if (_popupSettings->Callback) _popupSettings->Callback();
    Hide();
}

void Popup::OnHidden() {
    Object().SetActive(false);
    if (_popupSettings->OnHide) _popupSettings->OnHide();
    StopSound();
    _popupManager->OnHidden(*this);
    Object().Destroy(Time::Delta());
}

void Popup::DestroyImmediate() {
    StopSound();
    Object().Destroy();
}

void Popup::StopSound() {
    if (_popupSettings->Model && _popupManager->Container())
        _popupManager->Container()->StopSound(_popupSettings->Model->Sound);
}

void Popup::SetCamera(Camera& camera) {
    if (auto* canvas = Object().GetInChildren<Canvas>(true)) canvas->SetCamera(&camera);
}

void Popup::FillUI(const PopupModel* model, const Ref<Image>& background, const Ref<Button>& button) const {
    if (!model) return;
    if (background && model->backgroundImg) background->SetSprite(model->backgroundImg);
    // Without a normal picture the pressed one is not applied either.
    if (!button || !model->buttonImg) return;
    if (auto* picture = button->Object().Get<Image>()) picture->SetSprite(model->buttonImg);
    button->SetSprites(model->buttonPressedImg, nullptr);
}

}
