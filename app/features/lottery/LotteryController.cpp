/*
 * Runs the lottery's clocks between server answers and decides when the results of a draw are
 * shown. Each login asks for the state; OnLotteryData then restarts the countdown and the reward's
 * roll-up, which asks again at every milestone. Results go through OnResultReceived, which drops
 * repeats, saves prizes on the device and holds the popup back while the countdown runs. Held
 * results are released when the countdown ends, or when a new state shows that their draw is over.
 * ShowResults queues the popup for its turn, and collecting it removes the saved prize.
 */
#include "app/features/lottery/LotteryController.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/start/Services.h"
#include "runtime/core/Clock.h"

namespace App {

REGISTER_SERVICE(Lobby, LotteryController, ILotteryController)

namespace {

constexpr double RequestPause = 1;     // seconds, after an answer that knows of no later milestone
constexpr int64_t ClocksMayDiffer = 5; // seconds; a draw that is later still is another lottery's

// Results are matched by their values, so a result read back from the device equals the same one
// sent again.
bool IsSameDraw(const LotteryResultsData& one, const LotteryResultsData& other) {
    return one.WinPosition == other.WinPosition && one.LotteryReward == other.LotteryReward &&
           one.TotalBalance == other.TotalBalance;
}

}

void LotteryController::Initialize() {
    // Now, and after each lost connection, with which an answer or a draw may have been lost.
    _connectionState->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, [this] {
        _requestService->GetLotteryInfo();
    });
    _lotteryDataManager->LotteryData.Subscribe(*this, &LotteryController::OnLotteryData);
    _lotteryDataManager->LotteryResults.Subscribe(*this, &LotteryController::OnResultReceived);
    ShowUnreadPrizes();
}

// The app has ended before their turn came. The login's balance holds them.
void LotteryController::ShowUnreadPrizes() {
    _unreadPrizes = PlayerPrefsHelper::Get<std::vector<LotteryResultsData>>(PlayerPrefsKey::UnreadLotteryPrizes);
    // The loop runs over a copy, because collecting a prize erases from _unreadPrizes.
    for (const LotteryResultsData& prize : std::vector(_unreadPrizes)) {
        auto settings = std::make_shared<LotteryResultsPopup::Settings>();
        settings->Data = prize;
        ShowResults(std::move(settings));
    }
}

void LotteryController::OnLotteryData(const std::shared_ptr<LotteryData>& lottery) {
    if (!lottery) return;
    // The answer to a milestone request turns the wait into a short pause. Without it, an answer
    // whose milestone has already passed would set off the next request at once.
    if (_asking.IsRunning()) _asking.Begin([] {}, RequestPause);
    _lastResults = nullptr;
    _countdown.Stop();
    _rollUp.Stop();
    _end.Stop();
    const bool runs = lottery->IsLotteryActive && lottery->EndTime > 0;
    // An end time clearly later than the one counted down to belongs to another draw, so the held
    // results are due. With 10 s left, a new end of 15 s is taken for the same draw and 16 s for
    // the next.
    if (!runs || lottery->EndTime > Saturating::Sum(LeftSeconds.Value(), ClocksMayDiffer)) ShowHeldResults();
    if (runs) {
        const int64_t seconds = lottery->TimeTillNextMilestone;
        // Whole coins a second: from 1000 to 1650 in 60 s gives 10. A milestone that is already
        // due gives 0, which also avoids the division by zero.
        RewardRollupStep =
            seconds <= 0 ? 0 : Saturating::Difference(lottery->NextRewardStep, lottery->CurrentRewardStep) / seconds;
    }
    IsLotteryActive.Set(runs);
    if (runs) StartCountDown(*lottery);
}

void LotteryController::StartCountDown(const LotteryData& lottery) {
    _countdown.Start(*this, lottery.EndTime, [this](int64_t left) {
        LeftSeconds.Set(left);
        if (left == 0) LotteryEnded();
    });
    NextMilestoneSeconds.Set(float(lottery.TimeTillNextMilestone));
    // A fixed point in time, so that late or uneven ticks add no error to the roll-up.
    const double milestone = Time::RealNow() + double(lottery.TimeTillNextMilestone);
    _rollUp = Every(*this, 0, [this, reward = lottery.NextRewardStep, milestone] { RollUp(reward, milestone); });
}

void LotteryController::RollUp(int64_t nextReward, double milestone) {
    const auto left = float(milestone - Time::RealNow());
    NextMilestoneSeconds.Set(left);
    if (left <= 0) return NextMilestone();
    // Reckoned back from the next step, so the rounded rate shows at the start and not at the end:
    // towards 1650 at 10 a second, 60 s before gives 1050, and the value then closes in on 1650.
    CurrentReward.Set(Saturating::Whole(float(nextReward) - left * float(RewardRollupStep)));
}

void LotteryController::NextMilestone() {
    // RollUp comes here on each tick past the milestone; the running wait lets one request
    // through.
    if (_asking.IsRunning()) return;
    _asking.Begin([] {});
    _requestService->GetLotteryInfo();
}

void LotteryController::LotteryEnded() {
    _rollUp.Stop();
    // Put off until this call is over, and cancelled by OnLotteryData if a new state comes first.
    // The stored data is marked too, because the info popup reads it when it opens.
    _end = After(*this, 0, [this] {
        IsLotteryActive.Set(false);
        if (const auto& held = _lotteryDataManager->LotteryData.Value()) held->IsLotteryActive = false;
    });
    ShowHeldResults();
}

void LotteryController::OnResultReceived(const std::shared_ptr<LotteryResultsData>& results) {
    auto settings = std::make_shared<LotteryResultsPopup::Settings>();
    settings->Data = *results;
    // A test result skips the check for repeats, the saving and the wait for the countdown.
    if (results->IsTest) return ShowResults(std::move(settings));
    auto isSame = [&](const LotteryResultsData& other) { return IsSameDraw(other, *results); };
    // The newest result is remembered even if it is a repeat. OnLotteryData clears it, so an equal
    // result after a new state is not taken for a repeat here.
    if (const auto last = std::exchange(_lastResults, results); last && isSame(*last)) return;
    if (std::ranges::any_of(_unreadPrizes, isSame)) return;
    _requestService->GetProfileData(); // the login's balance may hold the prize; and the server knows that it was heard
    if (results->PopupType != LotteryResultsPopupType::NO_PRIZE) {
        settings->Prize = _floatingBalanceManager->Expect(results->LotteryReward, LotteryResultsPopup::LogTag);
        // Saved before the popup has its turn, so that the prize can be shown at the next start if
        // the app ends first.
        _unreadPrizes.push_back(*results);
        PlayerPrefsHelper::Set(PlayerPrefsKey::UnreadLotteryPrizes, _unreadPrizes);
    }
    _heldResults.push_back(std::move(settings));
    if (!_countdown.IsRunning()) ShowHeldResults();
}

void LotteryController::ShowHeldResults() {
    // The list is emptied before the first is shown, so none is shown twice.
    for (auto& results : std::exchange(_heldResults, {}))
        ShowResults(results);
}

// One without a prize that would have to wait does not come between the player's spins, nor at all once there is a
// newer one.
void LotteryController::ShowResults(std::shared_ptr<LotteryResultsPopup::Settings> results) {
    const bool hasPrize = results->Data.PopupType != LotteryResultsPopupType::NO_PRIZE;
    Turn turn{.name = "LotteryResultsPopup", .isPopup = true};
    turn.isForLobby = !hasPrize && !_turns->WhatBars(turn).empty();
    // Runs on collecting: the prize leaves the list and the device's copy together. For a result
    // without a prize nothing matches.
    results->OnCollect = Bound(*this, [this, read = results->Data] {
        std::erase_if(_unreadPrizes, [&](auto& prize) { return IsSameDraw(prize, read); });
        PlayerPrefsHelper::Set(PlayerPrefsKey::UnreadLotteryPrizes, _unreadPrizes);
    });
    // Any newer result cancels the wait of one without a prize. Waits for prizes are not stored in
    // _lostDraw, so they go on.
    _lostDraw.Stop();
    const RoutineHandle wait =
        _turns->Show(*this, turn, [this, results] { _popupManager->ShowPopup("LotteryResultsPopup", results); });
    if (!hasPrize) _lostDraw = wait;
}

}
