// Tells the analytics what players do with popups.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Component.h"

#include <string_view>

namespace App {

struct OV_CRMPopupModel;

class IPopupEventsManager {
public:
    virtual ~IPopupEventsManager() = default;

    virtual void CrmPopupRequested(const OV_CRMPopupModel& model) = 0;
    virtual void PopupOpened(const Component& popup) = 0;
    // CrmPopup passes the button's index as decimal text, after the link has been followed, so
    // PopupClosed may already have come for the same tap.
    virtual void ButtonClick(const Component& popup, std::string_view button) = 0;
    virtual void PopupClosed(const Component& popup) = 0;
};

}
