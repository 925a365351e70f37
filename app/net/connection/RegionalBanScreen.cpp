#include "app/net/connection/RegionalBanScreen.h"

#include "app/net/accounts/IFacebookService.h"

namespace App {

EXPOSE(RegionalBanScreen, ScreenBase, RestartApp)

void RegionalBanScreen::RestartApp() {
    CloseScreen();
    _facebookService->RequestLogout(false);
}

}
