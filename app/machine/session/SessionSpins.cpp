// The road of a spin: the bet, the server's answer, and the win once the engine has shown all its games.
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/overlay/MachineUI.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/SpinSessionBaseResponseService.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Log.h"

namespace App {

using SlotEngine::SDF::SpinResult;

namespace {

constexpr std::string_view BetSource = "SPIN_PLACE_BET", WinSource = "SPIN_RESPONSE";
constexpr double LowCoinsPause = 1.5; // seconds between two offers

// None when there is nothing that the reels could land on.
std::shared_ptr<SpinResult> ReadResult(const std::string& json) {
    // Turns the engine's JSON into a result that OnSpinResponse can pass on. A JsonError and a
    // result without a game both end in null, and each leaves its own line in the log; the caller
    // answers null by cancelling the spin.
    try {
        if (auto result = SpinResult::Read(json); result->HasNextGameResult()) return result;
        Log::Error("The spin's result has no game");
    } catch (const JsonError& error) {
        Log::Error("The spin's result cannot be read: {}", error.what());
    }
    return nullptr;
}

// One free game among all of the round's games is enough. PayOrHold uses this to choose between
// paying a win at once and holding it; a result without games counts as having none.
bool HasFreeSpins(const SpinResult& result) {
    return std::ranges::any_of(result.game_results, [](auto& game) { return game->is_free_spin; });
}

// Only the jackpots of the first game count: one won in the second game or later gives false. The
// check for emptiness has to come first, since front() needs an element.
bool BeginsWithJackpot(const SpinResult& result) {
    return !result.game_results.empty() && std::ranges::any_of(result.game_results.front()->jackpot_events,
                                                               [](auto& jackpot) { return jackpot.won_jackpot; });
}

}

void SlotEngineController::ListenToSpins() {
    _balanceManager->CurrentBalance().Subscribe(*this, &SlotEngineController::UpdateEngineBalance);
    _spinSessionResponseService->OnReceived().Subscribe(*this, &SlotEngineController::OnSpinResponse);
    _spinSessionResponseService->OnSpinFailed().Subscribe(*this, &SlotEngineController::CancelSpin);
    // The bonus is answered before its round is over, so its win type waits here until
    // OnAllGamesComplete takes it.
    Answers<BonusWinTypeResponse>().Subscribe(
        *this, [this](const BonusWinTypeResponse& bonus) { _winTypeOverride = bonus.WinType; });
    // SpinClck and the engine both report missing coins through this one command, so they share
    // the pause. Of calls at 0, 1 and 1.6 seconds, the first and the third get through.
    _throttleLowCoinsCalls.ThrottleFirst(LowCoinsPause).Subscribe(*this, &SlotEngineController::OnInsufficientFunds);
    // The first value is the state at the time of subscribing, not a round that has ended, so it
    // is skipped. After that only the change to rest matters.
    _slotMachineManager->IsAtRest().Skip(1).WhereEquals(true).Subscribe(*this,
                                                                        &SlotEngineController::OfferCoinsIfAllAreLost);

    // The summary of a bonus within a bonus collects nothing yet.
    EngineAPI->OnCollectBonus.Subscribe(*this, [this] {
        if (!IsGamePlaying.Value()) CollectSpinBonus();
    });
    EngineAPI->OnReelsSpinning.Subscribe(*this, &SlotEngineController::SetReelSpinning);
    EngineAPI->betVerificationCallback = Bound(*this, &SlotEngineController::VerifyBet);
    EngineAPI->insufficientFundsCallback = Bound(*this, [this](int64_t bet) { _throttleLowCoinsCalls.Execute(bet); });
    EngineAPI->spinTimedOutCallback = Bound(*this, &SlotEngineController::ShowRefreshPopup);
    EngineAPI->allGamesCompleteCallback = Bound(*this, &SlotEngineController::OnAllGamesComplete);
    EngineAPI->gameCompleteCallback = Bound(*this, [this](int, int, const SlotEngine::GameResultPtr& game) {
        OnSingleGameCompleted.Execute(game);
        EventsManager::Instance().Publish(NotificationNames::OnUserSingleSpinEnded, true);
    });
}

// --- the bet

void SlotEngineController::SpinClck() {
    if (!IsMachineLoaded.Value() || IsGamePlaying.Value()) return;
    if (!_covers->IsFree() || IsWinAnimating())
        return _requestService->SendRoomKeepAlive(); // the player is there, and bets nothing unseen
    if (!CanPay(_selectedBetValue)) {
        _throttleLowCoinsCalls.Execute(_selectedBetValue);
        return;
    }
    // The engine may accept the press later than the check above, so the bet is verified once
    // more. If it fails by then, the null result stops reels that already spin and would otherwise
    // wait for an answer nobody has asked for.
    EngineAPI->PressSpinButton(Bound(*this, [this](bool isSpinning) {
        Log::Info("SpinClick success: {}", isSpinning);
        if (isSpinning && !VerifyBet(_selectedBetValue)) EngineAPI->SetSpinResult(gameId, nullptr, {});
    }));
}

// More than a question: a held win is handed to the balance before the comparison. Callers must
// expect IsReadyToCollect and BonusWinAmount to be cleared, even when the answer is false.
bool SlotEngineController::CanPay(int64_t bet) {
    CollectSpinBonus(); // the next answer would wipe out a win that is still held
    return Saturating::Whole(_balanceManager->CurrentBalance().Value()) >= bet;
}

bool SlotEngineController::VerifyBet(int64_t bet) {
    if (!CanPay(bet)) return false;
    // This changes only what the engine shows: with 1000 coins and a bet of 50 it is told 950. The
    // balance itself is charged in Process, through ModifyBalance.
    EngineAPI->UpdateCoinBalance(
        Saturating::Difference(Saturating::Whole(_balanceManager->CurrentBalance().Value()), bet), true);
    // The flag is up just for the duration of this call. Code that the engine runs inside
    // GetSpinResult sees true, anything it runs later sees false.
    _isVerifyingBet = true;
    EngineAPI->GetSpinResult(gameId);
    _isVerifyingBet = false;
    return true;
}

// What the engine asks for without a press is a further game of a round that is paid for. A recovered one may ask
// while the loading view is still there.
Routine SlotEngineController::Process(SlotEngine::SDF::SpinRequestData data, bool isPressed) {
    auto canAsk = [this] {
        return IsMachineLoaded.Value() && _stateManager->GameCurrentState().Value() == GameState::VelmoraMachine &&
               _connectionState->IsOnline();
    };
    // Nothing has been charged or sent while this waits. The request data is a parameter by value
    // because the coroutine may be suspended here long after its caller has returned.
    if (!canAsk()) co_await Until(canAsk);
    SetGamePlaying(true);
    // Kept for the answer: OnSpinResponse and CancelSpin give the engine its result under this id.
    gameId = data.gameId;

    const std::array inBonus{FreeSpinsHandler.IsInFreeSpins.Value(), RespinHandler.IsInRespins.Value(),
                             PickemHandler.IsInPickem.Value(), ChoicesHandler.IsInChoices.Value(),
                             WheelHandler.IsInWheel.Value()};
    Log::Info("IsInFreeSpins: {}, IsInRespins: {}, IsInPickem: {}, IsInChoises: {}, IsInWheel: {}", inBonus[0],
              inBonus[1], inBonus[2], inBonus[3], inBonus[4]);
    // A bet is due only for a press outside all five features. A press at a bet of 100 takes 100
    // and sends 100; the same press during respins takes nothing and sends 0.
    const bool isPaid = isPressed && std::ranges::none_of(inBonus, std::identity());
    if (isPaid) _balanceManager->ModifyBalance(-double(data.betAmount), BetSource);
    EventsManager::Instance().Publish(NotificationNames::OnUserSpinEnded_BeforeRequest, false);

    auto& panel = *MachineUI()->PDSManager;
    // The request records what was really taken, so that CancelSpin can return exactly that. The
    // selected spin has to be read before ResetToDefault below clears the selection.
    _unanswered = SpinRequest{data.sdfFileName, panel.GetSelectedSpin(), isPaid ? data.betAmount : 0, {}};
    // The handler counts choices from 0 and the request from 1, so index 2 is sent as 3. Taking
    // the index out of the handler keeps the next spin from repeating the choice.
    if (auto choice = std::exchange(ChoicesHandler.SelectedIndex, {})) _unanswered->choice = *choice + 1;
    SendSpinRequest();
    panel.ResetToDefault();
    _biManager->SendUserEvent(BiCommands::MachineSpin);
}

void SlotEngineController::SendSpinRequest() {
    // Needs a pending request, since the names are bound to its fields without a check.
    auto& [machine, spinType, bet, choice] = *_unanswered;
    _requestService->SpinNewEngine(machine, bet, spinType, int32_t(machineId), choice);
    _answer.Begin(
        [this] {
            // The spin is cancelled through the same path as a failure, so the bet is back and the
            // reels are stopped before the popup appears.
            CancelSpin();
            ShowRefreshPopup();
        },
        AnswerPatience);
}

// --- the answer

void SlotEngineController::OnSpinResponse(const SpinSessionResponse& response) {
    if (!_unanswered) return; // it came twice, or too late
    Log::Info("RawSesData: {}", response.RawEngineData);
    auto result = ReadResult(response.RawEngineData);
    // The request must still be pending at this point: CancelSpin does nothing without one, and
    // the bet would not be returned.
    if (!result) {
        CancelSpin();
        return ShowRefreshPopup();
    }
    // From here the bet is spent. A late failure or a second answer finds no request and changes
    // nothing.
    _unanswered.reset();
    _answer.End();
    // Set before the engine receives the result, so that it already holds when the games begin to
    // play.
    RespinHandler.AreDue = result->game_results.front()->respins_awarded > 0;
    // The server's whole answer travels through the engine as text beside the result.
    // OnAllGamesComplete reads it back under the same key once the games have been shown.
    EngineAPI->SetSpinResult(gameId, result, {{SfsResultKey, ToJson(response).View().Write()}});
    IsReadyToCollect.Set(response.IsReadyToCollect);
}

// The reels stop without a result and the bet comes back. What the server has made of it shows in the lobby.
void SlotEngineController::CancelSpin() {
    // A failure, a timeout and an unreadable result all end here. The first one takes the request
    // away, so the bet cannot be returned twice.
    if (!_unanswered) return;
    _answer.End();
    // A free game was recorded with a bet of 0 and leaves the balance alone.
    if (const int64_t bet = std::exchange(_unanswered, {})->bet) _balanceManager->ModifyBalance(double(bet), BetSource);
    EngineAPI->StopAutoSpinning();
    // The empty additional data is what tells OnAllGamesComplete that there is nothing to pay or
    // announce.
    EngineAPI->SetSpinResult(gameId, nullptr, {});
}

// --- the end

void SlotEngineController::OnAllGamesComplete(const SpinResultPtr& result, const AdditionalData& additionalData) {
    // Both flags fall before the check for a cancelled spin, because that one has to end the round
    // as well.
    SetGamePlaying(false);
    SetReelSpinning(false);
    auto answer = additionalData.find(SfsResultKey);
    if (answer == additionalData.end()) return; // cancelled
    const auto response = FromJson<SpinSessionResponse>(Json::Parse(answer->second));

    // The win is booked or held before anyone hears of the spin's end, so listeners find the coins
    // already dealt with.
    PayOrHold(*result);
    auto& events = EventsManager::Instance();
    if (auto& jackpot = response.JackpotWin; jackpot && jackpot->Coins > 0) {
        Log::Info("JackpotWin data - Coins: {}, Type: {}", jackpot->Coins, jackpot->Type);
        events.Publish(NotificationNames::JackpotWon, *jackpot);
    }
    // The flag is read first and cleared after, so a recovered round reports no chest and the next
    // round does again.
    if (!IsRecoveryData.Value()) _royalChestsManager->OnWinChestResponse.Execute(response.ChestWin);
    IsRecoveryData.Set(false);

    // A win type left by a bonus replaces the one in the answer, for this spin only: the exchange
    // empties it.
    const SpinEndModel spin{.IsJackpotWin = BeginsWithJackpot(*result),
                            .TotalWinAmount = result->total_coins_won,
                            .LotteryTicketsWon = response.CurrentLotteryTickets,
                            .BigWinThreshold = response.BigWinThreshold,
                            .WinType = std::exchange(_winTypeOverride, {}).value_or(response.WinType)};
    OnSpinEndResult.Execute(result);
    OnSpinEnd.Execute(spin);
    EngineAPI->OnSpinEnd(spin.TotalWinAmount, spin.WinType, result->total_bet.value_or(0));
    events.Publish(NotificationNames::OnUserSpinEnded, spin);
}

void SlotEngineController::PayOrHold(const SpinResult& result) {
    const int64_t win = result.total_coins_won;
    // Without free spins, a win of 500 goes to the balance now. With them it goes to HoldWin, and
    // a win of 0 is not held at all.
    if (!HasFreeSpins(result)) {
        FreeSpinsHandler.IsInFreeSpins.Set(false); // a recovered round counts as free spins, whatever it is
        if (win > 0) _balanceManager->ModifyBalance(double(win), WinSource);
        // The summary of a wheel or of picks has been seen; that of respins is still to come.
        if (!RespinHandler.IsInRespins.Value()) CollectSpinBonus();
    } else if (win > 0) {
        HoldWin(win);
    }
}

// The summary's button collects it. Where none follows, the machine comes to rest with the win still held.
void SlotEngineController::HoldWin(int64_t coins) {
    // The amount comes before the flag, so whoever reacts to the flag reads the new win. If the
    // button has collected by the time the machine is idle, the second collection finds the flag
    // down and does nothing.
    BonusWinAmount.Set(coins);
    IsReadyToCollect.Set(true);
    When(
        _whileStaying, [this] { return UIVisible() && EngineAPI->IsIdle(); }, [this] { CollectSpinBonus(); });
}

void SlotEngineController::CollectSpinBonus() {
    if (!IsReadyToCollect.Value()) return;
    // Lowered before anything else happens, so a call made in the meantime cannot pay again. The
    // flag may also come from the server's answer with no amount held; then the request is sent
    // and the balance stays as it is.
    IsReadyToCollect.Set(false);
    _requestService->CollectSpinBonus(machineToLoad);
    if (const int64_t win = BonusWinAmount.Value(); win > 0) {
        _balanceManager->ModifyBalance(double(win), WinSource);
        BonusWinAmount.Set(0);
    }
}

// --- too few coins

// The last coins may have won: only the end of the round tells, and what comes after it may bring some.
void SlotEngineController::OfferCoinsIfAllAreLost() {
    if (!IsMachineLoaded.Value() || !IsOutOfCoins()) return;
    // Drops an offer still waiting from an earlier round, so at most one is queued.
    _coinsOffer.Stop();
    _coinsOffer = _turns->Show(_whileStaying, {.name = "New coins", .kind = TurnKind::Asked}, [this] {
        // Asked again because coins may have arrived while the offer waited for its turn.
        if (!IsOutOfCoins()) return;
        EngineAPI->StopAutoSpinning();
        RequestOutOfCoinsOffers();
    });
}

void SlotEngineController::OnInsufficientFunds(int64_t bet) {
    if (FreeSpinsHandler.IsInFreeSpins.Value() || _turns->IsAnyDue()) return;
    Log::Info("insufficientFundsCallback: currentBet = {}", bet);
    // With bets of 10, 50 and 100 and no coins in flight, a balance of 5 asks for the out_of_coins
    // offers. A balance of 30 against a bet of 100 asks for low_balance, and one that covers the
    // bet asks for nothing.
    if (IsOutOfCoins())
        RequestOutOfCoinsOffers();
    else if (_balanceManager->CurrentBalance().Value() < double(bet))
        _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::low_balance));
}

bool SlotEngineController::IsOutOfCoins() const {
    auto& bets = _betsDataManager->Bets.Value();
    // Coins in flight count as owned: 5 in the balance and 8 on their way cover a first bet of 10.
    // While no bets are known the answer is false, which also keeps front() from an empty list.
    return !bets.empty() && _balanceManager->CurrentBalance().Value() + _balanceManager->CoinsInFlight() < bets.front();
}

void SlotEngineController::RequestOutOfCoinsOffers() {
    // Executed before the request, so the button is dealt with by the time an answer can come.
    DisableStoreButtonForCrmPopupsCommand.Execute();
    _requestService->SendGetPopupsRequest(EnumName(CrmTrigger::out_of_coins));
}

// --- who else has to know

void SlotEngineController::SetGamePlaying(bool isPlaying) {
    // Either edge of a round ends a tester's wish for popups.
    _showsTestPopups = false;
    IsGamePlaying.Set(isPlaying);
    _slotMachineManager->IsGamePlaying().Set(isPlaying);
    if (isPlaying) _slotMachineManager->SetAtRest(false); // its end shows in a later frame
}

void SlotEngineController::SetReelSpinning(bool isSpinning) {
    IsReelSpinning.Set(isSpinning);
    _slotMachineManager->IsReelSpinning().Set(isSpinning);
}

// Runs on each change of the balance and replaces the figure that VerifyBet showed in advance.
void SlotEngineController::UpdateEngineBalance() {
    EngineAPI->UpdateCoinBalance(Saturating::Whole(_balanceManager->CurrentBalance().Value()), true);
}

}
