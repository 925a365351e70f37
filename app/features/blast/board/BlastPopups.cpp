/*
 * Gives the board's popups their behaviour: the info popup can hide itself after five seconds, the
 * no-picks popups pass their clicks on as commands, and the reward popup pays out once. For a
 * reward, Init takes the settings and wires the button, Collect flies the coins, and only when
 * they land is OnCollect called.
 */
#include "app/features/blast/board/BlastPopups.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/ui/ViewSample.h"

namespace App {

EXPOSE(BlastInfoPopup, Popup)
EXPOSE(BlastNoPicksPopup, Popup, _buyButton, _playButton)
EXPOSE(BlastFillToPlayPopup, BlastNoPicksPopup)
EXPOSE(BlastOutOfTurnsPopup, BlastNoPicksPopup)
EXPOSE(BlastRewardPopup, Popup, _onlyStandardRewardObject, _onlyUltimateRewardObject, _amountText, _collectButton,
       _audioClip)

namespace {

constexpr double InfoStay = 5; // seconds

const ViewSample sample(BlastRewardPopup::Key, [](Container& services) {
    services.Resolve<IBlastManager>().IsActive.Set(true);
    auto reward = std::make_shared<BlastRewardPopup::Settings>();
    reward->Amount = 500'000;
    reward->UltimateReward = true;
    services.Resolve<IPopupManager>().ShowPopup(BlastRewardPopup::Key, reward);
});

}

void BlastInfoPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    // Only the popup's own Settings can ask for this; plain settings fail the cast and the popup
    // stays open.
    if (const auto own = std::dynamic_pointer_cast<Settings>(settings); own && own->AutoHide)
        After(*this, InfoStay, [this] { Hide(); });
}

void BlastNoPicksPopup::Start() {
    _buyButton->onClick.Add(*this, [this] { OnBuy.Execute(); });
    _playButton->onClick.Add(*this, [this] { OnPlay.Execute(); });
}

void BlastRewardPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    _reward = std::dynamic_pointer_cast<Settings>(settings);
    // Settings of another type leave _reward null, and then the button gets no handler.
    if (!_reward) return;
    for (const Ref<SceneObject>& object : _onlyStandardRewardObject)
        object->SetActive(!_reward->UltimateReward);
    for (const Ref<SceneObject>& object : _onlyUltimateRewardObject)
        object->SetActive(_reward->UltimateReward);
    _collectButton->onClick.Add(*this, [this] { Collect(); });
    SetAmount(_reward->Amount);
}

void BlastRewardPopup::Start() {
    _audioManager->PlayOneShot(_audioClip);
    _blastManager->IsActive.WhereEquals(false).Subscribe(*this, [this] { ClosePopup(); });
}

void BlastRewardPopup::SetAmount(double amount) {
    _amountText->SetText(NumberExtensions::FormatWithCommas(amount) + " <size=90>coins");
}

// Taking _reward out first makes a second call do nothing, so the coins fly once.
void BlastRewardPopup::Collect() {
    const auto reward = std::exchange(_reward, nullptr);
    if (!reward) return;
    _collectButton->SetInteractable(false);
    // OnCollect is copied into the callback, which may run after the local reward has gone out of
    // scope.
    auto onLanded = [onCollect = reward->OnCollect] {
        if (onCollect) onCollect();
    };
    reward->Coins->Fly(_amountText->Object().Position()).WithCoinsPanel().WithCallback(*this, onLanded).Show();
}

}
