/*
 * Queues analytics events and sends them to the game server in order, from one endless routine.
 * SendBIEvent may be called before the login, as it just appends; SendEvents waits for the login
 * and then takes events from the front.
 */
#include "app/net/analytics/BIManager.h"

#include "app/core/start/Services.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Clock.h"

namespace App {

REGISTER_SERVICE(App, BIManager, IBIManager)

namespace {

constexpr double IdleWait = 1; // seconds

std::string_view NameOf(IBIManager::TriggerType type) {
    return type == IBIManager::TriggerType::TRIGGER_TYPE_USER ? "TRIGGER_TYPE_USER" : "TRIGGER_TYPE_AUTOMATIC";
}

}

void BIManager::Initialize() {
    SendBIEvent(BiCommands::AppOpen, "", TriggerType::TRIGGER_TYPE_AUTOMATIC, false);
    // The event just added is last and moves to the front: [a, b, open] becomes [open, a, b].
    std::rotate(_queue.begin(), _queue.end() - 1, _queue.end()); // before what earlier services have said
    StartRoutine(*this, SendEvents());
}

void BIManager::SendBIEvent(std::string_view action, std::string_view trigger, std::string_view meta, TriggerType type,
                            bool log) {
    if (log)
        Log::Info("Sending BI Event: action: {}, trigger: {}, type: {}, meta: {}", action, trigger, NameOf(type), meta);
    // The views may point at temporary text, so they are copied. The time is taken here, so an
    // event that waits for the login keeps the moment when it happened.
    _queue.push_back({std::string(action), Time::UtcNow().time_since_epoch().count(), std::string(trigger),
                      std::string(meta), type});
}

Routine BIManager::SendEvents() {
    for (;;) {
        if (!_state->IsLoggedIn()) {
            co_await Until([this] { return _state->IsLoggedIn(); });
        }
        if (!_queue.empty()) {
            Send(_queue.front());
            _queue.pop_front();
        }
        // A backlog leaves at one event per frame; an empty queue is looked at again after
        // IdleWait.
        if (_queue.empty())
            co_await RealSeconds(IdleWait);
        else
            co_await NextFrame();
    }
}

void BIManager::Send(const BiEvent& event) {
    KeyValueObject parameters;
    parameters.Put("action", event.Action).Put("utc_time", event.UtcTime);
    if (event.Trigger.size() > 1) parameters.Put("trigger", event.Trigger);
    // A request without trigger_type is one of the player's own events.
    if (event.TriggerType != TriggerType::TRIGGER_TYPE_USER) parameters.Put("trigger_type", NameOf(event.TriggerType));
    if (!event.Meta.empty()) parameters.Put("meta", event.Meta);
    _requestService->SendExtensionRequest(ServerCommands::BiEvent, std::move(parameters));
}

}
