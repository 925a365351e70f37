// The wheel's analytics.
#pragma once

#include "app/net/analytics/IBIManager.h"
#include "runtime/streams/Container.h"

namespace App {

class WOTBI {
public:
    static constexpr std::string_view Show = "wheel_of_tavrens.show",
                                      SavedProgressPurchase = "wheel_of_tavrens.saved_progress_purchase";

    // Without an analytics manager the event is dropped, so callers need no check of their own.
    void Send(std::string_view event) {
        if (_biManager) _biManager->SendBIEvent(event);
    }

private:
    Injected<IBIManager> _biManager;
};

}
