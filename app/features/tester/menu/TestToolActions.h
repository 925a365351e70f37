// What the buttons of the tester's menu do. It lives on the menu.
#pragma once

#include "app/features/tester/menu/TestToolLayout.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

class IRequestService;
class RoyalChestsManager;
class ScratchMiniGameManager;
class SmartFoxServerConnection;
class TestToolWindows;

class TestToolActions : public Component {
public:
    TestToolActions();
    ~TestToolActions() override;
    void BuildLayout(TestToolLayout& layout, const TestToolWindows& windows);
    // Declared here without a result or callback, so a caller can't tell when the sending is over.
    void KillApp(); // once what was sent has left

    TestToolLayout Layout;
    // Carries one string to whoever subscribes; the subscriber has to know the texts that are
    // passed.
    Command<std::string> OnSlotPopupClicked;

private:
    void AddAccount(TestToolLayout& layout, const TestToolWindows& windows);
    void AddFeatures(TestToolLayout& layout, const TestToolWindows& windows);
    void AddAdvanced(TestToolLayout& layout, const TestToolWindows& windows);
    // Takes a member pointer to a request with neither parameters nor result, so a request that
    // needs arguments does not fit. What comes back has the shape that TestToolLayout::AddButton
    // takes as a button's action.
    std::function<void()> Sending(void (IRequestService::*request)());
    void ClearData();
    void FinishChestTimer();

    Injected<IRequestService> _requestService;
    Injected<SmartFoxServerConnection> _connection;
    Injected<RoyalChestsManager> _royalChestsManager;
    Injected<ScratchMiniGameManager> _scratchMiniGameManager;
};

}
