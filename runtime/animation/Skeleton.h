// Shows a skeleton in the world, or on a canvas when its object has a rectangle.
//
//     "Skeleton": { "data": "animals/Fox", "animation": "idle", "loop": true }
//
// Track 0 holds the starting animation from the beginning, also of a hidden object that never woke. Each track lies
// over the ones below. A disabled component goes on to show its last pose.
#pragma once

#include "runtime/animation/Moving.h"
#include "runtime/animation/SkeletonData.h"
#include "runtime/draw/Drawable.h"
#include "runtime/templates/AnimationNeeds.h"

#include <functional>

namespace Runtime {

// An animation on a track, until another one takes its place. A Ref to it can be kept.
class SkeletonEntry : public Tracked {
public:
    const std::string& Name() const { return _name; }
    float Duration() const { return Clip().length; }

    bool IsLooping() const { return _loop; }
    void SetLoop(bool loop) { _loop = loop; } // off: the round under way is the last one
    float Delay() const { return _delay; }
    void SetDelay(float seconds) { _delay = seconds; } // before it starts; the pose stays as it is
    double Time() const { return _time; }              // since its start, rounds included
    void SetTime(double seconds);
    float TimeInRound() const { return Clip().TimeIn(_time - double(_turns) * Duration(), _loop); }
    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    bool HasEnded() const { return !_loop && _time >= double(_turns + 1) * Duration(); }

    // At its end, and at the end of each round of a loop. Does nothing once the owner has ended.
    SkeletonEntry& OnComplete(Owner& owner, std::function<void()> action);

    // Their room is used again, so that idle animations which follow each other ask for no memory.
    static void* operator new(std::size_t size);
    static void operator delete(void* room);

private:
    friend class Skeleton;
    const AnimationClip& Clip() const;

    std::string _name;
    const SkeletonData::Animation* _animation = nullptr; // none when the skeleton lacks it
    bool _loop = false;
    float _delay = 0, _speed = 1;
    double _time = 0;
    int _turns = 0; // rounds that are over
    std::vector<std::function<void()>> _onComplete;
};

class Skeleton : public Drawable, public AnimationSource, public Moving {
public:
    const Asset<SkeletonData>& Data() const { return _data; }
    void SetData(Asset<SkeletonData> data);          // starts anew, with the starting animation if there is one
    void SetStart(std::string animation, bool loop); // for the next SetData

    // At once. An animation that the skeleton lacks is logged, and is over in the next frame.
    SkeletonEntry& Play(int track, std::string_view animation, bool loop);
    // After the last one on the track: at its end (of the round, when it loops), or `delay` seconds after its start. On
    // an empty track at once, or after the delay.
    SkeletonEntry& Queue(int track, std::string_view animation, bool loop, float delay = 0);
    SkeletonEntry* Current(int track); // none when it is empty
    // The pose stays until something changes it.
    void Clear(int track);
    void ClearAll();
    void SetToSetupPose();
    void Advance(float seconds); // 0 shows the pose of a new animation right now

    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }

    Box LocalBounds() const override;
    bool Has(const AnimationNeed& need) const override;

protected:
    void Draw(DrawList& list) override;
    void Awake() override { Drawable::OnEnable(); } // shown while disabled too
    void OnEnable() override { StartMoving(Skeletons); }
    void OnDisable() override { StopMoving(); }
    void OnDestroy() override { Drawable::OnDisable(); }
    void Move(float seconds) override { Advance(seconds); }

    Asset<SkeletonData> _data;
    std::string _animation;
    bool _loop = true;
    float _speed = 1;

private:
    struct Track {
        SkeletonEntry *now = nullptr, *before = nullptr; // `before` while it fades
        float fade = 0;
        std::vector<SkeletonEntry*> queue;
        ~Track();
        void Clear();
    };
    struct BonePose {
        Vec2 position, scale;
        float rotation;
    };
    struct SlotPose {
        Color color;
        int picture, order;
    };
    struct Pose {
        std::vector<BonePose> bones;
        std::vector<SlotPose> slots;
    };

    void Prepare() const;
    Track& TrackAt(int index);
    SkeletonEntry* NewEntry(std::string_view animation, bool loop) const;
    void Begin(Track& track, SkeletonEntry* entry);
    void AdvanceTrack(std::size_t index, float seconds);
    void SetUp(Pose& pose) const;
    void Show(Pose& pose, const SkeletonEntry& entry) const;
    void ShowTracks();
    void Place() const; // bones and order from the pose
    Affine ToObject(std::size_t slot, Vec2& size) const;
    float Unit() const { return Object().HasRect() ? _data->scale * PixelsPerUnit : _data->scale; }

    const SkeletonData* _shown = nullptr;
    std::vector<std::unique_ptr<Track>> _tracks;
    mutable Pose _pose, _fading;
    mutable std::vector<Affine> _bones;
    mutable std::vector<int> _slotOrder;
};

}
