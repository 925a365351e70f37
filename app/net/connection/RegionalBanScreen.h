// Tells players that the game may not be played where they are.
#pragma once

#include "app/ui/screens/ScreenBase.h"

namespace App {

class IFacebookService;

class RegionalBanScreen : public ScreenBase {
public:
    void RestartApp(); // signed out

private:
    Injected<IFacebookService> _facebookService;
};

}
