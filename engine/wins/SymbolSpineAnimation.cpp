/*
 * Plays skeleton animations on symbols in three ways: sets of winning symbols shown step by step,
 * one-shot plays that may hold the spin, and loops on a reel that share one clock. Animate starts
 * a track and raises the symbol, and PutToRest undoes this. Sets of references record which kind
 * of play a symbol belongs to. Routines that wait for an end look a symbol up there before
 * resetting it, so whoever takes a symbol over must remove it from the old set. StopSpineAnimation
 * ends all three kinds.
 */
#include "engine/wins/SymbolSpineAnimation.h"

#include "engine/core/api/Engine.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/Reel.h"
#include "engine/wins/FirstAnimation.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SymbolSpineAnimation, Component, animationDuration)

namespace {

using SortingData = SortingOrderManager::SortingData;

// Still in its setup pose, ready to play its first animation.
void PutToRest(SceneObject& symbol, MaskMode mask, SortingOrderManager::SortingOrderId band) {
    auto* skeleton = symbol.GetInChildren<Skeleton>(true);
    auto* first = FirstAnimation(skeleton);
    // Without a first animation the symbol is left as it is, mask and sorting included.
    if (!first) return;
    skeleton->SetMaskMode(mask);
    skeleton->ClearAll();
    skeleton->SetToSetupPose();
    skeleton->Play(0, first->name, true);
    // The animation is set up first and then held by disabling the skeleton; Animate enables it
    // again.
    skeleton->SetEnabled(false);
    SortingOrderManager::SetPreferentialSortingOrder(symbol, band);
}

}

void SymbolSpineAnimation::Awake() {
    signalHub = &GameHubOf(*this);
    SetEnabled(false);
    SignalHub::Global().AddListener<Project::UI::SetTurboSpeedSignal>(*this, &SymbolSpineAnimation::OnSetTurboSpeed);
}

void SymbolSpineAnimation::Initialize(const SlotDefinitionFile& sdf) {
    modeToSpineAnimationOptionsDict.Read(*sdf.root, [this](const SDF::SlotGameDefinition& mode) {
        // The setting is kept in the member, so a later mode that leaves it open gets the last
        // value read. It is in milliseconds until LoadOptions divides it, so 1500 becomes 1.5
        // seconds before turbo.
        if (auto& own = mode.win_celebration_options) Take(animationDuration, own->spine_animation_duration);
        return SpineAnimationOptions{float(animationDuration)};
    });
}

void SymbolSpineAnimation::LoadOptions() {
    if (auto* options = modeToSpineAnimationOptionsDict.Find(ShownMode()))
        fAnimationDuration = turboSpeed.Seconds(options->animationDuration / 1000);
}

float SymbolSpineAnimation::GetAnimationCycleDuration() {
    LoadOptions();
    return fAnimationDuration;
}

float SymbolSpineAnimation::GetAnimationDuration(const Skeleton* skeleton) const {
    auto* first = FirstAnimation(skeleton);
    return first ? turboSpeed.Seconds(first->length) : 0;
}

void SymbolSpineAnimation::OnSetTurboSpeed(float speed) {
    turboSpeed.Set(speed);
    // Tracks that are already playing are adjusted here; later ones get the speed in
    // SetAnimationTrack.
    for (auto* symbols : {&previousAnimatingSymbols, &animatingSymbols})
        for (auto& symbol : *symbols) {
            auto* skeleton = symbol ? symbol->GetInChildren<Skeleton>(true) : nullptr;
            if (auto* entry = skeleton ? skeleton->Current(0) : nullptr) entry->SetSpeed(turboSpeed.Of(1));
        }
}

// --- one symbol

SkeletonEntry* SymbolSpineAnimation::SetAnimationTrack(Skeleton& skeleton, const TrackNames& names, bool loop) {
    if (!skeleton.Data()) return nullptr;
    // The names are in order of preference, and the first one that the skeleton has is played. The
    // search comes before the clearing, so a symbol with none of them keeps its pose.
    auto name = std::find_if(names.begin(), names.end(), [&](auto& name) { return skeleton.Data()->Find(name); });
    if (name == names.end()) return nullptr;
    skeleton.ClearAll();
    skeleton.SetToSetupPose();
    auto& entry = skeleton.Play(0, *name, loop);
    entry.SetSpeed(turboSpeed.Of(1));
    return &entry;
}

SkeletonEntry* SymbolSpineAnimation::Animate(SceneObject& symbol, const TrackNames& names, bool loop, bool disableMask,
                                             Afterwards afterwards) {
    auto* skeleton = symbol.GetInChildren<Skeleton>(true);
    auto* entry = skeleton ? SetAnimationTrack(*skeleton, names, loop) : nullptr;
    if (!entry) return nullptr;
    // The state is recorded just for plays that return to it. An entry that exists is kept, since
    // a symbol that wins in two steps running is already unmasked and raised the second time, and
    // that must not become its state to return to.
    if (auto* data = symbol.Get<SortingData>(); data && afterwards == Afterwards::AsBefore)
        symbolToPreviousState.try_emplace(&symbol, skeleton->GetMaskMode(), data->sortingOrderId);
    if (disableMask) skeleton->SetMaskMode(MaskMode::None);
    skeleton->SetEnabled(true);
    SortingOrderManager::SetPreferentialSortingOrder(symbol, SortingOrderManager::ANIMATING_SYMBOL);
    return entry;
}

void SymbolSpineAnimation::ResetAnimation(SceneObject& symbol) {
    // These values serve symbols without a recorded state, such as those played with AtRest. A
    // recorded one is used up by the reset.
    PreviousSymbolState state{MaskMode::Inside, SortingOrderManager::REEL_SYMBOL};
    if (auto previous = symbolToPreviousState.extract(&symbol)) state = previous.mapped();
    PutToRest(symbol, state.maskInteraction, state.sortingOrderId);
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
}

void SymbolSpineAnimation::ResetAnimations(const std::set<Ref<SceneObject>>& symbols) {
    for (auto& symbol : symbols)
        if (symbol) ResetAnimation(*symbol);
}

void SymbolSpineAnimation::Release(SceneObject& symbol) {
    std::size_t plays = 0;
    for (auto* symbols : {&animatingSymbols, &previousAnimatingSymbols, &oneShotAnimatingSymbols})
        plays += symbols->erase(&symbol);
    // A symbol that was in none of the sets is not touched. For the others the recorded state is
    // dropped, as they go back to the reel's own mask and band.
    if (plays == 0) return;
    symbolToPreviousState.erase(&symbol);
    PutToRest(symbol, MaskMode::Inside, SortingOrderManager::REEL_SYMBOL);
}

// --- winning symbols

void SymbolSpineAnimation::StartGroupSpineAnimation(SymbolGrid symbolSets, SymbolAnimationDisplayStyle displayType,
                                                    TrackNames names, std::function<void()> whenFinished) {
    LoadOptions();
    // Shown together, the sets become a single step in which a symbol occurs once: {A, B} and {B,
    // C} become {A, B, C} and take one duration instead of two.
    if (displayType != SymbolAnimationDisplayStyle::SERIAL) {
        Symbols all;
        for (auto& set : symbolSets)
            for (auto& symbol : set)
                if (std::find(all.begin(), all.end(), symbol) == all.end()) all.push_back(symbol);
        symbolSets = {std::move(all)};
    }
    // The first set is shown in this call, while the routine does the waiting and the later sets.
    if (!symbolSets.empty()) ShowSet(symbolSets.front(), names);
    // Symbols of later steps are entered as well, so that a stop finds them whichever step is
    // being shown.
    for (auto& set : symbolSets)
        animatingSymbols.insert(set.begin(), set.end());
    StartRoutine(ShowSets(std::move(symbolSets), std::move(names), fAnimationDuration, std::move(whenFinished)));
}

// Symbols of the step before go to rest, unless they win again.
void SymbolSpineAnimation::ShowSet(const Symbols& set, const TrackNames& names) {
    for (auto& symbol : set) {
        previousAnimatingSymbols.erase(symbol);
        // The end of its landing must not cut its win short.
        if (oneShotAnimatingSymbols.erase(symbol) && symbol)
            PutToRest(*symbol, MaskMode::Inside, SortingOrderManager::REEL_SYMBOL);
    }
    // What is left here belongs to the step before and is not in this one, as the loop above took
    // out the symbols that win again.
    ResetAnimations(std::exchange(previousAnimatingSymbols, {}));
    signalHub->Dispatch<Project::Slot::AnimatingSymbols>(set);
    for (auto& symbol : set)
        if (symbol) Animate(*symbol, names, true, true, Afterwards::AsBefore);
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
}

Routine SymbolSpineAnimation::ShowSets(SymbolGrid sets, TrackNames names, float seconds,
                                       std::function<void()> whenFinished) {
    co_await NextFrame();
    for (std::size_t i = 0; i < sets.size(); ++i) {
        co_await turboSpeed.Wait(seconds);
        // Symbols of a finished step keep looping until the next ShowSet decides which of them
        // rest. Those of the last step stay in this set until another show or StopSpineAnimation.
        for (auto& symbol : sets[i]) {
            previousAnimatingSymbols.insert(symbol);
            animatingSymbols.erase(symbol);
        }
        if (i + 1 == sets.size()) break;
        // A symbol in both steps was just erased and has to be entered again. With {A, B} and then
        // {B, C}, B comes back here and ShowSet puts just A to rest.
        animatingSymbols.insert(sets[i + 1].begin(), sets[i + 1].end());
        ShowSet(sets[i + 1], names);
    }
    // An empty list ends without the callback.
    if (!sets.empty() && whenFinished) whenFinished();
}

void SymbolSpineAnimation::StopSpineAnimation() {
    // The routines go first, so that none of them resumes to reset symbols or call back after the
    // sets are emptied.
    StopRoutines();
    ResetAnimations(std::exchange(animatingSymbols, {}));
    ResetAnimations(std::exchange(previousAnimatingSymbols, {}));
    for (auto& [reel, container] : std::exchange(syncedAnimatingSymbols, {}))
        ResetAnimations(container.symbols);
    ResetAnimations(std::exchange(oneShotAnimatingSymbols, {}));
    SetEnabled(false);
    // The stopped EndOneShot routines can no longer release the spin, so each hold they had is
    // released here. With two of them pending, the wait is unregistered twice.
    for (int holds = std::exchange(_spinHolds, 0); holds > 0; --holds)
        SignalManager::Get().UnRegisterWaitOnTask<Project::Slot::PlayAnimationOneShotSignal>();
}

// --- one round

void SymbolSpineAnimation::PlayOneShot(Symbols symbols, const TrackNames& names, bool waitForCompletion,
                                       bool disableMask) {
    signalHub->Dispatch<Project::Slot::AnimatingSymbols>(symbols);
    // Starting the animation is part of the test: empty cells and symbols without a fitting
    // animation drop out, and the rest are playing afterwards.
    std::erase_if(symbols, [&](auto& symbol) {
        return !symbol || !Animate(*symbol, names, false, disableMask, Afterwards::AtRest);
    });
    // Leaving before the registration below means that no hold is taken when nothing plays.
    if (symbols.empty()) return;
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    float seconds = 0;
    for (auto& symbol : symbols) {
        oneShotAnimatingSymbols.insert(symbol);
        // The group ends together after its longest animation; lengths of 0.8 and 1.2 seconds give
        // 1.2.
        seconds = std::max(seconds, GetAnimationDuration(symbol->GetInChildren<Skeleton>(true)));
    }
    if (waitForCompletion) {
        // The count mirrors the registrations, so that StopSpineAnimation knows how many are open.
        // EndOneShot lowers it again.
        ++_spinHolds;
        SignalManager::Get().RegisterWaitOnTask<Project::Slot::PlayAnimationOneShotSignal>();
    }
    StartRoutine(EndOneShot(std::move(symbols), seconds, waitForCompletion));
}

Routine SymbolSpineAnimation::EndOneShot(Symbols symbols, float seconds, bool holdsSpin) {
    co_await turboSpeed.Wait(seconds);
    for (auto& symbol : symbols)
        if (oneShotAnimatingSymbols.erase(symbol) && symbol)
            PutToRest(*symbol, MaskMode::Inside, SortingOrderManager::REEL_SYMBOL);
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    if (!holdsSpin) co_return;
    --_spinHolds;
    SignalManager::Get().UnRegisterWaitOnTask<Project::Slot::PlayAnimationOneShotSignal>();
}

void SymbolSpineAnimation::StartSpineAnimation(SceneObject& symbol, std::function<void()> whenFinished) {
    auto* skeleton = symbol.GetInChildren<Skeleton>(true);
    auto* first = FirstAnimation(skeleton);
    // A symbol without an animation is left alone, and the callback does not come.
    if (!first) return;
    // Any earlier play of the symbol is given up first, before it is entered in the set anew.
    Release(symbol);
    Animate(symbol, {first->name}, false, true, Afterwards::AtRest);
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    animatingSymbols.insert(&symbol);
    StartRoutine(EndSpineAnimation(&symbol, GetAnimationDuration(skeleton), std::move(whenFinished)));
}

Routine SymbolSpineAnimation::EndSpineAnimation(Ref<SceneObject> symbol, float seconds,
                                                std::function<void()> whenFinished) {
    co_await Seconds(seconds);
    // A symbol that is gone from the set was released or stopped in the meantime, so it is neither
    // reset nor reported as finished.
    if (!animatingSymbols.erase(symbol)) co_return;
    if (symbol) ResetAnimation(*symbol);
    if (whenFinished) whenFinished();
}

// --- loops of a reel

void SymbolSpineAnimation::Update() {
    // The clock of a reel runs even while it has no symbols, so that one added later can join at
    // the right place. At speed 2, 1.5 seconds of frames bring it to 3 before turbo.
    for (auto& [reel, container] : syncedAnimatingSymbols)
        container.animationTime += turboSpeed.Of(container.animationSpeed) * Time::Delta();
}

void SymbolSpineAnimation::StartSyncingAnimations(int reelIndex) {
    // A reel that is already syncing keeps its clock, speed and symbols. The component is enabled
    // because Update has to advance the clock.
    syncedAnimatingSymbols.try_emplace(reelIndex);
    SetEnabled(true);
}

void SymbolSpineAnimation::AddSyncAnimation(int reelIndex, SceneObject& symbol, const TrackNames& names, bool loop,
                                            bool disableMask) {
    // StartSyncingAnimations has to come first for the reel, as it creates the clock that is
    // needed here.
    auto found = syncedAnimatingSymbols.find(reelIndex);
    if (found == syncedAnimatingSymbols.end())
        return Log::Error("AddSyncAnimation: Call StartSyncAnimation before AddSyncAnimation");
    auto& container = found->second;
    auto* entry = Animate(symbol, names, loop, disableMask, Afterwards::AsBefore);
    if (!entry) return;
    // Time and speed both come from the reel, so the new symbol is in step with those already
    // there and stays so.
    entry->SetTime(container.animationTime);
    entry->SetSpeed(turboSpeed.Of(container.animationSpeed));
    signalHub->Dispatch<Project::Slot::ZOrderReel>();
    container.symbols.insert(&symbol);
    if (!loop)
        StartRoutine(EndSyncAnimation(reelIndex, &symbol, GetAnimationDuration(symbol.GetInChildren<Skeleton>(true))));
}

Routine SymbolSpineAnimation::EndSyncAnimation(int reelIndex, Ref<SceneObject> symbol, float seconds) {
    co_await turboSpeed.Wait(seconds);
    // The symbol may be gone after the wait; if it was removed from the reel meanwhile,
    // RemoveSyncAnimation finds nothing to reset.
    if (symbol) RemoveSyncAnimation(reelIndex, *symbol);
}

void SymbolSpineAnimation::RemoveSyncAnimation(int reelIndex, SceneObject& symbol) {
    auto found = syncedAnimatingSymbols.find(reelIndex);
    if (found != syncedAnimatingSymbols.end() && found->second.symbols.erase(&symbol)) ResetAnimation(symbol);
}

void SymbolSpineAnimation::SetSyncAnimationSpeed(int reelIndex, float speed) {
    auto found = syncedAnimatingSymbols.find(reelIndex);
    if (found == syncedAnimatingSymbols.end()) return;
    // The clock and the running tracks have to change together, otherwise symbols added later
    // would be out of step.
    found->second.animationSpeed = speed;
    for (auto& symbol : found->second.symbols) {
        auto* skeleton = symbol ? symbol->GetInChildren<Skeleton>(true) : nullptr;
        if (auto* entry = skeleton ? skeleton->Current(0) : nullptr) entry->SetSpeed(turboSpeed.Of(speed));
    }
}

void SymbolSpineAnimation::StopSyncingAnimations(int reelIndex) {
    // The symbols should have been removed one by one before this. Any that remain are reported
    // and forgotten, but not put to rest.
    auto found = syncedAnimatingSymbols.extract(reelIndex);
    if (found && !found.mapped().symbols.empty()) Log::Error("ResetSyncAnimation: Failed to clean up sync animation");
    // Other reels may still need Update, so it is switched off with the last one.
    if (syncedAnimatingSymbols.empty()) SetEnabled(false);
}

}
