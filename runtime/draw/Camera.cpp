/*
 * Keeps the enabled cameras in one list, lowest depth first, and tells what each of them shows and
 * from where. OnEnable, OnDisable and SetDepth keep that list in order, and MainView takes the
 * first one in it that draws on the screen.
 */
#include "runtime/draw/Camera.h"

#include "runtime/draw/DrawScope.h"
#include "runtime/draw/Layers.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Expose.h"

#include <algorithm>

namespace Runtime {

namespace {

std::vector<Camera*> cameras;

// Stable: cameras of equal depth keep the order they had, so one that is enabled later draws over
// them.
void Sort() {
    std::stable_sort(cameras.begin(), cameras.end(), [](Camera* p, Camera* q) { return p->Depth() < q->Depth(); });
}

}

const std::vector<Camera*>& Camera::All() {
    return cameras;
}

View Camera::MainView() {
    for (Camera* camera : cameras)
        if (!camera->Target()) return camera->GetView();
    View view;
    view.pixels = Screen::Size();
    // The width follows from the height: at 1920 by 1080 pixels, 5.4 up and down gives 9.6 to
    // either side.
    view.halfSize = {DefaultSize * view.pixels.x / view.pixels.y, DefaultSize};
    return view;
}

void Camera::SetDepth(int depth) {
    _depth = depth;
    Sort();
}

bool Camera::Shows(const SceneObject& object) const {
    const Camera* ofCanvas = nullptr;
    int layer = 0;
    for (const SceneObject* around = &object; around && !ofCanvas; around = around->Parent()) {
        // The nearest layer other than 0 counts, so a child with layer 0 takes that of its parent.
        if (layer == 0) layer = around->Layer();
        for (Component* component : around->Components())
            if (auto* scope = dynamic_cast<DrawScope*>(component); scope && scope->IsEnabled() && scope->GetCamera())
                ofCanvas = scope->GetCamera();
    }
    return Shows(ofCanvas, layer);
}

View Camera::GetView() const {
    View view;
    view.center = Object().Position().XY();
    view.rotation = Object().Rotation();
    view.pixels = _target ? Vec2{float(_target->Width()), float(_target->Height())} : Screen::Size();
    view.halfSize = {_size * view.pixels.x / view.pixels.y, _size};
    return view;
}

void Camera::Render() {
    Renderer::Get().Draw(*this);
}

void Camera::Awake() {
    if (_line.empty()) return;
    const auto line = FindCameraLine(_line);
    if (!line) throw std::out_of_range("the table of layers has no camera " + _line);
    _depth = line->depth;
    _layers = line->layers;
}

void Camera::OnEnable() {
    cameras.push_back(this);
    Sort();
}

void Camera::OnDisable() {
    std::erase(cameras, this);
}

EXPOSE(Camera, Component, _line, _size, _depth, _layers, _background)

}
