/*
 * Turns the server's answers into properties that views can watch. The login fills in the basics,
 * and a profile answer replaces them and adds tier, points and statistics. Experience from a spin
 * and level-ups pass through AfterTheSpin, which holds them back while a game is playing; the
 * other answers take effect at once. A raised tier goes out through TierInfo, which
 * TierCelebration watches.
 */
#include "app/features/profile/PlayerProfileManager.h"

#include "app/core/start/Services.h"
#include "app/net/models/SpinSessionResponse.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "runtime/core/Routine.h"

namespace App {

REGISTER_SERVICE(App, PlayerProfileManager, IPlayerProfileManager)

namespace {

// The server counts from 0 to 100, views from 0 to 1: 45 becomes 0.45.
float Fraction(int64_t percent) {
    return float(percent) / 100;
}

// Views count on from it, and back.
int64_t TierNumber(int64_t told) {
    // Keeps the number within what an int can hold, since the popup's tier is one: -3 becomes 0,
    // and anything above INT32_MAX becomes INT32_MAX.
    return std::clamp<int64_t>(told, 0, INT32_MAX);
}

}

void PlayerProfileManager::Initialize() {
    _loginResponses->OnReceived().Subscribe(*this, [this](const ZoneLoginResponse& login) { OnLogin(login); });
    _profileResponses->OnReceived().Subscribe(*this,
                                              [this](const ProfileDataResponse& profile) { OnProfile(profile); });
    _xpResponses->OnReceived().Subscribe(
        *this, [this](const ParseXpResponse& xp) { XPPercentage.Set(Fraction(xp.XPPercentage)); });
    _spinResponses->OnReceived().Subscribe(*this, [this](const SpinSessionResponse& spin) {
        if (spin.Error) return;
        // The value is worked out now and captured, as the answer may be gone when the spin ends.
        AfterTheSpin([this, xp = Fraction(spin.XpPercentage)] { XPPercentage.Set(xp); });
    });
    _levelUpResponses->OnReceived().Subscribe(*this, [this](const LevelUpResponse& up) {
        AfterTheSpin([this, level = up.Level, tier = up.Tier] { OnLevelUp(level, tier); });
    });
    _testerResponses->OnReceived().Subscribe(*this,
                                             [this](const ToggleTesterResponse& mode) { IsTester.Set(mode.IsTester); });
}

// The insertion fails for a tier that has been shown, and the call then ends without using its
// initializer.
void PlayerProfileManager::ShowTierUpPopup(int tier, std::function<void(Popup&)> initializer) {
    if (!_tiersAlreadySeen.insert(tier).second) return;
    auto settings = std::make_shared<TierUpPopupSettings>();
    settings->Tier = tier;
    settings->OnLoaded = std::move(initializer);
    _popupManager->ShowPopup("TierUpPopup", settings);
}

void PlayerProfileManager::UpdateCurrencies() {
    _balanceManager->CatchUp(); // with the profile
    _requestService->GetLotteryInfo();
    _requestService->GetBlastData();
}

// Brings no tier: TierInfo stays empty until the first profile.
void PlayerProfileManager::OnLogin(const ZoneLoginResponse& login) {
    const ZoneLoginResponse_Profile& profile = login.Profile;
    Name.Set(profile.FullName);
    EmailAddress.Set(profile.EmailAddress);
    Level.Set(profile.Level);
    XPPercentage.Set(Fraction(profile.XPPercentage));
    Avatar.Set(profile.Avatar);
    FBImage.Set(profile.FBImageLink);
    IsTester.Set(profile.IsTester);

    // No list leaves the segments as they were; an empty one clears them.
    if (!login.PlayerSegments) return;
    Segments.clear();
    for (const auto& [id, name] : *login.PlayerSegments)
        Segments.push_back({id, name});
}

// An answer with an error changes nothing. Missing tier data or additional info leaves those
// properties at their last values, while the rest is still updated.
void PlayerProfileManager::OnProfile(const ProfileDataResponse& profile) {
    if (profile.Error) return;
    Level.Set(profile.Level);
    if (const auto& tier = profile.TierData) {
        TierInfo.Set(std::make_shared<PlayerTier>(PlayerTier{TierNumber(tier->Current.Id), tier->Current.Name,
                                                             tier->Current.VipPoints, tier->Next.Id, tier->Next.Name,
                                                             tier->Next.VipPoints}));
        VIPPoints.Set(tier->Vip);
    }
    XPPercentage.Set(Fraction(profile.XpPercentage));
    Name.Set(profile.Name);
    EmailAddress.Set(profile.Email);
    Avatar.Set(profile.AvatarId);
    FBImage.Set(profile.FbImage);
    if (const auto& more = profile.AdditionalInfo) {
        BirthdayDaysLeft.Set(more->BirthdayDaysLeft);
        BirthDate.Set(more->BirthDate);
        Gender.Set(more->Gender);
        Country.Set(more->Country);
        CreatedDays.Set(more->CreatedDays);
        AdditionalEmail.Set(more->Email);
        FavoriteMachine.Set(more->FavMachine);
    }
    PlayerStats.SetAndNotify(profile.StatsData);
    HighestWin.Set(profile.HighestWin);
}

// Only the number of the tier is known here; its name and points stay as they are until the next
// profile. Before the first profile there is no tier to change, and the number is dropped.
void PlayerProfileManager::OnLevelUp(int64_t level, int64_t tier) {
    Level.Set(level);
    if (TierInfo.Value()) {
        TierInfo.Value()->CurrentTier = TierNumber(tier);
        // The tier was changed inside the shared object and the pointer is the same, so listeners
        // have to be told explicitly.
        TierInfo.Notify();
    }
    _requestService->GetPromoBoxes();
}

// Runs the change before returning if no game is playing, otherwise once the game is over. Callers
// must therefore capture values, not references to the answer.
void PlayerProfileManager::AfterTheSpin(std::function<void()> change) {
    auto isOver = [this] { return !_slotMachineManager->IsGamePlaying().Value(); };
    if (isOver()) return change();
    When(*this, isOver, std::move(change));
}

}
