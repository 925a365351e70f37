// Moon Vault, played against the local server as players do.
#include "engine/core/SignalManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/Slot.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/Reel.h"
#include "game/MachineVisit.h"
#include "runtime/text/Text.h"
#include "server/GameServer.h"
#include "tests/journeys/Journey.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using Server::GameServer;

namespace {

constexpr int64_t MoonVault = 101;

class MachineJourney : public Journey {
protected:
    MachineJourney() {
        Assets::AddBundles(Assets::ContentFolder());
        visit = std::make_unique<MachineVisit>("127.0.0.1", server.Port(), "phone", MoonVault);
        WaitUntil("the machine is loaded", [this] { return visit->IsLoaded(); });
        Advance(0.2);
    }

    void Force(std::string_view kind) { server.Order("round", Json::Parse(fmt::format(R"({{"kind": "{}"}})", kind))); }
    void WaitForTheEnd(double seconds = Patience) {
        WaitUntil(
            "the spin is over", [this] { return !visit->IsSpinning(); }, seconds);
    }

    void ClosePopup(std::string_view picture) {
        WaitFor("Go/Button", 300);
        Advance(0.6); // it pops up
        Picture(picture);
        Tap("Go/Button");
        WaitUntilGone("Go/Button");
    }

    // What stands in the windows of a mode's reels, and what the server said of a game.
    std::string Shown(const std::string& mode) const {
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
    static std::string Answered(const SDF::GameResult& game) {
        std::string symbols;
        for (auto& reel : game.final_reel_symbols)
            symbols += (symbols.empty() ? "" : " ") + reel.substr(1);
        return symbols;
    }

    GameServer server{{.seed = 11}};
    std::unique_ptr<MachineVisit> visit;
};

}

// "STRIP=1" leaves a picture every tenth of a second, to see how it feels.
TEST_F(MachineJourney, Spins) {
    Picture("opened");
    for (auto kind : {"lose", "small", "anticipation"}) {
        Force(kind);
        const int64_t coins = visit->Coins();
        Tap("Bar/Spin");
        if (std::getenv("STRIP"))
            for (int i = 0; i < 50; ++i) {
                Advance(0.1);
                Picture(fmt::format("{}-{:02}", kind, i));
            }
        WaitForTheEnd();
        Advance(0.3);
        Picture(kind);
        EXPECT_EQ(Shown("main"), Answered(*visit->Result()->game_results.front()));
        EXPECT_EQ(visit->Coins(), coins - 1000 + visit->Result()->total_coins_won);
    }
}

TEST_F(MachineJourney, StopsEarly) {
    auto seconds = [&](bool stops) {
        Force("lose");
        Tap("Bar/Spin");
        const double start = Time::Now();
        Advance(0.3);
        if (stops) Tap("Bar/Spin");
        WaitForTheEnd();
        Advance(1);
        EXPECT_EQ(Shown("main"), Answered(*visit->Result()->game_results.front()));
        return Time::Now() - start;
    };
    const double whole = seconds(false);
    EXPECT_LT(seconds(true), whole - 0.5);
}

TEST_F(MachineJourney, Bets) {
    auto bet = [&] { return Find("bbBetAmountText")->Get<Text>()->GetText(); };
    EXPECT_EQ(bet(), "1,000");
    Tap("MoreBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "2,000");
    Force("lose");
    Tap("Bar/Spin");
    WaitForTheEnd();
    EXPECT_EQ(visit->Coins(), 1'000'000 - 2000);
    Advance(1);
    for (int i = 0; i < 6; ++i)
        Tap("LessBet");
    Advance(0.1);
    EXPECT_EQ(bet(), "100") << "there is nothing below";
}

TEST_F(MachineJourney, CelebratesEachSizeOfWin) {
    for (auto kind : {"small", "medium", "big", "mega", "legendary"}) {
        Force(kind);
        Tap("Bar/Spin");
        WaitForTheEnd();
        Advance(2);
        Picture(kind);
        for (int i = 0; i < 2; ++i) { // the first tap shows the whole amount
            TapAt({0, 0});
            Advance(1.2);
        }
        Picture(std::string(kind) + "-over");
        EXPECT_EQ(Shown("main"), Answered(*visit->Result()->game_results.front()));
    }
}

TEST_F(MachineJourney, SpinsByItself) {
    Drag("Bar/Spin", {}, 1.5); // held down
    Advance(0.5);
    Picture("choices");
    Tap("Choices/4");
    for (int i = 0; i < 3; ++i) {
        WaitUntil("the next spin has begun", [this] { return visit->IsSpinning(); });
        if (i == 1) Picture("running");
        WaitForTheEnd();
    }
    Tap("Bar/Spin"); // no more
    WaitForTheEnd();
    Advance(20);
    EXPECT_FALSE(visit->IsSpinning());
}

// Free spins are won, and won again while they run.
TEST_F(MachineJourney, PlaysFreeSpinsToTheirEnd) {
    Force("retrigger");
    Tap("Bar/Spin");
    ClosePopup("won");
    Advance(2.5);
    Picture("running");
    ClosePopup("summary");
    Advance(5);
    Picture("after");
    EXPECT_FALSE(visit->IsSpinning());
    EXPECT_EQ(visit->Coins(), 1'000'000 - 1000 + visit->Result()->total_coins_won);
    EXPECT_EQ(Shown("main"), Answered(*visit->Result()->game_results.front()));
    EXPECT_EQ(Shown("free_spins"), Answered(*visit->Result()->game_results.back()));
}

TEST_F(MachineJourney, ShowsItsPaytable) {
    Tap("Bar/Info");
    for (int page = 1; page <= 3; ++page) {
        Advance(0.2);
        Picture(fmt::format("{}", page));
        Tap("Paytable/Right");
    }
    Tap("Paytable/Close");
    Advance(0.2);
    EXPECT_TRUE(CanTap("Bar/Spin"));
}
