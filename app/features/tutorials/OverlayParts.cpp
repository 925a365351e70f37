#include "app/features/tutorials/OverlayParts.h"

#include "app/ui/stage/Covers.h"

#include "runtime/templates/Expose.h"
#include "runtime/ui/CanvasGroup.h"

namespace App {

EXPOSE(StandIn, Component)
EXPOSE(GivesWay, Component)
EXPOSE(TutorialHand, Component)

StandIn& StandIn::Lift(SceneObject& object, SceneObject& container) {
    auto& standIn = SceneObject::Create("StandIn", &container).Add<StandIn>();
    standIn._object = &object;
    standIn._parent = object.Parent();
    standIn._siblingIndex = object.SiblingIndex();
    // Placed before the object moves in, since the object keeps its local placement and would
    // otherwise show up elsewhere for a frame.
    standIn.LateUpdate();
    object.SetParent(&standIn.Object(), false);
    return standIn;
}

void StandIn::PutBack() {
    if (_object && _parent) {
        _object->SetParent(_parent.Get(), false);
        _object->SetSiblingIndex(_siblingIndex);
    }
    Object().Destroy();
}

void StandIn::LateUpdate() {
    if (!_parent) return Object().Destroy();
    if (_parent->HasRect()) Object().SetRect({.pivot = _parent->Rect().pivot, .sizeDelta = _parent->Size()});
    // Divides out the overlay's own scale: a parent at 2 under a container at 0.5 needs 4.
    Object().SetLocalScale(_parent->LossyScale().x / Object().Parent()->LossyScale().x);
    Object().SetPosition(_parent->Position());
}

bool GivesWay::IsAway() const {
    using enum CoverKind;
    return _covers && _covers->Has({Popup, Promotion, Screen, Game, MachinePopup});
}

void GivesWay::LateUpdate() {
    const bool isAway = IsAway();
    auto& group = *Get<CanvasGroup>();
    group.SetAlpha(isAway ? 0 : 1);
    group.SetBlocksTouches(!isAway);
}

void TutorialHand::Show(Vec3 position, float delay) {
    // Drops an earlier delayed show, which could otherwise fire after this one or after Hide.
    _pendingShow.Stop();
    Object().SetPosition(position);
    if (delay > 0)
        _pendingShow = After(*this, delay, [this] { Object().SetActive(true); });
    else
        Object().SetActive(true);
}

void TutorialHand::Hide() {
    _pendingShow.Stop();
    Object().SetActive(false);
}

}
