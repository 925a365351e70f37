// The week's wheel, its wedges, and what it has won.
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/wot/WOTManager.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/widgets/WheelPointer.h"

namespace App {

namespace {

// A seventh of a full turn, cut to three decimals: 7 * 51.428 = 359.996.
constexpr float WedgeAngle = 51.428f;                 // degrees
constexpr float MultiplierDelay = 1, CountUpTime = 1; // seconds

}

// It turns about the wheel's middle.
class WOTPivotedWedge : public Component {
public:
    // Days count from 1, so day 1 takes the first sprite. A day of 0, or one past the end of the
    // list, makes at() throw.
    void SetWedgeColorToDay(int day) { Dress(_wedgeDays.at(std::size_t(day - 1))); }
    void SetWedgeColorToToday() { SetWedgeColorToDay(_wotManager->DayOfWeek); }
    void SetWedgeRewardToTodays() { SetWedgeRewardToDay(_wotManager->DayOfWeek); }
    void ShowMultiplierLabel() { _multiplierLabel->Object().SetActive(true); }

    // As it was before today's multiplier.
    void SetWedgeRewardToDay(int day) {
        // A day without a reward leaves the wedge as it is. The jackpot hides the container with
        // the texts and takes its own sprite. A reward that is neither jackpot nor cash shows the
        // container but keeps the former colour and texts.
        const WOTWedgeReward* reward = _wotManager->WedgeOf(day);
        if (!reward) return;
        const bool isJackpot = reward->WedgeType == WOTWedgeType::Jackpot;
        _wedgeRewardContainer->SetActive(!isJackpot);
        if (isJackpot) return Dress(_jackpotWedge);
        if (!reward->Cash) return;
        SetWedgeColorToDay(day);
        // Cash already includes today's multiplier, so it is divided out here: 3000 at a
        // multiplier of 3 shows as 1000 until ApplyMultiplier counts it up. Without a multiplier
        // the amount is divided by 1.
        ShowCoins(*reward->Cash / _wotManager->TodaysMultiplier().value_or(1));
        _multiplierLabel->SetText(reward->Multiplier ? fmt::format("{0}x", *reward->Multiplier) : "");
    }

    // Counts the label up from the amount that SetWedgeRewardToDay showed to the full cash. Wedges
    // without cash, or days without a reward, are left alone.
    void ApplyMultiplier(int day, float multiplier) {
        const WOTWedgeReward* reward = _wotManager->WedgeOf(day);
        if (!reward || !reward->Cash) return;
        const double cash = *reward->Cash;
        // The start is cut to a whole number: 1000 at a multiplier of 3 starts from 333. On
        // completion the short form used while counting gives way to the thousands format.
        Tween::Number(*this, std::trunc(cash / multiplier), cash, CountUpTime, [this](double now) { ShowCoins(now); })
            .SetEase(Ease::Linear)
            .OnComplete([this, cash] { _coinsLabel->SetText(NumberExtensions::FormatWithThousandsSuffix(cash)); });
    }

private:
    // The winner's look comes after today's colour and may replace it. The multiplier's text can
    // be set by then, but it stays hidden until ShowMultiplierLabel is called.
    void Awake() override {
        if (!_isDressed) SetWedgeColorToToday();
        if (_setToWinner && _wotManager->ExpectedWheelWinDay) ShowWinner(*_wotManager->ExpectedWheelWinDay);
        _multiplierLabel->Object().SetActive(false);
    }

    // With all that it pays.
    void ShowWinner(int day) {
        // This writes the amount without the multiplier, so the full amount has to be written
        // after it. In the other order the smaller number would remain.
        SetWedgeRewardToDay(day);
        if (const WOTWedgeReward* reward = _wotManager->WedgeOf(day); reward && reward->Cash)
            _coinsLabel->SetText(NumberExtensions::FormatWithCommas(std::trunc(*reward->Cash)));
    }

    void ShowCoins(double coins) {
        _coinsLabel->SetText(Utils_SeparateThousands::ShortFormRounded(Saturating::Whole(coins)));
    }
    void Dress(Asset<Sprite> sprite) {
        _wedge->SetSprite(std::move(sprite));
        _isDressed = true;
    }

    Asset<Sprite> _jackpotWedge;
    // Ordered by day, with day 1 at index 0.
    std::vector<Asset<Sprite>> _wedgeDays;
    bool _setToWinner = false;
    Ref<Image> _wedge;
    Ref<SceneObject> _wedgeRewardContainer;
    Ref<Text> _coinsLabel, _multiplierLabel;
    bool _isDressed = false; // it may be told its day before it wakes
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTPivotedWedge, Component, _jackpotWedge, _wedgeDays, _setToWinner, _wedge, _wedgeRewardContainer, _coinsLabel,
       _multiplierLabel, SetWedgeColorToDay, SetWedgeColorToToday, SetWedgeRewardToDay, SetWedgeRewardToTodays,
       ShowMultiplierLabel)

// Today's wedge lies under the pointer, the earlier ones follow it clockwise.
class WOTWheel : public Component {
    void Awake() override {
        const auto& collected = _wotManager->CollectedWheelWedges;
        for (const WOTWedge& each : collected) {
            WOTPivotedWedge& wedge =
                Instantiate(*_wedgePrefab, {.parent = _wedgeContainer.Get(), .container = _container.Get()});
            // The pointer difference counts the wedges collected after this one, which needs them
            // to lie side by side in memory. Three wedges are turned by -102.856, -51.428 and 0
            // degrees, so the newest stays unturned.
            wedge.Object().SetLocalRotation(float(&collected.back() - &each) * -WedgeAngle);
            wedge.SetWedgeRewardToDay(each.DayNumber);
            _wedges.push_back(&wedge);
        }
        // Skipping leaves all wedges visible and starts the count-up at once. Otherwise the newest
        // wedge is hidden, and AddTodaysWedge brings it in later.
        if (_wotManager->SkipToSpin) {
            UnlockSpin();
            ApplyWedgesMultiplier();
        } else if (!_wedges.empty()) {
            _wedges.back()->Object().SetActive(false);
        }
    }

    // Needs at least one collected wedge, because back() has no meaning on an empty list. The
    // multiplier follows one second after the lock animation starts.
    void AddTodaysWedge() {
        _wedges.back()->Object().SetActive(true);
        Animator& animator = *_wedges.back()->Get<Animator>();
        animator.Play("Pivoted Wedge Lock");
        animator.Advance(0);
        After(*this, MultiplierDelay, [this] { ApplyWedgesMultiplier(); });
    }

    void ApplyWedgesMultiplier() {
        // With no multiplier today nothing counts up and _onMultiplied is not raised, so its
        // listeners can't rely on being called.
        const auto multiplier = _wotManager->TodaysMultiplier();
        if (!multiplier) return;
        // The position stands for the day here, so the collected list has to begin with day 1 and
        // run on without gaps.
        for (int day = 1; auto& wedge : _wedges)
            wedge->ApplyMultiplier(day++, *multiplier);
        _onMultiplied.Invoke();
    }

    void UnlockSpin() {
        // Callers needn't check the day: before the last day of the week this does nothing. After
        // StartSpin it can't enable the button again.
        if (_wotManager->DayOfWeek != WOTDaysOfWeek || _hasSpun) return;
        _spinButton->SetSprite(_spinUnlockedSprite);
        _spinButtonEffect->SetActive(true);
        _spinButton->Get<Button>()->SetEnabled(true);
    }

    void StartSpin() {
        _hasSpun = true;
        _spinButton->Get<Button>()->SetEnabled(false);
        Get<Animator>()->Play("Wheel Outro");
        // Needs a known winning day, as value() throws without one.
        const int wedgesToGo = WOTDaysOfWeek - _wotManager->ExpectedWheelWinDay.value();
        // The last day's wedge is already under the pointer, so a win there takes whole turns
        // only. In a seven-day week, a win on day 5 with 3 additional rotations gives 3 * 360 + 2
        // * 51.428 = 1182.856 degrees.
        const float angle = float(_additionalRotations) * 360 + float(wedgesToGo) * WedgeAngle;
        auto turn = [this](float to) { WheelPointer::TurnWheel(*_wedgeContainer, to, WedgeAngle, *_pointer, _tick); };
        Tween::Value(*this, 0, angle, _spinDuration, turn).SetEase(_spinEasing).OnComplete([this] {
            _winnerHighligh->SetActive(true);
            _onSpinFinished.Invoke();
        });
        // The request doesn't wait for the wheel to stop. Without a request service the wheel
        // still turns and _onSpinFinished is still raised.
        if (!_requestService) return;
        SendSpin();
        _loginResponses->OnReceived().Subscribe(*this, [this] { SendSpin(); }); // it may be lost; it pays once
    }

    void SendSpin() { _requestService->SendExtensionRequest(ServerCommands::WOTCollectSpin); }

    int _additionalRotations = 0;
    float _spinDuration = 1;
    Easing _spinEasing;
    Event<> _onSpinFinished, _onMultiplied;
    Asset<Sprite> _spinUnlockedSprite;
    Asset<SoundClip> _tick;
    Ref<WOTPivotedWedge> _wedgePrefab;
    Ref<Image> _spinButton;
    Ref<SceneObject> _wedgeContainer, _spinButtonEffect, _winnerHighligh, _pointer;

    // In the order of CollectedWheelWedges, so back() is the newest.
    std::vector<Ref<WOTPivotedWedge>> _wedges;
    bool _hasSpun = false;
    Injected<WOTManager> _wotManager;
    Injected<Container> _container;
    Injected<IRequestService> _requestService; // none in the testing panel
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
};
EXPOSE(WOTWheel, Component, _additionalRotations, _spinDuration, _spinEasing, _onSpinFinished, _onMultiplied,
       _spinUnlockedSprite, _tick, _wedgePrefab, _spinButton, _wedgeContainer, _spinButtonEffect, _winnerHighligh,
       _pointer, AddTodaysWedge, ApplyWedgesMultiplier, UnlockSpin, StartSpin)
ANIMATION_NEEDS(WOTWheel, "", State("Wheel Outro"))

class WOTWheelRewardsPopup : public Component {
    // Shows one of the two panels. When no winner is found, the wedge panel is the one shown.
    void Start() override {
        const WOTWedgeReward* winner = _wotManager->WedgeOf(_wotManager->ExpectedWheelWinDay);
        const bool isJackpot = winner && winner->WedgeType == WOTWedgeType::Jackpot;
        _jackpotPanel->SetActive(isJackpot);
        _wedgePanel->SetActive(!isJackpot);
    }

    Ref<SceneObject> _jackpotPanel, _wedgePanel;
    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTWheelRewardsPopup, Component, _jackpotPanel, _wedgePanel)

}
