// The bet steps of the open machine.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

struct JoinRoomResponse;
struct LevelUpResponse;

struct IBetsDataManager {
    Property<std::vector<double>> Bets; // smallest first
    // Runs on a level up once Bets holds the new steps, if the largest one differs, be it higher
    // or lower.
    Command<> OnNewMaxBet;
    // A position in Bets, chosen on joining a room; 0 also when the list is empty.
    int RecommendedBetIndex = 0;
};

class BetsDataManager : public IBetsDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void OnJoinRoom(const JoinRoomResponse& response);
    void OnLevelUp(const LevelUpResponse& response);

    Injected<IResponseService<JoinRoomResponse>> _joinRoomResponses;
    Injected<IResponseService<LevelUpResponse>> _levelUpResponses;
};

}
