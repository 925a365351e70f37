// Celebrates a tier that is higher than the one the player knows, whatever has brought it, once popups have left the
// player alone for a moment. The device remembers what the player knows: a purchase may be booked while the game ends.
#pragma once

#include "app/features/crm/ICrmManager.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

class TierCelebration : public IInitializable, public Owner {
public:
    void Initialize() override;
    // Until it is released, the tier waits: the levels that have brought it are told first.
    [[nodiscard]] std::shared_ptr<void> Hold() { return _holds; }
    bool IsHeld() const { return _holds.use_count() > 1; }

private:
    void OnTier(int64_t tier);
    Routine CelebrateWhenCalm(int64_t tier);
    bool IsCalm() const;

    Injected<IPlayerProfileManager> _profileManager;
    Injected<IServerConnection> _connection;
    Injected<IActivePopup> _activePopup;
    Injected<Covers> _covers;
    Injected<ICrmManager> _crmManager;
    Injected<IScreenManager> _screenManager;
    Injected<Turns> _turns;

    std::shared_ptr<void> _holds = std::make_shared<bool>();
    RoutineHandle _celebration;
};

}
