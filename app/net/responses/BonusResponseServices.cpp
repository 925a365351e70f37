// Answers to collected bonuses.
#include "app/net/analytics/IBIManager.h"
#include "app/net/models/StoreResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"
#include "app/ui/popups/IPopupManager.h"

namespace App {

// Publishes an answer only if it has both Success and a Balance. Any other one ends in a note to
// the player, and neither stream carries it.
class CollectBonusResponseService final : public BaseResponseService<CollectBonusResponse> {
public:
    CollectBonusResponseService() : BaseResponseService(ServerCommands::CollectBonus) {}

private:
    bool InterruptNotification(const CollectBonusResponse& response) override {
        if (response.Success && response.Balance) return false;
        constexpr std::string_view Expired = "It seems that your bonus has already expired.";
        if (_popupManager->IsProcessingPopup("GenericPopup", Expired)) return true; // a second answer; this is read now
        // Comes after the check above. The other way round, a repeated refusal could close the
        // very note that the player is reading.
        _activePopup->HideActivePopup();
        _popupManager->ShowNote("OOPS", Expired);
        return true;
    }

    Injected<IPopupManager> _popupManager;
    Injected<IActivePopup> _activePopup;
};
REGISTER_RESPONSE_SERVICE(CollectBonusResponseService)

class StoreBonusCollectBaseResponseService final : public BaseResponseService<StoreBonusCollectResponse> {
public:
    StoreBonusCollectBaseResponseService() : BaseResponseService(ServerCommands::CollectStoreBonus) {}

private:
    // Without a model no subscriber can learn the new balance, so the profile is asked for again.
    void OnUnreadable() override { _requestService->GetProfileData(); } // the coins may be booked
    // Runs after both streams had the model. No InterruptNotification is overridden here, so each
    // answer that could be read sends the event, whatever it says.
    void OnAfterNotification(const StoreBonusCollectResponse&) override {
        _biManager->SendBIEvent(BiCommands::StoreBonusCollected, "", IBIManager::TriggerType::TRIGGER_TYPE_AUTOMATIC,
                                false);
    }

    Injected<IBIManager> _biManager;
    Injected<IRequestService> _requestService;
};
REGISTER_RESPONSE_SERVICE(StoreBonusCollectBaseResponseService)

}
