/*
 * Keeps the balance on show in step with the server's. Logins and profiles bring a whole balance
 * to OverrideBalance, which drops it, asks anew through CatchUp, or accepts it less the coins
 * still in flight. Features and store bonuses add to the balance through ModifyBalance. Both ways
 * end in SetBalance, which logs and publishes. The flags tell whether a catch-up is due, whether a
 * profile is on its way, and whether the balance has moved since it was asked for.
 */
#include "app/net/data/BalanceManager.h"

#include "app/core/start/Services.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/RichText.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, BalanceManager, IBalanceManager)

using NumberExtensions::FormatWithCommas;

namespace {

constexpr std::string_view ProfileSource = "PROFILE_RESPONSE";
constexpr double MostCoins = 1LL << 53; // up to here a number counts each coin

// NaN and infinity fail this comparison too, so they never reach the balance.
bool IsCoins(double amount) {
    return std::abs(amount) <= MostCoins;
}

void LogChange(double before, double after, std::string_view source) {
    const std::string delta = FormatWithCommas(after - before);
    // The server corrects what we have shown.
    const bool isCorrection = source == ProfileSource && delta != "0";
    const std::string change = fmt::format("\nBalance Update (data) - previousBalance: {}, balance: {}, delta: {}",
                                           FormatWithCommas(before), FormatWithCommas(after), delta);
    constexpr Color magenta{1, 0, 1}, green{0, 1, 0}, yellow{1, 0.92156863f, 0.015686275f}, red{1, 0, 0};
    Log::Info("source: {}{}", Utils_StringHexCodes::Color(source, isCorrection ? yellow : magenta),
              Utils_StringHexCodes::Color(change, isCorrection ? red : green));
}

}

void BalanceManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) {
        OverrideBalance(login.Profile.Balance, "ZONE_LOGIN_RESPONSE");
    });
    _profileResponses->OnReceived().Subscribe(*this, [this](const ProfileDataResponse& profile) {
        // Cleared on an error as well, or the next CatchUp would take itself for a repeat and keep
        // the old _hasMovedSinceAsked.
        _isAsking = false;
        if (!profile.Error) OverrideBalance(profile.Cash, ProfileSource);
    });
    _storeBonusResponses->OnReceived().Subscribe(*this, [this](const StoreBonusCollectResponse& bonus) {
        // Skips a bonus that the balance already includes: with 500 shown, a total of 700 and a
        // bonus of 200 it adds, with 700 shown it does not.
        if (bonus.TotalCoins > _currentBalance.Value()) ModifyBalance(bonus.CoinBonus, "STORE_BONUS_RSPONSE");
    });
    // The state is checked again after the delay, since a new spin or an accepted balance may have
    // come in between.
    _slotMachineManager->IsAtRest().Where([this](bool) { return _isBehind; }).DelayFrames().Subscribe(*this, [this] {
        if (_isBehind && _slotMachineManager->IsAtRest().Value()) CatchUp();
    });
}

void BalanceManager::ModifyBalance(double added, std::string_view source) {
    if (!IsCoins(added)) return CatchUp(); // the server knows better than its own answer
    _hasMovedSinceAsked = true;
    SetBalance(_currentBalance.Value() + added, source);
}

void BalanceManager::CatchUp() {
    _isBehind = true;
    if (!std::exchange(_isAsking, true)) _hasMovedSinceAsked = false; // otherwise an older answer comes first
    _requestService->GetProfileData();
}

void BalanceManager::UnLockBalance(std::string_view name) {
    if (_balanceUpdateLock == name) _balanceUpdateLock.clear();
}

void BalanceManager::RegisterBalanceUpdate(const Tracked& coins, double amount) {
    // Keyed by the object, so registering the same one again replaces its amount. An unusable
    // amount counts as 0 and leaves the sum intact.
    _objectsWaitingForUpdate[&coins] = IsCoins(amount) ? amount : 0;
}

void BalanceManager::UnregisterBalanceUpdate(const Tracked& coins) {
    _objectsWaitingForUpdate.erase(&coins);
}

void BalanceManager::OverrideBalance(double balance, std::string_view source) {
    if (!IsCoins(balance) || !ListensToServer()) return;
    // At a machine a win is collected without waiting for the server, whose answer may be from before.
    if (_slotMachineManager->IsInMachine().Value() && _hasMovedSinceAsked) return CatchUp();
    // Only an accepted balance ends the catch-up; one that was turned away above leaves it due.
    _isBehind = false;
    const double inFlight = CoinsInFlight();
    // With 1000 from the server and 200 in flight, 800 on show is right and nothing is published;
    // 700 on show becomes 800.
    if (balance != _currentBalance.Value() + inFlight) SetBalance(balance - inFlight, source);
}

// In a machine and on the daily wheel the balance moves with what the player sees.
bool BalanceManager::ListensToServer() const {
    const bool machineLets =
        !_slotMachineManager->IsInMachine().Value() || (_isBehind && _slotMachineManager->IsAtRest().Value());
    return _balanceUpdateLock.empty() && machineLets && !_screenManager->IsActive("DailySpinScreen");
}

double BalanceManager::CoinsInFlight() {
    double coins = 0;
    std::erase_if(_objectsWaitingForUpdate, [](auto& waiting) { return !waiting.first; });
    for (auto& [object, amount] : _objectsWaitingForUpdate)
        coins += amount;
    return coins;
}

void BalanceManager::SetBalance(double balance, std::string_view source) {
    const double before = _currentBalance.Value();
    LogChange(before, balance, source);
    // Set first, so that whoever reacts to the new balance finds the one before it here.
    _previousBalance.Set(before);
    _currentBalance.Set(balance);
}

}
