// The board of a pick'em mode: its locations by name, their animations, and the counters of sets. PickemMatchManager
// says what it reveals.
#pragma once

#include "engine/core/definition/BonusGameDefinitions.h"
#include "engine/hud/pickem/PickemMatchButton.h"
#include "engine/hud/pickem/PickemMatchGameOverlayElements.h"
#include "engine/hud/pickem/PickemSetCounter.h"

#include <deque>

namespace KVR::SlotEngine::Client {

class SymbolPoolManager;

class PickemMatchGameMidgroundElementsBase : public Component {
public:
    using SetTable = OrderedMap<std::string, SDF::PickemSet>;

    void Init(SymbolPoolManager* pool);
    int GetPrizeLocationCount() const { return int(pickemMatchButtons.size()); }
    void SetAllPrizesClickable(bool on);
    void ResetSetCounters(const SetTable& sets);
    void IncrementSetCounter(const std::string& setName);

    // The steps of a game. Times are milliseconds.
    void StartPickem(const SetTable& sets); // the covers appear, and can then be tapped
    Routine ShowPickedPrize(std::string location, std::string prizeName, bool winning, int fade, bool inParallel);
    Routine PlayWinAnimations();
    Routine ShowMissedPrizes(std::map<std::string, std::string> locationToPrizeName, int fade);

protected:
    void Awake() override;
    void OnDisable() override;

    virtual void TakeLocations() = 0; // its mode is entered
    virtual void FitPrize(PickemMatchButton&, bool /*isMissed*/) {}
    virtual void ShowMissedWithoutPrize(PickemMatchButton& location) { location.ShowMissedPickState(); }
    void AddLocation(PickemMatchButton& location);

    std::map<std::string, Ref<PickemMatchButton>> pickemMatchButtons;
    Ref<SymbolPoolManager> symbolPoolManager;
    std::string spinMode = "main", previousMode = "main";

private:
    struct PickemAnimation {
        Ref<PickemMatchButton> pickemMatchButton;
        Ref<Skeleton> skeletonAnimation;
    };

    void OnSetSpinMode(const std::string& mode);
    PickemMatchButton* Find(const std::string& location) const;
    Routine Appear();
    Routine DrawIdleAnimations();
    Routine PlayIdleAnimation(PickemAnimation animation);
    Routine EndIdleAnimation(PickemAnimation animation);
    void PlayPickedAnimation(PickemMatchButton& location);

    PickemMatchButton::Prefabs prizePrefabs, missedPrizePrefabs; // for every location
    bool loopingAnimation = false;                               // "Idle" never rests
    int animationChance = 10;                                    // otherwise one in so many starts each second
    bool allowConcurrentAnimations = true;
    FadeStyle fadeStyle = FadeStyle::FADE_PRIZE_IN;
    Ref<PickemMatchGameOverlayElements> valueLabels; // if they are to label the locations themselves

    std::vector<Ref<PickemSetCounter>> setCounters;
    std::deque<PickemAnimation> unpickedAnimations;
    std::vector<PickemAnimation> pickedAnimations;
    RoutineHandle _start; // and the idle draws after it
    bool animationPlaying = false;
};

// Its locations are its children.
class PickemMatchGameMidgroundElements : public PickemMatchGameMidgroundElementsBase {
protected:
    void TakeLocations() override;
};

}
