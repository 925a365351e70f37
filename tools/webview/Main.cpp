// Runs one web view for the game (runtime/web/WebView.h), without a display. It ends when the game hangs up.
#include "runtime/web/WebViewWire.h"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <glib-unix.h>
#include <sys/mman.h>
#include <unistd.h>
#include <utility>
#include <wayland-server.h>
#include <wpe/fdo.h>
#include <wpe/unstable/fdo-shm.h>
#include <wpe/webkit.h>

namespace {

using namespace Runtime::WebViewWire;

// The game's scripts and the bridge live in a world of their own, which no script of a page or frame can reach.
constexpr const char* World = "game";
constexpr const char* Bridge =
    "window.bridge = { postMessage: message => window.webkit.messageHandlers.bridge.postMessage(message) };";
// The second one begins when the first has been drawn.
constexpr const char* TellFrame =
    "requestAnimationFrame(() => requestAnimationFrame(() => window.webkit.messageHandlers.frame.postMessage(0)));";

// The state of the one view, shared by the engine's callbacks and the game's commands. main maps
// the pixels before MakeView fills in the rest.
struct {
    wpe_view_backend_exportable_fdo* exportable;
    wpe_view_backend* backend;
    WebKitWebView* view;
    uint32_t* pixels;
    // hasFailed lasts until the next load starts, awaitsFrame from the end of a good load to its
    // first frame, and isPressed from a press to its release.
    bool hasFailed, awaitsFrame, isPressed;
} page;

void Tell(Kind kind, std::string_view text = {}) {
    Send(Socket, kind, text);
}

// Copies a picture of the page into the memory shared with the game, its rows packed without gaps,
// and tells its size. The engine gets its buffer back at once, but hears that the frame is
// complete only when the game sends PictureTaken; until then the pixels stay as they are for the
// game to read.
void OnPicture(void*, wpe_fdo_shm_exported_buffer* exported) noexcept {
    wl_shm_buffer* buffer = wpe_fdo_shm_exported_buffer_get_shm_buffer(exported);
    // What goes beyond LongestSide is cut off at the right and the bottom.
    const int width = MIN(wl_shm_buffer_get_width(buffer), LongestSide);
    const int height = MIN(wl_shm_buffer_get_height(buffer), LongestSide);
    // The stride comes in bytes, the loop counts pixels of four bytes. It can be more than the
    // width, so the source needs it to find each row.
    const int stride = wl_shm_buffer_get_stride(buffer) / 4;
    wl_shm_buffer_begin_access(buffer);
    const auto* from = static_cast<const uint32_t*>(wl_shm_buffer_get_data(buffer));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const uint32_t bgra = from[y * stride + x];
            // Swaps red and blue and makes the pixel opaque: 0x80112233 becomes 0xff332211.
            page.pixels[y * width + x] = 0xff000000 | (bgra & 0xff) << 16 | (bgra & 0xff00) | (bgra >> 16 & 0xff);
        }
    wl_shm_buffer_end_access(buffer);
    wpe_view_backend_exportable_fdo_dispatch_release_shm_exported_buffer(page.exportable, exported);
    Tell(Kind::Picture, std::to_string(width) + " " + std::to_string(height));
}

void OnMessage(WebKitUserContentManager*, WebKitJavascriptResult* result, void*) noexcept {
    g_autofree char* json = jsc_value_to_json(webkit_javascript_result_get_js_value(result), 0);
    // A value that has no JSON form gives null and is dropped.
    if (json) Tell(Kind::Message, json);
}

// A load that has failed is reported as finished too, and so are a server's error page and the blank one that
// stands in for a forbidden address.
void OnLoadChanged(WebKitWebView* view, WebKitLoadEvent event, void*) noexcept {
    if (event == WEBKIT_LOAD_STARTED) {
        // Clearing awaitsFrame keeps a late frame message of the previous page from passing as the
        // end of this load.
        page.hasFailed = page.awaitsFrame = false;
        Tell(Kind::LoadStarted);
    }
    // After a failure OnLoadFailed has already said what there was to say.
    if (event != WEBKIT_LOAD_FINISHED || page.hasFailed) return;
    WebKitWebResource* resource = webkit_web_view_get_main_resource(view);
    WebKitURIResponse* response = resource ? webkit_web_resource_get_response(resource) : nullptr;
    // No response counts as status 0 and so as a failure, while 200 to 399 pass.
    const unsigned status = response ? webkit_uri_response_get_status_code(response) : 0;
    if (status < 200 || status >= 400) return Tell(Kind::LoadFailed);
    // LoadFinished is not told here but in OnFirstFrame, when the script's message comes back.
    page.awaitsFrame = true;
    webkit_web_view_run_javascript_in_world(view, TellFrame, World, nullptr, nullptr, nullptr);
}

// Until then the page may be blank, for seconds where the machine is busy.
void OnFirstFrame(WebKitUserContentManager*, WebKitJavascriptResult*, void*) noexcept {
    // The exchange clears the flag, so each load is reported as finished at most once.
    if (std::exchange(page.awaitsFrame, false)) Tell(Kind::LoadFinished);
}

gboolean OnLoadFailed(WebKitWebView*, WebKitLoadEvent, char*, GError* error, void*) noexcept {
    // Set for a cancelled load too. That one is not reported, and the finished event that follows
    // it must stay silent as well.
    page.hasFailed = true;
    if (!g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED)) Tell(Kind::LoadFailed);
    // True means handled, so the engine does not load an error page of its own.
    return true;
}

void OnTerminated(WebKitWebView*, WebKitWebProcessTerminationReason reason, void*) noexcept {
    Tell(Kind::Terminated, reason == WEBKIT_WEB_PROCESS_EXCEEDED_MEMORY_LIMIT ? "OutOfMemory" : "Crashed");
}

// The script runs in the top frame alone, before the page's own scripts, and from the next load
// on. The manager keeps its own reference, so ours is given back.
void AddScript(const char* source) {
    WebKitUserScript* script =
        webkit_user_script_new_for_world(source, WEBKIT_USER_CONTENT_INJECT_TOP_FRAME,
                                         WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, World, nullptr, nullptr);
    webkit_user_content_manager_add_script(webkit_web_view_get_user_content_manager(page.view), script);
    webkit_user_script_unref(script);
}

void Point(Kind kind, int x, int y) {
    const bool isMove = kind == Kind::Move;
    // Changed before the event is built, because a press must already report the button as down
    // and a release as up.
    if (!isMove) page.isPressed = kind == Kind::Press;
    // The last three fields are button, state and modifiers. A press gives button 1 and state 1, a
    // release button 1 and state 0. A move gives 1 and 1 while dragging, otherwise 0 and 0.
    wpe_input_pointer_event event{isMove ? wpe_input_pointer_event_type_motion : wpe_input_pointer_event_type_button,
                                  uint32_t(g_get_monotonic_time() / 1000),
                                  x,
                                  y,
                                  !isMove || page.isPressed,
                                  page.isPressed,
                                  page.isPressed ? uint32_t(wpe_input_pointer_modifier_button1) : 0};
    wpe_view_backend_dispatch_pointer_event(page.backend, &event);
}

void Obey(Kind kind, const std::string& text) {
    int x = 0, y = 0;
    // Text without numbers leaves both at 0; the kinds that carry other text do not look at them.
    // Mute reads x alone, and any number but 0 mutes.
    std::sscanf(text.c_str(), "%d %d", &x, &y);
    switch (kind) {
    case Kind::Resize:
        return wpe_view_backend_dispatch_set_size(page.backend, uint32_t(x), uint32_t(y));
    case Kind::AddScript:
        return AddScript(text.c_str());
    case Kind::Load:
        return webkit_web_view_load_uri(page.view, text.c_str());
    case Kind::Reload:
        return webkit_web_view_reload(page.view);
    case Kind::Post:
        // The text becomes part of the script, so it must be a JavaScript expression, such as
        // JSON. With `?.` the call is passed over while no script has set onmessage.
        return webkit_web_view_run_javascript_in_world(page.view, ("bridge.onmessage?.(" + text + ")").c_str(), World,
                                                       nullptr, nullptr, nullptr);
    case Kind::Move:
    case Kind::Press:
    case Kind::Release:
        return Point(kind, x, y);
    case Kind::Mute:
        return webkit_web_view_set_is_muted(page.view, x);
    case Kind::PictureTaken:
        return wpe_view_backend_exportable_fdo_dispatch_frame_complete(page.exportable);
    default:
        return;
    }
}

gboolean OnPacket(int socket, GIOCondition, void*) noexcept {
    static char packet[LongestPacket];
    // The first byte is the kind, the rest its text, which may be empty. A size of 0 or less means
    // that the game has hung up or the socket has failed; _Exit then leaves at once, without exit
    // handlers or destructors.
    const ssize_t size = recv(socket, packet, sizeof packet, 0);
    if (size <= 0) std::_Exit(0);
    Obey(Kind(packet[0]), std::string(packet + 1, packet + size));
    return G_SOURCE_CONTINUE;
}

// Where the kernel denies its sandbox, the engine would wait for ever, and the player with it.
gboolean ProveAlive(void*) noexcept {
    constexpr unsigned LongestStandstill = 6; // seconds
    // Each call replaces the alarm before it, so the signal comes only when the main loop has not
    // run this for six seconds. It works even while the loop is stuck, as the kernel sends it.
    alarm(LongestStandstill);                 // it ends the program
    return G_SOURCE_CONTINUE;
}

void MakeView() {
    // Static, since the exportable goes on calling through it after this function has returned.
    static wpe_view_backend_exportable_fdo_client client{};
    client.export_shm_buffer = OnPicture;
    page.exportable = wpe_view_backend_exportable_fdo_create(&client, nullptr, 1280, 720);
    page.backend = wpe_view_backend_exportable_fdo_get_view_backend(page.exportable);
    // Ephemeral: cookies, cache and storage stay in memory and end with the program.
    WebKitWebContext* context = webkit_web_context_new_ephemeral();
    // Has to be set before the context starts its first web process.
    webkit_web_context_set_sandbox_enabled(context, true);
    // The player has asked for the page: it may be heard without another touch.
    g_autoptr(WebKitWebsitePolicies) policies =
        webkit_website_policies_new_with_policies("autoplay", WEBKIT_AUTOPLAY_ALLOW, nullptr);
    // The backend, context and policies can be given only while the view is constructed, hence
    // g_object_new with properties.
    page.view = WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "backend",
                                             webkit_web_view_backend_new(page.backend, nullptr, nullptr), "web-context",
                                             context, "website-policies", policies, nullptr));
    WebKitColor dark{0.08, 0.03, 0.18, 1}; // until the page has painted itself; white would flash
    webkit_web_view_set_background_color(page.view, &dark);
    webkit_settings_set_enable_fullscreen(webkit_web_view_get_settings(page.view), false);
    // There is no window to report these states. A page that counts as hidden gets no animation
    // frames, and LoadFinished depends on them.
    wpe_view_backend_add_activity_state(page.backend, wpe_view_activity_state_visible |
                                                          wpe_view_activity_state_focused |
                                                          wpe_view_activity_state_in_window);

    WebKitUserContentManager* content = webkit_web_view_get_user_content_manager(page.view);
    // Connected before the handlers are registered, so that no message comes in unheard. The names
    // after `::` must match those in Bridge and TellFrame.
    g_signal_connect(content, "script-message-received::bridge", G_CALLBACK(OnMessage), nullptr);
    g_signal_connect(content, "script-message-received::frame", G_CALLBACK(OnFirstFrame), nullptr);
    for (const char* handler : {"bridge", "frame"})
        webkit_user_content_manager_register_script_message_handler_in_world(content, handler, World);
    AddScript(Bridge);
    g_signal_connect(page.view, "load-changed", G_CALLBACK(OnLoadChanged), nullptr);
    g_signal_connect(page.view, "load-failed", G_CALLBACK(OnLoadFailed), nullptr);
    g_signal_connect(page.view, "web-process-terminated", G_CALLBACK(OnTerminated), nullptr);
}

}

int main() {
    const char* direct = std::getenv("no_proxy"); // a proxy would catch the local server too
    // Earlier exceptions are kept behind the two new ones. This comes before MakeView, as the
    // engine's processes inherit the environment.
    setenv("no_proxy", ("127.0.0.1,localhost" + (direct ? "," + std::string(direct) : "")).c_str(), true);
    page.pixels = static_cast<uint32_t*>(mmap(nullptr, PixelBytes, PROT_READ | PROT_WRITE, MAP_SHARED, Pixels, 0));
    // The order matters: the backend library has to be loaded before its shared-memory export is
    // set up.
    if (page.pixels == MAP_FAILED || !wpe_loader_init("libWPEBackend-fdo-1.0.so.1") || !wpe_fdo_initialize_shm())
        return 1;
    // The mapping stays valid without its descriptor.
    close(Pixels);
    // Otherwise the engine's processes would inherit the socket and hold it open after this one
    // has ended.
    fcntl(Socket, F_SETFD, FD_CLOEXEC); // the game must notice when this program has gone
    MakeView();
    // A hang-up wakes OnPacket too, whose recv then returns 0 and ends the program.
    g_unix_fd_add(Socket, GIOCondition(G_IO_IN | G_IO_HUP), OnPacket, nullptr);
    // Called once directly, because the timer first fires after a second and the alarm should
    // cover that time too.
    ProveAlive(nullptr);
    g_timeout_add_seconds(1, ProveAlive, nullptr);
    // Sent only now that the view exists and the socket is watched.
    Tell(Kind::Ready);
    // Nothing here quits the loop; the program ends in OnPacket or by the alarm.
    g_main_loop_run(g_main_loop_new(nullptr, false));
}
