// The small components of the wheel's screen.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/wot/WOTManager.h"

namespace App {

using NumberExtensions::FormattingOption;
using NumberExtensions::FormatWithCommas;

// The amount is read once, on Awake, so a jackpot that changes later does not show on a panel that
// is already there.
class WOTJackpotPanel : public Component {
    void Awake() override {
        Object().GetInChildren<Text>(true)->SetText(FormatWithCommas(std::round(_wotManager->Jackpot)));
    }

    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTJackpotPanel, Component)

class WOTPriceLabel : public Component {
    void Awake() override {
        // Without an offer the label keeps the text of its template.
        if (!_wotManager->Offer) return;
        // The price is a float, and 4.99 is held as slightly less. Times 100.0 it is about
        // 498.99998, which rounds to 499 and gives 4.99 again as a double.
        target->SetText(prefix + FormatWithCommas(std::round(_wotManager->Offer->Price * 100.0) / 100,
                                                  FormattingOption::ForceDecimals));
    }

    std::string prefix;
    Ref<Text> target;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTPriceLabel, Component, prefix, target)

class WOTInfoPopup : public Component {
    // Each page is flipped by itself, so the template must start with exactly one of them active;
    // otherwise both would show and hide together.
    void SwitchPage() {
        _page1->SetActive(!_page1->IsActive());
        _page2->SetActive(!_page2->IsActive());
    }

    Ref<SceneObject> _page1, _page2;
};
EXPOSE(WOTInfoPopup, Component, _page1, _page2, SwitchPage)

class WOTForceCenter : public Component {
    // Only the pivot and the size are carried over. The rectangle's other values fall back to
    // their defaults each time the object is enabled, whatever the template or an animation had
    // set.
    void OnEnable() override {
        Object().SetRect({.pivot = Object().Rect().pivot, .sizeDelta = Object().Rect().sizeDelta});
    }
};
EXPOSE(WOTForceCenter, Component)

// The sequence's "if": what it asks of a hidden one does not happen.
class WOTEventContainer : public Component {
    // Checked at the moment of the call, so the same sequence can run with this part or without
    // it, depending on what the screen has made active.
    void AutoCollect() {
        if (IsActiveAndEnabled()) _onCollect.Invoke();
    }

    Event<> _onCollect;
};
EXPOSE(WOTEventContainer, Component, _onCollect, AutoCollect)

}
