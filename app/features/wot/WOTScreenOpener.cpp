#include "app/features/wot/WOTScreenOpener.h"

#include "app/core/session/SessionModel.h"
#include "app/core/start/Services.h"
#include "app/features/tutorials/ITutorialsManager.h"
#include "app/features/wot/WOTScreen.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"

namespace App {

REGISTER_SERVICE(App, WOTScreenOpener)

namespace {

constexpr int FreeFrames = 5; // they need not follow each other

}

WOTScreenOpener::WOTScreenOpener() = default;
WOTScreenOpener::~WOTScreenOpener() = default;

void WOTScreenOpener::Initialize() {
    _dataResponses->IsReset.Subscribe(*this, [this](bool isReset) { _wotManager->IsReset = isReset; });
    _wotManager->DataApplied.Subscribe(*this, [this] { WaitToOpen(); });
    // It shows the newest data, also when it was asked for before that came: a second one would offer the day again.
    _screenManager->ScreenOpening.WhereEquals(std::string(WOTScreen::Name)).Subscribe(*this, [this] {
        _pendingOpening.EndOwned();
        _wotManager->IsWaitingToShow.Set(false);
    });
    _providerSignUps->OnReceived().Subscribe(*this, [this] { _pendingOpening.EndOwned(); });
}

void WOTScreenOpener::WaitToOpen() {
    _wotManager->IsWaitingToShow.Set(true);
    _pendingOpening.EndOwned();
    Streams::EveryFrame()
        .Where([this](int64_t) { return IsLobbyFree(); })
        .Skip(FreeFrames - 1)
        .Take(1)
        .Subscribe(_pendingOpening, [this] { Open(); });
}

bool WOTScreenOpener::IsLobbyFree() const {
    const ITutorialsManager& tutorials = *_tutorialsManager;
    return _session->IsLobbyLoaded && tutorials.IsReady().Value() && !tutorials.Check(TutorialFeatureId::on_boarding) &&
           !_wotManager->IsInMachine() && !_wotManager->IsWaitingForEnteringMachine &&
           _covers->IsFree({CoverKind::Screen}) && // it comes after those by itself
           _turns->Obstacle().empty();
}

void WOTScreenOpener::Open() {
    _turns->Take();
    _screenManager->DisplayOnce(WOTScreen::Name);
    _wotManager->IsWaitingToShow.Set(false);
}

}
