// An amount that rises where a duck swims.
#pragma once

#include "app/features/duckshooter/DuckShooterEvents.h"
#include "app/features/duckshooter/DuckShooterSettings.h"
#include "runtime/text/Text.h"

namespace App {

class PrizeTextController : public Component {
public:
    void SetPrizeAmount(double amount);
    void MoveTextUp(float targetHeight, const TextSettings& settings);
    void MultiplyReward(double multiplier);

protected:
    virtual void SetPrizeState() = 0; // it has risen

    float EndVerticalPosition = 0;

private:
    static void SendOnMultipliedMessage();

    Ref<Text> _prizeTMPText;
    double _prizeAmount = 0;
};

// A prize that is won. When the picks are over it hands itself over: at once, or when it has been multiplied.
class RewardTextController : public PrizeTextController {
public:
    void SubscribeOnRewardEvents();
    void SubscribeOnMultiplierEvents();

private:
    void SetPrizeState() override;
    void MoveMultiplayers();
    void StartMultiplyReward(const GlobalMultiplierEvens::InitMultiplierValue& multiplier);
    void InvokeAwardIncome();
};

class MissedTextController : public PrizeTextController {
    void SetPrizeState() override;
};

}
