// The whole app with every feature on, under a test's clock: in the lobby, with a player whose level has opened every
// machine, and nothing in front of it.
#pragma once

#include "game/Client.h"
#include "runtime/core/World.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "server/core/GameServer.h"

#include <benchmark/benchmark.h>

double MillisecondsOfThisThread(); // that it has worked

class RunningApp {
public:
    enum class Place { Lobby, Terms }; // those of a new player
    explicit RunningApp(Place place = Place::Lobby);

    template <class T>
    T& Get() {
        return _client->Services().Resolve<T>();
    }
    void Order(std::string_view name, std::string_view parameters = "{}");
    void Open(std::string_view machine); // until it can be played
    void CloseMachine();
    void ClearTheView(); // of all that comes unasked

    // Sound is rendered for the time that really passes, and in the game by a thread of its own: from here on next to
    // none passes.
    void StopRealTime();
    void Frame();              // all but the drawing itself
    void Pass(double seconds); // in one frame
    void For(double seconds);

    // Frames, each after `act`, with the counters allocations (a frame), allocating_frames (their share: those in which
    // something begins, such as a promo box's next page), draw_calls, vertices and megabytes. PICTURE=file keeps the
    // last.
    void Measure(
        benchmark::State& state, const std::function<void()>& act = [] {});

    Runtime::Renderer::Statistics drawn;

private:
    void Start();
    void Until(const std::function<bool()>& holds);
    static double Megabytes();   // of this process, once the frame is drawn
    static double EmptyWindow(); // the process's first: later ones hold what earlier benchmarks have left

    std::shared_ptr<Runtime::TestTime> _time = std::make_shared<Runtime::TestTime>();
    Runtime::World _world{_time};
    Runtime::Window _window{{.offscreen = true, .samples = 0}}; // as the game's, where there is no card
    double _emptyWindow = EmptyWindow();
    Server::GameServer _server;
    std::optional<Client> _client;
};
