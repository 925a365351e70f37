/*
 * Keeps the state of one pot game in Model and carries it between the server and the views.
 * Requests for the present game go through AwaitAnswer, which withdraws ReadyToCollect and handles
 * silence. Answers update Model first and then raise the events that the views follow. CheckStates
 * decides after each accepted pot or reported game whether the player may collect, gets an offer
 * or is cashed out. Further games wait by id in _nextGames until the screen has closed.
 */
#include "app/features/diro/DiroManager.h"

#include "app/core/start/Services.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, DiroManager)

namespace {

const std::string Screen = "DiroScreen", LogTag = "DIRO";
constexpr double ReadyDelay = 1;     // seconds
constexpr int MostSilences = 3;      // in a row, after which the game is left
constexpr int64_t MostStrikes = 100; // each gets a mark

}

DiroManager::DiroManager() = default;
DiroManager::~DiroManager() = default;

void DiroManager::Initialize() {
    _getResponses->OnReceived().Subscribe(*this, &DiroManager::OnGame);
    _collectResponses->OnReceived().Subscribe(*this, &DiroManager::OnPot);
    _cashOutResponses->OnReceived().Subscribe(*this, &DiroManager::OnCashOut);
    // A login may follow a lost connection, so the game on screen is fetched again; without one
    // FetchAgain does nothing.
    _connectionState->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, [this] { FetchAgain(); });
    _purchaseEvents->OnSold("diro").Subscribe(*this, [this] { OnStrikeUndone(); });
    _screenManager->ScreenClosed.WhereEquals(Screen).Subscribe(*this, [this] { OnScreenClosed(); });
}

// --- what the player does

void DiroManager::OpenDiro(std::string_view gameId) {
    // Waits just for the game in hand. For a new one there is nothing to fetch again or to leave
    // if the answer stays away.
    if (Model.DiroId == gameId) AwaitAnswer();
    _requestService->SendExtensionRequest(ServerCommands::DiroGet, KeyValueObject().Put("diroId", std::string(gameId)));
}

void DiroManager::ReportPotClicked(int32_t position, DiroPotDesignType design) {
    if (!Model.DiroId) return;
    AwaitAnswer();
    // Raised before the request goes out, so the views can react without waiting for the server.
    OnPotClicked.Execute(design);
    _requestService->SendExtensionRequest(ServerCommands::DiroCollect,
                                          KeyValueObject().Put("diroId", *Model.DiroId).Put("pos", position));
}

void DiroManager::ReportCashOut() {
    if (!Model.DiroId) return;
    AwaitAnswer();
    // Remembered in case the answer is lost: a refusal of the next fetch then means that the game
    // is over and paid, not that it failed.
    _isCashingOut = true;
    // Keeps a delayed DisplayOffer from showing an offer that the player has turned down.
    Model.Offer.reset();
    _requestService->SendExtensionRequest(ServerCommands::DiroCashOut, KeyValueObject().Put("diroId", *Model.DiroId));
}

FloatingBalanceBuilder DiroManager::FlyPrize(Vec3 origin) {
    // There is no _prize if the answer to the cash-out never came and OnGameRefused ended the
    // game; the last known sum is shown then.
    return _prize ? _prize.Fly(origin) : _floatingBalance->ShowCoins(origin, Model.SumCollected);
}

void DiroManager::AwaitAnswer() {
    // A timer left from the last answer would otherwise allow collecting in the middle of this
    // request.
    _readyTimer.Stop();
    ReadyToCollect.Set(false);
    // The first and second silence fetch the game again, the third leaves it. An accepted score
    // sets the count back to 0.
    _answer.Begin([this] { ++_silences < MostSilences ? FetchAgain() : LeaveGame(); });
}

void DiroManager::FetchAgain() {
    if (Model.DiroId && IsOnScreen() && _connectionState->IsLoggedIn()) OpenDiro(*Model.DiroId);
}

// --- what the server says

void DiroManager::OnGame(const DiroGetResponse& game) {
    if (game.Error) return OnGameRefused(game);
    if (game.DiroId.empty()) return;
    // Another game must not replace the one that is shown or has its turn coming. Its id is queued
    // once, and its state is fetched anew when it is due.
    if ((IsOnScreen() || _turn.IsRunning()) && Model.DiroId != game.DiroId) {
        if (!std::ranges::count(_nextGames, game.DiroId)) _nextGames.push_back(game.DiroId);
        return;
    }
    if (Model.DiroId == game.DiroId && _screenManager->IsActive(Screen) && !_answer.IsRunning()) return; // it is played
    // Ends the wait, so the test of _answer above has to come first.
    TakeScore(game);
    Model.DiroId = game.DiroId;
    // The strikes are held to the same range in TakeScore, so the two can still meet in
    // CheckStates.
    Model.MaxStrikes = std::clamp<int64_t>(game.MaxStrikes, 0, MostStrikes);
    Model.Theme = game.Theme;
    Model.StrikesPenalties = game.StrikesPenalty;
    Model.MultiplierList = game.MultiplierList;
    Model.UncollectedList = game.Uncollected;
    Model.WasTooltipShown = false;
    // An open screen is told at once. One on its way finds the new model when it arrives, and
    // otherwise a turn is requested below.
    if (_screenManager->IsActive(Screen)) return ReportStates();
    if (IsOnScreen() || _turn.IsRunning()) return; // its views read the model when they come

    // Set up before the turn is requested, so that the opening cannot be missed. The report waits
    // for the screen because its views subscribe as they wake.
    _opening =
        _screenManager->ScreenOpened.FirstEquals(Screen).DelayFrames().Subscribe(*this, [this] { ReportStates(); });
    _turn = _turns->Show(*this, {.name = Screen, .kind = TurnKind::Game},
                         [this] { _screenManager->DisplayScreen(Screen); });
}

// Counts just while an offer is open. JustPurchased is set before the fetch, so that the views see
// it with the answer, and the next accepted pot clears it.
void DiroManager::OnStrikeUndone() {
    if (!Model.DiroId || !Model.Offer) return;
    Model.Offer.reset();
    Model.JustPurchased = true;
    OpenDiro(*Model.DiroId);
}

// A game that is gone after its cash-out was paid, and only the answer was lost.
void DiroManager::OnGameRefused(const DiroGetResponse& refusal) {
    Log::Warning("DiroManager: {}", *refusal.Error);
    // A waiting game was refused before it could be shown, so the next one gets its chance.
    if (!Model.DiroId && !IsOnScreen()) return OpenNextGame();
    // Passes over refusals that nobody waits for or that name another game.
    if (!Model.DiroId || !_answer.IsRunning() || (!refusal.DiroId.empty() && refusal.DiroId != Model.DiroId)) return;
    if (!_isCashingOut) return LeaveGame();
    // The answer that held the sum is lost, so the balance is brought up to date before the end is
    // announced.
    _balanceManager->CatchUp();
    EndGame();
}

// Model is not touched here; OnScreenClosed clears it once the screen has gone.
void DiroManager::LeaveGame() {
    _balanceManager->CatchUp();
    if (_screenManager->IsActive(Screen)) _screenManager->CloseCurrentActiveScreen();
}

void DiroManager::OnPot(const DiroCollectResponse& pot) {
    if (pot.Error || !pot.Item) return FetchAgain();
    // The step has to rise: with the model at step 4, a second answer for step 4 changes nothing.
    if (!Model.DiroId || pot.CurrentStep <= Model.CurrentStep) return; // told twice
    TakeScore(pot);
    Model.CollectedItem = pot.Item;
    // Matched by position, so the pot leaves the closed ones just as it appears as the collected
    // one.
    std::erase_if(Model.UncollectedList, [&](const DiroPotModel& it) { return it.Pos == pot.Item->Pos; });
    Model.JustPurchased = false;
    OnCollectedResponse.Execute(Model);
    CheckStates();
}

void DiroManager::OnCashOut(const DiroCashOutResponse& cashOut) {
    // The fetch settles it: a game still alive goes on through OnGame, a refused one ends as paid.
    if (cashOut.Error) return FetchAgain();
    if (!Model.DiroId) return; // told twice
    Model.SumCollected = cashOut.SumCollected;
    // Kept for FlyPrize. Both this and the sum must be in place before EndGame, because the
    // summary reads them.
    _prize = _floatingBalance->Expect(cashOut.SumCollected, LogTag);
    EndGame();
}

// The part that a game and a pot have in common. It closes the wait and replaces score and offer
// as a whole, so an offer that the answer no longer holds is gone.
void DiroManager::TakeScore(const DiroScoreResponse& score) {
    _answer.End();
    _silences = 0;
    _isCashingOut = false;
    Model.SumCollected = score.SumCollected;
    // 130 strikes would be taken as 100.
    Model.CurrentStrikes = std::clamp<int64_t>(score.CurrentStrikes, 0, MostStrikes);
    Model.CurrentMultiplier = score.CurrentMultiplier;
    Model.CurrentStep = score.CurrentStep;
    Model.CollectedList = score.Collected;
    Model.Offer.reset();
    if (auto& offer = score.PurchaseOffer)
        Model.Offer = DiroOffer{offer->Price, offer->Offer.GeneratedKey, offer->Offer.ProductId};
}

// --- the course of a game

bool DiroManager::IsOnScreen() const {
    return _screenManager->IsProcessingScreen(Screen);
}

void DiroManager::ReportStates() {
    if (!Model.DiroId) return void(OnGameEnded.Execute()); // while the screen was loading
    OnGetResponse.Execute(Model);
    CheckStates();
}

// With 2 strikes of 3, collecting is allowed after a second. With 3 of 3 it is not: an offer is
// announced if there is one, and otherwise the cash-out goes out by itself.
void DiroManager::CheckStates() {
    const bool isStruckOut = Model.CurrentStrikes == Model.MaxStrikes;
    _readyTimer.Stop();
    if (!isStruckOut) _readyTimer = After(*this, ReadyDelay, [this] { ReadyToCollect.Set(true); });
    if (Model.Offer)
        OnOfferReceived.Execute();
    else if (isStruckOut)
        ReportCashOut();
}

void DiroManager::EndGame() {
    _answer.End();
    _isCashingOut = Model.JustPurchased = false;
    // Without an id, later pots, cash-outs and clicks are ignored. The rest of Model stays for the
    // summary until the screen closes.
    Model.DiroId.reset();
    OnGameEnded.Execute();
}

// Everything of the old game is cleared before the next is asked for, or OnGame would compare the
// new id with the old one.
void DiroManager::OnScreenClosed() {
    _answer.End();
    _readyTimer.Stop();
    _silences = 0;
    ReadyToCollect.Set(false);
    _prize = {};
    Model = {};
    OpenNextGame();
}

// Asks for one game at a time. If it is refused while no game is shown, OnGameRefused comes back
// here, until the queue is empty.
void DiroManager::OpenNextGame() {
    if (_nextGames.empty()) return;
    const std::string next = std::move(_nextGames.front());
    _nextGames.pop_front();
    OpenDiro(next);
}

}
