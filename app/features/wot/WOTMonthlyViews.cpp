// The month's bar with its gifts, and the gift of today.
#include "app/features/wot/WOTManager.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

using namespace WOTDynamicAssetNames;

namespace {

// Day 15 of 30 gives 0.5. The cast comes before the division, because whole numbers would give 0
// for each day from 1 to 29. The clamp keeps day 31 at the bar's end and a day of -1 at its start.
float PartOfMonth(int day) {
    return Clamp01(float(day) / WOTDaysOfMonth);
}

// Counts from the rectangle's left edge and not from the pivot. On a bar 600 wide with its pivot
// in the middle, min.x is -300 and day 15 lands at 0.
float PlaceOf(int day, const SceneObject& bar) {
    return bar.LocalRect().min.x + PartOfMonth(day) * bar.Size().x;
}

}

class WOTMonthlyGift : public Component {
public:
    // The gift must already be a child of the bar, because its place is worked out from the
    // parent's rectangle.
    void Init(int day) {
        _day = day;
        _label->SetText(std::to_string(day));
        if (_labeShadow) _labeShadow->SetText(std::to_string(day));
        Object().SetLocalPosition({PlaceOf(day, *Object().Parent()), 0, 0});
        _wotManager->IsMonthlyCollected.Subscribe(*this, &WOTMonthlyGift::ShowState);
    }

    // The bar calls this on each of its gifts, and the test lets only today's one jump.
    void TryStartActiveAnimation() {
        if (IsToday()) Get<Animator>()->SetTrigger("Jump");
    }

private:
    bool IsToday() const { return _day == _wotManager->DayOfMonth; }

    void ShowState(bool isMonthlyCollected) {
        // Days before today count as collected without a look at whether they were claimed; the
        // flag decides for today alone. On day 10, gift 7 is collected, gift 10 follows the flag
        // and gift 14 is not collected.
        const bool isCollected = IsToday() ? isMonthlyCollected : _day < _wotManager->DayOfMonth;
        // This picks the function that makes the key, not the key itself; the next line calls it
        // with the day.
        const auto key = isCollected ? GiftIconCollected : IsToday() ? GiftIconActive : GiftIconDefault;
        _wotManager->ShowDynamicAsset(key(_day), *_icon, true);
        _greenTick->SetActive(isCollected);
        // Earlier gifts get their tick without the animation.
        if (isCollected && IsToday()) Get<Animator>()->SetTrigger("Collected");
    }

    Ref<Image> _icon;
    Ref<Text> _label, _labeShadow;
    Ref<SceneObject> _greenTick;
    int _day = 0;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTMonthlyGift, Component, _icon, _label, _labeShadow, _greenTick, TryStartActiveAnimation)
OPTIONAL_REFERENCES(WOTMonthlyGift, _labeShadow)
ANIMATION_NEEDS(WOTMonthlyGift, "", Trigger("Jump"), Trigger("Collected"))

class WOTMonthlyBar : public Component {
    void Start() override {
        for (int day : _wotManager->MonthlyRewardDays) {
            _gifts.push_back(&Instantiate(*giftPrefab, {.parent = &Object(), .container = _container.Get()}));
            _gifts.back()->Init(day);
        }
        // The bar starts a day behind, so that AnimateFill has today's part left to fill: on day
        // 10 it starts at 9/30. With SkipToSpin it starts at 10/30 already. On day 0 this is -1,
        // which PartOfMonth clamps to 0.
        const int claimed = std::max(_wotManager->DayOfMonth, 0) - (_wotManager->SkipToSpin ? 0 : 1);
        _fillableBar->SetFillAmount(PartOfMonth(claimed));
        _sparkles->SetLocalPosition({PlaceOf(claimed, Object()), 0, 0});
    }

    // Both tweens take the same target day and the same duration, so that the sparkles arrive
    // together with the end of the fill.
    void AnimateFill() {
        Tween::Fill(*_fillableBar, PartOfMonth(_wotManager->DayOfMonth), _fillDuration);
        Tween::MoveLocalX(*_sparkles, PlaceOf(_wotManager->DayOfMonth, Object()), _fillDuration);
        for (auto& gift : _gifts)
            gift->TryStartActiveAnimation();
    }

    float _fillDuration = 1;
    Ref<WOTMonthlyGift> giftPrefab;
    Ref<Image> _fillableBar;
    Ref<SceneObject> _sparkles;
    std::vector<Ref<WOTMonthlyGift>> _gifts;
    Injected<WOTManager> _wotManager;
    Injected<Container> _container;
};
EXPOSE(WOTMonthlyBar, Component, _fillDuration, giftPrefab, _fillableBar, _sparkles, AnimateFill)

class WOTMonthlyPopup : public Component {
    // A gift that is already collected does not open again.
    void OpenGift() {
        if (!_wotManager->IsMonthlyCollected.Value()) _animator->SetTrigger("Action");
    }

    Ref<Animator> _animator;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTMonthlyPopup, Component, _animator, OpenGift)
ANIMATION_NEEDS(WOTMonthlyPopup, "_animator", Trigger("Action"))

NAMED_ENUM(DynamicIconType, OpenedGift, ClosedGift)

class WOTDynamicIcon : public Component {
    void Awake() override {
        const auto key = _iconType == DynamicIconType::OpenedGift ? GiftIconOpened : GiftIconReceived;
        _wotManager->ShowDynamicAsset(key(_wotManager->DayOfMonth), *Get<Image>(), true);
    }

    DynamicIconType _iconType = DynamicIconType::OpenedGift;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTDynamicIcon, Component, _iconType)

}
