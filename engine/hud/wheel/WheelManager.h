// Plays a wheel game back: one round for each prize that the server names, with the running total in between. The spin
// waits meanwhile.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/signals/Types.h"
#include "engine/hud/wheel/Wheel.h"

namespace KVR::SlotEngine::Client {

class WheelManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;

protected:
    void Awake() override;

private:
    void OnSetWheel(Wheel& announced);
    void OnGameResult(const GameResultPtr& result, std::optional<int64_t> lineBet);
    void OnDisplayWins();
    void OnCleanUp();
    void TakeTimes();

    Routine PlayRounds();
    Routine WaitForStart(float seconds); // or for the player
    Routine PlayRound();
    Routine WaitWhile(WheelState state);
    Routine CountUpPrize();
    Routine ShowTotal();

    // Milliseconds, for definitions that name none.
    int spinStartDelay = 1000;
    int spinMinDuration = 6000, spinMaxDuration = 2000;
    int durationAfterCoinCount = 2000;

    std::shared_ptr<SDF::Root> _definition;
    TurboSpeed turboSpeed;
    RoutineHandle wheelCoroutine;
    Ref<Wheel> wheel;
    GameResultPtr gameResult;
    std::size_t currentPrize = 0;
    int rounds = 0; // that are left
    int64_t prevCoinsWon = 0;
    int64_t multiplier = 1;
    double _bonusAnimationEndTime = 0;
    bool _isSpinRequested = false;
    bool _isCounting = false;
};

}
