/*
 * Draws a frame as one list of calls per camera and leaves out what it can. CollectFrames fills
 * the lists, SplitAtDimmer may divide them at a dimmer, HideCovered drops what is covered, and
 * Draw cuts the rest down to what has changed before it makes batches for the card. Each step
 * works on the lists as the one before left them, so their order matters. The lists' memory and
 * the record of changes live on from frame to frame. OnStep also times the work, from which the
 * scale of later frames follows.
 */
#include "runtime/draw/Renderer.h"

#include "runtime/draw/Camera.h"
#include "runtime/draw/Changes.h"
#include "runtime/draw/Dimmer.h"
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

// `background` only says that the window is to be filled; the colour is the camera's own. A target
// is filled each time, so one with nothing to draw still gets cleared, while an empty list for the
// window without a fill costs no call.
void DrawNow(const Camera* camera, const View& view, const DrawList::Data& list, const Color* background) {
    const Texture* target = camera ? camera->Target().get() : nullptr;
    const Color own = BackgroundOf(camera);
    const bool fills = target || background;
    if (fills || !list.batches.empty()) Gpu::Current()->Draw(list, view, target, fills ? &own : nullptr);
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
        bool IsOnScreen() const { return !camera || !camera->Target(); }
    };
    std::vector<Frame> frames; // the first of them, the others keep their room
    std::size_t frameCount = 0;
    SeenParts seenParts;
    Changes changes, behind; // of the frame, and of its backdrop
    uint32_t dimmers = 0;    // a number made of their colours, in the last frame
    bool isDark = false;     // behind the topmost one
    bool isBehind = false;   // the backdrop has it
    bool wasDark = false;    // in the last frame, whose backdrop had it too
    unsigned lastOrder = 0;  // its version
    float filled = 1;        // of the screen, in this frame
    Resolution resolution;

    using Frames = std::span<Frame>;
    Frames All() { return {frames.data(), frameCount}; }
    void CollectFrames(const BestDrawing& best = {});
    std::size_t SplitAtDimmer(); // how many frames lie behind it, before one that shows their picture; 0: it did not
    void AddBackdrop(std::size_t frame, std::size_t firstCall);
    static void HideCovered(Frames frames);
    static bool LeaveOutUnchanged(Frames frames, Changes& changes, const Changes* behind,
                                  bool muchMayWait); // false: the frame is whole
    // What has changed; the first of them may show what is behind. Returns the share of the screen that it filled.
    static float Draw(Frames frames, Changes& changes, const Changes* behind = nullptr, bool muchMayWait = false);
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
        // Lends the frame's list to the collector, which fills it, and takes it back below;
        // nothing is copied.
        std::swap(frame.list, collector.data);
        const bool isLowest = !isAnyOnScreen && frame.IsOnScreen();
        collector.Collect(camera, isLowest && best.byRows ? &frame.view : nullptr);
        std::swap(frame.list, collector.data);
    };
    for (const Camera* camera : Camera::All()) {
        add(camera);
        isAnyOnScreen |= !camera->Target();
    }
    // When no camera draws to the window, one frame without a camera shows everything. Thus at
    // least one frame is on screen, which SplitAtDimmer counts on.
    if (!isAnyOnScreen) add(nullptr);
    for (Frame& frame : All())
        seenParts.Take(frame.list, frame.view.WorldBounds(), best.byRows ? 0 : 0.02f);
}

// The topmost one, of those in front of the first camera's scene. While it fades in or out it is not yet part of the
// picture.
std::size_t Renderer::Data::SplitAtDimmer() {
    const auto scene = std::size_t(std::ranges::find_if(All(), &Frame::IsOnScreen) - All().begin());
    std::size_t split = 0, firstCall = 0;
    uint32_t colors = 0;
    for (std::size_t i = frameCount; --i > scene;) {
        if (!frames[i].IsOnScreen() || frames[i].view.rotation != 0) continue;
        const Dimmers found = Dimmers::Find(frames[i].list, frames[i].view.WorldBounds());
        colors = colors * 31 + found.colors;
        // Comes after the colours were added: those of lower dimmers count too, also once the
        // topmost is found.
        if (split > 0 || !found.topmost) continue;
        split = i + 1;
        firstCall = *found.topmost;
        isDark = found.isDark;
    }
    // The same number as in the last frame means that no dimmer is fading. Then the topmost one's
    // own call stays behind, as part of the backdrop: with it at call 5, those from 6 on move to
    // the front; during a fade those from 5 on do.
    isBehind = std::exchange(dimmers, colors) == colors;
    if (split > 0) AddBackdrop(split - 1, firstCall + isBehind);
    return split;
}

// After a frame, of which that call and those after it go into one that follows.
void Renderer::Data::AddBackdrop(std::size_t split, std::size_t firstCall) {
    if (frames.size() < frameCount + 2) frames.resize(frameCount + 2);
    const auto next = frames.begin() + std::ptrdiff_t(split) + 1, end = frames.begin() + std::ptrdiff_t(frameCount) + 2;
    // Brings the two spare entries to just after the split: with three frames and a split at 1, A
    // B C x y becomes A B x y C. Then x shows the picture, and y takes the calls in front of it.
    std::rotate(next, end - 2, end);
    frameCount += 2;
    const Frame& behindIt = next[-1];
    for (auto added : {next, next + 1}) {
        added->camera = behindIt.camera;
        added->view = behindIt.view;
        added->list.Clear();
    }
    next[-1].list.MoveCalls(firstCall, next[1].list);
    DrawList list(next->list);
    const Box all = behindIt.view.WorldBounds();
    const Texture* picture = Gpu::Current()->Backdrop();
    // The kept frame sits in the middle of a picture that may be taller. Heights of 1024 and 768
    // give a bar of 128, and texture rows from 0.125 to 0.875.
    const int height = int(Gpu::Current()->KeptFrame()->y), bar = (picture->Height() - height) / 2; // of a tall window
    const float low = float(bar) / float(picture->Height()), high = float(bar + height) / float(picture->Height());
    auto corners = list.Quads({picture}, 1);
    corners[0] = {all.min.x, all.min.y, 0, low, ~0u, 0}, corners[1] = {all.max.x, all.min.y, 1, low, ~0u, 0};
    corners[2] = {all.max.x, all.max.y, 1, high, ~0u, 0}, corners[3] = {all.min.x, all.max.y, 0, high, ~0u, 0};
    next->list.Finish();
    next->list.calls.back().isOpaque = true;
}

void Renderer::Data::HideCovered(Frames frames) {
    const View* view = nullptr; // of what lies on top
    std::optional<Occlusion> occlusion;
    // Top to bottom, as only what lies above can hide. Frames in a row with the same view share
    // one Occlusion; another view starts afresh, since its world coordinates fall elsewhere on the
    // screen. Frames for a target neither hide those of the window nor are hidden by them.
    for (Frame& frame : frames | std::views::reverse) {
        if (!frame.IsOnScreen()) {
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

bool Renderer::Data::LeaveOutUnchanged(Frames frames, Changes& changes, const Changes* behind, bool muchMayWait) {
    const auto& kept = Gpu::Current()->KeptFrame();
    if (!kept) {
        changes.Forget();
        return false;
    }
    auto onScreen = frames | std::views::filter(&Frame::IsOnScreen);
    changes.Start(*kept, behind);
    // With `behind`, the first frame only shows the backdrop, whose changes come from that record
    // and not from its list.
    for (const Frame& frame : onScreen | std::views::drop(behind ? 1 : 0))
        changes.Add(frame.list, frame.view);
    if (!changes.Find(muchMayWait)) return false;
    for (Frame& frame : onScreen)
        changes.Cut(frame.list, frame.view);
    HideCovered(frames); // more is, in such small parts
    return true;
}

float Renderer::Data::Draw(Frames frames, Changes& changes, const Changes* behind, bool muchMayWait) {
    const Color black = Color::Black();
    const bool isInPart = LeaveOutUnchanged(frames, changes, behind, muchMayWait);
    // When only parts are drawn, the old pixels around them must stay, so nothing is filled.
    // Otherwise the lowest frame on screen fills the window and the later ones draw over it.
    const Color* background = isInPart ? nullptr : &black;
    try {
        for (Frame& frame : frames) {
            frame.list.MakeBatches(Gpu::DrawsBest().pagesACall);
            DrawNow(frame.camera, frame.view, frame.list, frame.IsOnScreen() ? background : nullptr);
            if (frame.IsOnScreen()) background = nullptr;
        }
    } catch (...) { // only a part of it is there
        changes.Forget();
        throw;
    }
    return isInPart ? changes.Share() : 1;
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
    for (const Data::Frame& frame : _data->All())
        LoadedPictures::ExpectHidden(frame.list);
    Gpu::TakePicturesAhead(); // while the card fills the frame
    const bool isShownAlready = _data->filled == 0 && !Screen::HasLostFrame();
    if (isShownAlready) return;
    // Work for later frames is taken out of the time: start at 0, drawn at 4 ms, pictures done at
    // 9, shown at 12 gives 12 - 5 = 7 ms.
    const auto ahead = std::chrono::steady_clock::now() - drawn;
    if (gpu.Show())
        _data->resolution.Add(std::chrono::duration<double>(std::chrono::steady_clock::now() - start - ahead).count(),
                              _data->filled);
    window->Present();
}

void Renderer::DrawAll(bool anew) {
    Gpu* gpu = Gpu::Current();
    if (!gpu) return;
    gpu->SetBackdrop(false); // which an exception may have left on
    _data->CollectFrames(Gpu::DrawsBest());
    if (anew) _data->changes.Forget();
    // A split needs a kept frame, whose height AddBackdrop reads.
    const std::size_t behind = gpu->KeptFrame() && !anew ? _data->SplitAtDimmer() : 0;
    const Data::Frames all = _data->All();
    // The front goes first: if it covers the backdrop wholly, the quad's count is 0 and no
    // backdrop is made. Then all frames are drawn in one go, after hiding once more across the
    // split.
    Data::HideCovered(all.subspan(behind));
    const bool showsBackdrop = behind > 0 && all[behind].list.calls[0].count > 0;
    if (behind > 0) Data::HideCovered(showsBackdrop ? all.first(behind) : all);
    const bool isDark = showsBackdrop && _data->isDark && _data->isBehind;
    const bool wasDark = std::exchange(_data->wasDark, isDark);
    const unsigned order = _data->order.Version();
    const bool onlyMoves = std::exchange(_data->lastOrder, order) == order;
    if (!showsBackdrop) {
        _data->filled = Data::Draw(all, _data->changes);
        return;
    }
    gpu->SetBackdrop(true);
    // The backdrop comes first, since the front shows it and reads its changes. Much may wait only
    // if it was dark in the last frame too and the draw order kept its version.
    Data::Draw(all.first(behind), _data->behind, nullptr, isDark && wasDark && onlyMoves);
    gpu->SetBackdrop(false);
    _data->filled = Data::Draw(all.subspan(behind), _data->changes, &_data->behind);
}

void Renderer::Draw(const Camera& camera) {
    Gpu* gpu = Gpu::Current();
    if (!gpu) return;
    FrameCollector& collector = _data->collector;
    collector.Start();
    collector.Collect(&camera);
    collector.data.MakeBatches(Gpu::DrawsBest().pagesACall);
    DrawNow(&camera, camera.GetView(), collector.data, nullptr);
    // The window now holds something that the record of changes does not know, so that record is
    // dropped.
    if (!camera.Target()) _data->changes.Forget();
}

bool Renderer::IsDimmed() const {
    return _data->wasDark;
}

Picture Renderer::TakePicture() {
    Gpu* gpu = Gpu::Current();
    if (!gpu) throw std::logic_error("a picture needs a window; an off-screen one will do");
    gpu->SetScale(1);
    DrawAll(true);
    return gpu->Read(nullptr);
}

// Counts each camera's list as collected, with nothing hidden or cut. The last one stays in the
// collector for Collected.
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

// Adds up the areas that HideCovered leaves, as shares of the screen: a picture that fills it and
// one over half of it give 1.5.
double Renderer::Layers() {
    _data->CollectFrames();
    Data::HideCovered(_data->All());
    double layers = 0;
    for (const Data::Frame& frame : _data->All()) {
        const Box screen = frame.view.WorldBounds();
        if (frame.IsOnScreen()) layers += frame.list.AreaInside(screen) / double(screen.Width() * screen.Height());
    }
    return layers;
}

// Brings the order up to date, which Drawn and IsMaskedAt do not: call it first, and keep the
// index below what it returns.
int Renderer::DrawnCount() {
    _data->order.Update();
    return int(_data->order.Steps().size());
}

const Drawable* Renderer::Drawn(int index) const {
    const DrawOrder::Step& step = _data->order.Steps()[std::size_t(index)];
    return step.kind == DrawOrder::Kind::Drawable ? step.drawable : nullptr;
}

// The index must be that of a drawable, not of a mask. Each mask over the point counts up where it
// begins and down where it ends, as far as that step. With one open the count is 1: Inside is
// shown there and Outside hidden; with none it is the reverse.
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
