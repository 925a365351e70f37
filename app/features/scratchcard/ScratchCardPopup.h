// A scratch card, from its entry to its coins.
#pragma once

#include "app/features/scratchcard/ScratchCardUI.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/Popup.h"

namespace App {

class FloatingBalanceManager;
class IBalanceManager;
class IBIManager;
class ScratchMiniGameManager;

// Runs one card: it listens while the player scratches, shows the result, then collects the prize.
class ScratchCardController : public Component {
public:
    // Must be called before Start, which reads the card once and does nothing without it.
    void SetScratchCardData(const ScratchCardData& card); // only a valid one is taken

    // Runs after the coins, or at once when collecting fails. The popup closes on it.
    Command<> OnClose;

private:
    void Start() override;
    void OnScratchStart();
    void OnCellScratched();
    void OnScratchAllClicked();
    void ShowResult();
    void OnSummaryCollectClicked();
    void OnCollected(const CollectScratchCardBonusResponse& response);
    void GiveUp();

    Injected<IBIManager> _biManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<ScratchMiniGameManager> _manager;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<IResponseService<CollectScratchCardBonusResponse>> _collectResponses;
    Ref<ScratchCardUI> _scratchCardUI;

    std::optional<ScratchCardData> _scratchCardData; // none: it is not ready
    // Tells a card begun by hand from one opened with the button alone, for the analytics events.
    bool _didUserStartManuallyScratchingTheCard = false;
    // Owns the three scratch subscriptions, so ending it stops them together.
    Owner _whileScratching;
    // Holds the answer's listener too, which is dropped when the wait ends.
    AnswerWait _collecting;
};

class ScratchCardPopup : public Popup {
public:
    struct Settings : PopupSettings {
        // The card is taken by value and moved in, so the settings own it.
        explicit Settings(ScratchCardData data) : Data(std::move(data)) {}
        ScratchCardData Data;
    };

    void Init(std::shared_ptr<PopupSettings> settings) override;
    void Hide(std::function<void()> onComplete = nullptr) override;

private:
    Ref<ScratchCardController> _controller;
};

}
