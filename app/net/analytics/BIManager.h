/*
 * Declares the queue between the app's event calls and the request service: SendBIEvent fills it,
 * and a routine begun by Initialize empties it while the player is logged in.
 */
#pragma once

#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

#include <deque>

namespace App {

class BIManager : public IBIManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    using IBIManager::SendBIEvent;
    void SendBIEvent(std::string_view action, std::string_view trigger, std::string_view meta, TriggerType type,
                     bool log) override;

private:
    struct BiEvent {
        std::string Action;
        int64_t UtcTime; // milliseconds
        std::string Trigger, Meta;
        IBIManager::TriggerType TriggerType;
    };
    Routine SendEvents();
    void Send(const BiEvent& event);

    // Oldest first. It lives in memory alone, so events still waiting when the app ends are lost.
    std::deque<BiEvent> _queue;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _state;
};

}
