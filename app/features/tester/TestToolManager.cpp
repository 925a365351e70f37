/*
 * Builds the tester's menu and links it with the open slot machine. The sample first makes the
 * player a tester, then loads the view and passes it to Build. Build fills the layout, publishes
 * it, and forwards popup requests and the entering and leaving of machines through the manager's
 * commands and property. The links belong to the menu's object and end with it.
 */
#include "app/features/tester/TestToolManager.h"

#include "app/core/start/Services.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/tester/menu/TestToolActions.h"
#include "app/features/tester/menu/TestToolWindows.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/ViewSample.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace App {

REGISTER_SERVICE(App, TestToolManager)
EXPOSE(TestToolWindows, Component, SimulateResponseWindow, MiniGameTriggerWindow, WotMissedDaysWindow,
       RoyalChestsGetChestByTypeWindow, UpdateUserDataWindow, UserSegmentsWindow, ToggleTesterWindow, GoldRushSkipToEnd,
       Leaderboards, JackpotPopupsWindow, UpdateWabWtbTestToolWindow, EconomyDataWindow)

namespace {

Routine BuildAsTester(Container* services) {
    auto& isTester = services->Resolve<IPlayerProfileManager>().IsTester;
    // The command is a toggle, so sending it for a player who is already a tester would take the
    // mode away.
    if (!isTester.Value()) services->Resolve<IRequestService>().SendExtensionRequest(ServerCommands::ToggleTesterMode);
    // The request changes nothing by itself here; Build would return at once if it were called
    // before the profile says so.
    co_await Until([&] { return isTester.Value(); });
    const Asset<Template> menu = co_await services->Resolve<IAddressablesManager>().GetViewAsset("TestToolMenu");
    services->Resolve<TestToolManager>().Build(*menu);
}

const ViewSample sample("TestToolMenu", [](Container& services) {
    StartRoutine(services.Resolve<TestToolManager>(), BuildAsTester(&services));
});

}

TestToolManager::TestToolManager() = default;
TestToolManager::~TestToolManager() = default;

void TestToolManager::Build(const Template& menu) {
    // Build is public and can be called without the routine above, so it checks for itself.
    if (!_playerProfileManager->IsTester.Value()) return;
    SceneObject& made = Instantiate(menu, {.container = _container.Get()});
    auto& actions = made.Add<TestToolActions>();
    // The layout must be complete before OnLayoutDefined runs, because that command hands it on.
    // The menu's template has to carry TestToolWindows, which is dereferenced here.
    actions.BuildLayout(actions.Layout, *made.Get<TestToolWindows>());
    OnLayoutDefined.Execute(actions.Layout.Layout);
    // Owned by the made object, not by the manager, so a destroyed menu leaves no subscription
    // behind.
    actions.OnSlotPopupClicked.Subscribe(made,
                                         [this](const std::string& popup) { OnSlotPopupRequested.Execute(popup); });
    _slotMachineManager->IsInMachine().Subscribe(made, [this](bool isIn) { OnMachineEnter.Set(isIn); });
}

}
