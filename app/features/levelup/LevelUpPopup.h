// A level that is worth stopping for. Its coins fly when the player collects them, and count when it goes otherwise.
#pragma once

#include "app/features/levelup/MachineUnlockToaster.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/models/ProfileResponses.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/text/Text.h"

namespace App {

class LevelUpPopup : public Popup {
public:
    struct Settings : PopupSettings {
        App::LevelData LevelData;
        std::vector<LevelData_MinigameData> MiniGames;
        PendingCoins Coins;
    };

    void Init(std::shared_ptr<PopupSettings> settings) override;
    void Collect();
    void CollectCoins(std::function<void()> then);
    void CollectVip(const std::function<void()>& then) { then(); } // the profile has them already
    void CollectBenefits(const std::function<void()>& then) { then(); }
    void Finish() { ClosePopup(); }

private:
    void OnEnable() override;

    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<IMachineDataManager> _machineDataManager;

    Ref<Text> _levelText, _coinsText, _vipText;
    Ref<Image> _benefitIconTemplate;
    Ref<Button> _collectButton;
    Ref<MachineUnlockToaster> _machineUnlock;

    PendingCoins _coins;
    MachinePtr _unlocked;
};

}
