// What the app lays over every machine: the rails with the features' indicators, and the testers' choice of spins.
#pragma once

#include "app/machine/overlay/IMachineUIController.h"
#include "app/machine/overlay/PredefinedSpinsUIManager.h"
#include "runtime/streams/Installer.h"

namespace Runtime {
class CanvasGroup;
}

namespace App {

class IAddressablesManager;
class ISlotMachineManager;
class SlotEngineController;

// Its object is active while a machine is shown. Features come in through its places (docs/screen.md).
class MachineUI : public Component {
public:
    Ref<PredefinedSpinsUIManager> PDSManager;
};

// Makes the overlay once, for the life of the lobby's scene.
class MachineUIController : public IMachineUIController, public IInitializable, public Owner {
public:
    MachineUIController();
    ~MachineUIController() override;
    void Initialize() override { StartRoutine(*this, Load()); }

    const Property<bool>& IsLoaded() const override { return _isLoaded; }
    MachineUI* UI() const override { return _ui.Get(); }
    void DisablePds(bool usable) override;

private:
    Routine Load();

    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<SlotEngineController> _slotEngineController;
    Injected<Container> _container;
    Property<bool> _isLoaded;
    Ref<MachineUI> _ui;
};

class SlotMachineUIInstaller : public Installer {
protected:
    void InstallBindings(Container& container) override;
};

// Takes the overlay away while a bonus game has the whole screen, and widens its panels on long and square screens.
class UIManager : public Component {
public:
    UIManager();
    ~UIManager() override;

protected:
    void Start() override;

private:
    void Divide(float division);

    Ref<SceneObject> leftPanel, rightPanel; // as far as there are any
    float iphonexDivisionValue = 262, tabletDivisionValue = 6;
    Ref<CanvasGroup> canvasGroup;
    Injected<ISlotMachineManager> _slotMachineManager;
};

}
