// A chest, and what the server says about chests.
#pragma once

#include "app/net/models/SpinSessionResponse.h"
#include "app/net/recovery/IRecoveryManager.h"

namespace App {

NAMED_ENUM(RoyalChestState, ACTIVE, ACCEPTED, OPENED, NOT_ACCEPTED)

struct RoyalChestData : BaseResponse {
    RoyalChestData& InitWithWonChestData(const SpinSessionResponseChestData& won);
    void UpdateEndTime(int64_t seconds) { EndTime = seconds; }
    bool IsSame(const RoyalChestData* other) const { return other && other->Id == Id; }
    bool IsCountingDown() const { return State == RoyalChestState::ACTIVE && EndTime > 0; }
    bool IsUnlocked() const { return State == RoyalChestState::ACTIVE && EndTime <= 0; }
    bool CanBeOpened() const { return IsUnlocked() || State == RoyalChestState::OPENED; }

    std::string Id;
    RoyalChestType Type = RoyalChestType::None;
    RoyalChestState State = RoyalChestState::NOT_ACCEPTED;
    int64_t TimeLeft = 0; // seconds that it takes to unlock
    int64_t EndTime = 0;  // seconds left of its countdown; the trays count them down
    int SlotIndex = 0;
    std::string Theme;
};
using SharedChest = std::shared_ptr<RoyalChestData>; // none: an empty slot

struct RoyalChestReward {
    double CashAmount = 0;
};

// To recover are the chests that were opened and not collected, or won and not accepted.
struct RoyalChestsGetResponse : BaseResponse, IRecoverable {
    void AfterRead();
    bool ShouldRecover() const override { return !_unfinished.empty(); }
    std::any RecoveryData() const override { return ShouldRecover() ? std::any(_unfinished.front()) : std::any(); }
    std::string RepoDataToSave() const override { return {}; }
    void Recovered() override;

    std::vector<RoyalChestData> Chests;
    int UnlockLevel = 0;

private:
    std::vector<RoyalChestData> _unfinished;
};

struct RoyalChestsOpenChestResponse : RoyalChestData {
    RoyalChestReward Reward;
};

struct RoyalChestsCollectChestResponse : BaseResponse {
    std::string TotalBalance;
    RoyalChestReward Reward;
};

struct RoyalChestsSkipChestResponse : BaseResponse {
    bool Success = false;
};

inline bool IsRefusal(const BaseResponse& answer) {
    return answer.Error && !answer.Error->empty();
}

}
