// The gold rush's board, as its controller drives it. Who implements it is an Owner.
#pragma once

#include "app/net/models/MissionResponses.h"
#include "runtime/core/Clock.h"
#include "runtime/streams/Command.h"

namespace App {

class DailyRushPopup;

class IGoldRushView {
public:
    virtual ~IGoldRushView() = default;

    virtual float DynamiteFlyDuration() const = 0; // seconds
    virtual void Init(const DailyAndGoldRushData& data) = 0;
    virtual void SetTimerText(std::chrono::milliseconds left) = 0;
    virtual void ShowDynamites(Vec3 origin, std::function<void()> onComplete) = 0;
    // Progress is 0 to 1. The server has paid the checkpoints up to there; their coins wait for the miner.
    virtual void ExpectCoinsUpTo(float progress) = 0;
    virtual void AnimateProgress(float progress, std::function<void()> onComplete) = 0;

    Command<> OnDestroyed;
    Ref<App::DailyRushPopup> DailyRushPopup; // which holds it
};

}
