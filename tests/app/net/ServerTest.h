// A game server that says what the test wants, and an app around the response services that writes down what is asked
// of it.
#pragma once

#include "app/features/challenges/ChallengesVersion.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineLockManager.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/responses/ResponseService.h"
#include "tests/Fixture.h"
#include "tests/app/ui/NoViews.h"

namespace Tests {

using namespace App;

// One object answers for seven interfaces of the app. Popups, screens, the way to the lobby and
// the closing of a machine leave notes in the order they come. The empty bodies accept a call and
// leave no trace, so a test cannot see from the notes that they were called.
class RestOfTheApp : public NoPopups,
                     public IActivePopup,
                     public NoScreens,
                     public ISlotMachineManager,
                     public IMachineLockManager,
                     public ILobbyManager,
                     public IFtueManager,
                     public Owner {
public:
    RestOfTheApp() {
        CloseMachine().Subscribe(*this, [this] { Note("close machine"); });
    }

    // The separator goes in front of each note but the first, so hiding a popup and then going to
    // the lobby reads "hide popup, go to the lobby".
    void Note(std::string_view what) { asked.append(asked.empty() ? "" : ", ").append(what); }
    // The exchange empties the notes, so the next check sees just what was asked since this one.
    std::string TakeNotes() { return std::exchange(asked, {}); }

    void ShowPopup(std::string_view popup, std::shared_ptr<PopupSettings>) override { Note(popup); }
    Popup* ActivePopup() const override { return nullptr; }
    void HideActivePopup() override { Note("hide popup"); }
    void DisplayScreen(std::string_view screen, std::string_view, std::function<void(ScreenBase&)>) override {
        Note(screen);
    }
    // Leaves the same note as DisplayScreen, so the notes do not tell which of the two was called.
    void ReplaceActiveScreen(std::string_view screen, std::string_view) override { Note(screen); }
    bool IsActive(std::string_view screen) const override { return screen == activeScreen; }
    void LoadMachine(std::shared_ptr<const MachineData>, bool) override {}
    void EnterIntoFirstMachine() override {}
    void MachineScreenLoaded() override {}
    void SeatTaken() override {}
    void MachineReady() override {}
    std::shared_ptr<void> HoldSilence() override { return nullptr; }
    bool IsSilenceHeld() const override { return false; }
    bool IsLocked(int64_t) const override { return false; }
    void UnlockMachine(int64_t) override {}
    void PrepareAndGoToLobby(bool leaveRoom) override { Note(leaveRoom ? "leave for the lobby" : "go to the lobby"); }
    bool IsActive() const override { return isFirstTime; }

    std::string asked, activeScreen;
    bool isFirstTime = false;
};

class ServerTest : public WorldTest, public IServerConnection {
public:
    ServerTest() {
        container.BindInstance(app)
            .As<IPopupManager, IActivePopup, IScreenManager, ISlotMachineManager, IMachineLockManager, ILobbyManager,
                IFtueManager>();
        // The fixture is itself the connection: what Send puts into messages reaches whoever
        // resolves IServerConnection and subscribes.
        container.BindInstance<IServerConnection>(*this);
        container.Bind<SmartfoxConnectionState>();
        container.Bind<ResponseService>();
        container.Bind<ChallengesSetting>();
        BindServices(ServiceGroup::Responses, container);
    }

    // Several answers may be on their way at once.
    void Send(std::string command, std::string_view json) {
        // The JSON goes out as the bytes of a KeyValueObject, so the receiving side has to decode
        // it before it has an answer.
        messages.OnNext({std::move(command), KeyValueBytes(KeyValueObject::FromJson(Json::Parse(json)))});
    }
    void Says(std::string command, std::string_view json) {
        Send(std::move(command), json);
        Frames();
    }
    template <class T>
    const Observable<T>& Answers() {
        return container.Resolve<IResponseService<T>>().OnReceived();
    }

    const Observable<ServerClient::Message>& OnServerExtensionReceived() const override { return messages; }
    int64_t UserId() const override { return 7; }
    int64_t SupportId() const override { return UserId(); }

    Log::Capture log;
    // Members die in reverse order: the owner first, then the container, and after it the app and
    // the messages that were bound into it by reference. A container declared above them would
    // outlive what it refers to.
    Subject<ServerClient::Message> messages;
    RestOfTheApp app;
    Container container;
    Owner owner;
};

}
