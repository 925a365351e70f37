// What "RateUsPopup" is shown with.
#pragma once

#include "app/net/analytics/IBIManager.h"
#include "app/ui/popups/IPopupManager.h"

namespace App {

struct RateUsPopupSettings : PopupSettings {
    IBIManager::TriggerType TriggerType = IBIManager::TriggerType::TRIGGER_TYPE_AUTOMATIC;
    std::string TriggerValue;
    double Amount = 0; // coins for a rating
};

}
