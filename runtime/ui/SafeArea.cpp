/*
 * Fits an object to the part of the screen that is free, again whenever that part or the screen
 * changes. Update compares the area with the last one, adjusts it in pixels and hands it on: an
 * object with a rectangle gets new anchors, one of the world has what is below it moved. Awake has
 * to collect the places of those below first, as each later move starts from them.
 */
#include "runtime/ui/SafeArea.h"

#include "runtime/core/Log.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Expose.h"

namespace Runtime {

namespace {

// In parts of the screen, which is never upright. In the order of SimDevice.
constexpr struct {
    Vec2 corner, size;
} Simulated[] = {{{0, 0}, {1, 1}},
                 {{0.054187194f, 0.056f}, {0.89162564f, 0.944f}},
                 {{0.04910714f, 0.050724637f}, {0.90178573f, 0.9492754f}},
                 {{0, 0}, {0.94222975f, 1}},
                 {{0.05777027f, 0}, {0.94222975f, 1}}};

Vec2 PartOfScreen(Vec2 pixels) {
    return {pixels.x / Screen::Size().x, pixels.y / Screen::Size().y};
}

}

EXPOSE(SafeArea, Component, _is3D, _conformX, _conformY, _logging, _deltaXFactorLeft, _deltaXFactorRight)

void SafeArea::Awake() {
    if (!Object().HasRect()) Log::Write(Log::Level::Debug, fmt::format("Safe area for 3D {}", Object().Name()));
    _is3D |= !Object().HasRect();
    // The object itself is left out, as it stays where it is. What is put below it later is not in
    // the list and does not move.
    if (_is3D)
        for (SceneObject* below : Object().FindAll([this](SceneObject& object) { return &object != &Object(); }))
            _sourcePositions.emplace_back(below, below->LocalPosition());
    Update();
}

void SafeArea::Update() {
    Box area = GetSafeArea();
    const Vec2 screen = Screen::Size();
    // The flags and factors are not compared: changing them alone shows no effect until the area
    // or the screen changes.
    if (area == _lastSafeArea && screen == _lastScreenSize) return;
    _lastSafeArea = area;
    _lastScreenSize = screen;
    Log::Write(Log::Level::Debug,
               fmt::format("SCREEN:{},{} <> safe:{},{}", screen.x, screen.y, area.Width(), area.Height()));
    if (!_is3D) {
        // With a screen of 1000, an area from 100 to 900 and the factors 4 and 2, 200 are lost:
        // the shift is 50, and the area goes from 50 to 950.
        const float lost = screen.x - area.Width();
        const float shift = _deltaXFactorLeft != 0 ? lost / _deltaXFactorLeft : 0;
        area.min.x -= shift;
        area.max.x += (_deltaXFactorRight != 0 ? lost / _deltaXFactorRight : 0) - shift;
    }
    // Comes after the shift, so the factors do nothing on an axis that does not conform.
    if (!_conformX) area.min.x = 0, area.max.x = screen.x;
    if (!_conformY) area.min.y = 0, area.max.y = screen.y;
    _is3D ? MoveChildren(area) : ApplySafeArea(area);
}

// In pixels. `Sim` is the index into `Simulated`, so both need the same order: entry 1 on 1000 by
// 500 starts at about 54, 28.
Box SafeArea::GetSafeArea() {
    if (Sim == SimDevice::None) return Screen::SafeArea();
    auto& [corner, size] = Simulated[int(Sim)];
    return Box::FromSize(corner * Screen::Size(), size * Screen::Size());
}

// Anchors are parts of the parent, so the parent has to cover the whole screen.
void SafeArea::ApplySafeArea(Box area) {
    RectLayout rect = Object().Rect();
    rect.anchorMin = PartOfScreen(area.min);
    rect.anchorMax = PartOfScreen(area.max);
    Object().SetRect(rect);
    if (_logging)
        Log::Info("New safe area applied to {}: x={}, y={}, w={}, h={} on full extents w={}, h={}", Object().Name(),
                  area.min.x, area.min.y, area.Width(), area.Height(), Screen::Size().x, Screen::Size().y);
}

void SafeArea::MoveChildren(Box area) {
    // Objects may have gone since Awake. The rest return to their first places, or one change
    // would add to the next.
    std::erase_if(_sourcePositions, [](auto& source) { return !source.first; });
    for (auto& [object, position] : _sourcePositions)
        object->SetLocalPosition(position);
    const Vec3 scale = Object().LocalScale();
    const Vec2 part = PartOfScreen(area.Size());
    Object().SetLocalScale({_conformX ? part.x : scale.x, _conformY ? part.y : scale.y, scale.z});
    std::vector<Vec3> shrunk;
    for (auto& [object, position] : _sourcePositions)
        shrunk.push_back(object->Position());
    Object().SetLocalScale(scale);
    // Parents come first in the list: moving one takes along what is below it, which then gets its
    // own place.
    for (std::size_t i = 0; i < shrunk.size(); ++i)
        _sourcePositions[i].first->SetPosition(shrunk[i]);
}

}
