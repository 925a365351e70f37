/*
 * Drives the lottery's views by hand: one button sends a fixed losing result through the data
 * manager, and the others work out a bet from the input field, store it and publish it as an
 * event.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "runtime/data/NumberText.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/TextInput.h"

namespace App {

// A panel for trying the lottery's views: a made-up result, and a made-up bet.
class ZZ_Test : public Component {
public:
    // Static, so the values are shared by all panels and outlast any one of them.
    static inline int64_t CurrentBet = 3000, CurrentMaxBet = 5000;

private:
    static constexpr int64_t BetStep = 100;

    void OnFinishClicked();
    // Steps from what is typed and not from the stored bet: 3000 in the field becomes 2900.
    void OnBetMinusClicked() { SetBet(TypedBet() - BetStep); }
    void OnBetPlusClicked() { SetBet(TypedBet() + BetStep); }
    void OnSetBetClicked() { SetBet(TypedBet()); }
    // Text that is no whole number falls back to the last bet set.
    int64_t TypedBet() const { return TextToInteger(BetValueField->Value()).value_or(CurrentBet); }
    void SetBet(int64_t bet);

    Injected<ILotteryDataManager> _lotteryDataManager;
    Ref<Button> BetPlus, BetMinus;
    Ref<TextInput> BetValueField;
};

EXPOSE(ZZ_Test, Component, BetPlus, BetMinus, BetValueField, OnFinishClicked, OnBetMinusClicked, OnBetPlusClicked,
       OnSetBetClicked)

void ZZ_Test::OnFinishClicked() {
    // Goes through the data manager instead of opening a popup here; IsTest marks the result as
    // made up.
    _lotteryDataManager->LotteryResults.Execute(std::make_shared<LotteryResultsData>(
        LotteryResultsData{.PopupType = LotteryResultsPopupType::NO_PRIZE,
                           .LotteryReward = 789456,
                           .TopWinner = LotteryWinnerData{"TopWinnerNameee", 124916982, "2"},
                           .WinPosition = 5,
                           .Avatar = "8",
                           .IsForCurrentLottery = true,
                           .IsTest = true}));
}

void ZZ_Test::SetBet(int64_t bet) {
    // Stored before the event goes out, so a listener reading CurrentBet finds the new value.
    CurrentBet = bet;
    BetValueField->SetValue(std::to_string(bet));
    EventsManager::Instance().Publish(NotificationNames::OnBetChanged, bet);
}

}
