/*
 * Holds the bet part of the HUD: the list of steps, the index of the selected one and the
 * reactions to a change. Handlers store the old bet in previousBet, move betIndex and then call
 * BetChanged, which updates the display, tells listeners and finds the prizes whose qualification
 * has flipped. Changes by the player go through SelectBet, which also informs the app; those
 * requested by the app first pass their own checks. For a spin, the bet is verified first, and its
 * amount is taken from the coins when the placed signal arrives.
 */
#include "engine/core/api/Engine.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/HudManager.h"
#include "runtime/core/Log.h"

namespace KVR::SlotEngine::Client {

using enum TextLocationId;

void HudManager::ListenToBets() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::Bet::BetIncreaseSignal>(*this, &HudManager::OnBetIncreaseSignal);
    hub.AddListener<Project::Bet::BetDecreaseSignal>(*this, &HudManager::OnBetDecreaseSignal);
    hub.AddListener<Project::Bet::MaxBetSignal>(*this, &HudManager::OnMaxBetSignal);
    hub.AddListener<Project::Bet::SetBetIndexSignal>(*this, &HudManager::OnSetBetIndex);
    hub.AddListener<Project::Bet::SetBetAmountSignal>(*this, &HudManager::OnSetBetAmount);
    hub.AddListener<Project::Bet::SetBetStepsSignal>(*this, &HudManager::OnSetBetSteps);
    hub.AddListener<Project::Bet::NewBetStepsSignal>(*this, [this] {
        Enqueue(BET_TIP1, "NEW_BET_STEP_TIP1");
        Enqueue(BET_TIP2, "NEW_BET_STEP_TIP2");
    });
    hub.AddListener<Project::Bet::NewMaxBetSignal>(*this, [this] {
        Enqueue(BET_TIP1, "NEW_MAX_BET_TIP1");
        Enqueue(BET_TIP2, "NEW_MAX_BET_TIP2");
    });
    hub.AddListener<Project::Bet::VerifyBetSignal>(*this, &HudManager::OnVerifyBetSignal);
    hub.AddListener<Project::Bet::BetPlacedSignal>(*this, &HudManager::OnBetPlacedSignal);
    // The sender passes a callback, and the handler answers by calling it with the present amount
    // and index.
    hub.AddListener<Project::Bet::GetSelectedBetSignal>(
        *this, [this](const std::function<void(int64_t, int)>& answer) { answer(CurrentBet(), betIndex); });
    hub.AddListener<Project::UI::GetCoinsNumberSignal>(
        *this, [this](const std::function<void(int64_t)>& answer) { answer(coinsNumber); });
    hub.AddListener<Project::API::UseAPIVerificationSignal>(*this, [this](bool use) { useAPIVerification = use; });
    hub.AddListener<Project::UI::WinsCompletedSignal>(*this, &HudManager::BetChanged);
}

void HudManager::InitializeBets(const SDF::SlotGameDefinition& definition) {
    betSteps = definition.bet_options;
    if (betSteps.empty()) betSteps = {1000, 2500, 5000, 10000, 50000};
    betIndex = 0;
    betWrapAround = definition.bet_wraparound;
    // With index 0 this equals the current bet, so a BetChanged that follows directly sees no
    // prize flip.
    previousBet = betSteps.front();
    betQualifications.clear();
    // Only prizes that have a qualifying bet are kept, which is why the loops below can
    // dereference it without a check.
    for (auto& prize : definition.paytable.prize_list)
        if (prize.qualifying_bet) betQualifications.push_back(prize);
}

int64_t HudManager::CurrentBet() const {
    // The cast turns a negative index into a huge number, so one comparison rejects both ends of
    // the range.
    if (std::size_t(betIndex) < betSteps.size()) return betSteps[std::size_t(betIndex)];
    Log::Warning("GetSelectedBet: Couldnt get bet, betIndex out of range");
    return 0;
}

// --- changes

// The count of free spins keeps the bet's place until their mode is left.
void HudManager::ShowBet() {
    if (currentFreeSpinNumber > 0 && ShownMode() != "main") return;
    Enqueue(BB_BETAMOUNT, "TOTAL_BET_AMOUNT", CurrentBet());
    Enqueue(BB_BETLABEL, "TOTAL_BET_LABEL");
}

void HudManager::BetChanged() {
    auto bet = CurrentBet();
    ShowBet();
    auto& hub = SignalHub::Global();
    hub.Dispatch<Project::SDF::BetChangedSignal>(bet);
    for (auto& prize : betQualifications) {
        // Both bets are measured against the same threshold, and only a crossing is announced. For
        // a threshold of 2500, going from 1000 to 5000 sends true, going back sends false, and
        // going from 2500 to 5000 sends nothing.
        bool qualifies = bet >= *prize.qualifying_bet;
        if (qualifies != (previousBet >= *prize.qualifying_bet))
            hub.Dispatch<Project::API::QualifyingBetSignal>(prize, qualifies);
    }
    RefreshDisplayedJackpots();
    // The meters are shown anew only if the first of them is collected by bet and the amount
    // differs from the one they stand for.
    if (bet != _metersBet && !_meters.empty() && _meters.front().collected_by_bet) ShowMetersOfTheBet();
}

void HudManager::InitializeQualifyingBet() {
    BetChanged();
    // BetChanged reports crossings only, so listeners would not learn the starting state; this
    // pass tells them about each prize, qualified or not.
    for (auto& prize : betQualifications)
        SignalHub::Global().Dispatch<Project::API::QualifyingBetSignal>(prize, CurrentBet() >= *prize.qualifying_bet);
}

void HudManager::SelectBet(int index) {
    // This has to come before the index moves, or BetChanged would compare the new bet with itself
    // and find no crossing.
    previousBet = CurrentBet();
    betIndex = index;
    SignalHub::Global().Dispatch<Project::API::BetChangedSignal>(CurrentBet(), betIndex);
    BetChanged();
}

void HudManager::OnBetIncreaseSignal() {
    int last = int(betSteps.size()) - 1;
    // With five steps the last index is 4: from there the bet goes to 0 if it wraps, and otherwise
    // stays at 4. SelectBet runs even then, so the signals go out again with the same bet.
    SelectBet(betIndex < last ? betIndex + 1 : betWrapAround ? 0 : last);
}

void HudManager::OnBetDecreaseSignal() {
    SelectBet(betIndex > 0 ? betIndex - 1 : betWrapAround ? int(betSteps.size()) - 1 : 0);
}

void HudManager::OnMaxBetSignal(bool displayMaxBetToolTip) {
    // The last step counts as the maximum, so the list has to be in ascending order.
    SelectBet(int(betSteps.size()) - 1);
    if (!displayMaxBetToolTip) return;
    Enqueue(MAX_BET_TIP1, "MAX_BET_TIP1");
    Enqueue(MAX_BET_TIP2, "MAX_BET_TIP2", CurrentBet());
    Enqueue(MAX_BET_TIP3, "MAX_BET_TIP3");
}

// --- changes by the app, which does not hear of them

bool HudManager::CanSetBet(std::string_view operation) const {
    if (SignalManager::Get().IsBetLockedBySpecialFeature()) {
        Log::Warning("ERROR: HudManager.{} - Attempted to set betIndex while the bet is locked by a special feature.",
                     operation);
        return false;
    }
    if (!betSteps.empty()) return true;
    Log::Warning("ERROR: HudManager.{} - Attempted to set betIndex when there is no betSteps. BetSteps is empty or "
                 "null.",
                 operation);
    return false;
}

// What lies beyond the list means the maximum.
void HudManager::OnSetBetIndex(int index) {
    if (!CanSetBet("OnSetBetIndex")) return;
    previousBet = CurrentBet();
    // With five steps, an index of 7 or of -1 both give 4.
    betIndex = index >= 0 && std::size_t(index) < betSteps.size() ? index : int(betSteps.size()) - 1;
    BetChanged();
}

void HudManager::OnSetBetAmount(int64_t amount) {
    // CanSetBet comes first, so an empty list is reported before CurrentBet is asked for a step.
    // An amount already selected ends here without any signal.
    if (!CanSetBet("OnSetBetAmount") || amount == CurrentBet()) return;
    auto step = std::find(betSteps.begin(), betSteps.end(), amount);
    if (step == betSteps.end()) {
        Log::Warning("ERROR: HudManager.OnSetBetAmount - Attempted to set bet amount to {}, but this is not present in "
                     "the list of options.",
                     amount);
        return;
    }
    previousBet = CurrentBet();
    betIndex = int(step - betSteps.begin());
    BetChanged();
}

void HudManager::OnSetBetSteps(const std::vector<int64_t>& newSteps) {
    if (newSteps.empty()) {
        Log::Warning("ERROR: HudManager.OnSetBetStepsSignal - Attempted to set betSteps. BetSteps is empty or null.");
        return;
    }
    // The amount has to be read from the old list, because the same index may mean another bet in
    // the new one.
    previousBet = CurrentBet();
    betSteps = newSteps;
    auto step = std::find(betSteps.begin(), betSteps.end(), previousBet);
    // The player keeps the same amount if the new list has it, whatever its place there. If not,
    // the index is kept and limited to the list: 5000 at index 2, with new steps 500 and 1000,
    // becomes 1000 at index 1.
    if (step != betSteps.end()) betIndex = int(step - betSteps.begin());
    betIndex = std::min(betIndex, int(betSteps.size()) - 1);
    BetChanged();
}

// --- a spin

void HudManager::OnVerifyBetSignal() {
    auto bet = CurrentBet();
    // With this switch on, the coins known here play no part; the decision is left to whoever
    // handles the signal.
    if (useAPIVerification)
        SignalHub::Global().Dispatch<Project::API::VerifyBetSignal>(bet);
    else if (coinsNumber <= bet)
        SignalHub::Global().Dispatch<Project::UI::SpinCanceledSignal>();
    else
        SignalManager::Get().OnBetVerified();
}

void HudManager::OnBetPlacedSignal() {
    coinsNumber -= CurrentBet();
    OnDisplayCoinsSignal();
}

}
