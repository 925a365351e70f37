// They give each duck that is picked, or missed, the next of the game's amounts.
#pragma once

#include "app/features/duckshooter/PrizeTextControllers.h"
#include "app/net/models/MiniGameResponses.h"

#include <deque>

namespace App {

class BaseTextCreator : public Component {
public:
    // Replaces the settings as a whole; nothing of an earlier call is merged in.
    void SetTextSettings(const TextSettings& settings) { _textSettings = settings; }
    // Starts the queue over: amounts left from an earlier call are dropped, not added to. An empty
    // vector leaves nothing to show.
    void SetPrizesValues(const std::vector<double>& values) { _prizesValues.assign(values.begin(), values.end()); }

protected:
    void CreateReward(const Ref<BaseTargetController>& target);
    // Both hooks are pure, so each kind of creator has to decide where an amount goes and how its
    // text behaves.
    virtual void SendReward(double prize) = 0;
    virtual void OnTextCreated(PrizeTextController& text, BaseTargetController& target) = 0;

private:
    PrizeTextController& InstantiateTextController(BaseTargetController& target);
    void SetPrizeValue(PrizeTextController& text);
    static void SetSortingOrder(PrizeTextController& text, const BaseTargetController& target);
    void SetStartPosition(PrizeTextController& text, Vec3 target);

    TextSettings _textSettings;
    // A deque, so that amounts can leave at the front without moving the others.
    std::deque<double> _prizesValues; // that are still to be shown
};

class RewardTextCreator : public BaseTextCreator {
public:
    void SetMultiplierOption(bool isMultiplier) { _isMultiplier = isMultiplier; }

private:
    void Awake() override;
    void SendReward(double prize) override;
    void OnTextCreated(PrizeTextController& text, BaseTargetController&) override;
    void SetRewardEvents(RewardTextController& text);

    bool _isMultiplier = false;
};

class MissedTextCreator : public BaseTextCreator {
    void Awake() override;
    // The base class demands an override; the amount of a missed duck is shown but passed on to
    // nobody.
    void SendReward(double) override {}
    void OnTextCreated(PrizeTextController& text, BaseTargetController& target) override;
};

// Adds the creators that a game needs to its own object.
class PrizeTextInitiator : public Component {
public:
    // TemplateInitiator calls this after it has made the pick-up controller and before it
    // publishes the multiplier and the reward type.
    void InitText(const MiniGameData& data);
    void InitRewardText(const MiniGameData& data);
    void InitMissedText(const MiniGameData& data);

private:
    Asset<PrizeTextSettings> _textSettings;
};

}
