// The popups of linking an account that others give settings to. Those without are in the source file: FacebookPopup,
// SignOutPopup and WelcomeBackPopup.
#pragma once

#include "app/net/accounts/AccountLink.h"
#include "app/ui/popups/Popup.h"
#include "runtime/text/Text.h"

namespace App {

// The account belongs to a player already: shall both become one?
class MergeAccountsPopup : public Popup {
public:
    struct Settings : PopupSettings {
        bool IsFacebook = true;
        int64_t CoinsKept = 0, CoinsLost = 0; // of both games'
        int64_t Bonus = 0;                    // for connecting Facebook; none when the account has had it
    };
    void Init(std::shared_ptr<PopupSettings> settings) override;

    void Connect();
    void GoBack();

private:
    Ref<SceneObject> _facebookPanel, _applePanel, _buttons, _loader;
    std::vector<Ref<Text>> _coinsTexts;
    Ref<Text> _bonusText;
    Injected<AccountLink> _link;
};

class FbSignInIssuePopup : public Popup {
public:
    struct Settings : PopupSettings {
        Settings() { HideActivePopup = true; }
        std::function<void()> OnTryAgain, OnClose;
    };

    void TryAgain() { Answer(&Settings::OnTryAgain); }
    void GiveUp() { Answer(&Settings::OnClose); }

private:
    void Answer(std::function<void()> Settings::*action);
};

class FbConnectFailurePopup : public Popup {
public:
    void SetTryAgainAction(std::function<void()> action) { _tryAgain = std::move(action); }
    void TryAgain();

private:
    std::function<void()> _tryAgain;
};

}
