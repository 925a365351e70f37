// Pages with a dot each, and two buttons to turn them.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Command.h"
#include "runtime/ui/Button.h"

namespace App {

class SimplePaginationView : public Component {
public:
    int MaxPageIndex() const { return int(_pages.size()) - 1; }
    void SwitchToPage(int index);
    void TriggerChangePageSound() const;

    Ref<Button> NextPageButton, PreviousPageButton;

private:
    std::vector<Ref<SceneObject>> _pages, _indicators; // an indicator is shown with its page; there may be fewer
    Asset<SoundClip> _changePageSound;
};

class SimplePaginationController : public Owner {
public:
    explicit SimplePaginationController(SimplePaginationView& view);

    Property<int> CurrentPageIndex;
    Command<> OnPreviousPageButtonClick, OnNextPageButtonClick;
};

}
