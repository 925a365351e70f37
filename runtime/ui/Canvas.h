// The root of UI elements: a rectangle that fits the screen, in reference pixels.
#pragma once

#include "runtime/draw/DrawScope.h"
#include "runtime/draw/Sprite.h"

#include <string>

namespace Runtime {

// What keeps its length when the screen's shape is not the reference's.
NAMED_ENUM(CanvasFit, Height, Width, Inside) // Inside: the whole reference area stays visible

class Canvas : public DrawScope {
public:
    static constexpr Vec2 DefaultReference{1920, 1080};

    const std::string& SortingLayerName() const { return _sortingLayer; }
    void SetSortingLayer(std::string name);
    int Order() const { return _order; }
    void SetOrder(int order);

    // A canvas inside another one keeps its rectangle; with an order of its own it sorts by that.
    bool IsNested() const;
    bool OverridesOrder() const { return _overrideOrder; }
    void SetOverridesOrder(bool overrides);

    Vec2 Reference() const { return _reference; }
    void SetReference(Vec2 pixels);
    void SetFit(CanvasFit fit);
    // The camera whose view it fills, and which alone draws and picks it. None: the main view, and its layer decides.
    void SetCamera(Camera* camera);
    Camera* GetCamera() const override;
    // Whether pointers meet its elements.
    bool IsRaycaster() const { return _raycaster; }
    void SetRaycaster(bool on) { _raycaster = on; }

    void FitScreen(); // done each frame and when it appears; needed only to read sizes right after a change

protected:
    const Group* SortsAsGroup() const override;
    void OnEnable() override;
    void LateUpdate() override { FitScreen(); }

    std::string _sortingLayer;
    int _order = 0;
    bool _overrideOrder = false, _raycaster = true;
    Vec2 _reference = DefaultReference;
    CanvasFit _fit = CanvasFit::Inside;
    Ref<Camera> _camera;

private:
    mutable Group _group;
};

}
