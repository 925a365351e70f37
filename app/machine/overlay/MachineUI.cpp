/*
 * Loads the overlay that lies over the machines, asking again until it comes, and sets up its
 * parts. The controller instantiates the template, starts the overlay's own container and only
 * then reports it loaded, first on its own flag and then on the machine manager's. The installer
 * binds the services of the MachineUI group into that container, while UIManager hides the overlay
 * on request and fits its side panels to the device.
 */
#include "app/machine/overlay/MachineUI.h"

#include "app/core/components/ScreenRatio.h"
#include "app/core/start/Services.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/session/SlotEngineController.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Layout.h"

namespace App {

REGISTER_SERVICE(Lobby, MachineUIController, IMachineUIController)
EXPOSE(MachineUI, Component, PDSManager)
EXPOSE(SlotMachineUIInstaller, Installer)
EXPOSE(UIManager, Component, leftPanel, rightPanel, iphonexDivisionValue, tabletDivisionValue, canvasGroup)
OPTIONAL_REFERENCES(UIManager, leftPanel, rightPanel)

// A rail that holds more than it has room for shrinks towards its pivot.
class RailFitter : public LayoutRule {
    void Apply(Axis axis, bool) override {
        if (axis != Vertical) return;
        // With 500 of height and 800 needed the scale is 0.625; with 300 needed it stays at 1. The
        // floor of 1 keeps an empty rail from dividing by zero.
        const float needed = Get<LayoutGroup>()->PreferredLength(Vertical);
        const float scale = std::min(1.0f, Object().Size().y / std::max(needed, 1.0f));
        if (scale != Object().LocalScale().y) Object().SetLocalScale(scale);
    }
};
EXPOSE(RailFitter, LayoutRule)

namespace {

constexpr double RetryPause = 3; // seconds

}

MachineUIController::MachineUIController() = default;

MachineUIController::~MachineUIController() {
    if (_slotMachineManager) _slotMachineManager->IsUILoaded().Set(false); // the next lobby makes its own
}

// No machine opens without it.
Routine MachineUIController::Load() {
    Asset<Template> view;
    // An asset that comes back empty without an error is asked for again as well, after the same
    // pause.
    while (!view) {
        try {
            view = co_await _addressablesManager->GetViewAsset("MachineUI");
        } catch (const AsyncError& error) {
            Log::Warning("The machines' overlay is asked for again: {}", error.what());
        }
        co_await Seconds(view ? 0 : RetryPause); // the session has started by then
    }
    _ui = Instantiate(*view, {.parent = _slotEngineController->Object().Parent(), .container = _container.Get()})
              .Get<MachineUI>();
    _ui->Get<Installer>()->GetContainer().Start(); // levels also come before the first machine shows it
    // _ui must be set by now: the calls that DisablePds has put off go through it.
    _isLoaded.Set(true);
    _slotMachineManager->IsUILoaded().Set(true);
}

void MachineUIController::DisablePds(bool usable) {
    // A call made before the overlay exists takes effect once it is loaded, with the value it was
    // given.
    _isLoaded.FirstEquals(true).Subscribe(*this, [this, usable] { _ui->PDSManager->DisableTool(usable); });
}

void SlotMachineUIInstaller::InstallBindings(Container& container) {
    BindServices(ServiceGroup::MachineUI, container);
}

UIManager::UIManager() = default;
UIManager::~UIManager() = default;

void UIManager::Start() {
    // Alpha alone would leave unseen buttons that still take touches, so all three change
    // together.
    _slotMachineManager->HideUI().Subscribe(*this, [this](bool isHidden) {
        canvasGroup->SetAlpha(isHidden ? 0 : 1);
        canvasGroup->SetInteractable(!isHidden);
        canvasGroup->SetBlocksTouches(!isHidden);
    });
    const DeviceTypes device = ScreenRatioHelper::GetScreenRatio();
    if (device == DeviceTypes::iPhoneX || device == DeviceTypes::OnePluse) Divide(iphonexDivisionValue);
    if (device == DeviceTypes::Tablet) Divide(tabletDivisionValue);
}

void UIManager::Divide(float division) {
    if (rightPanel) rightPanel->SetOffsets({division, 0}, {});
    if (leftPanel) leftPanel->SetOffsets({}, {division, 0});
}

}
