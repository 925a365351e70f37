#include "app/core/start/Bindings.h"

#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/assets/IThemesManager.h"

namespace App {

void BindAddressablesManager(Container& services) {
    services.BindNone<IAddressablesManager>();
}

void BindAssetsCacheManager(Container&) {}

void BindThemesManager(Container& services) {
    services.BindNone<IThemesManager>();
}

}
