// What the player sees when a challenge in a slot is completed, or has run out of time.
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/challenges/ChallengePopupSettings.h"
#include "app/features/challengesv2/ChallengesV2CompletionHelper.h"
#include "app/features/challengesv2/ChallengesV2Widget.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

// One row of the rewards popup, with a text and one of two images: _icon for the popup's own
// sprites, _iconRawImage for downloaded pictures. SetRawImage switches them against each other, so
// they are never both visible.
class ChallengesV2RewardsListItem : public Component {
public:
    void SetSprite(Asset<Sprite> sprite, std::string_view text) {
        _icon->SetSprite(std::move(sprite));
        _amount->SetText(text);
        SetRawImage(false);
    }

    // The template's picture stands in until that one has come.
    void SetImageFromUrl(const std::string& url, std::string_view text) {
        _amount->SetText(text);
        // An empty result means that nothing was loaded, and the template's picture then stays.
        _imageDownload->LoadImage(url, _iconRawImage,
                                  Bound(*this, [this](const std::string& loaded) { SetRawImage(!loaded.empty()); }),
                                  true, {}, false);
    }

    void SetRawImage(bool raw) {
        _iconRawImage->SetEnabled(raw);
        _icon->SetEnabled(!raw);
    }

private:
    Ref<Image> _icon, _iconRawImage;
    Ref<Text> _amount;
    Injected<IImageDownloadManager> _imageDownload;
};
EXPOSE(ChallengesV2RewardsListItem, Component, _icon, _iconRawImage, _amount)

class ChallengesV2RewardsPopup : public Popup {
public:
    struct Settings : PopupSettings {
        ChallengesV2StatePtr RelatedState;
        bool IsPaid = false; // the popup's word, for OnHide
    };

    void Init(std::shared_ptr<PopupSettings> settings) override {
        // The cast has to come before the move below empties the pointer. Settings of another type
        // give null, so nothing is filled in and the collect button just closes the popup. With
        // the right type, RelatedState must already be set.
        if ((_settings = std::dynamic_pointer_cast<Settings>(settings))) InitState(*_settings->RelatedState);
        Popup::Init(std::move(settings));
    }

private:
    // Rows are only added here and never removed, so this is meant to run once for each popup.
    void InitState(const ChallengesV2State& state) {
        const ChallengeRewardsData& rewards = state.Rewards;
        _imageDownload->LoadImage(state.ClientRewardPopupBackgroundURL, _popupBackground,
                                  Bound(*this,
                                        [this](const std::string& loaded) {
                                            // The colour tints the image, and white lets the
                                            // loaded picture show in its own colours. After a
                                            // failed load the template's tint remains.
                                            if (!loaded.empty()) _popupBackground->SetColor(Color::White());
                                        }),
                                  false, {}, false);
        // The amount's parent is switched, so whatever surrounds the number goes with it. A
        // missing amount compares as less than 0, so it hides the block just as 0 does.
        _coinsAmount->Object().Parent()->SetActive(rewards.CashAmount > 0);
        if (rewards.CashAmount > 0) _coinsAmount->SetText(NumberExtensions::FormatWithCommas(*rewards.CashAmount));
        _extraBenefitsBar->SetActive(rewards.Minigames || !rewards.DiroIconUrl.empty() || rewards.BlastPicks ||
                                     rewards.LotteryTickets || rewards.VipPoints);

        if (rewards.Minigames)
            for (auto& game : *rewards.Minigames)
                AddRow().SetImageFromUrl(game.MinigameIconURL, "Minigame");
        if (!rewards.DiroIconUrl.empty()) AddRow().SetImageFromUrl(rewards.DiroIconUrl, "Diro");
        // One comparison covers both a missing count and 0, and only a count that exists is read.
        // Three picks give "X3".
        if (rewards.BlastPicks > 0) AddRow().SetSprite(_blastPicksSprite, fmt::format("X{}", *rewards.BlastPicks));
        if (rewards.LotteryTickets > 0)
            AddRow().SetSprite(_lotteryTicketsSprite, fmt::format("X{}", *rewards.LotteryTickets));
        if (rewards.VipPoints > 0)
            AddRow().SetSprite(_vipPointsSprite,
                               Utils_SeparateThousands::ShortFormRounded(*rewards.VipPoints) + " VIP Points");
    }

    // Adds a row and shrinks the whole container once its rows no longer fit side by side. The
    // count includes the new row, and all rows are taken to be as wide as this one. In a container
    // 600 wide, three rows of 200 keep the scale at 1, while a fourth needs 800 and gives 0.75.
    ChallengesV2RewardsListItem& AddRow() {
        auto& row =
            *Instantiate(*_rewardItemPrefab, {.parent = _rewardsContainer.Get()}).Get<ChallengesV2RewardsListItem>();
        const float needed = row.Object().Size().x * float(_rewardsContainer->ChildCount());
        _rewardsContainer->SetLocalScale(std::min(1.0f, _rewardsContainer->Size().x / needed));
        return row;
    }

    void OnCollectClicked() {
        if (!_settings) return Hide();
        // Stays off from here on, because the popup closes whether or not the reward was paid.
        _collectButton->SetInteractable(false);
        _completionHelper->RequestDelayedCompletion({.State = _settings->RelatedState,
                                                     .Origin = Object().Position(),
                                                     .FromPopup = true,
                                                     .OnEnd = Bound(*this, [this](bool isPaid) {
                                                         // Has to be stored before Hide, since the flow's
                                                         // OnHide reads it to decide whether to offer the
                                                         // claim again.
                                                         _settings->IsPaid = isPaid;
                                                         Hide();
                                                     })});
    }

    Asset<Sprite> _blastPicksSprite, _lotteryTicketsSprite, _vipPointsSprite;
    Ref<Image> _popupBackground;
    Asset<Template> _rewardItemPrefab;
    Ref<SceneObject> _rewardsContainer, _extraBenefitsBar;
    Ref<Text> _coinsAmount;
    Ref<Button> _collectButton;
    Injected<IImageDownloadManager> _imageDownload;
    Injected<ChallengesV2CompletionHelper> _completionHelper;
    std::shared_ptr<Settings> _settings;
};
EXPOSE(ChallengesV2RewardsPopup, Popup, _blastPicksSprite, _lotteryTicketsSprite, _vipPointsSprite, _popupBackground,
       _rewardItemPrefab, _rewardsContainer, _extraBenefitsBar, _coinsAmount, _collectButton, OnCollectClicked)

// After a collect that failed, every kind of challenge waits for a tap on its claim button.
class ChallengesV2CompletionFlow : public ChallengesV2Widget {
    static constexpr std::string_view ChallengeCompleteAnimation = "Completion Sequence";
    // Seconds from the start of the animation, not lengths of the steps. The routine waits for the
    // differences: 0.5, then 1.5, then 2.
    static constexpr double CheckmarkAt = 0.5, RewardAt = 2, EndAt = 4;

    void Start() override {
        SetupChallengeCompletion();
        SetupChallengeExpiration();
    }

    void SetupChallengeCompletion() {
        // Reacts once, so a later change of the property cannot start a second animation and a
        // second collect.
        _challengeState->IsCompleted.FirstEquals(true).Subscribe(*this, [this] {
            Log::Info("Challenge {} marked as completed and starting rewards animation", _challengeState->ChallengeId);
            // Set before the routine starts, because that may first have to wait for the machine.
            _challengeState->IsLockedForAnimation.Set(true);
            StartRoutine(StartChallengeCompletionAnimations());
        });
    }

    // A provider machine only has to be idle, and the argument plays no part. Any other machine
    // must have finished loading, and its recovery state must equal the argument; without an
    // engine controller it counts as not recovering.
    bool IsMachineAt(bool recovery) const {
        if (_stateManager->GameCurrentState().Value() == GameState::ProviderMachine)
            return _stateManager->MachineCurrentState().Value() == MachineState::Idle;
        return _slotMachineManager->HasMachineFullyFinishedLoading().Value() &&
               recovery == (_slotEngineController && _slotEngineController->IsRecoveryData.Value());
    }

    // Plays the completion, shows the checkmark and then the reward on the icon, and chooses how
    // the reward is collected. With neither button nor popup it is requested as soon as the reward
    // shows, at 2 seconds. Otherwise the sequence runs to 4 seconds, and then the claim button or
    // the popup appears.
    Routine StartChallengeCompletionAnimations() {
        // A loaded machine with recovery data starts at once. In every other case the routine
        // waits for a machine without such data, so one that is still loading and then turns out
        // to recover is waited for until the recovery is over.
        if (!IsMachineAt(true)) co_await Until([this] { return IsMachineAt(false); });
        _mainIconAnimator->Play(ChallengeCompleteAnimation);
        if (_audioManager) _audioManager->PlayOneShot(_completeSound);
        co_await Seconds(CheckmarkAt);
        SwapIconToCheckmark();
        co_await Seconds(RewardAt - CheckmarkAt);
        SwapIconToMinigame();
        if (!_challengeState->UseCollectButton && !HasPopup()) co_return ReceiveMoney();
        co_await Seconds(EndAt - RewardAt);
        // With UseCollectButton a popup is not lost: ClaimButtonPressed opens it after the tap.
        _challengeState->UseCollectButton ? OfferClaim() : DisplayRewardsPopup();
    }

    // Without a popup manager the reward is collected directly, as if no popup were configured.
    bool HasPopup() const { return _challengeState->ShowClientRewardPopup && _popupManager; }

    void SwapIconToCheckmark() { ShowOnIcon(_checkmark); }

    // The Diro icon goes before the minigame's, and the coin stands for a reward that has neither.
    void SwapIconToMinigame() {
        const std::string& game =
            _challengeState->DiroIconUrl.empty() ? _challengeState->MinigameIconUrl : _challengeState->DiroIconUrl;
        game.empty() ? ShowOnIcon(_coin) : LoadIcon(game, _mainIcon);
    }

    void ShowOnIcon(Asset<Sprite> sprite) {
        // A tween still running on the icon could go on changing it after the new sprite is set.
        Tween::StopAll(_mainIcon->Object());
        _mainIcon->SetColor(Color::White());
        _mainIcon->SetSprite(std::move(sprite));
        _mainIcon->SetNativeSize();
    }

    // Serves the first offer as well as the return after a collect that failed or a popup closed
    // unpaid, so it also enables the button that ClaimButtonPressed has disabled. The template may
    // lack the button, hence the check.
    void OfferClaim() {
        if (!_claimButton) return Log::Error("Challenges' _claimButton is null");
        _claimButton->Object().SetActive(true);
        _claimButton->SetInteractable(true);
    }

    void ClaimButtonPressed() {
        // Blocks a second tap while the first is handled. OfferClaim enables the button again if
        // the reward is not paid.
        _claimButton->SetInteractable(false);
        if (HasPopup()) return DisplayRewardsPopup();
        if (!_slotMachineInterruptService) return ReceiveMoney();
        _slotMachineInterruptService->RunEventWhenSlotEngineIdle(
            "A challenge's reward", Bound(*this, &ChallengesV2CompletionFlow::ReceiveMoney), [] { return true; });
    }

    // Asks the helper for the collect and reacts only to a failure. The shared pointer keeps the
    // challenge alive until the answer, even if the list drops it meanwhile.
    void ReceiveMoney() {
        _completionHelper->RequestDelayedCompletion({.State = _challengeState->shared_from_this(),
                                                     .Origin = Object().Position(),
                                                     .OnEnd = Bound(*this, [this](bool isPaid) {
                                                         if (!isPaid) OfferClaim();
                                                     })});
    }

    void DisplayRewardsPopup() {
        const auto settings = std::make_shared<ChallengesV2RewardsPopup::Settings>();
        settings->RelatedState = _challengeState->shared_from_this();
        // The reference points into the settings that hold this callback, so it lives as long as
        // they do. Capturing the shared pointer instead would make the settings own themselves,
        // and they would never be freed. IsPaid is read only on hiding, so a popup closed without
        // collecting brings the claim button back.
        settings->OnHide = Bound(*this, [this, &isPaid = settings->IsPaid] {
            if (!isPaid) OfferClaim();
        });
        _popupManager->ShowPopup("ChallengesV2RewardsPopup", settings);
    }

    void SetupChallengeExpiration() {
        // A challenge without a time limit gets no timer. The time left is read once, at the
        // start, and runs in real time, so slowing or pausing the game's time does not put off the
        // expiry.
        if (const auto left = _challengeState->SecondsLeft())
            After(
                *this, *left, [this] { ChallengeExpired(); }, TimeKind::Real);
    }

    void ChallengeExpired() {
        _challengeManager->RequestListAfterExpiry(_challengeState->ChallengeId);
        _challengeManager->RequestChallengeRemoval(_challengeState->ChallengeId);
    }

    Asset<Sprite> _checkmark, _coin;
    Asset<SoundClip> _completeSound;
    Ref<Button> _claimButton;
    Ref<Image> _mainIcon;
    Ref<Animator> _mainIconAnimator;
    // The popup, audio and interrupt services and the engine controller are tested before use, and
    // the flow does without them. The other services here have to exist.
    Injected<ChallengesV2CompletionHelper> _completionHelper;
    Injected<IPopupManager> _popupManager;
    Injected<IAudioManager> _audioManager;
    Injected<ISlotMachineInterruptService> _slotMachineInterruptService;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IStateManager> _stateManager;
    Injected<SlotEngineController> _slotEngineController;
};
EXPOSE(ChallengesV2CompletionFlow, ChallengesV2Widget, _checkmark, _coin, _completeSound, _claimButton, _mainIcon,
       _mainIconAnimator, ClaimButtonPressed)
OPTIONAL_REFERENCES(ChallengesV2CompletionFlow, _claimButton)
ANIMATION_NEEDS(ChallengesV2CompletionFlow, "_mainIconAnimator", State("Completion Sequence"))

namespace {

const ViewSample sample("ChallengesV2RewardsPopup", [](Container& services) {
    const auto settings = std::make_shared<ChallengesV2RewardsPopup::Settings>();
    // InitState reads RelatedState without a check, so even the sample needs one. Only its rewards
    // are filled in; the rest keeps its defaults.
    settings->RelatedState = MakeOwner<ChallengesV2State>();
    settings->RelatedState->Rewards = SampleChallenge().Rewards;
    services.Resolve<IPopupManager>().ShowPopup("ChallengesV2RewardsPopup", settings);
});

}

}
