// Does what a message's button says.
#pragma once

#include "app/features/inbox/InboxMessage.h"
#include "runtime/core/Math.h"
#include "runtime/streams/Container.h"

namespace App {

// Forward declarations suffice here because the constructor and destructor are defined in the
// .cpp, which includes the full types.
class DiroManager;
class FloatingBalanceManager;
class IBonusManager;
class IMachineDataManager;
class IMachineDownloadManager;
class IMiniGamesManager;
class IRequestService;
class ISlotMachineManager;
class ScratchMiniGameManager;

class InboxActionStarter : public Owner {
public:
    InboxActionStarter();
    ~InboxActionStarter() override;
    // Remembers the message in LastMessage even when its type starts nothing.
    void StartAction(const InboxMessage& message);
    void StartClaim(const InboxMessageAction& action, Vec3 origin); // one that the server has paid

    // A copy of the message last given to StartAction, so it outlives the list item that was
    // tapped; StartClaim leaves it alone.
    InboxMessage LastMessage;
    std::string RequestedMachineMessageId; // of the message that opens a machine; goes with the next JOIN_ROOM

private:
    // The name is the action's machine id, or the message's own id when the action has none.
    void StartMachine(const std::string& clientName);
    void StartMiniGame(InboxMessageActionMiniGameType type, const std::string& id);
    // Without a link it logs a warning and requests nothing.
    void StartDeepLink(const std::optional<InboxMessageDeepLink>& link);

    Injected<IRequestService> _requestService;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<IMachineDownloadManager> _machineDownloadManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<DiroManager> _diroManager;
    Injected<ScratchMiniGameManager> _scratchMiniGameManager;
    Injected<IMiniGamesManager> _miniGamesManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IBonusManager> _bonusManager;
};

}
