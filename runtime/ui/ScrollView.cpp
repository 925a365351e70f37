/*
 * Scrolls content by changing its anchored position. Drags set the position directly, while the
 * wheel and the glide leave a way or a speed that LateUpdate turns into movement through Step,
 * unless a drag or a ShowElement tween is running. The ends are not stored: Overshoot measures
 * from the present boxes how far the content has to go back, and dragging, springing back and
 * KeepInside build on it. LateUpdate then brings the bars up to date and invokes onScroll if the
 * position has changed.
 */
#include "runtime/ui/ScrollView.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Motion.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/Layout.h"
#include "runtime/ui/Slider.h"

namespace Runtime {

namespace {

constexpr float GlideLeft = 0.135f;   // of the speed, after a second
constexpr float SlowestGlide = 4;     // units a second
constexpr float SpeedMemory = 0.035f; // seconds: how fast the measured speed follows the finger
constexpr float ReturnTime = 0.11f;   // smooth time of springing back
constexpr float Stretchiness = 0.55f; // of an end that is pulled
constexpr float CatchingSpeed = 250;  // a touch that stops a faster one presses nothing
constexpr float WheelStep = 130;      // units a notch
constexpr float WheelPace = 16;       // how fast a wheel's way is gone, parts a second
constexpr float Settled = 0.25f;      // units: near enough
constexpr float Exact = 0.01f;        // units that rounding may cost
constexpr float LongestStep = 0.05f;  // seconds that movement goes on through a slow frame

// The farther an end is pulled, the less it gives; it never goes as far as the whole view.
float Give(float pulled, float view) {
    const float far = std::abs(pulled);
    // In a view of 100, a pull of 100 gives 1 - 1 / 1.55 of it, about 35.5.
    return std::copysign((1 - 1 / (far * Stretchiness / view + 1)) * view, pulled);
}
float Pull(float given, float view) { // its inverse
    // The cap keeps the division below from reaching zero when an end stands a whole view away or
    // farther.
    const float part = std::min(std::abs(given) / view, 0.99f);
    return std::copysign((1 / (1 - part) - 1) * view / Stretchiness, given);
}

}

// Uses the content's local place and scale alone, so the content has to lie directly below this
// object and must not be turned.
Box ScrollView::ContentArea() const {
    // Through its place, not the world: that would cost a few bits, and a view that rests has to rest.
    const SceneObject& content = *_content;
    const Vec3 scale = content.LocalScale();
    Box area = content.LocalRect();
    const Vec2 place = content.LocalPosition().XY();
    return {place + area.min * Vec2{scale.x, scale.y}, place + area.max * Vec2{scale.x, scale.y}};
}

Vec2 ScrollView::Room() const {
    const Vec2 room = ContentArea().Size() - ViewArea().Size();
    return {std::max(room.x, 0.0f), std::max(room.y, 0.0f)};
}

// In a view from 0 to 100, content from 20 to 220 gives -20, and content from -150 to 50 gives 50.
// Content that fits is drawn to the left and the top, even if it lies wholly inside.
Vec2 ScrollView::Overshoot() const {
    const Box content = ContentArea(), view = ViewArea();
    Vec2 back;
    if (content.min.x > view.min.x || content.Width() <= view.Width())
        back.x = view.min.x - content.min.x;
    else if (content.max.x < view.max.x)
        back.x = view.max.x - content.max.x;
    if (content.max.y < view.max.y || content.Height() <= view.Height())
        back.y = view.max.y - content.max.y;
    else if (content.min.y > view.min.y)
        back.y = view.min.y - content.min.y;
    // Rounding below `Exact` counts as nothing, so that a resting view does not correct itself
    // again and again.
    return {_horizontal && std::abs(back.x) > Exact ? back.x : 0, _vertical && std::abs(back.y) > Exact ? back.y : 0};
}

void ScrollView::MoveBy(Vec2 way) {
    if (way != Vec2{}) _content->SetAnchoredPosition(_content->AnchoredPosition() + way);
}

Vec2 ScrollView::NormalizedPosition() const {
    const Box content = ContentArea(), view = ViewArea();
    const Vec2 room = Room();
    // Content from -50 to 250 in a view from 0 to 100 has a room of 200 and stands at 0.25.
    // Without room there is nothing to divide by: 0 is left, 1 is top.
    return {room.x > 0 ? (view.min.x - content.min.x) / room.x : 0,
            room.y > 0 ? (view.min.y - content.min.y) / room.y : 1};
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    // The content goes against the position: from 0.25 to 0.75 with a room of 200 it moves by
    // -100. Values outside 0 to 1 are not clamped here.
    const Vec2 way = (NormalizedPosition() - position) * Room();
    StopMoving();
    MoveBy(way);
    // A drag that is going on continues from here instead of jumping back.
    _free = ContentPosition();
}

void ScrollView::SetContentPosition(Vec2 position) {
    StopMoving();
    _content->SetAnchoredPosition(position);
    _free = position;
}

void ScrollView::ShowElement(const SceneObject& element, float seconds) {
    const Box seen = Object().ToLocal().Apply(element.WorldRect()), view = ViewArea();
    Vec2 way;
    // In a view from 0 to 100, an element from 120 to 150 may move by -120 to -50, and -50 is
    // nearest to 0. If it is larger than the view, the max makes both limits equal, and its left
    // or bottom edge meets the view's.
    for (Axis axis : {Runtime::Horizontal, Runtime::Vertical})
        way.*axis = std::clamp(0.0f, view.min.*axis - seen.min.*axis,
                               std::max(view.max.*axis - seen.max.*axis, view.min.*axis - seen.min.*axis));
    if (!_horizontal) way.x = 0;
    if (!_vertical) way.y = 0;
    StopMoving();
    _showing.Stop();
    if (seconds <= 0) return MoveBy(way);
    _showing =
        Tween::MoveAnchored(*_content, ContentPosition() + way, seconds).SetEase(Ease::InOutCubic).OwnedBy(*this);
}

bool ScrollView::TakesDrag(Vec2 direction) const {
    // An even diagonal counts as vertical.
    return std::abs(direction.x) > std::abs(direction.y) ? _horizontal : _vertical;
}

bool ScrollView::OnTouched(const PointerEvent&) {
    // Has to be read before StopMoving clears it.
    const bool wasFast = _velocity.Length() > CatchingSpeed;
    StopMoving();
    _showing.Stop();
    return wasFast;
}

// Beyond an end the content goes on less and less: `_free` is where it would be without ends.
void ScrollView::OnDragBegin(const PointerEvent&) {
    if (!CanDrag() || !_content) return;
    _isDragging = true;
    const Vec2 back = Overshoot(), view = ViewArea().Size();
    // Undoes the stretching, so that content caught while it springs back does not jump. If it
    // stands 35.5 beyond the end of a view of 100, `_free` starts 100 beyond it.
    _free = ContentPosition();
    if (_horizontal) _free.x += back.x + Pull(-back.x, view.x);
    if (_vertical) _free.y += back.y + Pull(-back.y, view.y);
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!_isDragging || !_content) return;
    const Vec2 way = Object().ToLocal().ApplyDirection(event.worldDelta);
    if (_horizontal) _free.x += way.x;
    if (_vertical) _free.y += way.y;
    // Put there for a moment, because Overshoot measures the content where it stands.
    _content->SetAnchoredPosition(_free);
    const Vec2 back = Overshoot(), view = ViewArea().Size();
    Vec2 place = _free + back;
    if (_elastic)
        place += Vec2{Give(-back.x, view.x), Give(-back.y, view.y)};
    else
        _free = place;
    _content->SetAnchoredPosition({_horizontal ? place.x : _free.x, _vertical ? place.y : _free.y});
}

void ScrollView::OnDragEnd(const PointerEvent&) {
    _isDragging = false;
    // Otherwise the speed that LateUpdate measured during the drag becomes the glide.
    if (!_inertia) _velocity = {};
}

bool ScrollView::OnWheel(const PointerEvent& event) {
    if (!CanDrag() || !_content) return false;
    Vec2 notches = event.wheel;
    // A plain wheel moves a row too, unless the row lies in a list.
    const SceneObject* parent = Object().Parent();
    if (!_vertical && notches.x == 0 && !(parent && parent->GetInParents<ScrollView>())) notches.x = -notches.y;
    const Vec2 way{_horizontal && Room().x > 0 ? -notches.x * WheelStep : 0,
                   _vertical && Room().y > 0 ? -notches.y * WheelStep : 0};
    if (way == Vec2{}) return false;
    _velocity = {};
    _showing.Stop();
    // Only noted here: Step pays it out over the next frames, and quick notches add up.
    _wheelRest += way;
    return true;
}

void ScrollView::Start() {
    if (!_content) return;
    // ShowBars answers through Show, which invokes nothing, so bar and view do not call each other
    // in a circle.
    if (_horizontalBar) _horizontalBar->onValueChanged.Add(*this, [this](float x) { SetHorizontalPosition(x); });
    if (_verticalBar) _verticalBar->onValueChanged.Add(*this, [this](float y) { SetVerticalPosition(y); });
    // The sizes have to be final before KeepInside measures them. The position is noted last, so
    // that this first placing does not count as scrolling.
    Layout::Now(Object());
    KeepInside();
    _lastPosition = ContentPosition();
}

// Jumps without springing, and notes the sizes for which the place is right.
void ScrollView::KeepInside() {
    const Vec2 back = Overshoot();
    MoveBy({_horizontal ? back.x : 0, _vertical ? back.y : 0});
    _lastSizes = {ContentArea().Size(), ViewArea().Size()};
}

void ScrollView::LateUpdate() {
    if (!_content) return;
    const float time = std::min(float(Time::RealDelta()), LongestStep);
    if (_isDragging) {
        if (time > 0) {
            const Vec2 speed = (ContentPosition() - _lastPosition) / time;
            // A running mean that hardly depends on the frame rate: a frame of 0.016 seconds
            // counts for about 37 percent.
            _velocity = Lerp(_velocity, speed, 1 - std::exp(-time / SpeedMemory));
        }
    } else if (!_showing.IsRunning()) {
        const bool isAtRest = _velocity == Vec2{} && _wheelRest == Vec2{};
        // Content or a view that changes its size at rest is put right at once. While something
        // moves, Step brings it back.
        if (isAtRest && _lastSizes != std::pair{ContentArea().Size(), ViewArea().Size()}) KeepInside();
        const Vec2 back = Overshoot();
        MoveBy({_horizontal ? Step(back.x, _velocity.x, _wheelRest.x, time) : 0,
                _vertical ? Step(back.y, _velocity.y, _wheelRest.y, time) : 0});
    }
    ShowBars();
    if (ContentPosition() != _lastPosition) {
        // Noted before the event, so that a listener that moves the content is noticed in the next
        // frame.
        _lastPosition = ContentPosition();
        onScroll.Invoke();
    }
}

// How far one axis moves by itself.
float ScrollView::Step(float back, float& velocity, float& wheelRest, float time) const {
    if (back != 0) {
        wheelRest = 0;
        // `left` is how much of the overshoot remains: with a `back` of -20 and 15 left, the step
        // is -5. Once little is left and the speed is low, the whole rest goes at once, so that
        // the content ends exactly at the edge.
        const float speed = velocity, left = _elastic ? Approach(-back, 0.0f, velocity, ReturnTime, time) : 0;
        if (std::abs(left) > Settled || std::abs(speed) > SlowestGlide * 10) return left + back;
        velocity = 0;
        return back;
    }
    // Of 130 units, a frame of 0.016 seconds takes about 29. The exponent makes the pace the same
    // at other frame rates, and a rest too small to see is dropped.
    const float wheel = wheelRest * (1 - std::exp(-time * WheelPace));
    wheelRest = std::abs(wheelRest - wheel) > Settled ? wheelRest - wheel : 0;
    // 1000 units a second become 135 after one second. The limit below ends what would otherwise
    // fade without end.
    velocity *= std::pow(GlideLeft, time);
    if (std::abs(velocity) < SlowestGlide) velocity = 0;
    return velocity * time + wheel;
}

void ScrollView::ShowBars() {
    if (!_horizontalBar && !_verticalBar) return;
    const Vec2 position = NormalizedPosition(), content = ContentArea().Size(), view = ViewArea().Size();
    // A view of 100 on content of 400 shows a quarter. The max guards against empty content.
    if (_horizontalBar) _horizontalBar->Show(position.x, view.x / std::max(content.x, 1.0f));
    if (_verticalBar) _verticalBar->Show(position.y, view.y / std::max(content.y, 1.0f));
}

void ScrollView::OnDisable() {
    // Or an old drag or glide would go on when the view is enabled again.
    _isDragging = false;
    StopMoving();
}

EXPOSE(ScrollView, Component, _content, _horizontal, _vertical, _inertia, _elastic, _horizontalBar, _verticalBar,
       onScroll, SetHorizontalPosition, SetVerticalPosition)
OPTIONAL_REFERENCES(ScrollView, _horizontalBar, _verticalBar)

}
