// What follows the answer to a collect, in every version. A member of whoever collects.
#pragma once

#include "app/features/challenges/ChallengeData.h"
#include "app/ui/coins/FloatingBalanceBuilder.h"
#include "runtime/streams/Container.h"

namespace App {

class IBalanceManager;
class IPlayerProfileManager;
class IRequestService;
class ISlotMachineInterruptService;
class ScratchMiniGameManager;

class ChallengePayout {
public:
    ChallengePayout();
    ~ChallengePayout();

    // Queues the games that were won, and asks for the points, picks and tickets. The caller shows the coins' flight;
    // without coins it is over at once.
    FloatingBalanceBuilder Pay(const ChallengeRewardsData& rewards, const ChallengeCollectedRewardsData& collected,
                               Vec3 origin);
    // After a refusal, or no answer: the server may have paid all the same.
    void FetchAgain();

private:
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IRequestService> _requestService;
    Injected<ISlotMachineInterruptService> _slotMachineInterruptService;
    Injected<ScratchMiniGameManager> _scratchMiniGameManager;
};

}
