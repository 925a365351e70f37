/*
 * Turns the events of a spin into queued messages. Handlers update the running figures for
 * balance, wins and free spins, then queue a localization key with its numbers in TextManager for
 * a place on the HUD. Whether free spins are running is read from currentFreeSpinNumber: below 1
 * means the main game, so the methods that start, count, recover and end free spins decide which
 * wording the win messages choose. Win messages close with WaitForLastMessage, so it must follow
 * the last text queued.
 */
#include "engine/core/api/Engine.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/HudManager.h"

namespace KVR::SlotEngine::Client {

using enum TextLocationId;

namespace {

constexpr int MessageTime = 1000; // milliseconds
constexpr const char* TotalWon = "TOTAL_WON_AMOUNT";

}

void HudManager::ListenToMessages() {
    using namespace Project::UI;
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::UpdateCoinBalanceSignal>(*this, &HudManager::OnUpdateCoinBalanceSignal);
    hub.AddListener<UpdateCoinAmountTextSignal>(*this, &HudManager::OnDisplayCoinsSignal);
    hub.AddListener<SetCoinsSignal>(*this, &HudManager::OnSetCoinsSignal);
    hub.AddListener<AddCoinsSignal>(*this, &HudManager::OnAddCoinsSignal);
    hub.AddListener<SetWinAmountSignal>(*this, &HudManager::OnSetWinAmount);
    hub.AddListener<DisplayWinMessageSignal>(*this, &HudManager::DisplayWinMessage);
    hub.AddListener<SetTotalWinSignal>(*this, &HudManager::OnSetTotalWin);
    hub.AddListener<ResetTotalWinSignal>(*this, &HudManager::OnResetTotalWin);
    hub.AddListener<AllGamesPlayedSignal>(*this, &HudManager::OnDisplayTotalWin);
    hub.AddListener<SetPaylineWinInfoSignal>(*this, &HudManager::SetPaylineWinInfo);
    hub.AddListener<DisplayPerPaylineWinInfoSignal>(*this, &HudManager::DisplayPerPaylineWinInfo);
    hub.AddListener<SetReelsFilledInfoSignal>(*this, &HudManager::DisplayReelsFilledInfo);
    hub.AddListener<DisplayMainModeSpinMessageSignal>(*this, &HudManager::DisplayMainModeSpinMessage);
    hub.AddListener<DisplayFreeSpinModeSpinMessageSignal>(*this, &HudManager::DisplayFreeSpinModeSpinMessage);
    hub.AddListener<FreeSpinsWonSignal>(*this, &HudManager::FreeSpinsWon);
    hub.AddListener<FreeSpinsRetriggerSignal>(*this, &HudManager::FreeSpinsRetrigger);
    hub.AddListener<RecoverFreeSpinsSignal>(*this, &HudManager::RecoverFreeSpins);
    hub.AddListener<DisplayRespinsAwardedMessageSignal>(*this, &HudManager::DisplayRespinsAwardedMessage);
    hub.AddListener<DisplayRespinMessageSignal>(*this, &HudManager::DisplayRespinMessage);
    hub.AddListener<DisplayWheelWinMessageSignal>(*this, [this](int64_t amount, const std::function<void()>& whenDone) {
        textManager->EnqueueTextWithCallback(WHEEL_WINAMOUNT, "TOTAL_WHEEL_WON_AMOUNT", whenDone, {amount});
    });
    hub.AddListener<SetGenericTextAmountSignal>(
        *this, [this](TextLocationId location, int64_t value) { Enqueue(location, "GENERIC_NUMBER", value); });
    // The latest results are kept because SetFreeSpinsText looks in them for free spins without an
    // end.
    hub.AddListener<SpinResultSignal>(
        *this, [this](const std::map<int, SpinResultPtr>& results) { gameIdToSpinResults = results; });
}

void HudManager::InitializeMessages(const SDF::SlotGameDefinition& definition) {
    slotType = definition.slot_type;
    paysBothWays = definition.pays_both_ways;
    // The ways are the product of the reel heights: five reels of 3 symbols give 3*3*3*3*3 = 243.
    // The count starts again from 1 so that a second machine does not multiply the number of the
    // first.
    waysCount = 1;
    for (int height : definition.reel_symbol_heights)
        waysCount *= height;
    if (!definition.paylines.empty()) lineCount = int(definition.paylines.size());
    SignalHub::Global().Dispatch<Project::UI::SetMachineTurboSpeedSignal>(1); // not that of the machine before
    if (definition.turbo_options.empty()) return;
    turboOptions = definition.turbo_options;
    // OnUpdateTurboSpeed steps forward before it reads, so -1 makes it land on option 0. If the
    // turbo label is not found yet it returns early and the index stays at -1, which tells
    // RegisterOverlayElements to try again.
    turboIndex = -1;
    OnUpdateTurboSpeed();
}

void HudManager::WaitForLastMessage() {
    textManager->AttachWaitEvent(SignalType::Of<Project::UI::DisplayWinsSignal>());
}

// --- coins

void HudManager::OnUpdateCoinBalanceSignal(int64_t balance, bool updateDisplay) {
    coinsNumber = balance;
    if (updateDisplay) OnDisplayCoinsSignal();
}

void HudManager::OnDisplayCoinsSignal() {
    Enqueue(EXTENDED_TOP, "COIN_BALANCE_LABEL");
    Enqueue(EXTENDED_BOTTOM, "COIN_BALANCE_AMOUNT", coinsNumber);
}

void HudManager::OnSetCoinsSignal(int64_t coinsWon) {
    coinsNumber += coinsWon;
    OnDisplayCoinsSignal();
}

void HudManager::OnAddCoinsSignal() {
    coinsNumber += 100'000;
    Enqueue(BB_BOTTOM, "COIN_BALANCE_AMOUNT", coinsNumber);
}

// --- wins

void HudManager::OnSetWinAmount(int wins) {
    // The amount is added to the sum so far, so a call with 0 only shows the present sum again.
    winAmount += wins;
    Enqueue(BB_WINAMOUNT, "WIN_AMOUNT", winAmount);
}

void HudManager::DisplayWinMessage(int64_t amount, int64_t scatterAmount, int64_t bonusAmount, int64_t freeSpinAmount) {
    if (currentFreeSpinNumber < 1) {
        // Outside free spins a spin without a win queues its texts with a duration of 0, so that
        // only real wins take up display time.
        int time = amount > 0 ? MessageTime : 0;
        EnqueueFor(time, BB_TOP, "TOTAL_COINS_WON_LABEL");
        EnqueueFor(time, BB_BOTTOM, TotalWon, amount);
        if (scatterAmount > 0) EnqueueFor(MessageTime, BB_TOP, "SCATTER_WON");
        if (bonusAmount > 0) EnqueueFor(MessageTime, BB_TOP, "BONUS_TOTAL_WIN_MESSAGE");
        if (freeSpinAmount > 0) EnqueueFor(MessageTime, BB_TOP, "FREESPINS_WON");
    } else {
        // The sum is shown before coinsWonInFreeSpins grows below. With 500 won so far and a win
        // of 200, it shows 700 and then stores 700; adding first would show 900.
        EnqueueFor(MessageTime, BB_BOTTOM, TotalWon, amount + coinsWonInFreeSpins);
        if (amount > 0) EnqueueFor(MessageTime, BB_TOP, "FREESPIN_MESSAGE_AMOUNT_WON", amount);
        coinsWonInFreeSpins += amount;
        EnqueueFor(MessageTime, BB_TOP, "FREESPIN_TOTAL_WIN_MESSAGE");
    }
    spinModeToTotalWon[ShownMode()] = amount;
    WaitForLastMessage();
}

void HudManager::OnSetTotalWin(int64_t value) {
    textManager->SetCounter(TotalWon, value);
    Enqueue(BB_BOTTOM, TotalWon, value);
}

void HudManager::OnResetTotalWin() {
    textManager->ResetCounter(TotalWon);
    Enqueue(BB_BOTTOM, TotalWon, 0);
}

void HudManager::OnDisplayTotalWin() {
    auto total = SignalManager::Get().GetTotalWin();
    Enqueue(BB_TOP, "TOTAL_COINS_WON_LABEL");
    auto shown = spinModeToTotalWon.find(ShownMode());
    // The counter is put back to what this mode showed last before the total is queued. If the
    // mode showed 300 and all games together won 800, the counter is set to 300 and the text asks
    // for 800. A mode that has shown nothing yet leaves the counter alone.
    if (shown != spinModeToTotalWon.end()) textManager->SetCounter(TotalWon, shown->second);
    EnqueueFor(MessageTime, BB_BOTTOM, TotalWon, total);
    spinModeToTotalWon[ShownMode()] = total;
    WaitForLastMessage();
}

void HudManager::SetPaylineWinInfo(const OrderedMap<int, int64_t>& winAmounts) {
    paylineWinAmounts = winAmounts;
    // Forgetting the last line lets the same payline be announced again for the next win.
    currentPaylineInWinMessage = 0;
}

void HudManager::DisplayPerPaylineWinInfo(int paylineIndex) {
    // The new index is stored and the old one compared in one step, so repeated signals for the
    // same line queue its message once. An index without an entry in the win amounts falls through
    // to the general label below.
    if (std::exchange(currentPaylineInWinMessage, paylineIndex) == paylineIndex) return;
    auto line = paylineWinAmounts.find(paylineIndex);
    if (line != paylineWinAmounts.end())
        EnqueueFor(MessageTime, BB_TOP, "LINE_X_PAYS_P", paylineIndex, line->second);
    else
        EnqueueFor(MessageTime, BB_TOP,
                   currentFreeSpinNumber < 1 ? "TOTAL_COINS_WON_LABEL" : "FREESPIN_TOTAL_WIN_MESSAGE");
}

void HudManager::DisplayReelsFilledInfo(const std::vector<int>& reels) {
    EnqueueFor(MessageTime, BB_TOP, "REELS_FILLED_INFO", fmt::format("{}", fmt::join(reels, ",")));
}

// --- spins

void HudManager::DisplayMainModeSpinMessage() {
    // Besides clearing the figures, this ends the free spin wording, since a currentFreeSpinNumber
    // of 0 sends the win messages down their main game branch.
    currentFreeSpinCount = currentFreeSpinNumber = coinsWonInFreeSpins = 0;
    // Wins paid from both sides double the number told to the player: 20 lines are announced as
    // 40.
    int ways = paysBothWays ? 2 : 1;
    if (slotType == SDF::SlotType::WAYS)
        Enqueue(BB_TOP, "SPIN_START_MESSAGE_WAYS", waysCount * ways);
    else
        Enqueue(BB_TOP, "SPIN_START_MESSAGE_LINES", lineCount * ways);
    Enqueue(BB_BOTTOM, "SPIN_START_MESSAGE_BEST_LUCK");
}

void HudManager::DisplayFreeSpinModeSpinMessage() {
    // The number goes up before the text is made, so it names the spin now starting: after 10
    // spins were won, the first call says 1 of 10.
    ++currentFreeSpinNumber;
    SetFreeSpinsText();
    Enqueue(BB_BETLABEL, "FREESPINS_LABEL");
    // As long as nothing was won, the large text wishes luck. After that the top and bottom lines
    // take over, and the overlay empties one kind when the other is written.
    if (coinsWonInFreeSpins < 1) {
        Enqueue(BB_LARGE, "FREESPIN_GOOD_LUCK_MESSAGE");
    } else {
        Enqueue(BB_TOP, "FREESPIN_TOTAL_WIN_MESSAGE");
        Enqueue(BB_BOTTOM, TotalWon, coinsWonInFreeSpins);
    }
}

void HudManager::SetFreeSpinsText() {
    // One game with endless free spins is enough to drop the "of X" part. Entries without a result
    // are passed over.
    bool isInfinite = std::any_of(gameIdToSpinResults.begin(), gameIdToSpinResults.end(),
                                  [](auto& game) { return game.second && game.second->IsInfiniteFreeSpins(); });
    if (isInfinite)
        Enqueue(BB_BETAMOUNT, "GENERIC_NUMBER", currentFreeSpinNumber);
    else
        Enqueue(BB_BETAMOUNT, "COLLECTION_K_OF_X", currentFreeSpinNumber, currentFreeSpinCount);
}

void HudManager::FreeSpinsWon(int rounds) {
    currentFreeSpinNumber = coinsWonInFreeSpins = 0;
    currentFreeSpinCount = rounds;
    textManager->SetCounter(TotalWon, 0); // others may be on hold, whose win would be counted down
}

void HudManager::FreeSpinsRetrigger(int rounds) {
    currentFreeSpinCount += rounds;
    // In the middle of a round the text changes at once: 3 of 10 with 5 more becomes 3 of 15.
    // Before the first spin the number is still 0, and the text waits for
    // DisplayFreeSpinModeSpinMessage.
    if (currentFreeSpinNumber > 0) SetFreeSpinsText();
}

void HudManager::RecoverFreeSpins(const std::shared_ptr<SDF::BonusTracker>& tracker) {
    coinsWonInFreeSpins = tracker->coinsEarned;
    currentFreeSpinCount = tracker->totalRounds;
    // This is the number of rounds already played. The next free spin raises it by one, so 4
    // played rounds go on with spin 5.
    currentFreeSpinNumber = tracker->roundsPlayed;
    SetFreeSpinsText();
    Enqueue(BB_TOP, "FREESPIN_TOTAL_WIN_MESSAGE");
    OnSetTotalWin(coinsWonInFreeSpins);
    recoveredMachine = true;
}

void HudManager::DisplayRespinsAwardedMessage(int amount) {
    Enqueue(BB_TOP, "RESPINS_AWARDED", amount);
}

void HudManager::DisplayRespinMessage(int respinIndex, int respinCount) {
    // The respin now starting counts as remaining: index 1 of 3 gives 3, and index 3 of 3 gives 1,
    // which is worded as the last.
    int remaining = respinCount - respinIndex + 1;
    if (remaining > 1)
        Enqueue(BB_TOP, "RESPINS_REMAINING", remaining);
    else
        Enqueue(BB_TOP, "RESPINS_LAST");
    // The counter goes straight to the overlays instead of through the message queue, so it does
    // not wait behind messages still on show.
    OnDisplayText(RESPIN_COUNTER, std::to_string(remaining));
}

}
