// The one way to start a scratch card.
#pragma once

#include "app/net/requests/IRequestService.h"
#include "runtime/streams/Container.h"

namespace App {

class ScratchMiniGameManager {
public:
    void SendGetScratchCardsRequest(std::string_view cardId) { _requestService->SendGetScratchCardsRequest(cardId); }

private:
    Injected<IRequestService> _requestService;
};

}
