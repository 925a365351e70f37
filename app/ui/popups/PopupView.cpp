/*
 * Ties popups to the view they appear in: its camera, and the place of its dimmer among the
 * siblings.
 */
#include "app/ui/popups/PopupView.h"

#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Canvas.h"

namespace App {

EXPOSE(PopupView, Component, Camera, CameraVfx, Container, Dimmer)
OPTIONAL_REFERENCES(PopupView, Camera, CameraVfx)

void PopupView::SetCameraToObject(SceneObject& object) const {
    if (auto* canvas = object.GetInChildren<Canvas>(true)) canvas->SetCamera(Camera.Get());
}

void PopupView::MoveDimmerBehind(SceneObject& popup) const {
    if (popup.Parent() != Container.Get()) return;
    // Moved last first, or its own removal would shift the popup's index: dimmer, A, P becomes A,
    // P, dimmer and then A, dimmer, P.
    Dimmer->Object().SetAsLastSibling();
    Dimmer->Object().SetSiblingIndex(popup.SiblingIndex());
}

}
