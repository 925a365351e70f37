/*
 * Fills the tester's menu with its buttons, in three categories. A button either opens one of the
 * windows found on the menu's object or runs a function, mostly one that sends a request to the
 * server. Slot popups are not shown from here: their class name goes out through
 * OnSlotPopupClicked, which TestToolManager passes on. Actions that make the running game's state
 * useless end in KillApp, which flushes the connection before it quits.
 */
#include "app/features/tester/menu/TestToolActions.h"

#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/features/scratchcard/ScratchMiniGameManager.h"
#include "app/features/tester/menu/TestToolWindows.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/assets/Assets.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(TestToolActions, Component)

namespace {

// The first text is the label and the second the class that is requested: "Paytable" gives the
// button "Slot Popup: Paytable" and sends "PaytablePopup". The two are not always alike, so a new
// row needs both.
constexpr std::pair<std::string_view, std::string_view> SlotPopups[] = {
    {"Paytable", "PaytablePopup"},
    {"Choices", "ChoicesPopup"},
    {"FreeSpinsWinSummary", "FreeSpinsWinSummaryPopup"},
    {"FreeSpinsEnterPopup", "FreeSpinsEnterPopup"},
    {"FreeSpinsExtraPopup", "FreeSpinsExtraPopup"},
    {"FreeSpinsNoWinExitPopup", "FreeSpinsNoWinExitPopup"},
    {"PickemEnterPopup", "PickemEnterPopup"},
    {"PickemSummaryPopup", "PickemSummaryPopup"},
    {"RespinsEnterPopup", "RespinsEnterPopup"},
    {"RespinsSummaryPopup", "RespinsSummaryPopup"},
    {"WheelEnterPopup", "WheelEnterPopup"},
    {"WheelSummaryPopup", "WheelSummaryPopup"},
};
// Gives a name to the bare true in the calls of AddButton.
constexpr bool OnlyInMachine = true;

}

TestToolActions::TestToolActions() = default;
TestToolActions::~TestToolActions() = default;

void TestToolActions::BuildLayout(TestToolLayout& layout, const TestToolWindows& windows) {
    AddAccount(layout, windows);
    AddFeatures(layout, windows);
    AddAdvanced(layout, windows);
}

void TestToolActions::AddAccount(TestToolLayout& layout, const TestToolWindows& windows) {
    // Takes functions and windows alike, which is why the second parameter is generic. The lambda
    // holds its surroundings by reference and must not outlive this call.
    auto add = [&](const char* name, auto&& what) { layout.AddButton("ACCOUNT", name, what); };
    add("Delete Player", [this] {
        // Has to come before ClearData, which ends the app. The flush in KillApp gives the request
        // its chance to leave.
        _requestService->SendDeletePlayerDataRequest();
        ClearData();
    });
    add("Clear Data", [this] { ClearData(); });
    add("Clear Recovery", [this] {
        _requestService->SendClearPlayerRecoveryRequest();
        KillApp();
    });
    add("Player Dump", Sending(&IRequestService::SendPlayerDumpRequest));
    // The window is dereferenced while the menu is built, not when the button is pressed, so each
    // window must be set in the template.
    add("Segments", *windows.UserSegmentsWindow);
    add("Toggle Tester", *windows.ToggleTesterWindow);
    add("Update lvl / xp / balance", *windows.UpdateUserDataWindow);
    add("Update WAB / WTB", *windows.UpdateWabWtbTestToolWindow);
    add("Get Economy Data", *windows.EconomyDataWindow);
}

void TestToolActions::AddFeatures(TestToolLayout& layout, const TestToolWindows& windows) {
    auto add = [&](const char* name, auto&& what) { layout.AddButton("FEATURES", name, what); };
    add("Run Diro", Sending(&IRequestService::SendDiroGetRequest));
    add("Reset Daily Rush Missions", Sending(&IRequestService::SendResetDailyRushMissionsRequest));
    add("Advance Gold Rush Timer", *windows.GoldRushSkipToEnd);
    // Unlike the other resets in this category, this one also closes the app once the request has
    // been handed over.
    add("Reset Chaser", [this] {
        _requestService->SendExtensionRequest(ServerCommands::ResetChaserBonus);
        KillApp();
    });
    add("Trigger Minigame", *windows.MiniGameTriggerWindow);
    add("WOT Reset Time", Sending(&IRequestService::SendWotResetTimeRequest));
    add("WOT Missed Days", *windows.WotMissedDaysWindow);
    add("Reset Blast", Sending(&IRequestService::SendBlastResetRequest));
    add("Reset Bonuses", Sending(&IRequestService::SendResetLastCollectedTimeRequest));
    add("Royal Chests: Finish Timer", [this] { FinishChestTimer(); });
    add("Royal Chests: Get Chest By Type", *windows.RoyalChestsGetChestByTypeWindow);
    add("Start Scratch Card", [this] { _scratchMiniGameManager->SendGetScratchCardsRequest(); });
    add("Leaderboards", *windows.Leaderboards);
}

void TestToolActions::AddAdvanced(TestToolLayout& layout, const TestToolWindows& windows) {
    const std::string category = "ADVANCED";
    layout.AddButton(category, "Simulate Server Response", *windows.SimulateResponseWindow);
    for (auto& named : SlotPopups) {
        // The name is copied into the function, which runs long after this loop has ended.
        auto show = [this, popup = std::string(named.second)] { OnSlotPopupClicked.Execute(popup); };
        layout.AddButton(category, fmt::format("Slot Popup: {}", named.first), show, OnlyInMachine);
    }
    layout.AddButton(category, "Slot Jackpot Popups", *windows.JackpotPopupsWindow, OnlyInMachine);
}

// Wraps a request without arguments as a button's function. The service is fetched at each press,
// and the object must live as long as the button because the function holds this.
std::function<void()> TestToolActions::Sending(void (IRequestService::*request)()) {
    return [this, request] { (_requestService.Get()->*request)(); };
}

void TestToolActions::ClearData() {
    // Comes first, so that the connection does not sign in again while the data is being removed.
    _connection->NeverSignInAgain();
    Settings::DeleteEverything();
    Assets::ClearDownloaded();
    KillApp();
}

void TestToolActions::KillApp() {
    // Device::Quit would otherwise be free to end the app with requests still unsent, such as the
    // deletion of the player.
    _connection->Flush();
    Device::Quit();
}

void TestToolActions::FinishChestTimer() {
    // The chest is asked for at the press, since it may have changed after the menu was built.
    // Holding the shared pointer keeps it alive while its Id is read, and a null one only leaves a
    // line in the log.
    if (const SharedChest chest = _royalChestsManager->ActiveChest())
        _requestService->SendRoyalChestsFinishTimer(chest->Id);
    else
        Log::Info("Tried to send royal chests finish timer request but there is no active chest");
}

}
