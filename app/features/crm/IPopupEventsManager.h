// Tells the analytics what players do with popups.
#pragma once

#include "app/Runtime.h"

#include <string_view>

namespace App {

class Popup;
struct OV_CRMPopupModel;

class IPopupEventsManager {
public:
    virtual ~IPopupEventsManager() = default;

    virtual void CrmPopupRequested(const OV_CRMPopupModel& model) = 0;
    virtual void PopupOpened(Popup& popup) = 0;
    virtual void ButtonClick(Popup& popup, std::string_view button) = 0;
    virtual void PopupClosed(Popup& popup) = 0;
};

}
