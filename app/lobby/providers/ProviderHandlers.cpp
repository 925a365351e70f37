/*
 * Keeps the manager's round state, the view's visibility and the sign of a recent touch up to date
 * during one visit. Page messages come in through Handle, covers are polled and touches arrive
 * from the web view's object. The manager is shared with later visits, so the handlers that write
 * to it put their values back in Dispose.
 */
#include "app/lobby/providers/ProviderHandlers.h"

#include "app/lobby/providers/ProviderView.h"
#include "runtime/input/EventTrigger.h"

namespace App {

namespace {

constexpr double InteractionSeconds = 3;

}

// Looks for the event's name anywhere in the message, so a whole JSON text will do, and stops at
// the first match. A text containing Tavrens_Game_Provider_BetClosed sets Running and returns
// true.
bool ProviderEventsHandler::Handle(std::string_view message) {
    using namespace ProviderEvents;
    using State = ProviderMachineState;
    const auto names = [message](std::string_view event) { return message.find(event) != message.npos; };

    for (auto [event, state] : {std::pair{LoadingStarted, State::Idle},
                                {GameStarted, State::Idle},
                                {BetsClosed, State::Running},
                                {BetsOpened, State::Idle},
                                {Results, State::Results},
                                {LeftTheGame, State::None}}) {
        if (!names(event)) continue;
        // Once set, it stays true for the visit, whatever states follow.
        _providersManager->TellsRounds |= state == State::Running;
        _providersManager->MachineState.Set(state);
        if (event == LeftTheGame) _providersManager->Close();
        return true;
    }
    for (auto [event, words] :
         {std::pair{MusicOn, "Music On"}, {MusicOff, "Music Off"}, {SoundOn, "Sound On"}, {SoundOff, "Sound Off"}}) {
        if (!names(event)) continue;
        Log::Info("Event Handler {}", words);
        return true;
    }
    return false;
}

void ProviderEventsHandler::Dispose() {
    if (!_providersManager) return;
    _providersManager->TellsRounds = false;
    _providersManager->MachineState.Set(ProviderMachineState::None);
}

void ProviderViewVisibilityHandler::Initialize() {
    Visible.Set(_covers->IsFree());
    // An interval of 0 repeats the check continually.
    if (WebView::IsNative2D) Every(*this, 0, [this] { Visible.Set(_covers->IsFree()); });
}

void ProviderInteractionHandler::Initialize() {
    _view->WebViewTransform().GetOrAdd<EventTrigger>().Add(PointerEventKind::Down, *this,
                                                           [this](const PointerEvent&) { OnTouch(); });
}

void ProviderInteractionHandler::OnTouch() {
    _providersManager->IsInteracting.Set(true);
    // Each touch starts the three seconds anew: touches at 0 and 2 seconds keep the flag up until
    // 5.
    _interactingTimer.Stop();
    _interactingTimer = After(*this, InteractionSeconds, [this] { _providersManager->IsInteracting.Set(false); });
}

void ProviderInteractionHandler::Dispose() {
    // This also ends the timer that would have lowered the flag, hence the line below.
    EndOwned();
    if (_providersManager) _providersManager->IsInteracting.Set(false);
}

}
