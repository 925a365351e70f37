/*
 * Registers the inbox's two services; the manager is bound as IInitializable too, since Initialize
 * makes its subscriptions.
 */
#include "app/core/start/Bindings.h"

#include "app/features/inbox/InboxActionStarter.h"
#include "app/features/inbox/InboxManager.h"

namespace App {

void BindInboxManager(Container& services) {
    services.Bind<InboxManager>().As<InboxManager, IInitializable>();
}

void BindInboxActionStarter(Container& services) {
    services.Bind<InboxActionStarter>();
}

}
