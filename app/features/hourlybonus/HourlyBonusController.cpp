/*
 * Derives the hourly bonus's state from the server's data and runs the collect. New data leads to
 * Evaluate, which picks a state from step and countdown; SetState publishes it, and the
 * subscription made in Awake draws it. Collect sends the request and waits for either a scratch
 * card or coins, and until then new data does not change the state. Losing the connection sets
 * Offline, which also ends a collect under way.
 */
#include "app/features/hourlybonus/HourlyBonusController.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/features/scratchcard/ScratchMiniGameManager.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/HourlyBonusDataManager.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

EXPOSE(HourlyBonusController, Component, _ui, _timer, OnCollectButtonClicked)

namespace {

using enum HourlyBonusState;

// Index of the last step, the one that pays a scratch card in place of coins.
constexpr int PrizeStep = HourlyBonusUI::NUM_OF_INDICATORS - 1;
// Indexed by the state's value, so the order has to follow HourlyBonusState.
constexpr std::string_view StateNames[] = {"Offline", "IdleWithTimer", "IdleWithCoinCollect", "IdleWithPrizeCollect"};

}

void HourlyBonusController::Awake() {
    // Drawn directly, since the state starts as Offline and an event from Offline to Offline is
    // ignored below.
    ShowState(Offline);
    EventsManager::Instance().Subscribe(NotificationNames::HourlyBonusStateEvent, *this,
                                        [this](const std::vector<HourlyBonusState>& states) {
                                            // The event carries the new state first and the
                                            // previous one second. SetState publishes unchanged
                                            // states as well; they need no redrawing.
                                            if (states.size() == 2 && states[0] != states[1]) ShowState(states[0]);
                                        });
    _connectionState->CurrentConnectionState.Subscribe(*this, [this](ConnectionState state) {
        if (state != ConnectionState::Connected) return SetState(Offline);
        if (!_connectionState->IsLoggedIn()) return; // the login will tell
        RequestProfile();
        _requestService->GetDailyWheelSettings();
    });
    _scratchMiniGameManager->OnFinishedScratchMiniGameCommand.Subscribe(*this, [this] {
        // Cleared first, as RequestProfile chooses its way of asking by this flag.
        _isScratchCardActive = false;
        RequestProfile();
    });
    // During a collect the update is passed over; OnBonusCollected evaluates the data itself.
    _data->UpdateState.Subscribe(*this, [this] {
        if (!_collecting.IsRunning()) Evaluate();
    });
    // Takes in data that was there before the subscription.
    Evaluate();
}

void HourlyBonusController::SetState(HourlyBonusState state) {
    const HourlyBonusState previous = std::exchange(hourlyBonusState, state);
    Log::Info("hourlyBonusState assignment -  previousState: {}; hourlyBonusState: {};  ", StateNames[int(previous)],
              StateNames[int(state)]);
    if (state == Offline) _collecting.End();
    EventsManager::Instance().Publish(NotificationNames::HourlyBonusStateEvent, std::vector{state, previous});
}

void HourlyBonusController::ShowState(HourlyBonusState state) {
    const int step = _data->HourlyBonusIndex.Value();
    switch (state) {
    case Offline:
        _ui->toggleToStateOffline(step == PrizeStep);
        break;
    case IdleWithTimer:
        _ui->toggleToStateIdleWithTimer(step == PrizeStep);
        break;
    case IdleWithCoinCollect:
        _ui->toggleToStateIdleWithCoinCollect();
        break;
    case IdleWithPrizeCollect:
        _ui->toggleToStateIdleWithPrizeCollect();
        break;
    }
    _ui->toggleIndicators(step);
}

void HourlyBonusController::Evaluate() {
    Log::Info("onHourlyBonusDataReceived()");
    const int step = _data->HourlyBonusIndex.Value();
    const int64_t countdown = _data->HourlyBonusCountdown.Value();
    // The data has come, so asking stops. The old countdown has to stop as well, or it could still
    // fire during the new state.
    _askingForProfile.End();
    _timer->StopTimer();
    if (step < 0 || step > PrizeStep) return SetState(Offline);
    // The time is up: the last step offers the card, the earlier ones coins. A countdown of 90
    // goes on to the timer instead.
    if (countdown <= 0) return SetState(step == PrizeStep ? IdleWithPrizeCollect : IdleWithCoinCollect);
    SetState(IdleWithTimer);
    // The end of the local countdown does not unlock the bonus; it asks the server, and the state
    // changes with the answer.
    _timer->RestartTheTimer(countdown, [this] {
        Log::Info("onTimerFinished()");
        _timer->StopTimer();
        RequestProfile();
    });
}

void HourlyBonusController::RequestProfile() {
    // Repeats the request as long as the login holds, until Evaluate ends the wait.
    _askingForProfile.Begin([this] {
        if (_connectionState->IsLoggedIn()) RequestProfile();
    });
    if (_isScratchCardActive)
        _balanceManager->ModifyBalance(0, "UPDATE_USER_PROFILE_REQUEST");
    else
        _requestService->GetProfileData();
}

void HourlyBonusController::OnCollectButtonClicked() {
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
    Collect();
}

// The answer is a card or coins, as the server counts the steps. Without either, the profile tells how things stand.
void HourlyBonusController::Collect() {
    // Prevents a second press from sending another request; drawing a collectable state enables
    // the button again.
    _ui->toggleCollectButtonInteractable(false);
    _collecting.Begin([this] {
        SetState(Offline);
        RequestProfile();
    });
    // The second collect, after a card, does not listen for another card and so cannot go round in
    // a circle.
    if (!_isScratchCardActive)
        _scratchMiniGameManager->OnCollectScratchCardsResponseCommand.Subscribe(_collecting,
                                                                                [this] { OnScratchCard(); });
    _data->OnBonusCollected.Subscribe(_collecting, [this] { OnBonusCollected(); });
    // Sent after the subscriptions, so that an answer finds them in place.
    _requestService->SendExtensionRequest(ServerCommands::CollectHourlyBonus);
}

// The second collect brings the next cycle.
void HourlyBonusController::OnScratchCard() {
    _isScratchCardActive = true;
    // Offline ends the first collect's wait, so this has to come before Collect begins the new
    // one.
    SetState(Offline);
    Collect();
}

void HourlyBonusController::OnBonusCollected() {
    _collecting.End();
    const int64_t coins = _data->CollectedAmount.Value();
    // After a card the state is Offline, so the second collect lets no coins fly. A collected
    // amount of 0 shows nothing either.
    if (hourlyBonusState == IdleWithCoinCollect && coins > 0) {
        _biManager->SendBIEvent(BiCommands::HourlyBonusCollected);
        _floatingBalanceManager->GiveCoins(_ui->showPrizeAmountFrame(coins), double(coins))
            .WithCoinsPanel()
            .WithLogTag("HOURLY BONUS")
            .WithCallback(*this, [this] { _ui->removePrizeAmountFrame(); })
            .Show();
        Log::Info("Do the coin flying to balance");
    }
    Evaluate();
    ShowState(hourlyBonusState); // the button works again, also if the state has stayed
}

}
