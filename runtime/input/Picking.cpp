/*
 * Answers what lies at a point of the screen by walking the renderer's list from what was drawn
 * last to what was drawn first, one camera after the other. Touchable drawables are tested
 * directly. Colliders are gathered beforehand and take their height from something drawn, so both
 * kinds compete in one order. The first match ends the search. The list of gathered colliders is
 * shared between calls, so a search must not start within another or on a second thread.
 */
#include "runtime/input/Picking.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/Renderer.h"
#include "runtime/input/Collider.h"
#include "runtime/input/LateTaps.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Graphic.h"

namespace Runtime::Picking {

namespace {

constexpr float PressedMargin = 0.1f; // of its size, on each side

// Tests in the object's own space, so rotation and scale need no special care. A pressed object of
// 100 by 50 counts as 120 by 60.
bool IsIn(const SceneObject& object, Vec2 world, bool isPressed) {
    const Affine& toWorld = object.ToWorld();
    // A transform flattened to a line or a point has no inverse, and nothing can be inside it.
    if (toWorld.a * toWorld.d == toWorld.b * toWorld.c) return false;
    Box area = object.LocalRect();
    if (isPressed) area = Box::Around(area.Center(), area.Size() * (1 + 2 * PressedMargin));
    return area.Contains(toWorld.Inverse().Apply(world));
}

// What canvases, groups and masks around it say.
bool IsReachable(const SceneObject& object, Vec2 world) {
    // The walk goes outwards, and each flag ends one kind of question: only the nearest enabled
    // canvas decides about raycasts, groups count up to one that ignores its parents, and masks up
    // to a canvas with its own order.
    bool hasCanvas = false, ignoresGroups = false, leftMasks = false;
    for (const SceneObject* around = &object; around; around = around->Parent()) {
        for (Component* component : around->Components()) {
            if (!component->IsEnabled()) continue;
            auto* scope = dynamic_cast<DrawScope*>(component);
            if (!scope) continue;
            // An object's own scope does not clip the object itself, only what lies in it.
            if (!leftMasks && around != &object && !scope->Shows(world)) return false;
            if (auto* group = dynamic_cast<CanvasGroup*>(scope)) {
                if (!ignoresGroups && !group->BlocksTouches()) return false;
                // Set after the group's own check: a group that ignores its parents can still
                // block.
                ignoresGroups |= group->IgnoresParents();
            } else if (auto* canvas = dynamic_cast<Canvas*>(scope)) {
                if (!hasCanvas && !canvas->IsRaycaster()) return false;
                hasCanvas = true;
                leftMasks |= canvas->OverridesOrder();
            }
        }
    }
    return true;
}

struct Candidate {
    Collider* collider;
    const Drawable* drawn; // decides how far up it lies; none: whatever is drawn below it
};
std::vector<Candidate> candidates; // kept for its memory

Collider* CandidateOf(const Drawable& drawn) {
    Collider* innermost = nullptr;
    for (auto& [collider, own] : candidates) {
        const SceneObject& object = collider->Object();
        // A collider with its own drawable answers for that one alone; any other answers for
        // whatever is drawn within its object.
        if (own ? own != &drawn : !drawn.Object().IsChildOf(object)) continue;
        if (!innermost || object.IsChildOf(innermost->Object())) innermost = collider;
    }
    return innermost;
}

// Without a camera, among everything.
Hit AtView(const Camera* camera, Vec2 screen, const SceneObject* pressed, bool isBelowLateTaps) {
    const View view = camera ? camera->GetView() : Camera::MainView();
    const Vec2 world = view.ScreenToWorld(screen);
    auto isSeen = [&](const SceneObject& object) {
        return !object.IsDestroying() && (!camera || camera->Shows(object));
    };
    candidates.clear();
    for (Collider* collider : Colliders()) {
        if (!collider->Contains(world) || !isSeen(collider->Object())) continue;
        const Drawable* own = collider->Get<Drawable>();
        // A disabled drawable is treated like none, since it would never turn up in the walk to
        // give the collider its height.
        candidates.push_back({collider, own && own->IsActiveAndEnabled() ? own : nullptr});
    }
    Renderer& renderer = Renderer::Get();
    for (int i = renderer.DrawnCount(); i-- > 0;) {
        const Drawable* drawn = renderer.Drawn(i);
        if (!drawn) continue;
        if (renderer.IsMaskedAt(i, world)) {
            // Masked away here, so its collider must go too; otherwise the fallback after the loop
            // could still return it.
            std::erase_if(candidates, [&](const Candidate& one) { return one.drawn == drawn; });
            continue;
        }
        if (drawn->IsTouchable() && !(isBelowLateTaps && dynamic_cast<const LateTapsArea*>(drawn))) {
            SceneObject& object = drawn->Object();
            bool isPressed = pressed && object.IsChildOf(*pressed);
            if (IsIn(object, world, isPressed) && isSeen(object) && IsReachable(object, world))
                return {&object, true, view};
        }
        if (!candidates.empty())
            if (Collider* collider = CandidateOf(*drawn)) return {&collider->Object(), false, view};
    }
    // What remains matched nothing drawn, such as a bare collider without visible children. The
    // last one gathered wins.
    if (candidates.empty()) return {};
    return {&candidates.back().collider->Object(), false, view};
}

Hit AtCameras(Vec2 screen, const SceneObject* pressed, bool isBelowLateTaps) {
    bool anyCamera = false;
    auto& cameras = Camera::All();
    // Backwards, so that the last camera in the list is asked first. One that renders into a
    // target is not on the screen and is passed over; if no other is left, the main view is used.
    for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera) {
        if ((*camera)->Target()) continue;
        anyCamera = true;
        if (Hit hit = AtView(*camera, screen, pressed, isBelowLateTaps); hit.object) return hit;
    }
    return anyCamera ? Hit() : AtView(nullptr, screen, pressed, isBelowLateTaps);
}

}

std::vector<Collider*>& Colliders() {
    static std::vector<Collider*> active;
    return active;
}

Hit At(Vec2 screen, const SceneObject* pressed) {
    return AtCameras(screen, pressed, pressed != nullptr);
}

Hit BelowLateTaps(Vec2 screen) {
    return AtCameras(screen, nullptr, true);
}

}
