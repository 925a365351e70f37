// Promotional popups that the server decides on.
#pragma once

#include "app/Runtime.h"
#include "app/features/crm/CrmTrigger.h"
#include "runtime/streams/Command.h"

#include <memory>
#include <string_view>

namespace App {

class CrmPopup;
class ILobbyStateController;
struct OV_CRMPopupModel;

class ICrmManager {
public:
    virtual ~ICrmManager() = default;

    virtual bool IsPendingPopup() const = 0;     // one waits in the queue
    virtual bool IsWaitingForAssets() const = 0; // the next one waits for its pictures
    virtual bool IsCrmPopupCorrectScene(std::string_view trigger) const = 0;
    virtual void EnqueuePopup(std::shared_ptr<OV_CRMPopupModel> popup) = 0;
    virtual void ClearPopupsQueue() = 0;
    virtual void ShowCRMDimmer() = 0;
    virtual void HideCRMDimmer() = 0;

    ILobbyStateController* LobbyStateController = nullptr; // sets itself, for as long as the lobby stands
    Property<bool> IsProcessingPopups;
    Property<bool> IsWaitingForResponse; // to GET_POPUPS
    Command<CrmPopup*> OnPopupShow, OnPopupHide;
};

}
