/*
 * Shows one page and its indicator at a time. A click executes the controller's command, the
 * command sets CurrentPageIndex within its range, and the subscription to that property switches
 * the view and then asks for the sound.
 */
#include "app/ui/widgets/SimplePagination.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"

namespace App {

EXPOSE(SimplePaginationView, Component, _pages, _indicators, _changePageSound, NextPageButton, PreviousPageButton)

void SimplePaginationView::SwitchToPage(int index) {
    for (auto* objects : {&_pages, &_indicators})
        for (int i = 0; auto& object : *objects)
            object->SetActive(i++ == index);
}

void SimplePaginationView::TriggerChangePageSound() const {
    if (_changePageSound) EventsManager::Instance().Publish(AudioConstants::PlayAudioEvent, {_changePageSound});
}

SimplePaginationController::SimplePaginationController(SimplePaginationView& view) {
    CurrentPageIndex.Subscribe(*this, Bound(view, [&view](int index) {
        view.SwitchToPage(index);
        view.TriggerChangePageSound();
    }));
    // The last index is taken once, so the view needs its pages before the controller is made.
    // Without pages it is 0 instead of -1, as clamp needs ends in order.
    auto turn = [this, last = std::max(view.MaxPageIndex(), 0)](int pages) {
        CurrentPageIndex.Set(std::clamp(CurrentPageIndex.Value() + pages, 0, last));
    };
    OnPreviousPageButtonClick.Subscribe(*this, [turn] { turn(-1); });
    OnNextPageButtonClick.Subscribe(*this, [turn] { turn(1); });
    view.PreviousPageButton->onClick.Add(*this, [this] { OnPreviousPageButtonClick.Execute(); });
    view.NextPageButton->onClick.Add(*this, [this] { OnNextPageButtonClick.Execute(); });
}

}
