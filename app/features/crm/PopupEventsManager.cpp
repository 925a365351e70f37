/*
 * Reports the life of popups to analytics: requested, opened, clicked, closed. Each public method
 * builds a PopupTrackData through GetTrackData, and Track adds the session token and sends it.
 * Requests and openings go through TrackAutomatic, which adds a trigger text; clicks and closings
 * are sent as the user's own acts with an empty trigger.
 */
#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "app/features/crm/CrmPopup.h"
#include "app/features/crm/IPopupEventsManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartFoxServerConnection.h"

namespace App {

namespace {

constexpr std::string_view PopupRequestViewAction = "popup.request_view", PopupOpenAction = "popup.open",
                           PopupClickAction = "popup.click", PopupCloseAction = "popup.close";

// Data is filled for promotional popups alone; others are told apart by Source.
struct PopupTrackData {
    std::optional<std::string> SessionId;
    std::string Source;
    std::optional<std::string> ButtonClickedName;
    std::optional<OV_CRMPopupModel> Data;
};
JSON_FIELDS(PopupTrackData, Optional("session_id", &PopupTrackData::SessionId),
            Optional("source", &PopupTrackData::Source),
            Optional("button_clicked_name", &PopupTrackData::ButtonClickedName),
            Optional("data", &PopupTrackData::Data))

PopupTrackData GetTrackData(const OV_CRMPopupModel& model) {
    return {.Source = "CRM", .Data = model};
}

// A CrmPopup must have its model by now, as it is dereferenced here. Another popup gets its
// object's name: one called "Settings" has the source "popup.Settings".
PopupTrackData GetTrackData(const Component& popup) {
    if (auto* promotional = dynamic_cast<const CrmPopup*>(&popup)) return GetTrackData(*promotional->PopupModel);
    return {.Source = "popup." + popup.Object().Name()};
}

// Joins the model's triggers with commas, so "a" and "b" give "a,b", and a model without triggers
// gives an empty text. Popups without a model fall back to their source.
std::string GetTrigger(const PopupTrackData& data) {
    if (!data.Data) return data.Source;
    std::string all;
    for (const std::string& trigger : data.Data->Triggers)
        all += (all.empty() ? "" : ",") + trigger;
    return all;
}

class PopupEventsManager final : public IPopupEventsManager {
public:
    void CrmPopupRequested(const OV_CRMPopupModel& model) override {
        TrackAutomatic(PopupRequestViewAction, GetTrackData(model));
        InnerLog(*this, "CrmPopupRequested");
    }

    void PopupOpened(const Component& popup) override {
        TrackAutomatic(PopupOpenAction, GetTrackData(popup));
        InnerLog(*this, "PopupOpened - {}", popup.Object().Name());
    }

    void ButtonClick(const Component& popup, std::string_view button) override {
        PopupTrackData data = GetTrackData(popup);
        // Set on the local record only, so the button's name doesn't reach later events of the
        // same popup.
        data.ButtonClickedName = button;
        Track(PopupClickAction, {}, data, IBIManager::TriggerType::TRIGGER_TYPE_USER);
        InnerLog(*this, "ButtonClick - {} - {}", button, popup.Object().Name());
    }

    void PopupClosed(const Component& popup) override {
        Track(PopupCloseAction, {}, GetTrackData(popup), IBIManager::TriggerType::TRIGGER_TYPE_USER);
        InnerLog(*this, "PopupClosed - {}", popup.Object().Name());
    }

private:
    void TrackAutomatic(std::string_view action, const PopupTrackData& data) {
        Track(action, GetTrigger(data), data, IBIManager::TriggerType::TRIGGER_TYPE_AUTOMATIC);
    }

    // Without a line in the log: the record has the session's token.
    void Track(std::string_view action, std::string_view trigger, PopupTrackData data, IBIManager::TriggerType type) {
        if (!_connection->SessionToken().empty()) data.SessionId = _connection->SessionToken();
        _biManager->SendBIEvent(action, trigger, data, type, false);
    }

    Injected<IBIManager> _biManager;
    Injected<SmartFoxServerConnection> _connection;
};

}

REGISTER_SERVICE(App, PopupEventsManager, IPopupEventsManager)

}
