#include "app/features/tutorials/TutorialsView.h"

#include "runtime/draw/Layers.h"
#include "runtime/input/Input.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(TutorialsView, Component, _canvas, _worldContainer, _uiContainer, _dimmer)

namespace {

constexpr const char* OverlayLayer = "Tutorials"; // for cameras, and for sorting

}

bool TutorialsView::IsBelowPointer() const {
    SceneObject* touched = InputSystem::Get().WhatIsAt(Input::PointerPosition());
    return touched && touched->IsChildOf(Object());
}

void TutorialsView::MoveCanvasObject(SceneObject& object, bool copy) {
    Move(object, *_uiContainer, copy);
    // A copy has no record, so _moved.back() would be another object's, or there would be none at
    // all.
    if (copy) return;
    auto& moved = _moved.back();
    moved.Canvas = object.Get<Canvas>();
    if (moved.Canvas) {
        moved.SortingLayer = moved.Canvas->SortingLayerName();
        moved.Canvas->SetSortingLayer(OverlayLayer);
    }
    moved.Group = object.GetInChildren<SortingGroup>();
    if (moved.Group) {
        moved.SortingGroupLayer = moved.Group->SortingLayerName();
        moved.Group->SetSortingLayer(OverlayLayer);
    }
}

void TutorialsView::Move(SceneObject& object, SceneObject& container, bool copy) {
    if (copy) {
        const Vec3 position = object.Position();
        _copies.push_back(&Instantiate(object, {&container, &position, object.Rotation()}));
        return _copies.back()->SetLayer(LayerNamed(OverlayLayer));
    }
    // The old layer has to be read before the next line overwrites it.
    _moved.push_back({.Object = &object, .Parent = &StandIn::Lift(object, container), .Layer = object.Layer()});
    object.SetLayer(LayerNamed(OverlayLayer), true);
}

void TutorialsView::ReturnAllObjects() {
    for (auto& copy : std::exchange(_copies, {}))
        if (copy) copy->Destroy();
    for (; !_moved.empty(); _moved.pop_back()) { // the last one first, so that every index is right again
        // Each reference is tested, as an object may have been destroyed since it was moved.
        auto& moved = _moved.back();
        if (moved.Parent) moved.Parent->PutBack();
        if (moved.Object) moved.Object->SetLayer(moved.Layer, true);
        if (moved.Canvas) moved.Canvas->SetSortingLayer(moved.SortingLayer);
        if (moved.Group) moved.Group->SetSortingLayer(moved.SortingGroupLayer);
    }
}

}
