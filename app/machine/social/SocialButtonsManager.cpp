/*
 * Keeps one flag for the chat and one for the tournaments, and draws buttons, labels and minimize
 * objects from them. The click handlers flip their flag first and draw afterwards. Opening or
 * closing the chat folds in open tournaments, but a click on the tournaments leaves the chat as it
 * is. If a social panel is set, its IsOpen runs through OnChatClick too, so that the flag follows
 * the panel.
 */
#include "app/machine/social/SocialPanelManager.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

// For a panel whose chat and tournaments fold out: each one's button turns into the way to fold it in again. A chat
// that also closes by itself, as the room's does, tells when.
class SocialButtonsManager : public Component {
public:
    void OnChatClick() {
        // While the tournaments are closed, this touches none of their references, which a panel
        // may leave unset.
        if (_isTournamentsOpen) OnTournamentClick();
        _isChatOpen = !_isChatOpen;
        Relabel(*_chatButton, *_chatButtonText, "CHAT", _isChatOpen, _isChatOpen ? Pink : Green);
        _chatMinimize->SetActive(_isChatOpen);
    }

    void OnTournamentClick() {
        _isTournamentsOpen = !_isTournamentsOpen;
        Text& label = *_tournamentsButton->Object().GetInChildren<Text>(true);
        Relabel(*_tournamentsButton, label, "TOURNAMENTS", _isTournamentsOpen, Pink);
        _tournamentsMinimize->SetActive(_isTournamentsOpen);
        _tournamentsNotifications->SetActive(!_isTournamentsOpen);
    }

    // Here the button and the frame are hidden instead of relabelled. The flag is the same as in
    // OnTournamentClick.
    void OnVideoSlotsTournamentClick() {
        _isTournamentsOpen = !_isTournamentsOpen;
        _tournamentsButton->Object().SetActive(!_isTournamentsOpen);
        _tournamentsFrame->SetActive(!_isTournamentsOpen);
    }

protected:
    void Start() override {
        if (!_socialPanel) return;
        _socialPanel->IsOpen().Subscribe(*this, [this](bool isOpen) {
            // OnChatClick toggles, so it may run only when the two differ: if a click has already
            // set the flag to true, the panel's true changes nothing.
            if (isOpen != _isChatOpen) OnChatClick();
        });
    }

private:
    static constexpr Color Pink{1, 0.74509805f, 0.9607843f, 1}, Green{0.76862746f, 1, 0.8117647f, 1};

    // While open, the button's image is off and its label is underlined.
    static void Relabel(Image& button, Text& label, std::string_view name, bool isOpen, Color color) {
        button.SetEnabled(!isOpen);
        label.SetText(isOpen ? "MINIMIZE" : name);
        label.SetUnderline(isOpen);
        label.SetColor(color);
    }

    Ref<SocialPanelManager> _socialPanel;
    Ref<Image> _tournamentsButton, _chatButton;
    Ref<SceneObject> _tournamentsMinimize, _tournamentsNotifications, _tournamentsFrame, _chatMinimize;
    Ref<Text> _chatButtonText;
    bool _isTournamentsOpen = false, _isChatOpen = false;
};

EXPOSE(SocialButtonsManager, Component, _socialPanel, _tournamentsButton, _chatButton, _tournamentsMinimize,
       _tournamentsNotifications, _tournamentsFrame, _chatMinimize, _chatButtonText, OnChatClick, OnTournamentClick,
       OnVideoSlotsTournamentClick)
OPTIONAL_REFERENCES(SocialButtonsManager, _socialPanel, _tournamentsButton, _tournamentsMinimize,
                    _tournamentsNotifications, _tournamentsFrame)

}
