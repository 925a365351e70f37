/*
 * Shows the running lottery in a popup and leads to the machines that take part. Start closes it
 * at once if no lottery is active; otherwise Fill sets the texts and lists, and the popup closes
 * when the lottery ends. Time and reward follow the controller, while tickets, prizes, rules and
 * machines stay as they were on opening. A click on a machine row arrives as an event with the
 * machine's name, and either closes the popup or loads that machine.
 */
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/session/SessionModel.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/lottery/ILotteryController.h"
#include "app/features/lottery/ILotteryDataManager.h"
#include "app/features/lottery/LotteryInfoPopupLists.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/ui/ViewSample.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/popups/Popup.h"

namespace App {

using NumberExtensions::FormatWithCommas;

// The running lottery in full: time, tickets, pool, prizes, rules, and the machines that take part.
class LotteryInfoPopup : public Popup {
    void Start() override;
    void Fill(const LotteryData& lottery);
    void OnCloseButtonClicked();
    void DestroyPopup() { ClosePopup(); }
    // Each is named after the page that is left.
    void OnPrizesTabClicked();
    void OnRulesTabClicked();
    // One of the two pages is active at a time: true for the prizes, false for the rules.
    void ToggleTabs(bool showsPrizes);
    void OnMachineClicked(const std::string& name);
    void StartMachine(const std::string& name);
    // The name under which the model holds the machine, the same kind of name that the rows send.
    const std::string& GetCurrentMachine() const { return _slotMachineModel->MachineClientName; }

    Injected<SlotMachineModel> _slotMachineModel;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IMachineDataManager> _machineDataManager;
    Injected<IBIManager> _biManager;
    Injected<IAudioManager> _audioManager;
    Injected<ILotteryController> _lotteryController;
    Injected<ILotteryDataManager> _lotteryDataManager;

    Ref<Text> _collectedTicketsText, _remainingTimeText, _rewardText, _rulesText;
    Ref<SceneObject> _prizesTab, _rulesTab;
    Ref<LotteryInfoPopupPrizesList> _prizesList;
    Ref<LotteryInfoPopupMachinesList> _machinesList;
    Asset<SoundClip> _clickAudio;
};

EXPOSE(LotteryInfoPopup, Popup, _collectedTicketsText, _remainingTimeText, _rewardText, _rulesText, _prizesTab,
       _rulesTab, _prizesList, _machinesList, _clickAudio, OnCloseButtonClicked, OnPrizesTabClicked, OnRulesTabClicked)

// It goes with its lottery.
void LotteryInfoPopup::Start() {
    // Holding the pointer keeps this state alive through Fill, even if a new one replaces it
    // meanwhile.
    const auto lottery = _lotteryDataManager->LotteryData.Value();
    if (!lottery || !lottery->IsLotteryActive) return DestroyPopup();
    Fill(*lottery);
    // Waits for the first false, so a lottery that ends while the popup is open takes it along.
    _lotteryController->IsLotteryActive.FirstEquals(false).Subscribe(*this, [this] { DestroyPopup(); });
    // The rows don't know the popup; they publish the name, and this subscription lasts as long as
    // the popup.
    EventsManager::Instance().Subscribe(NotificationNames::OnLotteryInfoPopupMachineClicked, *this,
                                        &LotteryInfoPopup::OnMachineClicked);
    _biManager->SendUserEvent(BiCommands::LotteryInfoPopupShown);
}

void LotteryInfoPopup::Fill(const LotteryData& lottery) {
    // Kept up by the controller's countdown, not by the lottery passed in, whose end time was true
    // only when the server answered.
    _lotteryController->LeftSeconds.Subscribe(*this, [this](int64_t seconds) {
        _remainingTimeText->SetText(
            OV_NumberToStringUtils::ParseTimerCountDownToText(double(seconds), "ENDS IN: ", "0.55"));
    });
    _collectedTicketsText->SetText(FormatWithCommas(lottery.CurrentTickets));
    _lotteryController->CurrentReward.Subscribe(
        *this, [this](int64_t coins) { _rewardText->SetText(FormatWithCommas(coins)); });
    // Clears whatever rows the list already has, since adding appends to them.
    _prizesList->RemoveAllPrizeListItems();
    _prizesList->AddPrizeItem(lottery.Prizes);
    _rulesText->SetText(lottery.Rules);
    _machinesList->RemoveAllMachineListItems();
    _machinesList->AddMachineItem(lottery.Machines);
}

void LotteryInfoPopup::OnCloseButtonClicked() {
    _audioManager->PlayOneShot(_clickAudio);
    ClosePopup();
}

void LotteryInfoPopup::OnPrizesTabClicked() {
    _audioManager->PlayOneShot(_clickAudio);
    ToggleTabs(false);
}

void LotteryInfoPopup::OnRulesTabClicked() {
    _audioManager->PlayOneShot(_clickAudio);
    ToggleTabs(true);
}

void LotteryInfoPopup::ToggleTabs(bool showsPrizes) {
    _prizesTab->SetActive(showsPrizes);
    _rulesTab->SetActive(!showsPrizes);
    // Reported on the way to the rules only; going back to the prizes sends nothing.
    if (!showsPrizes) _biManager->SendUserEvent(BiCommands::LotteryInfoPopupRulesTabClicked);
}

void LotteryInfoPopup::OnMachineClicked(const std::string& name) {
    _biManager->SendUserEvent(BiCommands::LotteryInfoPopupMachineClicked);
    // The player is already there, so closing is enough and the machine is not loaded again.
    // Outside a machine the name is not compared, and the same click loads it.
    if (_slotMachineManager->IsInMachine().Value() && GetCurrentMachine() == name) return DestroyPopup();
    StartMachine(name);
}

void LotteryInfoPopup::StartMachine(const std::string& name) {
    const auto machine = _machineDataManager->GetMachineData(name);
    // A name without machine data does nothing, and the popup stays open.
    if (!machine) return;
    _slotMachineManager->LoadMachine(machine, true);
    DestroyPopup();
}

namespace {

// Start closes the popup straight away without an active lottery, so the sample needs one in the
// data manager to be seen.
const ViewSample sample("LotteryInfoPopup",
                        [](Container& services) { services.Resolve<IPopupManager>().ShowPopup("LotteryInfoPopup"); },
                        {"lottery"});

}

}
