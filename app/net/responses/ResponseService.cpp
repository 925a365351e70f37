/*
 * Routes each server message to the first service whose MatchName accepts its command, and leaves
 * the rest to the log.
 */
#include "app/net/responses/ResponseService.h"

#include "app/core/start/Services.h"
#include "app/net/connection/IServerConnection.h"

namespace App {

REGISTER_SERVICE(App, ResponseService)

void ResponseService::Initialize() {
    // Collected before subscribing, so that no message meets an empty list.
    _services = _container->ResolveAll<ISpecificResponseService>();
    _connection->OnServerExtensionReceived().Subscribe(*this, &ResponseService::OnResponseReceived);
}

void ResponseService::OnResponseReceived(const ServerClient::Message& message) {
    for (auto* service : _services)
        if (service->MatchName(message.command)) return service->Deserialize(message);
    LogAnswer(message);
}

}
