/*
 * Maps the answers about a player's profile and level to their C++ records, key by key. Small
 * records such as a tier or a line of statistics are mapped on their own and then appear as
 * members of the larger answers. Those answers derive from BaseResponse and name it as their base
 * in the mapping. The level-up answer is the strict one: its "tier" and "lvlUp" are declared
 * Required, while the other keys here are Optional. Note that "tier" is an object in the profile
 * but a plain number in the level-up answer.
 */
#include "app/net/models/ProfileResponses.h"

#include "runtime/data/JsonFields.h"

namespace App {

using Tier = ProfileDataResponse_TierData;
// The alias only shortens the member pointers below; the record serves for both the current and
// the next tier.
JSON_FIELDS(Tier, Optional("id", &Tier::Id), Optional("vipPoints", &Tier::VipPoints), Optional("name", &Tier::Name))

JSON_FIELDS(TierData, Optional("next", &TierData::Next), Optional("t", &TierData::Current),
            Optional("vip", &TierData::Vip))

using Info = ProfileDataResponse_ProfileAdditionalInfo;
// Two keys are easy to swap: "b_day" is a number, the days left until the birthday, while "b_date"
// is the date itself as text.
JSON_FIELDS(Info, Optional("b_day", &Info::BirthdayDaysLeft), Optional("b_date", &Info::BirthDate),
            Optional("gender", &Info::Gender), Optional("country", &Info::Country),
            Optional("created_days", &Info::CreatedDays), Optional("email", &Info::Email),
            Optional("fav_machine", &Info::FavMachine))

JSON_FIELDS(PlayerStat, Optional("title", &PlayerStat::Title), Optional("value", &PlayerStat::Value))

using Profile = ProfileDataResponse;
// These are the keys of ProfileData plus "tier", "additional_info" and "stats". Member names and
// types differ in places: "hi_w" goes to HighestWin here and to HiW there, and Cash is a double
// here but an integer there.
JSON_FIELDS_DERIVED(Profile, BaseResponse, Optional("lvl", &Profile::Level),
                    Optional("hb_time", &Profile::HourlyBonusTime), Optional("dw_time", &Profile::DailyWheelTimeLeft),
                    Optional("hi_w", &Profile::HighestWin), Optional("hb_count", &Profile::HourlyBonusIndex),
                    Optional("xp_percentage", &Profile::XpPercentage), Optional("sb", &Profile::StoreBonus),
                    Optional("avatarId", &Profile::AvatarId), Optional("fb_image", &Profile::FbImage),
                    Optional("gems", &Profile::Gems), Optional("hi_b", &Profile::HiB),
                    Optional("tier", &Profile::TierData), Optional("additional_info", &Profile::AdditionalInfo),
                    Optional("stats", &Profile::StatsData), Optional("name", &Profile::Name),
                    Optional("cash", &Profile::Cash), Optional("email", &Profile::Email), Optional("ts", &Profile::Ts))

JSON_FIELDS_DERIVED(ParseXpResponse, BaseResponse, Optional("xp_percentage", &ParseXpResponse::XPPercentage))
JSON_FIELDS_DERIVED(ToggleTesterResponse, BaseResponse, Optional("is_tester", &ToggleTesterResponse::IsTester))

JSON_FIELDS(LevelData, Optional("lvl", &LevelData::Level), Optional("coins", &LevelData::Coins),
            Optional("vip", &LevelData::Vip), Optional("hourly", &LevelData::Hourly),
            Optional("scratch", &LevelData::Scratch), Optional("daily", &LevelData::Daily),
            Optional("store", &LevelData::Store), Optional("popup", &LevelData::Popup),
            Optional("machine", &LevelData::Machine))

JSON_FIELDS(LevelData_MinigameData, Optional("game_id", &LevelData_MinigameData::MinigameID),
            Optional("icon", &LevelData_MinigameData::MinigameIconURL))

JSON_FIELDS(LevelUpResponse_UpdatedBets, Optional("bets", &LevelUpResponse_UpdatedBets::Bets),
            Optional("recommendedBet", &LevelUpResponse_UpdatedBets::RecommendedBet))

JSON_FIELDS(LevelUpReward, Optional("scratch_card_id", &LevelUpReward::ScratchCardId))

JSON_FIELDS_DERIVED(LevelUpResponse, BaseResponse, Required("tier", &LevelUpResponse::Tier),
                    Required("lvlUp", &LevelUpResponse::Level), Optional("levels", &LevelUpResponse::Levels),
                    Optional("updatedBets", &LevelUpResponse::UpdatedBets),
                    Optional("is_mini_game", &LevelUpResponse::IsMinigame),
                    Optional("mini_games", &LevelUpResponse::Minigames), Optional("rewards", &LevelUpResponse::Reward))

}
