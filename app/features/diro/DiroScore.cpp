// How the pot game stands: the total, the ladder of multipliers, and the strikes.
#include "app/core/texts/NumberExtensions.h"
#include "app/features/diro/DiroManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/templates/Expose.h"
#include "runtime/text/Text.h"

namespace App {

using NumberExtensions::FormattingOption;

namespace {

// Seconds after a pot has broken, when its effects have arrived.
constexpr double CountUpDelay = 1, CountDownDelay = 2.35, LadderDelay = 3, MarkDelay = 2;
constexpr float CountDuration = 2;
constexpr float MarkDistance = 0.75f * PixelsPerUnit;

// The true takes in inactive objects as well, so whichever side of a strike mark is hidden at the
// time gets the words too.
void SetAllTexts(const SceneObject& object, const std::string& words) {
    for (Text* text : object.GetAllInChildren<Text>(true))
        text->SetText(words);
}

}

// Shows the total and counts it up or down. _previousSum keeps the amount now on the label, even
// in the middle of a count, so the next count goes on from what the player sees.
class DiroWinAmountDisplay : public Component {
public:
    enum class Direction { Up, Down };

    void SetAmount() {
        // A count still running would overwrite the label at its next step.
        _counting.Stop();
        SetAmount(_diroManager->Model.SumCollected, FormattingOption::None);
    }
    void SetAmount(double amount, FormattingOption option) {
        _previousSum = amount;
        _rewardLabel->SetText(NumberExtensions::FormatWithCommas(amount, option));
    }
    void AnimateAmount(Direction direction);

private:
    void Awake() override;

    Injected<DiroManager> _diroManager;
    Injected<IAudioManager> _audioManager;

    Ref<Text> _rewardLabel;
    Asset<SoundClip> _moneyRollUp, _moneyRollDown;
    Ref<Animator> _rewardLabelAnimator;
    double _previousSum = 0;
    TweenHandle _counting;
};
EXPOSE(DiroWinAmountDisplay, Component, _rewardLabel, _moneyRollUp, _moneyRollDown)
ANIMATION_NEEDS(DiroWinAmountDisplay, "", State("WinWin"), State("winlose"))

void DiroWinAmountDisplay::Awake() {
    _rewardLabelAnimator = Get<Animator>();
    SetAmount();
    _diroManager->OnGetResponse.Subscribe(*this, [this] { SetAmount(); });
    _diroManager->OnCollectedResponse.Subscribe(*this, [this](const DiroModel& model) {
        const DiroItemType found = model.CollectedItem->Type;
        if (found == DiroItemType::coins) After(*this, CountUpDelay, [this] { AnimateAmount(Direction::Up); });
        if (found == DiroItemType::strike) After(*this, CountDownDelay, [this] { AnimateAmount(Direction::Down); });
    });
}

// The direction picks just the animation and the sound; which way the number runs follows from the
// two sums. A strike that cuts 18000 to 16200 starts the count at 2.35 seconds and ends it 2
// seconds later.
void DiroWinAmountDisplay::AnimateAmount(Direction direction) {
    // Read after the delay, so it includes any pot answered in the meantime. That pot's own count
    // then starts from wherever this one has got to.
    const double sum = _diroManager->Model.SumCollected;
    // Chosen from the final sum and kept for the whole count, so the format does not change
    // halfway.
    const auto option = NumberExtensions::GetFormattingOption(sum);
    _counting.Stop();
    _counting =
        Tween::Number(*this, _previousSum, sum, CountDuration, [=, this](double shown) { SetAmount(shown, option); });
    _rewardLabelAnimator->Play(direction == Direction::Up ? "WinWin" : "winlose");
    _audioManager->PlayOneShot(direction == Direction::Up ? _moneyRollUp : _moneyRollDown);
}

// The numbers go to the animator as StateIndex: Standby 0, Active 1, Done 2. Reordering the names
// would change what the rungs show.
enum class MultiplierState { Standby, Active, Done };

// One rung.
class DiroMultiplierDisplay : public Component {
public:
    // A ladder may have more rungs than the game has multipliers. Ask this before calling
    // Multiplier, which throws beyond the end of the list.
    bool HasMultiplier() const { return _multiplierIndex < std::ssize(_diroManager->Model.MultiplierList); }
    int64_t Multiplier() const { return _diroManager->Model.MultiplierList.at(std::size_t(_multiplierIndex)); }

    void RefreshState() {
        if (!HasMultiplier()) return;
        using enum MultiplierState;
        const int64_t current = _diroManager->Model.CurrentMultiplier;
        // Compared by value, not by place. With the list 1, 2, 3, 5, 10 and a current multiplier
        // of 2, rung 1 is Done, rung 2 Active and the others Standby.
        _myAnimator->SetInt("StateIndex", int(Multiplier() < current    ? Done
                                              : Multiplier() == current ? Active
                                                                        : Standby));
    }

private:
    void Awake() override {
        _myAnimator = Get<Animator>();
        // A surplus rung hides itself and subscribes to nothing, so the handler below can rely on
        // there being a multiplier.
        if (!HasMultiplier()) return Object().SetActive(false);
        SetAllTexts(Object(), fmt::format("x{}", Multiplier()));
        _diroManager->OnCollectedResponse.Subscribe(*this, [this](const DiroModel& model) {
            // Set when the answer arrives, ahead of the ladder's own delay, so the effect that
            // follows this position is in place before the rung lights up.
            if (Multiplier() == model.CurrentMultiplier) _diroManager->MultiplierAnimationTarget = Object().Position();
        });
    }

    Injected<DiroManager> _diroManager;
    int32_t _multiplierIndex = 0;
    Ref<Animator> _myAnimator;
};
EXPOSE(DiroMultiplierDisplay, Component, _multiplierIndex)
ANIMATION_NEEDS(DiroMultiplierDisplay, "", Parameter("StateIndex"))

class DiroMultiplierController : public Component {
public:
    void RefreshLadder() {
        for (auto& rung : DiroMultiplierDisplays)
            rung->RefreshState();
    }

private:
    // The rungs fetch their animators in Awake, so the first refresh waits for Start.
    void Start() override {
        RefreshLadder();
        // Just the broken pots are delayed, to let the multiplier's flight end. A whole game has
        // no flight to wait for and refreshes the ladder at once.
        _diroManager->OnCollectedResponse.Delay(LadderDelay)
            .Merge(_diroManager->OnGetResponse)
            .Subscribe(*this, [this] { RefreshLadder(); });
    }

    Injected<DiroManager> _diroManager;
    std::vector<Ref<DiroMultiplierDisplay>> DiroMultiplierDisplays;
};
EXPOSE(DiroMultiplierController, Component, DiroMultiplierDisplays)

// Keeps an effect on the rung that is in force.
class DiroMultiplierPositioner : public Component {
    // Read anew in each frame, so the effect follows whichever rung wrote the position last.
    void Update() override { Object().SetPosition(_diroManager->MultiplierAnimationTarget); }

    Injected<DiroManager> _diroManager;
};
EXPOSE(DiroMultiplierPositioner, Component)

class DiroStrikeMark : public Component {
public:
    // A penalty of 10 is written as -10%; a mark without one gets an empty text.
    void Init(int32_t strikeIndex, std::optional<float> penalty) {
        _strikeIndex = strikeIndex;
        SetAllTexts(Object(), penalty ? fmt::format("-{}%", *penalty) : "");
        SetStrike();
    }
    void SetStrike() {
        // The index counts from 0, so with 1 strike mark 0 is filled and mark 1 is still empty.
        const bool isFilled = _strikeIndex < _diroManager->Model.CurrentStrikes;
        _filled->SetActive(isFilled);
        _empty->SetActive(!isFilled);
    }

private:
    void Awake() override {
        _diroManager->OnGetResponse.Subscribe(*this, [this](const DiroModel& model) {
            SetStrike();
            // After a purchase the target must stay on the mark whose strike was undone, because
            // DiroController flashes its lightning there. The new count would point to another
            // mark.
            if (!model.JustPurchased) OfferAsTarget(); // a game may open on its last strike, which can be undone
        });
        _diroManager->OnCollectedResponse.Subscribe(*this, [this] {
            // The target is needed at once, since the pot reads it after 1 second, while the mark
            // itself fills in only when the lightning reaches it.
            OfferAsTarget();
            After(*this, MarkDelay, [this] { SetStrike(); });
        });
    }
    void OfferAsTarget() {
        // With 3 strikes this is mark 2. With none the result is -1, which fits no mark, and the
        // target stays where it was.
        if (_diroManager->Model.CurrentStrikes - 1 == _strikeIndex)
            _diroManager->StrikeAnimationTarget = Object().Position();
    }

    Injected<DiroManager> _diroManager;
    Ref<SceneObject> _empty, _filled;
    int32_t _strikeIndex = 0;
};
EXPOSE(DiroStrikeMark, Component, _empty, _filled)

class DiroStrikes : public Component {
    // Builds the row once, so the model must already hold the game when this object wakes.
    void Awake() override {
        const DiroModel& model = _diroManager->Model;
        const std::vector<float>& penalties = model.StrikesPenalties;
        for (int32_t i = 0; i < model.MaxStrikes; ++i) {
            DiroStrikeMark& mark = Instantiate(*_strikeMarkPrefab, {&Object()});
            mark.Init(i, i < std::ssize(penalties) ? std::optional(penalties[std::size_t(i)]) : std::nullopt);
            // Centres the row on this object: 3 marks stand at -1, 0 and 1 times the distance, 2
            // marks at -0.5 and 0.5.
            mark.Object().SetAnchoredPosition({MarkDistance * (float(i) - float(model.MaxStrikes - 1) / 2), 0});
        }
    }

    Injected<DiroManager> _diroManager;
    Ref<DiroStrikeMark> _strikeMarkPrefab;
};
EXPOSE(DiroStrikes, Component, _strikeMarkPrefab)

}
