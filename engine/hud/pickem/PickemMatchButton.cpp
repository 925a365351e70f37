/*
 * Runs one location through a game: enabling it shows the cover, a tap reports its name to the
 * game's hub, and disabling it removes the prize and resets the skeletons. Between these, a prize
 * has to be set before a fade is started, since the fade needs one to run. Each fade ends by
 * showing the picked or the missed state.
 */
#include "engine/hud/pickem/PickemMatchButton.h"

#include "engine/core/signals/Audio.h"
#include "engine/core/signals/PickemMatch.h"
#include "engine/reels/Reel.h"
#include "engine/wins/audio/LowerCase.h"
#include "runtime/input/Collider.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(PickemMatchButton, Component, beforePick, afterPick, missedPick, prizePrefabs, missedPrizePrefabs)
OPTIONAL_REFERENCES(PickemMatchButton, afterPick, missedPick)

namespace {

// Names are compared exactly, and each added prefab counts for those after it. The target keeps
// its own prefab when both have the name, and repeated merging adds nothing twice.
void Merge(const PickemMatchButton::Prefabs& from, PickemMatchButton::Prefabs& to) {
    for (auto& prefab : from)
        if (prefab &&
            std::none_of(to.begin(), to.end(), [&](auto& own) { return own && own->Name() == prefab->Name(); }))
            to.push_back(prefab);
}

}

void PickemMatchButton::Cover() {
    SetButtonClickable(false);
    ShowState(beforePick);
    _startingAnimations.clear();
    for (auto& state : {beforePick, afterPick, missedPick}) {
        auto* skeleton = state ? state->GetInChildren<Skeleton>(true) : nullptr;
        if (!skeleton) continue;
        // Noted while the skeletons are as they start, so that OnDisable can bring them back; an
        // empty name means that none was playing.
        auto* playing = skeleton->Current(0);
        _startingAnimations.emplace_back(skeleton, playing ? playing->Name() : "");
    }
}

void PickemMatchButton::OnDisable() {
    if (auto shown = std::exchange(prize, {})) {
        shown->SetActive(false);
        shown->Destroy();
    }
    winningPrize = false;
    for (auto& [skeleton, animation] : _startingAnimations) {
        if (!skeleton) continue;
        skeleton->ClearAll();
        skeleton->SetToSetupPose();
        if (animation.empty()) continue;
        // Puts the starting animation back at its first moment and leaves it disabled there, so
        // the next game does not begin with a pose of this one.
        skeleton->Play(0, animation, false);
        skeleton->Advance(0);
        skeleton->SetEnabled(false);
    }
}

void PickemMatchButton::OnPointerClick(const PointerEvent&) {
    SignalHub::Global().Dispatch<Project::Audio::PikemMouseUpSoundSignal>();
    // Closed before the choice is reported, so that a second tap cannot choose the location again.
    SetButtonClickable(false);
    GameHubOf(*this).Dispatch<Project::PickemMatch::PrizeSelectedSignal>(Object().Name());
}

void PickemMatchButton::SetButtonClickable(bool on) {
    if (auto* collider = Get<Collider>()) collider->SetEnabled(on);
}

void PickemMatchButton::MergePrizes(const Prefabs& prizes, const Prefabs& missedPrizes) {
    Merge(prizes, prizePrefabs);
    Merge(missedPrizes, missedPrizePrefabs);
}

bool PickemMatchButton::ShowPrize(const Prefabs& prefabs, std::string_view name) {
    auto wanted = LowerCase(std::string(name));
    auto found = std::find_if(prefabs.begin(), prefabs.end(),
                              [&](auto& prefab) { return prefab && LowerCase(prefab->Name()) == wanted; });
    if (name.empty() || found == prefabs.end()) return false;
    prize = &Instantiate(**found, Object());
    return true;
}

void PickemMatchButton::ShowState(const Ref<SceneObject>& state) {
    // Compares objects, not fields: if cover and picked state are the same object, it is switched
    // on both times and not off again by the second. An absent state switches all of them off.
    for (auto& other : {beforePick, afterPick, missedPick})
        if (other) other->SetActive(other == state);
}

Routine PickemMatchButton::FadePickedPrize(FadeStyle style, int milliseconds) {
    co_await Fade(style, milliseconds);
    ShowState(afterPick);
}

Routine PickemMatchButton::FadeMissedPrize(FadeStyle style, int milliseconds) {
    co_await Fade(style, milliseconds);
    ShowState(missedPick);
}

Routine PickemMatchButton::Fade(FadeStyle style, int milliseconds) {
    bool fadesIn = style == FadeStyle::FADE_PRIZE_IN;
    auto& object = fadesIn ? prize : beforePick;
    auto* tinted = prize && object ? object->Get<Tinted>() : nullptr;
    // With nothing to tint, no prize or no time it ends at once, and the caller goes straight to
    // the final state.
    if (!tinted || milliseconds <= 0) co_return;
    Color opaque = tinted->GetColor();
    // The prize starts invisible and rises to its own alpha, say 0 to 0.8; the cover starts from
    // its own and falls to 0.
    tinted->SetColor(opaque.WithAlpha(fadesIn ? 0 : opaque.a));
    Ref<Component> faded = dynamic_cast<Component*>(tinted);
    auto fade = Tween::Fade(*faded, fadesIn ? opaque.a : 0, float(milliseconds) / 1000).SetEase(Ease::Linear);
    co_await fade.Done();
    // Gives a faded cover its alpha back for the next game. The check is needed because the object
    // may have gone during the wait.
    if (faded) tinted->SetColor(opaque);
}

}
