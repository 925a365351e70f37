// A tester's choice of the game server. Nothing in the game shows it.
#include "app/core/events/AudioConstants.h"
#include "app/core/events/EventsManager.h"
#include "app/net/connection/ServerEnvironmentInfo.h"
#include "app/ui/ViewSample.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/templates/Expose.h"

namespace App {

class SelectEnvironmentScreen : public ScreenBase {
public:
    // The number is cast directly, so the choices in the view must follow the values of
    // eServerEnvironment. Nothing is connected until the button is pressed.
    void OnSelectionChange(int choice) { m_CurrentUserCoice = eServerEnvironment(choice); }
    void OnSelectEnvironmentClick() {
        EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
        CloseScreen();
        // The choice is read after CloseScreen, so this object must still exist when that call
        // returns.
        _serverEnvironment->ConnectToEnvironment(m_CurrentUserCoice);
    }

private:
    Injected<ServerEnvironmentInfo> _serverEnvironment;
    // Used when the tester confirms without touching the selection.
    eServerEnvironment m_CurrentUserCoice = eServerEnvironment::Stage;
};
EXPOSE(SelectEnvironmentScreen, ScreenBase, OnSelectionChange, OnSelectEnvironmentClick)

const ViewSample selectEnvironmentSample("SelectEnvironmentScreen", [](Container& services) {
    services.Resolve<IScreenManager>().DisplayScreen("SelectEnvironmentScreen");
});

}
