/*
 * Listens to the same server stream as ResponseService, but passes the message on unparsed. Popups
 * and deep link bonuses go to the event bus, and popups are then also announced on a stream.
 */
#include "app/net/responses/SmartfoxToClientParser.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/start/Services.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/requests/ServerCommands.h"

namespace App {

REGISTER_SERVICE(App, SmartfoxToClientParser)

void SmartfoxToClientParser::Initialize() {
    _connection->OnServerExtensionReceived().Subscribe(*this, &SmartfoxToClientParser::ParseExtensionResponse);
}

void SmartfoxToClientParser::ParseExtensionResponse(const ServerClient::Message& message) {
    const bool isPopups = message.command == ServerCommands::GetPopups;
    if (!isPopups && message.command != ServerCommands::GetDeepLinkBonus) return;
    // Both commands go out under this one name, so a listener that cares must look at
    // message.command.
    _eventsManager->Publish(NotificationNames::c_ParseGetPopups, message);
    if (isPopups) _popupsReceived.OnNext();
}

}
