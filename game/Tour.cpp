/*
 * Drives the client frame by frame and checks what comes up on the screen. Run takes the steps in
 * a fixed order, as each starts from the screen that the one before it left. The steps are made of
 * Until, which runs frames until a condition holds, For, which lets a span pass, and Tap, which
 * waits for its target before it sends the pointer there. All three move the game through Frame,
 * where clock, server and world go on together. A step that fails throws, and that ends the tour.
 */
#include "game/Tour.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/wot/WOTManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "game/Sight.h"
#include "runtime/draw/Renderer.h"

#include <filesystem>
#include <thread>

using namespace App;

namespace {

constexpr double FrameTime = 1.0 / 60, Patience = 300; // seconds
constexpr int MostSpins = 40;
constexpr std::string_view Balance = "BalancePanel/Balance", SpinButton = "Spin";

}

Tour::Tour(std::string_view server, std::string pictureFolder)
    : _pictureFolder(std::move(pictureFolder)), _server(server, {.seed = 1}) {
    _world.waitsForPending = true;
    std::filesystem::create_directories(_pictureFolder);
}

void Tour::Run() {
    // The client has to be there before the first step, since the steps reach into its services.
    // As the last member it is also destroyed first, before the server and the world.
    _client.emplace(_server.Hosts());
    SignIn();
    OpenMachine();
    SpinUntilItWins();
    GoHome();
    // Looked at last, so a step that fails reports its own reason first.
    if (const int errors = _log.Count(Log::Level::Error))
        throw std::runtime_error(fmt::format("the tour has come to its end, but with {} errors", errors));
}

void Tour::SignIn() {
    Until("the game loads", [] { return Sight::Find("AppLoadingScreen"); });
    For(0.3);
    Picture("start");
    if (!PlayerPrefsHelper::Get<bool>(PlayerPrefsKey::PrivacyApproved)) {
        For(2);
        Picture("terms");
        Tap("Frame/Approve");
    }
    Until("the lobby opens", [this] { return _client->IsInLobby() && !Sight::Find("PrivacyPopup"); });
    For(1);
    // A new player gets the welcome here and no daily reward. That one is claimed in GoHome, after
    // the machine.
    if (Sight::Find("WelcomeStep")) {
        Picture("welcome");
        Tap("WelcomeStep/Collect");
        Until("the hand shows the way", [] { return Sight::Find("PlayStep"); });
        For(1);
    } else {
        ClaimDailyReward();
    }
    Picture("lobby");
}

// If one waits; a new player's comes after the first machine. It says how many coins that brought.
double Tour::ClaimDailyReward() {
    Container& services = _client->Services();
    // Due from the time it waits until its screen is no longer processed. The same test decides
    // whether to start and when the claim is over.
    auto isDue = [&services] {
        return services.Resolve<WOTManager>().IsWaitingToShow.Value() ||
               services.Resolve<IScreenManager>().IsProcessingScreen("WOTScreen");
    };
    if (!isDue()) return 0;
    auto& coins = services.Resolve<IBalanceManager>().CurrentBalance();
    Until("the daily reward is shown", [] { return Sight::Find("WOTScreen"); });
    For(1.5);
    Picture("daily");
    const double before = coins.Value();
    Until("the daily reward is claimed", [&] {
        // The buttons are tapped whenever they can be, so their order here need not be that of the
        // screen. Tap runs frames itself, so the game moves on even within this check.
        for (auto button : {"Info/Panel/Close", "GiveUp", "Sure/Panel/Close", "Claim/Collect", "Present/Open",
                            "Wheel/Spin", "Body/Collect", "Right/Done"})
            if (Sight::CanTap(button)) Tap(button);
        return !isDue();
    });
    return coins.Value() - before;
}

void Tour::OpenMachine() {
    Tap(Sight::Find("PlayStep") ? "PlayStep/Tile" : "MoonVaultTile");
    Until("the machine is open", [] { return Sight::CanTap(SpinButton); });
    For(1);
    Picture("machine");
}

void Tour::SpinUntilItWins() {
    auto& isPlaying = _client->Services().Resolve<ISlotMachineManager>().IsGamePlaying();
    auto& coins = _client->Services().Resolve<IBalanceManager>().CurrentBalance();
    // Only a server of its own can be given orders. With another one the loop may need more of its
    // spins.
    if (auto* server = _server.Inside()) server->Order("round", Json::Parse(R"({"kind": "big"})"));
    for (int spin = 0; spin < MostSpins; ++spin) {
        const double before = coins.Value();
        Tap(SpinButton);
        // Right after the tap the game may not be playing yet. Without this wait, the one for the
        // end of the round could hold at once, before the reels have turned.
        Until("the reels turn", [&] { return isPlaying.Value(); });
        For(5.5);
        if (spin == 0) Picture("spin");
        Until("the round is over", [&] {
            if (Sight::CanTap("Go/Button")) Tap("Go/Button"); // of free spins
            return !isPlaying.Value() && Sight::CanTap(SpinButton);
        });
        For(1);
        // The comparison is with the balance before the tap, so a round that pays back less than
        // it cost is no win and the loop goes on.
        if (coins.Value() > before) return Picture("win");
    }
    throw std::runtime_error(fmt::format("the tour has not won in {} spins", MostSpins));
}

// In the lobby the balance is the server's again: it must be what the player has seen grow at the machine,
// and by the daily reward.
void Tour::GoHome() {
    auto& machines = _client->Services().Resolve<ISlotMachineManager>();
    // Read before leaving, while it is still the balance that the machine has counted up.
    const double played = _client->Services().Resolve<IBalanceManager>().CurrentBalance().Value();
    Tap("HomeButton");
    const std::string atMachine = NumberExtensions::FormatWithCommas(played + ClaimDailyReward());
    Until("the lobby is back", [&] { return !machines.IsInMachine().Value() && Sight::CanTap("MoonVaultTile"); });
    For(3);
    Picture("back");
    // Another server cannot be asked for its players. Then this stays equal to the machine's
    // balance, and only the text on the screen is really compared.
    std::string onServer = atMachine;
    if (auto* server = _server.Inside())
        onServer = NumberExtensions::FormatWithCommas(server->Order("players")["players"][0]["Coins"].Number());
    if (Sight::Read(Balance) != atMachine || onServer != atMachine)
        throw std::runtime_error(fmt::format("the player had {} coins at the machine and reads {}; the server has {}",
                                             atMachine, Sight::Read(Balance), onServer));
}

void Tour::Frame() {
    // The clock goes first, so that the world's frame already runs at the new time.
    _time->Advance(FrameTime);
    if (auto* server = _server.Inside())
        server->Settle();
    else // its answers take real time
        std::this_thread::sleep_for(std::chrono::duration<double>(FrameTime));
    _world.RunFrame();
}

void Tour::For(double seconds) {
    // Counts frames, not a clock: For(0.3) runs about 18 of them, however long they take to
    // compute.
    for (double lived = 0; lived < seconds; lived += FrameTime)
        Frame();
}

void Tour::Until(std::string_view what, const std::function<bool()>& holds) {
    // The condition is tested before the first frame, so one that already holds costs no frame.
    // After that, each turn checks the deadline and then runs a frame.
    for (const double end = Time::RealNow() + Patience; !holds(); Frame()) {
        if (Time::RealNow() < end) continue;
        Picture("failure");
        throw std::runtime_error(fmt::format("the tour waits in vain until {}", what));
    }
}

void Tour::Tap(std::string_view path) {
    Until(fmt::format("{} can be tapped", path), [path] { return Sight::CanTap(path); });
    // Find cannot come back empty here: CanTap has just found the object, and no frame has run
    // since.
    const Vec2 place = Sight::MiddleOf(*Sight::Find(path));
    // Frames pass after each event, so that the game handles the move, the press and the release
    // one after the other and not all in one frame.
    for (auto kind : {WindowEvent::Kind::PointerMove, WindowEvent::Kind::PointerDown, WindowEvent::Kind::PointerUp}) {
        PostWindowEvent({.kind = kind, .position = place});
        For(0.05);
    }
}

void Tour::Picture(std::string_view name) {
    // The number goes up before it is used, so the files sort in the order of the tour from
    // "1-start.png" on.
    Renderer::Get().TakePicture().Save(fmt::format("{}/{}-{}.png", _pictureFolder, ++_pictures, name));
}
