// Reads the popups out of a reply of the server, and hands each one on once nothing fills the screen.
#pragma once

#include "app/features/bonuscodes/IBonusManager.h"
#include "app/features/crm/ICrmManager.h"
#include "app/features/crm/IPopupEventsManager.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Covers.h"
#include "app/ui/stage/Turns.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

namespace App {

// Being an Owner, it is what the event binding, the ShowPopups routine and the queued turn of the
// store are tied to.
class ParseGetPopupsCommand : public IInitializable, public Owner {
public:
    void Initialize() override;
    // Expects the parameters of a reply, with "popup", "popups" or "trigger" in it; without them
    // it only ends the crown loading.
    void Execute(const KeyValueObject& reply);

private:
    void PrepareShowPopups(KeyValueArray definitions);
    void OnNothingConfigured(std::string_view trigger);
    void OpenStore();
    // Takes the list by value: the routine sleeps between frames, and a reference could outlive
    // the caller's list.
    Routine ShowPopups(KeyValueArray definitions);
    void ParseAndDisplayPopupData(const KeyValueObject& definition);
    // Const for the command alone; the model passed in is changed.
    void InsertBonus(OV_CRMPopupModel& model) const;

    Injected<ICrmManager> _crmManager;
    Injected<IPopupEventsManager> _popupEventsManager;
    Injected<IScreenManager> _screenManager;
    Injected<Covers> _covers;
    Injected<IFtueManager> _ftueManager;
    Injected<IBonusManager> _bonusManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<Turns> _turns;
};

}
