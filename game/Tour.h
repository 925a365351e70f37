// Plays the game off-screen as a new player does, on a clock that runs as fast as this computer can: signs in, opens a
// machine, spins until it wins, and goes back to the lobby.
#pragma once

#include "game/Client.h"
#include "game/LocalServer.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/World.h"
#include "runtime/draw/Window.h"

class Tour {
public:
    // Without the name of a server, against one of its own; another one sets the pace of a real clock.
    Tour(std::string_view server, std::string pictureFolder);

    // Throws when something does not happen, the coins do not add up, or an error is logged.
    void Run();

private:
    void SignIn();
    double ClaimDailyReward();
    void OpenMachine();
    void SpinUntilItWins();
    void GoHome();

    void Frame();
    void For(double seconds);
    void Until(std::string_view what, const std::function<bool()>& holds);
    void Tap(std::string_view path);
    void Picture(std::string_view name);

    std::string _pictureFolder;
    int _pictures = 0;
    Runtime::Log::Capture _log;
    std::shared_ptr<Runtime::TestTime> _time = std::make_shared<Runtime::TestTime>(Runtime::MachineTime().UtcNow());
    Runtime::World _world{_time};
    Runtime::Window _window{{.title = "Lumaveil", .offscreen = true}};
    LocalServer _server;
    std::optional<Client> _client;
};
