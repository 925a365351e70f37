/*
 * Queues the levels of each reply and presents them one after another as popups or toasters. In a
 * machine they wait in _told until the turn comes, then WaitAndPresent moves them to _levels,
 * which Present empties. At a provider's table they go through _atTable and are popups only;
 * elsewhere nothing is shown. A reply's mini-games and scratch card are handed over once, after
 * its last level, or by CleanUp if the player leaves the machine first.
 */
#include "app/features/levelup/LevelUpController.h"

#include "app/core/start/Services.h"
#include "app/features/levelup/LevelUpPopup.h"
#include "app/features/scratchcard/ScratchMiniGameManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "runtime/core/Clock.h"

namespace App {

REGISTER_SERVICE(MachineUI, LevelUpController, ILevelUpController)

namespace {

// Seconds.
constexpr double IntroTime = 1.1, NextLevelTime = 1, PauseBetweenLevels = 0.3, LastLook = 1;
constexpr double Patience = 8; // with the icons
const std::string LevelUp = "The level-up", PopupName = "LevelUpPopup";

}

LevelUpController::LevelUpController() = default;
LevelUpController::~LevelUpController() = default;

void LevelUpController::Initialize() {
    _levelUpResponses->OnReceived().Subscribe(*this, &LevelUpController::OnLevelUp);
    _slotMachineManager->IsInMachine().WhereEquals(false).Subscribe(*this, [this] { CleanUp(); });
    // Each new view is watched in turn, and hiding it cleans up just as leaving the machine does.
    View.Subscribe(*this, [this](const Ref<LevelUpView>& view) {
        if (view) view->OnHidden.Subscribe(*this, [this] { CleanUp(); });
    });
}

void LevelUpController::OnLevelUp(const LevelUpResponse& response) {
    // With no levels, told.back() below would have nothing to mark. The second test drops a repeat
    // of the newest level while it is still being told.
    if (response.Levels.empty() || response.Level == _toldLevel) return;
    _requestService->GetProfileData();
    const bool isAtTable = _providersManager->IsOpen.Value();
    if (!_slotMachineManager->IsInMachine().Value() && !isAtTable)
        return HandOver(response); // the profile brings the coins

    _toldLevel = response.Level;
    TurnHold hold = _turns->Hold(LevelUp, TurnKind::Level);
    const auto reply = std::make_shared<LevelUpResponse>(response);
    auto& told = isAtTable ? _atTable : _told;
    // Every level shares the copied reply, which thus lives until the last of them is done.
    for (const LevelData& level : reply->Levels)
        told.push_back({level, _floatingBalance->Expect(double(level.Coins), "LEVEL UP"), reply});
    // Marks where the handover belongs: a reply with levels 7, 8 and 9 hands over its games once,
    // after 9.
    told.back().isLastOfReply = true;
    if (isAtTable) {
        // A running sequence finds the new levels in _atTable and has its own hold, so the one
        // taken here simply ends with this call.
        if (!_tableSequence.IsRunning()) _tableSequence = StartRoutine(*this, PresentAtTable(std::move(hold)));
        return;
    }
    _hold = std::move(hold);
    // Has to come before the wait, whose obstacle reads _awaiter.
    FetchIcons(*reply);
    // A newer reply starts the wait afresh, with its own icons and full patience. Levels still in
    // _told stay there and are presented along with it.
    _wait.Stop();
    _wait = StartRoutine(*this, WaitAndPresent());
}

void LevelUpController::FetchIcons(const LevelUpResponse& reply) {
    _awaiter.emplace();
    for (const auto& game : reply.Minigames) {
        const std::string& link = game.MinigameIconURL;
        _awaiter->AddAsset(link);
        // Loads without a target image: only the arrival matters here, and the popup asks for the
        // same link when it fills its icons.
        _imageDownloadManager->LoadImage(
            link, nullptr, Bound(*this, [this, link](const std::string&) { _awaiter->MarkAsReady(link); }));
    }
}

Routine LevelUpController::WaitAndPresent() {
    // Names what still blocks the turn, or nothing. An icon missing after 3 s blocks, after 9 s it
    // no longer does; an absent or inactive view blocks for as long as it lasts.
    const auto obstacle = [this, giveUp = Time::Now() + Patience]() -> std::string_view {
        if (!_awaiter->AreAssetsReady() && Time::Now() <= giveUp) return "its pictures";
        return View.Value() && View.Value()->IsActiveAndEnabled() ? "" : "its place beside the machine";
    };
    co_await _turns->Wait({.name = LevelUp, .kind = TurnKind::Level, .ownObstacle = obstacle});
    for (; !_told.empty(); _told.pop_front())
        _levels.push_back(std::move(_told.front()));
    // A running Present takes the added levels from _levels by itself.
    if (!_sequence.IsRunning()) _sequence = StartRoutine(*this, Present());
}

// Levels may join until its very end.
Routine LevelUpController::Present() {
    Toaster().RebindAnimator();
    while (!_levels.empty()) {
        GainedLevel level = std::move(_levels.front());
        _levels.pop_front();
        // Noted before the presentation, so that CleanUp can still hand the reply over if it stops
        // this routine midway.
        if (level.isLastOfReply) _presentedReply = level.reply;
        if (level.data.Popup)
            co_await PresentPopup(std::move(level));
        else
            co_await PresentToaster(std::move(level));
        // Cleared before the handover, so a later CleanUp can't hand over the same reply again.
        if (const Reply reply = std::exchange(_presentedReply, nullptr)) HandOver(*reply);
        co_await Seconds(PauseBetweenLevels);
        if (_levels.empty() && Toaster().IsVisible()) co_await Seconds(LastLook);
        if (!_levels.empty()) continue;
        Toaster().Hide();
        // A level that joins while the unlock toaster is still up sends the loop round again
        // instead of ending it.
        co_await Until([this] { return !_levels.empty() || View.Value()->MachineUnlockToaster->IsOver(); });
    }
    // Another reply is waiting for its turn and will start a new Present. The hold and _toldLevel
    // are still needed for it.
    if (!_told.empty()) co_return;
    _toldLevel = 0;
    _hold.reset();
}

// A provider's game has no place for the toaster. Who leaves it before a level is told is told in the lobby.
Routine LevelUpController::PresentAtTable(TurnHold hold) {
    // The queue is checked anew after each popup, so levels that arrive meanwhile are included.
    // The hold is a parameter and lasts until the routine ends.
    while (!_atTable.empty()) {
        GainedLevel level = std::move(_atTable.front());
        _atTable.pop_front();
        // Read before the level is moved into the popup.
        const Reply ended = level.isLastOfReply ? level.reply : nullptr;
        co_await PresentPopup(std::move(level));
        if (ended) HandOver(*ended);
    }
    _toldLevel = 0;
}

Routine LevelUpController::PresentPopup(GainedLevel level) {
    const auto settings = std::make_shared<LevelUpPopup::Settings>();
    settings->LevelData = level.data;
    if (level.data.Popup) settings->MiniGames = level.reply->Minigames; // a table's lesser levels have cards, too
    settings->Coins = std::move(level.coins);
    settings->ForceDefaultPresenter = true; // its turn has come; the games of the level before wait for all levels
    const auto shown = std::make_shared<Ref<Popup>>();
    settings->OnLoaded = [shown](Popup& popup) { *shown = &popup; };
    co_await _turns->ShowInTurn({.name = PopupName, .kind = TurnKind::Level, .isPopup = true}, [this, settings] {
        // At a table there may be no view, and Toaster() would dereference null.
        if (View.Value()) Toaster().Hide();
        _popupManager->ShowPopup(PopupName, settings);
    });
    const auto silence = _slotMachineManager->HoldSilence();
    // While the popup loads, the second test keeps the wait going; once loaded, the reference does
    // until the popup is gone.
    co_await Until([&] { return !*shown && !_loadingPopups->HasLoadingPopup(PopupName); }); // or it never came
}

Routine LevelUpController::PresentToaster(GainedLevel level) {
    auto pay = [&] {
        if (level.data.Coins > 0) level.coins.Fly(Toaster().Object().Position()).WithCoinsPanel().Show();
    };
    Toaster().SetLevelData(level.data);
    Toaster().PlayIntro();
    if (MachinePtr machine = _machineDataManager->GetMachineData(level.data.Machine))
        View.Value()->MachineUnlockToaster->Init(std::move(machine), true);
    co_await Seconds(IntroTime);
    // A toaster still up from the level before changes in place and pays after 1.1 + 1 = 2.1 s.
    // Otherwise it is shown first and pays at once.
    if (Toaster().IsVisible()) {
        co_await Seconds(NextLevelTime);
        pay();
        co_return;
    }
    // Shared with the callback, which may come after CleanUp has stopped this routine.
    const auto isShown = std::make_shared<bool>(false);
    Toaster().Show([isShown] { *isShown = true; });
    pay();
    co_await Until([&] { return *isShown; });
}

void LevelUpController::HandOver(const LevelUpResponse& reply) {
    std::vector<std::string> games;
    for (const auto& game : reply.Minigames)
        games.push_back(game.MinigameID);
    if (!games.empty()) _interruptService->ShowMiniGamesWhenSlotEngineIdle(games);
    if (reply.Reward && !reply.Reward->ScratchCardId.empty())
        _scratchMiniGameManager->SendGetScratchCardsRequest(reply.Reward->ScratchCardId);
}

// The games and cards of the levels that nobody has seen are the player's all the same.
void LevelUpController::CleanUp() {
    // The routines stop first, so neither goes on with queues that are emptied below.
    _wait.Stop();
    _sequence.Stop();
    _toldLevel = 0;
    _hold.reset();
    std::vector<Reply> owed{std::exchange(_presentedReply, nullptr)};
    // Emptied even if the return below follows. If levels 7 to 9 are cut off at 8, the mark on 9
    // still brings the reply in once.
    for (auto* queue : {&_levels, &_told})
        for (const GainedLevel& level : std::exchange(*queue, {}))
            if (level.isLastOfReply) owed.push_back(level.reply);
    if (!_interruptService || !View.Value() || View.Value()->IsDestroying()) return; // with the app or the scene
    for (const Reply& reply : owed)
        if (reply) HandOver(*reply);
    Toaster().Hide();
    Toaster().Panel().SetActive(false);
    Toaster().Object().SetActive(false);
}

}
