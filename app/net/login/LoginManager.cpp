/*
 * Ends a wait by erasing the first entry of that name, so a name registered twice must be
 * unregistered twice.
 */
#include "app/net/login/LoginManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, LoginManager, ILoginManager, LoginManager)

void LoginManager::UnRegisterWaitObject(std::string_view name) {
    const auto first = std::find(_waitObjects.begin(), _waitObjects.end(), name);
    if (first != _waitObjects.end()) _waitObjects.erase(first);
}

}
