// One location of a pick'em board, named by its number: a cover that can be tapped, and the prize that lies below it.
#pragma once

#include "engine/core/definition/SymbolData.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/input/PointerEvent.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

// The prize fades in over the cover, or the cover fades away over the prize.
NAMED_ENUM(FadeStyle, FADE_PRIZE_IN, FADE_COVER_OUT)

class PickemMatchButton : public Component, public PressHandler {
public:
    using Prefabs = std::vector<Ref<SceneObject>>;

    void SetButtonClickable(bool on);
    void MergePrizes(const Prefabs& prizes, const Prefabs& missedPrizes); // those whose names it lacks
    // By the name of a template, in any case. False when there is none.
    bool SetPrize(std::string_view name) { return ShowPrize(prizePrefabs, name); }
    bool SetMissedPrize(std::string_view name) { return ShowPrize(missedPrizePrefabs, name); }
    SceneObject* Prize() const { return prize.Get(); }
    bool IsPrizeActive() const { return prize && prize->IsActiveInHierarchy(); }

    Routine FadePickedPrize(FadeStyle style, int milliseconds);
    Routine FadeMissedPrize(FadeStyle style, int milliseconds);
    void ShowMissedPickState() { ShowState(missedPick); }
    void Cover(); // as it is before a game

    void OnPointerClick(const PointerEvent&) override;

    Ref<SceneObject> beforePick, afterPick, missedPick; // any may be absent, or the same as another
    SDF::ScaleStyle scaleStyle = SDF::ScaleStyle::UNIFORM;
    bool winningPrize = false;

protected:
    void OnEnable() override { Cover(); }
    void OnDisable() override;

private:
    bool ShowPrize(const Prefabs& prefabs, std::string_view name);
    void ShowState(const Ref<SceneObject>& state);
    Routine Fade(FadeStyle style, int milliseconds);

    Prefabs prizePrefabs, missedPrizePrefabs;
    Ref<SceneObject> prize;
    std::vector<std::pair<Ref<Skeleton>, std::string>> _startingAnimations; // of the states
};

}
