/*
 * Runs the popup that presents a lottery draw, from settings to closing. Init takes over the
 * result, the prize and the collect callback; Show fills the view and starts the shuffle, whose
 * end opens the panel for the result. Collecting, going to play and closing all end in
 * OnCloseButtonClicked.
 */
#include "app/features/lottery/LotteryResultsPopup.h"

#include "app/features/lottery/LotteryResultsPopupView.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/ui/ViewSample.h"

namespace App {

EXPOSE(LotteryResultsPopup, Popup, _resultsPopupView, OnCollectButtonClicked, OnGoPlayButtonClicked,
       OnCloseButtonClicked)

void LotteryResultsPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    // Settings of another type leave the fields at their defaults.
    if (const auto own = std::dynamic_pointer_cast<Settings>(settings)) {
        _data = own->Data;
        // Moved, so the popup and not the shared settings now holds the prize.
        _prize = std::move(own->Prize);
        _onCollect = own->OnCollect;
    }
}

void LotteryResultsPopup::Show(std::function<void()> onComplete) {
    Popup::Show(std::move(onComplete));
    // Must precede the shuffle, which reads which winner picture Init has chosen.
    _resultsPopupView->Init(_data);
    _resultsPopupView->StartShuffleAnimation([this] { ShowRelevantPanel(); });
}

void LotteryResultsPopup::ShowRelevantPanel() {
    _resultsPopupView->ShowPanel(_data.PopupType);
}

void LotteryResultsPopup::OnCollectButtonClicked() {
    // Disabled first, since _prize is moved away below and can be given once.
    _resultsPopupView->SetCollectButtonInteractable(false);
    if (_onCollect) _onCollect();
    _biManager->SendUserEvent(BiCommands::LotteryResultsPopupCollectClicked);
    _resultsPopupView->OnCollectClicked(_data, std::move(_prize), [this] { OnCloseButtonClicked(); });
}

void LotteryResultsPopup::OnGoPlayButtonClicked() {
    _biManager->SendUserEvent(BiCommands::LotteryResultsPopupGoPlayClicked);
    OnCloseButtonClicked();
}

void LotteryResultsPopup::OnCloseButtonClicked() {
    // Keeps buttons from being pressed again while the panel hides.
    _canvasGroup->SetBlocksTouches(false);
    _resultsPopupView->HidePanel([this] { ClosePopup(); });
}

namespace {

const ViewSample sample("LotteryResultsPopup", [](Container& services) {
    auto settings = std::make_shared<LotteryResultsPopup::Settings>();
    // No Prize is set, so collecting shows coins from LotteryReward.
    settings->Data = {.PopupType = LotteryResultsPopupType::LOW_PRIZE,
                      .LotteryReward = 154'800,
                      .TopWinner = LotteryWinnerData{"Marisol", 903'000, "2"},
                      .WinPosition = 5};
    services.Resolve<IPopupManager>().ShowPopup("LotteryResultsPopup", settings);
});

}

}
