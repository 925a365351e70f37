/*
 * Keeps the player's switches in step between the properties, the device and the server.
 * Initialize loads each switch from the device and subscribes to its changes, which are stored
 * and, for three of them, sent to the server. TakeOver then merges in what a login brings, by one
 * rule for the switches the server is told of and by another for the rest.
 */
#include "app/net/data/UserSettingsDataManager.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"

namespace App {

using ServerCommands::UpdateUserPreferences;

REGISTER_SERVICE(App, UserSettingsDataManager, IUserSettingsDataManager)

void UserSettingsDataManager::Initialize() {
    struct Switch {
        Property<bool>& isOn; // has its default
        PlayerPrefsKey key;
        std::string_view serverKey; // none: the server is not told
    };
    for (const Switch& known :
         {Switch{EffectsEnabled, PlayerPrefsKey::EffectsVolume, "sound"},
          Switch{MusicEnabled, PlayerPrefsKey::MusicVolume, "music"},
          Switch{HapticFeedbackEnabled, PlayerPrefsKey::HapticFeedbackEnabled, "vibrations"},
          Switch{FullScreen, PlayerPrefsKey::FullScreen, {}}, Switch{SpinSpeed, PlayerPrefsKey::SpeedSpin, {}},
          Switch{BonusPush, PlayerPrefsKey::bonusPush, {}}, Switch{PromoPush, PlayerPrefsKey::promoPush, {}}}) {
        // The property's initial value serves as the default, so it stands when nothing is stored.
        // It is set before the subscription, so loading a switch sends no request.
        known.isOn.Set(PlayerPrefsHelper::Get(known.key, known.isOn.Value()));
        // Key and serverKey are copied because the table is gone after the loop. The view in
        // serverKey stays valid, as it points to a literal.
        known.isOn.Skip(1).Subscribe(*this, [this, key = known.key, serverKey = known.serverKey](bool isOn) {
            PlayerPrefsHelper::Set(key, isOn);
            if (!serverKey.empty())
                _requestService->SendExtensionRequest(UpdateUserPreferences, KeyValueObject().Put(serverKey, isOn));
        });
    }
    _loginResponses->OnReceived().Subscribe(*this, &UserSettingsDataManager::TakeOver);
}

void UserSettingsDataManager::TakeOver(const ZoneLoginResponse& login) {
    const auto& preferences = login.Preferences;
    // The server did not know yet of what was chosen since.
    auto follow = [this](Property<bool>& isOn, std::string_view serverKey, bool onServer) {
        // A choice the server has not heard of yet wins: if music was just switched off and the
        // login still says on, it stays off. The key must match the one in the table above.
        if (!_requestService->IsUnheard(UpdateUserPreferences, serverKey)) isOn.Set(onServer);
    };
    follow(EffectsEnabled, "sound", preferences.SoundEffectsEnabled);
    follow(MusicEnabled, "music", preferences.MusicEnabled);
    follow(HapticFeedbackEnabled, "vibrations", preferences.HapticFeedbackEnabled);

    // The server is never told of these, so it cannot know better than a choice that was made here.
    auto offer = [](Property<bool>& isOn, PlayerPrefsKey key, bool onServer) {
        // The server's value counts only while nothing is stored under the key: with false stored
        // and true from the server, the switch stays false.
        isOn.Set(PlayerPrefsHelper::Get(key, onServer));
    };
    offer(FullScreen, PlayerPrefsKey::FullScreen, preferences.FullScreen);
    offer(SpinSpeed, PlayerPrefsKey::SpeedSpin, preferences.SpinSpeed);
    offer(BonusPush, PlayerPrefsKey::bonusPush, preferences.BonusPush);
    offer(PromoPush, PlayerPrefsKey::promoPush, preferences.PromoPush);
}

}
