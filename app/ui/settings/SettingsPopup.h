// Seven switches and the player's accounts. It keeps nothing itself: IUserSettingsDataManager does.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"

#include <array>

namespace App {

class AppleSignInService;
class IBIManager;
struct IUserSettingsDataManager;

class SettingsPopup : public Popup {
public:
    static constexpr std::string_view HapticFeedbackKey = "vibrations";

    void SwitchClicked(std::string_view name); // shows that the switch is on, if it is
    void OnFocus() { ShowAll(); }
    void ClosePopup() override;

private:
    struct Switch {
        std::string_view name;
        Property<bool>& isOn;
        SceneObject *on, *off; // not every switch has something to show while it is off

        void Show() const;
    };

    void Start() override;
    std::array<Switch, 7> Switches() const;
    void ShowAll();

    void SetBonusesPushMode();
    void SetPromotionPushMode();
    void SetSpeedUpMode();
    void SetFullScreenMode();
    void SetSoundMode();
    void SetMusicMode();
    void SetHapticFeedbackMode();
    void ShowGameobject(SceneObject* hint);
    void GoOnTo(std::string_view popup);
    void FacebookConnect() { GoOnTo("FacebookPopup"); }
    void SignOut() { GoOnTo("SignOutPopup"); } // it asks first
    void AppleConnect();
    void FacebookDC() {} // an account stays linked
    void AppleDC() {}

    Injected<IPopupManager> _popupManager;
    Injected<IActivePopup> _activePopup;
    Injected<IBIManager> _biManager;
    Injected<IUserSettingsDataManager> _userSettingsDataManager;
    Injected<AppleSignInService> _appleSignIn;

    Ref<SceneObject> m_FacebookRow, m_AppleRow;
    Ref<SceneObject> m_FacebookOn, m_FacebookOff, m_AppleOn, m_AppleOff; // On offers to connect, Off says that it is
    Ref<SceneObject> m_BonusOn, m_PromotionOn, m_SpeedUpOn, m_FullScreenOn;
    Ref<SceneObject> m_EffectsOn, _soundOff, m_MusicOn, _musicOff, _hapticFeedbackOn, _hapticFeedbackOff;
};

// On each switch; its button calls it after the popup's own handler.
class SwitchScript : public Component {
private:
    void BonusesClick() { settings->SwitchClicked("bonuses"); }
    void PromotionsClick() { settings->SwitchClicked("promotions"); }
    void SpeedClick() { settings->SwitchClicked("speed"); }
    void FullscreenClick() { settings->SwitchClicked("fullScreen"); }
    void SoundFXClick() { settings->SwitchClicked("soundFX"); }
    void MusicClick() { settings->SwitchClicked("music"); }

    Ref<SettingsPopup> settings;
};

}
