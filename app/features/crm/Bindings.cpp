#include "app/core/start/Bindings.h"

#include "app/features/crm/ICrmManager.h"

namespace App {

void BindPopupEventsManager(Container&) {}

void BindCrmManager(Container& services) {
    services.BindNone<ICrmManager>();
}

void BindParseGetPopupsCommand(Container&) {}

}
