/*
 * Ties the leaderboard answers of the server to their structs and commands, and answers small
 * questions about the entries of a board. The lookups search the entries by flag or by rank, so
 * they do not depend on the order in which the server lists them. OwnPosition builds on OwnEntry,
 * and its result can be handed to PrizeFor.
 */
#include "app/features/leaderboards/LeaderboardResponses.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

#include <algorithm>

namespace App {

// The quoted keys are the format agreed with the server: a member may be renamed freely, a key may
// not.
JSON_FIELDS(LeaderboardResponseEntry, Optional("position", &LeaderboardResponseEntry::Position),
            Optional("avatar_url", &LeaderboardResponseEntry::AvatarURL),
            Optional("avatar_id", &LeaderboardResponseEntry::AvatarId),
            Optional("name", &LeaderboardResponseEntry::Name), Optional("score", &LeaderboardResponseEntry::Score),
            Optional("is_current_user", &LeaderboardResponseEntry::IsCurrentUser))
JSON_FIELDS_DERIVED(LeaderboardBaseData, BaseResponse, Optional("entries", &LeaderboardBaseData::Entries),
                    Optional("first_prize", &LeaderboardBaseData::FirstPrize),
                    Optional("second_prize", &LeaderboardBaseData::SecondPrize),
                    Optional("third_prize", &LeaderboardBaseData::ThirdPrize),
                    Optional("other_prize", &LeaderboardBaseData::OtherPrize))
JSON_FIELDS_DERIVED(LeaderboardResponseBoard, LeaderboardBaseData,
                    Optional("mission_description", &LeaderboardResponseBoard::MissionDescription),
                    Optional("mission_type", &LeaderboardResponseBoard::MissionType),
                    Optional("time_left", &LeaderboardResponseBoard::TimeLeftMilis))
JSON_FIELDS_DERIVED(GetLeaderboardsDataResponse, BaseResponse,
                    Optional("weekly_board", &GetLeaderboardsDataResponse::WeeklyBoard),
                    Optional("daily_board", &GetLeaderboardsDataResponse::DailyBoard))
JSON_FIELDS_DERIVED(GetLeaderboardSummaryResponse, LeaderboardBaseData,
                    Optional("type", &GetLeaderboardSummaryResponse::LeaderboardType))
JSON_FIELDS_DERIVED(LeaderboardsNotifyChangeResponse, BaseResponse,
                    Optional("changed_board", &LeaderboardsNotifyChangeResponse::LeaderboardType))
JSON_FIELDS_DERIVED(ClaimLeaderboardPrizeResponse, BaseResponse,
                    Optional("success", &ClaimLeaderboardPrizeResponse::IsSuccess))
JSON_FIELDS_DERIVED(LeaderboardKeepPlayingResponse, BaseResponse,
                    Optional("success", &LeaderboardKeepPlayingResponse::IsSuccess))

RESPONSE_SERVICE(GetLeaderboardsDataResponseService, GetLeaderboardsDataResponse, ServerCommands::GetLeaderboardData)
RESPONSE_SERVICE(GetLeaderboardSummaryResponseService, GetLeaderboardSummaryResponse,
                 ServerCommands::GetLeaderboardSummary)
RESPONSE_SERVICE(LeaderboardsNotifyChangeResponseService, LeaderboardsNotifyChangeResponse,
                 ServerCommands::LeaderboardsNotifyChange)
RESPONSE_SERVICE(ClaimLeaderboardPrizeResponseService, ClaimLeaderboardPrizeResponse,
                 ServerCommands::ClaimLeaderboardPrize)
RESPONSE_SERVICE(LeaderboardKeepPlayingResponseService, LeaderboardKeepPlayingResponse,
                 ServerCommands::LeaderboardKeepPlaying)

bool LeaderboardResponseEntry::LooksSameAs(const LeaderboardResponseEntry& other) const {
    // Position and Score are left out, so that a player who climbs from 5 to 3 is still
    // recognised. A changed name or picture makes a different player, and two players alike in all
    // four fields cannot be told apart.
    return Name == other.Name && AvatarId == other.AvatarId && IsCurrentUser == other.IsCurrentUser &&
           AvatarURL == other.AvatarURL;
}

// The pointer leads into Entries, so it holds only as long as the board lives and its entries are
// not changed.
const LeaderboardResponseEntry* LeaderboardBaseData::OwnEntry() const {
    const auto found = std::find_if(Entries.begin(), Entries.end(), [](auto& entry) { return entry.IsCurrentUser; });
    return found == Entries.end() ? nullptr : &*found;
}

const LeaderboardResponseEntry* LeaderboardBaseData::EntryAt(int64_t position) const {
    // Compares ranks, not indexes, so gaps in the list do no harm. Of two entries with the same
    // rank the first is taken.
    const auto found =
        std::find_if(Entries.begin(), Entries.end(), [&](auto& entry) { return entry.Position == position; });
    return found == Entries.end() ? nullptr : &*found;
}

int64_t LeaderboardBaseData::OwnPosition() const {
    const LeaderboardResponseEntry* own = OwnEntry();
    // Ranks count from 1, which leaves 0 free to mean absent. It is also smaller than any real
    // rank, so a test such as "at most 10" must rule it out first.
    return own ? own->Position : 0;
}

// Whatever is not 1, 2 or 3 gets the other prize, 0 and 50 included, so whether a rank wins at all
// is for the caller to decide. With prizes of 500, 250 and 150 and no other prize, rank 2 gives
// 250 and rank 4 gives 0.
double LeaderboardBaseData::PrizeFor(int64_t position) const {
    return position == 1   ? FirstPrize
           : position == 2 ? SecondPrize
           : position == 3 ? ThirdPrize
                           : OtherPrize.value_or(0);
}

}
