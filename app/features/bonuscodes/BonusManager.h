// Keeps at most one fresh code and one missed bonus, and asks for their popups one after the other.
#pragma once

#include "app/features/bonuscodes/IBonusManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

namespace App {

struct ZoneLoginResponse;

// Missed bonuses come in through the login responses, once Initialize has subscribed, or through
// SetBonus; the later one replaces the earlier.
class BonusManager : public IBonusManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    const std::string& FreshBonusKey() const override { return _freshBonusKey; }
    const std::optional<MissedBonus>& Missed() const override { return _missed; }
    // Only stores the code, in place of one not yet sent; RequestBonus or RequestLateCode sends
    // it.
    void SetBonusAvailable(std::string code) override { _freshBonusKey = std::move(code); }
    void SetBonus(MissedBonus bonus) override { _missed = std::move(bonus); }
    // Does not ask for the waiting code by itself: another request has to follow.
    void ClearMissedBonus() override { _missed.reset(); }
    void RequestBonus() override;
    void RequestLateCode() override;

private:
    // A missed bonus with PopupId 0 has no popup to ask for, so it does not hold back a fresh
    // code.
    bool HasMissedPopup() const { return _missed && _missed->PopupId != 0; }
    void OnLogin(const ZoneLoginResponse& login);

    std::string _freshBonusKey;
    std::optional<MissedBonus> _missed;
    // Turned on by the first RequestBonus and not turned off again, not even by a new login.
    bool _wasAsked = false;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
};

// Hands the codes that come with notifications to the bonus manager.
class BrazeNotificationsHandler : public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    void PushNotificationReceivedCallback(const std::string& notification);
    void PushNotificationOpenedCallback(const std::string& notification);
    void ReadBonusCode(const std::string& notification);

    Injected<IBonusManager> _bonusManager;
};

}
