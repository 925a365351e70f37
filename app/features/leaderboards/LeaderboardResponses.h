// What the server says of the leaderboards. Ranks and scores are its matter alone.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/data/NamedEnum.h"

#include <memory>
#include <vector>

namespace App {

NAMED_ENUM(LeaderboardType, Daily, Weekly)
WIRE_NAMES(LeaderboardType, "DAILY", "WEEKLY")
NAMED_ENUM(LeaderboardMissionType, SpinIt, TotalWinning, WinningSpins)
WIRE_NAMES(LeaderboardMissionType, "SPIN_IT", "TOTAL_WINNING", "WINNING_SPINS")

struct LeaderboardResponseEntry {
    bool LooksSameAs(const LeaderboardResponseEntry& other) const; // the same player, at whatever place and score
    bool operator==(const LeaderboardResponseEntry&) const = default;

    int64_t Position = 0; // from 1
    std::string AvatarURL;
    std::optional<int64_t> AvatarId; // none, or not positive: the picture is at the address
    std::string Name;
    double Score = 0;
    bool IsCurrentUser = false;
};

struct LeaderboardBaseData : BaseResponse {
    const LeaderboardResponseEntry* OwnEntry() const; // or none
    const LeaderboardResponseEntry* EntryAt(int64_t position) const;
    int64_t OwnPosition() const; // 0: the player is not among the entries
    double PrizeFor(int64_t position) const;

    std::vector<LeaderboardResponseEntry> Entries;
    double FirstPrize = 0, SecondPrize = 0, ThirdPrize = 0;
    std::optional<double> OtherPrize;
};

struct LeaderboardResponseBoard : LeaderboardBaseData {
    std::string MissionDescription;
    LeaderboardMissionType MissionType = LeaderboardMissionType::SpinIt;
    int64_t TimeLeftMilis = 0;
};
using SharedLeaderboard = std::shared_ptr<LeaderboardResponseBoard>;

struct GetLeaderboardsDataResponse : BaseResponse {
    SharedLeaderboard WeeklyBoard, DailyBoard;
};

struct GetLeaderboardSummaryResponse : LeaderboardBaseData {
    App::LeaderboardType LeaderboardType = LeaderboardType::Daily;
};

struct LeaderboardsNotifyChangeResponse : BaseResponse {
    App::LeaderboardType LeaderboardType = LeaderboardType::Daily;
};

struct ClaimLeaderboardPrizeResponse : BaseResponse {
    bool IsSuccess = false;
};

struct LeaderboardKeepPlayingResponse : BaseResponse {
    bool IsSuccess = false;
};

}
