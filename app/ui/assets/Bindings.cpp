#include "app/core/start/Bindings.h"

namespace App {

void BindAddressablesManager(Container&) {}

void BindAssetsCacheManager(Container&) {}

void BindThemesManager(Container&) {}

}
