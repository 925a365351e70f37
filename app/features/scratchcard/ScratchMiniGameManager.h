// The one way to start a scratch card: every card that the server sends is shown, one at a time.
#pragma once

#include "app/features/scratchcard/ScratchCardData.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/stage/Turns.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

#include <deque>

namespace App {

class ILobbyManager;
class IPopupManager;
class ISlotMachineManager;

class ScratchMiniGameManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    // Without an id, for testers, the server deals a new one.
    void SendGetScratchCardsRequest(std::optional<std::string_view> id = {}) {
        _requestService->SendGetScratchCardsRequest(id);
    }
    void SendCollectScratchCardsBonusRequest(std::string_view id) {
        _requestService->SendCollectScratchCardsBonusRequest(id);
    }

    Command<ScratchCardResponse> OnCollectScratchCardsResponseCommand; // the hourly bonus has paid a card
    Command<> OnFinishedScratchMiniGameCommand;                        // however it has ended

private:
    void StartCard(const ScratchCardResponse& response);
    void ShowFirstCard();

    Injected<IResponseService<ScratchCardResponse>> _getResponses;
    Injected<IResponseService<HourlyScratchCardResponse>> _collectResponses;
    Injected<IRequestService> _requestService;
    Injected<IPopupManager> _popupManager;
    Injected<Turns> _turns;
    Injected<ILobbyManager> _lobbyManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    std::deque<ScratchCardData> _openCards; // the first is shown
};

}
