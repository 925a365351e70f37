/*
 * Keeps one dot per page and lights the one at the given index; Init makes the dots, so SwitchPage
 * has to follow it to set their state.
 */
#include "app/lobby/promo/PaginationIndicatorView.h"

namespace App {

EXPOSE(PageIndicatorView, Component, _indicatorOnImage, _indicatorOffImage)
EXPOSE(PaginationIndicatorView, Component, _locatorContainer, _pageIndicatorContainer, _pageIndicatorPrefab)

void PageIndicatorView::SetIsCurrentPage(bool isCurrent) {
    _indicatorOnImage->SetActive(isCurrent);
    _indicatorOffImage->SetActive(!isCurrent);
}

void PaginationIndicatorView::Init(int pageNumber) {
    _locatorContainer->SetActive(pageNumber > 1);
    // Dots from an earlier Init stay in the list here, with the locator hidden.
    if (pageNumber < 2) return;
    // The exchange empties the list before the first dot is destroyed, so the list holds no
    // destroyed dots.
    for (auto& dot : std::exchange(pageIndicatorViews, {}))
        dot->Object().DestroyNow();
    for (int page = 0; page < pageNumber; ++page) {
        PageIndicatorView& dot = Instantiate(*_pageIndicatorPrefab, {_pageIndicatorContainer.Get()});
        dot.Object().SetName(fmt::format("Dot{}", page + 1));
        pageIndicatorViews.push_back(&dot);
    }
}

void PaginationIndicatorView::SwitchPage(int newPageIndex) {
    // A negative index changes nothing, while one past the last dot turns them all off.
    if (newPageIndex < 0) return;
    for (int page = 0; auto& dot : pageIndicatorViews)
        dot->SetIsCurrentPage(page++ == newPageIndex);
}

}
