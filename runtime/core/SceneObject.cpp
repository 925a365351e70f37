/*
 * Keeps an object's place lazily: setters store local values and MarkMoved flags the object with
 * all below it, while ToWorld, Size and TransformVersion call UpdatePlace only when the flag is
 * set. With a rectangle, _size and the x and y of _position are derived from the RectLayout, so a
 * change to them has to reach the layout to last. Links between objects, activity and destruction
 * go through ObjectTree, whose _version is raised here when layers, sibling order or destruction
 * marks change outside templates.
 */
#include "runtime/core/SceneObject.h"

#include "runtime/core/ObjectTree.h"

#include <fmt/format.h>

#include <algorithm>

namespace Runtime {

namespace {

constexpr int LayerCount = 32;

// Brings an angle into 0 to just below 360. fmod keeps the sign, so -90 needs the added turn to
// become 270.
float FullTurn(float degrees) {
    float turned = std::fmod(degrees, 360.0f);
    if (turned < 0) turned += 360;
    return turned < 360 ? turned : 0; // a tiny negative angle rounds up to the whole turn
}

// A negative determinant means that one axis is flipped; two flips equal half a turn and do not
// count.
bool IsMirrored(const Affine& transform) {
    return transform.a * transform.d - transform.b * transform.c < 0;
}

Affine Turned(float degrees) {
    if (degrees == 0) return {};
    float sine = std::sin(Radians(degrees)), cosine = std::cos(Radians(degrees));
    return {cosine, sine, -sine, cosine};
}

// The scale that looks like `seen` when turned by `degrees` out of the screen; edge-on nothing can be told.
float Unforeshortened(float seen, float degrees, float edgeOn) {
    // A seen 0.5 at 60 degrees stands for a scale of 1. Near 90 the division would blow up, so the
    // caller's fallback is taken.
    float cosine = std::cos(Radians(degrees));
    return std::abs(cosine) > 1e-3f ? seen / cosine : edgeOn;
}

}

SceneObject& SceneObject::Create(std::string name, SceneObject* parent) {
    // Only _gone refuses: a parent that is merely marked by Destroy still takes children.
    if (parent && parent->_gone) throw DestroyedError(parent->_name + " is destroyed and takes no children");
    auto* object = new SceneObject;
    object->_name = std::move(name);
    ObjectTree::Place(*object, parent);
    ObjectTree::UpdateActivity(*object);
    return *object;
}

void SceneObject::SetTag(std::string tag) {
    _tag = std::move(tag);
}

void SceneObject::SetLayer(int layer, bool wholeSubtree) {
    // Checked before anything is written, so a bad number leaves the whole subtree as it was.
    if (layer < 0 || layer >= LayerCount) throw std::out_of_range(fmt::format("{} is no layer", layer));
    _layer = layer;
    if (!_isTemplate) ++ObjectTree::Get()._version;
    if (wholeSubtree)
        for (SceneObject* child : _children)
            child->SetLayer(layer, true);
}

std::string SceneObject::Path() const {
    return _parent ? _parent->Path() + "/" + _name : _name;
}

void SceneObject::SetActive(bool active) {
    if (_active == active) return;
    _active = active;
    ObjectTree::UpdateActivity(*this);
}

SceneObject& SceneObject::Root() {
    SceneObject* object = this;
    while (object->_parent)
        object = object->_parent;
    return *object;
}

SceneObject& SceneObject::Child(int index) const {
    if (index < 0 || index >= ChildCount())
        throw std::out_of_range(fmt::format("{} has {} children, none at {}", Path(), ChildCount(), index));
    return *_children[std::size_t(index)];
}

int SceneObject::SiblingIndex() const {
    auto* siblings = ObjectTree::Siblings(*this);
    return siblings ? int(std::find(siblings->begin(), siblings->end(), this) - siblings->begin()) : 0;
}

void SceneObject::SetSiblingIndex(int index) {
    auto* siblings = ObjectTree::Siblings(*this);
    if (!siblings || _gone) return;
    auto from = siblings->begin() + SiblingIndex();
    // The clamp is what lets SetAsLastSibling pass the largest int.
    auto to = siblings->begin() + std::clamp(index, 0, int(siblings->size()) - 1);
    if (from == to) return;
    // Rotating shifts those in between by one and keeps their order: in A B C D, moving A to 2
    // gives B C A D, and moving D to 1 gives A D B C.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    if (!_isTemplate) ++ObjectTree::Get()._version;
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
    if (parent == _parent) return SetAsLastSibling();
    if (_gone || (parent && parent->_gone)) throw DestroyedError(_name + " or its new parent is destroyed");
    // IsChildOf counts the object itself, so this also refuses an object as its own parent. A
    // cycle would make every walk up the parents endless.
    if (parent && parent->IsChildOf(*this)) throw std::logic_error(Path() + " cannot move below itself");
    World::CallScope scope;
    // Both are copied before the move, because they depend on the old parent and would be computed
    // anew under the next one.
    Affine world = ToWorld();
    Vec2 size = _size;
    ObjectTree::Unplace(*this);
    ObjectTree::Place(*this, parent);
    if (keepWorldPlace) {
        // What is left of a skewed transform is its turned and scaled part.
        Affine local = parent ? parent->ToWorld().Inverse() * world : world;
        bool mirrored = IsMirrored(local);
        // Rotation alone cannot mirror, so the sign of the x scale is flipped until the scales
        // mirror exactly when the wanted transform does.
        if (mirrored != (_scale.x * _scale.y < 0)) _scale.x = -_scale.x;
        // A negative x scale turns the x axis around; undoing that first gives an unturned object
        // with scale -2 the angle 0 instead of 180.
        float side = _scale.x < 0 ? -1.0f : 1.0f;
        float turn = Degrees(std::atan2(local.b * side, local.a * side));
        // With the turn taken out, the scales stand on the diagonal.
        Affine straight = Turned(-turn) * local;
        _rotation.z = FullTurn(turn);
        _scale.x = Unforeshortened(straight.a, _rotation.y, _scale.x);
        _scale.y = Unforeshortened(straight.d, _rotation.x, _scale.y);
        // Stretched anchors would give another size under the new parent, so sizeDelta is worked
        // out again.
        if (_rect) SetSize(size);
        SetLocalPosition({local.tx, local.ty, local.tz});
        // Needed even after SetLocalPosition, which returns early when the position came out the
        // same, while rotation and scale were written directly.
        MarkMoved();
    }
    ObjectTree::UpdateActivity(*this);
}

bool SceneObject::IsChildOf(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->_parent)
        if (object == &ancestor) return true;
    return false;
}

SceneObject* SceneObject::Find(std::string_view path) const {
    if (path.empty()) return const_cast<SceneObject*>(this);
    // For "Panel/Title" the name is "Panel" and the rest "Title". In the last part the min keeps
    // substr within the path, so the rest is empty and the child returns itself.
    auto name = path.substr(0, path.find('/'));
    auto rest = path.substr(std::min(name.size() + 1, path.size()));
    // Several children may share a name: when the rest is missing below one, the next is tried.
    for (SceneObject* child : _children)
        if (child->_name == name)
            if (SceneObject* found = child->Find(rest)) return found;
    return nullptr;
}

SceneObject* SceneObject::FindByName(std::string_view name, bool includeHidden) {
    return FindFirst([&](SceneObject& object) { return object._name == name; }, includeHidden);
}

SceneObject* SceneObject::FindByTag(std::string_view tag, bool includeHidden) {
    return FindFirst([&](SceneObject& object) { return object._tag == tag; }, includeHidden);
}

std::vector<SceneObject*> SceneObject::FindAllByTag(std::string_view tag, bool includeHidden) {
    return FindAll([&](SceneObject& object) { return object._tag == tag; }, includeHidden);
}

void SceneObject::Destroy(float delay) {
    if (_isTemplate) return DestroyNow();
    if (_gone || _destroyed) return;
    ObjectTree& tree = ObjectTree::Get();
    if (delay > 0) {
        // Not marked yet, so an immediate Destroy in the meantime still takes effect.
        tree._delayed.push_back({this, Time::Now() + delay});
        return;
    }
    _destroyed = true;
    tree._marked.emplace_back(this);
    ++tree._version;
    ObjectTree::UpdateDestroying(*this);
}

void SceneObject::DestroyNow() {
    ObjectTree::DestroyNow(*this);
}

Component& SceneObject::AddComponent(const ClassInfo& type) {
    if (_gone) throw DestroyedError(_name + " is destroyed and takes no components");
    // A template's component is only created: it is neither injected nor followed until it is
    // copied.
    if (_isTemplate) return ObjectTree::CreateComponent(*this, type);
    World::CallScope scope;
    Component& component = ObjectTree::CreateComponent(*this, type);
    // Injection comes before Follow, so that Awake and OnEnable find the injected members filled.
    ObjectTree::Inject(component, nullptr);
    ObjectTree::Get().Follow(component);
    return component;
}

Component* SceneObject::GetComponent(const ClassInfo& type) const {
    for (Component* component : _components)
        if (component->Class().IsA(type)) return component;
    return nullptr;
}

// --- place

void SceneObject::MarkMoved() {
    if (_worldDirty) return; // so are all below
    // UpdatePlace refreshes the ancestors too, so a clean object never stands below a dirty one;
    // the early return above relies on that. Hooks are not called again until the place has been
    // read and then changed.
    _worldDirty = true;
    for (Component* component : _components)
        if (component->_hearsTransform) component->OnTransformChanged();
    for (SceneObject* child : _children)
        child->MarkMoved();
}

Vec2 SceneObject::ParentSize() const {
    return _parent ? _parent->Size() : Vec2{};
}

void SceneObject::UpdatePlace() const {
    if (_rect) {
        Vec2 parentSize = ParentSize();
        Vec2 parentPivot = _parent && _parent->_rect ? _parent->_rect->pivot : Vec2{};
        Vec2 anchors = _rect->anchorMax - _rect->anchorMin;
        // Anchors from 0 to 1 in a parent 200 wide with a sizeDelta of -20 give a width of 180.
        // Without a parent rectangle the parent size is zero, and sizeDelta alone counts.
        _size = anchors * parentSize + _rect->sizeDelta;
        Vec2 place = (_rect->anchorMin + anchors * _rect->pivot - parentPivot) * parentSize + _rect->anchoredPosition;
        _position = {place, _position.z};
    }
    // Counts computations, not changes: several changes between two reads raise it once.
    // TransformVersion therefore updates a dirty place before it returns the number.
    ++_version;
    _worldDirty = false;
    // Gives the same result as the general path below, without sines and a full product.
    if (_rotation == Vec3{}) { // most are not turned
        const Affine around = _parent ? _parent->ToWorld() : Affine{};
        Vec2 place = around.Apply(_position.XY());
        _world = {
            around.a * _scale.x,    around.b * _scale.x, around.c * _scale.y, around.d * _scale.y, place.x, place.y,
            around.tz + _position.z};
        return;
    }
    Affine local = Turned(_rotation.z);
    float scaleX = _scale.x, scaleY = _scale.y;
    // Turning out of the screen only shortens an axis: 60 degrees halves it, and beyond 90 the
    // cosine turns negative and mirrors it.
    if (_rotation.y != 0) scaleX *= std::cos(Radians(_rotation.y));
    if (_rotation.x != 0) scaleY *= std::cos(Radians(_rotation.x));
    local = {local.a * scaleX, local.b * scaleX, local.c * scaleY, local.d * scaleY,
             _position.x,      _position.y,      _position.z};
    _world = _parent ? _parent->ToWorld() * local : local;
}

unsigned SceneObject::TransformVersion() const {
    if (_worldDirty) UpdatePlace();
    return _version;
}

Vec3 SceneObject::LocalPosition() const {
    if (_rect && _worldDirty) UpdatePlace();
    return _position;
}

void SceneObject::SetLocalPosition(Vec3 position) {
    Vec3 before = LocalPosition();
    if (position == before) return;
    // UpdatePlace derives x and y from the rectangle, so a change to _position alone would be lost
    // at the next update. The anchors stay and the anchored position takes the difference.
    if (_rect) _rect->anchoredPosition += position.XY() - before.XY();
    _position = position;
    MarkMoved();
}

void SceneObject::SetLocalRotation(Vec3 degrees) {
    degrees.z = FullTurn(degrees.z);
    if (degrees == _rotation) return;
    _rotation = degrees;
    MarkMoved();
}

void SceneObject::SetLocalScale(Vec3 scale) {
    if (scale == _scale) return;
    _scale = scale;
    MarkMoved();
}

Vec3 SceneObject::Position() const {
    const Affine& world = ToWorld();
    return {world.tx, world.ty, world.tz};
}

void SceneObject::SetPosition(Vec3 world) {
    SetLocalPosition(_parent ? _parent->ToLocal().Apply(world) : world);
}

float SceneObject::Rotation() const {
    if (!_parent) return _rotation.z;
    float above = _parent->Rotation();
    // Below a mirrored parent a turn looks reversed: with the parent at 30 and 20 of its own, the
    // result is 10 instead of 50. SetRotation inverts this.
    return FullTurn(IsMirrored(_parent->ToWorld()) ? above - _rotation.z : above + _rotation.z);
}

void SceneObject::SetRotation(float worldZ) {
    if (!_parent) return SetLocalRotation(worldZ);
    float turn = worldZ - _parent->Rotation();
    SetLocalRotation(IsMirrored(_parent->ToWorld()) ? -turn : turn);
}

Vec3 SceneObject::LossyScale() const {
    // Without the foreshortening that rotations around x and y bring.
    Affine world;
    float depth = 1;
    for (const SceneObject* object = this; object; object = object->_parent) {
        Affine scaled{object->_scale.x, 0, 0, object->_scale.y};
        // Goes from the object upwards, so each ancestor is applied on the left of what is
        // gathered so far.
        world = Turned(object->_rotation.z) * scaled * world;
        depth *= object->_scale.z;
    }
    // Taking out the world rotation leaves the scales on the diagonal; skew beside it is dropped.
    Affine straight = Turned(-Rotation()) * world;
    return {straight.a, straight.d, depth};
}

// --- rectangle

const RectLayout& SceneObject::Rect() const {
    if (!_rect) throw std::logic_error(Path() + " has no rectangle");
    return *_rect;
}

void SceneObject::SetRect(const RectLayout& rect) {
    // A first rectangle always marks the object, even with default values: from then on x and y
    // come from the anchors, no longer from the position set before.
    if (!_rect)
        _rect = std::make_unique<RectLayout>(rect);
    else if (*_rect == rect)
        return;
    else
        *_rect = rect;
    MarkMoved();
}

void SceneObject::SetAnchoredPosition(Vec2 position) {
    RectLayout rect = Rect();
    rect.anchoredPosition = position;
    SetRect(rect);
}

Vec2 SceneObject::Size() const {
    if (!_rect) return {};
    if (_worldDirty) UpdatePlace();
    return _size;
}

void SceneObject::SetSize(Vec2 size) {
    RectLayout rect = Rect();
    // Inverts the size formula of UpdatePlace: for a width of 150 with anchors from 0 to 1 in a
    // parent 200 wide, sizeDelta becomes -50.
    rect.sizeDelta = size - (rect.anchorMax - rect.anchorMin) * ParentSize();
    SetRect(rect);
}

Vec2 SceneObject::OffsetMin() const {
    return Rect().anchoredPosition - Rect().sizeDelta * Rect().pivot;
}
Vec2 SceneObject::OffsetMax() const {
    return OffsetMin() + Rect().sizeDelta;
}

void SceneObject::SetOffsets(Vec2 min, Vec2 max) {
    RectLayout rect = Rect();
    rect.sizeDelta = max - min;
    // Inverts OffsetMin: from 10 to 110 with the pivot at 0.5, sizeDelta is 100 and the anchored
    // position 60.
    rect.anchoredPosition = min + rect.sizeDelta * rect.pivot;
    SetRect(rect);
}

Box SceneObject::LocalRect() const {
    if (!_rect) return Box::FromSize({}, {});
    Vec2 size = Size();
    // The box starts left of and below the origin by the pivot's share: a size of 100 by 40 with a
    // centred pivot starts at (-50, -20).
    return Box::FromSize(-(size * _rect->pivot), size);
}

}
