// On the animation of a pattern that wins, over the grid. It loops until it is stopped, and may hold on to a cell.
#pragma once

#include "engine/core/signals/Types.h"
#include "runtime/core/Component.h"

namespace Runtime {
class Collider;
class Skeleton;
}

namespace KVR::SlotEngine::Client {

class GridWinAnimation : public Component {
public:
    void Play(const std::string& mode, Ref<GridManager> gridManager);
    void Stop();
    void StopSound() { _audioPlayCoroutine.Stop(); }
    void StopAttachCoroutine() { _attachToAnchorCoroutine.Stop(); } // it stays where it is

protected:
    void Awake() override;
    void OnDisable() override { StopRoutines(); }

private:
    Routine PlaySound(float interval);
    Routine AttachToAnchor(std::string mode, Ref<GridManager> gridManager);

    std::string _animationName = "animation";
    bool _attachToAnchor = false;
    int _anchorReel = 0, _anchorSymbolIndex = 0;
    Vec2 _pivot, _anchorPivot;     // of this and of the cell: -1 left or bottom, 1 right or top
    Vec2 _localPosition;           // {0, 0}: as it is
    Ref<Collider> _boundsCollider; // how large it is; otherwise what it draws
    Asset<SoundClip> _overrideAudioClip;
    bool _loopAudio = false;

    Ref<Skeleton> _skeletonAnimation;
    RoutineHandle _audioPlayCoroutine, _attachToAnchorCoroutine;
};

}
