// The draw: faces go by, the top winner's stays, and the player learns what the tickets have won.
#pragma once

#include "app/net/models/MiniGameResponses.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"

namespace App {

class IBIManager;
class LotteryResultsPopupView;

class LotteryResultsPopup : public Popup {
public:
    static constexpr const char* LogTag = "LOTTERY";

    struct Settings : PopupSettings {
        LotteryResultsData Data;
        PendingCoins Prize; // none for a test result, which adds nothing
        std::function<void()> OnCollect;
    };

    void Init(std::shared_ptr<PopupSettings> settings) override;
    void Show(std::function<void()> onComplete = nullptr) override;

private:
    void ShowRelevantPanel();
    void OnCollectButtonClicked();
    void OnGoPlayButtonClicked();
    void OnCloseButtonClicked();

    Injected<IBIManager> _biManager;
    Ref<LotteryResultsPopupView> _resultsPopupView;
    LotteryResultsData _data;
    PendingCoins _prize;
    std::function<void()> _onCollect;
};

}
