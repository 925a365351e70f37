// What a tester reaches from the player's page: popups without their triggers, wheel data from a file, the overlays.
#include "app/features/tester/LogConsole.h"
#include "app/machine/overlay/PredefinedSpinsUIManager.h"
#include "app/net/responses/WOTDataResponseService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

namespace App {

// Their names are keys of the device's settings.
NAMED_ENUM(TestCenterActivationTriggers, TestCenter_SpinQA_Hidden, TestCenter_LogBox_Hidden)

namespace {

bool IsHidden(TestCenterActivationTriggers overlay) {
    // Only a stored 1 hides an overlay; other values count as shown.
    return Settings::Plain().Integer(EnumName(overlay)) == 1;
}

const ViewSample sample("TestCenterScreen", [](Container& services) {
    services.Resolve<IScreenManager>().DisplayScreen("TestCenterScreen");
});

}

// On an overlay that the test centre can hide.
class TestCenterDeactivator : public Component {
protected:
    void Awake() override {
        // Looks once, when the overlay wakes, and can only switch it off. Later changes come from
        // the toggles of the test centre, which act on the object directly.
        if (IsHidden(Trigger)) Object().SetActive(false);
    }

private:
    // Says which setting this overlay obeys, and must be the one its toggle writes.
    TestCenterActivationTriggers Trigger{};
};
EXPOSE(TestCenterDeactivator, Component, Trigger)

class TestCenterScreen : public ScreenBase {
public:
    enum class ePanelType { Main, ClientPopups, CRMTemplates };
    using enum TestCenterActivationTriggers;

    void OnClearCacheClick() {
        Settings::DeleteEverything();
        Assets::ClearDownloaded();
        // Quitting comes last, so that both deletions have been called before the app goes.
        Device::Quit();
    }
    void OnTestClientPopupsClick() { DisplayPanelByType(ePanelType::ClientPopups); }
    void OnTestCRMTemplatesClick() { DisplayPanelByType(ePanelType::CRMTemplates); }
    void OnBackButtonClick() { DisplayPanelByType(ePanelType::Main); }

    void OnFacebookPopupClick() { _popupManager->ShowPopup("FacebookPopup"); }
    void OnOopsPopupClick() { _popupManager->ShowPopup("OopsPopup"); }
    void OnAboutPopupClick() { _popupManager->ShowPopup("AboutPopup"); }
    void OnPurchaseSuccessPopupClick() { _popupManager->ShowPopup("PurchaseSuccessPopup"); }
    void OnPlayerInfoPopupClick() { _popupManager->ShowPopup("PlayerInfoPopup"); }
    void OnTestJackpotClick() { CloseScreen(); }
    // The file may have to be downloaded first, which outlasts this screen.
    void OnTestWheelOfTavrens(const std::string& file) {
        // The callback holds the service and is owned by it. Capturing the screen instead would
        // tie the wheel data to an object that is closed on the next line but one.
        auto& service = *_wotResponseService;
        Assets::Load<std::string>(file).Then(service, [&service](const auto& text) { service.Deserialize(*text); });
        CloseScreen();
    }

    void ToggleSpinQA() { ToggleGameObjectOfType<PredefinedSpinsUIManager>(TestCenter_SpinQA_Hidden); }
    void ToggleLogBox() { ToggleGameObjectOfType<LogConsole>(TestCenter_LogBox_Hidden); }

protected:
    // The labels have to show the state stored by an earlier session before any toggle is pressed.
    void Awake() override { UpdateLables(); }

private:
    void DisplayPanelByType(ePanelType type) {
        // Each panel is compared with the same type, so one is on and the other two are off.
        MainPanel->SetActive(type == ePanelType::Main);
        ClientPopupSection->SetActive(type == ePanelType::ClientPopups);
        CRMPopupSection->SetActive(type == ePanelType::CRMTemplates);
    }

    // Stored first: an overlay that is shown for the first time asks the settings.
    template <class Overlay>
    void ToggleGameObjectOfType(TestCenterActivationTriggers key) {
        // The old state is kept because the setting changes before the overlay does. If 1 was
        // stored, wasHidden is true, 0 is written, the overlay is switched on and the label reads
        // V. Pressed again, it stores 1, switches the overlay off and reads H.
        const bool wasHidden = IsHidden(key);
        Settings::Plain().SetInteger(EnumName(key), !wasHidden);
        Settings::Plain().Save();
        // The argument true includes inactive objects; without it a hidden overlay could not be
        // found and shown again. If the overlay does not exist, just the setting changes.
        if (auto* overlay = Scene::FindByType<Overlay>(true)) overlay->Object().SetActive(wasHidden);
        UpdateLables();
    }

    void UpdateLables() {
        // The letter comes from the setting, not from the object, so it is right even when no such
        // overlay is in the scene.
        SpinQALabel->SetText(fmt::format("Toggle Spin QA ({})", IsHidden(TestCenter_SpinQA_Hidden) ? "H" : "V"));
        LogBoxLabel->SetText(fmt::format("Toggle Log Box ({})", IsHidden(TestCenter_LogBox_Hidden) ? "H" : "V"));
    }

    Ref<SceneObject> MainPanel, ClientPopupSection, CRMPopupSection;
    Ref<Text> SpinQALabel, LogBoxLabel;
    Injected<IPopupManager> _popupManager;
    Injected<WOTDataResponseService> _wotResponseService;
};
EXPOSE(TestCenterScreen, ScreenBase, MainPanel, ClientPopupSection, CRMPopupSection, SpinQALabel, LogBoxLabel,
       OnClearCacheClick, OnTestClientPopupsClick, OnTestCRMTemplatesClick, OnBackButtonClick, OnFacebookPopupClick,
       OnOopsPopupClick, OnAboutPopupClick, OnPurchaseSuccessPopupClick, OnPlayerInfoPopupClick, OnTestJackpotClick,
       OnTestWheelOfTavrens, ToggleSpinQA, ToggleLogBox)

}
