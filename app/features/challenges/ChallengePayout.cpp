/*
 * Turns the answer to a collect into coins, queued games and updated currencies. The coins come
 * from the challenge's own rewards, while the ids of games and scratch cards come from the answer.
 * Pay is for success, FetchAgain for the other outcomes.
 */
#include "app/features/challenges/ChallengePayout.h"

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/scratchcard/ScratchMiniGameManager.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/ui/coins/FloatingBalanceManager.h"

namespace App {

ChallengePayout::ChallengePayout() = default;
ChallengePayout::~ChallengePayout() = default;

FloatingBalanceBuilder ChallengePayout::Pay(const ChallengeRewardsData& rewards,
                                            const ChallengeCollectedRewardsData& collected, Vec3 origin) {
    // An empty CashAmount compares as less than 0, so it is dereferenced only when there is an
    // amount.
    PendingCoins coins =
        rewards.CashAmount > 0 ? _floatingBalanceManager->Expect(*rewards.CashAmount, "CHALLENGES") : PendingCoins();
    if (!collected.DiroId.empty()) _slotMachineInterruptService->ShowDiroWhenSlotEngineIdle(collected.DiroId);
    if (!collected.MinigameIds.empty())
        _slotMachineInterruptService->ShowMiniGamesWhenSlotEngineIdle(collected.MinigameIds);
    if (!collected.ScratchCardId.empty()) _scratchMiniGameManager->SendGetScratchCardsRequest(collected.ScratchCardId);
    _playerProfileManager->UpdateCurrencies();
    return coins.Fly(origin);
}

void ChallengePayout::FetchAgain() {
    _requestService->GetChallenges();
    _balanceManager->CatchUp();
}

}
