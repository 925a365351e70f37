/*
 * Shows the player's settings as switches and changes them in IUserSettingsDataManager. A button
 * first calls the popup's own handler, which flips the setting, and then, for six of the switches,
 * SwitchScript, which calls SwitchClicked. Bonuses, promotions, speed and full screen need both
 * steps: the handler shows only the turning off, SwitchClicked the turning on. Sound, music and
 * haptic feedback show everything anew in their handlers. ShowAll also runs at the start and on
 * focus, so changes made elsewhere appear then.
 */
#include "app/ui/settings/SettingsPopup.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/core/session/PlayerPrefs.h"
#include "app/net/accounts/AppleSignInService.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/data/UserSettingsDataManager.h"

namespace App {

EXPOSE(SettingsPopup, Popup, m_FacebookRow, m_AppleRow, m_FacebookOn, m_FacebookOff, m_AppleOn, m_AppleOff, m_BonusOn,
       m_PromotionOn, m_SpeedUpOn, m_FullScreenOn, m_EffectsOn, _soundOff, m_MusicOn, _musicOff, _hapticFeedbackOn,
       _hapticFeedbackOff, SetBonusesPushMode, SetPromotionPushMode, SetSpeedUpMode, SetFullScreenMode, SetSoundMode,
       SetMusicMode, SetHapticFeedbackMode, ShowGameobject, FacebookConnect, AppleConnect, FacebookDC, AppleDC, SignOut)
EXPOSE(SwitchScript, Component, settings, BonusesClick, PromotionsClick, SpeedClick, FullscreenClick, SoundFXClick,
       MusicClick)

namespace {

constexpr double HintTime = 5;

void PlayClick() {
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
}

void Flip(Property<bool>& isOn) {
    isOn.Set(!isOn.Value());
}

// That it is on, SwitchClicked shows.
void FlipAndShowOff(Property<bool>& isOn, SceneObject& on) {
    PlayClick();
    Flip(isOn);
    if (!isOn.Value()) on.SetActive(false);
}

// An account whose key was never stored counts as not connected, and the offer is shown.
void ShowAccount(PlayerPrefsKey key, SceneObject& offer, SceneObject& connected) {
    const bool isConnected = PlayerPrefsHelper::Get(key, false);
    offer.SetActive(!isConnected);
    connected.SetActive(isConnected);
}

}

void SettingsPopup::Switch::Show() const {
    on->SetActive(isOn.Value());
    if (off) off->SetActive(!isOn.Value());
}

// Built anew for each use, since a Switch holds only a reference and plain pointers. The names
// have to match what SwitchScript passes, letter for letter: an unknown one shows nothing.
std::array<SettingsPopup::Switch, 7> SettingsPopup::Switches() const {
    IUserSettingsDataManager& settings = *_userSettingsDataManager;
    return {{{"bonuses", settings.BonusPush, m_BonusOn.Get(), nullptr},
             {"promotions", settings.PromoPush, m_PromotionOn.Get(), nullptr},
             {"speed", settings.SpinSpeed, m_SpeedUpOn.Get(), nullptr},
             {"fullScreen", settings.FullScreen, m_FullScreenOn.Get(), nullptr},
             {"soundFX", settings.EffectsEnabled, m_EffectsOn.Get(), _soundOff.Get()},
             {"music", settings.MusicEnabled, m_MusicOn.Get(), _musicOff.Get()},
             {HapticFeedbackKey, settings.HapticFeedbackEnabled, _hapticFeedbackOn.Get(), _hapticFeedbackOff.Get()}}};
}

// ShowAll does not touch m_AppleRow, so the row stays hidden when the popup gets the focus again.
void SettingsPopup::Start() {
    ShowAll();
    KeepRoomAlive();
    m_AppleRow->SetActive(false); // this build does not offer it
}

void SettingsPopup::ShowAll() {
    for (const Switch& each : Switches())
        each.Show();
    ShowAccount(PlayerPrefsKey::LoggedToFacebook, *m_FacebookOn, *m_FacebookOff);
    ShowAccount(PlayerPrefsKey::LoggedToApple, *m_AppleOn, *m_AppleOff);
}

void SettingsPopup::SwitchClicked(std::string_view name) {
    for (const Switch& each : Switches())
        if (each.name == name && each.isOn.Value()) each.Show();
}

// From off, the setting becomes true, m_BonusOn stays hidden here, and SwitchClicked("bonuses")
// then shows it. From on, it is hidden here, and SwitchClicked finds the setting false and does
// nothing.
void SettingsPopup::SetBonusesPushMode() {
    FlipAndShowOff(_userSettingsDataManager->BonusPush, *m_BonusOn);
}

void SettingsPopup::SetPromotionPushMode() {
    FlipAndShowOff(_userSettingsDataManager->PromoPush, *m_PromotionOn);
}

void SettingsPopup::SetSpeedUpMode() {
    FlipAndShowOff(_userSettingsDataManager->SpinSpeed, *m_SpeedUpOn);
}

void SettingsPopup::SetFullScreenMode() {
    FlipAndShowOff(_userSettingsDataManager->FullScreen, *m_FullScreenOn);
}

// The click comes after the change: it is heard when the sounds come on, and not when they go.
void SettingsPopup::SetSoundMode() {
    Flip(_userSettingsDataManager->EffectsEnabled);
    PlayClick();
    ShowAll();
}

void SettingsPopup::SetMusicMode() {
    Flip(_userSettingsDataManager->MusicEnabled);
    PlayClick();
    ShowAll();
}

// SwitchScript has no handler for this switch, so both states are shown here.
void SettingsPopup::SetHapticFeedbackMode() {
    Flip(_userSettingsDataManager->HapticFeedbackEnabled);
    ShowAll();
}

void SettingsPopup::ShowGameobject(SceneObject* hint) {
    PlayClick();
    hint->SetActive(true);
    // The hint owns the timer, so the timer does not outlive the object it hides.
    After(*hint, HintTime, [hint] { hint->SetActive(false); });
}

// The active popup is hidden before the next one is asked for.
void SettingsPopup::GoOnTo(std::string_view popup) {
    PlayClick();
    _activePopup->HideActivePopup();
    _popupManager->ShowOnce(popup);
}

// The service goes on from the server's check of the account: sign-up, the question of merging, or the excuse.
void SettingsPopup::AppleConnect() {
    PlayClick();
    _appleSignIn->Login();
    _biManager->SendUserEvent(BiCommands::LoginClickApple);
}

void SettingsPopup::ClosePopup() {
    PlayClick();
    // Named with its class, since a plain ClosePopup would call this override again without end.
    Popup::ClosePopup();
}

}
