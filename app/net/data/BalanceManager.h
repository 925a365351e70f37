// The player's coins. Features move the balance at once; the server's word replaces it where nothing is in its way.
#pragma once

#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

#include <string>
#include <unordered_map>

namespace App {

class IRequestService;
class IScreenManager;
class ISlotMachineManager;
struct ProfileDataResponse;
struct StoreBonusCollectResponse;
struct ZoneLoginResponse;

class IBalanceManager {
public:
    virtual ~IBalanceManager() = default;

    virtual const Property<double>& CurrentBalance() const = 0;
    virtual const Property<double>& PreviousBalance() const = 0;

    // `source` is for the log.
    virtual void ModifyBalance(double added, std::string_view source) = 0;
    // For coins that the server has booked and no feature shows: asks for the profile, whose balance counts also in
    // a machine as soon as that is at rest.
    virtual void CatchUp() = 0;
    // While a name holds the lock, the server's word is ignored. A newer name takes the lock over.
    virtual void LockBalance(std::string_view name) = 0;
    virtual void UnLockBalance(std::string_view name) = 0;
    // Coins that the server has granted already and that still fly to the balance, until unregistered or gone.
    // Features leave this to FloatingBalanceManager: what is registered twice is left out twice.
    virtual void RegisterBalanceUpdate(const Tracked& coins, double amount) = 0;
    virtual void UnregisterBalanceUpdate(const Tracked& coins) = 0;
    virtual double CoinsInFlight() = 0; // all that is registered
};

class BalanceManager : public IBalanceManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    const Property<double>& CurrentBalance() const override { return _currentBalance; }
    const Property<double>& PreviousBalance() const override { return _previousBalance; }
    void ModifyBalance(double added, std::string_view source) override;
    void CatchUp() override;
    void LockBalance(std::string_view name) override { _balanceUpdateLock = name; }
    void UnLockBalance(std::string_view name) override;
    void RegisterBalanceUpdate(const Tracked& coins, double amount) override;
    void UnregisterBalanceUpdate(const Tracked& coins) override;
    double CoinsInFlight() override;

private:
    void OverrideBalance(double balance, std::string_view source);
    bool ListensToServer() const;
    void SetBalance(double balance, std::string_view source);

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<ProfileDataResponse>> _profileResponses;
    Injected<IResponseService<StoreBonusCollectResponse>> _storeBonusResponses;
    Injected<IRequestService> _requestService;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IScreenManager> _screenManager;

    std::unordered_map<Ref<const Tracked>, double> _objectsWaitingForUpdate;
    std::string _balanceUpdateLock; // empty: none
    bool _isBehind = false, _isAsking = false, _hasMovedSinceAsked = false;
    Property<double> _currentBalance, _previousBalance;
};

}
