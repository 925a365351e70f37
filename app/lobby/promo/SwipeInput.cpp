/*
 * Passes one view's drags on as the controller's own streams, for as long as the view stays
 * enabled and the controller lives.
 */
#include "app/lobby/promo/SwipeInput.h"

namespace App {

JSON_FIELDS(SwipeInputConfig, JSON_KEYS(SwipeInputConfig, SwipeAnimationDuration, EndSwipeAnimationDuration,
                                        EndSwipeDistanceThresholdCoefficient))
EXPOSE(SwipeInputView, Component)

SwipeInputController::SwipeInputController(SwipeInputView& view) : _view(&view) {
    Owner& until = view.WhileEnabled;
    view.OnBeginDragObservable.Subscribe(until, [this](const PointerEvent& event) { OnBeginDrag.OnNext(event); });
    view.OnDragObservable.Subscribe(until, [this](const PointerEvent& event) { OnDrag.OnNext(event); });
    view.OnEndDragObservable.Subscribe(until, [this] { OnEndSwipe.OnNext(); });
}

SwipeInputController::~SwipeInputController() {
    // The subscriptions capture this, so they have to end before the controller does.
    if (_view) _view->WhileEnabled.EndOwned();
}

}
