#include "runtime/animation/Moving.h"

#include "runtime/draw/Sway.h"

namespace Runtime {

class Moving::Frame : public FrameSystem {
public:
    Frame() {
        World::Get().Join(FrameStep::Animators, *this);
        World::Get().Join(FrameStep::Skeletons, *this);
    }
    static Frame& Get() { return World::Get().System<Frame>(); }

    void OnStep(FrameStep step) override {
        if (step == FrameStep::Skeletons) return MoveAll(_lists[Skeletons]);
        MoveAll(_lists[Sequences]);
        MoveAll(_lists[Objects]);
    }

    void Add(Moving& moving) {
        auto& list = _lists[moving._stage];
        moving._place = int(list.size());
        list.push_back(&moving);
    }
    void Remove(Moving& moving) { _lists[moving._stage][std::size_t(std::exchange(moving._place, -1))] = nullptr; }

private:
    using List = std::vector<Moving*>; // none where one has left

    // Those that join meanwhile move too: what they show must be right before it is drawn.
    static void MoveAll(List& list) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            Moving* moving = list[i];
            if (!moving) continue;
            moving->_due += Time::Delta();
            // What waits still shows its pose: something else may have moved the same object, as a pressed button does.
            const bool waits = !SwaysNow() && moving->Sways();
            const float seconds = waits ? 0 : std::exchange(moving->_due, 0.0f);
            Guarded(moving->_tracked, "animation", [&] { moving->Move(seconds); });
        }
        std::size_t kept = 0;
        for (Moving* moving : list)
            if (moving) {
                moving->_place = int(kept);
                list[kept++] = moving;
            }
        list.resize(kept);
    }

    std::array<List, Stage::Count> _lists;
};

void Moving::StartMoving(Stage stage) {
    if (_place >= 0) return;
    if (!_tracked) _tracked = dynamic_cast<Tracked*>(this);
    _stage = stage;
    _due = 0;
    Frame::Get().Add(*this);
}

void Moving::StopMoving() {
    if (_place >= 0) Frame::Get().Remove(*this);
}

}
