#include "app/core/start/Bindings.h"

#include "app/features/tutorials/ITutorialsManager.h"

namespace App {

void BindTutorialsManager(Container& services) {
    services.BindNone<ITutorialsManager>();
}

void BindTutorialDownloaders(Container&) {}

void BindTutorialLoader(Container&) {}

}
