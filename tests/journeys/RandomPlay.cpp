/*
 * Lets a player tap at random, brings faults upon the connection, and holds the app's log against
 * what those faults can explain. Live is the pulse of it: it advances the game, starts the app
 * again where no tap could help, and has ReadLog judge the new lines. Excuse opens a span in which
 * errors are accepted, and ReadLog closes it by counting the server's answers. ActUntil repeats
 * random taps until a condition holds, and the ways to the lobby and to a spin are built on it.
 */
#include "tests/journeys/RandomPlay.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/MachineDataManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Camera.h"

#include <fmt/ranges.h>
#include <sstream>

namespace Tests {

namespace {

constexpr double Frame = 0.05, LongestWait = 600, FaultsAftermath = 60; // game seconds
constexpr std::size_t LongestStory = 40;
constexpr std::string_view DeadEnds[] = {"ForceUpdatePopup", "RegionalBanScreen", "UnderMaintenenceOverlay"};

bool Has(const std::string& text, std::string_view part) {
    return text.find(part) != text.npos;
}

bool LeadsOut(const std::string& path) {
    // Just the end of the path counts: "SettingsPopup/Panel/Close" leads out, while an object
    // below such a button does not.
    return std::ranges::any_of(std::array{"/Close", "/HomeButton", "/Collect", "/Go/Button", "/Stop", "/GuestButton"},
                               [&](std::string_view name) { return path.ends_with(name); });
}

}

int Setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    // A variable that is set wins even when its text is no number, which atoi reads as 0.
    return text ? std::atoi(text) : otherwise;
}

void RandomPlay::TearDown() {
    // Comes first, because the last lines of the log may add a failure that HasFailure has to see.
    ReadLog();
    if (HasFailure()) {
        Snapshot("failure");
        std::cout << Story() << "\n";
    }
    RoadJourney::TearDown();
}

void RandomPlay::Note(std::string what) {
    _story.push_back(fmt::format("{:8.1f} {}", Time::Now(), what));
    if (_story.size() > LongestStory) _story.pop_front();
}

std::string RandomPlay::Story() const {
    return fmt::format("Seed {}. The last that happened:\n{}", _seed, fmt::join(_story, "\n"));
}

void RandomPlay::ReadLog() {
    // The text is copied before the next line replaces the capture, so no line is read twice. At
    // the first call there is no capture yet, and nothing to read.
    std::istringstream lines(_lines ? _lines->Text() : "");
    _lines.emplace();
    for (std::string line; std::getline(lines, line);) {
        // The count falls with each answer until it is used up, and then the last span begins. If
        // the third answer after a fault comes at second 100, errors are excused until second 160.
        if (Has(line, "Response</Color>") && _excusedAnswers > 0 && --_excusedAnswers == 0)
            _excusedUntil = Time::Now() + FaultsAftermath;
        paidSpins += Has(line, "Request</Color>") && Has(line, "SES_SPIN") && !Has(line, R"("bet":0,)");
        if (line.starts_with("Machine state ---- ")) _isInRound = !line.ends_with("Idle");
        if (line.starts_with("Game state ---- ")) _isInLobby = line.ends_with("Lobby");
        if (Has(line, " waits for: ")) Note(line);
        // Relies on the machine's state from earlier lines: the lobby is reached while the round
        // is not yet idle.
        if (_isInRound && line == "Game state ---- Lobby") _mayCorrectBalance = true; // its win was never seen
        if (_isInLobby && Has(line, "Response</Color>") && Has(line, "LVL_UP"))
            _mayCorrectBalance = true; // a level that meets the player there comes without a word
        // The states above are followed in any case. Just the verdicts below are left out.
        if (excusesAll) continue;
        const bool mayCorrectBalance = _mayCorrectBalance || Time::Now() < _wokeUp + FaultsAftermath;
        if (line.starts_with("source: ") && Has(line, "PROFILE_RESPONSE") && !mayCorrectBalance)
            ADD_FAILURE() << "A profile had to correct the balance, at " << Time::Now();
        if (line.starts_with("ERROR ") && _excusedAnswers == 0 && Time::Now() > _excusedUntil)
            ADD_FAILURE() << "No fault explains: " << line;
    }
}

void RandomPlay::Live(double seconds) {
    Advance(seconds, Frame);
    if (Device::IsQuitting() || std::ranges::any_of(DeadEnds, [this](auto view) { return Find(view); })) {
        Note("the app has quit, or is at a dead end");
        RestartApp();
    }
    ReadLog();
}

// Each candidate draws a number that shrinks with the taps it has had, and the highest wins. One
// that was never tapped can draw up to 1, one with eight taps a third at most. No draw is ever 0,
// so an allowed object is always found if there is one.
bool RandomPlay::TapAny(const Filter& allowed) {
    SceneObject* chosen = nullptr;
    double best = 0;
    for (SceneObject* object : WhatCanBeTapped()) {
        const std::string path = object->Path();
        const double draw = random.Between(0.01f, 1) / std::sqrt(1.0 + _taps[path]);
        if (draw <= best || (allowed && !allowed(path))) continue;
        best = draw;
        chosen = object;
    }
    if (!chosen) return false;
    ++_taps[chosen->Path()];
    Note(chosen->Path());
    TapAt(Camera::MainView().ScreenToWorld(Sight::MiddleOf(*chosen)) * PixelsPerUnit);
    return true;
}

void RandomPlay::ActUntil(std::string_view what, const std::function<bool()>& holds, const std::function<void()>& act) {
    for (const double end = Time::Now() + LongestWait; !holds() && Time::Now() < end;) {
        act();
        Live(random.Between(0.4f, 1.2f));
    }
    // With no patience left this merely reports: it passes if the condition holds, and otherwise
    // fails under the given name.
    WaitUntil(what, holds, 0);
}

void RandomPlay::Excuse(std::string fault) {
    Note("FAULT: " + fault);
    _excusedAnswers = 3;
    _mayCorrectBalance = true;
}

void RandomPlay::Sleep(std::chrono::hours time) {
    Note(fmt::format("{} hours pass", time.count()));
    Skip(time);
    // Set before the log is read, so that a profile that comes with the jump in time is already
    // allowed to correct the balance.
    _wokeUp = Time::Now();
    _excusedUntil = std::max(_excusedUntil, _wokeUp); // a view that was loading has run out of time
    ReadLog();
}

void RandomPlay::SpoilAnAnswer() {
    const std::string fault = std::array{"lose", "twice", "unreadable"}[Any(3)];
    Excuse(fault);
    Order(fault);
}

void RandomPlay::Fault() {
    // Five of the eight draws have a fault of their own. The other three, 5 to 7, spoil an answer.
    switch (Any(8)) {
    case 0:
        // The excuse comes before the order, so that what the fault sets off at once is already
        // covered.
        Excuse("drop"), Order("drop");
        break;
    case 1:
        Excuse("kick"), Order("kick");
        break;
    case 2:
        Stall();
        break;
    case 3:
        Excuse("the app is ended"), RestartApp();
        break;
    case 4:
        Excuse("the server restarts");
        StopServer();
        Live(random.Between(0.1f, 12));
        StartServer();
        break;
    default:
        SpoilAnAnswer();
    }
}

// The player goes on tapping while nothing is heard.
void RandomPlay::Stall() {
    Excuse("stall");
    // Far longer than the 25 seconds that the loop below can last, so it is the drop that ends the
    // silence.
    Order("stall", R"({"seconds": 600})");
    world.waitsForPending = false; // the clock would wait for the answers
    for (int seconds = int(random.Whole(2, 25)); seconds > 0; --seconds) {
        if (random.Chance(0.3)) TapAny([](const std::string& path) { return LeadsOut(path); });
        Live(1);
    }
    Order("drop");
    world.waitsForPending = true;
}

void RandomPlay::RestartApp() {
    CloseApp();
    // Between closing and starting, or Live would still find the app quitting and restart it
    // again.
    Device::ForgetQuit();
    StartApp();
    Advance(Frame, Frame);
}

bool RandomPlay::IsRestingInTheLobby() {
    auto& loading = Get<App::ILoadingManager>();
    return Find("BalancePanel") && CanTap("MenuButton") && Get<App::SmartfoxConnectionState>().IsLoggedIn() &&
           !Get<App::ISlotMachineManager>().IsInMachine().Value() && Find("Machines/Strip") &&
           !Get<App::IPopupManager>().IsWaitingPopup() && !Get<App::IScreenManager>().IsOpenScreen() &&
           !loading.Visible.Value() && !loading.CrownLoadingVisible.Value();
}

void RandomPlay::ReturnToTheLobby() {
    int restsSince = 0;
    // Three checks in a row must find the lobby at rest, with a moment of play between them. A
    // single miss begins the count anew.
    auto hasComeToRest = [&] { return restsSince > 2; };
    ActUntil("the player is back in the lobby", hasComeToRest, [&] {
        restsSince = IsRestingInTheLobby() ? restsSince + 1 : 0;
        // At rest nothing is tapped. Otherwise four times in five a way out is tried, and if there
        // is none, something else that neither works the machine's bar nor opens a tile.
        if (restsSince > 0 || (random.Chance(0.8) && TapAny(LeadsOut))) return;
        TapAny([](const std::string& path) { // the menu's button also closes it
            return (!Has(path, "Bar/") || path.ends_with("/MenuButton")) && !Has(path, "Tile");
        });
    });
    if (!excusesAll) ExpectBalanceAtRest();
}

void RandomPlay::SitDown() {
    auto machine = Get<App::IMachineDataManager>().FirstMachine();
    if (excusesAll && !machine) RestartApp();          // only a login tells of machines
    if (excusesAll && machine && random.Chance(0.5)) { // a spoilt one is refused each time
        const auto machines = Get<App::IMachineDataManager>().LobbyMachines().Value();
        const auto& other = machines[Any(machines.size())];
        if (!other->IsComingSoon() && other->IsNotProviderMachine()) machine = other;
    }
    if (machine) Get<App::ISlotMachineManager>().StartMachine(machine);
    Live(4);
}

void RandomPlay::ExpectToSpin() {
    ReturnToTheLobby();
    // The new sum is set on the server, so the app is restarted to learn of it.
    if (CoinsOnServer() < 100'000) { // who has lost everything cannot spin
        Order("change", R"({"Coins": 1000000})");
        RestartApp();
        ReturnToTheLobby();
    }
    const int before = paidSpins;
    ActUntil(
        "the player has spun", [&] { return paidSpins > before; },
        [this] {
            // Also brings the player back to a machine when a fault has thrown him out before the
            // spin was sent.
            if (IsRestingInTheLobby()) return SitDown();
            if (!TapAny([](const std::string& path) { return path.ends_with("Bar/Spin"); }))
                TapAny([](const std::string& path) { return !Has(path, "TopHud"); });
        });
    ReturnToTheLobby();
}

// A popup that comes meanwhile may hold coins back, and a spoilt answer may end the connection.
void RandomPlay::ExpectBalanceAtRest() {
    auto isUndisturbed = [this] {
        return Get<App::SmartfoxConnectionState>().IsLoggedIn() && !Get<App::IPopupManager>().IsWaitingPopup() &&
               !Get<App::IScreenManager>().IsOpenScreen();
    };
    // Coins may still be counting up, so the two sums have 20 seconds to meet. If something
    // disturbs the lobby meanwhile, the check ends without a verdict.
    for (const double end = Time::Now() + 20; isUndisturbed(); Live(0.25)) {
        if (CoinsOnScreen() == CoinsOnServer()) {
            // While answers are still excused, a later profile may correct the balance even though
            // it is right now.
            _mayCorrectBalance = _excusedAnswers > 0;
            return;
        }
        if (Time::Now() < end) continue;
        ADD_FAILURE() << "The player reads " << CoinsOnScreen().value_or(-1) << ", the server has " << CoinsOnServer();
        return;
    }
}

}
