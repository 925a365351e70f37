#include "runtime/draw/Renderer.h"

#include "runtime/core/ObjectTree.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Changes.h"
#include "runtime/draw/DrawScope.h"
#include "runtime/draw/Fullscreen.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Occlusion.h"
#include "runtime/draw/Resolution.h"
#include "runtime/draw/SeenParts.h"
#include "runtime/draw/SpriteMask.h"
#include "runtime/draw/SpriteShapes.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Expose.h"

#include <algorithm>
#include <chrono>
#include <ranges>
#include <stdexcept>

namespace Runtime {

namespace {

constexpr int None = -1, Unknown = -2;

// Things that register themselves; each knows its place in the list.
template <class T>
void AddTo(std::vector<T*>& list, T& item, int& place) {
    if (place != None) return;
    place = int(list.size());
    list.push_back(&item);
}
template <class T>
void RemoveFrom(std::vector<T*>& list, int& place, int T::*member) {
    if (place == None) return;
    T* last = list.back();
    list[std::size_t(place)] = last;
    last->*member = place;
    list.pop_back();
    place = None;
}

bool IsShown(const SceneObject& object) {
    return object.IsActive() && !object.IsDestroying();
}

Color BackgroundOf(const Camera* camera) {
    return camera ? camera->Background() : Color::Black();
}

bool IsAligned(const Affine& a) {
    return (a.b == 0 && a.c == 0) || (a.a == 0 && a.d == 0);
}

bool IsRectangle(const Sprite& sprite) { // without a clear part
    if (!sprite.texture) return false;
    const Vec2 page{float(sprite.texture->Width()), float(sprite.texture->Height())};
    return TilesOf(*sprite.texture).IsOpaque({sprite.uvMin * page, sprite.uvMax * page});
}

}

struct Renderer::Data {
    std::vector<Drawable*> drawables;
    std::vector<DrawScope*> scopes;
    std::vector<SpriteMask*> masks;

    // --- the order, made anew when something that decides it has changed
    bool ordered = false;
    unsigned treeVersion = 0, layersVersion = 0;

    // What a scope does to the things in it, parents first.
    struct Node {
        DrawScope* scope;
        int parent; // the node around it
        int group;  // in which things here sort
        bool cuts;
        bool startsGroup;
        const Camera* camera; // that alone draws things here, if there is one
        // This frame's:
        Color tint;
        Box clip;
        bool hasClip;
        int shapeCount;
        int shapes[DrawList::Data::MaxShapes]; // nodes
    };
    std::vector<Node> nodes;

    enum class Kind : uint32_t { Drawable, Group, MaskBegin, MaskEnd };
    struct Item {
        uint64_t key; // group, layer, order, phase
        uint32_t tree;
        Kind kind : 2;
        uint32_t index : 30;
        friend bool operator<(const Item& p, const Item& q) {
            if (p.key != q.key) return p.key < q.key;
            if (p.tree != q.tree) return p.tree < q.tree;
            return p.index < q.index;
        }
    };
    std::vector<Item> items;
    // In the order of drawing, with all that is asked of a component before it draws.
    struct Step {
        union {
            Drawable* drawable;
            SpriteMask* mask;
        };
        Kind kind;
        int node;
    };
    std::vector<Step> steps;
    // Neighbours among them that the same cameras show.
    struct Stretch {
        const Camera* camera;
        int layer;
        std::size_t first, end;
    };
    std::vector<Stretch> stretches;
    std::vector<std::size_t> maskSteps; // where one begins or ends
    std::vector<uint32_t> groupStarts;
    int groupCount = 0;
    int treeIndex = 0;

    enum Phase : uint64_t { Things, MaskEnds, MaskBegins };
    static uint64_t Key(int group, int layer, int order, Phase phase) {
        return uint64_t(group) << 48 | uint64_t(layer + 1) << 36 | uint64_t(int64_t(order) + (int64_t(1) << 31)) << 4 |
               phase;
    }
    static constexpr int LastLayer = 4094;

    void Order();
    void Visit(SceneObject& object, int node, int layer);
    DrawScope* AsScope(const Component* component) const { // an enabled one; there are few, and a cast takes longer
        const auto found = std::find(scopes.begin(), scopes.end(), component);
        return found == scopes.end() ? nullptr : *found;
    }
    int AddNode(DrawScope& scope, int parent, bool cuts);
    void AddMask(SpriteMask& mask, uint32_t index);
    void Flatten(uint32_t group);

    // --- a frame
    DrawList::Data data;
    int currentNode = None;
    std::size_t mark = 0;                        // where the vertices of what is drawing now start
    int activeShapes[DrawList::Data::MaxShapes]; // whose shape each bit of the stencil holds
    // Masks that are plain rectangles beside each other cut what is in them as clips do; others need the stencil.
    bool masksAreClips = false;
    std::vector<std::pair<const SpriteMask*, Box>> clipMasks; // those that are open

    // What each camera draws in this frame, first drawn first.
    struct Frame {
        const Camera* camera = nullptr; // none: everything
        View view;
        DrawList::Data list;
    };
    std::vector<Frame> frames; // the first of them, the others keep their room
    std::size_t frameCount = 0;
    SeenParts seenParts;
    Changes changes;
    float filled = 1; // of the screen, in this frame
    Resolution resolution;

    void UpdateNodes();
    void CollectFrames(int pagesACall = DrawList::Data::MostPages); // without what nobody would see
    void HideCovered();
    bool LeaveOutUnchanged(const Gpu& gpu);                           // false: the frame is whole
    void Collect(const Camera* camera, const View* filled = nullptr); // none: everything; on a background of its own
    void Enter(DrawList& list, int node);
    void DrawShape(DrawList& list, const Node& node);
    void Draw(DrawList& list, const Step& step);
    void DrawSmeared(DrawList& list, Drawable& drawable);
    void DrawMask(DrawList& list, SpriteMask& mask, Kind kind);
    bool AreMasksClips();
    void OpenOrClose(const SpriteMask& mask, Kind kind);
    void DrawInMasks(DrawList& list, Drawable& drawable);
};

// --- order

void Renderer::Data::Order() {
    if (ordered && treeVersion == ObjectTree::Get().Version() && layersVersion == SortingLayersVersion()) return;
    if (layersVersion != SortingLayersVersion())
        for (Drawable* drawable : drawables)
            drawable->_layer = SortingLayer(drawable->_sortingLayer);
    ordered = true;
    treeVersion = ObjectTree::Get().Version();
    layersVersion = SortingLayersVersion();

    nodes.clear();
    items.clear();
    groupCount = 1;
    treeIndex = 0;
    for (DrawScope* scope : scopes)
        scope->Object()._drawPlace.hasScopes = true;
    for (SceneObject* root : ObjectTree::Get().Roots())
        if (IsShown(*root)) Visit(*root, None, 0);

    auto groupAt = [this](int node) { return node == None ? 0 : nodes[std::size_t(node)].group; };
    for (uint32_t i = 0; i < drawables.size(); ++i) {
        Drawable& drawable = *drawables[i];
        const SceneObject& object = drawable.Object();
        if (!drawable._visible || !object.IsActiveInHierarchy() || object.IsDestroying()) continue;
        auto& place = drawable.Object()._drawPlace;
        items.push_back({Key(groupAt(place.node), drawable._layer, drawable._order, Things), uint32_t(place.index),
                         Kind::Drawable, i});
    }
    for (uint32_t i = 0; i < masks.size(); ++i)
        if (!masks[i]->Object().IsDestroying()) AddMask(*masks[i], i);
    std::sort(items.begin(), items.end());

    groupStarts.assign(std::size_t(groupCount) + 1, uint32_t(items.size()));
    for (std::size_t i = items.size(); i-- > 0;)
        groupStarts[std::size_t(items[i].key >> 48)] = uint32_t(i);
    for (std::size_t group = std::size_t(groupCount); group-- > 0;) // those without items
        groupStarts[group] = std::min(groupStarts[group], groupStarts[group + 1]);
    steps.clear();
    stretches.clear();
    maskSteps.clear();
    Flatten(0);
}

// Depth-first, so that a place in the tree is a number, and every object knows the scopes that it is in.
void Renderer::Data::Visit(SceneObject& object, int node, int layer) {
    auto& place = object._drawPlace;
    place.index = treeIndex++;
    place.layer = object.Layer() != 0 ? object.Layer() : layer;
    int below = node;
    if (place.hasScopes) {
        place.hasScopes = false;
        for (Component* component : object.Components())
            if (DrawScope* scope = AsScope(component)) node = AddNode(*scope, node, false);
        below = node;
        for (Component* component : object.Components())
            if (DrawScope* scope = AsScope(component); scope && scope->Cuts() != DrawScope::Cut::None)
                below = AddNode(*scope, below, true);
    }
    place.node = node;
    for (SceneObject* child : object.Children())
        if (IsShown(*child)) Visit(*child, below, place.layer);
}

int Renderer::Data::AddNode(DrawScope& scope, int parent, bool cuts) {
    int group = parent == None ? 0 : nodes[std::size_t(parent)].group;
    const DrawScope::Group* own = cuts ? nullptr : scope.SortsAsGroup();
    if (own) {
        int around = own->independent ? 0 : group;
        group = groupCount++;
        items.push_back({Key(around, own->layer, own->order, Things), uint32_t(scope.Object()._drawPlace.index),
                         Kind::Group, uint32_t(group)});
    }
    Node node{};
    node.scope = &scope;
    node.parent = parent;
    node.group = group;
    node.cuts = cuts;
    node.startsGroup = own != nullptr;
    node.camera = scope.GetCamera();
    if (!node.camera && parent != None) node.camera = nodes[std::size_t(parent)].camera;
    nodes.push_back(node);
    return int(nodes.size()) - 1;
}

void Renderer::Data::AddMask(SpriteMask& mask, uint32_t index) {
    auto& place = mask.Object()._drawPlace;
    int group = place.node == None ? 0 : nodes[std::size_t(place.node)].group;
    int layer = mask._customRange ? SortingLayer(mask._sortingLayer) : 0;
    uint64_t begin = mask._customRange ? Key(group, layer, mask._backOrder, MaskBegins)
                                       : Key(group, -1, std::numeric_limits<int>::min(), MaskBegins);
    uint64_t end = mask._customRange ? Key(group, layer, mask._frontOrder, MaskEnds)
                                     : Key(group, LastLayer, std::numeric_limits<int>::max(), MaskEnds);
    if (begin >= end) return;
    items.push_back({begin, uint32_t(place.index), Kind::MaskBegin, index});
    items.push_back({end, uint32_t(place.index), Kind::MaskEnd, index});
}

void Renderer::Data::Flatten(uint32_t group) {
    for (uint32_t i = groupStarts[group]; i < groupStarts[group + 1]; ++i) {
        const Item& item = items[i];
        if (item.kind == Kind::Group) {
            Flatten(item.index);
            continue;
        }
        Step step{};
        const Component* component;
        if (item.kind == Kind::Drawable)
            component = step.drawable = drawables[item.index];
        else
            component = step.mask = masks[item.index];
        step.kind = item.kind;
        step.node = component->Object()._drawPlace.node;
        const int layer = component->Object()._drawPlace.layer;
        const Camera* camera = step.node == None ? nullptr : nodes[std::size_t(step.node)].camera;
        if (stretches.empty() || stretches.back().camera != camera || stretches.back().layer != layer)
            stretches.push_back({camera, layer, steps.size(), steps.size()});
        ++stretches.back().end;
        if (step.kind != Kind::Drawable) maskSteps.push_back(steps.size());
        steps.push_back(step);
    }
}

// --- a frame

void Renderer::Data::UpdateNodes() {
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        Node& node = nodes[i];
        const Node* parent = node.parent == None ? nullptr : &nodes[std::size_t(node.parent)];
        const DrawScope::Group* group = node.startsGroup ? node.scope->SortsAsGroup() : nullptr;
        bool leavesMasks = !parent || (group && group->independent);
        node.tint = parent ? parent->tint : Color::White();
        node.hasClip = !leavesMasks && parent->hasClip;
        node.clip = node.hasClip ? parent->clip : Box();
        node.shapeCount = leavesMasks ? 0 : parent->shapeCount;
        if (node.shapeCount > 0) std::copy_n(parent->shapes, node.shapeCount, node.shapes);
        if (!node.cuts) {
            Color tint = node.scope->ScopeTint();
            node.tint = node.scope->LeavesTintsAbove() ? tint : node.tint * tint;
            continue;
        }
        const Affine& toWorld = node.scope->Object().ToWorld();
        if (node.scope->Cuts() == DrawScope::Cut::Rectangle && IsAligned(toWorld)) {
            Box cut = toWorld.Apply(node.scope->CutRect());
            node.clip = node.hasClip ? Box{{std::max(cut.min.x, node.clip.min.x), std::max(cut.min.y, node.clip.min.y)},
                                           {std::min(cut.max.x, node.clip.max.x), std::min(cut.max.y, node.clip.max.y)}}
                                     : cut;
            node.hasClip = true;
        } else if (node.shapeCount < DrawList::Data::MaxShapes) {
            node.shapes[node.shapeCount++] = int(i);
        }
    }
}

void Renderer::Data::CollectFrames(int pagesACall) {
    Order();
    UpdateNodes();
    frameCount = 0;
    bool isAnyOnScreen = false;
    auto add = [&](const Camera* camera) {
        if (frames.size() == frameCount) frames.emplace_back();
        Frame& frame = frames[frameCount++];
        frame.camera = camera;
        frame.view = camera ? camera->GetView() : Camera::MainView();
        std::swap(frame.list, data);
        const bool isLowest = !isAnyOnScreen && !(camera && camera->Target());
        Collect(camera, isLowest && pagesACall == 1 ? &frame.view : nullptr);
        std::swap(frame.list, data);
    };
    for (const Camera* camera : Camera::All()) {
        add(camera);
        isAnyOnScreen |= !camera->Target();
    }
    if (!isAnyOnScreen) add(nullptr);
    for (Frame& frame : std::span(frames.data(), frameCount))
        seenParts.Take(frame.list, frame.view.WorldBounds(), pagesACall > 1 ? 0.02f : 0);
    HideCovered();
}

void Renderer::Data::HideCovered() {
    const View* view = nullptr; // of what lies on top
    std::optional<Occlusion> occlusion;
    for (std::size_t i = frameCount; i-- > 0;) {
        Frame& frame = frames[i];
        if (frame.camera && frame.camera->Target()) {
            Occlusion(frame.view.WorldBounds()).Hide(frame.list);
            continue;
        }
        if (!view || frame.view.center != view->center || frame.view.halfSize != view->halfSize ||
            frame.view.rotation != view->rotation)
            occlusion.emplace(frame.view.WorldBounds());
        view = &frame.view;
        occlusion->Hide(frame.list);
    }
}

bool Renderer::Data::LeaveOutUnchanged(const Gpu& gpu) {
    const auto& kept = gpu.KeptFrame();
    if (!kept) {
        changes.Forget();
        return false;
    }
    auto onScreen = std::span(frames.data(), frameCount) |
                    std::views::filter([](const Frame& frame) { return !frame.camera || !frame.camera->Target(); });
    changes.Start(*kept);
    for (const Frame& frame : onScreen)
        changes.Add(frame.list, frame.view);
    if (!changes.Find()) return false;
    for (Frame& frame : onScreen)
        changes.Cut(frame.list, frame.view);
    HideCovered(); // more is, in such small parts
    return true;
}

void Renderer::Data::Collect(const Camera* camera, const View* filled) {
    data.Clear();
    masksAreClips = AreMasksClips();
    clipMasks.clear();
    currentNode = None;
    std::fill(std::begin(activeShapes), std::end(activeShapes), None);
    DrawList list(data);
    if (filled) {
        const Color color = BackgroundOf(camera);
        const Box all = filled->WorldBounds();
        auto corners = list.Quads({}, 1);
        std::size_t corner = 0;
        for (const Vec2 at : {all.min, Vec2{all.max.x, all.min.y}, all.max, Vec2{all.min.x, all.max.y}})
            corners[corner++] = {at.x, at.y, 0, 0, PackColor({color.r * color.a, color.g * color.a, color.b * color.a}),
                                 0};
    }
    for (const Stretch& stretch : stretches) {
        if (camera && !camera->Shows(stretch.camera, stretch.layer)) continue;
        for (std::size_t i = stretch.first; i < stretch.end; ++i) {
            try {
                Draw(list, steps[i]);
            } catch (...) {
                LogException(steps[i].kind == Kind::Drawable ? steps[i].drawable : nullptr, "drawing");
                // It may have left corners without a place, and whatever it was cut by.
                data.clip = nullptr;
                data.op = DrawList::Data::Op::Draw;
                data.Finish();
                currentNode = Unknown;
                std::fill(data.vertices.Data() + mark, data.vertices.Data() + data.vertices.Size(), Vertex{});
            }
        }
    }
    data.Finish();
}

inline void Renderer::Data::Draw(DrawList& list, const Step& step) {
    if (step.kind != Kind::Drawable) return DrawMask(list, *step.mask, step.kind);
    if (currentNode != step.node) Enter(list, step.node);
    if (list.tint.a <= 0) return;
    if (masksAreClips && step.drawable->_mask == MaskMode::Inside) return DrawInMasks(list, *step.drawable);
    auto sprites = MaskState::Sprites(step.drawable->_mask);
    if (data.mask.sprites != sprites) {
        data.Finish();
        data.mask.sprites = sprites;
    }
    mark = data.VertexCount();
    if (step.drawable->_smear == Vec2{})
        step.drawable->Draw(list);
    else
        DrawSmeared(list, *step.drawable);
}

// Several times along its way, from the middle to the ends, each as visible as the others where they overlap.
void Renderer::Data::DrawSmeared(DrawList& list, Drawable& drawable) {
    const Color tint = list.tint;
    const std::size_t original = data.VertexCount();
    drawable.Draw(list);
    const std::size_t count = data.VertexCount() - original;
    const bool isOneRun = data.run.next && data.calls.back().firstVertex <= original; // so that copies will do
    float copies = 1;
    for (float place : {1 / 6.0f, -1 / 6.0f, 1 / 3.0f, -1 / 3.0f, 0.5f, -0.5f}) {
        const float share = 1 / ++copies;
        const Vec2 offset = drawable._smear * place;
        if (isOneRun) {
            Vertex* to = list.Quads({data.run.texture, data.run.effect}, int(count / 4)).data();
            for (Vertex vertex : std::span(data.vertices.Data() + original, count)) {
                vertex.x += offset.x, vertex.y += offset.y;
                vertex.color = (vertex.color & 0xffffff) | uint32_t(float(vertex.color >> 24) * share + 0.5f) << 24;
                *to++ = vertex;
            }
            continue;
        }
        data.Finish(); // what is cut off the last one makes room for this one
        const std::size_t first = data.VertexCount();
        list.tint.a = tint.a * share;
        drawable.Draw(list);
        for (std::size_t vertex = first; vertex < data.VertexCount(); ++vertex) {
            data.vertices.Data()[vertex].x += offset.x;
            data.vertices.Data()[vertex].y += offset.y;
        }
    }
    list.tint = tint;
}

void Renderer::Data::Enter(DrawList& list, int index) {
    data.Finish();
    currentNode = index;
    if (index == None) {
        list.tint = Color::White();
        data.clip = nullptr;
        data.mask.shapes = 0;
        return;
    }
    const Node& node = nodes[std::size_t(index)];
    list.tint = node.tint;
    for (int depth = 0; depth < node.shapeCount; ++depth) {
        if (activeShapes[depth] == node.shapes[depth]) continue;
        std::fill(activeShapes + depth, std::end(activeShapes), None);
        activeShapes[depth] = node.shapes[depth];
        MaskState mask = data.mask;
        data.clip = nullptr;
        data.mask = {MaskState::Ignore, uint8_t(depth)};
        data.calls.push_back({.state = {nullptr, Effect::Normal, data.mask.Pack()},
                              .op = DrawList::Data::Op::ShapeClear,
                              .firstVertex = uint32_t(data.vertices.Size())});
        data.op = DrawList::Data::Op::ShapeAdd;
        mark = data.VertexCount();
        list.tint = Color::White();
        DrawShape(list, nodes[std::size_t(node.shapes[depth])]);
        data.Finish();
        data.op = DrawList::Data::Op::Draw;
        data.mask = mask;
        list.tint = node.tint;
    }
    data.mask.shapes = uint8_t(node.shapeCount);
    data.clip = node.hasClip ? &node.clip : nullptr;
}

void Renderer::Data::DrawShape(DrawList& list, const Node& node) {
    if (node.scope->Cuts() == DrawScope::Cut::Shape) {
        if (Drawable* shape = node.scope->CutShape()) shape->Draw(list);
        return;
    }
    // A turned rectangle.
    const Affine& toWorld = node.scope->Object().ToWorld();
    Box area = node.scope->CutRect();
    auto corners = list.Quads({}, 1);
    Vec2 points[] = {area.min, {area.max.x, area.min.y}, area.max, {area.min.x, area.max.y}};
    for (std::size_t i = 0; i < 4; ++i) {
        Vec2 at = toWorld.Apply(points[i]);
        corners[i] = {at.x, at.y, 0, 0, ~0u, 0};
    }
}

void Renderer::Data::OpenOrClose(const SpriteMask& mask, Kind kind) {
    if (kind == Kind::MaskBegin)
        clipMasks.emplace_back(&mask, mask.WorldBounds());
    else
        std::erase_if(clipMasks, [&](const auto& open) { return open.first == &mask; });
}

bool Renderer::Data::AreMasksClips() {
    if (maskSteps.empty()) return false;
    if (std::ranges::any_of(drawables, [](const Drawable* one) { return one->_mask == MaskMode::Outside; }))
        return false;
    clipMasks.clear();
    for (const std::size_t index : maskSteps) {
        const Step& step = steps[index];
        const auto& sprite = step.mask->GetSprite();
        if (!sprite) continue;
        OpenOrClose(*step.mask, step.kind);
        if (step.kind == Kind::MaskEnd) continue;
        const auto& [mask, box] = clipMasks.back();
        auto overlaps = [&box = box](const auto& other) {
            constexpr float Rounding = 0.001f;
            const Box common = Common(other.second, box);
            return common.Width() > Rounding && common.Height() > Rounding;
        };
        if (!IsAligned(mask->Object().ToWorld()) || !IsRectangle(*sprite) ||
            std::any_of(clipMasks.begin(), clipMasks.end() - 1, overlaps))
            return false;
    }
    return true;
}

// Most lie in one mask as a whole.
void Renderer::Data::DrawInMasks(DrawList& list, Drawable& drawable) {
    data.Finish();
    data.mask.sprites = MaskState::Ignore;
    const Box* around = data.clip;
    for (const auto& [mask, box] : clipMasks) {
        const Box clip = around ? Common(*around, box) : box;
        data.clip = &clip;
        data.hasCut = false;
        mark = data.VertexCount();
        if (drawable._smear == Vec2{})
            drawable.Draw(list);
        else
            DrawSmeared(list, drawable);
        data.Finish();
        data.clip = around;
        if (!data.hasCut) break;
    }
}

void Renderer::Data::DrawMask(DrawList& list, SpriteMask& mask, Kind kind) {
    if (!mask.GetSprite()) return;
    if (masksAreClips) return OpenOrClose(mask, kind);
    data.Finish();
    const Box* clip = std::exchange(data.clip, nullptr);
    MaskState state = std::exchange(data.mask, MaskState{});
    data.op = kind == Kind::MaskBegin ? DrawList::Data::Op::MaskBegin : DrawList::Data::Op::MaskEnd;
    DrawWhole(list, *mask.GetSprite(), {.toWorld = mask.Object().ToWorld(), .area = mask.LocalBounds()});
    data.Finish();
    data.op = DrawList::Data::Op::Draw;
    data.mask = state;
    data.clip = clip;
}

// --- renderer

Renderer::Renderer() : _data(new Data) {
    World::Get().Join(FrameStep::Draw, *this);
}

Renderer::~Renderer() = default;

void Renderer::OrderChanged() {
    _data->ordered = false;
}

void Renderer::OnStep(FrameStep) {
    constexpr int FramesInASecond = 60;
    if (Time::FrameCount() % FramesInASecond == 0) LoadedPictures::RestUnusedBackdrops();
    Window* window = Window::Current();
    if (!window || Screen::IsHidden() || (window->IsOffscreen() && !drawsOffscreenFrames)) return;
    Gpu& gpu = *Gpu::Current();
    const auto start = std::chrono::steady_clock::now();
    gpu.SetScale(_data->resolution.Scale());
    DrawAll();
    const auto drawn = std::chrono::steady_clock::now();
    for (const Data::Frame& frame : std::span(_data->frames.data(), _data->frameCount))
        LoadedPictures::ExpectHidden(frame.list);
    Gpu::TakePicturesAhead(); // while the card fills the frame
    const auto ahead = std::chrono::steady_clock::now() - drawn;
    if (gpu.Show())
        _data->resolution.Add(std::chrono::duration<double>(std::chrono::steady_clock::now() - start - ahead).count(),
                              _data->filled);
    window->Present();
}

void Renderer::DrawAll() {
    Gpu* gpu = Gpu::Current();
    if (!gpu) return;
    _data->CollectFrames(gpu->PagesACall());
    const Color black = Color::Black();
    const bool isInPart = _data->LeaveOutUnchanged(*gpu);
    _data->filled = isInPart ? _data->changes.Share() : 1;
    const Color* background = isInPart ? nullptr : &black;
    try {
        for (Data::Frame& frame : std::span(_data->frames.data(), _data->frameCount)) {
            frame.list.MakeBatches(gpu->PagesACall());
            const bool isOnScreen = !frame.camera || !frame.camera->Target();
            DrawNow(frame.camera, frame.view, frame.list, isOnScreen ? background : nullptr);
            if (isOnScreen) background = nullptr;
        }
    } catch (...) { // only a part of it is there
        _data->changes.Forget();
        throw;
    }
}

void Renderer::DrawNow(const Camera* camera, const View& view, const DrawList::Data& list, const Color* background) {
    const Texture* target = camera ? camera->Target().get() : nullptr;
    const Color own = BackgroundOf(camera);
    const bool fills = target || background;
    if (fills || !list.batches.empty()) Gpu::Current()->Draw(list, view, target, fills ? &own : nullptr);
}

void Renderer::Draw(const Camera& camera) {
    Gpu* gpu = Gpu::Current();
    if (!gpu) return;
    _data->Order();
    _data->UpdateNodes();
    _data->Collect(&camera);
    _data->data.MakeBatches(gpu->PagesACall());
    DrawNow(&camera, camera.GetView(), _data->data, nullptr);
    if (!camera.Target()) _data->changes.Forget();
}

Picture Renderer::TakePicture() {
    Gpu* gpu = Gpu::Current();
    if (!gpu) throw std::logic_error("a picture needs a window; an off-screen one will do");
    gpu->SetScale(1);
    _data->changes.Forget();
    DrawAll();
    return gpu->Read(nullptr);
}

Renderer::Statistics Renderer::Collect() {
    _data->Order();
    _data->UpdateNodes();
    Statistics all;
    auto add = [&](const Camera* camera) {
        _data->Collect(camera);
        _data->data.MakeBatches();
        all.drawCalls += int(_data->data.batches.size());
        all.vertices += int(_data->data.vertices.Size());
    };
    for (Camera* camera : Camera::All())
        add(camera);
    if (Camera::All().empty()) add(nullptr);
    return all;
}

const DrawList::Data& Renderer::Collected() const {
    return _data->data;
}

double Renderer::Layers() {
    _data->CollectFrames();
    double layers = 0;
    for (const Data::Frame& frame : std::span(_data->frames.data(), _data->frameCount)) {
        const Box screen = frame.view.WorldBounds();
        if (!frame.camera || !frame.camera->Target())
            layers += frame.list.AreaInside(screen) / double(screen.Width() * screen.Height());
    }
    return layers;
}

int Renderer::DrawnCount() {
    _data->Order();
    return int(_data->steps.size());
}

const Drawable* Renderer::Drawn(int index) const {
    const Data::Step& step = _data->steps[std::size_t(index)];
    return step.kind == Data::Kind::Drawable ? step.drawable : nullptr;
}

bool DrawScope::Shows(Vec2 world) const {
    if (Cuts() == Cut::None) return true;
    const Drawable* shape = Cuts() == Cut::Shape ? CutShape() : nullptr;
    return (shape ? shape->LocalBounds() : CutRect()).Contains(Object().ToLocal().Apply(world));
}

// --- those that register

void Drawable::OnEnable() {
    auto& renderer = *Renderer::Get()._data;
    _layer = SortingLayer(_sortingLayer);
    AddTo(renderer.drawables, *this, _place);
    renderer.ordered = false;
}

void Drawable::OnDisable() {
    auto& renderer = *Renderer::Get()._data;
    RemoveFrom(renderer.drawables, _place, &Drawable::_place);
    renderer.ordered = false;
}

void Drawable::SetVisible(bool visible) {
    if (visible == _visible) return;
    _visible = visible;
    if (_place != None) Renderer::Get().OrderChanged();
}

void Drawable::SetSortingLayer(std::string name) {
    if (name == _sortingLayer) return;
    _sortingLayer = std::move(name);
    _layer = SortingLayer(_sortingLayer);
    if (_place != None) Renderer::Get().OrderChanged();
}

void Drawable::SetOrder(int order) {
    if (order == _order) return;
    _order = order;
    if (_place != None) Renderer::Get().OrderChanged();
}

void DrawScope::OnEnable() {
    AddTo(Renderer::Get()._data->scopes, *this, _place);
    ScopeChanged();
}

void DrawScope::OnDisable() {
    ScopeChanged();
    RemoveFrom(Renderer::Get()._data->scopes, _place, &DrawScope::_place);
}

void DrawScope::ScopeChanged() {
    if (_place != None) Renderer::Get().OrderChanged();
}

void SpriteMask::OnEnable() {
    AddTo(Renderer::Get()._data->masks, *this, _place);
    Renderer::Get().OrderChanged();
}

void SpriteMask::OnDisable() {
    RemoveFrom(Renderer::Get()._data->masks, _place, &SpriteMask::_place);
    Renderer::Get().OrderChanged();
}

void SpriteMask::SetRange(std::string sortingLayer, int frontOrder, int backOrder) {
    _customRange = true;
    _sortingLayer = std::move(sortingLayer);
    _frontOrder = frontOrder;
    _backOrder = backOrder;
    if (_place != None) Renderer::Get().OrderChanged();
}

Box SpriteMask::LocalBounds() const {
    if (!_sprite) return {};
    Vec2 size = _sprite->size / PixelsPerUnit;
    return Box::FromSize(-(size * _sprite->pivot), size);
}

EXPOSE(Drawable, Component, _visible, _color, _sortingLayer, _order, _mask, _effect, _effectAmount)
EXPOSE(DrawScope, Component)
EXPOSE(SpriteMask, Component, _sprite, _customRange, _sortingLayer, _frontOrder, _backOrder)

}
