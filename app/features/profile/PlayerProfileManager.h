// Keeps the profile as the server tells it, and holds back what a spin changes until its reels have told their story.
#pragma once

#include "app/features/profile/IPlayerProfileManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

#include <set>

namespace App {

struct SpinSessionResponse;
struct ZoneLoginResponse;

// As an Owner it is passed to its subscriptions and to the wait for the spin's end, which are tied
// to it that way.
class PlayerProfileManager : public IPlayerProfileManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    void ShowTierUpPopup(int tier, std::function<void(Popup&)> initializer = nullptr) override;
    void UpdateCurrencies() override;

private:
    void OnLogin(const ZoneLoginResponse& login);
    void OnProfile(const ProfileDataResponse& profile);
    // Called through AfterTheSpin, so level and tier rise together after the reels.
    void OnLevelUp(int64_t level, int64_t tier);
    void AfterTheSpin(std::function<void()> change);

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<ProfileDataResponse>> _profileResponses;
    Injected<IResponseService<ParseXpResponse>> _xpResponses;
    Injected<IResponseService<SpinSessionResponse>> _spinResponses;
    Injected<IResponseService<LevelUpResponse>> _levelUpResponses;
    Injected<IResponseService<ToggleTesterResponse>> _testerResponses;
    Injected<IRequestService> _requestService;
    Injected<IBalanceManager> _balanceManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IPopupManager> _popupManager;

    // Counted from 0, like the popup's tier. Kept in memory only, unlike the tiers that
    // TierCelebration stores on the device.
    std::set<int> _tiersAlreadySeen;
};

}
