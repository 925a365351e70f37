/*
 * Turns the action of an inbox message into a call on the service that carries it out. StartAction
 * keeps a copy of the message and branches on the action's type: a machine, a mini game, a popup
 * request or a missed bonus. StartClaim stands apart from that switch and only shows the coins of
 * a reward.
 */
#include "app/features/inbox/InboxActionStarter.h"

#include "app/core/start/Services.h"
#include "app/features/bonuscodes/IBonusManager.h"
#include "app/features/diro/DiroManager.h"
#include "app/features/minigames/IMiniGamesManager.h"
#include "app/features/scratchcard/ScratchMiniGameManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

REGISTER_SERVICE(App, InboxActionStarter)

InboxActionStarter::InboxActionStarter() = default;
InboxActionStarter::~InboxActionStarter() = default;

void InboxActionStarter::StartAction(const InboxMessage& message) {
    using enum InboxMessageActionType;
    // The copy comes first: the action below refers into it, and the private methods read the
    // message's id from it.
    LastMessage = message;
    const InboxMessageAction& action = LastMessage.Action;
    switch (action.ActionType) {
    case GO_SPIN:
        return StartMachine(action.MachineId.value_or(message.Id));
    case PLAY:
        return StartMiniGame(action.MiniGameType, action.GameId.value_or(message.Id));
    case POPUP:
        return _requestService->SendGetPopupsRequest(action.PopupId);
    case DEEP_LINK:
        return StartDeepLink(action.DeeplinkBonus);
    // CLAIM and NONE end here without effect; a claim goes through InboxManager and then
    // StartClaim.
    default:
        return;
    }
}

void InboxActionStarter::StartClaim(const InboxMessageAction& action, Vec3 origin) {
    if (action.Reward.Coins)
        _floatingBalance->GiveCoins(origin, double(*action.Reward.Coins)).WithLogTag("CHALLENGES").Show();
}

void InboxActionStarter::StartMachine(const std::string& clientName) {
    const MachinePtr machine = _machineDataManager->GetMachineData(clientName);
    if (!machine) return Log::Error("Machine not found");
    // Set only once the machine is known, so an unknown name leaves the earlier id in place.
    RequestedMachineMessageId = LastMessage.Id;
    // One closure serves both paths: it runs at once for a downloaded machine, otherwise it is
    // handed to the download.
    auto start = Bound(*this, [this, machine] { _slotMachineManager->StartMachine(machine); });
    if (_machineDownloadManager->IsDownloadComplete(clientName)) return start();
    _machineDownloadManager->StartDownloading(clientName, nullptr, start);
}

void InboxActionStarter::StartMiniGame(InboxMessageActionMiniGameType type, const std::string& id) {
    using enum InboxMessageActionMiniGameType;
    switch (type) {
    case DIRO:
        return _diroManager->OpenDiro(id);
    case SCRATCH:
        return _scratchMiniGameManager->SendGetScratchCardsRequest(id);
    case FUNFAIR:
        return _miniGamesManager->FetchMiniGamesAndActivateWhenReady({id});
    }
}

void InboxActionStarter::StartDeepLink(const std::optional<InboxMessageDeepLink>& link) {
    if (!link) return Log::Warning("The inbox message {} names no bonus", LastMessage.Id);
    // The bonus has to be set before RequestBonus, which takes no arguments.
    _bonusManager->SetBonus({link->BonusId, double(link->BonusValue), link->PopupId, true});
    _bonusManager->RequestBonus();
}

}
