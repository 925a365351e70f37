/*
 * Ties the server's JSON to the challenge structs, and derives from them the list of rewards and
 * the outcome of one collect. The tables at the top name the key for each member, from the nested
 * types up to the three responses, and a service is registered for each response under its server
 * command. GetRewards flattens the optional amounts into products for display, while Paid looks up
 * one challenge in a collect answer.
 */
#include "app/features/challenges/ChallengeData.h"

#include "app/features/challenges/ChallengesVersion.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/products/GameProducts.h"

namespace App {

// In these tables the string is the server's key and must stay as it is, while a member can be
// renamed freely. The two do not always agree: endTime fills TimeLeft, which counts seconds,
// collectAction fills UseCollectButton, and progress fills ProgressCurrent.
JSON_FIELDS(ChallengeMiniGameRewardData, Optional("iconURL", &ChallengeMiniGameRewardData::MinigameIconURL))
JSON_FIELDS(ChallengeRewardsData, Optional("cashAmount", &ChallengeRewardsData::CashAmount),
            Optional("vipPoints", &ChallengeRewardsData::VipPoints),
            Optional("blastPicks", &ChallengeRewardsData::BlastPicks),
            Optional("lotteryTickets", &ChallengeRewardsData::LotteryTickets),
            Optional("diroIconURL", &ChallengeRewardsData::DiroIconUrl),
            Optional("minigame", &ChallengeRewardsData::Minigames))
JSON_FIELDS(ChallengeRequirementsData, Optional("relatedMachines", &ChallengeRequirementsData::RelatedMachines),
            Optional("minBet", &ChallengeRequirementsData::MinBet))
JSON_FIELDS(ChallengeData, Optional("eventId", &ChallengeData::EventId),
            Optional("challengeId", &ChallengeData::ChallengeId),
            Optional("challengeIcon", &ChallengeData::ChallengeIcon), Optional("title", &ChallengeData::Title),
            Optional("minimum_level", &ChallengeData::MinLevel), Optional("description", &ChallengeData::Description),
            Optional("rewards", &ChallengeData::Rewards),
            Optional("challengeRequirements", &ChallengeData::Requirements),
            Optional("progressTarget", &ChallengeData::ProgressTarget),
            Optional("progressCurrent", &ChallengeData::ProgressCurrent), Optional("endTime", &ChallengeData::TimeLeft),
            Optional("collectAction", &ChallengeData::UseCollectButton),
            Optional("showReward", &ChallengeData::ShowReward),
            Optional("indicatorPopupId", &ChallengeData::CRMPopupID),
            Optional("showClientRewardPopup", &ChallengeData::ShowClientRewardPopup),
            Optional("infoPopupBackgroundURL", &ChallengeData::InfoPopupBackgroundURL),
            Optional("clientRewardPopupBackgroundURL", &ChallengeData::ClientRewardPopupBackgroundURL),
            Optional("symbolName", &ChallengeData::SymbolName),
            Optional("totalMissionCount", &ChallengeData::TotalMissionCount),
            Optional("completedMissionCount", &ChallengeData::CompletedMissionCount))
JSON_FIELDS(ChallengeUpdateData, Optional("challengeId", &ChallengeUpdateData::ChallengeId),
            Optional("progress", &ChallengeUpdateData::ProgressCurrent),
            Optional("completed", &ChallengeUpdateData::IsCompleted))
JSON_FIELDS(ChallengeCollectedRewardsData, Optional("diroId", &ChallengeCollectedRewardsData::DiroId),
            Optional("minigameIds", &ChallengeCollectedRewardsData::MinigameIds),
            Optional("scratchCardId", &ChallengeCollectedRewardsData::ScratchCardId))
JSON_FIELDS(ChallengeCollectData, Optional("challengeId", &ChallengeCollectData::ChallengeId),
            Optional("challengeCollected", &ChallengeCollectData::Collected))
JSON_FIELDS_DERIVED(ChallengesResponse, BaseResponse, Optional("challenges", &ChallengesResponse::Challenges))
JSON_FIELDS_DERIVED(ChallengesUpdateResponse, BaseResponse,
                    Optional("challengeProgress", &ChallengesUpdateResponse::Challenges))
JSON_FIELDS_DERIVED(ChallengesCollectResponse, BaseResponse,
                    Optional("completed_challenges", &ChallengesCollectResponse::Challenges))

using ChallengesResponseService = ChallengesServiceOf<ChallengesResponse, ServerCommands::ChallengesGet, 1>;
using ChallengesUpdateResponseService =
    ChallengesServiceOf<ChallengesUpdateResponse, ServerCommands::ChallengesUpdate, 1>;
using ChallengesCollectResponseService =
    ChallengesServiceOf<ChallengesCollectResponse, ServerCommands::ChallengesCollect, 1>;
// The aliases keep the commas of the template arguments out of the macro call, where the
// preprocessor would take them for separators between macro arguments.
REGISTER_RESPONSE_SERVICE(ChallengesResponseService)
REGISTER_RESPONSE_SERVICE(ChallengesUpdateResponseService)
REGISTER_RESPONSE_SERVICE(ChallengesCollectResponseService)

std::vector<GameProductData> ChallengeData::GetRewards() const {
    using enum GameProductType;
    std::vector<GameProductData> rewards;
    // Generic because the cash amount is an optional double and the others are optional integers.
    auto add = [&](GameProductType type, auto amount) {
        // An empty optional is not greater than 0, so it is skipped before the dereference. With
        // 500 in cash, 0 VIP points, 3 picks and no tickets the list gets Coin 500 and Blast 3.
        if (amount > 0) rewards.push_back({.Type = type, .Amount = double(*amount)});
    };
    // The order of these calls is the order of the list; coins have to stay first.
    add(Coin, Rewards.CashAmount);
    add(Vip, Rewards.VipPoints);
    add(Blast, Rewards.BlastPicks);
    add(Lottery, Rewards.LotteryTickets);
    // These rewards carry a picture and no amount, and two mini games make two entries.
    if (!Rewards.DiroIconUrl.empty()) rewards.push_back({.Type = Diro, .IconUrl = Rewards.DiroIconUrl});
    if (Rewards.Minigames)
        for (auto& game : *Rewards.Minigames)
            rewards.push_back({.Type = FunFair, .IconUrl = game.MinigameIconURL});
    return rewards;
}

// The pointer leads into this response's own vector, so it must not be kept longer than the
// response. Null stands both for a failed answer and for one that does not name the challenge.
const ChallengeCollectedRewardsData* ChallengesCollectResponse::Paid(std::string_view challengeId) const {
    // Should an id occur twice, the first entry counts.
    const auto found = std::ranges::find(Challenges, challengeId, &ChallengeCollectData::ChallengeId);
    return Error || found == Challenges.end() ? nullptr : &found->Collected;
}

}
