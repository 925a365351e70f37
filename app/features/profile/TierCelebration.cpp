#include "app/features/profile/TierCelebration.h"

#include "app/core/session/PlayerPrefs.h"

namespace App {

struct KnownTier {
    int64_t PlayerId = 0, Tier = 0;
};
JSON_FIELDS(KnownTier, JSON_KEYS(KnownTier, PlayerId, Tier))

namespace {

constexpr int FramesBetweenTests = 5, CalmTests = 3;

}

void TierCelebration::Initialize() {
    _profileManager->TierInfo.Subscribe(*this, [this](const std::shared_ptr<PlayerTier>& tier) {
        _celebration.Stop();
        if (tier) OnTier(tier->CurrentTier);
    });
}

void TierCelebration::OnTier(int64_t tier) {
    const int64_t player = _connection->SupportId();
    const auto known = PlayerPrefsHelper::Get<KnownTier>(PlayerPrefsKey::KnownTier);
    if (known.PlayerId != player) return PlayerPrefsHelper::Set(PlayerPrefsKey::KnownTier, KnownTier{player, tier});
    if (tier > known.Tier) _celebration = StartRoutine(*this, CelebrateWhenCalm(tier));
}

Routine TierCelebration::CelebrateWhenCalm(int64_t tier) {
    for (int passed = 0; passed < CalmTests; passed = IsCalm() ? passed + 1 : 0)
        co_await Frames(FramesBetweenTests);
    PlayerPrefsHelper::Set(PlayerPrefsKey::KnownTier, KnownTier{_connection->SupportId(), tier});
    _profileManager->ShowTierUpPopup(int(tier - 1));
}

// A screen is played to its end; in the store nothing is played.
bool TierCelebration::IsCalm() const {
    const bool isAtAGame = _screenManager->IsActive("") && !_screenManager->IsActive("StoreScreen");
    const bool stepsAside = _activePopup->IsActivePopup(); // for a game, after which it comes back
    return !IsHeld() && !isAtAGame && _covers->IsFree({CoverKind::Screen}) && !stepsAside &&
           !_crmManager->IsPendingPopup() && !_crmManager->IsWaitingForResponse.Value();
}

}
