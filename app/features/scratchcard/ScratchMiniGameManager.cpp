/*
 * Turns the server's answers into a queue of cards and shows the front one. Both kinds of answer
 * go through StartCard, which drops repeats and answers without valid data, and queues the rest.
 * The front of _openCards is the card on show, and it stays there until its popup hides; the hide
 * handler then removes it and asks for the next. OnFinishedScratchMiniGameCommand runs for each
 * card hidden and each answer turned down, not once for the whole queue.
 */
#include "app/features/scratchcard/ScratchMiniGameManager.h"

#include "app/core/start/Services.h"
#include "app/features/scratchcard/ScratchCardPopup.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

REGISTER_SERVICE(App, ScratchMiniGameManager)
JSON_FIELDS_DERIVED(HourlyScratchCardResponse, ScratchCardResponse)
JSON_FIELDS_DERIVED(CollectScratchCardBonusResponse, BaseResponse)
RESPONSE_SERVICE(GetScratchCardsResponseService, ScratchCardResponse, ServerCommands::GetScratchCards)
RESPONSE_SERVICE(CollectScratchCardsResponseService, HourlyScratchCardResponse, ServerCommands::CollectScratchCards)
RESPONSE_SERVICE(CollectScratchCardBonusResponseService, CollectScratchCardBonusResponse,
                 ServerCommands::CollectScratchCardsBonus)

void ScratchMiniGameManager::Initialize() {
    _getResponses->OnReceived().Subscribe(*this, &ScratchMiniGameManager::StartCard);
    _collectResponses->OnReceived().Subscribe(*this, [this](const ScratchCardResponse& response) {
        StartCard(response);
        OnCollectScratchCardsResponseCommand.Execute(response);
    });
}

void ScratchMiniGameManager::StartCard(const ScratchCardResponse& response) {
    if (std::ranges::count(_openCards, response.Uuid, &ScratchCardData::Uuid)) return; // told twice
    const auto card = response.Error ? std::nullopt : std::optional(ScratchCardData(response));
    if (!card || !card->IsDataValid) { // once everybody has heard that it began
        After(*this, 0, [this] { OnFinishedScratchMiniGameCommand.Execute(); });
        return;
    }
    _openCards.push_back(*card);
    // Only a card that finds the queue empty is shown from here. If A and B arrive together, A
    // makes the size 1 and is shown, B makes it 2 and waits until the hide handler of A finds it
    // at the front.
    if (_openCards.size() == 1) ShowFirstCard();
}

void ScratchMiniGameManager::ShowFirstCard() {
    auto settings = std::make_shared<ScratchCardPopup::Settings>(_openCards.front());
    // The removal has to come first, since ShowFirstCard reads the front of the queue. The lobby's
    // music returns only when no card is left and the player is not in a machine.
    settings->OnHide = Bound(*this, [this] {
        _openCards.pop_front();
        if (!_openCards.empty())
            ShowFirstCard();
        else if (!_slotMachineManager->IsInMachine().Value())
            _lobbyManager->PlayMusic.Execute();
        OnFinishedScratchMiniGameCommand.Execute();
    });
    _turns->Show(*this, {.name = "ScratchCardPopup", .kind = TurnKind::Game, .isPopup = true},
                 [this, settings] { _popupManager->ShowPopup("ScratchCardPopup", settings); });
}

}
