// The engine with a spin server of its own.
#include "engine/core/requests/SpinClient.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/APITester.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/data/Json.h"
#include "runtime/templates/Template.h"
#include "tests/Fixture.h"
#include "tests/runtime/net/WebPeer.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// Builds the machine from a JSON template, as its server settings are component properties, and
// lets SpinClient talk to a local web peer. What the app would hear is gathered in one string.
class SpinClientTest : public WorldTest {
protected:
    void Make(std::string_view method, const std::string& address) {
        std::vector<std::string> problems;
        Template engine("engine",
                        Json::Parse(fmt::format(R"({{"tag": "SignalManager", "SignalManager": {{}},
                            "SlotDefinitionFile": {{"serverPropertiesList": [{{"serverName": "VELMORA",
                            "httpType": "{}", "serverPath": "{}", "gamePath": "sdfPath=", "spinToken": "spinToken=secret",
                            "request": "requestSingleSpin"}}]}}, "SpinClient": {{}} }})",
                                                method, address)),
                        problems);
        EXPECT_EQ(problems, std::vector<std::string>());
        machine = &Instantiate(engine);
        machine->Get<SignalManager>()->GetSignalHub(0);
        hub.AddListener<API::AllGamesCompleteSignal>(
            *machine, [this](const SpinResultPtr& result) { heard += fmt::format("won {}", result->total_coins_won); });
        hub.AddListener<API::SpinTimedOutSignal>(*machine, [this] { heard += "timed out"; });
        // This bet reappears as total_bet in the request body.
        hub.Dispatch<Project::SDF::BetChangedSignal>(100);
    }
    // The machine goes before the members do, since its listeners write to the string of this
    // fixture.
    ~SpinClientTest() override { machine->DestroyNow(); }
    std::string Spin(double seconds) {
        heard.clear();
        // Starts at the point where the bet is already accepted, so no HUD has to answer. The
        // result may be empty if the request is still being repeated.
        machine->Get<SignalManager>()->OnBetVerified();
        Advance(seconds, 0.05);
        return heard;
    }

    static constexpr auto Result = R"({"total_coins_won": 7, "game_results": [{"game_mode_name": "main"}]})";
    SignalHub& hub = SignalHub::Global();
    SceneObject* machine = nullptr;
    WebPeer peer;
    std::string heard;
};

}

TEST_F(SpinClientTest, AsksTheServerForSpins) {
    Make("POST", peer.Address("/"));
    peer.Set("/requestSingleSpin", WebPeer::Answer("200 OK", Result));
    EXPECT_EQ(Spin(1), "won 7");
    auto request = peer.LastRequest();
    // A find that returns 0 means the request begins with this text. No level was loaded, so the
    // file name before .json is empty.
    EXPECT_EQ(request.find("POST /requestSingleSpin?sdfPath=.json&spinToken=secret&evaluateSubGames=False&gameState= "),
              0u)
        << request;
    EXPECT_TRUE(request.ends_with(R"({"total_bet":100})")) << request;
    // The forced prize is added to the body of the next request beside the bet.
    hub.Dispatch<APITester::PlayForceScatterPrizeSignal>(true);
    Spin(1);
    EXPECT_TRUE(peer.LastRequest().ends_with(R"({"force":{"type":"scatter_prize"},"total_bet":100})"));
}

TEST_F(SpinClientTest, AsksAgainWhileThereIsTime) {
    Log::Capture log;
    Make("GET", peer.Address("/"));
    peer.Set("/spin", WebPeer::Answer("503 Busy", ""));
    // A 503 answer is neither a result nor a failure yet. The same spin is asked for again, so the
    // win is heard later without another press.
    EXPECT_EQ(Spin(2), "");
    peer.Set("/spin", WebPeer::Answer("200 OK", Result));
    Advance(1);
    EXPECT_EQ(heard, "won 7");

    peer.Set("/spin", WebPeer::Answer("503 Busy", ""));
    // With nothing but 503 for 16 seconds the spin is given up, and the manager returns to IDLE so
    // that the player can spin again.
    EXPECT_EQ(Spin(16), "timed out");
    EXPECT_EQ(machine->Get<SignalManager>()->State(), SignalManagerState::IDLE);
    // A 200 answer that holds no result ends the spin within the second instead of being asked for
    // until the time runs out.
    peer.Set("/spin", WebPeer::Answer("200 OK", "no result"));
    EXPECT_EQ(Spin(1), "timed out");
    // The token is part of the request address, so messages about failed requests must leave it
    // out.
    EXPECT_FALSE(log.Has("secret")) << log.Text();
}

TEST_F(SpinClientTest, SendsItsTokenToNobodyInTheClear) {
    Log::Capture log;
    Make("GET", "http://games.invalid/");
    // The plain http address is turned down at once, so the time-out comes within a second and not
    // after a series of attempts.
    EXPECT_EQ(Spin(1), "timed out");
    EXPECT_TRUE(log.Has("https"));
}

TEST_F(SpinClientTest, GivesUpWhenItsMachineIsLeft) {
    Log::Capture log;
    Make("GET", peer.Address("/"));
    peer.Set("/spin", WebPeer::Answer("503 Busy", ""));
    Spin(1);
    hub.Dispatch<API::LevelExitedSignal>();
    // 20 seconds are longer than a spin takes to time out, so silence shows that the request was
    // dropped and not merely delayed.
    Advance(20, 0.05);
    EXPECT_EQ(heard, "");
}
