/*
 * Builds the prize and machine rows of the lottery's info popup. Each list instantiates its prefab
 * under its own object and fills the new row, so clearing a list means removing all its children.
 * A prize row formats place and percentage. A machine row loads its two images and compares the
 * player's level with the machine's; a click then shows the level needed if it is locked, or
 * publishes the machine's name for the popup.
 */
#include "app/features/lottery/LotteryInfoPopupLists.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/shortcuts/Views.h"
#include "app/core/texts/Utils_Strings.h"
#include "runtime/templates/Template.h"

namespace App {

EXPOSE(LotteryInfoPopupPrizeItemView, Component, _positionText, _percentageText)
EXPOSE(LotteryInfoPopupPrizesList, Component, _prizeItemPrefab)
EXPOSE(ParticipatingMachineView, Component, _unlockLevelCanvasGroup, _machineImage, _symbolImage, _lockImage,
       _symbolCountText, _unlockLevelText)
EXPOSE(ParticipatingMachineController, Component, _view, OnMachineClick)
EXPOSE(LotteryInfoPopupMachinesList, Component, _machineItemPrefab)

namespace {

constexpr float FadeTime = 0.3f;
constexpr double UnlockLevelTime = 3;

}

// --- prizes

void LotteryInfoPopupPrizeItemView::SetPositionText(std::string_view position) {
    // The suffix depends on the last character, so spaces must go first: "2 " would otherwise get
    // "th" in place of "nd".
    position = Utils_Strings::Trimmed(position);
    const auto suffix = position.ends_with('1')   ? "st"
                        : position.ends_with('2') ? "nd"
                        : position.ends_with('3') ? "rd"
                                                  : "th";
    _positionText->SetText(fmt::format("{}<sup>{}</sup>", position, suffix));
}

void LotteryInfoPopupPrizeItemView::SetPercentageText(std::string_view percentage) {
    _percentageText->SetText(fmt::format("{}%", Utils_Strings::Trimmed(percentage)));
}

void LotteryInfoPopupPrizesList::RemoveAllPrizeListItems() {
    Utils_GameObjects::KillAllChildren(Object());
}

void LotteryInfoPopupPrizesList::AddPrizeItem(const std::vector<int64_t>& prizes) {
    // Places follow the order of the list and start at 1: {50, 30} gives place 1 with 50% and
    // place 2 with 30%.
    for (int place = 0; int64_t percentage : prizes)
        AddPrizeItem(std::to_string(++place), std::to_string(percentage));
}

void LotteryInfoPopupPrizesList::AddPrizeItem(std::string_view position, std::string_view percentage) {
    // The row becomes a child of the list's object, where RemoveAllPrizeListItems finds it.
    auto& row = *Instantiate(*_prizeItemPrefab, {&Object()}).Get<LotteryInfoPopupPrizeItemView>();
    row.Object().SetName(fmt::format("Place{}", position));
    row.SetPositionText(position);
    row.SetPercentageText(percentage);
}

// --- machines

void ParticipatingMachineView::Load(const std::string& address, Image& image) {
    // Hidden until the callback runs, so no empty or placeholder picture is seen. The callback is
    // bound to the image, because it holds a reference to it and the row may be removed while the
    // load is under way.
    image.Object().SetActive(false);
    auto show = Bound(image, [&image](const std::string&) { image.Object().SetActive(true); });
    _imageDownloadManager->LoadImage(address, &image, show, true);
}

void ParticipatingMachineView::SetSymbolCount(int64_t count) {
    _symbolCountText->SetText(fmt::format("x{}", count));
}

void ParticipatingMachineView::SetUnlockLevel(int64_t level) {
    _unlockLevelText->SetText(fmt::format("Level {}", level));
}

void ParticipatingMachineView::SetLocked() {
    // Nothing here turns this back; each machine row is built anew from the prefab.
    _lockImage->Object().SetActive(true);
    _machineImage->SetEffect(Effect::Gray);
    _machineImage->SetEffectAmount(1);
}

void ParticipatingMachineView::ShowUnlockLevel() {
    // Stops a fade-out under way, which would work against the new fade-in. The wait starts again
    // too: clicks at 0 s and 2 s make the level fade out at 5 s.
    Tween::StopAll(_unlockLevelCanvasGroup->Object());
    Tween::Fade(*_unlockLevelCanvasGroup, 1, FadeTime);
    _fadeOut.Stop();
    _fadeOut = After(*this, UnlockLevelTime, [this] { Tween::Fade(*_unlockLevelCanvasGroup, 0, FadeTime); });
}

void ParticipatingMachineController::InitMachine(const LotteryMachineData& machine) {
    _data = machine;
    const int64_t unlockLevel = _machineDataManager->GetUnlockLevel(machine.Name);
    _view->SetMachineImage(machine.MachineAsset);
    _view->SetSymbolAsset(machine.SymbolAsset);
    _view->SetSymbolCount(machine.SymbolAmount);
    _view->SetUnlockLevel(unlockLevel);
    // Reaching the level is enough: at level 10 a machine for level 10 is open, one for 11 is
    // locked. It is decided once, so a level gained while the row exists does not unlock it.
    _locked = _playerProfileManager->Level.Value() < unlockLevel;
    if (_locked) _view->SetLocked();
}

void ParticipatingMachineController::OnMachineClick() {
    // A locked machine publishes nothing, so the popup neither closes nor reports the click.
    if (_locked) return _view->ShowUnlockLevel();
    EventsManager::Instance().Publish(NotificationNames::OnLotteryInfoPopupMachineClicked, _data.Name);
}

void LotteryInfoPopupMachinesList::RemoveAllMachineListItems() {
    Utils_GameObjects::KillAllChildren(Object());
}

void LotteryInfoPopupMachinesList::AddMachineItem(const std::vector<LotteryMachineData>& machines) {
    for (const LotteryMachineData& machine : machines)
        AddMachineItem(machine);
}

void LotteryInfoPopupMachinesList::AddMachineItem(const LotteryMachineData& machine) {
    SceneObject& row = Instantiate(*_machineItemPrefab, {&Object()});
    row.SetName(machine.Name + "Row");
    // The name and both image addresses come with the lottery's data, while the unlock level is
    // looked up by that name.
    row.Get<ParticipatingMachineController>()->InitMachine(machine);
}

}
