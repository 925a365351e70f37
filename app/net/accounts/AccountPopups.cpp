/*
 * Fills the account popups and passes the player's taps on to the services behind them. The popups
 * decide little themselves: MergeAccountsPopup answers AccountLink, FacebookPopup starts the
 * sign-in that may lead there, and the others run callbacks, sign out or report an event. Several
 * taps are ignored once the popup is no longer visible, so that an action does not run twice.
 */
#include "app/net/accounts/AccountPopups.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/net/accounts/IFacebookAuthManager.h"
#include "app/net/analytics/IBIManager.h"

namespace App {

EXPOSE(MergeAccountsPopup, Popup, _facebookPanel, _applePanel, _buttons, _loader, _coinsTexts, _bonusText, Connect,
       GoBack)

void MergeAccountsPopup::Init(std::shared_ptr<PopupSettings> settings) {
    // With settings of another type the panels and texts stay as they are.
    if (auto* merge = dynamic_cast<Settings*>(settings.get())) {
        _facebookPanel->SetActive(merge->IsFacebook);
        _applePanel->SetActive(!merge->IsFacebook);
        std::string coins = fmt::format("This game joins your {} game for good.\nYou go on with {} coins",
                                        merge->IsFacebook ? "Facebook" : "Apple",
                                        NumberExtensions::FormatWithCommas(double(merge->CoinsKept)));
        // With 300 kept and 50 lost the text ends in "You go on with 300 coins; 50 stay behind."
        // With none lost it ends after "300 coins."
        if (merge->CoinsLost > 0)
            coins += fmt::format("; {} stay behind", NumberExtensions::FormatWithCommas(double(merge->CoinsLost)));
        for (auto& text : _coinsTexts)
            text->SetText(coins + ".");
        _bonusText->SetText(merge->Bonus > 0
                                ? NumberExtensions::FormatWithCommas(double(merge->Bonus)) + " coins on top!"
                                : "You've already received the bonus for connecting.");
    }
    // Comes last, because merge points into the settings that are given away here.
    Popup::Init(std::move(settings));
}

void MergeAccountsPopup::Connect() {
    if (!IsVisible.Value()) return;
    _buttons->SetActive(false); // there is no way back from here
    // The popup stays open with its loader while the server is asked; AccountLink hides it if that
    // fails or the account is taken.
    _loader->SetActive(true);
    _link->SignUp();
}

void MergeAccountsPopup::GoBack() {
    // If the flow has ended already, this does nothing and the popup just closes.
    _link->GoBack();
    ClosePopup();
}

EXPOSE(FbSignInIssuePopup, Popup, TryAgain, GiveUp)

void FbSignInIssuePopup::Answer(std::function<void()> Settings::*action) {
    if (!IsVisible.Value()) return; // a second tap
    ClosePopup();
    // The member pointer picks the callback of the button that was tapped; one that is not set is
    // skipped.
    if (auto* settings = dynamic_cast<Settings*>(_popupSettings.get()); settings && settings->*action)
        (settings->*action)();
}

EXPOSE(FbConnectFailurePopup, Popup, TryAgain)

void FbConnectFailurePopup::TryAgain() {
    // Runs the action without closing the popup, and does nothing if none has been set.
    if (_tryAgain) _tryAgain();
}

// Invites a guest to connect. What becomes of it, the next popup tells.
class FacebookPopup : public Popup {
public:
    void Connect() {
        if (!IsVisible.Value()) return;
        // From here the player can neither close the popup nor connect again; the loader shows
        // until another popup takes over.
        _closeButton->SetInteractable(false);
        _connectButton->SetActive(false);
        _loader->SetActive(true);
        // Both outcomes that need the player's answer bring a popup of their own, and this one
        // makes room for it.
        _popupEvents->OnPopupShow.Subscribe(*this, [this](Popup* popup) {
            if (dynamic_cast<MergeAccountsPopup*>(popup) || dynamic_cast<FbSignInIssuePopup*>(popup)) ClosePopup();
        });
        // The machine is left before Facebook's sign-in begins.
        if (_slotMachineManager->IsInMachine().Value()) _slotMachineManager->CloseMachine().Execute();
        _facebookAuthManager->Connect();
    }

private:
    void Start() override {
        _sessionSettings->FacebookSignupBonus.Subscribe(*this, [this](double coins) {
            // Connect hides the button, so an inactive one means that connecting is under way.
            // Before that, 500 shows as "500 COINS" and 0 as "KEEP YOUR COINS".
            if (!_connectButton->IsActive()) return; // just paid: what was promised stays in sight
            _bonusText->SetText(coins > 0 ? NumberExtensions::FormatWithCommas(coins) + " COINS" : "KEEP YOUR COINS");
        });
    }

    Ref<Button> _closeButton;
    Ref<SceneObject> _connectButton, _loader;
    Ref<Text> _bonusText;
    Injected<IFacebookAuthManager> _facebookAuthManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ISessionSettingsDataManager> _sessionSettings;
    Injected<IPopupVisibilityEvents> _popupEvents;
};
EXPOSE(FacebookPopup, Popup, _closeButton, _connectButton, _loader, _bonusText, Connect)

class SignOutPopup : public Popup {
public:
    void SignOut() {
        if (!IsVisible.Value()) return;
        // True signs out of Facebook itself too, not just out of the game.
        _facebookService->RequestLogout(true);
        EventsManager::Instance().Publish(AudioConstants::StopLobbySound, true);
        ClosePopup();
        // Takes down whatever other popups belong to the player who has just left.
        _popupManager->HideAll();
    }

private:
    Injected<IFacebookService> _facebookService;
    Injected<IPopupManager> _popupManager;
};
EXPOSE(SignOutPopup, Popup, SignOut)

class WelcomeBackPopup : public Popup {
public:
    void Reconnect() {
        // Reports the tap and closes; no connection is opened here. Start reports the matching
        // opening.
        _biManager->SendBIEvent(BiCommands::MessageYouveBeenAwayClose);
        ClosePopup();
    }

private:
    void Start() override { _biManager->SendBIEvent(BiCommands::MessageYouveBeenAwayOpen); }

    Injected<IBIManager> _biManager;
};
EXPOSE(WelcomeBackPopup, Popup, Reconnect)

}
