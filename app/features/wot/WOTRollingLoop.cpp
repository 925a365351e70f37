/*
 * Lays out a row of cards, each followed by a separator, with today's wedge put among two passes
 * of dummies, and rolls it to the left until today's card is at the stop. Start chooses
 * _winningIndex and reads _spacing, from which StartRoll works out its distance, so Start has to
 * come first. Each step of the roll moves the strip and then lets RollOver carry the children that
 * have left to the other end.
 */
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/wot/WOTManager.h"
#include "app/ui/widgets/WheelPointer.h"
#include "runtime/core/Random.h"
#include "runtime/ui/Layout.h"

namespace App {

// The strip of cards that rolls past a frame and stops on today's wedge. Cards that leave on the left come again on
// the right. Its pivot is its left end, and its parent's middle is where it stops.
class WOTRollingLoop : public Component {
    // StartRoll takes each card to be this wide without measuring it, so card prefabs of another
    // width would make the strip stop in the wrong place.
    static constexpr float ElementWidth = 350;

    void Start() override {
        _spacing = Get<HorizontalLayout>()->Spacing();
        const auto& dummies = _wotManager->WedgeLotteryDummies;
        std::vector<const WOTWedgeReward*> cards;
        for (int pass = 0; pass < 2; ++pass)
            for (const WOTWedgeReward& dummy : dummies)
                cards.push_back(&dummy);
        const WOTWedgeReward* today = _wotManager->WedgeOf(_wotManager->DayOfWeek);
        // Without dummies the index stays 0 and today's card is the only one; the test keeps a
        // range that ends at -1 from being asked for. Otherwise today's card goes in among the
        // first pass.
        if (!dummies.empty()) _winningIndex = int(Random::Shared().Whole(0, std::ssize(dummies) - 1));
        cards.insert(cards.begin() + _winningIndex, today);
        // Today's cash already has the multiplier in it, so it is divided out again for the card:
        // 3000 with a multiplier of 3 reads 1000 beside x3. Cards are compared by address, so a
        // dummy with equal contents is not taken for today's.
        for (const WOTWedgeReward* card : cards)
            PopulateReward(*card, card == today ? today->Multiplier.value_or(1) : 1);
        // The width read on the next line and the edges that RollOver compares are right only
        // after the layout has run.
        Layout::Now(Object());
        Object().SetLocalPosition({-Object().Size().x, 0, 0});
        RollOver();
    }

    // Adds two children, the card and its separator, which is why StartRoll halves the child
    // count. A coin or multiplier prefab needs its cash text first, and a multiplier prefab its
    // factor second. Absent cash leaves the first text blank, and a jackpot card keeps the text of
    // its prefab.
    void PopulateReward(const WOTWedgeReward& reward, float divisor) {
        using enum WOTWedgeType;
        const auto& prefab = reward.WedgeType == Jackpot ? _rewardJackpotPrefab
                             : reward.WedgeType == Cash  ? _rewardCoinsPrefab
                                                         : _rewardMultiplierPrefab;
        const Placement here{.parent = &Object(), .container = _container.Get()};
        const auto texts = Instantiate(*prefab, here).GetAllInChildren<Text>();
        if (reward.WedgeType != Jackpot)
            texts.at(0)->SetText(
                reward.Cash ? Utils_SeparateThousands::ShortFormRounded(Saturating::Whole(*reward.Cash / divisor))
                            : "");
        if (reward.Multiplier) texts.at(1)->SetText(fmt::format("x{}", *reward.Multiplier));
        Instantiate(*_rewardSeparatorPrefab, here);
    }

    Routine StartRoll() {
        co_await Seconds(_rollDelay);
        // One step is a card, a separator and the two gaps that go with them: 350 + 10 + 2 * 5 =
        // 370.
        const float step = _rewardSeparatorPrefab->Size().x + ElementWidth + 2 * _spacing;
        const int cards = Object().ChildCount() / 2;
        // With 13 cards, index 4, 2 additional rolls and a step of 370, this is 370 * (4 + 26) +
        // 175 = 11275. The half card at the end brings the card's middle to the stop rather than
        // its left end.
        const float distance = step * float(_winningIndex + _additionalRolls * cards) + ElementWidth / 2;
        // The tween hands over the whole way so far, so the strip moves by the difference from the
        // last call, which the lambda keeps in its own copy of moved.
        auto roll = [this, step, moved = 0.0f](float way) mutable {
            MoveBy(moved - way);
            // Knocks when a step's boundary is passed: with a step of 370, going from 360 to 380
            // changes 0 to 1. A frame that passes several boundaries knocks once.
            if (int(way / step) > int(moved / step)) WheelPointer::Knock(*_pointer, true, _tick);
            moved = way;
            RollOver();
        };
        co_await Tween::Value(*this, 0, distance, _rollDuration, roll).SetEase(_animationEasing).Done();
        _onDone.Invoke();
    }

    void RollOver() {
        const float targetEdge = _targetRect->WorldRect().min.x;
        // A loop, because one frame can carry several children past the edge. Taking the first
        // child away pulls the rest left by its width and one gap, so the strip moves right by as
        // much and the visible cards stay where they are. The layout must run before the next
        // child's edge is read.
        while (Object().Child(0).WorldRect().max.x < targetEdge) {
            SceneObject& first = Object().Child(0);
            first.SetAsLastSibling();
            MoveBy(first.Size().x + _spacing);
            Layout::Now(Object());
        }
    }

    void MoveBy(float x) { Object().SetLocalPosition(Object().LocalPosition() + Vec3{x, 0, 0}); }

    Ref<SceneObject> _targetRect, _pointer;
    Ref<SceneObject> _rewardCoinsPrefab, _rewardMultiplierPrefab, _rewardJackpotPrefab, _rewardSeparatorPrefab;
    int _additionalRolls = 0;
    float _rollDuration = 1, _rollDelay = 0;
    Easing _animationEasing;
    Asset<SoundClip> _tick;
    Event<> _onDone;

    float _spacing = 0;
    int _winningIndex = 0;
    Injected<WOTManager> _wotManager;
    Injected<Container> _container;
};
EXPOSE(WOTRollingLoop, Component, _targetRect, _pointer, _rewardCoinsPrefab, _rewardMultiplierPrefab,
       _rewardJackpotPrefab, _rewardSeparatorPrefab, _additionalRolls, _rollDuration, _rollDelay, _animationEasing,
       _tick, _onDone, StartRoll)

}
