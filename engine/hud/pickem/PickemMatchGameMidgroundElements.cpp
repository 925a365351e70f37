/*
 * Runs the board of a pick'em game: it collects the locations when its mode begins, lets their
 * covers appear, plays idle animations on them and reveals picked and missed prizes. A cover with
 * an appearing animation is listed in unpickedAnimations until it is picked or the wins are
 * played; skeletons of revealed prizes go to pickedAnimations, from which the winning ones are
 * chosen. Whether a skeleton is enabled tells the routines if its animation is still running, so
 * playing one and resetting it must stay paired.
 */
#include "engine/hud/pickem/PickemMatchGameMidgroundElements.h"

#include "engine/core/ModeData.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/reels/Reel.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

using Board = PickemMatchGameMidgroundElementsBase;

EXPOSE(PickemMatchGameMidgroundElementsBase, Component, prizePrefabs, missedPrizePrefabs, loopingAnimation,
       animationChance, allowConcurrentAnimations, fadeStyle, valueLabels)
OPTIONAL_REFERENCES(PickemMatchGameMidgroundElementsBase, valueLabels)
EXPOSE(PickemMatchGameMidgroundElements, PickemMatchGameMidgroundElementsBase)

namespace {

constexpr double IdleDrawSeconds = 1;
constexpr std::string_view Appearing = "Appearing", Idle = "Idle", Picked = "Picked", Winning = "Winning";

Skeleton* SkeletonOf(const SceneObject* object) {
    return object ? object->GetInChildren<Skeleton>(true) : nullptr;
}

// How long it takes; none when the skeleton lacks it.
std::optional<float> PlayAnimationTrack(const Ref<Skeleton>& skeleton, std::string_view name, bool loop = false) {
    if (!skeleton || !skeleton->Data() || !skeleton->Data()->Find(name)) return {};
    float seconds = skeleton->Play(0, name, loop).Duration();
    skeleton->Advance(0);
    skeleton->SetEnabled(true);
    return seconds;
}

// Ends by disabling the skeleton, which is the sign that EndIdleAnimation waits for and that lets
// DrawIdleAnimations draw the cover again.
void ResetAnimation(const Ref<Skeleton>& skeleton) {
    if (!skeleton) return;
    skeleton->ClearAll();
    skeleton->SetToSetupPose();
    skeleton->Advance(0);
    skeleton->SetEnabled(false);
}

}

void Board::Awake() {
    for (auto* counter : Object().GetAllInChildren<PickemSetCounter>(true))
        setCounters.push_back(counter);
    auto& game = GameHubOf(*this);
    // Registers only when the manager reports that it is initialized.
    game.AddListener<Project::PickemMatch::PickemMatchManagerInitializedSignal>(*this, [this, &game] {
        game.Dispatch<Project::PickemMatch::RegisterMidgroundElementsSignal>(ModeData::Of(*this), *this);
    });
    game.AddListener<Project::SpinModeManager::SetSpinModeSignal>(*this, &Board::OnSetSpinMode);
}

void Board::Init(SymbolPoolManager* pool) {
    symbolPoolManager = pool;
}

void Board::OnDisable() {
    StopRoutines();
    unpickedAnimations.clear();
    pickedAnimations.clear();
    // A stopped PlayIdleAnimation never reaches the line that clears this, and the drawing in turn
    // would then find no free moment again.
    animationPlaying = false;
}

void Board::OnSetSpinMode(const std::string& mode) {
    previousMode = std::exchange(spinMode, mode);
    auto* own = Object().GetInParents<ModeData>();
    if (!own) return;
    // Entering the board's own mode collects its locations, and leaving it for another hides the
    // whole mode object. Changes between two other modes do nothing.
    if (mode == own->mode)
        TakeLocations();
    else if (previousMode == own->mode) // a next level that is shown as a popup would leave it lying there
        own->Object().SetActive(false);
}

void PickemMatchGameMidgroundElements::TakeLocations() {
    for (auto* child : Object().Children())
        if (auto* location = child->Get<PickemMatchButton>()) AddLocation(*location);
}

void Board::AddLocation(PickemMatchButton& location) {
    location.MergePrizes(prizePrefabs, missedPrizePrefabs);
    // The object's name is the key, so taking the same locations again on the next entry replaces
    // the entries instead of adding to them.
    pickemMatchButtons[location.Object().Name()] = &location;
    if (valueLabels) valueLabels->AddLocation(location.Object());
}

PickemMatchButton* Board::Find(const std::string& location) const {
    auto found = pickemMatchButtons.find(location);
    return found == pickemMatchButtons.end() ? nullptr : found->second.Get();
}

void Board::SetAllPrizesClickable(bool on) {
    for (auto& [name, location] : pickemMatchButtons)
        if (location) location->SetButtonClickable(on);
}

// --- sets

void Board::ResetSetCounters(const SetTable& sets) {
    // Without sets no counter can get its size, so one error stands for all of them and the
    // counters keep their state.
    if (sets.empty() && !setCounters.empty())
        return Log::Error("Pickem game contains set counters, but no sets are defined in the SDF");
    for (auto& counter : setCounters) {
        if (auto set = sets.find(counter->setName); set != sets.end())
            counter->Reset(set->second.count);
        else
            Log::Error("Pickem game has a set counter for set {}, which is not defined in the SDF", counter->setName);
    }
}

void Board::IncrementSetCounter(const std::string& setName) {
    for (auto& counter : setCounters)
        if (counter->setName == setName) counter->Increment();
}

// --- closed locations

void Board::StartPickem(const SetTable& sets) {
    ResetSetCounters(sets);
    pickedAnimations.clear();
    unpickedAnimations.clear();
    // The routine of the last round may still be drawing idle animations from the lists that were
    // just emptied.
    _start.Stop();
    _start = StartRoutine(Appear());
}

Routine Board::Appear() {
    float longest = 0;
    for (auto& [name, location] : pickemMatchButtons) {
        Ref<Skeleton> cover = SkeletonOf(location->beforePick.Get());
        auto seconds = PlayAnimationTrack(cover, Appearing);
        // A cover without this animation is not listed, so it gets no idle animation either, but
        // it can still be picked.
        if (!seconds) continue;
        unpickedAnimations.push_back({location, cover});
        longest = std::max(longest, *seconds);
    }
    // All covers appear at once, so the slowest decides when taps are allowed: 0.8 and 1.2 seconds
    // make 1.2.
    co_await Seconds(longest);
    SetAllPrizesClickable(true);
    for (auto& [location, cover] : unpickedAnimations) {
        ResetAnimation(cover);
        PlayAnimationTrack(cover, Idle, loopingAnimation);
        cover->SetEnabled(loopingAnimation); // otherwise it holds the first pose
    }
    if (!loopingAnimation) co_await DrawIdleAnimations();
}

Routine Board::DrawIdleAnimations() {
    auto draw = [this](const PickemAnimation& animation) {
        // One chance in animationChance: 5 draws a cover about every fifth time, and 1 or less
        // draws it each time. An enabled skeleton is still playing and is passed over.
        bool isDrawn = Random::Shared().Whole(1, std::max(animationChance, 1)) == 1;
        if (isDrawn && !animation.skeletonAnimation->IsEnabled()) StartRoutine(PlayIdleAnimation(animation));
    };
    for (;;) {
        co_await Seconds(IdleDrawSeconds);
        if (allowConcurrentAnimations) {
            std::for_each(unpickedAnimations.begin(), unpickedAnimations.end(), draw);
            continue;
        }
        // In turn, until one of them is drawn.
        auto tries = unpickedAnimations.size() * std::size_t(std::clamp(animationChance, 1, 100));
        // Four covers and a chance of 5 allow up to 20 tries. An empty list allows none, which
        // also keeps the rotation from stepping past its end.
        for (; tries > 0 && !animationPlaying; --tries) {
            // Moves the front cover to the back and draws that one: A, B, C becomes B, C, A and A
            // is tried. The next round goes on with B, so no cover is preferred.
            std::rotate(unpickedAnimations.begin(), unpickedAnimations.begin() + 1, unpickedAnimations.end());
            draw(unpickedAnimations.back());
        }
    }
}

// Takes the animation by value, since its entry can leave the list while this waits.
Routine Board::PlayIdleAnimation(PickemAnimation animation) {
    auto seconds = PlayAnimationTrack(animation.skeletonAnimation, Idle);
    if (!seconds) co_return;
    animationPlaying = true;
    co_await Seconds(*seconds);
    ResetAnimation(animation.skeletonAnimation);
    animationPlaying = false;
}

Routine Board::EndIdleAnimation(PickemAnimation animation) {
    auto& cover = animation.skeletonAnimation;
    // A looping animation would never end by itself, so it is cut off. A single one is allowed to
    // finish, and the loop below waits until its reset disables the skeleton or the cover is gone
    // or inactive.
    if (loopingAnimation) ResetAnimation(cover);
    while (cover && cover->IsActiveAndEnabled())
        co_await NextFrame();
}

// --- reveals

Routine Board::ShowPickedPrize(std::string name, std::string prizeName, bool winning, int fade, bool inParallel) {
    Ref<PickemMatchButton> location = Find(name);
    if (!location) co_return;
    location->winningPrize = winning;
    auto idle = std::find_if(unpickedAnimations.begin(), unpickedAnimations.end(),
                             [&](auto& animation) { return animation.pickemMatchButton == location; });
    if (idle != unpickedAnimations.end()) {
        auto animation = *idle;
        // Removed before the wait, so that no new idle animation is drawn on this cover; the copy
        // above is needed because the erased entry is gone.
        unpickedAnimations.erase(idle);
        co_await EndIdleAnimation(animation);
    }
    location->SetPrize(prizeName);
    FitPrize(*location, false);
    auto fading = location->StartRoutine(location->FadePickedPrize(fadeStyle, fade));
    // In parallel the picked animation starts while the fade is still running; otherwise it starts
    // after it.
    if (!inParallel && fading.IsRunning()) co_await fading.Done();
    PlayPickedAnimation(*location);
}

void Board::PlayPickedAnimation(PickemMatchButton& location) {
    for (auto* part : {location.afterPick.Get(), location.Prize()}) {
        Ref<Skeleton> skeleton = SkeletonOf(part);
        if (!skeleton) continue;
        PlayAnimationTrack(skeleton, Picked);
        // Listed even if it has no picked animation, because it may still have a winning one.
        pickedAnimations.push_back({&location, skeleton});
    }
}

Routine Board::PlayWinAnimations() {
    // Ends the appearing and the idle draws, so that nothing new starts on the covers during the
    // waits below.
    _start.Stop();
    // Taken out of the member first, since other routines could change that list while this one
    // waits between its entries.
    auto closed = std::exchange(unpickedAnimations, {});
    for (auto& animation : closed)
        co_await EndIdleAnimation(animation);
    for (auto& [location, skeleton] : pickedAnimations)
        if (location->winningPrize) PlayAnimationTrack(skeleton, Winning);
}

Routine Board::ShowMissedPrizes(std::map<std::string, std::string> locationToPrizeName, int fade) {
    for (auto& [name, prizeName] : locationToPrizeName) {
        auto* location = Find(name);
        // Locations that already show a prize, such as the picked ones, keep it.
        if (!location || location->IsPrizeActive()) continue;
        if (!location->SetMissedPrize(prizeName)) {
            ShowMissedWithoutPrize(*location);
            continue;
        }
        FitPrize(*location, true);
        location->StartRoutine(location->FadeMissedPrize(fadeStyle, fade));
    }
    // The fades run side by side, so a single wait covers them all: 500 milliseconds make half a
    // second for any number of locations.
    if (fade > 0) co_await Seconds(fade / 1000.0);
}

}
