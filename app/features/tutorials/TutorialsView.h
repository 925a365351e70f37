// The overlay that tutorials play on: a dimmer, and what a step moves above it.
#pragma once

#include "app/core/views/BaseView.h"
#include "app/features/tutorials/OverlayParts.h"
#include "runtime/draw/SortingGroup.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"

namespace App {

class TutorialsView : public BaseView {
public:
    Vec2 CanvasScalerReferenceResolution() const { return _canvas->Reference(); }
    void SetCanvasScalerReferenceResolution(Vec2 pixels) { _canvas->SetReference(pixels); }
    void SetDimmerActive(bool active) { _dimmer->Object().SetActive(active); }
    bool IsBelowPointer() const; // and not the popup or the curtains over it, whose taps are not for it

    void MoveCanvasObject(SceneObject& object, bool copy = false);
    void Move3dObject(SceneObject& object, bool copy = false) { Move(object, *_worldContainer, copy); }
    void ReturnAllObjects();

private:
    struct TutorialMovedObjectInitialData {
        Ref<SceneObject> Object;
        Ref<StandIn> Parent;
        int Layer = 0;
        Ref<Runtime::Canvas> Canvas;
        Ref<SortingGroup> Group;
        std::string SortingLayer, SortingGroupLayer;
    };
    void Move(SceneObject& object, SceneObject& container, bool copy);

    Ref<Canvas> _canvas;
    Ref<SceneObject> _worldContainer, _uiContainer;
    Ref<Image> _dimmer;
    std::vector<TutorialMovedObjectInitialData> _moved;
    std::vector<Ref<SceneObject>> _copies;
};

}
