/*
 * Plays one slot machine by carrying messages between a game server and the engine. Each answer
 * leads to the next step: a connection to the login, the login to the requests for texts, profile
 * and seat, and the seat to Load, which sets the engine's callbacks before it loads the machine. A
 * spin takes its bet in PlaceBet, is requested with SES_SPIN, returns through ShowResult and is
 * settled in OnAllGamesComplete. The balance in _coins is set by the profile, lowered by bets and
 * raised by wins and new levels.
 */
#include "game/MachineVisit.h"

#include "engine/core/api/Engine.h"
#include "runtime/core/Log.h"
#include "runtime/data/Json.h"
#include "runtime/templates/Template.h"

using namespace Runtime;
using namespace KVR::SlotEngine::Client;

namespace {

std::vector<int64_t> ReadBets(JsonView list) {
    std::vector<int64_t> bets;
    for (std::size_t i = 0; i < list.Count(); ++i)
        bets.push_back(list[i].Integer());
    return bets;
}

}

MachineVisit::MachineVisit(std::string host, int port, std::string device, int64_t machine) : _machine(machine) {
    _engine = Instantiate(*Assets::LoadNow<Template>("Engine")).Get<SlotEngineAPI>();
    _client.OnConnection().Subscribe(*this, [this, device](bool connected) {
        if (connected) return _client.Login("Lumaveil", KeyValueObject().Put("device_id", device));
        Log::Error("There is no game server.");
    });
    _client.OnLogin().Subscribe(*this, [this](int64_t) {
        // The seat is asked for last: when the answers come in the same order, texts and balance
        // are there before the machine loads.
        _client.Send("GET_LOCALIZATION", KeyValueObject().Put("language_code", "en"));
        _client.Send("GET_USER_PROFILE");
        _client.Send("JOIN_ROOM", KeyValueObject().Put("slotId", _machine));
    });
    _client.OnLost().Subscribe(*this, [](const std::string& why) { Log::Error("The game server is gone: {}", why); });
    _client.OnMessage().Subscribe(
        *this, [this](const ServerClient::Message& message) { OnMessage(message.command, message.parameters); });
    _client.Connect(std::move(host), port);
}

// Subscriptions and routines end before the engine's object, because their lambdas and
// HoldWhileCelebrating use _engine.
MachineVisit::~MachineVisit() {
    EndOwned();
    if (_engine) _engine->Object().DestroyNow();
}

void MachineVisit::OnMessage(std::string_view command, JsonView answer) {
    if (command == "GET_LOCALIZATION")
        _engine->SetLocalizationData(Culture::Invariant(), "en", std::string(answer["localization_data"].Text()));
    else if (command == "GET_USER_PROFILE")
        _coins = answer["cash"].Integer();
    else if (command == "JOIN_ROOM")
        Load(answer);
    else if (command == "SES_SPIN")
        ShowResult(answer);
    else if (command == "LVL_UP")
        LevelUp(answer);
}

// --- the machine comes

void MachineVisit::Load(JsonView room) {
    // The configuration is JSON kept as text inside the answer. It is parsed here only for the
    // name; the engine gets the raw text below.
    const Json definition = Json::Parse(room["slot_config"].Text());
    _name = definition["global_definitions"]["game_name"].Text();
    _engine->InitSdf(
        [this](const SDF::SpinRequestData& request) {
            _client.Send("SES_SPIN", KeyValueObject()
                                         .Put("bet", request.betAmount)
                                         .Put("slotMachine", _name)
                                         .Put("spinType", "Reg")
                                         .Put("slotId", _machine));
        },
        std::make_shared<SDF::SpinRequestData>());
    _engine->SetGameState(std::string(room["game_state"].Text()));
    // The callback runs later, when the answer that room looks into may be gone, so it keeps a
    // Json of its own. The engine waits for goOn, which therefore comes after the bets are set.
    _engine->configureMachineCallback = [this, bets = Json(room["m_info"])](const SlotEngineAPI::Callback& goOn) {
        ConfigureMachine(bets);
        goOn();
    };
    _engine->machineLoadedCallback = [this] {
        _engine->SetUseAPIVerification(true);
        _isLoaded = true;
    };
    // More than a check: a bet that passes is also taken from the balance.
    _engine->betVerificationCallback = [this](int64_t bet) { return PlaceBet(bet); };
    _engine->allGamesCompleteCallback = [this](auto&&...) { OnAllGamesComplete(); };
    _engine->OnCollectBonus.Subscribe(*this, [this] { CollectBonus(); });
    std::vector<std::string> settings;
    for (auto key : {"sample_global", "sample_theme", "sample_format"})
        settings.emplace_back(room["global_config"][key].Text());
    _engine->LoadMachine(_name, std::string(room["slot_config"].Text()), settings);
    StartRoutine(*this, HoldWhileCelebrating());
}

// No spin runs unseen below a great win.
Routine MachineVisit::HoldWhileCelebrating() {
    // isHeld is what the engine was last told, so pause and colliders are switched once when a
    // celebration begins and once when it ends, not in every frame.
    for (bool isHeld = false;; co_await NextFrame()) {
        if (_engine->IsWinAnimating() == isHeld) continue;
        isHeld = !isHeld;
        _engine->PauseSlot(isHeld);
        _engine->EnableButtonColliders(!isHeld);
    }
}

void MachineVisit::ConfigureMachine(JsonView room) {
    const auto bets = ReadBets(room["bets"]);
    const auto recommended = std::find(bets.begin(), bets.end(), room["recommendedBet"].Integer());
    // The engine wants a position, not an amount: with bets of 100, 200 and 500, a recommended 200
    // gives 1. An amount that is not in the list gives 0, the first bet.
    _engine->SetBetIndexAndBetSteps(recommended == bets.end() ? 0 : int(recommended - bets.begin()), bets);
    ShowCoins();
}

// --- a spin

void MachineVisit::Spin() {
    // PlaceBet comes second because it takes coins: a press during a running spin stops at the
    // first test and costs nothing.
    if (!_isSpinning && PlaceBet(_engine->GetSelectedBet().bet)) _engine->PressSpinButton([](bool) {});
}

bool MachineVisit::PlaceBet(int64_t bet) {
    if (_coins < bet) return false;
    // The bet leaves the balance before the result is requested, so the coins shown during the
    // spin are already without it.
    _coins -= bet;
    _isSpinning = true;
    ShowCoins();
    _engine->GetSpinResult(0);
    return true;
}

void MachineVisit::ShowResult(JsonView answer) {
    if (answer["error"].Exists()) return Log::Error("The server refused to spin: {}", answer["error"].Text());
    _result = SDF::SpinResult::Read(answer["rawSesData"].Text());
    _winType = WinTypes(answer["winType"].Integer());
    // A win that is ready to collect is held back: with 500 won, _heldCoins is 500 until
    // CollectBonus; any other result sets it to 0.
    _heldCoins = answer["ready_to_collect"].Bool() ? _result->total_coins_won : 0;
    _engine->SetSpinResult(0, _result, {});
}

void MachineVisit::OnAllGamesComplete() {
    _isSpinning = false;
    // Only a win that is not held is paid here; a held one is added in CollectBonus, so neither is
    // counted twice.
    if (_heldCoins == 0) {
        _coins += _result->total_coins_won;
        if (_result->total_coins_won > 0) ShowCoins();
    }
    // The engine is told the full win even when it is held. A result without a total bet counts as
    // 0.
    _engine->OnSpinEnd(_result->total_coins_won, _winType, _result->total_bet.value_or(0));
}

void MachineVisit::LevelUp(JsonView news) {
    // One message may bring several levels, and the coins of each are added.
    for (std::size_t i = 0; i < news["levels"].Count(); ++i)
        _coins += news["levels"][i]["coins"].Integer();
    _engine->UpdateNewBetSteps(ReadBets(news["updatedBets"]["bets"]), false);
    ShowCoins();
}

void MachineVisit::CollectBonus() {
    if (_heldCoins == 0) return;
    // The exchange empties _heldCoins as it pays, so a second signal returns above and the win is
    // paid and reported once.
    _coins += std::exchange(_heldCoins, 0);
    _client.Send("COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", _name));
    ShowCoins();
}
