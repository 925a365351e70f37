// The session at a machine, and the app's only bridge to the slot engine. It takes a seat in the machine's room, has
// the engine build the machine, carries bets to the server and results back, pays the wins, and holds the machine while
// something covers it. One lives in the lobby's scene.
//
// Whatever the server leaves unanswered ends after a while: with a popup, or in the lobby.
#pragma once

#include "app/machine/handlers/FeatureHandlers.h"
#include "app/machine/session/SpinEndModel.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/result/SpinResult.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Command.h"

namespace App {

class SlotEngineController : public Component {
public:
    using Collections = OrderedMap<SlotEngine::TextLocationId, SlotEngine::CollectionData>;
    struct BetChange {
        int64_t bet;
        int index;
    };
    struct FeatureState {
        SlotEngine::SDF::PrizeData prize;
        bool enable; // the bet qualifies for it
    };

    // --- what the session is at
    Property<bool> IsMachineLoaded;
    Property<bool> IsGamePlaying; // from the bet until the last game of its round
    Property<bool> IsReelSpinning;
    Property<bool> IsAutoSpin;
    Property<bool> IsEndlessFreeSpins;
    Property<bool> IsRecoveryData;    // the seat came with an unfinished round; until the next end of a spin
    Property<bool> IsReadyToCollect;  // a win is held until the player collects it
    Property<int64_t> BonusWinAmount; // that win
    Property<std::shared_ptr<const Collections>> CollectionDictionary; // none before the machine has told

    App::FreeSpinsHandler FreeSpinsHandler;
    App::RespinHandler RespinHandler;
    App::WheelHandler WheelHandler;
    App::PickemHandler PickemHandler;
    App::JackpotsHandler JackpotsHandler;
    App::ChoicesHandler ChoicesHandler;

    SlotEngine::SlotEngineAPI& SlotEngineAPI() const;
    bool UIVisible() const; // the machine is shown, with its overlay
    bool IsWinAnimating() const;
    bool SpinUntilFeature() const { return _spinUntilFeature; }
    const std::string& MachineToLoad() const { return machineToLoad; }
    int GameId() const { return gameId; }
    int64_t GetSelectedBetValue() const { return _selectedBetValue; }

    // --- what happens in it
    Command<SpinEndModel> OnSpinEnd;
    Command<std::shared_ptr<SlotEngine::SDF::SpinResult>> OnSpinEndResult;
    Command<std::shared_ptr<SlotEngine::SDF::GameResult>> OnSingleGameCompleted;
    Command<std::string> OnEnterFreeSpins, OnExitFreeSpins, OnRetriggerFreeSpins; // the mode
    Command<std::string> OnGameWillStart;                                         // the type of bonus
    Command<> DisableStoreButtonForCrmPopupsCommand;                              // an offer of coins is on its way
    Subject<BetChange> OnBetChanged;
    Subject<FeatureState> OnFeatureStateChange;

    // --- holding the machine. Each call wants its opposite; a change of the game state forgets them all.
    void PauseSpin(bool pause);
    void EnableMachineUI(bool enable);
    void BlockWinAnimations(bool block);

private:
    Ref<SlotEngine::SlotEngineAPI> EngineAPI;
    std::string machineToLoad;
    int gameId = 0;
    int64_t _selectedBetValue = 0;
    int _pauseSpinCount = 0, _disableMachineUiCount = 0;
    bool _spinUntilFeature = false;
};

}
