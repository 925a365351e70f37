/*
 * Offers three asset services to the container, each under its own interface and under
 * IInitializable, so that code asking for them need not know the concrete classes.
 */
#include "app/core/start/Bindings.h"

#include "app/ui/assets/AddressablesManager.h"
#include "app/ui/assets/AssetsCacheManager.h"
#include "app/ui/assets/ThemesManager.h"

namespace App {

void BindAddressablesManager(Container& services) {
    services.Bind<AddressablesManager>().As<IAddressablesManager, IInitializable>();
}

void BindAssetsCacheManager(Container& services) {
    services.Bind<AssetsCacheManager>().As<IAssetsCacheManager, IInitializable>();
}

void BindThemesManager(Container& services) {
    services.Bind<ThemesManager>().As<IThemesManager, IInitializable>();
}

}
