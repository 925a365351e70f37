// Presents the levels that spins have reached, once the machine has told its own story. The server has paid by then:
// whatever is not presented when the player leaves a machine counts at once.
#pragma once

#include "app/core/views/AssetAwaiter.h"
#include "app/features/levelup/LevelUpView.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/stage/Turns.h"

#include <deque>

namespace App {

class FloatingBalanceManager;
class ILoadingPopups;
class IMachineDataManager;
class IPopupManager;
class IProvidersManager;
class IRequestService;
class ISlotMachineInterruptService;
class Popup;
class ScratchMiniGameManager;

class LevelUpController : public ILevelUpController, public IInitializable, public Owner {
public:
    LevelUpController();
    ~LevelUpController() override;
    void Initialize() override;

private:
    using Reply = std::shared_ptr<const LevelUpResponse>;
    struct GainedLevel {
        LevelData data;
        PendingCoins coins;
        Reply reply;
        bool isLastOfReply = false;
    };

    void OnLevelUp(const LevelUpResponse& response);
    void FetchIcons(const LevelUpResponse& reply);

    Routine WaitAndPresent();
    Routine Present();
    Routine PresentAtTable(TurnHold hold);
    Routine PresentPopup(GainedLevel level);
    Routine PresentToaster(GainedLevel level);
    void HandOver(const LevelUpResponse& reply);
    void CleanUp();
    LevelUpToaster& Toaster() const { return *View.Value()->Toaster; }

    Injected<IResponseService<LevelUpResponse>> _levelUpResponses;
    Injected<IRequestService> _requestService;
    Injected<Turns> _turns;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IProvidersManager> _providersManager;
    Injected<ISlotMachineInterruptService> _interruptService;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<ScratchMiniGameManager> _scratchMiniGameManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IPopupManager> _popupManager;
    Injected<ILoadingPopups> _loadingPopups;
    Injected<FloatingBalanceManager> _floatingBalance;

    std::deque<GainedLevel> _told, _levels; // waiting for the machine to rest; for their turn
    std::deque<GainedLevel> _atTable;
    Reply _presentedReply;                // whose last level is on the screen
    std::optional<AssetAwaiter> _awaiter; // of the newest reply
    int64_t _toldLevel = 0;               // by the newest reply that is still presented
    TurnHold _hold;                       // while there are levels to tell
    RoutineHandle _wait, _sequence, _tableSequence;
};

}
