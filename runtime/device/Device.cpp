/*
 * Answers for the machine through SDL and POSIX calls, and keeps the game's life cycle. Window
 * events enter through Handle, which updates the flags in LifeCycle and tells subscribers about
 * real changes; KeepPace reads the same state to decide how long to sleep. What needs a window
 * system asks SDL_WasInit first: without video the clipboard is a string in this process, and the
 * screen saver is left alone.
 */
#include "runtime/device/Device.h"

#include "runtime/core/Log.h"
#include "runtime/core/World.h"
#include "runtime/data/Hash.h"
#include "runtime/device/Languages.h"
#include "runtime/draw/Gpu.h"
#include "runtime/draw/Window.h"
#include "runtime/streams/Subject.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <fstream>
#include <thread>

namespace Runtime::Device {

namespace {

class LifeCycle : public FrameSystem {
public:
    static LifeCycle& Get() { return World::Get().System<LifeCycle>(); }
    void OnStep(FrameStep) override {}

    Subject<bool> focus, pause;
    Subject<Unit> quit;
    bool hasFocus = true, isPaused = false, isQuitting = false;
    int frameRate = 60;
    bool runsInBackground = true;
    // The clock's epoch at first, so the first KeepPace finds its frame overdue and does not wait.
    std::chrono::steady_clock::time_point lastFrame;
};

std::optional<bool> reachable;
std::string ownClipboard; // where no window system has one
std::function<bool(const std::string&)> urlOpener;

std::string FirstLine(const char* file) {
    std::string line;
    std::ifstream stream(file);
    std::getline(stream, line);
    return line;
}

std::string MachineId() {
    // A file that is missing reads as an empty line, so the next one is tried, and the host name
    // last.
    for (const char* file : {"/etc/machine-id", "/var/lib/dbus/machine-id"})
        if (std::string id = FirstLine(file); !id.empty()) return id;
    char host[256] = "";
    // One byte less than the buffer keeps the final zero, as a name that is cut short need not be
    // terminated.
    gethostname(host, sizeof host - 1);
    return host;
}

std::string SystemLanguage() {
    std::string code;
    if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
        // SDL ends the list with an entry whose language is null, so the first entry can be read
        // even if there are no locales.
        if (locales[0].language) code = locales[0].language;
        SDL_free(locales);
    }
    return LanguageName(code);
}

Facts ReadFacts() {
    Facts facts;
    // PlatformScript derives its accounts from this id: another text here would make every player
    // a stranger to the servers.
    facts.id = HashOf(fmt::format("device {} {}", MachineId(), getuid())).substr(0, 32);
    facts.model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
    if (facts.model.empty()) facts.model = "PC";
    utsname system{};
    uname(&system);
    std::string release = system.release;
    // "6.1.0-18-amd64" becomes "6.1.0"; a release without a dash is kept whole.
    facts.system = fmt::format("{} {}", system.sysname, release.substr(0, release.find('-')));
    facts.kind = "Desktop";
    facts.language = SystemLanguage();
    facts.memoryMegabytes = SDL_GetSystemRAM();
    return facts;
}

bool IsWebAddress(const std::string& url) {
    std::string start = url.substr(0, 8);
    std::transform(start.begin(), start.end(), start.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    if (!start.starts_with("http://") && start != "https://") return false;
    return std::all_of(url.begin(), url.end(), [](unsigned char c) { return c > ' ' && c != 127; });
}

}

Observable<bool> OnFocus() {
    return LifeCycle::Get().focus;
}
Observable<bool> OnPause() {
    return LifeCycle::Get().pause;
}
Observable<Unit> OnQuit() {
    return LifeCycle::Get().quit;
}
bool HasFocus() {
    return LifeCycle::Get().hasFocus;
}
bool IsPaused() {
    return LifeCycle::Get().isPaused;
}
bool IsQuitting() {
    return LifeCycle::Get().isQuitting;
}
void SetFrameRate(int framesPerSecond) {
    // KeepPace divides by this, so it must not be zero.
    LifeCycle::Get().frameRate = std::max(framesPerSecond, 1);
}
void SetRunsInBackground(bool runs) {
    LifeCycle::Get().runsInBackground = runs;
}

void KeepPace() {
    LifeCycle& cycle = LifeCycle::Get();
    bool hasWindow = SDL_WasInit(SDL_INIT_VIDEO);
    // Sleeps until some event arrives. The null pointer leaves that event in the queue, for the
    // window to read as usual.
    if (hasWindow && !cycle.runsInBackground && !cycle.hasFocus) SDL_WaitEvent(nullptr);
    // The screen's refresh sets the beat where there is one; this only keeps fast screens from doubling the work.
    // Where the processor draws, nothing waits for the screen.
    bool followsScreen = hasWindow && SDL_GL_GetSwapInterval() != 0 && !Gpu::DrawsBest().byRows;
    // At 60 frames a second the period is 16,666 microseconds, or 13,333 when following the
    // screen. The shorter one ends before a 60 Hz refresh, so the refresh sets the time; on a 120
    // Hz screen it skips one refresh of 8.3 ms, and the frame appears at 16.7.
    std::chrono::microseconds period((followsScreen ? 800'000 : 1'000'000) / cycle.frameRate);
    auto due = cycle.lastFrame + period;
    std::this_thread::sleep_until(due);
    // Counting from the due time, not from now, keeps small oversleeping from adding up. After a
    // long frame the next one is due at once, but no more than that one.
    cycle.lastFrame = std::max(due, std::chrono::steady_clock::now() - period); // a late frame is not made up for
}

void Quit() {
    // IsQuitting turns true at once, while the quit news waits for the end of the frame; further
    // calls change nothing and send no second news.
    if (std::exchange(LifeCycle::Get().isQuitting, true)) return;
    World::Get().AtFrameEnd([] { LifeCycle::Get().quit.OnNext({}); });
}

void ForgetQuit() {
    LifeCycle::Get().isQuitting = false;
}

void Handle(const WindowEvent& event) {
    LifeCycle& cycle = LifeCycle::Get();
    // The state changes before the news goes out, so a subscriber that asks HasFocus or IsPaused
    // gets the new value. A repeated event, such as FocusGained twice, is told once.
    auto set = [](bool& state, bool value, Subject<bool>& news) {
        if (std::exchange(state, value) != value) news.OnNext(value);
    };
    switch (event.kind) {
    case WindowEvent::Kind::FocusGained:
        return set(cycle.hasFocus, true, cycle.focus);
    case WindowEvent::Kind::FocusLost:
        return set(cycle.hasFocus, false, cycle.focus);
    case WindowEvent::Kind::Paused:
        return set(cycle.isPaused, true, cycle.pause);
    case WindowEvent::Kind::Resumed:
        return set(cycle.isPaused, false, cycle.pause);
    case WindowEvent::Kind::Quit:
        return Quit();
    default:
        return;
    }
}

void SetScreenSleeps(bool sleeps) {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    if (sleeps)
        SDL_EnableScreenSaver();
    else
        SDL_DisableScreenSaver();
}

const Facts& GetFacts() {
    // Read at the first call and kept: a language changed in the system later does not show until
    // the game starts again.
    static const Facts facts = ReadFacts();
    return facts;
}

int MinutesFromUtc() {
    std::time_t now = std::chrono::floor<std::chrono::seconds>(Time::UtcNow()).time_since_epoch().count();
    std::tm local{};
    localtime_r(&now, &local);
    // The offset is in seconds east of UTC and includes daylight saving: 7200 gives 120, and
    // -12600 gives -210.
    return int(local.tm_gmtoff / 60);
}

bool IsNetworkReachable() {
    if (reachable) return *reachable;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return true; // it cannot say
    bool found = false;
    for (ifaddrs* one = interfaces; one; one = one->ifa_next) {
        bool hasAddress =
            one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
        // The loopback interface runs even on a machine without a network, so counting it would
        // make the answer useless. Interfaces may come without an address, hence the null check
        // above.
        found |= hasAddress && (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(interfaces);
    return found;
}

void SetNetworkReachable(std::optional<bool> isReachable) {
    reachable = isReachable;
}

std::string Clipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard;
    // SDL hands this text over to the caller, who has to release it with SDL_free.
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void SetClipboard(const std::string& text) {
    if (!SDL_WasInit(SDL_INIT_VIDEO))
        ownClipboard = text;
    else
        SDL_SetClipboardText(text.c_str());
}

bool OpenUrl(const std::string& url) {
    // Checked before urlOpener is asked, so a replaced opener gets web addresses only, too.
    if (!IsWebAddress(url)) {
        Log::Error("Refused to open \"{}\": only web addresses are opened", url);
        return false;
    }
    if (urlOpener) return urlOpener(url);
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return false; // nobody would see it
    return SDL_OpenURL(url.c_str()) == 0;
}

void SetUrlOpener(std::function<bool(const std::string&)> opener) {
    urlOpener = std::move(opener);
}

}
