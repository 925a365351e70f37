// Ends the completed challenges of the slots: it collects them, several in one request, pays each once the server has
// booked it, and then frees its slot. The player cannot leave the machine meanwhile.
#pragma once

#include "app/features/challenges/ChallengePayout.h"
#include "app/features/challengesv2/ChallengesV2Manager.h"
#include "app/machine/state/PreventMachineExitService.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"

#include <map>

namespace App {

class ChallengesV2CompletionHelper : public IInitializable, public Owner {
public:
    struct Collect {
        ChallengesV2StatePtr State;
        Vec3 Origin; // of its coins
        bool FromPopup = false;
        std::function<void(bool isPaid)> OnEnd; // its coins have landed, or it can be asked for again
    };

    void Initialize() override;
    void RequestDelayedCompletion(Collect collect);
    void FinishChallenge(ChallengesV2State& state);

private:
    void SendPending();
    void OnAnswer(const ChallengeCollectResponse& answer);
    void Pay(const Collect& collect, const ChallengeCollectedRewardsData& collected);
    void GiveUp();
    void DropWhatWasPaidUnheard();
    void UpdateExitLock();

    Injected<ChallengesV2Manager> _challengesManager;
    Injected<IResponseService<ChallengeCollectResponse>> _collectResponses;
    Injected<IRequestService> _requestService;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<PreventMachineExitService> _preventMachineExitService;
    ChallengePayout _payout;

    std::vector<Collect> _pendingCompletedChallenges; // for the next request
    std::vector<Collect> _asked;                      // in the one that is out
    std::map<std::string, Collect> _unanswered;       // a late answer still pays them
    int _flights = 0;
    bool _locksExit = false;
    TimerHandle _pendingCompletionDelay;
    AnswerWait _answer;
};

}
