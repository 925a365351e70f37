// The hourly bonus in the bottom bar: its countdown or its button, and how far its cycle of five has come.
#pragma once

#include "app/ui/widgets/BaseTimer.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

class HourlyBonusIndicatorView : public Component {
public:
    void toggleNormalIndicator(bool lit);
    void toggleMiniCardIndicator(bool lit);

private:
    Ref<SceneObject> indicatorLight, IndicatorMiniCard, IndicatorMiniCardLight;
};

// Blinks while it is shown.
class HourlyBonusOfflineIndicatorDot : public Component {
    void OnEnable() override;
    void Update() override;

    float blinkSpeed = 6;
    float _target = 1;
};

// Its children are the dots, which come one by one.
class HourlyBonusOfflineIndicator : public Component {
    void OnEnable() override;
    void OnDisable() override { EndOwned(); }

    float timeBetweenDotFade = 0.5f;
};

class HourlyBonusTimer : public BaseTimer {
public:
    void RestartTheTimer(int64_t seconds, std::function<void()> onFinished); // and shows it

private:
    Ref<Text> _text;
};

class HourlyBonusUI : public Component {
public:
    static constexpr int NUM_OF_INDICATORS = 5; // the last one is the scratch card

    void toggleToStateOffline(bool isPrize);
    void toggleToStateIdleWithTimer(bool isPrize);
    void toggleToStateIdleWithCoinCollect() { Show(false, true); }
    void toggleToStateIdleWithPrizeCollect() { Show(true, true); }
    void toggleIndicators(int litUpTo);
    void toggleCollectButtonInteractable(bool enabled) { collectButton->SetInteractable(enabled); }
    Vec3 showPrizeAmountFrame(int64_t amount); // where it stands
    void removePrizeAmountFrame() { prizeAmountFrame->SetActive(false); }

private:
    void Show(bool isPrize, bool canCollect);

    std::vector<Ref<HourlyBonusIndicatorView>> hourlyBonusIndicators;
    Ref<SceneObject> timer, offlineIndicator, progressBar, BaseCollectButton, prizeAmountFrame;
    Ref<SceneObject> coin, cat; // the pictures of the two prizes; they rest at their parent's middle
    Ref<Button> collectButton;
    Ref<Text> prizeAmountText;
};

}
