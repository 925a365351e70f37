#include "game/Play.h"

#include "game/LocalServer.h"
#include "game/MachineVisit.h"
#include "game/Options.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/CanvasGroup.h"

using namespace Runtime;

namespace {

constexpr int64_t FirstMachine = 101;
constexpr double FrameTime = 1.0 / 60;

constexpr const char* ThisMachine = "127.0.0.1";

std::pair<std::string, int> AddressOf(const Options& options) { // "game.example" or "localhost:8470"
    const auto colon = options.server.find(':');
    const bool hasPort = colon != std::string::npos;
    return {options.server.substr(0, colon), hasPort ? std::stoi(options.server.substr(colon + 1)) : options.port};
}

// Covers the machine until it stands.
void ShowOpening(MachineVisit& visit) {
    constexpr float FadeTime = 0.4f;
    auto opening = Assets::LoadNow<Template>("Opening");
    if (!opening) return;
    SceneObject& view = Instantiate(*opening);
    When(
        view, [&visit] { return visit.IsLoaded(); },
        [&view] {
            Tween::Fade(*view.Get<CanvasGroup>(), 0, FadeTime);
            view.Destroy(FadeTime);
        });
}

void PlayOnScreen(const Options& options) {
    World world(std::make_shared<MachineTime>());
    Window window({.title = "Lumaveil"});
    Assets::AddBundles(Assets::ContentFolder());
    std::optional<Server::GameServer> inside;
    if (options.server.empty()) inside.emplace(LocalServer::Settings());
    const auto [host, port] = inside ? std::pair(std::string(ThisMachine), inside->Port()) : AddressOf(options);
    MachineVisit visit(host, port, Device::GetFacts().id, FirstMachine);
    ShowOpening(visit);
    while (!Device::IsQuitting()) {
        world.RunFrame();
        Device::KeepPace();
    }
}

// Opens a machine and spins it, on a clock that runs as fast as this computer can.
class Tour {
public:
    void Run() {
        _world.waitsForPending = true;
        Assets::AddBundles(Assets::ContentFolder());
        _visit.emplace(ThisMachine, _server.Port(), "tour", FirstMachine);
        ShowOpening(*_visit);
        For(0.5);
        Picture("opening");
        Until("the machine is open", [this] { return _visit->IsLoaded(); });
        For(1);
        Picture("machine");
        for (auto [kind, seconds] : {std::pair{"lose", 1.2}, {"big", 5.5}, {"free_spins", 12.0}}) {
            Until("the spin is over", [this] { return !_visit->IsSpinning(); });
            For(8);
            _server.Order("round", Json::Parse(fmt::format(R"({{"kind": "{}"}})", kind)));
            _visit->Spin();
            For(seconds);
            Picture(kind);
        }
    }

private:
    void For(double seconds) {
        for (double lived = 0; lived < seconds; lived += FrameTime) {
            _time->Advance(FrameTime);
            _world.RunFrame();
        }
    }
    void Until(std::string_view what, const std::function<bool()>& holds) {
        for (double waited = 0; !holds(); waited += FrameTime) {
            if (waited > 300) throw std::runtime_error(fmt::format("the tour waits in vain until {}", what));
            For(FrameTime);
        }
    }
    static void Picture(std::string_view name) {
        Renderer::Get().TakePicture().Save(fmt::format("build/tour/{}.png", name));
    }

    std::shared_ptr<TestTime> _time = std::make_shared<TestTime>();
    World _world{_time};
    Window _window{{.title = "Lumaveil", .offscreen = true}};
    Server::GameServer _server{{.seed = 1}};
    std::optional<MachineVisit> _visit;
};

}

int Play(const Options& options) {
    if (Window::HasDisplay())
        PlayOnScreen(options);
    else
        Tour().Run();
    return 0;
}
