// The tester's menu, and what it asks of the open machine. Nothing in the game builds the menu.
#pragma once

#include "app/features/tester/menu/TestToolLayout.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace Runtime {
class Template;
}

namespace App {

class IPlayerProfileManager;
class ISlotMachineManager;

class TestToolManager : public Owner {
public:
    TestToolManager();
    ~TestToolManager() override;
    void Build(const Template& menu); // for testers only; it lasts until its object is destroyed

    Command<TestToolLayoutStructure> OnLayoutDefined;
    Command<std::string> OnSlotPopupRequested;        // the class of one of the engine's popups
    Command<std::string> OnSlotPopupJackpotRequested; // the name of a popup model
    Property<bool> OnMachineEnter;

private:
    Injected<Container> _container;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<ISlotMachineManager> _slotMachineManager;
};

}
