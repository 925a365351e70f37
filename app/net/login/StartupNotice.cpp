// Tells the player what holds up the start, and offers to try again.
#include "app/net/login/StartupStatus.h"

namespace App {

namespace {

// Player and Login share the default words, and so would a step added later without its own case.
std::string_view WordsFor(StartupStep step) {
    switch (step) {
    case StartupStep::Bundles:
        return "The game is still downloading. We're on it.";
    case StartupStep::Features:
    case StartupStep::Lobby:
        return "The lobby is still on its way. We're on it.";
    default:
        return "The server hasn't let you in yet. We'll keep trying.";
    }
}

}

// Mirrors the trouble that StartupStatus finds and hands the button's press back to it. It keeps
// no state of its own.
class StartupNotice : public Component {
public:
    void TryAgain() { _status->TryAgain(); }

private:
    void Start() override { _status->Trouble().Subscribe(*this, &StartupNotice::Show); }
    void Show(StartupTrouble trouble) {
        const bool isAway = trouble == StartupTrouble::ServerAway;
        _panel->SetActive(trouble != StartupTrouble::None);
        _title->SetText(isAway ? "NO CONNECTION" : "THIS IS TAKING A WHILE");
        // The step is read when the trouble is announced, so the words fit the step of that
        // moment. With the server away the step does not matter.
        _text->SetText(isAway ? "We can't reach the game server. We'll keep trying."
                              : WordsFor(_status->Step().Value()));
    }

    Ref<SceneObject> _panel;
    Ref<Text> _title, _text;
    Injected<StartupStatus> _status;
};

EXPOSE(StartupNotice, Component, _panel, _title, _text, TryAgain)

}
