/*
 * Follows the daily rush data and shows a red dot, with a number where there is a text for it,
 * while missions are ready to collect.
 */
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

// On the lobby's button: how many missions wait to be collected.
class DailyRushNotifctionIcon : public Component {
    void Start() override {
        _dailyRushDataManager->DailyRushData.WhereNotNull().Subscribe(*this, [this](const auto& data) {
            const int ready = data->Count(DailyRushMissionStatus::READY_TO_COLLECT);
            // At 0 the dot goes away, though the text is still written.
            notifctionRedDot->SetActive(ready > 0);
            // The text is declared an optional reference, so it has to be tested before use.
            if (indicativeText) indicativeText->SetText(std::to_string(ready));
        });
    }

    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Ref<SceneObject> notifctionRedDot;
    Ref<Text> indicativeText;
};

EXPOSE(DailyRushNotifctionIcon, Component, notifctionRedDot, indicativeText)
OPTIONAL_REFERENCES(DailyRushNotifctionIcon, indicativeText)

}
