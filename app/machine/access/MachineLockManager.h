// Rebuilds which machines are open from the server's lobbies, the player's level and the promo boxes.
#pragma once

#include "app/machine/access/IMachineLockManager.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"

#include <set>

namespace App {

class IMachineDataManager;
class IPlayerProfileManager;
struct IPromoBoxDataManager;
struct LevelUpResponse;
struct ZoneLoginResponse;

class MachineLockManager : public IMachineLockManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    // Locked is the default: an id that was never unlocked counts as locked, and so does each
    // machine before the first pass that finds lobby data.
    bool IsLocked(int64_t machineId) const override { return !_unlocked.contains(machineId); }
    void UnlockMachine(int64_t machineId) override;

private:
    void Refresh();
    void UnlockByLevel();
    void UnlockByPromo();

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<LevelUpResponse>> _levelUpResponses;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IPromoBoxDataManager> _promoBoxDataManager;
    Injected<IMachineDataManager> _machineDataManager;
    // Ids are only added, so a machine stays open for the manager's lifetime, even if the promo
    // box that opened it disappears from the data.
    std::set<int64_t> _unlocked;
};

}
