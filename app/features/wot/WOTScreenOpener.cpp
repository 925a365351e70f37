/*
 * Brings new wheel data to the player as an open screen. DataApplied leads to WaitToOpen, which
 * asks Turns for a place in the lobby, and when the turn comes the screen is displayed. _opening
 * holds the one pending turn, so newer data replaces it instead of adding another.
 */
#include "app/features/wot/WOTScreenOpener.h"

#include "app/core/start/Services.h"
#include "app/features/tutorials/ITutorialsManager.h"
#include "app/features/wot/WOTScreen.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "app/ui/stage/Turns.h"

namespace App {

REGISTER_SERVICE(App, WOTScreenOpener)

WOTScreenOpener::WOTScreenOpener() = default;
WOTScreenOpener::~WOTScreenOpener() = default;

void WOTScreenOpener::Initialize() {
    // The manager keeps the flag for WOTScreen, which chooses its entry sound by it.
    _dataResponses->IsReset.Subscribe(*this, [this](bool isReset) { _wotManager->IsReset = isReset; });
    _wotManager->DataApplied.Subscribe(*this, [this] { WaitToOpen(); });
    // It shows the newest data, also when it was asked for before that came: a second one would offer the day again.
    _screenManager->ScreenOpening.WhereEquals(std::string(WOTScreen::Name)).Subscribe(*this, [this] {
        _opening.Stop();
        _wotManager->IsWaitingToShow.Set(false);
    });
    _providerSignUps->OnReceived().Subscribe(*this, [this] { _opening.Stop(); });
}

void WOTScreenOpener::WaitToOpen() {
    _wotManager->IsWaitingToShow.Set(true);
    _opening.Stop();
    const auto obstacle = [this] {
        const ITutorialsManager& tutorials = *_tutorialsManager;
        // Tutorials that are not ready yet hold the screen back as well, and Check is then not
        // called.
        const bool isNew = !tutorials.IsReady().Value() || tutorials.Check(TutorialFeatureId::on_boarding);
        return isNew || _wotManager->IsWaitingForEnteringMachine ? "the player to have seen a machine" : "";
    };
    // The mark is read and cleared in one go, so a reset by the player makes one Asked turn and
    // later data counts as News again.
    const Turn turn{.name = std::string(WOTScreen::Name),
                    .kind = std::exchange(_wotManager->IsAskedFor, false) ? TurnKind::Asked : TurnKind::News,
                    .isForLobby = true,
                    .ownObstacle = obstacle};
    _opening = _turns->Show(*this, turn, [this] {
        _screenManager->DisplayOnce(WOTScreen::Name);
        _wotManager->IsWaitingToShow.Set(false);
    });
}

}
