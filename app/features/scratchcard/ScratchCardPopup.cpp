/*
 * Takes a card from its first scratch to its payout. The popup hands over the card before the
 * controller starts, and a card that failed its check leaves the controller idle. Scratching by
 * hand and the scratch-all button both end in ShowResult, which runs once because it drops the
 * subscriptions that lead to it. Collecting then sends the card's id and waits: a good answer
 * sends the coins flying and closes the popup after them, while an error or a wait without an
 * answer closes it with no coins shown.
 */
#include "app/features/scratchcard/ScratchCardPopup.h"

#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/features/scratchcard/ScratchMiniGameManager.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

EXPOSE(ScratchCardController, Component, _scratchCardUI, OnScratchAllClicked, OnSummaryCollectClicked)
EXPOSE(ScratchCardPopup, Popup, _controller)

void ScratchCardPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    // Settings of another type give no card, and Start then does nothing.
    if (const auto own = std::dynamic_pointer_cast<Settings>(settings)) _controller->SetScratchCardData(own->Data);
    _controller->OnClose.Subscribe(*this, [this] { ClosePopup(); });
}

void ScratchCardPopup::Hide(std::function<void()> onComplete) {
    // The music and the hold on the machine's sound belong to the UI, so they are released before
    // the popup goes. An inactive popup skips this.
    if (Object().IsActive()) Object().GetInChildren<ScratchCardUI>()->StopMusic();
    Popup::Hide(std::move(onComplete));
}

void ScratchCardController::SetScratchCardData(const ScratchCardData& card) {
    // An invalid card is dropped here, so the rest of the controller can rely on row and cell
    // counts.
    if (card.IsDataValid) _scratchCardData = card;
}

void ScratchCardController::Start() {
    if (!_scratchCardData) return;
    _biManager->SendUserEvent(BiCommands::ScratchBonusOpen);
    _scratchCardUI->PopulatePopupWithData(*_scratchCardData);
    EventsManager& events = EventsManager::Instance();
    events.Subscribe(NotificationNames::c_OnScratchCardCellScratchStart, _whileScratching,
                     [this] { OnScratchStart(); });
    events.Subscribe(NotificationNames::c_OnScratchCardCellFullyScratched, _whileScratching,
                     [this] { OnCellScratched(); });
    events.Subscribe(NotificationNames::c_OnAllScratchCardCellsFullyScratched, _whileScratching,
                     [this] { ShowResult(); });
    // Entered last, when the texts are filled and the scratch events have their listeners.
    _scratchCardUI->Enter();
}

void ScratchCardController::OnScratchStart() {
    // Each cell reports its own start, but exchange returns false only for the first, so the event
    // is sent once per card.
    if (!std::exchange(_didUserStartManuallyScratchingTheCard, true))
        _biManager->SendUserEvent(BiCommands::UserScratchStart);
}

void ScratchCardController::OnCellScratched() {
    // Runs after each finished cell, and goes on only when the last one is done.
    if (!_scratchCardUI->AreAllCellsScratched()) return;
    _biManager->SendUserEvent(BiCommands::UserScratchEnd);
    ShowResult();
}

void ScratchCardController::OnScratchAllClicked() {
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
    // A scratch end is reported only if a start was, so the two events stay paired.
    if (_didUserStartManuallyScratchingTheCard) _biManager->SendUserEvent(BiCommands::UserScratchEnd);
    _biManager->SendUserEvent(BiCommands::ScratchAll);
    _scratchCardUI->ScratchAll();
    // This reaches ShowResult through the subscription made in Start, not by a direct call.
    EventsManager::Instance().Publish(NotificationNames::c_OnAllScratchCardCellsFullyScratched);
}

void ScratchCardController::ShowResult() {
    // Ended first, because cells that are still being revealed may report later and would show the
    // result again.
    _whileScratching.EndOwned();
    _scratchCardUI->ToggleScratchAllButton(false);
    _scratchCardUI->ShowWinningRowsAndStartTransitionToSummary(*_scratchCardData);
    _biManager->SendUserEvent(BiCommands::ScratchResultOpen);
}

void ScratchCardController::OnSummaryCollectClicked() {
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
    _scratchCardUI->CollectButton->SetInteractable(false);
    // The wait and its listener are set up before the request is sent, so that an early answer is
    // not missed.
    _collecting.Begin([this] { GiveUp(); });
    _collectResponses->OnReceived().Subscribe(_collecting, [this](const auto& answer) { OnCollected(answer); });
    _manager->SendCollectScratchCardsBonusRequest(_scratchCardData->Uuid);
    _biManager->SendUserEvent(BiCommands::ScratchResultClick);
}

void ScratchCardController::OnCollected(const CollectScratchCardBonusResponse& response) {
    if (response.Error) return GiveUp();
    // Ended before the coins fly, so that the wait cannot call GiveUp during the animation.
    _collecting.End();
    _floatingBalanceManager
        ->GiveCoins(_scratchCardUI->CollectButton->Object().Position(), _scratchCardData->TotalReward)
        .WithCoinsPanel()
        .WithTint()
        .WithLogTag("SCRATCH CARD")
        .WithCallback(*this, [this] { OnClose.Execute(); })
        .Show();
}

// Whether it was paid, the profile tells. A card that was not stays the player's.
void ScratchCardController::GiveUp() {
    _collecting.End();
    // The profile is asked for again, because the server may have paid although its answer did not
    // arrive.
    _balanceManager->CatchUp();
    OnClose.Execute();
}

namespace {

const ViewSample sample("ScratchCardPopup", [](Container& services) {
    ScratchCardResponse card;
    // This has to pass the card's own checks: the first and third rows win with equal letters, and
    // (10,000 + 30,000) * 2 gives the total of 80,000.
    card.ScratchCardCodes = {"a", "a", "a", "b", "c", "d", "e", "e", "e"};
    card.PrizeList = {10'000, 250'000, 30'000};
    card.SelectedPrizeList = {true, false, true};
    card.BonusMultiplier = 2;
    card.TotalReward = 80'000;
    card.MaxWin = 1'000'000;
    services.Resolve<IPopupManager>().ShowPopup("ScratchCardPopup",
                                                std::make_shared<ScratchCardPopup::Settings>(ScratchCardData(card)));
});

}

}
