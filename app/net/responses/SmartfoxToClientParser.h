// Promotional popups are read from the answer as it came: this hands it to the event bus.
#pragma once

#include "app/Runtime.h"
#include "runtime/net/ServerClient.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

class EventsManager;
class IServerConnection;

class SmartfoxToClientParser : public IInitializable, public Owner {
public:
    void Initialize() override;

    const Observable<Unit>& GetPopupsResponseReceived() const { return _popupsReceived; } // after the bus had it

private:
    void ParseExtensionResponse(const ServerClient::Message& message);

    Injected<EventsManager> _eventsManager;
    Injected<IServerConnection> _connection;
    Subject<> _popupsReceived;
};

}
