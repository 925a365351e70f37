// The bar on the way to the lobby: it creeps on by itself until the lobby's scene really loads, and then opens that.
#pragma once

#include "app/net/analytics/IBIManager.h"
#include "app/net/login/IStartupValidationService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Slider.h"

namespace App {

class AppLoadingScreen : public ScreenBase {
public:
    void InitScreen() override;
    void ScreenDisplayed() override;

private:
    Routine DisplayFakePercentageProgress();
    Routine UpdateLoadingBar();
    void ShowProgress(float percent);
    const SceneLoad& Lobby() const { return _startupValidation->LobbyLoadingHandle().Value(); }

    Ref<Text> m_PercentageText;
    Ref<Slider> ImageSlider;
    float _shownPercentage = 0;
    Injected<IBIManager> _biManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IStartupValidationService> _startupValidation;
};

}
