/*
 * Runs a browser engine as a child process, with commands and events going over a socket and the
 * page's pixels coming through shared memory. Each packet is one byte for its kind and then text.
 * Update tells the engine of a new size, then reads what has come, and Hear turns it into events
 * or a new picture. When the engine is missing or gone, End drops it and says why; after that
 * nothing more is sent.
 */
#include "runtime/web/WebView.h"

#include "runtime/data/Json.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Camera.h"
#include "runtime/templates/Expose.h"
#include "runtime/ui/Image.h"
#include "runtime/web/WebViewWire.h"

#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fmt/format.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Runtime {

using namespace WebViewWire;

EXPOSE(WebView, Component)

namespace {

// What is left waits for the next frame, so that a busy page cannot hold up the game.
constexpr int MostPacketsAFrame = 64;
constexpr int SpareDescriptors = 10; // from here on, none is in the way of those that the program gets

// Moves a descriptor to the first free number from 10 on and closes the old one. Otherwise the
// dup2 steps for the child could overwrite one that is still needed. A failed -1 stays -1.
int OutOfTheWay(int descriptor) {
    const int moved = fcntl(descriptor, F_DUPFD_CLOEXEC, SpareDescriptors);
    close(descriptor);
    return moved;
}

}

// Owns the process, the game's end of the socket and the mapped pixels. A `process` of 0 means
// that the start failed.
struct WebView::Engine {
    explicit Engine(std::string program) {
        int ends[2];
        // SOCK_SEQPACKET keeps the bounds of each message, so one recv yields one packet.
        if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) return;
        socket = ends[0];
        const int theirs = OutOfTheWay(ends[1]), memory = OutOfTheWay(memfd_create("page", MFD_CLOEXEC));
        // The game can only read the pixels. If the memory could not be made, ftruncate fails and
        // `pixels` stays MAP_FAILED, which keeps the program from starting.
        if (ftruncate(memory, PixelBytes) == 0) pixels = mmap(nullptr, PixelBytes, PROT_READ, MAP_SHARED, memory, 0);

        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        // The copies made by dup2 lose their close-on-exec flag and so reach the program;
        // closefrom shuts everything above them.
        posix_spawn_file_actions_adddup2(&files, theirs, Socket);
        posix_spawn_file_actions_adddup2(&files, memory, Pixels);
        posix_spawn_file_actions_addclosefrom_np(&files, Pixels + 1);
        char* arguments[] = {program.data(), nullptr};
        // After a failure posix_spawn leaves the id unspecified, and the destructor must not kill
        // a stray one.
        if (pixels == MAP_FAILED || posix_spawn(&process, program.c_str(), &files, nullptr, arguments, environ) != 0)
            process = 0;
        posix_spawn_file_actions_destroy(&files);
        // While the game held this end too, recv would never report that the program is gone. The
        // mapping outlives its descriptor.
        close(theirs);
        close(memory);
    }
    // SIGKILL cannot be ignored, so the wait is short; without it a zombie would remain.
    ~Engine() {
        if (socket >= 0) close(socket);
        if (pixels != MAP_FAILED) munmap(pixels, PixelBytes);
        if (process == 0) return;
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }
    // MSG_DONTWAIT, so that a program that does not read cannot stall the game.
    void Tell(Kind kind, std::string_view text = {}) const { Send(socket, kind, text, MSG_DONTWAIT); }

    pid_t process = 0;
    int socket = -1;
    void* pixels = MAP_FAILED;
    std::shared_ptr<Texture> texture;
    char packet[LongestPacket];
};

WebView::WebView() = default;
WebView::~WebView() = default;

void WebView::Start() {
    _engine = std::make_unique<Engine>(std::filesystem::read_symlink("/proc/self/exe").parent_path() / Program);
    if (_engine->process == 0) return End("Missing");
    // SetMuted may have been called before there was an engine to tell.
    TellMuted();
    Device::OnPause().Subscribe(*this, [this](bool paused) {
        _isPaused = paused;
        TellMuted();
    });
}

void WebView::SetMuted(bool muted) {
    _isMuted = muted;
    TellMuted();
}

// The two reasons are kept apart, so that coming back from the background does not unmute a page
// that the game has muted.
void WebView::TellMuted() {
    if (_engine) _engine->Tell(Kind::Mute, _isMuted || _isPaused ? "1" : "0");
}

int WebView::ProcessId() const {
    return _engine ? _engine->process : 0;
}

void WebView::LoadUrl(std::string_view url) {
    if (!url.starts_with("http://") && !url.starts_with("https://"))
        return LoadProgressChanged.OnNext(Progress::Failed);
    if (_engine) _engine->Tell(Kind::Load, url);
}

void WebView::Reload() {
    if (_engine) _engine->Tell(Kind::Reload);
}

void WebView::AddPageLoadScript(std::string_view script) {
    if (_engine) _engine->Tell(Kind::AddScript, script);
}

void WebView::PostMessage(std::string_view text) {
    if (_engine) _engine->Tell(Kind::Post, Json::Of(std::string(text)).View().Write());
}

void WebView::Update() {
    if (_engine) FitPage();
    // The engine is checked in each round, since a packet or a listener may end it or destroy the
    // object.
    for (int i = 0; i < MostPacketsAFrame && _engine && !IsDestroying(); ++i) {
        const ssize_t size = recv(_engine->socket, _engine->packet, LongestPacket, MSG_DONTWAIT);
        if (size < 0 && (errno == EAGAIN || errno == EINTR)) return;
        // 0 means that the other end is closed. Hear therefore gets at least the byte for the
        // kind.
        if (size <= 0) return End("Crashed");
        Hear({_engine->packet, std::size_t(size)});
    }
}

// A pixel of the page for each one of the screen.
void WebView::FitPage() {
    const View view = Camera::MainView();
    const Box area = Object().WorldRect();
    // Half the view's height in world units gives the scale: 1080 pixels over 2 * 5 units are 108
    // a unit, so an area of 4 by 3 makes a page of 432 by 324.
    Vec2 size = (area.max - area.min) * (view.pixels.y / (2 * view.halfSize.y));
    // Shrinks both sides alike if one is too long; the 1.0 prevents a division by zero.
    size = size * std::min(1.0f, LongestSide / std::max({size.x, size.y, 1.0f}));
    size = {std::max(std::round(size.x), 1.0f), std::max(std::round(size.y), 1.0f)};
    if (std::exchange(_pageSize, size) != size) _engine->Tell(Kind::Resize, fmt::format("{} {}", size.x, size.y));
}

void WebView::Hear(std::string_view packet) {
    // A copy, because End deletes the Engine, and with it the buffer that `packet` points into.
    std::string text(packet.substr(1));
    switch (Kind(packet[0])) {
    case Kind::Ready:
        IsInitialized.Set(true);
        break;
    case Kind::Picture:
        ShowPicture(text);
        break;
    case Kind::Message:
        MessageEmitted.OnNext(text);
        break;
    case Kind::LoadStarted:
        LoadProgressChanged.OnNext(Progress::Started);
        break;
    case Kind::LoadFinished:
        LoadProgressChanged.OnNext(Progress::Finished);
        break;
    case Kind::LoadFailed:
        LoadProgressChanged.OnNext(Progress::Failed);
        break;
    case Kind::Terminated:
        End(std::move(text));
        break;
    default:
        break;
    }
}

void WebView::ShowPicture(const std::string& size) {
    int width = 0, height = 0;
    std::sscanf(size.c_str(), "%d %d", &width, &height);
    // A size that cannot be parsed stays 0 and is passed over, as is one that is too large.
    if (std::min(width, height) > 0 && std::max(width, height) <= LongestSide) {
        const std::span rgba(static_cast<const uint8_t*>(_engine->pixels), std::size_t(width * height * 4));
        auto& texture = _engine->texture;
        if (texture && texture->Width() == width && texture->Height() == height) {
            texture->Update(0, 0, width, height, rgba);
        } else {
            texture = Texture::Create(width, height, rgba, TextureUse::Glyphs); // replaced often, never drawn smaller
            Get<Image>()->SetTexture(texture);
        }
    }
    // Comes after the pixels are handed to the texture, and also when a size was passed over, so
    // each picture gets its answer.
    _engine->Tell(Kind::PictureTaken);
}

void WebView::End(std::string reason) {
    // Dropped before the event, so that listeners already find ProcessId at 0.
    _engine.reset();
    Terminated.OnNext(reason);
}

// From the screen to pixels of the page, whose y grows downwards: in an area from (0, 0) to (4, 3)
// with a page of 400 by 300, the world point (1, 2.25) becomes "100 75".
std::string WebView::PagePoint(const PointerEvent& event) const {
    const Box area = Object().WorldRect();
    const Vec2 world = Camera::MainView().ScreenToWorld(event.position);
    return fmt::format("{} {}", int((world.x - area.min.x) / (area.max.x - area.min.x) * _pageSize.x),
                       int((area.max.y - world.y) / (area.max.y - area.min.y) * _pageSize.y));
}

void WebView::OnPointerDown(const PointerEvent& event) {
    // The page must know where the pointer is before the press; a touch may come without any
    // hover.
    OnPointerHover(event);
    if (_engine) _engine->Tell(Kind::Press, PagePoint(event));
}

void WebView::OnPointerUp(const PointerEvent& event) {
    if (_engine) _engine->Tell(Kind::Release, PagePoint(event));
}

void WebView::OnPointerHover(const PointerEvent& event) {
    if (_engine && std::exchange(_pointer, event.position) != event.position)
        _engine->Tell(Kind::Move, PagePoint(event));
}

}
