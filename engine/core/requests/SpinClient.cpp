/*
 * Turns the spin cycle's signals into requests for results and passes the answers to
 * SignalManager. Awake connects the signals; RequestSpin and RequestSubGame then choose between
 * AskApp, which fills the app's request object and returns, and AskServer, a routine that repeats
 * Send until it has a result or gives up. Both ways send along the last game state that
 * SlotDefinitionFile keeps. The routines belong to _requests, and ending that owner abandons them.
 * OnRecover takes up an interrupted round without a request.
 */
#include "engine/core/requests/SpinClient.h"

#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/requests/SpinRecovery.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/APITester.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/net/Http.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SpinClient, Component, testSpinName)

namespace {

// Seconds. The pause counts against spinResultMaxConnectionTime and keeps a server that refuses at
// once from being asked in a tight loop.
constexpr double RetryPause = 0.25;

// What a spin server can be told to bring about.
NAMED_ENUM(ForcedSpinType, WIN_RANGE, PRIZE, SCATTER_PRIZE, SYMBOLS, BONUS_GAME, REELS)
WIRE_NAMES(ForcedSpinType, "win_range", "prize", "scatter_prize", "symbols", "bonus_game", "reels")

// The spin token goes with the address.
void RequireSafeAddress(std::string_view address) {
    for (std::string_view safe :
         {"https://", "http://localhost:", "http://localhost/", "http://127.0.0.1:", "http://127.0.0.1/"})
        if (address.starts_with(safe)) return;
    // Broken is the kind at which AskServer stops, since the same address would be refused again.
    // An empty serverPath ends here too, as it matches no prefix.
    throw AsyncError(AsyncError::Kind::Broken, "a spin server on another machine needs https");
}

}

SlotDefinitionFile& SpinClient::File() const {
    if (auto* file = Get<SlotDefinitionFile>()) return *file;
    throw std::logic_error(Object().Path() + " has no SlotDefinitionFile");
}

void SpinClient::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::GetSpinResultSignal>(*this, &SpinClient::RequestSpin);
    hub.AddListener<Project::SDF::GetSpinResultSignal>(*this,
                                                       [this](int gameId, const std::function<void()>& whenRequested) {
                                                           RequestSpin(gameId);
                                                           whenRequested();
                                                       });
    hub.AddListener<Project::SDF::GetSpinResultSubGameSignal>(*this, &SpinClient::RequestSubGame);
    hub.AddListener<Project::API::SetSpinResultSignal>(
        *this, [](int gameId, const SpinResultPtr& result) { SignalManager::Get().SetSpinResultAPI(gameId, result); });
    hub.AddListener<Project::SDF::RecoverAndSetGameResultSignal>(*this, &SpinClient::OnRecover);
    // Without this, a late answer could reach SignalManager after its machine was left or another
    // definition was loaded.
    auto giveUp = [this] { _requests.EndOwned(); };
    hub.AddListener<Project::UI::LevelExitedSignal>(*this, giveUp);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, giveUp);
    hub.AddListener<Project::SDF::DefinitionLoadedSignal>(*this, giveUp);
    hub.AddListener<Project::SDF::LogSpinResultSignal>(*this, [this] { Log::Error("{}", spinResultText); });
    hub.AddListener<Project::SDF::BetChangedSignal>(*this, [this](int64_t bet) { betAmount = bet; });
    hub.AddListener<Project::UI::SetSpinModeSignal>(*this, &SpinClient::OnSetSpinMode);
    hub.AddListener<Project::SDF::ConfigureMachineSignal>(*this, [this] {
        if (!File().UsesAppSpinRequests()) Runtime::StartRoutine(_requests, UpdateGameState());
    });
    hub.AddListener<Project::APITester::PlayForceScatterPrizeSignal>(*this,
                                                                     [this](bool on) { forceScatterPrize = on; });
    hub.AddListener<Project::APITester::PlayDefaultBigSymbolSpinsSignal>(*this,
                                                                         [this](bool on) { forceBigSymbolWins = on; });
    hub.AddListener<Project::APITester::PlayDefaultExpandingWildSpinsSignal>(
        *this, [this](bool on) { forceExpandingWildWins = on; });
}

// --- requests

void SpinClient::RequestSpin(int gameId) {
    if (File().UsesAppSpinRequests()) {
        AskApp(gameId, SpinContent()); // the spin cycle waits on its own
        return;
    }
    // The wait is registered before the routine starts, because AskServer ends it through
    // SetSpinResultAPI, with or without a result.
    SignalManager::Get().RegisterWaitOnTask<Project::SDF::GetSpinResultSignal>();
    Runtime::StartRoutine(_requests, AskServer(gameId, ""));
}

void SpinClient::RequestSubGame(int gameId, const SpinResultPtr& result) {
    // The result must still hold a sub game. Its text is written out before pop_front removes it,
    // and the next call then takes the one after it.
    auto content = result->sub_games.front().View().Write();
    result->sub_games.pop_front();
    // Here the wait is registered for the app's answer too; RequestSpin does that only for a spin
    // server.
    SignalManager::Get().RegisterWaitOnTask<Project::SDF::GetSpinResultSignal>();
    if (File().UsesAppSpinRequests())
        AskApp(gameId, content);
    else
        Runtime::StartRoutine(_requests, AskServer(gameId, content));
}

void SpinClient::AskApp(int gameId, const std::string& content) {
    auto& file = File();
    // The app gets the same object back for each request, so these five fields are all set anew,
    // even to an empty game state. Otherwise values of the former request would go out again.
    auto request = file.GetSpinRequestData();
    request->gameId = gameId;
    request->betAmount = betAmount;
    request->sdfFileName = file.sdfFileName;
    request->gameState = file.LastGameState() ? file.LastGameState()->Write() : "";
    request->content = content;
    if (auto action = file.GetSpinRequestAction()) action(*request);
}

std::string SpinClient::SpinContent() const {
    auto content = Json::Object();
    // At most one instruction goes out, in the same order of precedence as in GetPath. With
    // forceScatterPrize on and a bet of 250 the text is
    // {"force":{"type":"scatter_prize"},"total_bet":250}. testSpinName counts only while no switch
    // is on.
    if (forceScatterPrize) {
        auto force = Json::Object();
        force.Set("type", ToJson(ForcedSpinType::SCATTER_PRIZE));
        content.Set("force", force);
    } else if (auto name = forceBigSymbolWins       ? "tspin2"
                           : forceExpandingWildWins ? "expanding_test"
                                                    : testSpinName;
               !name.empty()) {
        content.Set("test_spin_name", Json::Of(name));
    }
    content.Set("total_bet", Json::Of(betAmount));
    return content.View().Write();
}

// --- a spin server

// Asks again until an answer comes or the time is over. A sub game's content, or "" for a spin.
Routine SpinClient::AskServer(int gameId, std::string subGame) {
    SpinResultPtr result;
    for (double started = Time::Now(); !result;) {
        // Each attempt gets only the time that is left: with a limit of 15, a first attempt that
        // fails after 4 seconds and the pause of 0.25 leave 10.75 for the second.
        double rest = started + spinResultMaxConnectionTime - Time::Now();
        if (rest <= 0) break;
        try {
            auto text = co_await Send(subGame, rest);
            // An answer after the limit is dropped. An empty one in time counts as a failed
            // attempt and is asked for again.
            if (Time::Now() - started > spinResultMaxConnectionTime) break;
            if (!text.empty()) {
                Log::Info("SES - SPIN RESULT{}", text);
                result = SDF::SpinResult::Read(text);
                Log::Info("Game result count {}", result->game_results.size());
                spinResultText = std::move(text);
            }
        } catch (const JsonError& error) {
            Log::Error("The spin server's answer cannot be read: {}", error.what());
            break;
        } catch (const AsyncError& error) {
            Log::Warning("{}", error.what());
            if (error.kind == AsyncError::Kind::Broken) break;
        }
        if (result) break;
        Log::Warning("Couldn't connect retrying spin request");
        // The pause stands after the handlers because C++ allows no co_await inside a catch block.
        co_await Seconds(RetryPause);
    }
    SignalManager::Get().SetSpinResultAPI(gameId, result); // none ends the wait too
    if (result)
        File().SetLastGameState(result->game_state);
    else
        SignalHub::Global().Dispatch<Project::API::SpinTimedOutSignal>();
}

Async<std::string> SpinClient::Send(const std::string& subGame, double timeout) {
    // Send is no coroutine itself, so RequireSafeAddress throws at the call, inside AskServer's
    // try. A sub game goes by POST even to a GET server, with its content as the body.
    auto server = File().GetServerProperties();
    RequireSafeAddress(server.serverPath);
    if (subGame.empty() && server.httpType == SDF::HTTPType::GET)
        return Http::Get(_requests, server.serverPath + GetPath() + Parameters(), {timeout, {}});
    auto parameters = Parameters(server.evaluateSubGames ? "&evaluateSubGames=True" : "&evaluateSubGames=False");
    return Http::Post(_requests, server.serverPath + server.request + "?" + parameters,
                      subGame.empty() ? SpinContent() : subGame, {timeout, {{"Content-Type", "application/json"}}});
}

std::string SpinClient::GetPath() const {
    // Each variant ends in "?" or "&" so that betSize can follow, and the whole ends in "&" for
    // Parameters. A plain spin at 250 gives "spin?betSize=250&".
    std::string path = "spin?";
    if (forceScatterPrize)
        path = "forceScatterPrize?";
    else if (forceBigSymbolWins)
        path = "playPresetTestRound?testSpinName=tspin2&";
    else if (forceExpandingWildWins)
        path = "playPresetTestRound?testSpinName=expanding_test&";
    else if (!testSpinName.empty())
        path = "playPresetTestRound?testSpinName=" + Http::Escape(testSpinName) + "&";
    return path + "betSize=" + std::to_string(betAmount) + "&";
}

// The machine, who asks, and the state that the server gave last.
std::string SpinClient::Parameters(std::string_view more) const {
    auto& file = File();
    auto server = file.GetServerProperties();
    auto state = file.LastGameState() ? file.LastGameState()->Write() : "";
    // With gamePath "sdfPath=sample_games/" and the file "abc" this starts with
    // "sdfPath=sample_games/abc.json&". The token is a whole parameter and goes in unescaped; a
    // text in more has to bring its own "&".
    return fmt::format("{}{}&{}{}&gameState={}", server.gamePath, Http::Escape(file.sdfFileName + ".json"),
                       server.spinToken, more, Http::Escape(state));
}

Routine SpinClient::UpdateGameState() {
    try {
        auto server = File().GetServerProperties();
        RequireSafeAddress(server.serverPath);
        auto state = co_await Http::Get(_requests, server.serverPath + "updateState?" + Parameters());
        SignalHub::Global().Dispatch<Project::SDF::SetGameStateSignal>(state);
    } catch (const AsyncError& error) {
        Log::Warning("OnUpdateRequest {}", error.what());
    }
}

void SpinClient::OnSetSpinMode(const std::string& mode) {
    auto root = File().root;
    if (!root) return;
    // The definition gives milliseconds: 8000 becomes 8 seconds. An unknown mode, or one without a
    // value, leaves the limit as it was, even if an earlier mode set it.
    auto found = root->game_modes.find(mode);
    if (found != root->game_modes.end() && found->second.spinresult_max_connection_time)
        spinResultMaxConnectionTime = *found->second.spinresult_max_connection_time / 1000.0;
}

// --- recovery

void SpinClient::OnRecover(int gameId, const RecoveryData& data,
                           const OrderedMap<std::string, std::string>& additionalData,
                           const std::function<void(bool)>& answer) {
    auto result = RecoverSpin(data);
    if (result) {
        result->additionalData = additionalData;
        // There is a last text here, because RecoverSpin gives no result for an empty list.
        spinResultText = data.recoveryRawData.back();
        File().SetLastGameState(result->game_state);
        // Open free spins are announced from the last tracker to the first, before
        // RecoverSpinResult hands over the round.
        auto& open = result->GetBonusTrackers();
        for (auto tracker = open.rbegin(); tracker != open.rend(); ++tracker)
            if ((*tracker)->bonusPrize->game_type == "freespins")
                SignalHub::Global().Dispatch<Project::UI::RecoverFreeSpinsSignal>(*tracker);
        SignalManager::Get().RecoverSpinResult(gameId, result);
    }
    // The caller is answered in both cases. After a failed recovery nothing in this component has
    // changed.
    answer(result != nullptr);
}

}
