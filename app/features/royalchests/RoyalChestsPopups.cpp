/*
 * Plays the entrance and exit that the chest popups share, counts up a reward, and handles the
 * buttons and the chest's flight on the win popup. Show silences the music and Hide brings it
 * back, so the two belong in pairs. The samples at the top open the popups through the real
 * controllers once the configs have loaded.
 */
#include "app/features/royalchests/RoyalChestsPopups.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/features/royalchests/RoyalChestsMachineTrayController.h"
#include "app/features/royalchests/RoyalChestsWinController.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"

namespace App {

EXPOSE(RoyalChestPopup, Popup, AnimatorView, _chestParent)
EXPOSE(RoyalChestsOpenPopup, RoyalChestPopup, CollectButton, FloatingCoinsStartTransform, _rewardAmountText,
       _countSound)
EXPOSE(RoyalChestsWinPopup, RoyalChestPopup, AcceptButton, SkipButton, MachineTrayParent, _flight)
EXPOSE(RoyalChestsInfoPopup, Popup, PaginationView)

namespace {

constexpr float FanfareDelay = 0.1f, CountSeconds = 0.5f;

void WhenConfigured(Container& services, std::function<void()> show) {
    auto& manager = services.Resolve<RoyalChestsManager>();
    manager.LoadConfigs();
    // The controllers read configs through getters that dereference the asset, so show must not
    // run before this turns true.
    manager.IsConfigured.FirstEquals(true).Subscribe(manager, show);
}

const ViewSample opened(RoyalChestsOpenPopup::Key, [](Container& services) {
    WhenConfigured(services, [&services] {
        RoyalChestData chest;
        chest.Type = RoyalChestType::Diamond;
        services.Resolve<RoyalChestsLobbyTrayController>().ShowOpenPopup(850'000, chest);
    });
});
const ViewSample won(RoyalChestsWinPopup::Key, [](Container& services) {
    WhenConfigured(services, [&services] {
        services.Resolve<RoyalChestsWinController>().ShowWinPopup(RoyalChestType::Platinum, "sample", "");
    });
});

}

void RoyalChestPopup::Show(std::function<void()> onComplete) {
    _audioManager->SilenceMusic(true);
    Popup::Show([this, onComplete] {
        // The fanfare comes a moment after the popup is up, while onComplete is called at once and
        // does not wait for it.
        After(*this, FanfareDelay, [this] { _audioManager->PlayOneShot(Fanfare()); });
        if (onComplete) onComplete();
    });
}

void RoyalChestPopup::Hide(std::function<void()> onComplete) {
    _audioManager->SilenceMusic(false);
    Popup::Hide(std::move(onComplete));
}

void RoyalChestsOpenPopup::CountUp(double reward) {
    using namespace NumberExtensions;
    auto end = [this, reward] {
        _rewardAmountText->SetText(FormatWithCommas(reward));
        AnimatorView->TriggerAnimation(_manager->AnimationConfig().CollectButtonChestPopupAnimationTriggerName);
    };
    // Amounts such as 0 or 0.005 skip the sound and the count, yet still get their text and the
    // button's animation, without which the popup could not be left.
    if (std::abs(reward) < 0.009) return end();
    // Taken from the final amount, so that the format stays the same while the number grows. For
    // 850,000 the count stands at 425,000 after 0.25 seconds.
    const auto option = NumberExtensions::GetFormattingOption(reward);
    _audioManager->PlayOneShot(_countSound);
    Tween::Number(*this, 0, reward, CountSeconds,
                  [this, option](double value) { _rewardAmountText->SetText(FormatWithCommas(value, option)); })
        .SetEase(Ease::Linear)
        .OnComplete(end);
}

void RoyalChestsWinPopup::Start() {
    SkipButton->onClick.Add(*this, [this] { _audioManager->PlayOneShot(_manager->SoundConfig().SkipSound); });
}

void RoyalChestsWinPopup::MakeButtonsInteractable(bool interactable) {
    AcceptButton->SetInteractable(interactable);
    SkipButton->SetInteractable(interactable);
}

void RoyalChestsWinPopup::SetFlyAnimationTarget(SceneObject* target) {
    // Without a target there is no flight, so the event is raised here, and whoever waits for the
    // arrival can go on.
    if (!target) return OnFinishedMovingChest().Invoke();
    _flight->SetTarget(target);
    _flight->CalculateTransformations();
}

}
