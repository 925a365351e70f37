#include "app/features/profile/TierCelebration.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, TierCelebration)

namespace {

constexpr int FramesBetweenTests = 5, CalmTests = 3;

using KnownTiers = OrderedMap<int64_t, int64_t>; // of each player who has played here

KnownTiers LoadTiers() {
    return PlayerPrefsHelper::Get<KnownTiers>(PlayerPrefsKey::KnownTier);
}
void Remember(int64_t player, int64_t tier) {
    KnownTiers tiers = LoadTiers();
    tiers[player] = tier;
    PlayerPrefsHelper::Set(PlayerPrefsKey::KnownTier, tiers);
}

}

void TierCelebration::Initialize() {
    _profileManager->TierInfo.Subscribe(*this, [this](const std::shared_ptr<PlayerTier>& tier) {
        _celebration.Stop();
        if (tier) OnTier(tier->CurrentTier);
    });
}

void TierCelebration::OnTier(int64_t tier) {
    const int64_t player = _connection->SupportId();
    const KnownTiers known = LoadTiers();
    const auto own = known.find(player);
    if (own == known.end()) return Remember(player, tier);
    if (tier > own->second) _celebration = StartRoutine(*this, CelebrateWhenCalm(tier));
}

Routine TierCelebration::CelebrateWhenCalm(int64_t tier) {
    for (int passed = 0; passed < CalmTests; passed = IsCalm() ? passed + 1 : 0)
        co_await Frames(FramesBetweenTests);
    Remember(_connection->SupportId(), tier);
    _turns->Take(0);
    _profileManager->ShowTierUpPopup(int(tier - 1));
}

// A screen is played to its end, also one that still loads; in the store nothing is played.
bool TierCelebration::IsCalm() const {
    const bool isAtAGame = _screenManager->IsActive("") && !_screenManager->IsActive("StoreScreen");
    const bool stepsAside = _activePopup->IsActivePopup(); // for a game, after which it comes back
    return _turns->Obstacle(0).empty() && !isAtAGame && _covers->IsFree({CoverKind::Screen}) && !stepsAside &&
           !_crmManager->IsPendingPopup() && !_crmManager->IsWaitingForResponse.Value();
}

}
