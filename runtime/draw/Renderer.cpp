#include "runtime/draw/Renderer.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/Changes.h"
#include "runtime/draw/FrameCollector.h"
#include "runtime/draw/Fullscreen.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Occlusion.h"
#include "runtime/draw/Resolution.h"
#include "runtime/draw/SeenParts.h"
#include "runtime/draw/Window.h"

#include <algorithm>
#include <chrono>
#include <ranges>
#include <stdexcept>

namespace Runtime {

namespace {

Color BackgroundOf(const Camera* camera) {
    return camera ? camera->Background() : Color::Black();
}

}

struct Renderer::Data {
    DrawOrder order;
    FrameCollector collector{order};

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

    void CollectFrames(const BestDrawing& best = {}); // without what nobody would see
    void HideCovered();
    bool LeaveOutUnchanged(const Gpu& gpu); // false: the frame is whole
};

void Renderer::Data::CollectFrames(const BestDrawing& best) {
    collector.Start();
    frameCount = 0;
    bool isAnyOnScreen = false;
    auto add = [&](const Camera* camera) {
        if (frames.size() == frameCount) frames.emplace_back();
        Frame& frame = frames[frameCount++];
        frame.camera = camera;
        frame.view = camera ? camera->GetView() : Camera::MainView();
        std::swap(frame.list, collector.data);
        const bool isLowest = !isAnyOnScreen && !(camera && camera->Target());
        collector.Collect(camera, isLowest && best.byRows ? &frame.view : nullptr);
        std::swap(frame.list, collector.data);
    };
    for (const Camera* camera : Camera::All()) {
        add(camera);
        isAnyOnScreen |= !camera->Target();
    }
    if (!isAnyOnScreen) add(nullptr);
    for (Frame& frame : std::span(frames.data(), frameCount))
        seenParts.Take(frame.list, frame.view.WorldBounds(), best.byRows ? 0 : 0.02f);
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

Renderer::Renderer() : _data(new Data) {
    World::Get().Join(FrameStep::Draw, *this);
}

Renderer::~Renderer() = default;

Renderer::DrawOrder& Renderer::Order() {
    return _data->order;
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
    const bool isShownAlready = _data->filled == 0 && !Screen::HasLostFrame();
    if (isShownAlready) return;
    const auto ahead = std::chrono::steady_clock::now() - drawn;
    if (gpu.Show())
        _data->resolution.Add(std::chrono::duration<double>(std::chrono::steady_clock::now() - start - ahead).count(),
                              _data->filled);
    window->Present();
}

void Renderer::DrawAll() {
    Gpu* gpu = Gpu::Current();
    if (!gpu) return;
    const BestDrawing best = Gpu::DrawsBest();
    _data->CollectFrames(best);
    const Color black = Color::Black();
    const bool isInPart = _data->LeaveOutUnchanged(*gpu);
    _data->filled = isInPart ? _data->changes.Share() : 1;
    const Color* background = isInPart ? nullptr : &black;
    try {
        for (Data::Frame& frame : std::span(_data->frames.data(), _data->frameCount)) {
            frame.list.MakeBatches(best.pagesACall);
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
    FrameCollector& collector = _data->collector;
    collector.Start();
    collector.Collect(&camera);
    collector.data.MakeBatches(Gpu::DrawsBest().pagesACall);
    DrawNow(&camera, camera.GetView(), collector.data, nullptr);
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
    FrameCollector& collector = _data->collector;
    collector.Start();
    Statistics all;
    auto add = [&](const Camera* camera) {
        collector.Collect(camera);
        collector.data.MakeBatches();
        all.drawCalls += int(collector.data.batches.size());
        all.vertices += int(collector.data.vertices.Size());
    };
    for (Camera* camera : Camera::All())
        add(camera);
    if (Camera::All().empty()) add(nullptr);
    return all;
}

const DrawList::Data& Renderer::Collected() const {
    return _data->collector.data;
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
    _data->order.Update();
    return int(_data->order.Steps().size());
}

const Drawable* Renderer::Drawn(int index) const {
    const DrawOrder::Step& step = _data->order.Steps()[std::size_t(index)];
    return step.kind == DrawOrder::Kind::Drawable ? step.drawable : nullptr;
}

bool Renderer::IsMaskedAt(int index, Vec2 world) const {
    const DrawOrder& order = _data->order;
    const MaskMode mode = order.Steps()[std::size_t(index)].drawable->GetMaskMode();
    if (mode == MaskMode::None) return false;
    int masks = 0; // that are open there
    for (const std::size_t at : order.MaskSteps()) {
        if (at > std::size_t(index)) break;
        const DrawOrder::Step& step = order.Steps()[at];
        if (step.mask->WorldBounds().Contains(world)) masks += step.kind == DrawOrder::Kind::MaskBegin ? 1 : -1;
    }
    return (masks > 0) != (mode == MaskMode::Inside);
}

}
