/*
 * Publishes the bet steps when a room is joined and replaces them when a level up brings new ones.
 * Joining also picks the recommended step; a level up instead reports whether the largest bet has
 * changed.
 */
#include "app/net/data/BetsDataManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/ProfileResponses.h"
#include "app/net/models/RoomResponses.h"
#include "runtime/core/Log.h"

#include <fmt/ranges.h>

namespace App {

REGISTER_SERVICE(App, BetsDataManager, IBetsDataManager)

namespace {

// Bets come as decimals, so that the same one may differ in its last place.
bool IsSameBet(float a, float b) {
    // The absolute part lets two zeros count as the same, where the relative tolerance alone would
    // be 0 and the strict comparison would fail.
    constexpr float relative = 1e-6f, absolute = 8 * std::numeric_limits<float>::denorm_min();
    return std::abs(a - b) < std::max(relative * std::max(std::abs(a), std::abs(b)), absolute);
}

float MaxBet(const std::vector<double>& bets) {
    return bets.empty() ? 0 : float(bets.back());
}

}

void BetsDataManager::Initialize() {
    _joinRoomResponses->OnReceived().Subscribe(*this, &BetsDataManager::OnJoinRoom);
    _levelUpResponses->OnReceived().Subscribe(*this, &BetsDataManager::OnLevelUp);
}

void BetsDataManager::OnJoinRoom(const JoinRoomResponse& response) {
    const auto& [bets, recommended] = *response.MachineInfo;
    Log::Info("GameStateJson: {}", response.GameStateJson);
    Log::Info("Bets list: {}", fmt::join(bets, ", "));
    Log::Info("RecommendedBet: {}", recommended);

    auto found = std::find(bets.begin(), bets.end(), recommended);
    // Set before Bets, so that listeners find the matching index. With bets 1, 2, 5 a recommended
    // 2 gives 1; an unlisted 3 gives the last, 2.
    RecommendedBetIndex = int(found - bets.begin());
    if (found == bets.end()) RecommendedBetIndex = std::max(0, int(bets.size()) - 1);
    Bets.Set(bets);
}

void BetsDataManager::OnLevelUp(const LevelUpResponse& response) {
    if (!response.UpdatedBets) return;
    // Both are read before Set replaces the old list.
    const float before = MaxBet(Bets.Value()), after = MaxBet(response.UpdatedBets->Bets);
    Bets.Set(response.UpdatedBets->Bets);
    if (!IsSameBet(before, after)) OnNewMaxBet.Execute();
}

}
