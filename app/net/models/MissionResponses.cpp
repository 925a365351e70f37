/*
 * Reads the daily missions, the gold rush and the chaser bonus from JSON, and answers what the
 * screens ask of them: which mission is current, whether all are done, how long the level lasts.
 * AfterRead puts the rush data in order, and the questions below rely on that. Progress messages
 * have their own record, whose type text tells which feature they belong to.
 */
#include "app/net/models/MissionResponses.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/LetterCase.h"
#include "app/core/texts/NumberTexts.h"
#include "runtime/data/JsonFields.h"

namespace App {

using MiniGame = AdditionalRewardsMiniGameData;
// The alias shares its name with the MiniGame member of AdditionalRewardsData, which holds one of
// these.
JSON_FIELDS(MiniGame, Optional("id", &MiniGame::Id), Optional("iconUrl", &MiniGame::IconUrl))

JSON_FIELDS(AdditionalRewardsData, Optional("blast_picks", &AdditionalRewardsData::BlastPicks),
            Optional("lottery_tickets", &AdditionalRewardsData::LotteryTickets),
            Optional("mini_game", &AdditionalRewardsData::MiniGame))

JSON_FIELDS(DailyBonusMissionData, Optional("timeLimit", &DailyBonusMissionData::TimeLimit),
            Optional("minBet", &DailyBonusMissionData::MinBet),
            Optional("spinLimit", &DailyBonusMissionData::SpinLimit))

using Mission = DailyRushMissionData;
// ChaserBonusMissionData builds on this record, so a key changed here concerns chaser missions
// too. The member min_bet is spelled like its key, unlike its neighbours.
JSON_FIELDS(Mission, Optional("id", &Mission::Id), Optional("type", &Mission::Type),
            Optional("coin_reward", &Mission::CoinReward), Optional("min_bet", &Mission::min_bet),
            Optional("current_progress", &Mission::CurrentProgress), Optional("target", &Mission::Target),
            Optional("status", &Mission::Status), Optional("icon", &Mission::Icon), Optional("text", &Mission::Text),
            Optional("gold_rush_points_reward", &Mission::GoldRushPoints), Optional("bonus_data", &Mission::BonusData),
            Optional("additional_rewards", &Mission::AdditionalRewards))

JSON_FIELDS(GoldRushData, Optional("id", &GoldRushData::Id), Optional("coin_reward", &GoldRushData::CoinReward),
            Optional("points_needed_for_reward", &GoldRushData::PointsNeededForReward),
            Optional("status", &GoldRushData::Status))

using Rush = DailyAndGoldRushData;
// The two timers are easy to swap: new_missions_timer fills Timer, while timer fills
// FeatureEndTimer. golden_rush_time_left has no member, and AfterRead takes it from the JSON
// itself.
JSON_FIELDS(Rush, Optional("new_missions_timer", &Rush::Timer), Optional("timer", &Rush::FeatureEndTimer),
            Optional("golden_rush_points", &Rush::GoldenRushPoints),
            Optional("golden_rush_active_level", &Rush::GoldenRushActiveLevel),
            Optional("golden_rush_active_step", &Rush::GoldenRushActiveStep),
            Optional("golden_rush_end_level_time", &Rush::GoldenRushEndLevelTime),
            Optional("total_levels", &Rush::TotalLevels), Optional("regular_missions", &Rush::DailyRushMissions),
            Optional("bonus_mission", &Rush::BonusMission), Optional("golden_rush", &Rush::GoldenRush))

JSON_FIELDS_DERIVED(ChaserBonusMissionData, DailyRushMissionData,
                    Optional("chaser_bonus_id", &ChaserBonusMissionData::ChaserBonusId))

JSON_FIELDS(ChaserBonusData, Optional("timer", &ChaserBonusData::ChaserTimer),
            Optional("chaser_mission", &ChaserBonusData::ChaserMission))

JSON_FIELDS_DERIVED(DailyAndGoldRushResponse, BaseResponse, Optional("dailyRushInfo", &DailyAndGoldRushResponse::Data))
JSON_FIELDS_DERIVED(ChaserBonusInfoResponse, BaseResponse, Optional("chaserBonusInfo", &ChaserBonusInfoResponse::Data))

using Collect = DailyRushCollectResponse;
// The chaser bonus answer derives from this one and adds no keys, so both collects are read alike.
JSON_FIELDS_DERIVED(Collect, BaseResponse, Optional("total_gold_rush_points", &Collect::TotalGoldRushPoints),
                    Optional("coin_reward", &Collect::CoinReward), Optional("total_coins", &Collect::TotalCoins),
                    Optional("gold_rush_coin_reward", &Collect::GoldRushCoinReward),
                    Optional("gold_rush_points_reward", &Collect::GoldRushPointsReward),
                    Optional("additional_rewards", &Collect::AdditionalRewards))
JSON_FIELDS_DERIVED(ChaserBonusCollectResponse, DailyRushCollectResponse)

using Progress = DailyMissionProgress;
// The names cross over: eventId fills MissionID, while missionId fills MissionIDstr.
JSON_FIELDS_DERIVED(Progress, BaseResponse, Optional("eventId", &Progress::MissionID),
                    Optional("missionId", &Progress::MissionIDstr), Optional("type", &Progress::Type),
                    Optional("progress", &Progress::Progress), Optional("target", &Progress::Target))

bool ProgressType::IsProgressChallenge(std::string_view type) {
    // Two spellings count as a challenge, in upper or lower case.
    return LowerCase(type) == Challenge || LowerCase(type) == ChallengeTypo;
}

bool ChaserBonusProgressType::IsProgressChaserBonus(std::string_view type) {
    // Both sides are lowered, since the constant itself may hold capitals.
    return LowerCase(type) == LowerCase(ChaserBonus);
}

std::string WithTargetValue(std::string text, double value) {
    constexpr std::string_view Token = "[target_value]";
    const std::string number = Utils_SeparateThousands::ShortenThousands(value, 1e5, 1e6, 1e9, 1e12, 1);
    // Replaces every token, searching from the start each time. It ends because the number's text
    // never contains the token.
    for (std::size_t at; (at = text.find(Token)) != text.npos;)
        text.replace(at, Token.size(), number);
    return text;
}

std::string DailyRushMissionData::Instruction() const {
    return WithTargetValue(Text, Target);
}

void DailyAndGoldRushData::AfterRead(JsonView json) {
    // A null mission would add to the list's size but never to a count, and IsFinished could then
    // never be true.
    std::erase(DailyRushMissions, nullptr);
    GoldenRushEndLevelTime = std::max<int64_t>(GoldenRushEndLevelTime, 0);
    // A count of seconds left wins over the end time read before. With 90, the end lies 90 seconds
    // from the device's own now, however far the server's clock is off.
    if (const auto left = json["golden_rush_time_left"].TryInteger()) // the server's clock may be another
        GoldenRushEndLevelTime = Saturating::FromNow<std::chrono::seconds>(*left).time_since_epoch().count();
}

std::chrono::milliseconds DailyAndGoldRushData::GoldenRushTimeLeft() const {
    // Takes the end as milliseconds since the epoch. The result turns negative once the end has
    // passed, and an end of 0 is long past.
    return Utc(std::chrono::milliseconds(GoldenRushEndLevelTime)) - Time::UtcNow();
}

bool DailyAndGoldRushData::IsFinished() const {
    // With no missions the comparison would be 0 with 0, so emptiness is asked first. Two
    // completed out of three is not finished.
    return !IsEmpty() && Count(DailyRushMissionStatus::COMPLETED) == std::ssize(DailyRushMissions);
}

MissionPtr DailyAndGoldRushData::CurrentMission() const {
    // Null when nothing is in progress and not all are completed, so callers have to check. The
    // bonus mission gets its turn only after the whole list.
    return IsFinished() ? BonusMission : First(DailyRushMissionStatus::IN_PROGRESS);
}

// The list's order decides between several missions with the same status.
MissionPtr DailyAndGoldRushData::First(DailyRushMissionStatus status) const {
    for (const MissionPtr& mission : DailyRushMissions)
        if (mission && mission->Status == status) return mission;
    return nullptr;
}

int DailyAndGoldRushData::Count(DailyRushMissionStatus status) const {
    return int(std::count_if(DailyRushMissions.begin(), DailyRushMissions.end(),
                             [status](const MissionPtr& mission) { return mission && mission->Status == status; }));
}

bool ChaserBonusMissionData::IsChaserBonusIdValid() const {
    // An id of blanks alone is as good as none.
    return ChaserBonusId.find_first_not_of(" \t\r\n") != std::string::npos;
}

bool ChaserBonusMissionData::SameMission(const ChaserBonusMissionData* other) const {
    // Missions without an id never match, not even each other. "A1" and "a1" do.
    return other && !ChaserBonusId.empty() && LowerCase(ChaserBonusId) == LowerCase(other->ChaserBonusId);
}

// Copies the five fields that JSON fills and leaves this object's Error alone. A field added to
// the keys above has to be added here too.
void DailyMissionProgress::Populate(const DailyMissionProgress& other) {
    MissionID = other.MissionID;
    MissionIDstr = other.MissionIDstr;
    Type = other.Type;
    Progress = other.Progress;
    Target = other.Target;
}

}
