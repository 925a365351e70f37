// The weekly wheel's data. It comes with the login, and after the player gave up the progress.
#pragma once

#include "app/net/models/WOTDataResponse.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"
#include "app/ui/screens/IScreenManager.h"

namespace App {

class WOTDataResponseService final : public BaseResponseService<WOTDataResponse> {
public:
    WOTDataResponseService() : BaseResponseService(ServerCommands::WOTReset) {}

    bool MatchName(std::string_view command) override {
        const bool isReset = BaseResponseService::MatchName(command);
        if (!isReset && command != "TEMPORARILY DISABLEDGET_WOT_DATA") return false;
        IsReset.Set(isReset);
        return true;
    }

    Property<bool> IsReset; // of the last message that it took; a login leaves it as it is

private:
    // The open screen stays with what it was built from.
    bool InterruptNotification(const WOTDataResponse&) override { return _screenManager->IsActive("WOTScreen"); }

    Injected<IScreenManager> _screenManager;
};

}
