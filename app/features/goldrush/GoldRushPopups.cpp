/*
 * Shows a board's reward, or the toast that its time is over. Init fills in the amount and plays
 * the music, and a press on the button flies the pending coins and then calls back to whoever
 * opened the popup. The press itself does not close anything: the opener hides the popup from its
 * callback. Hiding calls Credit on the same coins, so a popup that goes away without a press
 * reaches them too.
 */
#include "app/features/goldrush/GoldRushPopups.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceBuilder.h"

namespace App {

EXPOSE(GoldRushRewardPopupBase, Popup, _animator, _hideClip, _rewardValueText, _coinsFlyPoint, _button,
       _buttonClickClip, _musicClip, _coinsSound)
ANIMATION_NEEDS(GoldRushRewardPopupBase, "_animator", State("Hide"))
EXPOSE(GoldRushLevelUpPopup, GoldRushRewardPopupBase)
EXPOSE(GoldRushGrandPrizePopup, GoldRushRewardPopupBase)
EXPOSE(GoldRushTimeEndedToast, ToastBase, _showClip)

void GoldRushRewardPopupBase::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    auto* reward = dynamic_cast<Settings*>(settings.get());
    // Settings of another type leave the popup without amount, button handler and music.
    if (!reward) return;
    _rewardValueText->SetText(NumberExtensions::FormatWithCommas(reward->RewardValue));
    // Both handlers keep a plain pointer into the settings, which therefore have to live as long
    // as these subscriptions.
    _button->onClick.Add(*this, [this, reward] { Collect(*reward); });
    OnHide.Subscribe(*this, [reward] { reward->Coins.Credit(); });
    _audioManager->PlayAudioEffect({.Clip = _musicClip, .SilenceOthers = true});
}

void GoldRushRewardPopupBase::Collect(Settings& settings) {
    _audioManager->PlayOneShot(_buttonClickClip);
    // The coins take off before the callback, because the callback may hide the popup and so run
    // Credit.
    settings.Coins.Fly(_coinsFlyPoint->Position()).WithCoinsPanel().WithSound(_coinsSound).Show();
    if (settings.OnButtonClick) settings.OnButtonClick();
}

void GoldRushRewardPopupBase::ClosePopup() {
    _animator->Play("Hide");
    // Hide waits for the clip's length, or the closing animation would be cut off.
    After(*this, _animator->ClipLength(_hideClip), [this] { Hide(); });
}

void GoldRushTimeEndedToast::Show(std::function<void()> onComplete) {
    ToastBase::Show(std::move(onComplete));
    _audioManager->PlayOneShot(_showClip);
}

namespace {

// The callback keeps popup as a view, so the text passed in has to outlive it, as the literals
// below do.
void ShowSample(Container& services, std::string_view popup, double coins) {
    auto& popups = services.Resolve<IPopupManager>();
    auto settings = std::make_shared<GoldRushRewardPopupBase::Settings>();
    settings->RewardValue = coins;
    settings->OnButtonClick = [&popups, popup] { popups.HidePopup(popup); };
    popups.ShowPopup(popup, settings);
}

const ViewSample levelUp("GoldRushLevelUpPopup",
                         [](Container& services) { ShowSample(services, "GoldRushLevelUpPopup", 300'000); });
const ViewSample grandPrize("GoldRushGrandPrizePopup",
                            [](Container& services) { ShowSample(services, "GoldRushGrandPrizePopup", 5'000'000); });

}

}
