/*
 * Brings up one view and either keeps it in a window or saves a picture of it. ShowInApp prepares
 * world, window and a server of its own; then it starts a client and passes the view to ShowView
 * once the lobby stands, or has Stage put up the bare template without an app. All waiting goes
 * through runUntil, which also moves the clock when a picture is wanted.
 */
#include "game/Show.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/ui/ViewSample.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "game/Client.h"
#include "game/Options.h"
#include "runtime/assets/Scenes.h"
#include "runtime/core/World.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Layers.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Canvas.h"
#include "runtime/ui/Image.h"
#include "server/core/GameServer.h"

using namespace Runtime;

namespace {

constexpr int BackgroundOrder = -1000;
constexpr double LongestStart = 60; // seconds
constexpr float FrameLength = 1.0f / 60;

void AddBackground() {
    SceneObject& background = SceneObject::Create("Background");
    // A canvas of its own with a very low order keeps the picture behind the canvases of the view.
    background.Add<Canvas>().SetOrder(BackgroundOrder);
    SceneObject& picture = SceneObject::Create("Picture", &background);
    // Anchors at opposite corners and no extra size stretch the picture over the whole canvas.
    picture.SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    picture.Add<Image>().SetSprite(Assets::LoadNow<Sprite>("background"));
}

void Place(const Template& shown, int layer = 0) {
    // A template without a rectangle, or with a canvas at its root, can stand by itself. Any other
    // gets a canvas as its parent, and only then does the layer matter.
    if (!shown.Root().HasRect() || shown.Root().Get<Canvas>()) {
        Instantiate(shown);
        return;
    }
    SceneObject& canvas = SceneObject::Create("Canvas");
    canvas.SetLayer(layer);
    canvas.Add<Canvas>();
    Instantiate(shown, {&canvas});
}

template <class T>
bool IsOfClass(std::string_view name) {
    // A name that belongs to no class finds null and gives false.
    const ClassInfo* type = ClassInfo::Find(name);
    return type && type->IsA(ClassInfo::Of<T>());
}

}

bool Stage(std::string_view key) {
    // The bundles are added first, since both the key and the background are loaded from the
    // assets.
    Assets::AddBundles(Assets::ContentFolder());
    auto shown = Assets::LoadNow<Template>(key);
    if (!shown) return false;
    AddBackground();
    Place(*shown);
    return true;
}

void OfferWhatItShows(Server::GameServer& server, std::string_view view) {
    const auto sample = App::ViewSample::All().find(view);
    if (sample == App::ViewSample::All().end()) return;
    // Doubled braces are how fmt writes single ones: a feature called "wheel" is ordered as
    // {"wheel": true}.
    for (std::string_view feature : sample->second.features)
        server.Order("offer", Json::Parse(fmt::format(R"({{"{}": true}})", feature)));
}

// The order of the cases decides what a name means: a sample comes first, then a machine, and only
// then an asset, which is opened as a popup, a screen or a plain template according to its class.
// False means that the name is none of these.
bool ShowView(Container& services, Server::GameServer& server, std::string_view view) {
    using namespace App;
    if (auto sample = ViewSample::All().find(view); sample != ViewSample::All().end()) {
        sample->second.show(services);
    } else if (MachinePtr machine = services.Resolve<IMachineDataManager>().GetMachineData(view)) {
        // Ordered before the machine starts, with the machine's own level: for level 12 it reads
        // {"Level": 12}.
        server.Order("change", Json::Parse(fmt::format(R"({{"Level": {}}})", machine->Level)));
        services.Resolve<ISlotMachineManager>().StartMachine(machine);
    } else if (!Assets::Exists(view)) {
        return false;
    } else if (IsOfClass<Popup>(view)) {
        services.Resolve<IPopupManager>().ShowPopup(view);
    } else if (IsOfClass<ScreenBase>(view)) {
        services.Resolve<IScreenManager>().DisplayScreen(view);
    } else if (!view.ends_with(Scenes::ActiveName())) {
        // Not reached when the view's name ends with that of the active scene: it already stands,
        // so nothing is added and it still counts as shown.
        SceneObject& holder = SceneObject::Create("Shown");
        Assets::Load<Template>(view).Then(holder,
                                          [](const Asset<Template>& shown) { Place(*shown, LayerNamed("Highest")); });
    }
    return true;
}

int ShowInApp(const Options& options) {
    // Without a display there is nothing to look at, so a picture is drawn even if none was asked
    // for.
    const bool toFile = !options.picture.empty() || !Window::HasDisplay();
    // A picture gets a clock that starts at the present and moves by one frame length per frame,
    // however long the drawing takes. Null means that the machine's clock is used.
    auto time = toFile ? std::make_shared<TestTime>(MachineTime().UtcNow()) : nullptr;
    World world(time ? std::shared_ptr<TimeSource>(time) : std::make_shared<MachineTime>());
    world.waitsForPending = toFile;
    Window window(
        {.title = "Lumaveil: " + options.show, .width = options.width, .height = options.height, .offscreen = toFile});
    // Ends alike when the condition holds, the time is over or the device quits. A caller that
    // depends on the condition has to ask again, as the lobby check below does.
    auto runUntil = [&](double seconds, const std::function<bool()>& isDone) {
        for (const double end = Time::RealNow() + seconds;
             Time::RealNow() < end && !isDone() && !Device::IsQuitting();) {
            if (time) time->Advance(FrameLength);
            world.RunFrame();
            if (!time) Device::KeepPace();
        }
    };

    // A player of its own, who has agreed to everything and is forgotten afterwards.
    Server::GameServer server({.seed = 1, .offersFeatures = false});
    // The server offers no features by itself here, so those that the view needs are ordered
    // before the client starts.
    OfferWhatItShows(server, options.show);
    Device::SetNetworkReachable(true);
    App::PlayerPrefsHelper::Set(App::PlayerPrefsKey::PrivacyApproved, true);
    // Stays empty for a view shown alone. Declared after world, window and server, it is destroyed
    // before them.
    std::optional<Client> client;
    if (!options.alone) {
        client.emplace(App::HostsConfig{.StaticAssets = server.Address()});
        runUntil(LongestStart, [&] { return client->IsInLobby(); });
        if (!client->IsInLobby()) throw std::runtime_error("the lobby does not open");
    }
    if (!(client ? ShowView(client->Services(), server, options.show) : Stage(options.show)))
        throw std::runtime_error("there is no view " + options.show);
    // A machine goes on loading after ShowView returns. Waiting here lets the seconds before the
    // picture count from the loaded machine.
    if (client && client->Services().Resolve<App::IMachineDataManager>().GetMachineData(options.show)) {
        auto& machines = client->Services().Resolve<App::ISlotMachineManager>();
        runUntil(LongestStart, [&] { return machines.HasMachineFullyFinishedLoading().Value(); });
    }

    // In a window the end lies at infinity, so only quitting ends the loop; for a picture the view
    // lives for options.after seconds.
    runUntil(toFile ? options.after : std::numeric_limits<double>::infinity(), [] { return false; });
    if (!toFile) return 0;
    const std::string file = options.picture.empty() ? "build/show.png" : options.picture;
    Renderer::Get().TakePicture().Save(file);
    fmt::print("{} is drawn in {}\n", options.show, file);
    return 0;
}
