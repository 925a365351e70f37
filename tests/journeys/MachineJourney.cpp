/*
 * Steps shared by journeys that play machines: open one, order a kind of round, spin, wait, and
 * compare the reels with the answer. WaitForTheMachine subscribes to the end of spins and so fills
 * result, which Answered reads; it needs a machine opened this way and a spin that has ended.
 * Unless a journey opts out, it ends by comparing the player's standing with the server's.
 */
#include "tests/journeys/MachineJourney.h"

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/ui/audio/AudioView.h"
#include "app/ui/audio/IAudioManager.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/Reel.h"

#include <sstream>

namespace Tests {

using namespace KVR::SlotEngine::Client;

void RoadJourney::TearDown() {
    // Must come before the base's TearDown, while the app still runs. After a failure the
    // comparison would only add noise.
    if (endsWithServersBalance && !HasFailure()) ExpectServersStatus();
    AppJourney::TearDown();
}

void RoadJourney::ExpectServersStatus() {
    constexpr double LongestNews = 15; // game seconds
    auto& profile = Get<App::IPlayerProfileManager>();
    if (hasChangedPlayer) profile.UpdateCurrencies();
    auto onServer = [&] {
        const Json player = PlayerOnServer();
        return std::pair(player["Level"].Integer(), player["VipPoints"].Integer());
    };
    auto known = [&] { return std::pair(profile.Level.Value(), profile.VIPPoints.Value()); };
    // Looks again every quarter of a second, up to 60 times in 15 game seconds, as the app may
    // learn of changes late. The expectation below then judges whatever stands.
    for (double waited = 0; known() != onServer() && waited < LongestNews; waited += 0.25)
        Advance(0.25);
    EXPECT_EQ(known(), onServer()) << "the level and the VIP points";
    const auto& tier = profile.TierInfo.Value();
    if (!tier) return;
    EXPECT_GE(profile.VIPPoints.Value(), tier->CurrentTierVIPPoints);
    // A tier from 100 to 500 points admits 100 and 499 but not 500. At the highest tier there is
    // no next one, hence no upper bound.
    if (tier->NextTier > tier->CurrentTier) EXPECT_LT(profile.VIPPoints.Value(), tier->NextTierVIPPoints);
}

void RoadJourney::Open(std::string_view machine) {
    Tap(std::string(machine) + "Tile");
    WaitForTheMachine();
}

void RoadJourney::WaitForTheMachine() {
    // Ends the subscription made for an earlier machine, or each one opened would add another.
    _listener.EndOwned();
    Session().OnSpinEndResult.Subscribe(_listener, [this](const SpinResultPtr& ended) { result = ended; });
    WaitUntil("the machine is open",
              [this] { return Get<App::ISlotMachineManager>().HasMachineFullyFinishedLoading().Value(); });
    Advance(0.5); // the loading view fades
}

void RoadJourney::GoHome() {
    Tap("HomeButton");
    WaitForTheLobby();
}

void RoadJourney::WaitForTheLobby(double seconds) {
    // Having left the machine is not enough: the tile must also be free to touch, which it is not
    // while something covers it.
    WaitUntil(
        "the player is back in the lobby",
        [this] { return !Get<App::ISlotMachineManager>().IsInMachine().Value() && CanTap("MoonVaultTile"); }, seconds);
    EXPECT_TRUE(Get<App::IAudioManager>().View().MainMusic->IsPlaying()) << "the lobby is silent";
}

void RoadJourney::Force(std::string_view kind) {
    Order("round", fmt::format(R"({{"kind": "{}"}})", kind));
}

void RoadJourney::Spin(std::string_view kind) {
    // The order must reach the server before the tap asks for the spin.
    Force(kind);
    Tap("Bar/Spin");
}

void RoadJourney::WaitForTheEnd(double seconds) {
    WaitUntil(
        "the spin is over", [this] { return !IsSpinning(); }, seconds);
}

// Counts over everything captured so far, so to judge one step, compare the numbers before and
// after it.
int RoadJourney::Requests(std::string_view text) const {
    std::istringstream lines(log.Text());
    int count = 0;
    for (std::string line; std::getline(lines, line);)
        count += line.find("Request</Color>") != line.npos && line.find(text) != line.npos;
    return count;
}

void RoadJourney::ClosePopup(std::string_view picture) {
    WaitFor("Go/Button", 300);
    Advance(0.6); // it pops up
    Picture(picture);
    Tap("Go/Button");
    WaitUntilGone("Go/Button");
}

// Symbols of a reel are joined and reels are parted by a space, as in "AB CD", the form that
// Answered gives too.
std::string RoadJourney::Shown(const std::string& mode) const {
    std::string shown;
    SignalManager::Get().GetSignalHub(0).Dispatch<Project::Slot::GetGridManagerSignal>([&](GridManager& grid) {
        for (auto& reel : grid.GetFrameData(mode)->reels) {
            shown += shown.empty() ? "" : " ";
            for (auto& symbol : reel->GetVisibleSymbols())
                shown += symbol->Name();
        }
    });
    return shown;
}

std::string RoadJourney::Answered(std::size_t game) const {
    std::string symbols;
    // The first character of each reel is dropped: "xAB" gives "AB". An empty reel or a game that
    // is not there throws.
    for (auto& reel : result->game_results.at(game)->final_reel_symbols)
        symbols += (symbols.empty() ? "" : " ") + reel.substr(1);
    return symbols;
}

}
