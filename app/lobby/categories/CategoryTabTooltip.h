// A few words beside a tab, for a few seconds.
#pragma once

#include "app/Runtime.h"
#include "runtime/text/Text.h"

namespace App {

class CategoryTabTooltip : public Component {
public:
    void Init(std::string_view text) { _text->SetText(text); }
    bool HasText() const { return !_text->GetText().empty(); }
    bool IsVisible() const { return _isVisible; }
    void Show();
    void Hide();
    // Goes by the flag, so a press while the tooltip is still shrinking brings it back.
    void Toggle() { _isVisible ? Hide() : Show(); }

private:
    TweenHandle ScaleTo(float scale);

    Ref<Text> _text;
    TimerHandle _autoHide;
    // The state last asked for: false from the moment Hide begins, though the object stays active
    // until it has shrunk.
    bool _isVisible = false;
};

}
