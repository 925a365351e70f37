// Whether the player wants notifications. The game server hears of it at every start and whenever it changes, also in
// the system's settings.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

class IRequestService;
struct SmartfoxConnectionState;

class PermissionsManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    // The system's question, which may be shown twice; after that its settings page, where players can still change it.
    void AskForNotificationPermissionFromPopup();

    Property<bool> PermissionsDecided; // in this run, by the question or in the settings

private:
    void FollowSystem();
    void Decide(bool isAllowed);
    void Report(bool isAllowed);

    TimerHandle _report;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _state;
};

}
