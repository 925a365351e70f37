/*
 * Binds the popup manager and the parser of popup answers in the container, both also as
 * IInitializable. The sample for CrmView fills the view by asking the server for popups.
 */
#include "app/core/start/Bindings.h"

#include "app/features/crm/CrmManager.h"
#include "app/features/crm/ParseGetPopupsCommand.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"

namespace App {

namespace {

const ViewSample sample("CrmView", [](Container& services) {
    constexpr int32_t FlashSale = 6;
    services.Resolve<IRequestService>().SendGetPopupsRequest(FlashSale);
});

}

void BindCrmManager(Container& services) {
    services.Bind<CrmManager>().As<ICrmManager, IInitializable>();
}

void BindParseGetPopupsCommand(Container& services) {
    services.Bind<ParseGetPopupsCommand>().As<IInitializable>();
}

}
