// One slot machine, played against a game server through the engine's door, in the order that the app keeps: sign in,
// take a seat, load, and for each spin bet, ask, show and pay.
#pragma once

#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Routine.h"
#include "runtime/net/ServerClient.h"

class MachineVisit : public Runtime::Owner {
public:
    MachineVisit(std::string host, int port, std::string device, int64_t machine);
    ~MachineVisit();

    void Spin(); // as a tap on the machine's button does

    bool IsLoaded() const { return _isLoaded; }
    bool IsSpinning() const { return _isSpinning; } // until the last game's wins are known
    int64_t Coins() const { return _coins; }        // with held wins once they are collected
    const KVR::SlotEngine::Client::SpinResultPtr& Result() const { return _result; } // of the latest spin

private:
    void OnMessage(std::string_view command, Runtime::JsonView answer);
    void Load(Runtime::JsonView room);
    Runtime::Routine HoldWhileCelebrating();
    void ConfigureMachine(Runtime::JsonView bets);
    bool PlaceBet(int64_t bet);
    void ShowResult(Runtime::JsonView answer);
    void OnAllGamesComplete();
    void CollectBonus();
    void LevelUp(Runtime::JsonView news);
    void ShowCoins() { _engine->UpdateCoinBalance(_coins, true); }

    const int64_t _machine;
    std::string _name; // of the machine
    Runtime::Ref<KVR::SlotEngine::Client::SlotEngineAPI> _engine;
    KVR::SlotEngine::Client::SpinResultPtr _result;
    KVR::SlotEngine::Client::WinTypes _winType{};
    int64_t _coins = 0, _heldCoins = 0;
    bool _isLoaded = false, _isSpinning = false;
    Runtime::ServerClient _client;
};
