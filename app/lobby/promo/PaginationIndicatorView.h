// A dot for each page, of which the present one is lit.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"

namespace App {

class PageIndicatorView : public Component {
public:
    void SetIsCurrentPage(bool isCurrent);

private:
    Ref<SceneObject> _indicatorOnImage, _indicatorOffImage;
};

class PaginationIndicatorView : public Component {
public:
    void Init(int pageNumber); // a single page gets no dot
    void SwitchPage(int newPageIndex);

private:
    Ref<SceneObject> _locatorContainer, _pageIndicatorContainer;
    Ref<PageIndicatorView> _pageIndicatorPrefab;
    std::vector<Ref<PageIndicatorView>> pageIndicatorViews;
};

}
