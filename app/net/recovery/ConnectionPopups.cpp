// What the player is told about the connection and the seat. All of them may cut into a spin.
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/ui/popups/Popup.h"

namespace App {

// The connection comes back by itself, and this goes with that: its button only shows that something is being done.
class ReconnectionPopup : public Popup {
public:
    void Reconnect() {
        _biManager->SendBIEvent(BiCommands::MessageNoConnectionClose);
        ShowConnecting(true);
        _wait.Stop();
        _wait = After(
            *this, _reconnectionWaitTime, [this] { ShowConnecting(false); }, TimeKind::Real);
    }

private:
    void Start() override { _biManager->SendBIEvent(BiCommands::MessageNoConnectionOpen); }
    void ShowConnecting(bool isConnecting) {
        for (auto& part : {_loader, _connectingText})
            part->SetActive(isConnecting);
        for (auto& part : {_contentImage, _fairyImage, _reconnectButton})
            part->SetActive(!isConnecting);
    }

    Ref<SceneObject> _loader, _connectingText, _contentImage, _fairyImage, _reconnectButton;
    float _reconnectionWaitTime = 10; // seconds
    TimerHandle _wait;
    Injected<IBIManager> _biManager;
};
EXPOSE(ReconnectionPopup, Popup, _loader, _connectingText, _contentImage, _fairyImage, _reconnectButton,
       _reconnectionWaitTime, Reconnect)

bool IsReconnectionPopup(const Popup* popup) {
    return dynamic_cast<const ReconnectionPopup*>(popup);
}

// The player has logged in on another device.
class DoubleSessionPopup : public Popup {
public:
    void Reload() { _state->OnTakenBack.OnNext(); }

private:
    Injected<SmartfoxConnectionState> _state;
};
EXPOSE(DoubleSessionPopup, Popup, Reload)

// The server is about to give an idle player's seat away. Who comes back too late is told why the machine has gone.
class StillPlayingPopup : public Popup {
public:
    void Spin() {
        if (!IsVisible.Value()) return;
        _biManager->SendBIEvent(BiCommands::MessageStillPlayingClose);
        Hide(
            [] { EventsManager::Instance().Publish(NotificationNames::SpinInMachine); }); // it covers the reels no more
    }

private:
    void Start() override {
        _biManager->SendBIEvent(BiCommands::MessageStillPlayingOpen);
        if (!_slotMachineManager->IsInMachine().Value()) return ClosePopup();
        _slotMachineManager->IsInMachine().FirstEquals(false).Subscribe(*this, &StillPlayingPopup::OnSeatLost);
    }
    void OnSeatLost() {
        if (IsVisible.Value()) _popupManager->ShowPopup("WelcomeBackPopup");
        ClosePopup();
    }

    Injected<IBIManager> _biManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IPopupManager> _popupManager;
};
EXPOSE(StillPlayingPopup, Popup, Spin)

}
