/*
 * Takes the session's settings from the login response and keeps the token on the device. The
 * stored token is read first, so it is there before a login answers; a login then overwrites it
 * along with the other values.
 */
#include "app/net/data/SessionSettingsDataManager.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/models/ZoneLoginResponse.h"

namespace App {

REGISTER_SERVICE(App, SessionSettingsDataManager, ISessionSettingsDataManager)

void SessionSettingsDataManager::Initialize() {
    AuthToken.Set(PlayerPrefsHelper::Get<std::string>(PlayerPrefsKey::AuthToken));
    // Skips the value just read, so that only later changes are written back.
    AuthToken.Skip(1).Subscribe(
        *this, [](const std::string& token) { PlayerPrefsHelper::Set(PlayerPrefsKey::AuthToken, token); });

    _loginResponses->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        FacebookSignupBonus.Set(login.Settings.FacebookSignupBonusCoins);
        SkipLobbyIntoMachine.Set(login.SkipLobbyIntoMachine);
        RateUsEligible.Set(login.RateUsEligible);
        // While the player is eligible, an amount from an earlier RateUsBonusResponse stays.
        if (!login.RateUsEligible) RateUsBonus.Set(0);
        JackpotPoolInterval.Set(login.Settings.JackpotPoolIntervalSec);
        LoginParamStub.Set(login.Settings.LoginParamStub);
        // This passes through the subscription above, which also stores the new token.
        AuthToken.Set(login.AuthToken);
    });
    _rateUsResponses->OnReceived().Subscribe(
        *this, [this](const RateUsBonusResponse& response) { RateUsBonus.Set(double(response.RateUsBonus)); });
}

}
