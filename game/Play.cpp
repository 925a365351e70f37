/*
 * Runs the game frame by frame until the device quits, or plays the tour if there is no display.
 * The fullscreen setting and the window follow each other: a change of the setting reaches the
 * window through a subscription, and a change of the window is written back by the loop.
 */
#include "game/Play.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "game/Client.h"
#include "game/LocalServer.h"
#include "game/Options.h"
#include "game/Tour.h"
#include "runtime/core/World.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Fullscreen.h"
#include "runtime/draw/Window.h"

using namespace Runtime;

int Play(const Options& options) {
    if (!Window::HasDisplay()) {
        Tour(options.server, "build/tour").Run();
        return 0;
    }
    World world(std::make_shared<MachineTime>());
    Window window(
        {.title = "Lumaveil", .fullscreen = App::PlayerPrefsHelper::Get(App::PlayerPrefsKey::FullScreen, true)});
    LocalServer server(options.server);
    // Made before the client and so destroyed after it, as the client's callback uses it at every
    // start.
    const auto listener = MakeOwner<Owner>();
    Client client(server.Hosts(), [&](Container& services) {
        services.Resolve<App::IUserSettingsDataManager>().FullScreen.Subscribe(*listener, Screen::SetFullscreen);
    });
    // Starting with false makes a window that opens in fullscreen count as changed in the first
    // frame.
    for (bool wasFullscreen = false; !Device::IsQuitting();) {
        world.RunFrame();
        // The window manager may have changed it.
        if (const bool isFullscreen = Screen::IsFullscreen();
            std::exchange(wasFullscreen, isFullscreen) != isFullscreen)
            client.Services().Resolve<App::IUserSettingsDataManager>().FullScreen.Set(isFullscreen);
        Device::KeepPace();
    }
    return 0;
}
