/*
 * A collect waits in _pendingCompletedChallenges for the batch timer, moves to _asked while its
 * request is out, and to _unanswered when that request is given up. OnAnswer pays what the answer
 * names from the last two, then lets GiveUp close the request and start the next. A paid challenge
 * ends in FinishChallenge, which unlocks its state and has the manager remove it.
 */
#include "app/features/challengesv2/ChallengesV2CompletionHelper.h"

#include "app/core/start/Services.h"
#include "app/net/requests/ServerCommands.h"

namespace App {

REGISTER_SERVICE(Lobby, ChallengesV2CompletionHelper)

namespace {

constexpr double BatchSeconds = 0.2, SecondsAfterCoins = 2;

}

void ChallengesV2CompletionHelper::Initialize() {
    if (!_requestService) return;
    _collectResponses->OnReceived().Subscribe(*this, &ChallengesV2CompletionHelper::OnAnswer);
    _challengesManager->OnStatesSetup.Subscribe(*this, &ChallengesV2CompletionHelper::DropWhatWasPaidUnheard);
    _connectionState->LoginState.Skip(1).WhereEquals(LoginState::LoggedIn).Subscribe(*this, [this] { GiveUp(); });
}

void ChallengesV2CompletionHelper::RequestDelayedCompletion(Collect collect) {
    if (!_requestService) return FinishChallenge(*collect.State); // in the testers' panel nobody pays
    // Asked for again, it must not stay here too, or one answer would pay it twice.
    _unanswered.erase(collect.State->ChallengeId);
    _pendingCompletedChallenges.push_back(std::move(collect));
    UpdateExitLock();
    // Later collects do not prolong the delay: with one at 0 s and one at 0.15 s, both leave at
    // 0.2 s if no request is out.
    if (!_pendingCompletionDelay.IsRunning())
        _pendingCompletionDelay = After(*this, BatchSeconds, [this] { SendPending(); });
}

// One request at a time, since a refusal does not say what it is about.
void ChallengesV2CompletionHelper::SendPending() {
    // When the delay ends while a request is out, the batch stays where it is and GiveUp sends it.
    if (!_asked.empty() || _pendingCompletedChallenges.empty()) return;
    _asked = std::exchange(_pendingCompletedChallenges, {});
    std::vector<std::string> ids;
    for (const Collect& collect : _asked)
        ids.push_back(collect.State->ChallengeId);
    _requestService->SendExtensionRequest(ServerCommands::ChallengesCollect, KeyValueObject().Put("challengeIds", ids));
    _answer.Begin([this] { GiveUp(); });
}

void ChallengesV2CompletionHelper::OnAnswer(const ChallengeCollectResponse& answer) {
    for (auto& [id, collect] : std::exchange(_unanswered, {}))
        if (const auto* collected = answer.Paid(id))
            Pay(collect, *collected);
        else
            _unanswered[id] = collect;
    const std::size_t asked = _asked.size();
    for (const Collect& collect : std::exchange(_asked, {}))
        if (const auto* collected = answer.Paid(collect.State->ChallengeId))
            Pay(collect, *collected);
        else
            _asked.push_back(collect);
    // With two asked and an answer that names only some other challenge, two remain, so the wait
    // goes on. An error, an empty list or one match closes the request.
    const bool isAboutAnEarlierOne = !answer.Error && !answer.Challenges.empty() && _asked.size() == asked;
    if (!isAboutAnEarlierOne) GiveUp();
}

void ChallengesV2CompletionHelper::Pay(const Collect& collect, const ChallengeCollectedRewardsData& collected) {
    // Counted first, because OnAnswer has already emptied _asked and the exit lock would open for
    // a moment.
    ++_flights;
    UpdateExitLock();
    _challengesManager->MarkAsSentToServer(collect.State->ChallengeId);
    After(*this, collect.FromPopup ? 0 : SecondsAfterCoins, [this, state = collect.State] { FinishChallenge(*state); });
    _payout.Pay(collect.State->Rewards, collected, collect.Origin)
        .WithCoinsPanel(collect.FromPopup)
        .WithCallback(*this,
                      [this, onEnd = collect.OnEnd] {
                          --_flights;
                          UpdateExitLock();
                          if (onEnd) onEnd(true);
                      })
        .Show();
}

// On what is still asked for; then it is the next request's turn.
void ChallengesV2CompletionHelper::GiveUp() {
    _answer.End();
    if (!_asked.empty()) _payout.FetchAgain();
    for (Collect& collect : std::exchange(_asked, {})) {
        // Taken out before the call, so that a late payment does not report to the same callback
        // again.
        if (auto onEnd = std::exchange(collect.OnEnd, nullptr)) onEnd(false);
        collect.FromPopup = false;
        _unanswered[collect.State->ChallengeId] = collect;
    }
    if (!_pendingCompletionDelay.IsRunning()) SendPending();
    UpdateExitLock();
}

void ChallengesV2CompletionHelper::DropWhatWasPaidUnheard() {
    // Gone from the manager after a new list means that the server no longer lists it, so it ends
    // without a payout here.
    for (auto& [id, collect] : std::exchange(_unanswered, {}))
        if (_challengesManager->HasState(id))
            _unanswered[id] = collect;
        else
            FinishChallenge(*collect.State);
}

void ChallengesV2CompletionHelper::FinishChallenge(ChallengesV2State& state) {
    // Unlocked before the removal, since a slot that still animates ignores it.
    state.IsLockedForAnimation.Set(false);
    if (_requestService)
        for (int32_t popup : state.WinPopupIds)
            _requestService->SendGetPopupsRequest(popup);
    _challengesManager->RequestChallengeRemoval(state.ChallengeId);
}

void ChallengesV2CompletionHelper::UpdateExitLock() {
    const bool isPaying = _flights > 0 || !_asked.empty() || !_pendingCompletedChallenges.empty();
    if (std::exchange(_locksExit, isPaying) != isPaying)
        _preventMachineExitService->Lock(ChallengesV2Manager::ExitLock, isPaying);
}

}
