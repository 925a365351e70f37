/*
 * Compares each tier told by the profile manager with the one stored for this player, and queues a
 * popup when it is higher.
 */
#include "app/features/profile/TierCelebration.h"

#include "app/core/session/PlayerPrefs.h"
#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, TierCelebration)

namespace {

using KnownTiers = OrderedMap<int64_t, int64_t>; // of each player who has played here

KnownTiers LoadTiers() {
    return PlayerPrefsHelper::Get<KnownTiers>(PlayerPrefsKey::KnownTier);
}
// Writes the whole map back, so other players' tiers are kept.
void Remember(int64_t player, int64_t tier) {
    KnownTiers tiers = LoadTiers();
    tiers[player] = tier;
    PlayerPrefsHelper::Set(PlayerPrefsKey::KnownTier, tiers);
}

}

void TierCelebration::Initialize() {
    _profileManager->TierInfo.Subscribe(*this, [this](const std::shared_ptr<PlayerTier>& tier) {
        // A newer tier replaces a waiting celebration: with 3 known, 4 and then 5 lead to one
        // popup, for 5.
        _celebration.Stop();
        if (tier) OnTier(tier->CurrentTier);
    });
}

void TierCelebration::OnTier(int64_t tier) {
    const int64_t player = _connection->SupportId();
    const KnownTiers known = LoadTiers();
    const auto own = known.find(player);
    // A player new to this device has the tier noted without a celebration.
    if (own == known.end()) return Remember(player, tier);
    if (tier <= own->second) return;
    _celebration = _turns->Show(*this, {.name = "TierUpPopup", .kind = TurnKind::Celebration, .isPopup = true},
                                [this, player, tier] {
                                    // Noted only when the turn comes, so a celebration that never
                                    // got there is still due next time.
                                    Remember(player, tier);
                                    _profileManager->ShowTierUpPopup(int(tier - 1));
                                });
}

}
