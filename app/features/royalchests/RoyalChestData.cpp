/*
 * Names the JSON keys of the chest answers and works out which chests of a tray are still to be
 * recovered. AfterRead queues them, RecoveryData shows the front of the queue, and Recovered takes
 * that one off, so they are recovered one by one in the order of the server's list.
 */
#include "app/features/royalchests/RoyalChestData.h"

namespace App {

JSON_FIELDS_DERIVED(RoyalChestData, BaseResponse, Required("id", &RoyalChestData::Id),
                    Optional("type", &RoyalChestData::Type), Required("state", &RoyalChestData::State),
                    Optional("time_left", &RoyalChestData::TimeLeft), Optional("end_time", &RoyalChestData::EndTime),
                    Required("slot_index", &RoyalChestData::SlotIndex),
                    Optional("royal_chest_bg", &RoyalChestData::Theme))
JSON_FIELDS(RoyalChestReward, Optional("cashAmount", &RoyalChestReward::CashAmount))
JSON_FIELDS_DERIVED(RoyalChestsGetResponse, BaseResponse, Optional("chests", &RoyalChestsGetResponse::Chests),
                    Optional("unlock_lvl", &RoyalChestsGetResponse::UnlockLevel))
JSON_FIELDS_DERIVED(RoyalChestsOpenChestResponse, RoyalChestData,
                    Optional("rewards", &RoyalChestsOpenChestResponse::Reward))
JSON_FIELDS_DERIVED(RoyalChestsCollectChestResponse, BaseResponse,
                    Optional("total_balance", &RoyalChestsCollectChestResponse::TotalBalance),
                    Optional("rewards", &RoyalChestsCollectChestResponse::Reward))
JSON_FIELDS_DERIVED(RoyalChestsSkipChestResponse, BaseResponse,
                    Optional("success", &RoyalChestsSkipChestResponse::Success))

RoyalChestData& RoyalChestData::InitWithWonChestData(const SpinSessionResponseChestData& won) {
    // State, slot and times are left alone: a new object stays NOT_ACCEPTED in slot 0.
    Id = won.ChestId;
    Theme = won.Theme;
    Type = won.ChestType;
    return *this;
}

void RoyalChestsGetResponse::AfterRead() {
    // Appends copies, so it must run once per answer. Of chests in the states ACTIVE, OPENED and
    // NOT_ACCEPTED the last two are queued.
    for (const RoyalChestData& chest : Chests)
        if (chest.State == RoyalChestState::OPENED || chest.State == RoyalChestState::NOT_ACCEPTED)
            _unfinished.push_back(chest);
}

void RoyalChestsGetResponse::Recovered() {
    // Erasing from an empty vector is undefined, hence the check.
    if (ShouldRecover()) _unfinished.erase(_unfinished.begin());
}

}
