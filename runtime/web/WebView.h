// A web page in the Image of its object; it takes the pointer. The browser engine runs in a program of its own
// (tools/webview) from Start until the object goes: the game neither waits for it nor falls with it.
#pragma once

#include "runtime/core/Component.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/Subject.h"

#include <memory>

namespace Runtime {

class WebView : public Component, public PressHandler, public HoverHandler {
public:
    enum class Progress { Started, Finished, Failed };
    static constexpr bool IsNative2D = false; // it is drawn in the canvas, not by the system above the game
    static inline std::string Program = "lumaveil-webview"; // beside the game's own

    WebView();
    ~WebView() override;

    // These four once it is initialized.
    void LoadUrl(std::string_view url); // http and https only
    void Reload();
    // For the top frame of every page. The script has `bridge.postMessage(object)`, and may set `bridge.onmessage`;
    // the page's own scripts see neither.
    void AddPageLoadScript(std::string_view script);
    void PostMessage(std::string_view text);

    void SetMuted(bool muted); // its sounds go on, unheard; as long as the game is in the background, they always do

    int ProcessId() const; // 0: none runs

    Property<bool> IsInitialized;
    Subject<std::string> MessageEmitted; // JSON
    Subject<Progress> LoadProgressChanged;
    Subject<std::string> Terminated; // why; also when the engine is missing

protected:
    void Start() override;
    void Update() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerHover(const PointerEvent& event) override;

private:
    struct Engine;

    void FitPage();
    void TellMuted();
    void Hear(std::string_view packet);
    void ShowPicture(const std::string& size);
    std::string PagePoint(const PointerEvent& event) const;
    void End(std::string reason);

    std::unique_ptr<Engine> _engine;
    Vec2 _pageSize, _pointer;
    bool _isMuted = false, _isPaused = false;
};

}
