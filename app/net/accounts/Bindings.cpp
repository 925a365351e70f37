/*
 * Registers the account services with the container; FacebookAuthManager is bound to its
 * interface, the other two as themselves.
 */
#include "app/core/start/Bindings.h"

#include "app/net/accounts/AppleSignInService.h"
#include "app/net/accounts/FacebookAuthManager.h"

namespace App {

void BindFacebookAuthManager(Container& services) {
    services.Bind<AccountLink>();
    services.Bind<FacebookAuthManager>().As<IFacebookAuthManager>();
}

void BindAppleSignInService(Container& services) {
    services.Bind<AppleSignInService>();
}

}
