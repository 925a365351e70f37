/*
 * Ties JSON keys to the members of the plain player records, so that generic JSON code can fill
 * them without knowing their types. The strings are the names on the wire: a member may be renamed
 * freely, a key may not.
 */
#include "app/net/models/ProfileData.h"

#include "app/Runtime.h"
#include "runtime/data/JsonFields.h"

namespace App {

// ProfileDataResponse takes the same keys, so a key changed here has to change there too.
JSON_FIELDS(ProfileData, Optional("lvl", &ProfileData::Level), Optional("hb_time", &ProfileData::HourlyBonusTime),
            Optional("dw_time", &ProfileData::DailyWheelTimeLeft), Optional("hi_w", &ProfileData::HiW),
            Optional("hb_count", &ProfileData::HourlyBonusIndex), Optional("xp_percentage", &ProfileData::XpPercentage),
            Optional("sb", &ProfileData::StoreBonus), Optional("avatarId", &ProfileData::AvatarId),
            Optional("fb_image", &ProfileData::FbImage), Optional("gems", &ProfileData::Gems),
            Optional("hi_b", &ProfileData::HiB), Optional("name", &ProfileData::Name),
            Optional("cash", &ProfileData::Cash), Optional("email", &ProfileData::Email),
            Optional("ts", &ProfileData::Ts))

using Groups = PlayerAbTestGroupsResponse;
JSON_FIELDS(Groups, Optional("abTest", &Groups::AbTest), Optional("abGroup", &Groups::AbGroup),
            Optional("existingAbGroups", &Groups::ExistingAbGroups))

}
