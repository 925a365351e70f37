// Drags on one area, as streams.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Config.h"
#include "runtime/core/Component.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/streams/Subject.h"

namespace App {

struct SwipeInputConfig {
    float SwipeAnimationDuration = 0.75f; // seconds in which a page follows the finger
    float EndSwipeAnimationDuration = 0.2f;
    float EndSwipeDistanceThresholdCoefficient = 0.25f; // of the way to the next page, that turns it
};

class SwipeInputView : public Component, public DragHandler {
public:
    bool CanDrag() const override { return IsActiveAndEnabled(); }
    void OnDragBegin(const PointerEvent& event) override { OnBeginDragObservable.OnNext(event); }
    void OnDrag(const PointerEvent& event) override { OnDragObservable.OnNext(event); }
    void OnDragEnd(const PointerEvent& event) override { OnEndDragObservable.OnNext(event); }

    Subject<PointerEvent> OnBeginDragObservable, OnDragObservable, OnEndDragObservable;
    Owner WhileEnabled;

private:
    void OnDisable() override { WhileEnabled.EndOwned(); }
};

// It hears its view until that is next disabled.
class SwipeInputController {
public:
    explicit SwipeInputController(SwipeInputView& view);
    ~SwipeInputController();

    Subject<PointerEvent> OnBeginDrag, OnDrag;
    Subject<> OnEndSwipe;

private:
    Ref<SwipeInputView> _view;
};

}

template <>
struct Runtime::AssetType<App::SwipeInputConfig> : Runtime::ConfigAsset<App::SwipeInputConfig> {};
