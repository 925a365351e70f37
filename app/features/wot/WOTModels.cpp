/*
 * Turns the server's optional reward fields into the lists and wedges that the views draw, and
 * builds the text keys under which network pictures are asked for. ParseRewards uses Minigame for
 * its last entries, so those carry a picture's key where the others carry a fixed icon name. None
 * of these functions keeps state.
 */
#include "app/features/wot/WOTModels.h"

namespace App {

WOTRewards ParseWOTRewardsResponse::ParseRewards(const WheelOfTavrensDataResponse_Reward& reward) {
    WOTRewards rewards;
    // Presence is what counts, not size: an amount of 0 still makes an entry, while an absent one
    // makes none.
    auto add = [&rewards](std::string_view icon, std::optional<double> amount) {
        if (amount) rewards.push_back({std::string(icon), amount, icon == WOTReward::Cash});
    };
    add(WOTReward::Cash, reward.CashAmount);
    add(WOTReward::VIPPoint, reward.VipPoints);
    add(WOTReward::BlastPick, reward.BlastPicks);
    add(WOTReward::LotteryTicket, reward.LotteryTickets);
    for (auto& game : reward.Minigames)
        rewards.push_back({.IconIdentifier = WOTDynamicAssetNames::Minigame(game.MinigameIconURL)});
    return rewards;
}

WOTWedgeReward ParseWOTRewardsResponse::ParseWedgeReward(const WheelOfTavrensDataResponse_WedgeReward& reward) {
    // The multiplier is tested first, so a wedge that has one is CashAndMultiplier even when it is
    // marked as a jackpot too.
    if (reward.Multiplier) return {WOTWedgeType::CashAndMultiplier, reward.CashAmount, reward.Multiplier};
    const bool isJackpot = reward.Jackpot && !reward.CashAmount;
    return {.WedgeType = isJackpot ? WOTWedgeType::Jackpot : WOTWedgeType::Cash, .Cash = reward.CashAmount};
}

namespace WOTDynamicAssetNames {

std::string GiftIconDefault(int day) {
    return fmt::format("GiftIconDefault.{0}", day);
}
std::string GiftIconActive(int day) {
    return fmt::format("GiftIconActive.{0}", day);
}
std::string GiftIconCollected(int day) {
    return fmt::format("GiftIconCollected.{0}", day);
}
std::string GiftIconReceived(int day) {
    return fmt::format("GiftIconReceived.{0}", day);
}
std::string GiftIconOpened(int day) {
    return fmt::format("GiftIconOpened.{0}", day);
}
std::string Minigame(std::string_view iconUrl) {
    return fmt::format("Minigame.{}", iconUrl);
}

}

}
