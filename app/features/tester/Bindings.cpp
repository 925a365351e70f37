/*
 * Binds the tester's menu under its own type and the log console as an IInitializable.
 */
#include "app/core/start/Bindings.h"

#include "app/features/tester/LogConsole.h"
#include "app/features/tester/TestToolManager.h"

namespace App {

void BindTestToolManager(Container& services) {
    services.Bind<TestToolManager>();
    services.Bind<LogConsoleManager>().As<IInitializable>();
}

}
