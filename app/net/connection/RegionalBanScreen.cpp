#include "app/net/connection/RegionalBanScreen.h"

#include "app/net/accounts/IFacebookService.h"

namespace App {

EXPOSE(RegionalBanScreen, ScreenBase, RestartApp)

// It stays until the login is there, or what lies below it could be touched.
void RegionalBanScreen::RestartApp() {
    _facebookService->RequestLogout(false);
}

}
