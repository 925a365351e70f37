#include "app/net/responses/ResponseService.h"

namespace App {

void ResponseService::Initialize() {
    _services = _container->ResolveAll<ISpecificResponseService>();
}

void ResponseService::OnResponseReceived(const ServerClient::Message& message) {
    for (auto* service : _services)
        if (service->MatchName(message.command)) return service->Deserialize(message);
    LogAnswer(message);
}

}
