/*
 * Loops a pattern's animation along with its sound, and can place itself against a cell of the
 * grid. Play first ends the routines of an earlier run, then starts one for the sound and, if
 * asked, one for the position. The length of the clip is also the interval of the sound.
 */
#include "engine/wins/GridWinAnimation.h"

#include "engine/core/signals/Audio.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/animation/Skeleton.h"
#include "runtime/input/Collider.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

EXPOSE(GridWinAnimation, Component, _animationName, _boundsCollider, _attachToAnchor, _anchorReel, _anchorSymbolIndex,
       _pivot, _anchorPivot, _localPosition, _overrideAudioClip, _loopAudio)
OPTIONAL_REFERENCES(GridWinAnimation, _boundsCollider, _overrideAudioClip)

void GridWinAnimation::Awake() {
    if (_localPosition != Vec2{}) Object().SetLocalPosition(_localPosition);
    _skeletonAnimation = Object().GetInChildren<Skeleton>(true);
}

void GridWinAnimation::Play(const std::string& mode, Ref<GridManager> gridManager) {
    StopRoutines();
    float length = 0;
    if (_skeletonAnimation && _skeletonAnimation->Data()) {
        length = _skeletonAnimation->Data()->Duration(_animationName);
        _skeletonAnimation->Queue(0, _animationName, true);
    }
    _audioPlayCoroutine = StartRoutine(PlaySound(length));
    if (_attachToAnchor) _attachToAnchorCoroutine = StartRoutine(AttachToAnchor(mode, gridManager));
}

void GridWinAnimation::Stop() {
    StopRoutines();
    if (!_skeletonAnimation) return;
    _skeletonAnimation->Clear(0);
    _skeletonAnimation->SetToSetupPose();
}

Routine GridWinAnimation::PlaySound(float interval) {
    for (;;) {
        SignalHub::Global().Dispatch<Project::Audio::GridWinSoundSignal>(_overrideAudioClip);
        // Without skeleton data the interval is 0, and the sound comes once even when it is to
        // loop; repeating without a wait would never yield.
        if (!_loopAudio || interval <= 0) co_return;
        co_await Seconds(interval);
    }
}

// A frame later, when the grid lies as it will.
Routine GridWinAnimation::AttachToAnchor(std::string mode, Ref<GridManager> gridManager) {
    co_await NextFrame();
    auto* frame = gridManager ? gridManager->GetFrameData(mode) : nullptr;
    // A negative index becomes a huge one here, so the size checks below catch it too.
    auto reel = std::size_t(_anchorReel), row = std::size_t(_anchorSymbolIndex);
    if (!frame || reel >= frame->reels.size() || !frame->reels[reel]) co_return;
    auto symbols = frame->reels[reel]->GetVisibleSymbols();
    auto* symbol = row < symbols.size() ? symbols[row].Get() : nullptr;
    auto* helper = symbol ? symbol->Get<SymbolHelper>() : nullptr;
    if (!helper) co_return;
    Vec3 place = symbol->Position();
    Box own, anchor = helper->SymbolRenderer() ? helper->SymbolRenderer()->WorldBounds() : Box();
    // A cell without bounds counts as a point at the symbol's position, and _anchorPivot then
    // shifts nothing.
    if (anchor.IsEmpty()) anchor = Box::Around(place.XY(), {});
    if (_boundsCollider)
        own = _boundsCollider->Object().ToWorld().Apply(_boundsCollider->LocalBounds());
    else if (_skeletonAnimation)
        own = _skeletonAnimation->WorldBounds();
    // Lays the two pivots on each other. With an anchor at x 10, 4 wide, _anchorPivot 1, an own
    // width of 2 and _pivot -1 it is 10 + 2 + 1 = 13: the left edge meets the cell's right one at
    // 12.
    Object().SetPosition({anchor.Center() + _anchorPivot * anchor.Size() * 0.5f - _pivot * own.Size() * 0.5f, place.z});
}

}
