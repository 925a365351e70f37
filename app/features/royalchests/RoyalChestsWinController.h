// Offers a won chest in a popup. Spins do not lead here: the machine's indicator offers their chests.
#pragma once

#include "app/features/royalchests/RoyalChestsPopups.h"

namespace App {

class IStateManager;
class SlotEngineController;

class RoyalChestsWinController : public Owner {
public:
    void ProcessChestResult(const std::optional<SpinSessionResponseChestData>& won); // once the machine is ready
    void ShowWinPopup(RoyalChestType type, std::string chestId, std::string theme,
                      std::function<void()> onFinished = nullptr);

private:
    void LoadChest(RoyalChestType type, const std::string& theme);
    void Offer(const Template& chest);
    void AutoAccept();
    void Accept();
    void Skip();
    void OnSkipped(bool success);
    void Close(const std::string& trigger, float seconds);

    Injected<RoyalChestsManager> _manager;
    Injected<IPopupManager> _popupManager;
    Injected<IActivePopup> _activePopup;
    Injected<IPopupVisibilityEvents> _popupVisibilityEvents;
    Injected<IRequestService> _requestService;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IAudioManager> _audioManager;
    Injected<IStateManager> _stateManager;
    Injected<SlotEngineController> _slotEngineController;

    Ref<RoyalChestsWinPopup> _popup;
    std::string _processingChestId;
    std::vector<std::string> _skippedChestIds;
    int _skipRetries = 0;
    Owner _waits; // of the present step: for the player, or for the server
};

}
